import type { Entity } from '../../engine/entities';
import { BattleHealthComponent } from '../sim/components';

/** Whether the entity exists and has health left. */
export const isLivingActor = (entity: Entity | undefined): entity is Entity =>
  (entity?.get(BattleHealthComponent)?.currentHealth ?? 0) > 0;
