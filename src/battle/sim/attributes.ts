/*
 * Defines the combat attributes and the integer arithmetic on them. The definition table drives
 * everything else: it fills new records with zeros, decides which ids exist and sets the order of
 * validation. Records are built and frozen in one place, which throws on bad input; values derived
 * during a battle are first brought within bounds and then take the same way. Two finished
 * records, attacker and defender, are set against each other to give the modifiers of a hit.
 * Shares are computed in basis points, where 10000 is the whole.
 */
import { isNonNegativeInteger } from '../../base/checks';
import { clamp } from '../../base/clamp';
import { shareOf } from './exactMath';
import { type BattleDamage, COMBAT_PERCENT_SCALE, COMBAT_RATE_SCALE } from './vocabulary';

/**
 * The numbers have gaps, such as 8 and 10, and an id in a gap is refused as unknown. A new member
 * also needs a row in the definitions, or records will neither contain nor accept it.
 */
export enum CombatAttributeId {
  MinimumAttack = 1,
  MaximumAttack = 2,
  FireAttack = 3,
  FrostAttack = 4,
  LightningAttack = 5,
  PoisonAttack = 6,
  Defense = 7,
  Health = 9,
  AttackSpeed = 11,
  ReflectRatio = 12,
  MovementSpeed = 13,
  AttackRange = 14,
  CriticalChance = 15,
  CriticalAvoidance = 16,
  CriticalDamage = 17,
  CriticalDamageResistance = 18,
  BlockChance = 19,
  BlockAvoidance = 20,
  HealthRegenPerSecond = 21,
  LifeSteal = 23,
  LifeStealResistance = 24,
  PhysicalPenetration = 25,
  PhysicalResistance = 26,
  FirePenetration = 27,
  FireResistance = 28,
  FrostPenetration = 29,
  FrostResistance = 30,
  LightningPenetration = 31,
  LightningResistance = 32,
  PoisonPenetration = 33,
  PoisonResistance = 34,
  EliteDamageBonus = 38,
  BossDamageBonus = 39,
}

/**
 * A label only: nothing here converts or checks by it. A rate is stored multiplied by
 * COMBAT_RATE_SCALE, so 1.23456 attacks per second become 12346.
 */
type CombatAttributeUnit = 'flat' | 'rate-scaled' | 'basis-points' | 'world-units';

interface CombatAttributeDefinition {
  readonly id: CombatAttributeId;
  readonly name: string;
  readonly unit: CombatAttributeUnit;
}

/** Never changed once built; a change of attributes makes a new record. */
export type CombatAttributeRecord = Readonly<Record<CombatAttributeId, number>>;

const Id = CombatAttributeId;

/** In ascending id. */
export const COMBAT_ATTRIBUTE_DEFINITIONS: readonly CombatAttributeDefinition[] = Object.freeze(
  (
    [
      [Id.MinimumAttack, '最小攻击力', 'flat'],
      [Id.MaximumAttack, '最大攻击力', 'flat'],
      [Id.FireAttack, '火焰攻击', 'flat'],
      [Id.FrostAttack, '冰霜攻击', 'flat'],
      [Id.LightningAttack, '闪电攻击', 'flat'],
      [Id.PoisonAttack, '毒性攻击', 'flat'],
      [Id.Defense, '防御力', 'flat'],
      [Id.Health, '生命值', 'flat'],
      [Id.AttackSpeed, '攻速', 'rate-scaled'],
      [Id.ReflectRatio, '反伤比例', 'basis-points'],
      [Id.MovementSpeed, '移动速度', 'world-units'],
      [Id.AttackRange, '攻击距离', 'world-units'],
      [Id.CriticalChance, '暴击率', 'basis-points'],
      [Id.CriticalAvoidance, '抗暴率', 'basis-points'],
      [Id.CriticalDamage, '暴击伤害', 'basis-points'],
      [Id.CriticalDamageResistance, '暴击伤害抵抗', 'basis-points'],
      [Id.BlockChance, '格挡率', 'basis-points'],
      [Id.BlockAvoidance, '忽视格挡率', 'basis-points'],
      [Id.HealthRegenPerSecond, '每秒生命恢复', 'flat'],
      [Id.LifeSteal, '吸血率', 'basis-points'],
      [Id.LifeStealResistance, '抗吸血率', 'basis-points'],
      [Id.PhysicalPenetration, '物理穿透', 'basis-points'],
      [Id.PhysicalResistance, '物理抗性', 'basis-points'],
      [Id.FirePenetration, '火焰穿透', 'basis-points'],
      [Id.FireResistance, '火焰抗性', 'basis-points'],
      [Id.FrostPenetration, '冰霜穿透', 'basis-points'],
      [Id.FrostResistance, '冰霜抗性', 'basis-points'],
      [Id.LightningPenetration, '闪电穿透', 'basis-points'],
      [Id.LightningResistance, '闪电抗性', 'basis-points'],
      [Id.PoisonPenetration, '毒性穿透', 'basis-points'],
      [Id.PoisonResistance, '毒性抗性', 'basis-points'],
      [Id.EliteDamageBonus, '对精英和超级精英伤害增加', 'basis-points'],
      [Id.BossDamageBonus, '对头目和首领伤害增加', 'basis-points'],
    ] as const
  ).map(([id, name, unit]) => Object.freeze({ id, name, unit })),
);

