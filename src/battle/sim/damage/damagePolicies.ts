/*
 * Supplies the two replaceable calculations a damage formula is handed next to its random source:
 * how far defence cuts physical damage, and how far a level gap shifts it. Both refuse bad numbers
 * with an error and keep no state between calls, so one set of ports can serve many hits.
 */
import { isNonNegativeInteger, isPositiveInteger } from '../../../base/checks';
import { scaleDown } from '../exactMath';
import type { SeededBattleRandom } from '../random';
import { COMBAT_PERCENT_SCALE } from '../vocabulary';
import type { CombatFormulaPorts } from './damageTypes';

/** The defence that halves physical damage. */
export const DEFAULT_DEFENSE_CONSTANT = 5000;

export class RationalDefenseMitigationPolicy {
  constructor(private readonly defenseConstant = DEFAULT_DEFENSE_CONSTANT) {
    if (!isPositiveInteger(defenseConstant))
      throw new Error('defenseConstant must be a positive safe integer');
  }

  apply(input: { readonly physicalDamageBeforeDefense: number; readonly defense: number }): number {
    const { physicalDamageBeforeDefense, defense } = input;
    if (!isNonNegativeInteger(physicalDamageBeforeDefense))
      throw new Error('physicalDamageBeforeDefense must be a non-negative safe integer');
    if (!isNonNegativeInteger(defense)) throw new Error('defense must be a non-negative safe integer');
    // The share let through is constant / (defence + constant), so it shrinks as defence grows but
    // never reaches zero. With the default constant, 1000 damage against 5000 defence gives 1000 *
    // 5000 / 10000 = 500.
    return scaleDown(physicalDamageBeforeDefense, this.defenseConstant, defense + this.defenseConstant);
  }
}

/** A defender above the attacker's level takes less damage, one below it more. */
export class RatioLevelCorrectionPolicy {
  resolveBasisPoints(input: { readonly attackerLevel: number; readonly defenderLevel: number }): number {
    const { attackerLevel, defenderLevel } = input;
    if (!isPositiveInteger(attackerLevel)) throw new Error('attackerLevel must be a positive safe integer');
    if (!isPositiveInteger(defenderLevel)) throw new Error('defenderLevel must be a positive safe integer');
    // The sign follows the defender: levels 40 against 60 give 200000 / 100 = 2000, and 60 against
    // 40 give -2000.
    const difference = (defenderLevel - attackerLevel) * COMBAT_PERCENT_SCALE;
    // Adding 0 turns a truncated -0 into 0.
    return Math.trunc(difference / (attackerLevel + defenderLevel)) + 0;
  }
}

export const createDefaultCombatFormulaPorts = (random: SeededBattleRandom): CombatFormulaPorts => ({
  random,
  defenseMitigation: new RationalDefenseMitigationPolicy(),
  levelCorrection: new RatioLevelCorrectionPolicy(),
});
