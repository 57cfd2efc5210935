import type { Entity, EntityScene } from '../../../engine/entities';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleEntryComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../components';
import { clampBattleX, type Obstacle, pushClear } from '../geometry';
import { isLivingActor } from '../health';

/** World units, and units per second. */
export const BATTLE_ENTRY_LANDING = Object.freeze({
  descendDistance: 250,
  gap: 40,
  adjustmentSpeed: 400,
});

/** How far from the hero a flight ends, in world units. */
export const FLIGHT_LANDING_BAND = Object.freeze({ near: 200, far: 300 });

/** A gap to others if there is room for one, else merely no overlap. */
const GAPS_MILLI = [BATTLE_ENTRY_LANDING.gap * COMBAT_POSITION_SCALE, 0];

/** The bodies that an entrant may not land on. Other entrants count where they are going to land. */
function obstaclesFor(scene: EntityScene, entrant: Entity, groundY: number): Obstacle[] {
  const { heightMilli } = entrant.need(BattleBodyComponent);
  const obstacles: Obstacle[] = [];
  const actors = scene.queryAll(
    BattleActorComponent,
    BattleHealthComponent,
    BattlePositionComponent,
    BattleBodyComponent,
  );
  for (const entity of actors) {
    if (entity === entrant || !isLivingActor(entity)) continue;
    const body = entity.need(BattleBodyComponent);
    if (body.groundYMilli > groundY + heightMilli || body.groundYMilli + body.heightMilli < groundY) continue;
    const x = entity.get(BattleEntryComponent)?.landingX ?? entity.need(BattlePositionComponent).xMilli;
    obstacles.push({ x, halfWidth: body.halfWidthMilli });
  }
  return obstacles;
}

/** The nearer of the free spots to both sides of the wanted x; the given direction wins a tie. */
function nearestFreeLandingX(
  entrant: Entity,
  obstacles: readonly Obstacle[],
  wantedX: number,
  direction: number,
  low: number,
  high: number,
  gap: number,
): number | undefined {
  const { halfWidthMilli } = entrant.need(BattleBodyComponent);
  const along = pushClear(wantedX, obstacles, halfWidthMilli, gap, direction, low, high);
  const against = pushClear(wantedX, obstacles, halfWidthMilli, gap, -direction, low, high);
  if (along === undefined || against === undefined) return along ?? against;
  return Math.abs(against - wantedX) < Math.abs(along - wantedX) ? against : along;
}

const worldBounds = (worldWidth: number, infinite: boolean): [low: number, high: number] =>
  infinite ? [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY] : [0, worldWidth];

/** A free spot near the wanted x. All lengths are thousandths. */
export function resolveEntryLandingX(
  scene: EntityScene,
  entrant: Entity,
  wantedX: number,
  groundY: number,
  side: number,
  worldWidth: number,
  infinite = false,
): number {
  const wanted = clampBattleX(wantedX, worldWidth, infinite);
  const obstacles = obstaclesFor(scene, entrant, groundY);
  const [low, high] = worldBounds(worldWidth, infinite);
  for (const gap of GAPS_MILLI) {
    const x = nearestFreeLandingX(entrant, obstacles, wanted, side, low, high, gap);
    if (x !== undefined) return x;
  }
  return wanted;
}

/** A free spot within the landing band around the anchor, on the entry's side if there is one. */
export function resolveFlightLandingX(
  scene: EntityScene,
  entrant: Entity,
  anchorX: number,
  landingDistance: number,
  groundY: number,
  side: number,
  worldWidth: number,
  infinite = false,
): number {
  const near = FLIGHT_LANDING_BAND.near * COMBAT_POSITION_SCALE;
  const far = FLIGHT_LANDING_BAND.far * COMBAT_POSITION_SCALE;
  const distance = landingDistance * COMBAT_POSITION_SCALE;
  const [worldLow, worldHigh] = worldBounds(worldWidth, infinite);
  const obstacles = obstaclesFor(scene, entrant, groundY);
  const sides = [side, -side];
  for (const gap of GAPS_MILLI) {
    for (const direction of sides) {
      const edges = [anchorX + direction * near, anchorX + direction * far];
      const low = Math.max(worldLow, Math.min(...edges));
      const high = Math.min(worldHigh, Math.max(...edges));
      if (low > high) continue;
      const wanted = Math.min(high, Math.max(low, anchorX + direction * distance));
      const x = nearestFreeLandingX(entrant, obstacles, wanted, direction, low, high, gap);
      if (x !== undefined) return x;
    }
  }
  const clamped = sides.map((direction) =>
    clampBattleX(anchorX + direction * distance, worldWidth, infinite),
  );
  return clamped.find((x) => Math.abs(x - anchorX) >= near) ?? clamped[0]!;
}
