import { clamp } from '../../../base/clamp';
import type { Entity } from '../../../engine/entities';
import { BattleActorComponent, BattlePositionComponent, COMBAT_POSITION_SCALE } from '../../sim/components';
import type { CombatantState } from '../../sim/damage/damageTypes';
import { heightOf, hostiles, sweptHitFraction } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleTickContext } from '../../sim/tickContext';
import { BattleVisual } from '../../sim/vocabulary';
import type { SkillCastTarget } from './skillComponents';
import { PVE_SKILL_TIMING, skillPierceTargetCount } from './skillExecution';
import { type FlightBase, queueSpatialDamage, type SpatialJob } from './spatialJobs';

const SPEAR = { width: 60000, height: 16000, launchHeight: 80000, aimHeight: 50000 };
const SPEAR_MILLI_PER_SECOND = PVE_SKILL_TIMING.spearSpeed * COMBAT_POSITION_SCALE;
/** Height of the parabola at mid-flight is a quarter of this. */
const SPEAR_ARC = 4 * PVE_SKILL_TIMING.spearArcHeight * COMBAT_POSITION_SCALE;

export interface SpearFlight extends FlightBase {
  readonly kind: typeof BattleVisual.Spear;
  readonly targetId: number;
  targetX: number;
  targetY: number;
  readonly duration: number;
  /** 0 to 1, at the last step. */
  progress: number;
  /** Of the last movement. */
  travelAngleDegrees?: number;
}

export function createSpear(
  context: BattleTickContext,
  job: SpatialJob,
  snapshot: CombatantState,
  target: SkillCastTarget,
): SpearFlight {
  const y = job.y + SPEAR.launchHeight;
  const distance = Math.abs(target.xMilli - job.x);
  return {
    ...job,
    kind: BattleVisual.Spear,
    snapshot,
    targetId: target.id,
    originX: job.x,
    originY: y,
    y,
    targetX: target.xMilli,
    targetY: target.yMilli + SPEAR.aimHeight,
    width: SPEAR.width,
    height: SPEAR.height,
    duration: Math.max(1, Math.ceil((distance * context.ticksPerSecond) / SPEAR_MILLI_PER_SECOND)),
    progress: 0,
  };
}

/** In thousandths, because machines differ in the last digit of an angle and snapshots may not. */
const degrees = (dy: number, dx: number) => Math.round((Math.atan2(dy, dx) * 180000) / Math.PI) / 1000;

/** The direction in which a spear is drawn; before it has moved, that in which it is thrown. */
export function spearTravelAngle(spear: SpearFlight, tick: number): number {
  if (spear.travelAngleDegrees !== undefined) return spear.travelAngleDegrees;
  const progress = clamp((tick - spear.startTick) / spear.duration, 0, 1);
  const dx = spear.targetX - spear.originX;
  const dy = spear.targetY - spear.originY + SPEAR_ARC * (1 - 2 * progress);
  if (dx === 0 && dy === 0) return spear.facing > 0 ? 0 : 180;
  return degrees(dy, dx);
}

function isValidTarget(target: Entity | undefined, spear: SpearFlight): target is Entity {
  return (
    target?.has(BattlePositionComponent) === true &&
    (target.get(BattleActorComponent)?.team ?? spear.team) !== spear.team &&
    isLivingActor(target)
  );
}

/**
 * Flies a parabola whose base line bends towards the moving target. Once that is struck, the spear keeps
 * to where it last was, and whoever is on the way may be struck too, up to the skill's limit.
 */
export function flySpear(context: BattleTickContext, spear: SpearFlight, elapsed: number): boolean {
  const isHoming = !spear.hits.has(spear.targetId);
  if (isHoming) {
    const target = context.scene.findEntityById(spear.targetId);
    if (!isValidTarget(target, spear)) return true;
    const position = target.need(BattlePositionComponent);
    spear.targetX = position.xMilli;
    spear.targetY = position.yMilli + heightOf(target) / 2;
  }
  const { x: oldX, y: oldY, progress: before } = spear;
  const progress = Math.min(1, elapsed / spear.duration);
  const share = before < 1 ? (progress - before) / (1 - before) : 1;
  const lineY = oldY - SPEAR_ARC * before * (1 - before);
  spear.x = Math.round(oldX + (spear.targetX - oldX) * share);
  spear.y = Math.round(lineY + (spear.targetY - lineY) * share + SPEAR_ARC * progress * (1 - progress));
  spear.progress = progress;
  if (spear.x !== oldX || spear.y !== oldY)
    spear.travelAngleDegrees = degrees(spear.y - oldY, spear.x - oldX);
  return spearHits(context, spear, oldX, oldY, isHoming) || progress >= 1;
}

/** True when the spear has hit all that it may. */
function spearHits(
  context: BattleTickContext,
  spear: SpearFlight,
  oldX: number,
  oldY: number,
  isHoming: boolean,
): boolean {
  const limit = skillPierceTargetCount(spear.skill);
  const met: { enemy: Entity; fraction: number }[] = [];
  for (const enemy of hostiles(context.scene, spear.team)) {
    const isTarget = enemy.id === spear.targetId;
    if (spear.hits.has(enemy.id) || (limit === 1 && !isTarget)) continue;
    const fraction =
      sweptHitFraction(enemy, oldX, oldY, spear.x, spear.y, spear.width, spear.height) ??
      (isTarget && spear.progress >= 1 ? 1 : undefined);
    if (fraction !== undefined) met.push({ enemy, fraction });
  }
  met.sort((a, b) => a.fraction - b.fraction || a.enemy.id - b.enemy.id);
  for (const { enemy } of met) {
    // The last hit is kept for the target.
    const isReserved = isHoming && !spear.hits.has(spear.targetId) && spear.hits.size === limit - 1;
    if (isReserved && enemy.id !== spear.targetId) continue;
    spear.hits.add(enemy.id);
    queueSpatialDamage(context, spear, enemy, 'projectile');
    if (spear.hits.size >= limit) return true;
  }
  return false;
}
