import { BattleDamage, BattleDelivery } from './vocabulary';

type AttackDelivery = 'melee' | 'melee-area' | 'piercing' | 'projectile';

/** The form of an actor's basic attack. Lengths are world units. */
export interface AttackProfile {
  /** An area hits all in front, "piercing" all on its path once, the other two only the target. */
  readonly delivery: AttackDelivery;
  readonly damageType: BattleDamage;
  readonly multiplierBasisPoints: number;
  /** Of the projectile; for an area, twice the depth behind the attacker that counts as in front. */
  readonly width: number;
  /** Largest vertical distance to a target. */
  readonly height: number;
  readonly projectileSpeed: number;
  /** Airborne targets can neither be reached nor hit. */
  readonly groundOnly: boolean;
  /** Names the effect to show. */
  readonly effectKey?: string;
}

export const DEFAULT_ATTACK_PROFILE: AttackProfile = Object.freeze({
  delivery: BattleDelivery.Melee,
  damageType: BattleDamage.Physical,
  multiplierBasisPoints: 10000,
  width: 60,
  height: 160,
  projectileSpeed: 900,
  groundOnly: true,
});

export const isProjectileDelivery = (profile: AttackProfile | undefined): boolean =>
  profile?.delivery === BattleDelivery.Projectile || profile?.delivery === BattleDelivery.Piercing;
