/*
 * Lets a test place a few fighters on an empty lane and run the combat systems tick by tick.
 * Skirmish fills in a cut-down BattleState by hand and drives the same systems as the full world,
 * but never asks whether the battle is won. A test normally names the events to record, places its
 * fighters, gives orders or buffs, calls run, and then reads the log or the small helpers at the
 * end. Fighters get plain, predictable values unless the test says otherwise.
 */
import buffTable from '../data/base_buff.json';
import skillTable from '../data/base_skill.json';
import { type Entity, EntityScene } from '../engine/entities';
import { BattleArcaneSystem } from './rules/arcanes/arcanes';
import type { BattleBuffInstance } from './rules/buffs/buffComponents';
import { addBattleBuff } from './rules/buffs/buffs';
import type { CombatConfig } from './rules/config/combatConfig';
import { BattleCombatConfigSelection } from './rules/config/combatConfigSelection';
import type { BuildContribution } from './rules/loadout/build';
import { BattleMechanismSystem } from './rules/reactions/triggers';
import { BattleSkillSystem } from './rules/skills/skillCasting';
import { BattleActionClockSystem } from './sim/attack/actionClock';
import { BasicAttackSystem } from './sim/attack/basicAttack';
import { TargetSelectionSystem } from './sim/attack/targeting';
import { CombatAttributeId, createCombatAttributes } from './sim/attributes';
import type { BattleState } from './sim/battleState';
import {
  BattleHealthComponent,
  BattlePositionComponent,
  BattleSpawnScheduleComponent,
} from './sim/components';
import { createDefaultCombatFormulaPorts } from './sim/damage/damagePolicies';
import { DamageApplicationSystem, DeathSystem } from './sim/damage/damageQueue';
import type { DamageRequest } from './sim/damage/damageTypes';
import { PendingDamageQueue } from './sim/damage/pendingDamageQueue';
import type { StageActorConfig } from './sim/definition';
import { BattleEventBus } from './sim/eventBus';
import { HorizontalMovementSystem } from './sim/movement';
import { SeededBattleRandom } from './sim/random';
import type { BattleTickContext } from './sim/tickContext';
import { BattleProgress, BattleTeamId } from './sim/vocabulary';
import { spawnActor } from './sim/waves/actorAssembly';
import { tickContextOf } from './sim/world';
import { type HeardEvent, keepEvents } from './testStage';

/**
 * The ids serve as computed keys for the default values in fighter.
 */
const { MinimumAttack, MaximumAttack, Health, AttackSpeed, MovementSpeed } = CombatAttributeId;

/**
 * Used for the skills, the arcanes, the state and the step length alike. They have to agree, or
 * durations would come out wrong.
 */
const TICKS_PER_SECOND = 30;
/**
 * Height of the ground on which the fighters stand; heightOf measures from here.
 */
export const LANE_Y = 100;

/** All skills and buffs of the game. */
export const COMBAT: CombatConfig = new BattleCombatConfigSelection({
  skillRows: Object.values(skillTable),
  buffRows: Object.values(buffTable),
}).require({
  skillIds: Object.keys(skillTable).map(Number),
  buffIds: Object.keys(buffTable).map(Number),
});

/** Whoever is not told otherwise hits for 100, has 1000 health and stands still. */
export interface FighterOptions extends Partial<Omit<StageActorConfig, 'attributes'>> {
  /**
   * A plain map from id to value, unlike the attributes of an actor config. It is laid over the
   * defaults, so naming the health alone keeps the attack of 100.
   */
  readonly attributes?: Partial<Record<CombatAttributeId, number>>;
  /**
   * Wrapped by fighter in a single build source; without effects there is no source at all.
   */
  readonly effects?: readonly BuildContribution[];
}

/** A small fight for tests: the systems of a tick in their order, without waves and without an end. */
export class Skirmish {
  /**
   * Stays empty until record names the event types to keep.
   */
  readonly log: HeardEvent[] = [];
  readonly scene = new EntityScene('skirmish');
  /**
   * The clock is a function because the state does not exist yet when this field is set. The tick
   * is looked up when it is needed.
   */
  readonly events = new BattleEventBus(() => this.state.tick);
  readonly skills = new BattleSkillSystem(COMBAT, TICKS_PER_SECOND);
  /**
   * Needs the seed, so it is created in the constructor and not here like the skills.
   */
  readonly arcanes: BattleArcaneSystem;
  private readonly state: BattleState;
  private readonly clock = new BattleActionClockSystem();
  private readonly targeting = new TargetSelectionSystem();
  private readonly movement = new HorizontalMovementSystem();
  private readonly attacks = new BasicAttackSystem();
  private readonly damage = new DamageApplicationSystem();
  private readonly deaths = new DeathSystem();

  constructor({ seed = 1, worldWidth = 4000 } = {}) {
    const { scene, events, skills } = this;
    this.arcanes = new BattleArcaneSystem(COMBAT, TICKS_PER_SECOND, seed);
    const stage = { laneY: LANE_Y, player: { spawnX: 0 } };
    // The cast hides that this state is incomplete: it has no request, no random source for entry
    // flights, no wave index and no tick for the next wave. Code that needs one of them finds
    // undefined. The tick rate is set from the start, since the check that would fill it in
    // belongs to the full world.
    this.state = {
      scene,
      events,
      skills,
      arcanes: this.arcanes,
      mechanisms: new BattleMechanismSystem(COMBAT),
      formulaPorts: createDefaultCombatFormulaPorts(new SeededBattleRandom(seed)),
      pendingDamage: new PendingDamageQueue(),
      stage,
      definition: { stageId: 1, worldWidth, worldHeight: 1280, combatConfig: COMBAT, payload: stage },
      schedule: new BattleSpawnScheduleComponent(),
      progress: BattleProgress.Active,
      playerId: null,
      tick: 0,
      ticksPerSecond: TICKS_PER_SECOND,
    } as unknown as BattleState;
  }

