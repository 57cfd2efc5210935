import type { Entity, EntityScene } from '../../engine/entities';
import {
  BattleActorComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  BattleTargetComponent,
} from './components';
import { bodyGapMilli } from './geometry';
import type { BattleTickContext } from './tickContext';

const isLiving = (entity: Entity) => {
  const health = entity.get(BattleHealthComponent);
  return !!health && !health.dead && health.currentHealth > 0;
};

/** In ascending id. */
export const livingCombatants = (scene: EntityScene): Entity[] =>
  scene.queryAll(BattleActorComponent, BattlePositionComponent, BattleHealthComponent).filter(isLiving);

/** The entity with this id, as long as it is a living actor of another team. */
export function hostileTargetOf(
  scene: EntityScene,
  actor: BattleActorComponent,
  targetId: number | null | undefined,
): Entity | undefined {
  const target = scene.findEntityById(targetId);
  const team = target?.get(BattleActorComponent)?.team;
  return target && team && team !== actor.team && isLiving(target) ? target : undefined;
}

/** Every actor keeps its target while that lives, and then turns to the nearest hostile. */
export class TargetSelectionSystem {
  update({ scene }: BattleTickContext): void {
    const living = livingCombatants(scene);
    for (const entity of living) {
      const target = entity.get(BattleTargetComponent);
      if (!target || hostileTargetOf(scene, entity.need(BattleActorComponent), target.targetEntityId))
        continue;
      target.targetEntityId = nearestHostile(entity, living)?.id ?? null;
    }
  }
}

/** Of equally near ones the first, which has the lowest id. */
function nearestHostile(entity: Entity, living: readonly Entity[]): Entity | undefined {
  const { team } = entity.need(BattleActorComponent);
  let nearest: Entity | undefined;
  let smallestGap = Number.POSITIVE_INFINITY;
  for (const candidate of living) {
    if (candidate.need(BattleActorComponent).team === team) continue;
    const gap = bodyGapMilli(entity, candidate);
    if (gap >= smallestGap) continue;
    nearest = candidate;
    smallestGap = gap;
  }
  return nearest;
}
