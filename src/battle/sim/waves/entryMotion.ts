/*
 * Moves entering enemies from where they appear to where they may stand, by a descent, a short
 * hold for burrowing or a swaying flight. A start function raises the actor and attaches an entry
 * component, which then carries the start tick, the landing spot and the path correction from tick
 * to tick. The system's update step moves descents and ends burrows; its finish step moves flights
 * and lands whoever is ready. Landing spots are searched anew on the way, and removing the
 * component ends the entry.
 */
import { clamp } from '../../../base/clamp';
import type { Entity } from '../../../engine/entities';
import {
  BattleBodyComponent,
  BattleEntryComponent,
  BattlePositionComponent,
  BattleTargetComponent,
  COMBAT_POSITION_SCALE,
  type EntryFlightPlan,
} from '../components';
import type { StageEntry } from '../definition';
import { clampBattleX, facingTo } from '../geometry';
import type { SeededBattleRandom } from '../random';
import type { BattleTickContext } from '../tickContext';
import { BattleEntryKind } from '../vocabulary';
import {
  BATTLE_ENTRY_LANDING,
  FLIGHT_LANDING_BAND,
  resolveEntryLandingX,
  resolveFlightLandingX,
} from './entryLanding';

/** Distances are world units. */
export const BATTLE_ENTRY_FLIGHT = Object.freeze({
  durationSeconds: 3,
  height: 800,
  spawnDistance: 550,
  minLandingDistance: FLIGHT_LANDING_BAND.near,
  maxLandingDistance: FLIGHT_LANDING_BAND.far,
  minSwayDistance: 240,
  maxSwayDistance: 420,
  minSwayCycles: 2,
  maxSwayCycles: 3,
  verticalSwayRatio: 0.32,
});

/** A steady sink from the full height, then a fall. */
const DESCENT = { height: 800, sinkSeconds: 1, sinkSpeed: 600, fallHeight: 200, fallAcceleration: 1500 };
const BURROW_SECONDS = 0.5;

/**
 * Draws all the chance of a flight once, at its start, so that later ticks only compute from the
 * plan. The fields are drawn in the order they are written; moving one changes the flights that a
 * given seed yields.
 */
export function createBattleEntryFlight(
  random: SeededBattleRandom,
  anchorEntityId: number | null,
  anchorX: number,
): EntryFlightPlan {
  const flight = BATTLE_ENTRY_FLIGHT;
  // Thousandths of a radian from 0 to 6.282, just short of a full turn.
  const drawPhase = () => random.nextIntInclusive(0, 6282) / 1000;
  return Object.freeze({
    anchorEntityId,
    anchorX,
    landingDistance: random.nextIntInclusive(flight.minLandingDistance, flight.maxLandingDistance),
    swayDistance: random.nextIntInclusive(flight.minSwayDistance, flight.maxSwayDistance),
    swayCycles: random.nextIntInclusive(flight.minSwayCycles, flight.maxSwayCycles),
    phase: drawPhase(),
    secondaryPhase: drawPhase(),
    verticalPhase: drawPhase(),
  });
}

interface EntryStart {
  readonly tick: number;
  readonly worldWidthMilli: number;
  readonly infiniteHorizontal: boolean;
  /** The hero's, for flights. */
  readonly anchorEntityId: number | null;
  /**
   * Used when the anchor entity has no position to read.
   */
  readonly anchorX: number;
  readonly flightRandom: SeededBattleRandom;
}

/** Puts a new actor where its entry begins. Whoever enters on the ground simply walks in. */
export function startBattleEntry(
  scene: BattleTickContext['scene'],
  entity: Entity,
  entry: StageEntry,
  start: EntryStart,
): void {
  // No component is added here, so the entry system never touches a ground entry.
  if (entry.kind === BattleEntryKind.Ground) return;
  const position = entity.need(BattlePositionComponent);
  const body = entity.need(BattleBodyComponent);
  const groundY = body.groundYMilli;
  // The closing arguments that both landing searches share, in their order.
  const bounds = [groundY, entry.side, start.worldWidthMilli, start.infiniteHorizontal] as const;
  const raise = (height: number) => {
    setHeight(entity, groundY, height * COMBAT_POSITION_SCALE);
    // The previous height is set too, so that the jump to the starting height does not look like
    // movement during a tick.
    position.previousYMilli = position.yMilli;
  };

  let flight: EntryFlightPlan | null = null;
  let landingX = position.xMilli;
  if (entry.kind === BattleEntryKind.Fly) {
    raise(BATTLE_ENTRY_FLIGHT.height);
    flight = createBattleEntryFlight(start.flightRandom, start.anchorEntityId, start.anchorX);
    landingX = resolveFlightLandingX(scene, entity, flight.anchorX, flight.landingDistance, ...bounds);
  } else if (entry.kind === BattleEntryKind.Descend) {
    raise(DESCENT.height);
    landingX = resolveEntryLandingX(scene, entity, position.xMilli, ...bounds);
    // A descent begins right above its landing spot. Both previous positions follow, so that the
    // sidestep leaves no trace of movement.
    position.xMilli = landingX;
    position.previousXMilli = landingX;
    body.previousXMilli = landingX;
  }
  // A burrower gets here unmoved, with its own x as landing spot. The flight plan is null for
  // everything but flights.
  entity.add(new BattleEntryComponent(entry, start.tick, position.xMilli, landingX, groundY, flight));
}