  /** What a system sees in this tick. */
  get context(): BattleTickContext {
    // Builds a new context on each access, with the tick of that moment. Fetch it again after run,
    // as a stored one keeps its old frame.
    return tickContextOf(this.state, {
      tick: this.tick,
      deltaSeconds: 1 / TICKS_PER_SECOND,
      elapsedSeconds: 0,
    });
  }

  get tick(): number {
    return this.state.tick;
  }

  record(...types: string[]): this {
    // Hears only what happens from now on, so call it before placing fighters whose spawning
    // matters. Further calls add to the same log.
    keepEvents(this.events, types, this.log);
    return this;
  }

  hero(x: number, options: FighterOptions = {}): Entity {
    const hero = spawnActor(this.state, fighter('hero', x, options), BattleTeamId.Player, 0);
    // Makes this fighter the local player. A second call to hero passes that role to the newcomer.
    this.state.playerId = hero.id;
    return hero;
  }

  enemy(x: number, options: FighterOptions = {}): Entity {
    return spawnActor(this.state, fighter('enemy', x, options), BattleTeamId.Enemy, 1);
  }

  /** Asks for a skill as the player does. */
  order(actor: Entity, skillId: number, targetId?: number): void {
    // Goes straight to the skill system, without the checks a battle makes on commands. The order
    // waits for the next run, which counts the tick up before the skills get their turn.
    this.skills.enqueue({
      sequence: 1,
      tick: this.tick,
      actorId: actor.id,
      source: 'local',
      payload: { type: 'cast-skill', skillId, targetId },
    });
  }

  /**
   * The buff must be in COMBAT. Fields in given win over the defaults below, for example to set a
   * strength other than 0 or to name another source.
   */
  buff(entity: Entity, buffId: number, given: Partial<BattleBuffInstance> = {}): void {
    addBattleBuff(
      entity,
      {
        config: COMBAT.buffs[buffId]!,
        runtimeName: `test:${buffId}`,
        sourceId: 0,
        nodeId: 0,
        appliedTick: this.tick,
        strength: 0,
        blockedActions: [],
        ...given,
      },
      this.events,
      this.context.formulaPorts.random,
    );
  }

  /**
   * Follows the order of SideScrollBattleWorld.fixedUpdate, so a change of order there belongs
   * here too. Left out are waves, previous positions, entries and projectiles, so a fighter that
   * depends on one of these makes no progress with it here.
   */
  run(ticks = 1): void {
    for (let count = 0; count < ticks; count++) {
      // Counts first, so fighters placed before the first run spawn at tick 0 and the systems
      // begin with tick 1.
      this.state.tick++;
      // Taken once for each tick, after counting, so that the systems share one context with the
      // right tick.
      const { context } = this;
      context.mechanisms.beginTick(context);
      this.skills.beforeTick(context);
      this.clock.update(context);
      this.targeting.update(context);
      this.skills.update(context);
      this.arcanes.update(context);
      this.movement.update(context);
      this.attacks.update(context);
      this.damage.update(context);
      this.skills.afterTick(context);
      this.deaths.update(context);
      context.mechanisms.flushSpawns(context);
    }
  }
}

/**
 * Turns the short options of a test into a full actor config. The remaining options are spread
 * last and so override the name, the level and even the build sources.
 */
function fighter(name: string, spawnX: number, options: FighterOptions): StageActorConfig {
  const { attributes, effects, ...config } = options;
  // With an attack speed and a movement speed of 0 a fighter neither strikes nor walks by itself;
  // a test that wants either has to set the value.
  const base = {
    [MinimumAttack]: 100,
    [MaximumAttack]: 100,
    [Health]: 1000,
    [AttackSpeed]: 0,
    [MovementSpeed]: 0,
    ...attributes,
  };
  // Object.entries returns the ids as text, so they are turned back into numbers for the
  // attributes.
  return {
    displayName: name,
    prefabKey: name,
    level: 1,
    spawnX,
    zeroRangeIsMelee: true,
    attributes: createCombatAttributes(
      Object.entries(base).map(([id, value]) => ({ id: Number(id), value })),
    ),
    buildSources: effects && [
      { source: { kind: 'hero', instanceId: 'test', definitionId: 1, level: 1 }, effects },
    ],
    ...config,
  };
}

/** A basic attack that draws no numbers. */
export const SWING = {
  sourceTag: 'normal-attack',
  damageType: 'physical',
  skillMultiplierBasisPoints: 10000,
  fixedBaseAttack: 100,
} as const satisfies DamageRequest;

/**
 * Meant for the living: once the deaths of a tick are handled, a fallen fighter has no health left
 * to read.
 */
export const healthOf = (entity: Entity): number => entity.need(BattleHealthComponent).currentHealth;
/**
 * Positions are stored in thousandths, so 1500000 reads as 1500, the unit in which fighters are
 * placed.
 */
export const xOf = (entity: Entity): number => entity.need(BattlePositionComponent).xMilli / 1000;
/**
 * Zero on the ground: a stored 150000 is 150, less the lane's 100, so 50 above it.
 */
export const heightOf = (entity: Entity): number =>
  entity.need(BattlePositionComponent).yMilli / 1000 - LANE_Y;
