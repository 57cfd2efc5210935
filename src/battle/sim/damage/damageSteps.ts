/*
 * Holds the arithmetic steps of one hit, which share a single mutable resolution and fill it in as
 * they go, while both fighters' states are only read. The order matters: damageDealt needs the
 * critical result and the extra health damage already stored, takeDamage splits its total between
 * shield and health, and stealLife and execute build on that split. Random rolls are skipped when
 * they can't matter, so adding or moving one shifts the later results of a seeded battle.
 */
import { battleHealingAmount, CombatAttributeId, applyBasisPointMultiplier as share } from '../attributes';
import type { SeededBattleRandom } from '../random';
import {
  BattleDamage,
  BattleDamageOutcome,
  BattleDamageSource,
  BattleRank,
  COMBAT_PERCENT_SCALE as WHOLE,
} from '../vocabulary';
import type { CombatantState, DamageResolution, FormulaDamageRequest } from './damageTypes';

const Id = CombatAttributeId;

export const ELEMENTAL_ATTACK: Partial<Record<BattleDamage, CombatAttributeId>> = {
  [BattleDamage.Fire]: Id.FireAttack,
  [BattleDamage.Frost]: Id.FrostAttack,
  [BattleDamage.Lightning]: Id.LightningAttack,
  [BattleDamage.Poison]: Id.PoisonAttack,
};

/**
 * Ranks not listed, such as Normal, get no bonus, and the multiplier then stays at a whole.
 */
const RANK_BONUS: Partial<Record<BattleRank, CombatAttributeId>> = {
  [BattleRank.Elite]: Id.EliteDamageBonus,
  [BattleRank.SuperElite]: Id.EliteDamageBonus,
  [BattleRank.Boss]: Id.BossDamageBonus,
  [BattleRank.Leader]: Id.BossDamageBonus,
};

/**
 * The three "after" fields begin at the present values, so a hit that ends early reports both
 * sides unchanged.
 */
export function emptyResolution(
  attacker: CombatantState,
  defender: CombatantState,
  damageType: BattleDamage,
): DamageResolution {
  return {
    outcome: BattleDamageOutcome.None,
    damageType,
    critical: false,
    directDamage: 0,
    baseAttack: 0,
    damageAfterSkill: 0,
    damageBeforeChannelModifiers: 0,
    damageAfterDefense: 0,
    levelCorrectionBasisPoints: 0,
    channelMultiplierBasisPoints: 0,
    damageAfterChannelModifiers: 0,
    criticalMultiplierBasisPoints: 0,
    damageAfterCritical: 0,
    maximumHealthExtraDamage: 0,
    extraDirectDamage: 0,
    targetRankMultiplierBasisPoints: 0,
    finalDamage: 0,
    executionDamage: 0,
    executed: false,
    shieldDamage: 0,
    healthDamage: 0,
    appliedDamage: 0,
    overkillDamage: 0,
    lifeStealBasisPoints: 0,
    lifeStealBaseDamage: 0,
    lifeStealHealing: 0,
    reflectionBasisPoints: 0,
    reflectedDamage: 0,
    arcaneReflectedDamage: 0,
    attackerHealthAfter: attacker.currentHealth,
    defenderHealthAfter: defender.currentHealth,
    defenderShieldAfter: defender.currentShield,
  };
}

export function end(result: DamageResolution, outcome: BattleDamageOutcome): DamageResolution {
  result.outcome = outcome;
  return result;
}

export function elementalDamage(
  damageAfterSkill: number,
  { attributes }: CombatantState,
  request: FormulaDamageRequest,
): number {
  // The assertion holds only for the four types in ELEMENTAL_ATTACK; callers must not come here
  // with physical damage.
  const elementalAttack = attributes[ELEMENTAL_ATTACK[request.damageType]!];
  // For example, 200 skill damage at a conversion of 3000 adds 60 to an elemental attack of 50 at
  // the default multiplier, 110 in all.
  return (
    share(damageAfterSkill, request.elementConversionBasisPoints ?? 0) +
    share(elementalAttack, request.elementalAttackMultiplierBasisPoints ?? WHOLE)
  );
}

export function maximumHealthDamage(
  baseAttack: number,
  { attributes }: CombatantState,
  { maximumHealthDamage: extras = [] }: FormulaDamageRequest,
  critical: boolean,
): number {
  let total = 0;
  for (const { healthBasisPoints, baseDamageCapBasisPoints, criticalOnly } of extras) {
    if (criticalOnly && !critical) continue;
    // The cap applies to each extra separately, not to their sum. With 5000 health at 1000 basis
    // points and a base attack of 200 capped at 15000, the smaller of 500 and 300 counts.
    total += Math.min(
      share(attributes[Id.Health], healthBasisPoints),
      share(baseAttack, baseDamageCapBasisPoints),
    );
  }
  return total;
}

