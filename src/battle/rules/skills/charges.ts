/*
 * Models a skill that runs along the ground, possibly back and forth, and strikes what it sweeps
 * over. createCharge turns a spatial job into a motion with two ends and a duration. chargeHits
 * expects charge.x to have moved on already and takes the former x as oldX. turnBack either swaps
 * the ends for another pass or reports that the charge is finished. They work on one ChargeMotion,
 * whose hits set and pass counter change in place.
 */
import type { Entity } from '../../../engine/entities';
import { replayBattleSkillAction } from '../../sim/attack/actionClock';
import { BattleMotionComponent, BattlePositionComponent, COMBAT_POSITION_SCALE } from '../../sim/components';
import { clampBattleX, facingTo, grounded, hostiles, pointAt, sweptHit } from '../../sim/geometry';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext } from '../../sim/tickContext';
import { BattleDisplacement, BattleSkillOperation } from '../../sim/vocabulary';
import type { SkillCastTarget } from './skillComponents';
import {
  findOperation,
  modifiedValue,
  PVE_SKILL_TIMING,
  skillDamageRequest,
  skillValue,
} from './skillExecution';
import { type SkillPlan, type SkillPlanOperation, skillOperationValue } from './skillPlans';
import { queueSpatialDamage, type SlideMotion, type SpatialJob } from './spatialJobs';

/** The box that a charger sweeps along the ground. */
const CHARGE_BOX = { width: 60000, height: 100000 };

export interface ChargeMotion extends SlideMotion {
  readonly kind: typeof BattleDisplacement.Charge;
  /**
   * Counted from 0; it equals passes once the charge is finished.
   */
  pass: number;
  readonly passes: number;
  /** The damage of the passes after the first. */
  readonly extra?: SkillPlanOperation;
}

/**
 * Rounds up and gives at least one tick, even to a charge that starts at the world's edge and has
 * no way to go. At 30 ticks per second and a speed of 700, 300 units need 12.86 and so take 13
 * ticks.
 */
const chargeTicks = (context: BattleTickContext, distance: number, speed: number) =>
  Math.max(1, Math.ceil((Math.abs(distance) * context.ticksPerSecond) / (speed * COMBAT_POSITION_SCALE)));

/** Runs a fixed way towards the target's side, not to the target. */
export function createCharge(
  context: BattleTickContext,
  skill: SkillPlan,
  target: SkillCastTarget,
  job: SpatialJob,
): ChargeMotion {
  const facing = facingTo(job.x, target.xMilli);
  const distance = modifiedValue(skill, 'movementDistance', skillValue(skill, 'movementDistance'));
  // The duration is taken from this clamped end, so a run cut short by the edge takes less time
  // instead of becoming slower.
  const endX = clampBattleX(
    job.x + facing * distance * COMBAT_POSITION_SCALE,
    context.worldWidthMilli,
    context.infiniteHorizontal,
  );
  // A hitCountParameter of 2 makes three passes; without the operation there is one.
  const extra = findOperation(skill, BattleSkillOperation.ChargeHits);
  return {
    ...job,
    kind: BattleDisplacement.Charge,
    facing,
    originX: job.x,
    endX,
    duration: chargeTicks(context, endX - job.x, PVE_SKILL_TIMING.chargeSpeed),
    pass: 0,
    passes: 1 + (extra ? skillOperationValue(extra, 'hitCountParameter') : 0),
    extra,
  };
}

/** Whether this very cast is holding the entity in the air. */
export function isKnockedUpByCast(entity: Entity, sourceId: number, castId: number): boolean {
  // Source and cast must both match: a knock-up from an earlier cast of the same charger does not
  // count.
  const motion = entity.get(BattleMotionComponent);
  return (
    motion?.kind === BattleDisplacement.KnockUp &&
    motion.forcingEntityId === sourceId &&
    motion.forcingCastId === castId
  );
}

/** Strikes whoever is in the way, once a pass, also those whom this charge has thrown up itself. */
export function chargeHits(context: BattleTickContext, charge: ChargeMotion, oldX: number): void {
  const centerY = charge.groundY + CHARGE_BOX.height / 2;
  for (const enemy of hostiles(context.scene, charge.team)) {
    if (charge.hits.has(enemy.id)) continue;
    if (!grounded(enemy) && !isKnockedUpByCast(enemy, charge.sourceId, charge.cast.id)) continue;
    // Sweeping from the former x to the present one also finds an enemy that the charger passes
    // within a single tick.
    if (!sweptHit(enemy, oldX, centerY, charge.x, centerY, CHARGE_BOX.width, CHARGE_BOX.height)) continue;
    charge.hits.add(enemy.id);
    queueSpatialDamage(context, charge, enemy, 'charge', charge.pass > 0 ? charge.extra : undefined);
  }
}

/** Starts the next pass; false when there is none. */
export function turnBack(context: BattleTickContext, entity: Entity, charge: ChargeMotion): boolean {
  charge.pass++;
  if (charge.pass >= charge.passes) return false;
  [charge.originX, charge.endX] = [charge.endX, charge.originX];
  // Otherwise enemies struck on the way out would be skipped on the way back.
  charge.hits.clear();
  charge.startTick = context.frame.tick;
  // The modified speed applies from the second pass on; createCharge uses the plain one for the
  // first.
  const speed = modifiedValue(
    charge.skill,
    'movementSpeed',
    PVE_SKILL_TIMING.chargeSpeed,
    'extra-charge-hits',
  );
  charge.duration = chargeTicks(context, charge.endX - charge.originX, speed);
  entity.need(BattlePositionComponent).facing = facingTo(charge.originX, charge.endX);
  replayBattleSkillAction(context, entity);
  return true;
}

/**
 * Elapsed time starts anew with each pass, since turnBack resets startTick, and the facing follows
 * from the current ends, which turnBack swaps.
 */
export const chargeView = (
  charge: ChargeMotion,
  tick: number,
  ticksPerSecond: number,
): BattleEffectSnapshot => ({
  id: charge.id,
  kind: charge.kind,
  sourceId: charge.sourceId,
  skillId: charge.skill.config.id,
  nodeIds: charge.skill.nodeIds,
  elapsedSeconds: (tick - charge.startTick) / ticksPerSecond,
  ...pointAt(charge.x, charge.y),
  width: 0,
  height: 0,
  facing: facingTo(charge.originX, charge.endX),
  damageType: skillDamageRequest(charge.skill).damageType,
});
