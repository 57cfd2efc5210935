import { clamp } from '../../base/clamp';
import type { Entity, EntityScene } from '../../engine/entities';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
  DEFAULT_HALF_WIDTH_MILLI,
  DEFAULT_HEIGHT_MILLI,
  type Facing,
} from './components';
import { isLivingActor } from './health';
import type { Point } from './snapshot';
import { BATTLE_MELEE_CONTACT_RANGE, type BattleTeamId } from './vocabulary';

// Lengths are thousandths of a world unit, but the two clamps work in any one unit.

export const clampBattleX = (x: number, worldWidth: number, infinite: boolean): number =>
  infinite ? x : clamp(x, 0, worldWidth);

/** Whoever stands outside the world may walk in, but never further out. */
export const clampBattleStep = (from: number, to: number, worldWidth: number, infinite: boolean): number =>
  infinite ? to : clamp(to, Math.min(0, from), Math.max(worldWidth, from));

/** A place as events and snapshots tell it, in world units. */
export const pointAt = (xMilli: number, yMilli: number): Point => ({
  x: xMilli / COMBAT_POSITION_SCALE,
  y: yMilli / COMBAT_POSITION_SCALE,
});

/** The side on which the goal lies; whoever stands there already keeps the other facing. */
export const facingTo = (fromX: number, goalX: number, otherwise: Facing = 1): Facing =>
  goalX === fromX ? otherwise : goalX > fromX ? 1 : -1;

const positionOf = (entity: Entity) => entity.need(BattlePositionComponent);
export const halfWidthOf = (entity: Entity): number =>
  entity.get(BattleBodyComponent)?.halfWidthMilli ?? DEFAULT_HALF_WIDTH_MILLI;
export const heightOf = (entity: Entity): number =>
  entity.get(BattleBodyComponent)?.heightMilli ?? DEFAULT_HEIGHT_MILLI;

export const grounded = (entity: Entity): boolean => !entity.get(BattleBodyComponent)?.airborneHeightMilli;

export const bodyGapMilli = (a: Entity, b: Entity): number =>
  Math.max(0, Math.abs(positionOf(b).xMilli - positionOf(a).xMilli) - halfWidthOf(a) - halfWidthOf(b));

/** Which body gap a range covers; -1, which no gap meets, without a range. */
export const attackReachMilli = (rangeMilli: number): number =>
  rangeMilli > 0 ? Math.max(0, rangeMilli - BATTLE_MELEE_CONTACT_RANGE * COMBAT_POSITION_SCALE) : -1;

const spansOverlap = (lowA: number, heightA: number, lowB: number, heightB: number) =>
  lowA <= lowB + heightB && lowA + heightA >= lowB;

export function groundMeleeHit(
  attacker: Entity,
  target: Entity,
  reachMilli: number,
  requireFront = true,
): boolean {
  if (!grounded(attacker) || !grounded(target) || bodyGapMilli(attacker, target) > reachMilli) return false;
  const from = positionOf(attacker);
  const to = positionOf(target);
  if (requireFront && (to.xMilli - from.xMilli) * from.facing < 0) return false;
  return spansOverlap(to.yMilli, heightOf(target), from.yMilli, heightOf(attacker));
}

export function areaHit(
  entity: Entity,
  centerX: number,
  bottomY: number,
  width: number,
  height: number,
  groundOnly = true,
): boolean {
  if (groundOnly && !grounded(entity)) return false;
  const { xMilli, yMilli } = positionOf(entity);
  return (
    Math.abs(xMilli - centerX) <= width / 2 + halfWidthOf(entity) &&
    spansOverlap(yMilli, heightOf(entity), bottomY, height)
  );
}

/** Actors of the other teams with health left, in ascending id. */
export const hostiles = (scene: EntityScene, team: BattleTeamId): Entity[] =>
  scene
    .queryAll(BattleActorComponent, BattleHealthComponent, BattlePositionComponent)
    .filter((entity) => entity.need(BattleActorComponent).team !== team && isLivingActor(entity));

/**
 * The fraction of a box's straight way at which it first meets the target's body, which may have moved
 * in this tick as well. The box is given by its centre.
 */
