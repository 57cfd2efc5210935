/*
 * Runs the life of arcanes for the actors of a battle, from the pool they are drawn from to their
 * final clearing. An actor has to be configured first, as that adds the component on which the
 * other methods work. Completed waves draw from the pool, and a find is learned directly or by way
 * of a drop on the ground. Learning compiles a new plan, which casting then uses. Draws, extra
 * drops and casting share one seeded random stream, so a change in the order of their calls
 * changes the battle.
 */
import type { Entity, EntityScene } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import type { CombatantState, DamageResolution } from '../../sim/damage/damageTypes';
import type { BattleEventBus } from '../../sim/eventBus';
import { isLivingActor } from '../../sim/health';
import { SeededBattleRandom } from '../../sim/random';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import { BATTLE_LIMITS, BattleNodeType } from '../../sim/vocabulary';
import { rebuildBuffAttributes } from '../buffs/buffAttributes';
import { healByShare } from '../buffs/buffs';
import type { CombatConfig } from '../config/combatConfig';
import type { ArcaneWeakening, BattleBuild } from '../loadout/build';
import { ArcaneCasting } from './arcaneCasting';
import {
  type ArcaneDropContext,
  type ArcaneSlotView,
  BattleArcaneDropComponent,
  BattleArcanesComponent,
} from './arcaneComponents';
import { ARCANE_DROP_TIMING, ArcaneDrops, placementOf, takePool } from './arcaneDrops';
import { ArcaneEffects } from './arcaneEffects';
import { arcaneConfig, compileBattleArcane } from './arcanePlans';

/** Clear of the ids that skills give to their effects. */
const FIRST_EFFECT_ID = 1000000;
/**
 * The most draws a pool may hold, since a single number from the random source has to choose among
 * all of them.
 */
const LARGEST_POOL = 2 ** 32 - 1;

interface Acquisition {
  /** False for what the build grants: no level is gained by it. */
  readonly pickup?: boolean;
  /** Collected from the ground, which also strengthens and heals. */
  readonly groundPickup?: boolean;
  /**
   * Left out for a sound find, which then replaces a weakened plan.
   */
  readonly weakening?: ArcaneWeakening;
}

/** Arcanes are found during a battle, grow with every find and cast themselves. */
export class BattleArcaneSystem {
  /**
   * Raised before use, so the first id handed out is 1000001. Effects and the cast ids of instant
   * strikes both come from it.
   */
  private sequence = FIRST_EFFECT_ID;
  private readonly random: SeededBattleRandom;
  private readonly arcaneEffects = new ArcaneEffects(() => ++this.sequence);
  private readonly casting: ArcaneCasting;
  private readonly drops: ArcaneDrops;

  /** The seed is that of the arcane stream. */
  constructor(
    private readonly config: CombatConfig,
    private readonly ticksPerSecond: number,
    seed: number,
  ) {
    // The random source must exist before casting and drops are built, because both receive this
    // same object.
    this.random = new SeededBattleRandom(seed);
    this.casting = new ArcaneCasting(config, this.random, this.arcaneEffects);
    // A drop that reaches its owner comes back to acquire through this callback, with the
    // weakening it has carried along.
    this.drops = new ArcaneDrops(
      ticksPerSecond,
      this.random,
      (owner, { skillId, weakening }, { frame, events }) =>
        this.acquire(owner, skillId, frame.tick, events, { groundPickup: true, weakening }),
    );
  }

  private ticks(ms: number): number {
    return wholeTicks(ms, this.ticksPerSecond);
  }

  configureActor(entity: Entity, loadout: readonly number[], build?: BattleBuild): void {
    if (new Set(loadout).size !== loadout.length) throw new Error('奥术携带列表不能重复');
    const weights = new Map<number, number>();
    for (const id of loadout) {
      if (this.config.skills[id]?.nodeType !== BattleNodeType.Arcane)
        throw new Error(`携带的 ${id} 不是奥术`);
      weights.set(id, 1);
    }
    // Draws from the build add to the one that a carried arcane has, and may bring in arcanes that
    // are not carried.
    for (const { skillId, count } of build?.arcanePool ?? [])
      weights.set(skillId, (weights.get(skillId) ?? 0) + count);
    // A sum that is not a whole number is refused along with one that is too large, as the draw
    // needs an exact integer range.
    const total = [...weights.values()].reduce((sum, count) => sum + count, 0);
    if (!Number.isSafeInteger(total) || total > LARGEST_POOL) throw new Error('奥术掉落总次数超出随机源范围');

    // Sorted by id, so that the same seed gives the same draws in whatever order the arcanes are
    // carried.
    const pool = [...weights].sort(([a], [b]) => a - b).map(([skillId, count]) => ({ skillId, count }));
    const arcanes = entity.add(new BattleArcanesComponent(pool, build));
    const compile = (skillId: number, level: number) =>
      compileBattleArcane(this.config, skillId, level, build);
    // These casts have plans of their own at the level the build names, so they work without the
    // arcane being learned and do not grow with finds.
    arcanes.attackCasts = (build?.arcaneAttackCasts ?? []).map(({ skillId, level, chance }) => ({
      chance,
      skill: compile(skillId, level),
    }));
    // The highest bucket starts at 0, before any loss of health has been answered.
    arcanes.healthCasts = (build?.arcaneHealthCasts ?? []).map(({ skillId, level, threshold }) => ({
      threshold,
      highestBucket: 0,
      skill: compile(skillId, level),
    }));
  }

