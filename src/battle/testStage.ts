/*
 * Builds battle definitions from layered defaults and steps a battle world by hand. Attributes go
 * into actors, actors into a definition, and the definition into the world that a run owns. One
 * tick counter serves the event bus, the commands and the fixed updates, so all three agree on the
 * time. A command bears the tick that was last run, and the next step moves the counter on.
 */
import { CombatAttributeId, type CombatAttributeRecord, createCombatAttributes } from './sim/attributes';
import type { BattleDefinition, SideScrollStageConfig, StageActorConfig } from './sim/definition';
import { BattleEventBus } from './sim/eventBus';
import type { BattleCommand } from './sim/ports';
import type { BattleEntitySnapshot, BattleSnapshot } from './sim/snapshot';
import { SideScrollBattleWorld } from './sim/world';

// Small stages for tests: a hero and whatever enemies a test wants.

type AttributeName = keyof typeof CombatAttributeId;

const BASE: Partial<Record<AttributeName, number>> = {
  MinimumAttack: 100,
  MaximumAttack: 100,
  Health: 1000,
  AttackSpeed: 10000,
  MovementSpeed: 300,
  AttackRange: 60,
};

/**
 * Given values replace those of BASE by name before the names become ids: with { Health: 50 } the
 * other five stay as they are.
 */
export const testAttributes = (values: Partial<Record<AttributeName, number>> = {}): CombatAttributeRecord =>
  createCombatAttributes(
    Object.entries({ ...BASE, ...values }).map(([name, value]) => ({
      id: CombatAttributeId[name as AttributeName],
      value,
    })),
  );

export const testActor = (more: Partial<StageActorConfig> = {}): StageActorConfig => ({
  displayName: 'Ghoul',
  prefabKey: 'ghoul',
  level: 10,
  spawnX: 1200,
  attributes: testAttributes(),
  ...more,
});

/**
 * A payload in "more" is overwritten, so the stage can only be changed through the first argument.
 * Both merges are shallow: given waves replace the default one whole.
 */
export const testDefinition = (
  stage: Partial<SideScrollStageConfig> = {},
  more: Partial<BattleDefinition> = {},
): BattleDefinition => ({
  stageId: 7,
  worldWidth: 6480,
  worldHeight: 1280,
  ...more,
  payload: {
    kind: 'side-scroll-v1',
    stageTitle: 'Crypt',
    laneY: 560,
    interWaveDelayTicks: 0,
    player: testActor({ displayName: 'Hero', prefabKey: 'hero', spawnX: 1000 }),
    waves: [{ enemies: [testActor()] }],
    ...stage,
  },
});

type Payload = BattleCommand['payload'];

export interface HeardEvent {
  readonly tick: number;
  readonly type: string;
  readonly payload: Record<string, unknown>;
}

/** Keeps the events of these types in a log. */
export function keepEvents(events: BattleEventBus, types: readonly string[], log: HeardEvent[]): void {
  for (const type of types)
    events.subscribe<HeardEvent['payload']>(type, ({ tick, payload }) => log.push({ tick, type, payload }));
}

/** A battle world without a session, to be looked at tick by tick. */
export class StageRun {
  readonly log: HeardEvent[] = [];
  readonly world = new SideScrollBattleWorld();
  private tick = 0;
  private sequence = 0;

  constructor(definition: BattleDefinition, { seed = 1, record = [] as string[] } = {}) {
    const events = new BattleEventBus(() => this.tick);
    // Subscribes before the world is initialized, so that events sent during that step can reach
    // the log too.
    keepEvents(events, record, this.log);
    this.world.initialize({ battleId: '1', stageId: 7, seed, localPlayerId: 1 }, definition, events);
  }

  get snapshot(): BattleSnapshot {
    return this.world.snapshot();
  }

  /** The actor of this name with the lowest id. */
  actor(name: string): BattleEntitySnapshot | undefined {
    return this.snapshot.entities.find(({ displayName }) => displayName === name);
  }

  /**
   * The default looks up 'Hero' at each call and throws when no entity has that name; such stages
   * must pass an actorId.
   */
  command(payload: Payload, actorId = this.actor('Hero')!.id): void {
    this.world.applyCommand({
      sequence: ++this.sequence,
      tick: this.tick,
      actorId,
      source: 'local',
      payload,
    });
  }

  run(ticks = 1): this {
    // The counter goes up before elapsedSeconds reads it, so the first step is tick 1 at 1/30 of a
    // second.
    for (let count = 0; count < ticks; count++)
      this.world.fixedUpdate({ tick: ++this.tick, deltaSeconds: 1 / 30, elapsedSeconds: this.tick / 30 });
    return this;
  }

  /** Runs until this holds and tells the tick; gives up after five minutes of battle. */
  runUntil(holds: (run: this) => boolean): number {
    while (!holds(this)) {
      // Counts from the start of the battle and not from this call: 9000 ticks at 30 a second are
      // 300 seconds.
      if (this.tick > 9000) throw new Error('It never came to this');
      this.run();
    }
    return this.tick;
  }

  runToEnd(): NonNullable<BattleSnapshot['result']> {
    this.runUntil(() => this.snapshot.result !== undefined);
    return this.snapshot.result!;
  }
}
