/*
 * Builds one battle configuration from the projected skill and buff rows, or throws at the first
 * rule that a row breaks. Buffs are assembled first because skills bind them by id; skill nodes
 * are then resolved and given their behavior, converted level values and cast range. Rules that
 * span several skills run once the whole skill record exists, and both records pass through their
 * table parsers on the way out.
 */
import { isRecord } from '../../../base/checks';
import { createBuffConfig } from '../buffs/buffRegistry';
import { parseBuffConfigTable } from './buffTable';
import type { CombatBuffConfig, CombatConfig, CombatSkillConfig, SkillLevelParameter } from './combatConfig';
import { BUFF_DESIGN_FIELDS, type CombatDesignConfig, SKILL_DESIGN_FIELDS } from './combatTableFields';
import { configError } from './configIssues';
import { applyCrossSkillRules } from './crossSkillRules';
import { convertDesignValue, DesignRow } from './designRow';
import { createSkillBehavior } from './skillBehaviours';
import { resolveSkillNodes, SKILL_HERO_ID, type TypedSkillNode } from './skillNodes';
import type { SkillBehavior } from './skillParts';
import { parseSkillConfigTable } from './skillTable';
import { isActiveSkillType, SkillType } from './skillTypes';

/** "selected" is an input that holds only what one battle refers to. */
type AssemblyMode = 'all' | 'selected';

/**
 * Upper limit for skills in general; arcanes must in addition have exactly the level count below.
 */
const MAXIMUM_SKILL_LEVEL = 99;
const ARCANE_LEVELS = 10;

/** Level parameters that would make no sense at 0. */
const POSITIVE_LEVEL_PARAMETERS: ReadonlySet<string> = new Set([
  'durationMs',
  'damageMultiplierBasisPoints',
  'perHitMultiplierBasisPoints',
  'dotRatioBasisPoints',
  'movementDistance',
  'width',
  'height',
  'hitCount',
  'replacementHitCount',
  'inheritedAttributeBasisPoints',
  'basePullDistance',
  'pullDistanceMultiplierBasisPoints',
  'conversionBasisPoints',
  'fissureWidthBonusBasisPoints',
  'slowBasisPoints',
  'skillMultiplierBonusBasisPoints',
  'projectileCount',
]);

/** Besides the active roots, the types that measure their own distance to a target. */
const RANGED_TYPES: readonly number[] = [
  SkillType.PullTargets,
  SkillType.ArcaneProjectile,
  SkillType.ArcaneTargetBuff,
  SkillType.ArcaneSelfBuff,
];

/** Turns projected design rows into one validated configuration that shares nothing with them. */
export function assembleCombatConfigTables(
  design: CombatDesignConfig,
  mode: AssemblyMode = 'all',
): CombatConfig {
  if (!isRecord(design)) throw configError('战斗策划配置 必须是对象');
  // A foreign table is an error, so that data which would have no effect does not go unnoticed.
  for (const key of Object.keys(design))
    if (key !== 'skillRows' && key !== 'buffRows')
      throw configError(`战斗策划配置只接受 skillRows/buffRows 两张表，不接受 ${key}`);
  const skillRows = DesignRow.index(design.skillRows, '技能表', '技能', SKILL_DESIGN_FIELDS);
  // A selection may be empty or refer to buffs alone, so only the full table must hold a skill.
  if (mode !== 'selected' && skillRows.size === 0)
    throw configError('技能表不能为空，必须至少提供一个技能节点');
  const buffRows = DesignRow.index(design.buffRows, 'Buff表', 'Buff', BUFF_DESIGN_FIELDS);

  const buffs: Record<number, CombatBuffConfig> = {};
  // Must be complete before the first skill is assembled, since a buff id that is not in this
  // record counts as an unknown reference.
  for (const [id, row] of buffRows) buffs[id] = assembleBuff(id, row);
  const skills: Record<number, CombatSkillConfig> = {};
  // The lookup by id relies on the resolver yielding nodes just for ids in skillRows.
  for (const [id, typed] of resolveSkillNodes(skillRows))
    skills[id] = assembleSkill(typed, skillRows.get(id)!, buffs);

  // The cross-skill rules may depend on a skill listed later, so they cannot run inside the loop
  // above. Parsing comes after them and therefore also covers what they derive.
  return {
    skills: parseSkillConfigTable(applyCrossSkillRules(skills, buffs, mode), {
      expectedHeroId: SKILL_HERO_ID,
    }),
    buffs: parseBuffConfigTable(buffs),
  };
}