  /** What the build brings along: arcanes known from the start and weakened ones that drop early on. */
  grantStarting(entity: Entity, tick: number, events: BattleEventBus, context?: ArcaneDropContext): void {
    const arcanes = entity.need(BattleArcanesComponent);
    // A second call does nothing, so neither the levels nor the drops are given twice.
    if (arcanes.startingDropsScheduled) return;
    arcanes.startingDropsScheduled = true;
    // Object keys are strings, so the ids have to be turned back into numbers.
    for (const id of Object.keys(arcanes.build?.arcaneStart ?? {}))
      this.acquire(entity, Number(id), tick, events, { pickup: false });
    const starting = arcanes.build?.arcaneStartingDrops ?? [];
    if (starting.length === 0) return;
    if (!context) throw new Error('开局装备奥术需要地面掉落上下文');
    for (const [index, { skillId, weakening }] of starting.entries()) {
      // The drops come one after another, at 500 ms, 1000 ms and so on, or ticks 15 and 30 when
      // counted from 0. They use up no draws of the pool and bring no extra drops.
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
    // Finds are counted apart from the starting level and stop at the arcane's highest, but even
    // then the plan below is compiled anew.
    if (pickup) pickupLevels.set(id, Math.min(maxLevel, (pickupLevels.get(id) ?? 0) + 1));
    const base = (build?.arcaneStart[id] ?? 0) + (pickupLevels.get(id) ?? 0);
    // A bonus from the build raises a known arcane but cannot teach one: without a starting level
    // or a find, nothing is learned.
    if (base === 0) return;
    // A starting level of 1, two finds and a bonus of 1 ask for level 4; the compile step cuts
    // that to the highest level if need be.
    const plan = compileBattleArcane(this.config, id, base + (build?.arcaneBonus[id] ?? 0), build, weakening);
    learned.set(id, plan);
    // A new arcane is ready in the tick it is learned. Later finds leave a running cooldown as it
    // is.
    if (previousLevel === 0) arcanes.cooldownUntil.set(id, tick);
    // A charge that is already armed takes over the new plan, so its hit has the new level and
    // weakening.
    if (arcanes.armed.has(id)) arcanes.armed.set(id, plan);
    if (groundPickup) {
      // The count goes up before the attributes are rebuilt, and the healing comes last, so it
      // meets the entity in its strengthened state.
      arcanes.pickupCount++;
      rebuildBuffAttributes(entity);
      healByShare(entity, build?.arcanePickupHealingBasisPoints ?? 0, events);
    }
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
    // The refusals stand before the draw, so a call that gives nothing takes nothing from the pool
    // and leaves the random stream alone.
    if (arcanes.pendingDrops.length >= BATTLE_LIMITS.MaxContributions) return;
    if (wave !== undefined && arcanes.grantedWaves.has(wave)) return;
    const skillId = takePool(arcanes, this.random);
    if (skillId === undefined) return;
    // Noted after the draw has succeeded, so a wave that met an empty pool is not marked as
    // granted. Calls without a wave number are not checked for repeats.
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
    // The drop is due in this very tick and falls at once if there is room; otherwise it waits in
    // the list for a later update.
    this.drops.spawnPending(entity, tick, events, context.scene);
  }

  update(context: BattleTickContext): void {
    // Drops go first, so an arcane collected in this tick can already be cast in the same tick.
    this.drops.update(context);
    this.casting.update(context);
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
    // The values are copied into an array before sorting, which leaves the map in the order of
    // learning.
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
    // Both kinds share one list without a clash of ids: effects count up from above a million,
    // drops have negative ids.
    return [...this.arcaneEffects.views(scene), ...this.drops.views(scene)];
  }

  /** Learned arcanes stay, so that the last snapshot still shows them. */
  finish(scene: EntityScene): void {
    // Drops still in flight are destroyed without being collected, so they teach nothing after the
    // end.
    for (const drop of scene.queryAll(BattleArcaneDropComponent)) scene.destroyEntity(drop);
    for (const owner of scene.queryAll(BattleArcanesComponent)) {
      const arcanes = owner.need(BattleArcanesComponent);
      arcanes.armed.clear();
      // With the pool empty, a wave granted after the end finds nothing to draw.
      arcanes.remainingPool.clear();
      arcanes.pendingDrops = [];
      arcanes.attackCasts = [];
      arcanes.healthCasts = [];
      arcanes.effects = [];
      arcanes.healthCheckPhase = 0;
      // A value below the first tick, which is 0, so it matches no tick of a battle.
      arcanes.directCastTick = -1;
      arcanes.directCastCount = 0;
    }
  }
}
