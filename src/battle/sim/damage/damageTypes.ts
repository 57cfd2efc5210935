import type { CombatAttributeRecord } from '../attributes';
import type { SeededBattleRandom } from '../random';
import type { BattleDamage, BattleDamageOutcome, BattleRank } from '../vocabulary';

/** One side of a damage resolution. */
export interface CombatantState {
  readonly level: number;
  readonly attributes: CombatAttributeRecord;
  readonly targetRank?: BattleRank;
  readonly currentHealth: number;
  readonly currentShield: number;
  /** Turns the normal attacks elemental. */
  readonly basicConversion?: { readonly damageType: BattleDamage; readonly basisPoints: number };
  readonly invincible: boolean;
  readonly healingDisabled: boolean;
  readonly healingReceivedBonusBasisPoints?: number;
  readonly immuneDamageTypes?: readonly BattleDamage[];
  readonly outgoingDamageBonusBasisPoints?: number;
  readonly incomingDamageBonusBasisPoints?: number;
  readonly incomingDamageReductionBasisPoints?: number;
  /** Reflected when this side blocks. */
  readonly blockReflectionBasisPoints?: number;
  /** Reflected while this side is invincible. */
  readonly arcaneImmunityReflectionBasisPoints?: number;
}

export interface MaximumHealthDamage {
  readonly healthBasisPoints: number;
  readonly baseDamageCapBasisPoints: number;
  readonly criticalOnly: boolean;
}

/** Damage worked out from the attacker's attributes. */
export interface FormulaDamageRequest {
  readonly sourceTag: 'normal-attack' | 'skill' | 'effect';
  readonly damageType: BattleDamage;
  readonly skillMultiplierBasisPoints: number;
  /** Replaces the roll between minimum and maximum attack. */
  readonly fixedBaseAttack?: number;
  readonly canCritical?: boolean;
  readonly forceCritical?: boolean;
  readonly canBlock?: boolean;
  readonly ignoresBlock?: boolean;
  readonly ignoresDefense?: boolean;
  /** Share of the skill damage that an elemental hit keeps; 0 when absent. */
  readonly elementConversionBasisPoints?: number;
  /** 10000 when absent. */
  readonly elementalAttackMultiplierBasisPoints?: number;
  readonly nonCriticalReductionBasisPoints?: number;
  readonly missChanceBasisPoints?: number;
  readonly maximumHealthDamage?: readonly MaximumHealthDamage[];
  readonly extraDirectDamage?: readonly { readonly chance: number; readonly basisPoints: number }[];
  readonly executionChances?: readonly number[];
  readonly skillLifeStealChanceBasisPoints?: number;
  readonly triggersLifeSteal?: boolean;
  readonly rawDamage?: undefined;
  readonly directDamage?: undefined;
}

/** A given amount that still meets defence, resistances and bonuses. */
export interface RawDamageRequest {
  readonly sourceTag: 'effect';
  readonly damageType: BattleDamage;
  readonly rawDamage: number;
  readonly skillMultiplierBasisPoints?: undefined;
  readonly directDamage?: undefined;
}

/** Damage thrown back at an attacker. */
export interface ReflectedDamageRequest {
  readonly sourceTag: 'reflected';
  readonly damageType: BattleDamage;
  readonly directDamage: number;
  /** Thrown back by an invincible defender: takes health whatever protects it. */
  readonly arcaneImmunityReflection?: boolean;
  readonly skillMultiplierBasisPoints?: undefined;
  readonly rawDamage?: undefined;
}

export type DamageRequest = FormulaDamageRequest | RawDamageRequest | ReflectedDamageRequest;

/** What one hit did, with the steps that led there. */
export interface DamageResolution {
  outcome: BattleDamageOutcome;
  damageType: BattleDamage;
  critical: boolean;
  directDamage: number;
  baseAttack: number;
  damageAfterSkill: number;
  damageBeforeChannelModifiers: number;
  damageAfterDefense: number;
  levelCorrectionBasisPoints: number;
  channelMultiplierBasisPoints: number;
  damageAfterChannelModifiers: number;
  criticalMultiplierBasisPoints: number;
  damageAfterCritical: number;
  maximumHealthExtraDamage: number;
  extraDirectDamage: number;
  targetRankMultiplierBasisPoints: number;
  /** Execution included. */
  finalDamage: number;
  executionDamage: number;
  executed: boolean;
  shieldDamage: number;
  healthDamage: number;
  /** Taken from shield and health. */
  appliedDamage: number;
  overkillDamage: number;
  lifeStealBasisPoints: number;
  lifeStealBaseDamage: number;
  lifeStealHealing: number;
  reflectionBasisPoints: number;
  reflectedDamage: number;
  arcaneReflectedDamage: number;
  attackerHealthAfter: number;
  defenderHealthAfter: number;
  defenderShieldAfter: number;
}

/** What the damage formula is given besides the request. */
export interface CombatFormulaPorts {
  readonly random: SeededBattleRandom;
  readonly defenseMitigation: {
    apply(input: { readonly physicalDamageBeforeDefense: number; readonly defense: number }): number;
  };
  readonly levelCorrection: {
    resolveBasisPoints(input: { readonly attackerLevel: number; readonly defenderLevel: number }): number;
  };
}
