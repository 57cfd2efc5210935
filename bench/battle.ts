/*
 * Times the battle simulation under two loads and returns figures, each paired with a limit. One
 * load plays complete three-wave battles over a range of seeds; the other steps a single field of
 * 512 actors and also watches heap growth. Both build their definitions from the same hero and the
 * same enemy factory, and both repeat their measurement and keep the lowest figures.
 */
import type { BattleDefinition, StageActorConfig } from '../src/battle/sim/definition';
import { combatConfigFor } from '../src/battle/testBattle';
import { StageRun, testActor, testAttributes, testDefinition } from '../src/battle/testStage';
import { median, type Result } from './shared/figures';

const TICKS_PER_SECOND = 30;
const SKILLS = [10100, 10200, 10400, 10600, 10700].map((id) => ({ id, level: 5 }));
const ARCANES = [101, 107];
const ENTRY_KINDS = ['ground', 'descend', 'burrow', 'fly'] as const;
/**
 * Counts the hero too, so the crowd is built with 511 enemies.
 */
const ACTORS = 512;

const hero = testActor({
  displayName: 'Hero',
  spawnX: 2400,
  attributes: testAttributes({ Health: 1e9, MinimumAttack: 300, MaximumAttack: 400, AttackSpeed: 20000 }),
  skills: SKILLS,
  arcaneLoadout: ARCANES,
});

/**
 * Kind and side both follow the index: 0 is ground on side 1, 1 is descend on side -1, 2 is burrow
 * on side 1, 3 is fly on side -1, then it repeats. A wave of 20 gets five of each kind.
 */
const enemies = (count: number, health: number): StageActorConfig[] =>
  Array.from({ length: count }, (_, index) =>
    testActor({
      attributes: testAttributes({ Health: health, MinimumAttack: 10, MaximumAttack: 20 }),
      entry: { kind: ENTRY_KINDS[index % 4]!, side: index % 2 ? -1 : 1, ranged: false },
    }),
  );

const stage = (waves: StageActorConfig[][]): BattleDefinition =>
  testDefinition(
    { player: hero, waves: waves.map((wave) => ({ enemies: wave })) },
    { infiniteHorizontal: true, combatConfig: combatConfigFor([...SKILLS.map(({ id }) => id), ...ARCANES]) },
  );

/**
 * Everything is measured several times over, and the calmest run counts: each run has its garbage
 * collections, but what other programs take from a busy machine differs from run to run.
 */
const RUNS = 3;
const repeat = <T>(measure: () => T): T[] => Array.from({ length: RUNS }, measure);

/** A whole battle with everything that the battle screen asks for: a snapshot after every tick. */
function fightToTheEnd(definition: BattleDefinition, seed: number): { seconds: number; cost: number } {
  const started = performance.now();
  const battle = new StageRun(definition, { seed });
  let ticks = 0;
  do {
    battle.run();
    ticks++;
  } while (!battle.snapshot.result);
  const seconds = ticks / TICKS_PER_SECOND;
  return { seconds, cost: (performance.now() - started) / seconds };
}

function mainStage(): Result {
  const definition = stage(Array.from({ length: 3 }, () => enemies(20, 1500)));
  // These battles go untimed into the result, giving the engine a chance to compile the hot paths
  // before seeds 51 to 90 count.
  for (let seed = 1; seed <= 50; seed++) fightToTheEnd(definition, seed);
  const costs: number[] = [];
  const lengths: number[] = [];
  for (let seed = 51; seed <= 90; seed++) {
    const runs = repeat(() => fightToTheEnd(definition, seed));
    costs.push(Math.min(...runs.map(({ cost }) => cost)));
    // The first run's length stands for all, which relies on equal seeds playing out alike.
    lengths.push(runs[0]!.seconds);
  }
  const cost = median(costs);
  return {
    name: 'a second of a main-stage battle',
    value: cost,
    limit: 1,
    unit: 'ms',
    note: `${Math.round(1000 / cost)} times faster than real time; battles last ${Math.round(median(lengths))} s`,
  };
}

interface CrowdedRun {
  readonly median: number;
  readonly longest: number;
  readonly garbage: number;
}

function fightInACrowd(): CrowdedRun {
  const battle = new StageRun(stage([enemies(ACTORS - 1, 1e12)]));
  // Until all have come and reached the hero.
  while (battle.snapshot.entities.length < ACTORS) battle.run();
  battle.run(300);

  const times: number[] = [];
  const garbage: number[] = [];
  for (let tick = 0; tick < 3000; tick++) {
    // Read outside the timed span. A collection during the tick can make the difference negative,
    // which the median tolerates.
    const heap = process.memoryUsage().heapUsed;
    const started = performance.now();
    battle.run();
    times.push(performance.now() - started);
    garbage.push(process.memoryUsage().heapUsed - heap);
  }
  // A death would have lightened the later ticks and spoiled the figures.
  if (battle.snapshot.entities.length !== ACTORS) throw new Error('An actor was lost');
  return { median: median(times), longest: Math.max(...times), garbage: median(garbage) };
}

function crowdedField(): Result[] {
  const runs = repeat(fightInACrowd);
  // Each figure takes its own minimum, so the three may come from different runs.
  const least = (figure: keyof CrowdedRun) => Math.min(...runs.map((run) => run[figure]));
  return [
    { name: `tick with ${ACTORS} actors, median`, value: least('median'), limit: 3, unit: 'ms' },
    { name: `tick with ${ACTORS} actors, longest of 3000`, value: least('longest'), limit: 12, unit: 'ms' },
    { name: 'garbage of such a tick, median', value: least('garbage') / 1024, limit: 256, unit: 'KiB' },
  ];
}

export async function run(): Promise<Result[]> {
  return [mainStage(), ...crowdedField()];
}
