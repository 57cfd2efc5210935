/*
 * Queues extra damage around the target of a landed skill hit. queueHitAreas first rules out hits
 * that may not burst, then folds the skill's areas into one per kind and tests the hostile actors
 * against each. Damage is only pushed onto the tick's pending list, so its knockback travels along
 * with it and happens when that entry is resolved.
 */
import { BattleActorComponent, BattlePositionComponent, COMBAT_POSITION_SCALE } from '../../sim/components';
import type { CombatantState, DamageResolution } from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import { areaHit, hostiles, pointAt } from '../../sim/geometry';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import { BATTLE_LIMITS, BattleDamageSource, BattleVisual } from '../../sim/vocabulary';
import type { SkillMechanic } from '../loadout/build';
import { mechanicsOf } from './skillExecution';
import type { SkillPlan } from './skillPlans';
import type { SpatialJobs } from './spatialJobs';

type HitArea = Extract<SkillMechanic, { kind: 'hit-area' }>;

/** One burst for each kind of area: its shares add up, of its sizes the largest counts. */
function mergedAreas(skill: SkillPlan): Iterable<HitArea> {
  // Keyed by area, so the first entry of a kind also decides the damage type. Shares of 3000 and
  // 2000 with widths 100 and 300 become one burst of 5000 and width 300.
  const merged = new Map<HitArea['area'], HitArea>();
  for (const next of mechanicsOf(skill, 'hit-area')) {
    const held = merged.get(next.area);
    merged.set(
      next.area,
      held
        ? {
            ...held,
            basisPoints: held.basisPoints + next.basisPoints,
            width: Math.max(held.width, next.width),
            height: Math.max(held.height, next.height),
            knockbackDistance: Math.max(held.knockbackDistance, next.knockbackDistance),
          }
        : next,
    );
  }
  return merged.values();
}

/** The bursts that a skill hit sets off around whom it struck. */
export function queueHitAreas(
  context: BattleTickContext,
  jobs: SpatialJobs,
  pending: PendingDamage,
  resolution: DamageResolution,
  attacker: CombatantState,
): void {
  const { skill, request, procDepth = 0 } = pending;
  if (!skill || request.sourceTag !== BattleDamageSource.Skill) return;
  // Bursts are queued with procDepth 1 and fail this test, so one burst cannot set off another.
  if (procDepth !== 0 || resolution.appliedDamage <= 0 || skill.mechanics.length === 0) return;
  const struck = context.scene.findEntityById(pending.targetEntityId)?.get(BattlePositionComponent);
  const source = context.scene.findEntityById(pending.sourceEntityId);
  const team = source?.get(BattleActorComponent)?.team;
  if (!struck || !source || !team) return;

  const { xMilli, yMilli } = struck;
  for (const { basisPoints, width, height, damageType, knockbackDistance } of mergedAreas(skill)) {
    // A final damage of 160 at 5000 basis points gives 80. A share that comes to 0 skips both the
    // damage and the visual.
    const rawDamage = shareOf(resolution.finalDamage, basisPoints);
    if (rawDamage <= 0) continue;
    // A hit without a cast gets a fresh one for its knockback, already marked as pulled so that it
    // cannot start a pull.
    const cast = pending.castContext ?? { id: jobs.nextId(), pulled: true };
    const hitKnockback = knockbackDistance > 0 ? { distance: knockbackDistance, skill, cast } : undefined;
    for (const enemy of hostiles(context.scene, team)) {
      // The struck enemy is not left out, so it takes the burst on top of the hit.
      const isStruck = areaHit(
        enemy,
        xMilli,
        yMilli,
        width * COMBAT_POSITION_SCALE,
        height * COMBAT_POSITION_SCALE,
        false,
      );
      if (!isStruck) continue;
      context.pendingDamage.push({
        sourceEntityId: pending.sourceEntityId,
        targetEntityId: enemy.id,
        sourceSnapshot: attacker,
        procDepth: 1,
        request: { sourceTag: BattleDamageSource.Effect, damageType, rawDamage },
        hitKnockback,
      });
    }
    // The limit holds back the drawing alone; the damage above is already queued.
    if (jobs.impactCount >= BATTLE_LIMITS.MaxProjectiles) continue;
    jobs.showImpact(context, {
      kind: BattleVisual.HitArea,
      sourceId: pending.sourceEntityId,
      skillId: skill.config.id,
      ...pointAt(xMilli, yMilli),
      width,
      height,
      facing: source.get(BattlePositionComponent)?.facing ?? 1,
      damageType,
    });
  }
}
