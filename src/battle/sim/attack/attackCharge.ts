import { CombatAttributeId } from '../attributes';
import type { BattleActorComponent, BattleBasicAttackComponent } from '../components';
import { COMBAT_RATE_SCALE } from '../vocabulary';

/** What a swing costs. */
export const fullAttackCharge = (ticksPerSecond: number): number => ticksPerSecond * COMBAT_RATE_SCALE;

/** The charge that the actor will hold after this tick. What goes beyond a full one is lost. */
export function projectedAttackCharge(
  actor: BattleActorComponent,
  attack: BattleBasicAttackComponent,
  ticksPerSecond: number,
): number {
  const attackSpeed = actor.attributes[CombatAttributeId.AttackSpeed];
  if (attackSpeed <= 0) return 0;
  const full = fullAttackCharge(ticksPerSecond);
  return attack.startsReady ? full : Math.min(full, attack.chargeScaled + attackSpeed);
}
