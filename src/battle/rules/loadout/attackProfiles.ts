/*
 * Checks a basic attack's definition field by field and throws a plain Error at the first fault,
 * so the order of the checks decides which message a doubly wrong profile gets.
 */
import { isFilledText, isPositiveInteger } from '../../../base/checks';
import type { AttackProfile } from '../../sim/attackProfile';
import { BattleDamage, BattleDelivery, isWordOf } from '../../sim/vocabulary';

const DELIVERIES: readonly unknown[] = [
  BattleDelivery.Melee,
  BattleDelivery.MeleeArea,
  BattleDelivery.Piercing,
  BattleDelivery.Projectile,
];

export function validateAttackProfile(profile: AttackProfile): void {
  // A null profile becomes an empty object and so fails as an unknown delivery instead of with a
  // TypeError.
  const { delivery, damageType, groundOnly, effectKey, ...numbers }: Partial<AttackProfile> = profile ?? {};
  if (!DELIVERIES.includes(delivery)) throw new Error('未知普攻形式');
  if (!isWordOf(BattleDamage, damageType)) throw new Error('未知普攻伤害通道');
  const { multiplierBasisPoints, width, height, projectileSpeed } = numbers;
  if (![multiplierBasisPoints, width, height, projectileSpeed].every(isPositiveInteger))
    throw new Error('普攻倍率、尺寸、速度必须为正安全整数');
  if (typeof groundOnly !== 'boolean') throw new Error('普攻必须声明是否只攻击地面');
  if (effectKey !== undefined && !isFilledText(effectKey)) throw new Error('普攻表现引用不能为空');
}
