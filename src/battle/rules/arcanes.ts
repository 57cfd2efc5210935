/*
 * Runs arcanes through a battle, from a limited pool of draws over drops on the ground to learned
 * levels. An owner's state lives in its `BattleArcanesComponent`, so `configureActor` has to come
 * before anything is granted. `grantWave` draws from the pool and queues a drop; `update` lets due
 * drops fall, moves them to their owner, learns them through `acquire` on arrival and then hands
 * the tick to `ArcaneCasting`. Draws and casting share one seeded random stream, which makes the
 * order of rolls part of the battle's course.
 */
import type { Entity, EntityScene } from '../../engine/entities';
import { BattleHealthComponent, BattlePositionComponent, COMBAT_POSITION_SCALE } from '../sim/components';
import type { CombatantState, DamageResolution } from '../sim/damageTypes';
import type { BattleEventBus } from '../sim/eventBus';
import { scaleDown } from '../sim/exactMath';
import { clampBattleX } from '../sim/geometry';
import { SeededBattleRandom } from '../sim/random';
import type { BattleEffectSnapshot } from '../sim/snapshot';
import type { BattleTickContext, PendingDamage } from '../sim/tickContext';
import {
  BATTLE_LIMITS,
  BattleDamage,
  BattleNodeType,
  BattleVisual,
  COMBAT_PERCENT_SCALE,
} from '../sim/vocabulary';
import { ArcaneCasting } from './arcaneCasting';
import {
  type ArcaneDropContext,
  type ArcaneDropPlacement,
  type ArcaneSlotView,
  BattleArcaneDropComponent,
  BattleArcanesComponent,
  type PendingArcaneDrop,
} from './arcaneComponents';
import { ArcaneEffects } from './arcaneEffects';
import { arcaneConfig, compileBattleArcane } from './arcanePlans';
import { healBattleActor, rebuildBuffAttributes } from './buffs';
import type { ArcaneWeakening, BattleBuild } from './build';
import type { CombatConfig } from './combatConfig';
import { isLivingActor } from './livingActor';
import { skillTicks } from './skillTicks';

export { ARCANE_TIMING } from './arcaneEffects';
export { arcaneDamageRequest, compileBattleArcane } from './arcanePlans';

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
/** Clear of the ids that skills give to their effects. */
const FIRST_EFFECT_ID = 1000000;
const LARGEST_POOL = 2 ** 32 - 1;

interface Acquisition {
  /** False for what the build grants: no level is gained by it. */
  readonly pickup?: boolean;
  /** Collected from the ground, which also strengthens and heals. */
  readonly groundPickup?: boolean;
  readonly weakening?: ArcaneWeakening;
}

/**
 * A queued drop keeps these values without holding on to the scene.
 */
const placementOf = ({ scene: _, ...placement }: ArcaneDropContext): ArcaneDropPlacement => placement;

/** Arcanes are found during a battle, grow with every find and cast themselves. */
export class BattleArcaneSystem {
  /**
   * Raised before each use, so the first effect gets 1000001.
   */
  private sequence = FIRST_EFFECT_ID;
  /**
   * Also given to `casting`: one roll more or less in either place shifts the later results of
   * both.
   */
  private readonly random: SeededBattleRandom;
  private readonly arcaneEffects = new ArcaneEffects(() => ++this.sequence);
  private readonly casting: ArcaneCasting;

  /** The seed is that of the arcane stream. */
  constructor(
    private readonly config: CombatConfig,
    private readonly ticksPerSecond: number,
    seed: number,
  ) {
    this.random = new SeededBattleRandom(seed);
    this.casting = new ArcaneCasting(config, this.random, this.arcaneEffects);
  }

  private ticks(ms: number): number {
    return skillTicks(ms, this.ticksPerSecond);
  }