const definitionsById = new Map(
  COMBAT_ATTRIBUTE_DEFINITIONS.map((definition) => [definition.id, definition]),
);

export const getCombatAttributeDefinition = (id: number): CombatAttributeDefinition | undefined =>
  definitionsById.get(id);

/**
 * The lookup does not convert types, so the text '1' is not an id although the number 1 is.
 */
export const isCombatAttributeId = (value: unknown): value is CombatAttributeId =>
  definitionsById.has(value as CombatAttributeId);

export const getCombatAttribute = (record: CombatAttributeRecord, id: CombatAttributeId): number =>
  record[id];

/** Ids that are not given are 0. */
export function createCombatAttributes(
  entries: readonly { readonly id: number; readonly value: number }[],
): CombatAttributeRecord {
  // Starting from zeros makes each record complete, so readers need no fallback for an absent
  // attribute.
  const record = Object.fromEntries(COMBAT_ATTRIBUTE_DEFINITIONS.map(({ id }) => [id, 0])) as Record<
    CombatAttributeId,
    number
  >;
  // The record cannot reveal a repeated id itself, as each id already holds a 0 there.
  const given = new Set<number>();
  for (const { id, value } of entries) {
    if (!isCombatAttributeId(id)) throw new Error(`Unknown combat attribute id: ${id}`);
    if (given.has(id)) throw new Error(`Duplicate combat attribute id: ${id}`);
    // Only the kind of number is settled here; a negative value passes and is reported by the
    // validation below.
    if (!Number.isSafeInteger(value)) throw new Error(`Combat attribute ${id} value must be a safe integer`);
    given.add(id);
    record[id] = value;
  }
  // Has to wait until all entries are in, because minimum and maximum attack may come in either
  // order.
  const problems = validateCombatAttributes(record);
  if (problems.length > 0) throw new Error(`Invalid combat attributes: ${problems.join('; ')}`);
  return Object.freeze(record);
}

/**
 * Only these four end at 100 %. Others in basis points, such as critical damage or life steal, may
 * be larger.
 */
const CAPPED_AT_WHOLE: readonly CombatAttributeId[] = [
  Id.CriticalChance,
  Id.CriticalAvoidance,
  Id.BlockChance,
  Id.BlockAvoidance,
];

/** What is wrong with a record, in the order of the definitions; nothing for a valid one. */
export function validateCombatAttributes(
  record: Partial<Record<CombatAttributeId, unknown>> | null | undefined,
): string[] {
  const problems: string[] = [];
  const label = (id: CombatAttributeId) => `${definitionsById.get(id)!.name}(${id})`;
  // A null or undefined record reads as undefined throughout, so each attribute is reported
  // instead of the read failing.
  const read = (id: CombatAttributeId) => record?.[id] as number;
  for (const { id } of COMBAT_ATTRIBUTE_DEFINITIONS) {
    if (!Number.isSafeInteger(read(id))) problems.push(`${label(id)} must be a safe integer`);
    else if (read(id) < 0) problems.push(`${label(id)} must be non-negative`);
  }
  // Compared only when both are integers, so a value already reported as malformed adds no second
  // problem. Equal values are valid.
  const [minimum, maximum] = [read(Id.MinimumAttack), read(Id.MaximumAttack)];
  if (Number.isSafeInteger(minimum) && Number.isSafeInteger(maximum) && minimum > maximum)
    problems.push(`${label(Id.MinimumAttack)} must not exceed ${label(Id.MaximumAttack)}`);
  for (const id of CAPPED_AT_WHOLE) {
    if (Number.isSafeInteger(read(id)) && read(id) > COMBAT_PERCENT_SCALE)
      problems.push(`${label(id)} must not exceed 100%`);
  }
  return problems;
}

/**
 * A changed attribute record of a running battle. What effects add up to is brought within the bounds
 * of a valid record: chances to 100 %, the minimum attack to the maximum attack, everything to 0.
 */
