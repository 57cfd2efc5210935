/*
 * Runs one battle from its first spawn to its result, a fixed tick at a time. Initializing builds
 * a BattleState and puts the hero and the first wave into its scene. Each tick then opens waves
 * that are due, runs the systems in a set order over one shared context, and asks whether the
 * battle is decided. The systems work on the entities of the scene and on the queues in the state,
 * so what one leaves behind the next one finds. Once there is a result, ticks are still counted
 * but nothing else changes, and snapshots stay available until shutdown.
 */
import { EntityScene } from '../../engine/entities';
import { BattleArcaneSystem } from '../rules/arcanes/arcanes';
import { BattleMechanismSystem } from '../rules/reactions/triggers';
import { BattleSkillSystem } from '../rules/skills/skillCasting';
import { BattleActionClockSystem } from './attack/actionClock';
import { BasicAttackSystem } from './attack/basicAttack';
import { BattleAttackProfileSystem } from './attack/projectiles';
import { TargetSelectionSystem } from './attack/targeting';
import type { BattleFrame } from './battleClock';
import { applyBattleCommand } from './battleCommands';
import { advanceBattleProgress, healVictor, recordTerminalHealth, snapshotProgress } from './battleProgress';
import type { BattleState } from './battleState';
import { BattlePositionComponent, BattleSpawnScheduleComponent, COMBAT_POSITION_SCALE } from './components';
import { createDefaultCombatFormulaPorts } from './damage/damagePolicies';
import { DamageApplicationSystem, DeathSystem } from './damage/damageQueue';
import { PendingDamageQueue } from './damage/pendingDamageQueue';
import { type BattleDefinition, stepSecondsOf } from './definition';
import type { BattleEventBus } from './eventBus';
import { HorizontalMovementSystem } from './movement';
import type { BattleCommand, BattleRequest, BattleWorldPort } from './ports';
import { BATTLE_RANDOM_STREAMS, SeededBattleRandom } from './random';
import type { BattleResult, BattleSnapshot } from './snapshot';
import { snapshotEntities } from './snapshotEntities';
import type { BattleTickContext } from './tickContext';
import { BattleProgress, BattleTeamId } from './vocabulary';
import { spawnActor } from './waves/actorAssembly';
import { BattleEntrySystem } from './waves/entryMotion';
import { prepareStage } from './waves/stagePreparation';
import { reachedNextWave, spawnDueEnemies, spawnWave } from './waves/waves';

/** How far a step may miss a whole number of steps a second. */
const RATE_TOLERANCE = 1e-6;

/**
 * Gives each random stream its own seed, so that draws in one do not shift the numbers of another.
 * XOR yields a signed 32-bit number, which the shift makes unsigned: 5 with stream 0x80000000
 * would be -2147483643 and becomes 2147483653.
 */
const streamSeed = (battleSeed: number, stream: number) => (battleSeed ^ stream) >>> 0;

/** A stage where waves of enemies come at the hero from the sides. */
export class SideScrollBattleWorld implements BattleWorldPort {
  /**
   * These systems exist before any battle does. Whatever needs the combat config, the seed or the
   * tick rate is built in initialize and kept in the battle state instead.
   */
  private readonly targeting = new TargetSelectionSystem();
  private readonly movement = new HorizontalMovementSystem();
  private readonly basicAttacks = new BasicAttackSystem();
  private readonly projectiles = new BattleAttackProfileSystem();
  private readonly damage = new DamageApplicationSystem();
  private readonly deaths = new DeathSystem();
  private readonly entries = new BattleEntrySystem();
  private readonly actionClock = new BattleActionClockSystem();
  /**
   * Null before initialize and after shutdown. Ticks and snapshots then throw, while commands and
   * shutdown do nothing.
   */
  private battle: BattleState | null = null;