  /**
   * Sets up the pool with one draw for each carried arcane plus the counts from the build: a
   * loadout of 101 and 102 with two more of 101 gives three draws and one. Attack and health casts
   * are compiled here once, because their levels come from the build and not from finds.
   */
  configureActor(entity: Entity, loadout: readonly number[], build?: BattleBuild): void {
    // Has to be checked on the list itself, since the map below would silently merge a repeated
    // id.
    if (new Set(loadout).size !== loadout.length) throw new Error('奥术携带列表不能重复');
    const weights = new Map<number, number>();
    for (const id of loadout) {
      if (this.config.skills[id]?.nodeType !== BattleNodeType.Arcane)
        throw new Error(`携带的 ${id} 不是奥术`);
      weights.set(id, 1);
    }
    // An arcane outside the loadout may get draws here too; its count then starts from 0.
    for (const { skillId, count } of build?.arcanePool ?? [])
      weights.set(skillId, (weights.get(skillId) ?? 0) + count);
    const total = [...weights.values()].reduce((sum, count) => sum + count, 0);
    // `takePool` draws one number across the whole total, so the total has to fit the range of the
    // random source.
    if (!Number.isSafeInteger(total) || total > LARGEST_POOL) throw new Error('奥术掉落总次数超出随机源范围');

    // `takePool` counts through the entries in order. Sorting by id keeps the order in which the
    // loadout lists its arcanes from deciding what a given random number yields.
    const pool = [...weights].sort(([a], [b]) => a - b).map(([skillId, count]) => ({ skillId, count }));
    const arcanes = entity.add(new BattleArcanesComponent(pool, build));
    const compile = (skillId: number, level: number) =>
      compileBattleArcane(this.config, skillId, level, build);
    arcanes.attackCasts = (build?.arcaneAttackCasts ?? []).map(({ skillId, level, chance }) => ({
      chance,
      skill: compile(skillId, level),
    }));
    arcanes.healthCasts = (build?.arcaneHealthCasts ?? []).map(({ skillId, level, threshold }) => ({
      threshold,
      highestBucket: 0,
      skill: compile(skillId, level),
    }));
  }

  /** What the build brings along: arcanes known from the start and weakened ones that drop early on. */
  grantStarting(entity: Entity, tick: number, events: BattleEventBus, context?: ArcaneDropContext): void {
    const arcanes = entity.need(BattleArcanesComponent);
    // The flag is not reset in `finish` either, so starting arcanes are granted once per
    // component.
    if (arcanes.startingDropsScheduled) return;
    arcanes.startingDropsScheduled = true;
    // Whole-number keys of an object come in ascending order, which fixes the order of the events.
    // The level is that of `arcaneStart`, so no find is counted.
    for (const id of Object.keys(arcanes.build?.arcaneStart ?? {}))
      this.acquire(entity, Number(id), tick, events, { pickup: false });
    const starting = arcanes.build?.arcaneStartingDrops ?? [];
    if (starting.length === 0) return;
    if (!context) throw new Error('开局装备奥术需要地面掉落上下文');
    // The drops fall due one after another, the first after 500 ms and the third after 1500 ms.
    // They take no draw from the pool and bring no extra drop.
    for (const [index, { skillId, weakening }] of starting.entries()) {
      arcanes.pendingDrops.push({
        skillId,
        weakening,
        wave: 0,
        placement: placementOf(context),
        allowExtra: false,
        dueTick: tick + this.ticks(ARCANE_DROP_TIMING.startingIntervalMs * (index + 1)),
      });
    }
  }

  /** Raises an arcane. The latest find alone decides whether it is weakened. */
  acquire(
    entity: Entity,
    id: number,
    tick: number,
    events: BattleEventBus,
    { pickup = true, groundPickup = false, weakening }: Acquisition = {},
  ): void {
    const arcanes = entity.need(BattleArcanesComponent);
    const { build, learned, pickupLevels } = arcanes;
    const previousLevel = learned.get(id)?.level ?? 0;
    const { maxLevel, name } = arcaneConfig(this.config, id, build);
    // Finds are counted apart from the compiled level and stop at `maxLevel`; start and bonus
    // levels of the build come on top.
    if (pickup) pickupLevels.set(id, Math.min(maxLevel, (pickupLevels.get(id) ?? 0) + 1));
    const base = (build?.arcaneStart[id] ?? 0) + (pickupLevels.get(id) ?? 0);
    // A bonus by itself teaches nothing: it takes a start level or a find before an arcane is
    // learned.
    if (base === 0) return;
    // With a start level of 1, two finds and a bonus of 1, the base is 3 and level 4 is asked for.
    // The whole plan is compiled again at each step, not adjusted.
    const plan = compileBattleArcane(this.config, id, base + (build?.arcaneBonus[id] ?? 0), build, weakening);
    learned.set(id, plan);
    // A new arcane is ready from this tick on, while a raised one keeps the cooldown that is under
    // way.
    if (previousLevel === 0) arcanes.cooldownUntil.set(id, tick);
    // Without this, an arcane already armed would keep the plan of its previous level.
    if (arcanes.armed.has(id)) arcanes.armed.set(id, plan);
    if (groundPickup) {
      // The order matters: the count rises before the attributes are rebuilt, and maximum health
      // is read after that, so the healing is a share of the rebuilt value.
      arcanes.pickupCount++;
      rebuildBuffAttributes(entity);
      const { maxHealth } = entity.need(BattleHealthComponent);
      const share = build?.arcanePickupHealingBasisPoints ?? 0;
      healBattleActor(entity, scaleDown(maxHealth, share, COMBAT_PERCENT_SCALE), events, 'skill');
    }
    // A `previousLevel` of 0 tells listeners that the arcane is new.
    events.emit('arcane/acquired', {
      entityId: entity.id,
      skillId: id,
      name,
      level: plan.level,
      previousLevel,
    });
  }

