/*
 * Works out which level parameters a skill node takes, and in what order, from its skill type, its
 * buffs and its modifier context. The type's definition names the source of the parameters: a
 * fixed list, the form of an additional attack, the modified targets or the attached buffs. The
 * context is checked for every type before a source is read, and the buffs only when they are the
 * source. The first fault throws, so a caller gets either a full schema or an error.
 */
import { isNonNegativeInteger, isPositiveInteger } from '../../../base/checks';
import type { BattleBuffBehavior } from '../../sim/vocabulary';
import { getBuffSkillBinding } from '../buffs/buffRegistry';
import type { CombatBuffConfig } from './combatConfig';
import { configError } from './configIssues';
import { getAdditionalAttackDefinition, getSkillModifierDefinition } from './skillModifiers';
import {
  getSkillTypeDefinition,
  type SkillParameterKey,
  type SkillParameterSpec,
  SkillType,
  skillParameter,
} from './skillTypes';

/** What a row says about the changes it makes to its root; empty for most types. */
export interface SkillModifierContext {
  /**
   * Must be filled and free of repeats for ModifySkill, and empty for other types.
   */
  readonly modifierTargets: readonly number[];
  /** Paired with the targets by position. */
  readonly modifierOperations: readonly number[];
  /**
   * Must be 0 unless the type is AdditionalAttack.
   */
  readonly additionalAttackType: number;
}

/** The keys that a node's buffs can ask for, in the order in which its row gives their values. */
export const BUFF_BINDING_PARAMETER_ORDER: readonly SkillParameterKey[] = [
  'dotRatioBasisPoints',
  'damageTakenBonusBasisPoints',
  'slowBasisPoints',
  'durationMs',
];

/** What a buff needs besides its duration. Behaviours that are missing here cannot be applied by a hit. */
const BINDING_PARAMETERS: Readonly<Partial<Record<BattleBuffBehavior, readonly SkillParameterKey[]>>> = {
  'periodic-damage': ['dotRatioBasisPoints'],
  'action-restriction': [],
  'healing-prohibition': [],
  'incoming-damage-modifier': ['damageTakenBonusBasisPoints'],
  'attribute-rate-modifier': ['slowBasisPoints'],
};

/** The level parameters of a node, in the order in which its design row gives their values. */
export function getSkillParameterSchema(
  skillType: number,
  buffs: readonly CombatBuffConfig[],
  context: SkillModifierContext,
): SkillParameterSpec[] {
  const definition = getSkillTypeDefinition(skillType);
  // Has to come before the switch, which pairs targets with operations by index and would
  // otherwise read undefined from a shorter list.
  checkModifierContext(skillType, context);
  switch (definition.parameterSource) {
    case 'fixed':
      return copyOf(definition.parameterSchema);
    case 'additional-attack':
      return copyOf(getAdditionalAttackDefinition(context.additionalAttackType).parameterSchema);
    case 'modifier-targets':
      // Pairs are made before sorting, because sorting the targets alone would part them from
      // their operations. Targets [7, 3] with operations [1, 2] become [3, 2], [7, 1]. The map
      // yields a new array, so the sort leaves the context as it was. A modification without a
      // parameter adds nothing.
      return copyOf(
        context.modifierTargets
          .map((target, index) => [target, context.modifierOperations[index]!] as const)
          .sort(([a], [b]) => a - b)
          .flatMap(([target, operation]) => getSkillModifierDefinition(target, operation).parameter ?? []),
      );
    case 'buff-bindings':
      return buffBindingSchema(skillType, buffs);
  }
}

/**
 * Each spec is copied, so a caller that sets a field of the result does not change the shared
 * definition.
 */
const copyOf = (schema: readonly SkillParameterSpec[]) => schema.map((spec) => ({ ...spec }));

/**
 * Builds the error without throwing it; the throw stays with the callers, where it also narrows
 * types.
 */
const schemaError = (skillType: number, message: string) => configError(`技能类型 ${skillType} ${message}`);

function buffBindingSchema(skillType: number, buffs: readonly CombatBuffConfig[]): SkillParameterSpec[] {
  if (!Array.isArray(buffs) || buffs.length === 0)
    throw schemaError(skillType, '必须关联至少一个命中附加 Buff 才能解析参数');
  const ids = new Set<number>();
  // The duration is there from the start because every accepted buff needs it, even one whose own
  // list is empty.
  const keys = new Set<SkillParameterKey>(['durationMs']);
  for (let index = 0; index < buffs.length; index++) {
    const buff = buffs[index];
    if (!buff || !isPositiveInteger(buff.id))
      throw schemaError(skillType, '的 Buff 配置必须具有正整数 ID，数组不得缺项');
    if (ids.has(buff.id)) throw schemaError(skillType, `的 buffIds 存在重复 ID ${buff.id}`);
    ids.add(buff.id);
    // An empty list is truthy and passes the next test; only a behaviour without an entry is
    // refused.
    const parameters = BINDING_PARAMETERS[getBuffSkillBinding(buff).behavior];
    if (!parameters) throw schemaError(skillType, `的 Buff ${buff.id} 不是可命中附加的临时 Buff`);
    for (const key of parameters) keys.add(key);
  }
  // The fixed order decides, not the order of the buffs, and a key shared by two buffs appears
  // once. A slowing buff followed by a periodic-damage buff gives dotRatioBasisPoints,
  // slowBasisPoints, durationMs.
  return BUFF_BINDING_PARAMETER_ORDER.filter((key) => keys.has(key)).map(skillParameter);
}

function checkModifierContext(skillType: number, context: SkillModifierContext): void {
  const members = ['modifierTargets', 'modifierOperations', 'additionalAttackType'];
  // The null test must precede hasOwn, which throws a TypeError of its own on null. Inherited
  // members do not count.
  if (typeof context !== 'object' || !context || !members.every((member) => Object.hasOwn(context, member)))
    throw schemaError(skillType, '必须提供 modifierTargets、modifierOperations 和 additionalAttackType');
  const { modifierTargets: targets, modifierOperations: operations, additionalAttackType } = context;
  if (!Array.isArray(targets) || !Array.isArray(operations))
    throw schemaError(skillType, '的 modifierTargets/modifierOperations 必须是数组');
  if (!isNonNegativeInteger(additionalAttackType))
    throw schemaError(skillType, '的 additionalAttackType 必须是非负安全整数');

  if (skillType === SkillType.ModifySkill) {
    if (targets.length === 0 || targets.length !== operations.length)
      throw schemaError(skillType, '的修改目标与方式必须为非空等长数组');
    for (let index = 0; index < targets.length; index++) {
      const [target, operation] = [targets[index], operations[index]];
      // A hole still counts towards the length, so equal lengths alone do not prove that each pair
      // is complete.
      if (target === undefined || operation === undefined)
        throw schemaError(skillType, '的修改目标与方式数组不得缺项');
      // The result is dropped here; the call matters only for an error that the lookup may throw,
      // ahead of the repeat test.
      getSkillModifierDefinition(target, operation);
      if (targets.indexOf(target) < index) throw schemaError(skillType, `的修改目标 ${target} 重复`);
    }
  } else if (targets.length > 0 || operations.length > 0)
    throw schemaError(skillType, '不允许填写修改目标或方式，必须为 []/[]');

  if (skillType === SkillType.AdditionalAttack) getAdditionalAttackDefinition(additionalAttackType);
  else if (additionalAttackType !== 0)
    throw schemaError(skillType, '不允许填写追加攻击形式，additionalAttackType 必须为 0');
}