  initialize(request: BattleRequest, definition: BattleDefinition, events: BattleEventBus): void {
    if (this.battle) throw new Error('SideScrollBattleWorld is already initialized');
    // Comes before the battle is stored, so a stage refused here leaves the world uninitialized.
    const stage = prepareStage(definition);
    const { combatConfig } = definition;
    const ticksPerSecond = Math.round(1 / stepSecondsOf(definition));
    // Without a combat config the state gets neither skills nor arcanes, which is why they are
    // called with ?. everywhere below. The wave index starts at -1 because no wave is open yet,
    // and the tick rate at 0 until the first step sets it.
    const battle: BattleState = {
      request,
      definition,
      stage,
      scene: new EntityScene(`tavik-battle-${request.battleId}`),
      events,
      formulaPorts: createDefaultCombatFormulaPorts(new SeededBattleRandom(request.seed)),
      flightRandom: new SeededBattleRandom(streamSeed(request.seed, BATTLE_RANDOM_STREAMS.EntryFlight)),
      pendingDamage: new PendingDamageQueue(),
      mechanisms: new BattleMechanismSystem(combatConfig, stage.monsters),
      ...(combatConfig && {
        skills: new BattleSkillSystem(combatConfig, ticksPerSecond),
        arcanes: new BattleArcaneSystem(
          combatConfig,
          ticksPerSecond,
          streamSeed(request.seed, BATTLE_RANDOM_STREAMS.Arcane),
        ),
      }),
      schedule: new BattleSpawnScheduleComponent(),
      playerId: null,
      tick: 0,
      waveIndex: -1,
      progress: BattleProgress.Active,
      nextWaveTick: 0,
      ticksPerSecond: 0,
    };
    this.battle = battle;
    const player = spawnActor(battle, stage.player, BattleTeamId.Player, 0);
    battle.playerId = player.id;
    // The schedule hangs on the hero's entity while the state keeps the same object, so both ways
    // lead to one schedule.
    player.add(battle.schedule);
    // Spawned here and not in the first tick, so that a snapshot at tick 0 already shows enemies.
    spawnWave(battle, 0);
  }

  /**
   * Commands outside a running battle are dropped without an event, both when there is no battle
   * and once it has a result.
   */
  applyCommand(command: BattleCommand): void {
    if (this.battle && !this.battle.result) applyBattleCommand(this.battle, command);
  }

  /** One tick. The order of the systems is part of the outcome. */
  fixedUpdate(frame: BattleFrame): void {
    const battle = this.running();
    // Set before the check for a result, so that a finished battle goes on counting ticks.
    battle.tick = frame.tick;
    if (battle.result) return;
    ensureFixedRate(battle, frame.deltaSeconds);
    // The delay and the distance must both be met. This looks at the position the hero reached in
    // the tick before, as nobody has moved yet.
    if (
      battle.progress === BattleProgress.Waiting &&
      frame.tick >= battle.nextWaveTick &&
      reachedNextWave(battle)
    )
      spawnWave(battle, battle.waveIndex + 1);
    spawnDueEnemies(battle);
    // Must stand between spawning and movement. Previous and current position then span just this
    // tick's motion, and a newcomer starts with both equal instead of appearing to slide in from
    // elsewhere.
    for (const entity of battle.scene.queryAll(BattlePositionComponent)) {
      const position = entity.need(BattlePositionComponent);
      position.previousXMilli = position.xMilli;
      position.previousYMilli = position.yMilli;
    }

    // Built after the rate check, because the context copies ticksPerSecond, which is still 0
    // before the first step has been accepted.
    const context = tickContextOf(battle, frame);
    const { mechanisms, skills, arcanes } = battle;
    mechanisms.beginTick(context);
    this.entries.update(context);
    skills?.beforeTick(context);
    this.actionClock.update(context);
    this.targeting.update(context);
    skills?.update(context);
    arcanes?.update(context);
    this.movement.update(context);
    this.entries.finish(context);
    this.basicAttacks.update(context);
    this.projectiles.update(context);
    // Follows the skills, arcanes, attacks and projectiles, so that hits they queue in this tick
    // can be settled before the dead are dealt with.
    this.damage.update(context);
    skills?.afterTick(context);
    // Before the deaths, after which a fallen hero has no health to record.
    recordTerminalHealth(battle);
    this.deaths.update(context);
    // Must come before progress is judged. Otherwise a wave could pass for cleared while the
    // summons of its last enemy were still held back.
    mechanisms.flushSpawns(context);
    const outcome = advanceBattleProgress(battle);
    if (outcome) this.completeBattle(battle, outcome, context);
  }

  private running(): BattleState {
    if (!this.battle) throw new Error('SideScrollBattleWorld is not initialized');
    return this.battle;
  }