export function deriveCombatAttributes(derive: (id: CombatAttributeId) => number): CombatAttributeRecord {
  // Chances of 12000 and -300 become 10000 and 0. Fractions are not rounded and NaN passes
  // through, so derive must deliver safe integers or createCombatAttributes throws.
  const bounded = (id: CombatAttributeId) =>
    Math.max(0, CAPPED_AT_WHOLE.includes(id) ? Math.min(COMBAT_PERCENT_SCALE, derive(id)) : derive(id));
  // Needed before the loop, since the minimum comes first in the definitions. A minimum of 80 with
  // a maximum of 60 becomes 60. derive is asked for the maximum a second time in the loop and has
  // to give the same answer.
  const maximumAttack = bounded(Id.MaximumAttack);
  return createCombatAttributes(
    COMBAT_ATTRIBUTE_DEFINITIONS.map(({ id }) => {
      const value = bounded(id);
      return { id, value: id === Id.MinimumAttack ? Math.min(value, maximumAttack) : value };
    }),
  );
}

/**
 * Rounds to the nearest whole basis point: 0.125 % is 12.5 and becomes 13. Negative percentages
 * are accepted, unlike negative attack rates below.
 */
export function percentageToBasisPoints(percent: number): number {
  if (!Number.isFinite(percent)) throw new Error('percentage must be finite');
  return Math.round(percent * 100);
}

export function attacksPerSecondToScaled(attacksPerSecond: number): number {
  if (!Number.isFinite(attacksPerSecond) || attacksPerSecond < 0)
    throw new Error('attacksPerSecond must be a finite non-negative number');
  return Math.round(attacksPerSecond * COMBAT_RATE_SCALE);
}

/** What one attacker's record amounts to against one defender's. */
export interface CombatModifiers {
  readonly criticalChanceBasisPoints: number;
  /**
   * Negative when the defender's resistance outweighs the attacker's critical damage.
   */
  readonly criticalDamageAdjustmentBasisPoints: number;
  readonly blockChanceBasisPoints: number;
  /**
   * Never below 0, but without an upper limit.
   */
  readonly lifeStealBasisPoints: number;
  /**
   * Penetration minus resistance for each damage type; 500 against 2000 gives -1500.
   */
  readonly channelAdjustmentBasisPoints: Readonly<Record<BattleDamage, number>>;
}

const asChance = (basisPoints: number) => clamp(basisPoints, 0, COMBAT_PERCENT_SCALE);

/**
 * Pure arithmetic on two records that changes neither. Most differences are attacker minus
 * defender; blocking is turned round, because there the defender holds the chance and the attacker
 * the avoidance.
 */
export function resolveCombatModifiers(
  attacker: CombatAttributeRecord,
  defender: CombatAttributeRecord,
): CombatModifiers {
  return {
    criticalChanceBasisPoints: asChance(attacker[Id.CriticalChance] - defender[Id.CriticalAvoidance]),
    criticalDamageAdjustmentBasisPoints: attacker[Id.CriticalDamage] - defender[Id.CriticalDamageResistance],
    blockChanceBasisPoints: asChance(defender[Id.BlockChance] - attacker[Id.BlockAvoidance]),
    lifeStealBasisPoints: Math.max(0, attacker[Id.LifeSteal] - defender[Id.LifeStealResistance]),
    channelAdjustmentBasisPoints: {
      physical: attacker[Id.PhysicalPenetration] - defender[Id.PhysicalResistance],
      fire: attacker[Id.FirePenetration] - defender[Id.FireResistance],
      frost: attacker[Id.FrostPenetration] - defender[Id.FrostResistance],
      lightning: attacker[Id.LightningPenetration] - defender[Id.LightningResistance],
      poison: attacker[Id.PoisonPenetration] - defender[Id.PoisonResistance],
    },
  };
}

/**
 * A second name for the same function, so a change to it reaches the users of both.
 */
export { resolveCombatModifiers as resolveAttributeModifiers };

/** A share that the damage formula takes: of sound numbers only, and never below 0. */
export function applyBasisPointMultiplier(value: number, multiplierBasisPoints: number): number {
  // Throws instead of correcting, so fractions must be rounded by the caller. Only the multiplier
  // may be negative, and the result then ends at 0: 100 at -500 gives 0, while 7 at 15000 gives
  // 10.
  if (!isNonNegativeInteger(value)) throw new Error('value must be a non-negative safe integer');
  if (!Number.isSafeInteger(multiplierBasisPoints))
    throw new Error('multiplierBasisPoints must be a safe integer');
  return Math.max(0, shareOf(value, multiplierBasisPoints));
}

/** The health that a heal restores: boosted, but never beyond the maximum. */
export function battleHealingAmount(
  amount: number,
  maximumHealth: number,
  currentHealth: number,
  bonusBasisPoints = 0,
): number {
  // Floored before the boost, so fractions of the amount never count: 250.9 with a bonus of 2000
  // is 250 at 12000 basis points, which is 300. A negative amount heals nothing.
  const base = Math.max(0, Math.floor(amount));
  const boosted = shareOf(base, COMBAT_PERCENT_SCALE + bonusBasisPoints);
  // The room left is held at 0 or more, so health already above the maximum is not reduced by a
  // heal.
  return Math.min(Math.max(0, maximumHealth - currentHealth), boosted);
}
