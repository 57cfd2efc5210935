import { clamp } from '../../base/clamp';
import type { BattleEntitySnapshot } from '../sim/snapshot';
import { BattleActionPhase } from '../sim/vocabulary';

/** Actors on their way are drawn between their last two steps; what stands or strikes is drawn where it is. */
function isInterpolatedEntity(entity: BattleEntitySnapshot): boolean {
  const { position, previousPosition, moving, motionKind, skillAction, basicAttack } = entity;
  if (!previousPosition || basicAttack) return false;
  if (skillAction?.phaseIndex === BattleActionPhase.Descent && !motionKind) return false;
  // Whoever comes down from above flies, without walking or being thrown.
  if (previousPosition.y !== position.y) return true;
  return (moving || motionKind !== undefined) && previousPosition.x !== position.x;
}

/** `alpha` is how far the picture has come from the previous step (0) to the current one (1). */
export function interpolateBattleEntities(
  entities: readonly BattleEntitySnapshot[],
  alpha: number,
): readonly BattleEntitySnapshot[] {
  if (!entities.some(isInterpolatedEntity)) return entities;
  const part = Number.isFinite(alpha) ? clamp(alpha, 0, 1) : 1;
  return entities.map((entity) => {
    if (!isInterpolatedEntity(entity)) return entity;
    const { position: to, previousPosition: from } = entity;
    return {
      ...entity,
      position: { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part },
    };
  });
}