function assembleBuff(id: number, row: DesignRow): CombatBuffConfig {
  // The text is not kept, but reading it makes a value that is not a string fail.
  row.optionalText('description');
  const name = row.text('name');
  const buffType = row.number('buffType');
  const benefitType = row.optionalNumber('benefitType');
  // An undefined benefitType is left out altogether, so the key is absent and not present with an
  // undefined value.
  return createBuffConfig(id, name, {
    buffType,
    ...(benefitType !== undefined && { benefitType }),
    magicAttributeIds: row.ids('magicAttributeIds'),
    buffIcon: row.optionalText('buffIcon'),
    buffEffect: row.optionalText('buffEffect'),
  });
}

function assembleSkill(
  typed: TypedSkillNode,
  row: DesignRow,
  buffs: Readonly<Record<number, CombatBuffConfig>>,
): CombatSkillConfig {
  const { node, skillType } = typed;
  const { id, nodeType } = node;
  // Comes before the values are read, because the behavior's schema decides how many numbers the
  // row must list. A skill with one parameter refuses [160, 1].
  const behavior = behaviorOf(typed, row, buffs);
  const count = behavior.parameterSchema.length;
  const baseValues = row.levelValues('baseValues', count);
  const growthValues = row.levelValues('growthValues', count);
  row.optionalText('note');

  const maxLevel = row.positiveId('maxLevel');
  if (maxLevel > MAXIMUM_SKILL_LEVEL) throw configError(`技能 ${id} 最高等级不得超过 ${MAXIMUM_SKILL_LEVEL}`);
  // Seconds become whole milliseconds: 1.005 gives 1005, while 0.0005 is refused as too fine.
  const cooldownMs = convertDesignValue(row.number('cooldownSeconds'), 'milliseconds', `技能 ${id} 冷却`);
  const hasCooldown = nodeType === 'active' || nodeType === 'arcane';
  // Zero is an error for actives and arcanes but the required value for the other node types.
  if (hasCooldown ? cooldownMs <= 0 : cooldownMs !== 0)
    throw configError(`技能 ${id} 主动技能和奥术冷却必须大于0，强化与独立被动冷却必须为0`);
  if (nodeType === 'arcane') {
    if (maxLevel !== ARCANE_LEVELS) throw configError(`技能 ${id} 奥术最高等级必须为${ARCANE_LEVELS}`);
    if (row.optionalText('spineAnimation') !== '')
      throw configError(`技能 ${id} 奥术不使用角色动作，spineAnimation 必须为空`);
  }

  // Values match the schema by position, so reordering a schema changes the meaning of the design
  // rows. In basis points a base of 160 and a growth of 15 become 16000 and 1500.
  const parameters: SkillLevelParameter[] = behavior.parameterSchema.map(({ key, unit }, index) => ({
    key,
    base: convertDesignValue(baseValues[index]!, unit, `技能 ${id}:${key} 1级数值`),
    perLevel: convertDesignValue(growthValues[index]!, unit, `技能 ${id}:${key} 每级成长`),
    unit,
  }));
  // Appended after the row's own values, so that the positions above stay aligned, and before the
  // range check, so that it covers these parameters too.
  parameters.push(...(behavior.constantParameters ?? []), ...castRangeOf(id, skillType, row));
  for (const parameter of parameters) checkParameterRange(id, parameter, maxLevel);

  return {
    id,
    heroId: node.heroId,
    name: row.text('name'),
    description: row.optionalText('description'),
    parentSkillId: node.parentSkillId,
    spineAnimation: row.optionalText('spineAnimation'),
    skillIcon: row.optionalText('skillIcon'),
    skillSound: row.optionalText('skillSound'),
    rootSkillId: node.rootSkillId,
    nodeType,
    ...(node.branchId !== undefined && { branchId: node.branchId }),
    ...(node.exclusiveGroup !== undefined && { exclusiveGroup: node.exclusiveGroup }),
    prerequisiteIds: [...node.prerequisiteIds],
    maxLevel,
    cooldownMs,
    parameters,
    executor: behavior.executor,
    operations: behavior.operations,
  };
}