/**
 * Keeps the drawn position and the body's airborne height in step; writing only one of them would
 * let the two disagree. The height is in scaled units, above the ground line.
 */
function setHeight(entity: Entity, groundY: number, heightMilli: number): void {
  entity.need(BattlePositionComponent).yMilli = groundY + heightMilli;
  const body = entity.get(BattleBodyComponent);
  if (body) body.airborneHeightMilli = heightMilli;
}

const entrants = ({ scene }: BattleTickContext) =>
  scene.queryAll(BattleEntryComponent, BattlePositionComponent);

/** Brings entering actors to the ground; each keeps clear of where those before it will land. */
export class BattleEntrySystem {
  update(context: BattleTickContext): void {
    for (const entity of entrants(context)) {
      const entry = entity.need(BattleEntryComponent);
      // Taken from the start tick, not summed up, so rounding errors do not build up over the
      // entry.
      const seconds = Math.max(0, (context.frame.tick - entry.startedAt) / context.ticksPerSecond);
      if (entry.entry.kind === BattleEntryKind.Descend) this.descend(context, entity, entry, seconds);
      else if (entry.entry.kind === BattleEntryKind.Burrow && seconds >= BURROW_SECONDS)
        entity.remove(BattleEntryComponent);
    }
  }

  private descend(
    context: BattleTickContext,
    entity: Entity,
    entry: BattleEntryComponent,
    seconds: number,
  ): void {
    // The search starts from the last result, so the spot moves on from where it was instead of
    // from the original place.
    entry.landingX = this.searchLanding(context, entity, entry);
    const limit = Math.round(
      (BATTLE_ENTRY_LANDING.adjustmentSpeed * COMBAT_POSITION_SCALE) / context.ticksPerSecond,
    );
    // The spot may jump when others claim room, but the actor slides after it by at most the limit
    // each tick.
    shiftPath(entry, limit);
    entity.need(BattlePositionComponent).xMilli = Math.round(
      clampBattleX(entry.fromX + entry.avoidanceXMilli, context.worldWidthMilli, context.infiniteHorizontal),
    );
    // Both formulas give 200 after one second, so sink and fall join without a jump. A third of a
    // second later the height is 200 - 1500 / 9, about 33.
    const falling = seconds - DESCENT.sinkSeconds;
    const height =
      falling <= 0
        ? DESCENT.height - DESCENT.sinkSpeed * seconds
        : Math.max(0, DESCENT.fallHeight - DESCENT.fallAcceleration * falling * falling);
    setHeight(entity, entry.groundY, Math.round(height * COMBAT_POSITION_SCALE));
    // The exact comparison works because the fall is cut off at 0. This only marks the actor;
    // finish does the landing.
    entry.readyToLand = height === 0;
  }

  private searchLanding(context: BattleTickContext, entity: Entity, entry: BattleEntryComponent): number {
    return resolveEntryLandingX(
      context.scene,
      entity,
      entry.landingX,
      entry.groundY,
      entry.entry.side,
      context.worldWidthMilli,
      context.infiniteHorizontal,
    );
  }

  /**
   * Runs after update within a tick if a descent is to land in the same tick that it reaches the
   * ground, since it reads the mark that update sets.
   */
  finish(context: BattleTickContext): void {
    for (const entity of entrants(context)) {
      const entry = entity.need(BattleEntryComponent);
      if (entry.entry.kind === BattleEntryKind.Fly) this.updateFlight(context, entity, entry);
      else if (entry.readyToLand) {
        // Searched once more, as other entrants may have changed their spots since update. The
        // actor is then put on the result at once, without the speed limit.
        entry.landingX = this.searchLanding(context, entity, entry);
        const targetId = entity.get(BattleTargetComponent)?.targetEntityId;
        const target = context.scene.findEntityById(targetId)?.get(BattlePositionComponent);
        this.land(entity, entry, target?.xMilli);
      }
    }
  }

