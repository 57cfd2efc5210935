/*
 * Draws arcanes from an owner's pool and carries them over the ground to that owner. An entry in
 * pendingDrops waits for its tick, becomes an entity with its own position, and is handed to the
 * collect callback when its flight ends. The update step lets due drops fall before it moves those
 * on the ground. Pool draws and rolls for extra drops share one random stream, so their order
 * decides the results for a given seed.
 */
import type { Entity, EntityScene } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import { BattlePositionComponent, COMBAT_POSITION_SCALE } from '../../sim/components';
import type { BattleEventBus } from '../../sim/eventBus';
import { clampBattleX, pointAt } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { SeededBattleRandom } from '../../sim/random';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext } from '../../sim/tickContext';
import { BATTLE_LIMITS, BattleDamage, BattleVisual, COMBAT_PERCENT_SCALE } from '../../sim/vocabulary';
import {
  type ArcaneDropContext,
  type ArcaneDropPlacement,
  BattleArcaneDropComponent,
  BattleArcanesComponent,
  type PendingArcaneDrop,
} from './arcaneComponents';

/** Lengths are world units. */
export const ARCANE_DROP_TIMING = Object.freeze({
  distanceAhead: 120,
  collectDelayMs: 500,
  startingIntervalMs: 500,
  extraDelayMs: 150,
});

const DROP_SIZE = 28;
/** A drop flies to this height above its owner's feet. */
const COLLECT_HEIGHT = 30 * COMBAT_POSITION_SCALE;

/**
 * The scene is left out, so a waiting drop holds plain placement numbers and spawnPending gets the
 * scene anew on each call.
 */
export const placementOf = ({ scene: _, ...placement }: ArcaneDropContext): ArcaneDropPlacement => placement;

/** Draws an arcane by the number of draws left for each; nothing from an empty pool. */
export function takePool(
  { remainingPool }: BattleArcanesComponent,
  random: SeededBattleRandom,
): number | undefined {
  let total = 0;
  for (const count of remainingPool.values()) total += count;
  if (total === 0) return undefined;
  // The number picks a place in the counts laid end to end. With counts 1 and 2 it is 0, 1 or 2: 0
  // takes the first arcane, while 1 and 2 become 0 and 1 after the subtraction and take the
  // second.
  let drawn = random.nextIntInclusive(0, total - 1);
  for (const [id, count] of remainingPool) {
    if (drawn < count) {
      // An arcane leaves the map with its last draw, so that the map's size can tell whether the
      // pool is used up. Changing the map inside the loop does no harm because the method returns
      // at once.
      if (count === 1) remainingPool.delete(id);
      else remainingPool.set(id, count - 1);
      return id;
    }
    drawn -= count;
  }
  throw new Error('奥术池次数不一致');
}

/** Arcanes on the ground: they fall ahead of their owner and fly to it. */
export class ArcaneDrops {
  constructor(
    private readonly ticksPerSecond: number,
    private readonly random: SeededBattleRandom,
    private readonly collect: (
      owner: Entity,
      drop: BattleArcaneDropComponent,
      context: BattleTickContext,
    ) => void,
  ) {}

  /** Lets due drops fall, as long as there is room on the ground. */
  spawnPending(owner: Entity, tick: number, events: BattleEventBus, scene: EntityScene): void {
    const arcanes = owner.need(BattleArcanesComponent);
    // The index moves on only past drops that are not due yet. After a removal the next entry
    // slides into the same place, and an extra drop appended meanwhile is reached by the same
    // loop.
    for (let index = 0; index < arcanes.pendingDrops.length; ) {
      const drop = arcanes.pendingDrops[index]!;
      if (drop.dueTick > tick) {
        index++;
        continue;
      }
      // A full ground ends the loop before the drop is removed, so it stays in the list and is
      // tried again on a later call.
      if (scene.queryAll(BattleArcaneDropComponent).length >= BATTLE_LIMITS.MaxDrops) return;
      arcanes.pendingDrops.splice(index, 1);
      this.spawnDrop(owner, drop, tick, events, scene);
      this.rollExtraDrop(arcanes, drop, tick);
    }
  }