function behaviorOf(
  { node, skillType, rootSkillType }: TypedSkillNode,
  row: DesignRow,
  buffs: Readonly<Record<number, CombatBuffConfig>>,
): SkillBehavior {
  // Replaces ids by the assembled buffs in the order of the row, so the behavior can check their
  // type and tags directly.
  const bound = row.ids('buffIds').map((buffId) => {
    const buff = buffs[buffId];
    if (!buff) throw configError(`技能 ${node.id} 引用的 Buff ${buffId} 不在 Buff 表中`);
    return buff;
  });
  // Targets are read as ids, which may not repeat, but operations as codes, because two targets
  // may share one operation, as in [2, 2].
  return createSkillBehavior({
    deliveryType: row.optionalNumber('deliveryType'),
    selectionType: row.optionalNumber('selectionType'),
    node,
    skillType,
    damageType: row.number('damageType'),
    rootSkillType,
    buffs: bound,
    modifierTargets: row.ids('modifierTargets'),
    modifierOperations: row.codes('modifierOperations'),
    additionalAttackType: row.number('additionalAttackType'),
  });
}

/** The cast range as a parameter, for the types that judge it themselves. */
function castRangeOf(id: number, skillType: number, row: DesignRow): SkillLevelParameter[] {
  const label = `技能 ${id}.castRange`;
  const castRange = convertDesignValue(row.number('castRange'), 'world-units', label);
  // The range must remain a safe integer after multiplication by 1000, so 9007199254740 is the
  // largest that passes.
  if (castRange < 0 || !Number.isSafeInteger(castRange * 1000))
    throw configError(`${label} 必须是非负整数且可安全转换为 ECS 距离`);
  // Other types must state 0 and get no castRange parameter at all, so a range entered for them by
  // mistake is reported and not ignored.
  if (!isActiveSkillType(skillType) && !RANGED_TYPES.includes(skillType)) {
    if (castRange !== 0)
      throw configError(`技能 ${id} 不独立判定释放距离，castRange 必须为0；距离强化填写原参数数组`);
    return [];
  }
  // A melee skill without a range of its own uses its caster's attack range.
  if (castRange === 0 && skillType !== SkillType.MeleeSingle) throw configError(`${label} 必须大于0`);
  // Growth is 0, so the range is the same at each level.
  return [{ key: 'castRange', base: castRange, perLevel: 0, unit: 'world-units' }];
}

/** Values lie on a line, so the first and the last level bound them all. */
function checkParameterRange(id: number, parameter: SkillLevelParameter, maxLevel: number): void {
  const { key, base, perLevel } = parameter;
  // Level 1 is the base itself, so the last level adds maxLevel - 1 steps: 16000 with -4000 per
  // step reaches 0 at level 5.
  const top = base + perLevel * (maxLevel - 1);
  const lowest = Math.min(base, top);
  // The growth is tested on its own because at maxLevel 1 it drops out of the top value.
  if (![base, perLevel, top].every(Number.isSafeInteger) || lowest < 0)
    throw configError(`技能 ${id}:${key} 任一等级的数值不得为负或超出安全整数范围`);
  if (POSITIVE_LEVEL_PARAMETERS.has(key) && lowest === 0)
    throw configError(`技能 ${id}:${key} 在所有等级必须大于0`);
  // The higher end counts here: 9500 growing by 200 is still 9900 at level 3 but exceeds the limit
  // with 10100 at level 4.
  if (key === 'slowBasisPoints' && Math.max(base, top) > 10000)
    throw configError(`技能 ${id}:${key} 在所有等级的减速不得超过100%`);
}