/** From the critical roll to the final damage: rank, bonuses, reductions, extra damage. */
export function damageDealt(
  result: DamageResolution,
  attacker: CombatantState,
  defender: CombatantState,
  request: FormulaDamageRequest,
  random: SeededBattleRandom,
): number {
  const rankBonus = RANK_BONUS[defender.targetRank ?? BattleRank.Normal];
  result.targetRankMultiplierBasisPoints = WHOLE + (rankBonus ? attacker.attributes[rankBonus] : 0);
  // The minimum of 1 is applied before the bonuses and reductions, so those can still bring the
  // damage down to 0.
  const ranked = Math.max(
    1,
    share(
      result.damageAfterCritical + result.maximumHealthExtraDamage,
      result.targetRankMultiplierBasisPoints,
    ),
  );
  const outgoing = share(ranked, WHOLE + (attacker.outgoingDamageBonusBasisPoints ?? 0));
  const incoming = share(outgoing, WHOLE + (defender.incomingDamageBonusBasisPoints ?? 0));
  const notCritical = result.critical ? 0 : (request.nonCriticalReductionBasisPoints ?? 0);
  // The reductions multiply rather than add: 1000 less 2000 and then 2500 basis points is 800,
  // then 600. Clamping at 0 keeps a reduction above a whole from turning damage negative.
  const reduced = share(
    share(incoming, Math.max(0, WHOLE - notCritical)),
    Math.max(0, WHOLE - (defender.incomingDamageReductionBasisPoints ?? 0)),
  );
  if (reduced > 0) {
    // Chances are rolled one by one and each success takes its share of the same reduced damage:
    // 600 with two successes of 5000 becomes 600 + 300 + 300 = 1200.
    for (const { chance, basisPoints } of request.extraDirectDamage ?? [])
      if (random.rollBasisPoints(chance)) result.extraDirectDamage += share(reduced, basisPoints);
  }
  return reduced + result.extraDirectDamage;
}

/** The shield goes first. */
export function takeDamage(
  result: DamageResolution,
  defender: CombatantState,
  damage: number,
): DamageResolution {
  const { currentHealth, currentShield } = defender;
  result.finalDamage = damage;
  result.shieldDamage = Math.min(currentShield, damage);
  // With a shield of 30, health of 50 and damage of 100, the shield takes 30, health 50, and 20 is
  // left as overkill.
  result.healthDamage = Math.min(currentHealth, damage - result.shieldDamage);
  result.appliedDamage = result.shieldDamage + result.healthDamage;
  result.overkillDamage = damage - result.appliedDamage;
  result.defenderHealthAfter = currentHealth - result.healthDamage;
  result.defenderShieldAfter = currentShield - result.shieldDamage;
  return end(result, BattleDamageOutcome.Applied);
}

/**
 * The checks stop at the first that holds, so the chance is rolled only for a skill hit that did
 * damage and doesn't already trigger life steal.
 */
export const stealsLife = (
  request: FormulaDamageRequest,
  damage: number,
  random: SeededBattleRandom,
): boolean =>
  request.sourceTag === BattleDamageSource.Attack ||
  !!request.triggersLifeSteal ||
  (request.sourceTag === BattleDamageSource.Skill &&
    damage > 0 &&
    random.rollBasisPoints(request.skillLifeStealChanceBasisPoints ?? 0));

/** Counts overkill, but not what an execution adds. */
export function stealLife(result: DamageResolution, attacker: CombatantState, basisPoints: number): void {
  result.lifeStealBasisPoints = basisPoints;
  // Must run before execute, which raises finalDamage. Rate and base are recorded even when the
  // attacker can't be healed.
  result.lifeStealBaseDamage = result.finalDamage;
  if (attacker.currentHealth === 0 || attacker.healingDisabled) return;
  result.lifeStealHealing = battleHealingAmount(
    share(result.finalDamage, basisPoints),
    attacker.attributes[Id.Health],
    attacker.currentHealth,
    attacker.healingReceivedBonusBasisPoints,
  );
  result.attackerHealthAfter += result.lifeStealHealing;
}

/** The first chance that succeeds takes all the health that a hit left. */
export function execute(
  result: DamageResolution,
  chances: readonly number[],
  random: SeededBattleRandom,
): void {
  const left = result.defenderHealthAfter;
  // No chance is rolled when the hit took nothing or the target is already at zero.
  if (result.appliedDamage === 0 || left === 0) return;
  if (!chances.some((chance) => random.rollBasisPoints(chance))) return;
  result.executed = true;
  result.executionDamage = left;
  // The same amount goes into health, applied and final damage so that they keep agreeing: 60
  // taken with 40 left becomes 100 in all three when there was no shield. A shield that survived
  // the hit is left as it is.
  result.healthDamage += left;
  result.appliedDamage += left;
  result.finalDamage += left;
  result.defenderHealthAfter = 0;
}