  private spawnDrop(
    owner: Entity,
    { skillId, wave, placement, weakening }: PendingArcaneDrop,
    tick: number,
    events: BattleEventBus,
    scene: EntityScene,
  ): void {
    const { xMilli, yMilli } = owner.need(BattlePositionComponent);
    // The distance is added to x whichever way the owner faces. Placement is in world units and
    // has to be scaled, so an owner at 1000 with a distance of 120 gets its drop at 1120.
    const x = clampBattleX(
      xMilli + placement.distanceAhead * COMBAT_POSITION_SCALE,
      placement.worldWidth * COMBAT_POSITION_SCALE,
      placement.infiniteHorizontal,
    );
    // At least one tick lies between fall and collection, which keeps the divisor in the flight's
    // progress above zero.
    const collectAt = tick + Math.max(1, wholeTicks(placement.collectDelayMs, this.ticksPerSecond));
    const drop = scene.createEntity('arcane-drop');
    drop.add(new BattleArcaneDropComponent(owner.id, skillId, wave, tick, collectAt, x, yMilli, weakening));
    drop.add(new BattlePositionComponent(x, yMilli, 1));
    events.emit('arcane/dropped', {
      dropId: drop.id,
      skillId,
      ...pointAt(x, yMilli),
    });
  }

  private rollExtraDrop(arcanes: BattleArcanesComponent, drop: PendingArcaneDrop, tick: number): void {
    // Extra drops carry allowExtra false, so one find brings at most one more. The tests before
    // the roll also keep the random stream untouched when nothing could come of it.
    if (!drop.allowExtra || arcanes.remainingPool.size === 0) return;
    const chance = Math.min(COMBAT_PERCENT_SCALE, arcanes.build?.arcaneExtraDropChance ?? 0);
    if (!this.random.rollBasisPoints(chance)) return;
    const skillId = takePool(arcanes, this.random);
    if (skillId === undefined) return;
    arcanes.pendingDrops.push({
      skillId,
      wave: drop.wave,
      placement: drop.placement,
      allowExtra: false,
      dueTick: tick + wholeTicks(ARCANE_DROP_TIMING.extraDelayMs, this.ticksPerSecond),
    });
  }

  update(context: BattleTickContext): void {
    const { scene, frame, events } = context;
    for (const owner of scene.queryAll(BattleArcanesComponent)) {
      const arcanes = owner.need(BattleArcanesComponent);
      if (arcanes.pendingDrops.length === 0) continue;
      // A dead owner loses its waiting drops, and their draws do not go back to the pool.
      if (isLivingActor(owner)) this.spawnPending(owner, frame.tick, events, scene);
      else arcanes.pendingDrops = [];
    }
    for (const drop of scene.queryAll(BattleArcaneDropComponent, BattlePositionComponent))
      this.advance(context, drop);
  }

  /** A drop lies still at first, then rushes to its owner. */
  private advance(context: BattleTickContext, entity: Entity): void {
    const { scene, frame } = context;
    const drop = entity.need(BattleArcaneDropComponent);
    const owner = scene.findEntityById(drop.ownerId);
    const isCollected = frame.tick >= drop.collectAt;
    // Both ends of a flight destroy the entity, but the callback runs only for a living owner.
    if (!isLivingActor(owner) || isCollected) {
      if (isLivingActor(owner)) this.collect(owner, drop, context);
      scene.destroyEntity(entity);
      return;
    }
    const progress = (frame.tick - drop.spawnedAt) / (drop.collectAt - drop.spawnedAt);
    // Squaring makes the start slow and the end fast. In a flight of 15 ticks, 14 ticks give 14/15
    // of the time and about 0.87 of the way.
    const way = progress * progress;
    const goal = owner.need(BattlePositionComponent);
    const position = entity.need(BattlePositionComponent);
    const { originXMilli, originYMilli } = drop;
    // Each tick is reckoned from the origin to where the owner stands now, so rounding does not
    // add up and a moving owner is still reached.
    position.xMilli = Math.round(originXMilli + (goal.xMilli - originXMilli) * way);
    position.yMilli = Math.round(originYMilli + (goal.yMilli + COLLECT_HEIGHT - originYMilli) * way);
  }

  views(scene: EntityScene): BattleEffectSnapshot[] {
    return scene.queryAll(BattleArcaneDropComponent, BattlePositionComponent).map((drop) => {
      const { xMilli, yMilli } = drop.need(BattlePositionComponent);
      // Negative ids keep drops apart from the effects, whose ids count upwards from a positive
      // number; the extra 1 puts even entity 0 below zero.
      return {
        id: -drop.id - 1,
        kind: BattleVisual.Drop,
        x: xMilli / COMBAT_POSITION_SCALE,
        y: yMilli / COMBAT_POSITION_SCALE + DROP_SIZE,
        width: DROP_SIZE,
        height: DROP_SIZE,
        facing: 1,
        damageType: BattleDamage.Lightning,
      };
    });
  }
}
