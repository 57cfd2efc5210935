/*
 * Builds the behaviour of one skill node from its type, the type of its root, its damage code and
 * its buffs. Arcane types branch off early to their own builder. For the others, place, damage
 * channel and buffs are checked in turn, and the results are bundled into one checked skill. From
 * that, either the active or the enhancement builder makes the executor and the operations. No
 * state is kept between calls, and the first fault throws.
 */
import { isPositiveInteger } from '../../../base/checks';
import type { BattleDamage } from '../../sim/vocabulary';
import { createArcaneSkillBehavior } from '../arcanes/arcaneBehaviours';
import { type BuffSkillBinding, getBuffSkillBinding } from '../buffs/buffRegistry';
import type { CombatBuffConfig } from './combatConfig';
import { configError } from './configIssues';
import { createActiveParts } from './skillExecutors';
import { createEnhancementParts } from './skillOperations';
import type { CheckedSkill, SkillBehavior, SkillBehaviorInput } from './skillParts';
import { getSkillParameterSchema } from './skillSchemas';
import {
  getSkillTypeDefinition,
  isActiveSkillType,
  isArcaneSkillType,
  isPassiveSkillType,
  resolveDamageTypeCode,
  SkillType,
} from './skillTypes';

/**
 * Maps a skill type to the root type it needs. Types that are not listed have no such demand,
 * though the clone root narrows them further in checkPlace.
 */
const REQUIRED_ROOT_SKILL_TYPES: Readonly<Partial<Record<number, SkillType>>> = {
  [SkillType.HealOnKill]: SkillType.FallingHammer,
  [SkillType.SummonNegativeBuffImmunity]: SkillType.SummonClone,
  [SkillType.ConditionalDamageBonus]: SkillType.SummonClone,
};

/** A clone deals its own basic attacks and applies no buffs, so little else can enhance it. */
const CLONE_ENHANCEMENTS: readonly number[] = [
  SkillType.DamageConversion,
  SkillType.ModifySkill,
  SkillType.SummonNegativeBuffImmunity,
  SkillType.ConditionalDamageBonus,
];

/**
 * Types that need a damage channel without being active. Active types need one as well, which
 * resolveChannel adds, so they do not belong in this list.
 */
const CHANNELLED_ENHANCEMENTS: readonly number[] = [
  SkillType.DamageConversion,
  SkillType.AdditionalAttack,
  SkillType.ConditionalDamageBonus,
];

/**
 * Binding for both sides: these types must have at least one buff, and all others handled by
 * bindBuffs must have none.
 */
const BUFF_SKILLS: readonly number[] = [
  SkillType.ApplyBuffOnHit,
  SkillType.PermanentSelfBuff,
  SkillType.SummonNegativeBuffImmunity,
];

/** Turns one typed node into its behaviour. The result shares nothing with the input. */
export function createSkillBehavior(input: SkillBehaviorInput): SkillBehavior {
  const { node, skillType, rootSkillType } = input;
  if (!isPositiveInteger(node.id)) throw configError('技能 ID 必须是正安全整数');
  getSkillTypeDefinition(skillType);
  if (isArcaneSkillType(skillType)) return createArcaneSkillBehavior(input);
  // Has to follow the arcane branch, since arcane types may carry these settings.
  if (input.deliveryType !== undefined || input.selectionType !== undefined)
    throw configError('发射/选敌配置当前仅用于奥术');

  checkPlace(input);
  const channel = resolveChannel(input);
  const bindings = bindBuffs(input);
  // Runs after bindBuffs, so the buffs handed over are known to be a list without gaps or repeated
  // ids.
  const parameterSchema = getSkillParameterSchema(skillType, input.buffs, input);
  const skill: CheckedSkill = { id: node.id, skillType, rootSkillType, channel, bindings, context: input };
  // Passive types take the enhancement path too; the split is between active and everything else.
  const parts = isActiveSkillType(skillType) ? createActiveParts(skill) : createEnhancementParts(skill);
  return {
    id: node.id,
    parentSkillId: node.parentSkillId,
    heroId: node.heroId,
    rootSkillId: node.rootSkillId,
    nodeType: node.nodeType,
    ...(node.branchId !== undefined && { branchId: node.branchId }),
    ...(node.exclusiveGroup !== undefined && { exclusiveGroup: node.exclusiveGroup }),
    prerequisiteIds: [...node.prerequisiteIds],
    parameterSchema,
    ...(parts.constantParameters && { constantParameters: parts.constantParameters }),
    executor: parts.executor ?? { key: 'modify-root-skill', args: {} },
    operations: parts.operations,
  };
}

