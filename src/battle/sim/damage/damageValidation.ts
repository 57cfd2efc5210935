/*
 * Stops a hit whose combatants or request hold numbers that whole-number damage arithmetic cannot
 * take. Both combatants are checked first, then the request takes one of three ways: reflected
 * damage, a ready raw amount, or the fields of the full formula. Nothing is returned or changed,
 * so a caller learns of a bad value by the error alone, and must call this before it reckons.
 */
import { isNonNegativeInteger, isPositiveInteger } from '../../../base/checks';
import { CombatAttributeId } from '../attributes';
import { requireBoolean, requireOneOf } from '../validationRules';
import { BattleDamageSource, BattleRank, COMBAT_PERCENT_SCALE } from '../vocabulary';
import type { CombatantState, DamageRequest, FormulaDamageRequest } from './damageTypes';

function requireWhole(value: unknown, name: string): void {
  if (!isNonNegativeInteger(value)) throw new Error(`${name} must be a non-negative safe integer`);
}

/**
 * The whole-number test comes first, so a negative or fractional chance fails under its field
 * name. The label serves the upper bound, where a chance equal to the scale still passes.
 */
function requireChance(value: number, name: string, label: string): void {
  requireWhole(value, name);
  if (value > COMBAT_PERCENT_SCALE) throw new Error(`${label} exceeds 100%`);
}

/**
 * Reflected is left out because it has its own way in validateDamageInput and carries direct
 * damage, not formula fields.
 */
const formulaSources = new Set<string>([
  BattleDamageSource.Attack,
  BattleDamageSource.Skill,
  BattleDamageSource.Effect,
]);

/** Throws on the first value that the damage formula could not work with. */
export function validateDamageInput(
  attacker: CombatantState,
  defender: CombatantState,
  request: DamageRequest,
): void {
  requireLevel(attacker, 'attacker');
  requireLevel(defender, 'defender');
  requireOneOf(BattleRank, attacker.targetRank, 'attacker.targetRank is invalid');
  requireOneOf(BattleRank, defender.targetRank, 'defender.targetRank is invalid');
  requireWhole(attacker.currentHealth, 'attacker.currentHealth');
  requireWhole(attacker.currentShield, 'attacker.currentShield');
  requireWhole(defender.currentHealth, 'defender.currentHealth');
  requireWhole(defender.currentShield, 'defender.currentShield');
  // An absent rate is checked as 0. These rates have a lower bound here but no upper one, unlike
  // the chances further down.
  requireWhole(attacker.outgoingDamageBonusBasisPoints ?? 0, 'outgoingDamageBonusBasisPoints');
  requireWhole(defender.incomingDamageBonusBasisPoints ?? 0, 'incomingDamageBonusBasisPoints');
  requireWhole(defender.incomingDamageReductionBasisPoints ?? 0, 'incomingDamageReductionBasisPoints');
  requireWhole(attacker.healingReceivedBonusBasisPoints ?? 0, 'healingReceivedBonusBasisPoints');
  requireWhole(defender.blockReflectionBasisPoints ?? 0, 'blockReflectionBasisPoints');
  requireWhole(defender.arcaneImmunityReflectionBasisPoints ?? 0, 'arcaneImmunityReflectionBasisPoints');
  // Runs after the whole-number checks, since a NaN health would slip through a plain >
  // comparison. Full health, equal to the attribute, passes.
  requireHealthWithinMaximum(attacker, 'attacker');
  requireHealthWithinMaximum(defender, 'defender');

  // The tag decides before rawDamage is looked at, so the other fields of a reflected request go
  // unchecked.
  if (request.sourceTag === BattleDamageSource.Reflected) {
    requireWhole(request.directDamage, 'directDamage');
  } else if (request.rawDamage !== undefined) {
    // A raw amount of 0 also lands here, because the branch asks whether the field is defined, not
    // whether it is truthy.
    if (request.sourceTag !== BattleDamageSource.Effect)
      throw new Error('Pre-channel damage must be an effect');
    requireWhole(request.rawDamage, 'rawDamage');
  } else {
    validateFormulaRequest(request);
  }
}

function requireLevel({ level }: CombatantState, side: string): void {
  if (!isPositiveInteger(level)) throw new Error(`${side}.level must be positive`);
}

function requireHealthWithinMaximum({ currentHealth, attributes }: CombatantState, side: string): void {
  if (currentHealth > attributes[CombatAttributeId.Health])
    throw new Error(`${side}.currentHealth exceeds health attribute`);
}

/**
 * Missing lists count as empty and missing rates as 0, whereas skillMultiplierBasisPoints has no
 * fallback and must be given.
 */
function validateFormulaRequest(request: FormulaDamageRequest): void {
  if (!formulaSources.has(request.sourceTag)) throw new Error('request.sourceTag is invalid');
  if (request.fixedBaseAttack !== undefined) requireWhole(request.fixedBaseAttack, 'fixedBaseAttack');
  requireWhole(request.skillMultiplierBasisPoints, 'skillMultiplierBasisPoints');
  for (const extra of request.maximumHealthDamage ?? []) {
    requireWhole(extra.healthBasisPoints, 'healthBasisPoints');
    requireWhole(extra.baseDamageCapBasisPoints, 'baseDamageCapBasisPoints');
    if (typeof extra.criticalOnly !== 'boolean') throw new Error('criticalOnly must be boolean');
  }
  for (const { chance, basisPoints } of request.extraDirectDamage ?? []) {
    requireWhole(chance, 'extraDirectDamage.chance');
    requireWhole(basisPoints, 'extraDirectDamage.basisPoints');
    if (chance > COMBAT_PERCENT_SCALE) throw new Error('extra damage chance exceeds 100%');
  }
  for (const chance of request.executionChances ?? [])
    requireChance(chance, 'executionChance', 'execution chance');
  requireWhole(request.elementalAttackMultiplierBasisPoints ?? 0, 'elementalAttackMultiplierBasisPoints');
  requireWhole(request.elementConversionBasisPoints ?? 0, 'elementConversionBasisPoints');
  requireWhole(request.nonCriticalReductionBasisPoints ?? 0, 'nonCriticalReductionBasisPoints');
  requireBoolean(request.forceCritical, 'forceCritical must be boolean');
  requireChance(
    request.skillLifeStealChanceBasisPoints ?? 0,
    'skillLifeStealChanceBasisPoints',
    'skill life steal chance',
  );
  // Unlike the other chances this one may be negative or above the scale: -500 passes, 0.5 throws.
  if (!Number.isSafeInteger(request.missChanceBasisPoints ?? 0))
    throw new Error('missChanceBasisPoints must be a safe integer');
  requireBoolean(request.triggersLifeSteal, 'triggersLifeSteal must be a boolean');
}