  /** One draw from the pool for a completed wave. Without a context there is no ground to fall on. */
  grantWave(
    entity: Entity,
    tick: number,
    events: BattleEventBus,
    wave?: number,
    context?: ArcaneDropContext,
  ): void {
    const arcanes = entity.get(BattleArcanesComponent);
    if (!isLivingActor(entity) || !arcanes) return;
    // Checked before the draw, so a full queue costs neither a draw nor the wave's claim to one.
    if (arcanes.pendingDrops.length >= BATTLE_LIMITS.MaxContributions) return;
    if (wave !== undefined && arcanes.grantedWaves.has(wave)) return;
    const skillId = this.takePool(arcanes);
    if (skillId === undefined) return;
    // Marked after a successful draw, so a wave gives one arcane however often it is reported.
    // Calls without a wave number have no such limit.
    if (wave !== undefined) arcanes.grantedWaves.add(wave);
    if (!context) {
      this.acquire(entity, skillId, tick, events);
      return;
    }
    arcanes.pendingDrops.push({
      skillId,
      wave: wave ?? 0,
      dueTick: tick,
      placement: placementOf(context),
      allowExtra: true,
    });
    // The drop is due at once and falls within this call if there is room; otherwise it waits in
    // the queue for `update`.
    this.spawnPending(entity, tick, events, context.scene);
  }

  /** Draws an arcane by the number of draws left for each. */
  takePool({ remainingPool }: BattleArcanesComponent): number | undefined {
    let total = 0;
    for (const count of remainingPool.values()) total += count;
    // An empty pool returns before a random number is used, so the stream stays where it was.
    if (total === 0) return undefined;
    // Counts of 3 and 1 give a number from 0 to 3: 0 to 2 hits the first arcane, while 3 is
    // reduced by 3 to 0 and hits the second.
    let drawn = this.random.nextIntInclusive(0, total - 1);
    for (const [id, count] of remainingPool) {
      if (drawn < count) {
        // Used-up entries are removed, which lets `rollExtraDrop` take a size of 0 for an empty
        // pool.
        if (count === 1) remainingPool.delete(id);
        else remainingPool.set(id, count - 1);
        return id;
      }
      drawn -= count;
    }
    // Out of reach as long as the counts are positive whole numbers, because the number drawn is
    // below their sum.
    throw new Error('奥术池次数不一致');
  }