/** The type must fit the node's class, and the root must offer what an enhancement changes. */
function checkPlace({ node, skillType, rootSkillType }: SkillBehaviorInput): void {
  const { id, nodeType } = node;
  const isActive = isActiveSkillType(skillType);
  const isPassive = isPassiveSkillType(skillType);
  // Both comparisons must agree, so a type that is neither active nor passive fits only a node
  // that is neither.
  if ((nodeType === 'active') !== isActive || (nodeType === 'passive') !== isPassive)
    throw configError(`技能 ${id} 的技能类型 ${skillType} 与主动/强化/被动节点不兼容`);

  getSkillTypeDefinition(rootSkillType);
  // A passive is its own root. An active type must equal its root type, and an enhancement accepts
  // an active root of another type.
  if (isPassive) {
    if (rootSkillType !== skillType) throw configError(`被动技能 ${id} 必须以自身被动类型为根`);
  } else {
    if (!isActiveSkillType(rootSkillType))
      throw configError(`技能 ${id} 的根技能类型 ${rootSkillType} 必须是主动类型`);
    if (isActive && rootSkillType !== skillType)
      throw configError(`技能 ${id} 的主动类型必须与根技能类型一致`);
  }

  // HealOnKill under a SummonClone root, for example, is refused here because it needs
  // FallingHammer.
  const required = REQUIRED_ROOT_SKILL_TYPES[skillType];
  if (required !== undefined && rootSkillType !== required)
    throw configError(
      `技能 ${id} 的技能类型 ${skillType} 需要根技能类型 ${required} 提供相应能力，当前为 ${rootSkillType}`,
    );
  // Active types are exempt, because the clone skill is its own root and is not in the list of its
  // enhancements. ApplyBuffOnHit under a clone root is refused.
  if (!isActive && rootSkillType === SkillType.SummonClone && !CLONE_ENHANCEMENTS.includes(skillType))
    throw configError(
      `技能 ${id} 的技能类型 ${skillType} 不能作用于分身根技能（无宿主直伤，分身不能施加 Buff）`,
    );
}

function resolveChannel({ node, skillType, damageType }: SkillBehaviorInput): BattleDamage | undefined {
  const channel = resolveDamageTypeCode(damageType);
  const needsChannel = isActiveSkillType(skillType) || CHANNELLED_ENHANCEMENTS.includes(skillType);
  // Checked in both directions: a channel that is needed must be there, and one that would have no
  // meaning is refused instead of being ignored.
  if (needsChannel && !channel)
    throw configError(`技能 ${node.id} 的技能类型 ${skillType} 必须指定伤害类型 1 至 5`);
  if (!needsChannel && channel)
    throw configError(`技能 ${node.id} 的技能类型 ${skillType} 不定义伤害通道，damageType 必须为 0`);
  return channel;
}

function bindBuffs({ node: { id }, skillType, buffs }: SkillBehaviorInput): BuffSkillBinding[] {
  // A missing list is not taken to mean no buffs; the caller has to pass [].
  if (!Array.isArray(buffs)) throw configError(`技能 ${id} 必须提供已组装的 Buff 数组，无 Buff 时传入 []`);
  const needsBuffs = BUFF_SKILLS.includes(skillType);
  if (needsBuffs && buffs.length === 0)
    throw configError(`技能 ${id} 的技能类型 ${skillType} 必须关联至少一个 Buff ID`);
  if (!needsBuffs && buffs.length > 0)
    throw configError(`技能 ${id} 的技能类型 ${skillType} 不能关联 Buff ID`);
  const seen = new Set<number>();
  // Array.from turns holes into undefined so that the check below sees them, where map would skip
  // them. The bindings keep the order of the buffs.
  return Array.from(buffs as readonly (CombatBuffConfig | undefined)[], (buff) => {
    if (buff === undefined) throw configError(`技能 ${id} 的 Buff 数组不得缺项`);
    // The optional access covers null, which the check for undefined lets through.
    if (!isPositiveInteger(buff?.id)) throw configError(`技能 ${id} 的 Buff 配置必须具有正整数 ID`);
    if (seen.has(buff.id)) throw configError(`技能 ${id} buffIds 存在重复 ID ${buff.id}`);
    seen.add(buff.id);
    return getBuffSkillBinding(buff);
  });
}
