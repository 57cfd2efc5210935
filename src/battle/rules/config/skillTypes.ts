/*
 * Gives the numeric codes of the design tables their meaning: a skill type leads to a name and to
 * the place its parameters come from, a damage code to a channel. Units are written once, in
 * SKILL_PARAMETER_KEY_UNITS; skillParameter copies them into the specs from which fixed builds the
 * definitions. The two lookup functions throw a config error for an unknown code, while the
 * is...SkillType tests merely answer false.
 */
import type { BattleDamage } from '../../sim/vocabulary';
import { configError } from './configIssues';

/** Damage channel code of the design tables. */
export enum SkillDamageType {
  /**
   * These numbers are also the positions in DAMAGE_CHANNELS, so both lists have to change
   * together.
   */
  None = 0,
  Physical = 1,
  Fire = 2,
  Frost = 3,
  Lightning = 4,
  Poison = 5,
}

/**
 * The values matter beyond identity, because the tests for active and arcane types compare ranges.
 * A new active type numbered 9 would not count as active until the upper bound there is moved.
 */
export enum SkillType {
  // Active roots.
  MeleeSingle = 1,
  LeapToTarget = 2,
  ChargeToTarget = 3,
  ParabolicProjectile = 4,
  FallingHammer = 5,
  StationaryMultiHit = 6,
  MovingRectangleProjectile = 7,
  SummonClone = 8,
  // Enhancements, which hang below an active root.
  DamageConversion = 101,
  ModifySkill = 102,
  AdditionalAttack = 103,
  PullTargets = 104,
  HealOnKill = 105,
  ConditionalDamageBonus = 106,
  ApplyBuffOnHit = 201,
  // Passives; 302 is an enhancement despite its number.
  PermanentSelfBuff = 301,
  SummonNegativeBuffImmunity = 302,
  ServerAttributePassive = 303,
  // Arcanes.
  ArcaneProjectile = 401,
  ArcaneOnHitDot = 402,
  ArcaneTargetBuff = 403,
  ArcaneSelfBuff = 404,
  ArcaneHeal = 405,
}

/**
 * A basis point is a hundredth of a percent: 10000 is the whole and 2500 a quarter.
 */
export type SkillParameterUnit =
  | 'basis-points'
  | 'milliseconds'
  | 'world-units'
  | 'world-units-per-second'
  | 'world-units-per-second-squared'
  | 'count';

/** The unit of every parameter that a skill type may ask of its design row. */
export const SKILL_PARAMETER_KEY_UNITS = Object.freeze({
  projectileCount: 'count',
  arcaneConversionBasisPoints: 'basis-points',
  healthRestoreBasisPoints: 'basis-points',
  airborneTargetBonusBasisPoints: 'basis-points',
  basePullDistance: 'world-units',
  bonusBasisPoints: 'basis-points',
  castRange: 'world-units',
  conditionalBonusBasisPoints: 'basis-points',
  conversionBasisPoints: 'basis-points',
  damageMultiplierBasisPoints: 'basis-points',
  damageTakenBonusBasisPoints: 'basis-points',
  dotRatioBasisPoints: 'basis-points',
  durationMs: 'milliseconds',
  extraHitCount: 'count',
  extraHitMultiplierBasisPoints: 'basis-points',
  extraSummonCount: 'count',
  extraTargetCount: 'count',
  fissureWidthBonusBasisPoints: 'basis-points',
  healthRestoreBasisPointsPerKill: 'basis-points',
  hitCount: 'count',
  inheritedAttributeBasisPoints: 'basis-points',
  jumpRangeBonusBasisPoints: 'basis-points',
  movementDistance: 'world-units',
  movementDistanceBonusBasisPoints: 'basis-points',
  movementSpeedBonusBasisPoints: 'basis-points',
  perHitMultiplierBasisPoints: 'basis-points',
  pullDistanceMultiplierBasisPoints: 'basis-points',
  replacementHitCount: 'count',
  reverseWaveMultiplierBasisPoints: 'basis-points',
  skillMultiplierBonusBasisPoints: 'basis-points',
  slowBasisPoints: 'basis-points',
} as const satisfies Record<string, SkillParameterUnit>);
/**
 * Taken from the table itself, whose "as const satisfies" checks the units yet keeps the exact key
 * names. A misspelled key in a definition below therefore fails to compile.
 */
export type SkillParameterKey = keyof typeof SKILL_PARAMETER_KEY_UNITS;

/**
 * The key is a plain string here, so the tie between key and unit comes from building a spec with
 * skillParameter, not from this type.
 */
export interface SkillParameterSpec {
  readonly key: string;
  readonly unit: SkillParameterUnit;
}

export const skillParameter = (key: SkillParameterKey): SkillParameterSpec => ({
  key,
  unit: SKILL_PARAMETER_KEY_UNITS[key],
});

/**
 * Only the 'fixed' variant has a parameterSchema, so readers must test parameterSource before they
 * can reach it. The other variants just name the place where the parameters are to be found.
 */
export type SkillTypeDefinition = { readonly name: string } & (
  | { readonly parameterSource: 'fixed'; readonly parameterSchema: readonly SkillParameterSpec[] }
  | { readonly parameterSource: 'buff-bindings' | 'modifier-targets' | 'additional-attack' }
);

/**
 * The schema keeps the order of the arguments. Called with a name alone it yields an empty schema,
 * as for SummonNegativeBuffImmunity: fixed, with nothing to ask for.
 */