  private completeBattle(
    battle: BattleState,
    outcome: BattleResult['outcome'],
    context: BattleTickContext,
  ): void {
    // Comes first because the result below copies the terminal health. A victor left with 300 of
    // 1000 and granted 2000 basis points is reported with 500.
    if (outcome === 'victory') healVictor(battle);
    battle.skills?.finish(context);
    this.projectiles.finish(context);
    battle.arcanes?.finish(battle.scene);
    battle.progress = BattleProgress.Completed;
    battle.result = {
      outcome,
      playerHealth: battle.terminalHealth,
      tick: battle.tick,
      payload: { stageId: battle.definition.stageId, completedWave: Math.max(0, battle.waveIndex + 1) },
    };
    // The result is stored before the event goes out, so whoever hears it finds the battle
    // finished. The payload is the very object that later snapshots return.
    battle.events.emit('battle/completed', battle.result);
  }

  snapshot(): BattleSnapshot {
    const battle = this.running();
    const { scene, skills, arcanes, tick, definition, result } = battle;
    const stepSeconds = stepSecondsOf(definition);
    // Before the first tick the stored rate is 0. The configured step stands in, so a step of 1/30
    // gives 30.
    const ticksPerSecond = battle.ticksPerSecond || Math.round(1 / stepSeconds);
    const entities = snapshotEntities(
      scene,
      { tick, ticksPerSecond, stepSeconds },
      arcanes && ((entity) => arcanes.snapshot(entity, tick)),
    );
    return {
      battleId: battle.request.battleId,
      tick,
      entities,
      effects: [
        ...(skills?.effects() ?? []),
        ...(arcanes?.effects(scene) ?? []),
        ...this.projectiles.effects({ scene }),
      ],
      progress: snapshotProgress(battle, entities),
      result,
    };
  }

  /**
   * May be called without a battle or twice. Afterwards initialize accepts a new battle.
   */
  shutdown(_reason?: string): void {
    this.battle?.scene.end();
    this.battle = null;
  }
}

/** What the systems of one tick see of a battle. */
export function tickContextOf(battle: BattleState, frame: BattleFrame): BattleTickContext {
  const { definition, skills, arcanes } = battle;
  const context: BattleTickContext = {
    mechanisms: battle.mechanisms,
    scene: battle.scene,
    frame,
    ticksPerSecond: battle.ticksPerSecond,
    worldWidthMilli: definition.worldWidth * COMBAT_POSITION_SCALE,
    infiniteHorizontal: definition.infiniteHorizontal ?? false,
    events: battle.events,
    formulaPorts: battle.formulaPorts,
    pendingDamage: battle.pendingDamage,
    // Skills react to a hit before arcanes do, and both get this same context. The closure may
    // name it because it runs only after the context has been assigned.
    afterDamage(entry, resolution, attacker) {
      skills?.afterDamage(context, entry, resolution, attacker);
      arcanes?.afterDamage(context, entry, resolution, attacker);
    },
    spawnActor: (config, team) => spawnActor(battle, config, team, 0, false),
  };
  return context;
}

/**
 * Accepts a step only if a whole number of them fills a second. 1/30 gives 30 and passes, while
 * 0.3 gives 3.33 and misses 3 by far more than the tolerance, which is there for rounding errors
 * of the division.
 */
function ensureFixedRate(battle: BattleState, deltaSeconds: number): void {
  if (!Number.isFinite(deltaSeconds) || deltaSeconds <= 0)
    throw new Error('Battle deltaSeconds must be positive');
  const rate = 1 / deltaSeconds;
  const whole = Math.round(rate);
  // The lower bound matters for huge steps: 2,000,000 seconds give a rate of 0.0000005, which is
  // within the tolerance of 0.
  if (whole < 1 || Math.abs(rate - whole) > RATE_TOLERANCE)
    throw new Error('SideScrollBattleWorld requires a fixed step that divides one second evenly');
  // Zero means not yet set, so the first accepted step decides. A later change is refused because
  // durations counted in ticks would suddenly last longer or shorter.
  if (battle.ticksPerSecond === 0) battle.ticksPerSecond = whole;
  if (battle.ticksPerSecond !== whole) throw new Error('Battle fixed-step rate changed during the session');
}
