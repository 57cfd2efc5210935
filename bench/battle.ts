import { combatConfigFor } from '../src/battle/testBattle';
import { testActor, testAttributes, testDefinition } from '../src/battle/testStage';
import type { BattleDefinition, StageActorConfig } from '../src/battle/sim/definition';
import { BattleEventBus } from '../src/battle/sim/eventBus';
import { SideScrollBattleWorld } from '../src/battle/sim/world';

interface Measurement {
  readonly name: string;
  readonly value: number;
  readonly limit: number;
  readonly unit: string;
  readonly note?: string;
}

const TICKS_PER_SECOND = 30;
const SKILLS = [10100, 10200, 10400, 10600, 10700].map((id) => ({ id, level: 5 }));
const ARCANES = [101, 107];
const ENTRY_KINDS = ['ground', 'descend', 'burrow', 'fly'] as const;

const hero = (more: Partial<StageActorConfig> = {}): StageActorConfig =>
  testActor({
    displayName: 'Hero',
    spawnX: 2400,
    attributes: testAttributes({ Health: 1e9, MinimumAttack: 300, MaximumAttack: 400, AttackSpeed: 20000 }),
    skills: SKILLS,
    arcaneLoadout: ARCANES,
    ...more,
  });

const enemies = (count: number, health: number): StageActorConfig[] =>
  Array.from({ length: count }, (_, index) =>
    testActor({
      attributes: testAttributes({ Health: health, MinimumAttack: 10, MaximumAttack: 20 }),
      entry: { kind: ENTRY_KINDS[index % 4]!, side: index % 2 ? -1 : 1, ranged: false },
    }),
  );

const stage = (waves: StageActorConfig[][], player = hero()): BattleDefinition =>
  testDefinition(
    { player, waves: waves.map((wave) => ({ enemies: wave })) },
    { infiniteHorizontal: true, combatConfig: combatConfigFor([...SKILLS.map(({ id }) => id), ...ARCANES]) },
  );

/** A battle that ticks and is looked at once a tick, as on the battle screen. */
class Battle {
  private readonly world = new SideScrollBattleWorld();
  private tick = 0;

  constructor(definition: BattleDefinition, seed: number) {
    const events = new BattleEventBus(() => this.tick);
    this.world.initialize({ battleId: '1', stageId: 1, seed, localPlayerId: 1 }, definition, events);
  }

  step() {
    const tick = ++this.tick;
    this.world.fixedUpdate({
      tick,
      deltaSeconds: 1 / TICKS_PER_SECOND,
      elapsedSeconds: tick / TICKS_PER_SECOND,
    });
    return this.world.snapshot();
  }
}

export function mainStageSpeed(): Measurement {
  const definition = stage(Array.from({ length: 3 }, () => enemies(20, 1500)));
  let simulated = 0;
  let spent = 0;
  for (let run = 0; run < 40; run++) {
    const battle = new Battle(definition, run + 1);
    const started = performance.now();
    let ticks = 1;
    while (!battle.step().result) ticks++;
    // The first runs only warm up.
    if (run < 10) continue;
    spent += performance.now() - started;
    simulated += ticks / TICKS_PER_SECOND;
  }
  return {
    name: 'a second of a main-stage battle',
    value: spent / simulated,
    limit: 1,
    unit: 'ms',
    note: `${Math.round((simulated * 1000) / spent)} times faster than real time; a battle lasts ${Math.round(simulated / 30)} s`,
  };
}

export function crowdedField(): Measurement[] {
  const battle = new Battle(stage([enemies(511, 1e12)]), 1);
  // Until all have come down and reached the hero.
  while (battle.step().entities.length < 512);
  for (let tick = 0; tick < 300; tick++) battle.step();
  const times: number[] = [];
  let garbage = 0;
  for (let tick = 0; tick < 3000; tick++) {
    const heapBefore = process.memoryUsage().heapUsed;
    const started = performance.now();
    const { entities } = battle.step();
    times.push(performance.now() - started);
    // A collection in between shrinks the heap and tells nothing.
    garbage += Math.max(0, process.memoryUsage().heapUsed - heapBefore);
    if (entities.length !== 512) throw new Error('An actor was lost');
  }
  times.sort((a, b) => a - b);
  return [
    { name: 'tick with 512 actors, median', value: times[1500]!, limit: 3, unit: 'ms' },
    { name: 'tick with 512 actors, longest of 3000', value: times.at(-1)!, limit: 12, unit: 'ms' },
    { name: 'garbage of such a tick', value: garbage / 3000, limit: Number.POSITIVE_INFINITY, unit: 'bytes' },
  ];
}

export async function run(): Promise<Measurement[]> {
  return [mainStageSpeed(), ...crowdedField()];
}
