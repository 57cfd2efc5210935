import type { Entity } from '../../engine/entities';
import { BattleHealthComponent } from './components';
import { COMBAT_PERCENT_SCALE } from './vocabulary';

export function isLivingActor(entity: Entity | undefined): entity is Entity {
  const health = entity?.get(BattleHealthComponent);
  return !!health && !health.dead && health.currentHealth > 0;
}

/** Below 0 when an actor has less than this share of its health, 0 when exactly so much, else above 0. */
export function compareHealthShare(
  { currentHealth, maxHealth }: { readonly currentHealth: number; readonly maxHealth: number },
  basisPoints: number,
): number {
  const current = currentHealth * COMBAT_PERCENT_SCALE;
  const threshold = maxHealth * basisPoints;
  if (current <= Number.MAX_SAFE_INTEGER && threshold <= Number.MAX_SAFE_INTEGER) return current - threshold;
  return Number(
    BigInt(currentHealth) * BigInt(COMBAT_PERCENT_SCALE) - BigInt(maxHealth) * BigInt(basisPoints),
  );
}