  /** The actor stands on its spot and may act again. */
  private land(entity: Entity, entry: BattleEntryComponent, facedX: number | undefined): void {
    // The facing is worked out from the new x, so the position has to be written first. With
    // nobody to face, the old facing stays.
    const position = entity.need(BattlePositionComponent);
    position.xMilli = Math.round(entry.landingX);
    setHeight(entity, entry.groundY, 0);
    if (facedX !== undefined) position.facing = facingTo(position.xMilli, facedX, position.facing);
    entity.remove(BattleEntryComponent);
  }

  /** Sways in from the side and comes down near the hero, wherever that has gone meanwhile. */
  updateFlight(context: BattleTickContext, entity: Entity, entry: BattleEntryComponent): void {
    const { flight, groundY, fromX } = entry;
    if (!flight) throw new Error('Flying entry requires a birth-time flight plan');
    const { scene, ticksPerSecond, worldWidthMilli, infiniteHorizontal } = context;
    // Follows the anchor's present position, and falls back to the planned x once it is gone or if
    // there was none.
    const anchorX =
      scene.findEntityById(flight.anchorEntityId)?.get(BattlePositionComponent)?.xMilli ?? flight.anchorX;
    const elapsed = Math.max(0, context.frame.tick - entry.startedAt);
    const total = Math.round(BATTLE_ENTRY_FLIGHT.durationSeconds * ticksPerSecond);
    const progress = Math.min(1, elapsed / total);

    entry.landingX = resolveFlightLandingX(
      scene,
      entity,
      anchorX,
      flight.landingDistance,
      groundY,
      entry.entry.side,
      worldWidthMilli,
      infiniteHorizontal,
    );
    // What the path still lacks to end at the landing spot, as in shiftPath.
    const missing = Math.abs(entry.landingX - entry.targetX - entry.avoidanceXMilli);
    const speedLimit = (BATTLE_ENTRY_LANDING.adjustmentSpeed * COMBAT_POSITION_SCALE) / ticksPerSecond;
    // The usual speed is exceeded when it would not get there in time: 6000 units missing with 30
    // ticks left allow at least 200 a tick. On the last tick the divisor is 1, so the whole rest
    // may be made up.
    shiftPath(entry, Math.max(speedLimit, missing / Math.max(1, total - elapsed)));
    if (progress === 1) {
      this.land(entity, entry, anchorX);
      return;
    }

    // Runs from 0 to 1 with no speed at either end. Halfway it is 0.125 * (10 - 6) = 0.5.
    const eased = progress * progress * progress * (10 + progress * (6 * progress - 15));
    const goal = entry.targetX + entry.avoidanceXMilli;
    const { sway, lift } = swayAt(flight, progress);
    // The sway is in world units while the rest is already scaled. It fades out at both ends, so
    // it shifts neither the start nor the landing.
    const x = fromX + (goal - fromX) * eased + sway * COMBAT_POSITION_SCALE;
    entity.need(BattlePositionComponent).xMilli = Math.round(
      clampBattleX(x, worldWidthMilli, infiniteHorizontal),
    );
    // Halfway the eased part leaves 400, and the vertical sway takes that down to between 272 and
    // 400.
    const height = BATTLE_ENTRY_FLIGHT.height * (1 - eased) * lift;
    setHeight(entity, groundY, Math.round(height * COMBAT_POSITION_SCALE));
  }
}

/** Moves the path towards the current landing spot, at most as far as the limit. */
function shiftPath(entry: BattleEntryComponent, limit: number): void {
  // Counts what has already been corrected, so repeated calls close in on the spot and stop there.
  // With 5000 missing and a limit of 2000, the correction goes 2000, 4000, 5000.
  const missing = entry.landingX - entry.targetX - entry.avoidanceXMilli;
  entry.avoidanceXMilli += clamp(missing, -limit, limit);
}

/** Sideways sway in world units, and the share of the height that the vertical sway leaves. */
function swayAt(flight: EntryFlightPlan, progress: number): { sway: number; lift: number } {
  // The squared sine is 0 at start and end and 1 halfway, so the sway swells and fades smoothly.
  const swell = Math.sin(Math.PI * progress);
  const envelope = swell * swell;
  const angle = 2 * Math.PI * progress;
  // The weights add up to 1, which keeps the sway within swayDistance to either side.
  const wave =
    0.7 * Math.sin(angle * flight.swayCycles + flight.phase) +
    0.3 * Math.sin(angle * (flight.swayCycles + 1) + flight.secondaryPhase);
  // Lies between 0 and 1, so lift lies between 0.68 and 1 and never raises the flyer above its
  // eased height.
  const dip = 0.5 + 0.5 * Math.sin(3 * angle + flight.verticalPhase);
  return {
    sway: flight.swayDistance * envelope * wave,
    lift: 1 - BATTLE_ENTRY_FLIGHT.verticalSwayRatio * envelope * dip,
  };
}