  /** Lets due drops fall, as long as there is room on the ground. */
  spawnPending(owner: Entity, tick: number, events: BattleEventBus, scene: EntityScene): void {
    const arcanes = owner.need(BattleArcanesComponent);
    // The index advances only past drops that are not yet due, since removing one moves the next
    // into its place. An extra drop appended on the way is visited in the same pass.
    for (let index = 0; index < arcanes.pendingDrops.length; ) {
      const drop = arcanes.pendingDrops[index]!;
      if (drop.dueTick > tick) {
        index++;
        continue;
      }
      // Counts the drops of all owners and is asked again before each fall, as each one takes up a
      // place. What finds no room stays queued.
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
    // Placement is in world units and positions are in scaled ones, hence the factor on both the
    // distance and the width.
    const x = clampBattleX(
      xMilli + placement.distanceAhead * COMBAT_POSITION_SCALE,
      placement.worldWidth * COMBAT_POSITION_SCALE,
      placement.infiniteHorizontal,
    );
    // At least one tick later, so that a very short delay cannot make the drop collectable in the
    // tick in which it appears.
    const collectAt = tick + Math.max(1, this.ticks(placement.collectDelayMs));
    const drop = scene.createEntity('arcane-drop');
    drop.add(new BattleArcaneDropComponent(owner.id, skillId, wave, tick, collectAt, x, yMilli, weakening));
    drop.add(new BattlePositionComponent(x, yMilli, 1));
    events.emit('arcane/dropped', {
      dropId: drop.id,
      skillId,
      x: x / COMBAT_POSITION_SCALE,
      y: yMilli / COMBAT_POSITION_SCALE,
    });
  }

  private rollExtraDrop(arcanes: BattleArcanesComponent, drop: PendingArcaneDrop, tick: number): void {
    // Both checks come before the roll, so a drop that cannot bring another leaves the random
    // stream alone. Extra drops are queued with `allowExtra` false and therefore never form a
    // chain.
    if (!drop.allowExtra || arcanes.remainingPool.size === 0) return;
    const chance = Math.min(COMBAT_PERCENT_SCALE, arcanes.build?.arcaneExtraDropChance ?? 0);
    if (!this.random.rollBasisPoints(chance)) return;
    const skillId = this.takePool(arcanes);
    if (skillId === undefined) return;
    arcanes.pendingDrops.push({
      skillId,
      wave: drop.wave,
      placement: drop.placement,
      allowExtra: false,
      dueTick: tick + this.ticks(ARCANE_DROP_TIMING.extraDelayMs),
    });
  }

  /**
   * The order lets an arcane collected in this tick be learned before casting takes its turn.
   */
  update(context: BattleTickContext): void {
    const { scene, frame, events } = context;
    for (const owner of scene.queryAll(BattleArcanesComponent)) {
      const arcanes = owner.need(BattleArcanesComponent);
      if (arcanes.pendingDrops.length === 0) continue;
      // Pending drops are given up when their owner is dead, so they would not fall even if it
      // came back later.
      if (isLivingActor(owner)) this.spawnPending(owner, frame.tick, events, scene);
      else arcanes.pendingDrops = [];
    }
    for (const drop of scene.queryAll(BattleArcaneDropComponent, BattlePositionComponent))
      this.updateDrop(context, drop);
    this.casting.update(context);
  }

  /** A drop lies still at first, then rushes to its owner. */
  private updateDrop({ scene, frame, events }: BattleTickContext, drop: Entity): void {
    const { tick } = frame;
    const { ownerId, skillId, spawnedAt, collectAt, originXMilli, originYMilli, weakening } =
      drop.need(BattleArcaneDropComponent);
    const owner = scene.findEntityById(ownerId);
    if (!isLivingActor(owner)) {
      scene.destroyEntity(drop);
      return;
    }
    // Arrival is decided by time and not by distance, so a fast owner cannot outrun the drop.
    if (tick >= collectAt) {
      this.acquire(owner, skillId, tick, events, { groundPickup: true, weakening });
      scene.destroyEntity(drop);
      return;
    }
    // Progress is squared for a slow start: halfway through the delay a quarter of the way is
    // done, at three quarters nine sixteenths.
    const way = ((tick - spawnedAt) / (collectAt - spawnedAt)) ** 2;
    const goal = owner.need(BattlePositionComponent);
    const position = drop.need(BattlePositionComponent);
    // Each tick reckons from the origin to where the owner is now, so the drop follows a moving
    // owner and rounding errors do not add up.
    position.xMilli = Math.round(originXMilli + (goal.xMilli - originXMilli) * way);
    position.yMilli = Math.round(originYMilli + (goal.yMilli + COLLECT_HEIGHT - originYMilli) * way);
  }

  afterDamage(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void {
    this.casting.afterDamage(context, pending, resolution, attacker);
  }

  /** The learned arcanes, in ascending id. */
  snapshot(entity: Entity, tick: number): ArcaneSlotView[] {
    const arcanes = entity.get(BattleArcanesComponent);
    if (!arcanes) return [];
    // Cooldowns are stored as the tick at which they end; the view gets what is left, never below
    // 0. An end at tick 130 seen at tick 100 gives 30.
    return [...arcanes.learned.values()]
      .sort((a, b) => a.config.id - b.config.id)
      .map(({ config: { id, name, skillIcon, cooldownMs }, level }) => ({
        id,
        name,
        icon: skillIcon,
        level,
        cooldownTicks: Math.max(0, (arcanes.cooldownUntil.get(id) ?? 0) - tick),
        totalCooldownTicks: this.ticks(cooldownMs),
        armed: arcanes.armed.has(id),
      }));
  }

  effects(scene?: EntityScene): BattleEffectSnapshot[] {
    if (!scene) return [];
    // Negative ids keep drops apart from the effects, whose counter runs upwards: drop 5 is shown
    // as -6, and the extra 1 keeps an entity id of 0 from staying 0. The picture sits one drop
    // size above the position.
    const drops = scene.queryAll(BattleArcaneDropComponent, BattlePositionComponent).map((drop) => {
      const { xMilli, yMilli } = drop.need(BattlePositionComponent);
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
    return [...this.arcaneEffects.views(scene), ...drops];
  }

  /** Learned arcanes stay, so that the last snapshot still shows them. */
  finish(scene: EntityScene): void {
    // Drops still on the ground are removed without being collected, so they add no level at the
    // end.
    for (const drop of scene.queryAll(BattleArcaneDropComponent)) scene.destroyEntity(drop);
    for (const owner of scene.queryAll(BattleArcanesComponent)) {
      const arcanes = owner.need(BattleArcanesComponent);
      arcanes.armed.clear();
      // With the pool empty, a late `grantWave` finds nothing to draw and does nothing.
      arcanes.remainingPool.clear();
      arcanes.pendingDrops = [];
      arcanes.attackCasts = [];
      arcanes.healthCasts = [];
      arcanes.effects = [];
      arcanes.healthCheckPhase = 0;
      arcanes.directCastTick = -1;
      arcanes.directCastCount = 0;
    }
  }
}
