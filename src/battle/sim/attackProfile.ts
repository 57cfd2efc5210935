import { isFilledText, isPositiveInteger } from '../../base/checks';
import { BattleDamage, BattleDelivery, isWordOf } from './vocabulary';

const DELIVERIES = [
  BattleDelivery.Melee,
  BattleDelivery.MeleeArea,
  BattleDelivery.Piercing,
  BattleDelivery.Projectile,
] as const;

/** The form of an actor's basic attack. Lengths are world units. */
export interface AttackProfile {
  /** An area hits all in front, "piercing" all on its path once, the other two only the target. */
  readonly delivery: (typeof DELIVERIES)[number];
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

export function validateAttackProfile(profile: AttackProfile): void {
  const { delivery, damageType, groundOnly, effectKey, ...numbers }: Partial<AttackProfile> = profile ?? {};
  if (!delivery || !DELIVERIES.includes(delivery)) throw new Error('未知普攻形式');
  if (!isWordOf(BattleDamage, damageType)) throw new Error('未知普攻伤害通道');
  const { multiplierBasisPoints, width, height, projectileSpeed } = numbers;
  if (![multiplierBasisPoints, width, height, projectileSpeed].every(isPositiveInteger))
    throw new Error('普攻倍率、尺寸、速度必须为正安全整数');
  if (typeof groundOnly !== 'boolean') throw new Error('普攻必须声明是否只攻击地面');
  if (effectKey !== undefined && !isFilledText(effectKey)) throw new Error('普攻表现引用不能为空');
}
