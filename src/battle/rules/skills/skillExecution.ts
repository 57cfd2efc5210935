/*
 * Answers what a compiled skill plan amounts to at the moment of use: its ranges, hit and target
 * counts, chances against airborne enemies and the damage request of a hit. The functions read the
 * plan and leave it unchanged. Numbers from the skill tree are taken from the plan's operations,
 * in which parents come before their children, while changes brought by equipment mechanics are
 * read from its mechanics list. Ratios, multipliers and chances are in basis points of
 * COMBAT_PERCENT_SCALE.
 */
import type { FormulaDamageRequest } from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import {
  BattleDamage,
  BattleDamageSource,
  BattleSkillOperation,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import type { SkillMechanic } from '../loadout/build';
import { type SkillPlan, type SkillPlanOperation, skillOperationValue } from './skillPlans';

/** Lengths are world units, speeds world units a second. */
export const PVE_SKILL_TIMING = Object.freeze({
  recoveryMs: 400,
  defaultSkillActionMs: 1000,
  multiHitIntervalMs: 250,
  leapLaunchSlope: 4.5,
  leapImpactRadius: 80,
  chargeSpeed: 900,
  spearSpeed: 1000,
  leapRecoveryMs: 180,
  leapLandingGap: 40,
  chargeKnockUpMs: 600,
  chargeKnockUpHeight: 50,
  knockbackDistance: 120,
  spearArcHeight: 180,
  summonOffset: 100,
  summonSpacing: 100,
  summonEffectLeadMs: 100,
  summonFormationMs: 200,
});

/**
 * Operation types that modifiedValue obeys. An operation of another type is passed over even if
 * its arguments name the same field.
 */
const MODIFIERS: ReadonlySet<string> = new Set([
  BattleSkillOperation.ModifyDamage,
  BattleSkillOperation.ModifyCast,
  BattleSkillOperation.ModifyHitPattern,
  BattleSkillOperation.ModifyTargeting,
  BattleSkillOperation.ModifySummon,
]);

/**
 * Gives the first match in tree order, so an operation of the root wins over one of the same type
 * on a branch.
 */
export const findOperation = (plan: SkillPlan, type: BattleSkillOperation): SkillPlanOperation | undefined =>
  plan.operations.find(({ operation }) => operation.type === type);

export const operationsOf = (plan: SkillPlan, type: BattleSkillOperation): SkillPlanOperation[] =>
  plan.operations.filter(({ operation }) => operation.type === type);

/**
 * The type guard narrows the result to the mechanics of this kind, so callers can read their
 * particular fields without a cast.
 */
export const mechanicsOf = <K extends SkillMechanic['kind']>(
  plan: SkillPlan,
  kind: K,
): Extract<SkillMechanic, { kind: K }>[] =>
  plan.mechanics.filter(
    (mechanic): mechanic is Extract<SkillMechanic, { kind: K }> => mechanic.kind === kind,
  );

/** A level value of the skill's root. */
export function skillValue(plan: SkillPlan, key: string, fallback = 0): number {
  // The operations of a node share one values record, so the first one of the root is enough. A
  // root without operations yields the fallback.
  const root = plan.operations.find(({ nodeId }) => nodeId === plan.config.id);
  return root?.values[key] ?? fallback;
}

/** A value as the nodes of the skill's tree change it, one after another. */
export function modifiedValue(plan: SkillPlan, field: string, base: number, slot?: string): number {
  let value = base;
  // The order matters: 300 with a ratio of 5000 and then an addition of 10 gives 460, the other
  // way round 465, and a replacement discards whatever came before it.
  for (const entry of plan.operations) {
    const { type, args } = entry.operation;
    // Without a slot, entries of every slot count; with one, only entries carrying exactly that
    // slot do.
    if (!MODIFIERS.has(type) || args.field !== field || (slot !== undefined && args.slot !== slot)) continue;
    // A parameter that cannot be resolved reads as 0, which leaves the value as it is for both
    // additions but sets it to 0 for a replacement.
    const parameter = skillOperationValue(entry, 'parameter');
    if (args.operation === 'add') value += parameter;
    else if (args.operation === 'add-ratio') value = shareOf(value, COMBAT_PERCENT_SCALE + parameter);
    else if (args.operation === 'replace') value = parameter;
  }
  return value;
}

export function skillHitCount(plan: SkillPlan): number {
  const main = findOperation(plan, BattleSkillOperation.Damage);
  let count = main ? skillOperationValue(main, 'hitCountParameter', 1) : 1;
  for (const entry of operationsOf(plan, BattleSkillOperation.ModifyHitPattern)) {
    // The current count serves as fallback, so a modifier whose parameter cannot be resolved
    // changes nothing; otherwise the last one in the tree wins.
    if (entry.operation.args.field === 'hitCount') count = skillOperationValue(entry, 'parameter', count);
  }
  return count;
}

/**
 * The request of one hit. An explicit operation (an added area or pass) brings its own channel and
 * multiplier and takes no conversion; the bonus against airborne targets is the skill's in any case.
 */
export function skillDamageRequest(
  plan: SkillPlan,
  explicit?: SkillPlanOperation,
  airborneTarget = false,
): FormulaDamageRequest {
  // Kept apart from the source below, because the airborne bonus is read from here even when an
  // explicit operation is given.
  const main = findOperation(plan, BattleSkillOperation.Damage);
  const source = explicit ?? main;
  // The operation's own type goes first, then the executor's default, then physical.
  let damageType = (source?.operation.args.damageType ??
    plan.config.executor.args.defaultDamageType ??
    BattleDamage.Physical) as BattleDamage;
  // A skill without a damage operation hits with the full scale, but an operation that lacks a
  // multiplier counts as 0.
  let multiplier = source ? skillOperationValue(source, 'multiplierParameter') : COMBAT_PERCENT_SCALE;
  // Damage that is elemental from the start counts as fully converted; a conversion in the tree
  // then overrides both type and share.
  let conversion = damageType === BattleDamage.Physical ? 0 : COMBAT_PERCENT_SCALE;
  if (!explicit) {
    for (const entry of plan.operations) {
      if (entry.operation.type === BattleSkillOperation.ConvertDamage) {
        damageType = entry.operation.args.damageType as BattleDamage;
        // Type and share are replaced together, so with several conversions the last in tree order
        // decides both.
        conversion = skillOperationValue(entry, 'conversionParameter');
      } else if (entry.operation.type === BattleSkillOperation.ModifyDamage) {
        // Bonuses are added to the multiplier in basis points: 16000 and a bonus of 2000 make
        // 18000, not 16000 × 1.2.
        multiplier += skillOperationValue(entry, 'parameter');
      }
    }
  }
  if (airborneTarget && main)
    multiplier += skillOperationValue(main, 'airborneTargetMultiplierBonusParameter');
  // The two ignore flags depend on the mere presence of an operation anywhere in the tree, and so
  // hold for explicit operations as well.
  return {
    sourceTag: BattleDamageSource.Skill,
    damageType,
    skillMultiplierBasisPoints: multiplier,
    elementConversionBasisPoints: conversion,
    canCritical: true,
    canBlock: true,
    triggersLifeSteal: false,
    ignoresDefense: findOperation(plan, BattleSkillOperation.IgnoreDefense) !== undefined,
    ignoresBlock: findOperation(plan, BattleSkillOperation.IgnoreBlock) !== undefined,
  };
}

/** How high above the ground a hammer still strikes; 0 without that ability. */
export const skillHammerAirReach = (plan: SkillPlan): number =>
  Math.max(0, ...mechanicsOf(plan, 'hammer-air-reach').map(({ distance }) => distance));

/** The chance, in basis points, that an area hits whoever is airborne. */
export function skillAirHitChance(plan: SkillPlan, slot: 'fissure' | 'impact'): number {
  // Any positive air reach makes the impact certain, whatever the air-hit mechanics say. The
  // fissure gains nothing from it.
  if (slot === 'impact' && skillHammerAirReach(plan) > 0) return COMBAT_PERCENT_SCALE;
  let sum = 0;
  let top = 0;
  for (const mechanic of mechanicsOf(plan, 'air-hit')) {
    if (mechanic.slot !== slot) continue;
    // Entries marked as sum stack, the others compete and the largest counts. Both parts are then
    // added and capped at the full scale, so 7000 + 4000 gives 10000.
    if (mechanic.aggregation === 'sum') sum += mechanic.chanceBasisPoints;
    else top = Math.max(top, mechanic.chanceBasisPoints);
  }
  return Math.min(COMBAT_PERCENT_SCALE, sum + top);
}

/**
 * Starts from the skill's own hammer and uses the same sum that compilePlan checks against
 * MaxProjectiles. The two must stay in step for that limit to hold.
 */
export const skillHammerCount = (plan: SkillPlan): number =>
  mechanicsOf(plan, 'hammer-volley').reduce((count, { extraCount }) => count + extraCount, 1);

/** How many targets one spear may hit. */
export const skillPierceTargetCount = (plan: SkillPlan): number =>
  1 + Math.max(0, ...mechanicsOf(plan, 'pierce').map(({ extraTargets }) => extraTargets));