const fixed = (name: string, ...keys: SkillParameterKey[]): SkillTypeDefinition => ({
  name,
  parameterSource: 'fixed',
  parameterSchema: keys.map(skillParameter),
});

/**
 * The Record type demands an entry for each enum member, so a new skill type does not compile
 * until it is defined here. ChargeToTarget, for example, asks for damageMultiplierBasisPoints in
 * basis points and then movementDistance in world units.
 */
export const SKILL_TYPE_DEFINITIONS: Readonly<Record<SkillType, SkillTypeDefinition>> = {
  [SkillType.MeleeSingle]: fixed('近战单体', 'damageMultiplierBasisPoints'),
  [SkillType.LeapToTarget]: fixed('跳跃攻击', 'damageMultiplierBasisPoints'),
  [SkillType.ChargeToTarget]: fixed('冲撞攻击', 'damageMultiplierBasisPoints', 'movementDistance'),
  [SkillType.ParabolicProjectile]: fixed(
    '抛物线投射物',
    'damageMultiplierBasisPoints',
    'airborneTargetBonusBasisPoints',
  ),
  [SkillType.FallingHammer]: fixed('落锤攻击', 'damageMultiplierBasisPoints'),
  [SkillType.StationaryMultiHit]: fixed('原地多段攻击', 'hitCount', 'perHitMultiplierBasisPoints'),
  [SkillType.MovingRectangleProjectile]: fixed('移动矩形投射物', 'damageMultiplierBasisPoints'),
  [SkillType.SummonClone]: fixed('召唤分身', 'inheritedAttributeBasisPoints', 'durationMs'),
  [SkillType.DamageConversion]: fixed('伤害通道转换', 'conversionBasisPoints'),
  [SkillType.ModifySkill]: { name: '技能参数与规则修改', parameterSource: 'modifier-targets' },
  [SkillType.AdditionalAttack]: { name: '追加攻击', parameterSource: 'additional-attack' },
  [SkillType.PullTargets]: fixed('牵引目标', 'pullDistanceMultiplierBasisPoints', 'basePullDistance'),
  [SkillType.HealOnKill]: fixed('击杀恢复生命', 'healthRestoreBasisPointsPerKill'),
  [SkillType.ConditionalDamageBonus]: fixed('目标状态条件增伤', 'conditionalBonusBasisPoints'),
  [SkillType.ApplyBuffOnHit]: { name: '命中附加 Buff', parameterSource: 'buff-bindings' },
  [SkillType.PermanentSelfBuff]: fixed('角色常驻 Buff', 'bonusBasisPoints'),
  [SkillType.SummonNegativeBuffImmunity]: fixed('召唤物常驻免疫 Buff'),
  [SkillType.ServerAttributePassive]: fixed('后端属性被动', 'bonusBasisPoints'),
  [SkillType.ArcaneProjectile]: fixed(
    '奥术投射物',
    'projectileCount',
    'damageMultiplierBasisPoints',
    'arcaneConversionBasisPoints',
  ),
  [SkillType.ArcaneOnHitDot]: fixed(
    '奥术命中持续伤害',
    'damageMultiplierBasisPoints',
    'arcaneConversionBasisPoints',
    'durationMs',
  ),
  [SkillType.ArcaneTargetBuff]: fixed('奥术目标状态', 'durationMs'),
  [SkillType.ArcaneSelfBuff]: fixed('奥术自身状态', 'durationMs'),
  [SkillType.ArcaneHeal]: fixed('奥术治疗', 'healthRestoreBasisPoints'),
};

export function getSkillTypeDefinition(skillType: number): SkillTypeDefinition {
  // The integer test also turns away a string "1" from untyped data, which the object lookup alone
  // would accept. A code such as 9 passes it, finds no entry and throws below.
  const definition = Number.isSafeInteger(skillType) && SKILL_TYPE_DEFINITIONS[skillType as SkillType];
  if (!definition) throw configError(`未知技能类型 ${String(skillType)}`);
  return definition;
}

/**
 * Relies on the active codes being contiguous, 1 to 8.
 */
export const isActiveSkillType = (type: number): boolean =>
  type >= SkillType.MeleeSingle && type <= SkillType.SummonClone;

/**
 * Relies likewise on the arcane codes filling 401 to 405.
 */
export const isArcaneSkillType = (type: number): boolean =>
  type >= SkillType.ArcaneProjectile && type <= SkillType.ArcaneHeal;

/**
 * Names its two members one by one, because a range from 301 to 303 would take in 302, which is an
 * enhancement.
 */
export const isPassiveSkillType = (type: number): boolean =>
  type === SkillType.PermanentSelfBuff || type === SkillType.ServerAttributePassive;

/**
 * Indexed by the design code without any shift, which is why position 0 is held by undefined: code
 * 2 gives 'fire'.
 */
const DAMAGE_CHANNELS: readonly (BattleDamage | undefined)[] = [
  undefined,
  'physical',
  'fire',
  'frost',
  'lightning',
  'poison',
];

/** The damage channel of a design code; nothing for 0. */
export function resolveDamageTypeCode(code: number): BattleDamage | undefined {
  // Rejects fractions and NaN first; NaN would slip through both comparisons below and come back
  // as undefined, looking like code 0.
  if (!Number.isSafeInteger(code)) throw configError('damageType 必须是整数编号');
  // The bound follows the array, but the range in the message is written out and has to be changed
  // by hand with it.
  if (code < 0 || code >= DAMAGE_CHANNELS.length) throw configError(`未知伤害类型 ${code}，有效编号为0～5`);
  return DAMAGE_CHANNELS[code];
}