export function sweptHitFraction(
  target: Entity,
  startX: number,
  startY: number,
  endX: number,
  endY: number,
  width: number,
  height: number,
): number | undefined {
  const position = positionOf(target);
  const body = target.get(BattleBodyComponent);
  const bodyHeight = heightOf(target);
  const halfX = width / 2 + halfWidthOf(target);
  const halfY = height / 2 + bodyHeight / 2;
  const fromX = startX - (body?.previousXMilli ?? position.xMilli);
  const fromY = startY - (body?.previousYMilli ?? position.yMilli) - bodyHeight / 2;
  const toX = endX - position.xMilli;
  const toY = endY - position.yMilli - bodyHeight / 2;

  let entry = 0;
  let exit = 1;
  /** Narrows the overlap to what one axis allows. */
  const meets = (from: number, to: number, half: number) => {
    const delta = to - from;
    if (delta === 0) return Math.abs(from) <= half;
    const t1 = (-half - from) / delta;
    const t2 = (half - from) / delta;
    entry = Math.max(entry, Math.min(t1, t2));
    exit = Math.min(exit, Math.max(t1, t2));
    return entry <= exit;
  };
  return meets(fromX, toX, halfX) && meets(fromY, toY, halfY) ? entry : undefined;
}

export const sweptHit = (...box: Parameters<typeof sweptHitFraction>): boolean =>
  sweptHitFraction(...box) !== undefined;

export interface LeapLandingPlan {
  readonly xMilli: number;
  readonly impactXMilli: number;
  readonly facing: Facing;
}

/** Lands short of the target, never behind the caster. */
export function leapLandingPlan(
  casterX: number,
  targetX: number,
  casterHalfWidth: number,
  targetHalfWidth: number,
  gap: number,
  worldWidth: number,
  facing: Facing,
  infinite = false,
): LeapLandingPlan {
  const direction = facingTo(casterX, targetX, facing);
  const short = targetX - direction * (casterHalfWidth + targetHalfWidth + gap);
  const landing = direction === 1 ? Math.max(casterX, short) : Math.min(casterX, short);
  return {
    xMilli: clampBattleX(landing, worldWidth, infinite),
    impactXMilli: clampBattleX(targetX, worldWidth, infinite),
    facing: direction,
  };
}

export interface Obstacle {
  readonly x: number;
  readonly halfWidth: number;
}

/**
 * Moves x past every obstacle that it is too close to, in one direction. Nothing when that leads out of
 * [low, high].
 */
export function pushClear(
  x: number,
  obstacles: readonly Obstacle[],
  halfWidth: number,
  gap: number,
  direction: number,
  low: number,
  high: number,
): number | undefined {
  // Each obstacle pushes at most once, so one pass more than there are obstacles always settles it.
  for (let pass = 0; pass <= obstacles.length; pass++) {
    let moved = false;
    for (const obstacle of obstacles) {
      const clearance = halfWidth + obstacle.halfWidth + gap;
      const pushed = obstacle.x + direction * clearance;
      // Rounding may leave x a hair too close to where it was just pushed.
      if (Math.abs(x - obstacle.x) >= clearance || pushed === x) continue;
      x = pushed;
      if (x < low || x > high) return undefined;
      moved = true;
    }
    if (!moved) return x;
  }
  return undefined;
}

/** A landing x between the caster and the wanted spot that overlaps no body on the ground. */
export function clearLeapLandingX(
  caster: Entity,
  candidates: readonly Entity[],
  wantedX: number,
  groundY: number,
  gap: number,
  worldWidth: number,
  facing: Facing,
  infinite = false,
): number {
  const casterX = positionOf(caster).xMilli;
  const { halfWidthMilli, heightMilli } = caster.need(BattleBodyComponent);
  const furthest = clampBattleX(wantedX, worldWidth, infinite);
  const low = facing === 1 ? casterX : Math.min(casterX, furthest);
  const high = facing === 1 ? Math.max(casterX, furthest) : casterX;
  const start = clamp(wantedX, low, high);
  const obstacles = candidates
    .filter(
      (entity) =>
        grounded(entity) && spansOverlap(positionOf(entity).yMilli, heightOf(entity), groundY, heightMilli),
    )
    .map((entity) => ({ x: positionOf(entity).xMilli, halfWidth: halfWidthOf(entity) }));
  for (const direction of [-facing, facing]) {
    for (const spacing of [gap, 0]) {
      const x = pushClear(start, obstacles, halfWidthMilli, spacing, direction, low, high);
      if (x !== undefined) return x;
    }
  }
  return casterX;
}
