import type { Entity, EntityScene } from '../../../engine/entities';
import {
  BattleActorComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  BattleTargetComponent,
} from '../components';
import { bodyGapMilli } from '../geometry';
import { isLivingActor } from '../health';
import type { BattleTickContext } from '../tickContext';
import type { BattleTeamId } from '../vocabulary';

/** In ascending id. */
export const livingCombatants = (scene: EntityScene): Entity[] =>
  scene.queryAll(BattleActorComponent, BattlePositionComponent, BattleHealthComponent).filter(isLivingActor);

/** The entity with this id, as long as it is a living actor of another team. */
export function hostileTargetOf(
  scene: EntityScene,
  actor: BattleActorComponent,
  targetId: number | null | undefined,
): Entity | undefined {
  const target = scene.findEntityById(targetId);
  const team = target?.get(BattleActorComponent)?.team;
  return target && team && team !== actor.team && isLivingActor(target) ? target : undefined;
}

/** Every actor keeps its target while that lives, and then turns to the nearest hostile. */
export class TargetSelectionSystem {
  update({ scene }: BattleTickContext): void {
    const living = livingCombatants(scene);
    const hostilesByTeam = new Map<BattleTeamId, Entity[]>();
    for (const entity of living) {
      const target = entity.get(BattleTargetComponent);
      const actor = entity.need(BattleActorComponent);
      if (!target || hostileTargetOf(scene, actor, target.targetEntityId)) continue;
      const hostiles =
        hostilesByTeam.get(actor.team) ??
        living.filter((candidate) => candidate.need(BattleActorComponent).team !== actor.team);
      hostilesByTeam.set(actor.team, hostiles);
      target.targetEntityId = nearest(entity, hostiles)?.id ?? null;
    }
  }
}

/** Of equally near ones the first, which has the lowest id. */
function nearest(entity: Entity, candidates: readonly Entity[]): Entity | undefined {
  let found: Entity | undefined;
  let smallestGap = Number.POSITIVE_INFINITY;
  for (const candidate of candidates) {
    const gap = bodyGapMilli(entity, candidate);
    if (gap >= smallestGap) continue;
    found = candidate;
    smallestGap = gap;
  }
  return found;
}
