/*
 * Checks when and where the enemies of a wave appear, by running whole stages and reading their
 * spawn events. Most cases go through one helper that turns the log into ticks, names and places
 * for a hero who stands at x 1000. Elite ranks are used where the random stagger of normal enemies
 * would blur the expected ticks.
 */
import { describe, expect, test } from 'vitest';
import { StageRun, testActor, testAttributes, testDefinition } from '../../testStage';
import type { BattleDefinition, StageActorConfig, StageWave } from '../definition';

interface Spawn {
  readonly tick: number;
  readonly name: string;
  readonly x: number;
}

/** When and where the enemies of one wave appear, while the hero kills whoever comes. */
function spawns(
  wave: StageWave,
  { ticks = 600, seed = 1, more = {} as Partial<BattleDefinition> } = {},
): Spawn[] {
  const player = testActor({
    displayName: 'Hero',
    spawnX: 1000,
    attributes: testAttributes({
      MinimumAttack: 9999,
      MaximumAttack: 9999,
      AttackSpeed: 0,
      MovementSpeed: 0,
    }),
  });
  const run = new StageRun(testDefinition({ player, waves: [wave] }, more), {
    seed,
    record: ['entity/spawned'],
  });
  run.run(ticks);
  // The first spawn in the log is the hero's own, so it is dropped.
  return run.log.slice(1).map(({ tick, payload }) => ({
    tick,
    name: payload.displayName as string,
    x: (payload.position as { x: number }).x,
  }));
}

/**
 * Neither walks nor attacks by default; later fields override these, including the attributes.
 */
const named = (displayName: string, more: Partial<StageActorConfig> = {}) =>
  testActor({ displayName, attributes: testAttributes({ AttackSpeed: 0, MovementSpeed: 0 }), ...more });

describe('a wave', () => {
  test('spreads its normal enemies by a few ticks, and only those', () => {
    // The elite stands between b and c to show that it neither waits nor breaks the chain: c is
    // still timed from b.
    const enemies = [named('a'), named('b'), named('elite', { targetRank: 'elite' }), named('c')];
    const gaps = new Set<number>();
    for (let seed = 1; seed < 30; seed++) {
      const ticks = Object.fromEntries(
        spawns({ enemies }, { seed, ticks: 10 }).map(({ name, tick }) => [name, tick]),
      );
      expect([ticks.a, ticks.elite]).toEqual([0, 0]);
      // At 30 ticks a second the stagger of 1/30 to 0.1 seconds is 1 to 3 ticks. The 29 seeds
      // together have to show each of these gaps.
      gaps.add(ticks.b! - ticks.a!).add(ticks.c! - ticks.b!);
    }
    expect([...gaps].sort()).toEqual([1, 2, 3]);
    // The same seed has to give the same times and places.
    expect(spawns({ enemies }, { seed: 8 })).toEqual(spawns({ enemies }, { seed: 8 }));
  });

  test('turns offsets into whole ticks, batch by batch', () => {
    const enemies = [
      named('late', { spawnBatchIndex: 2, spawnOffsetMs: 1000, targetRank: 'elite' }),
      named('half', { spawnOffsetMs: 500, targetRank: 'elite' }),
      named('odd', { spawnOffsetMs: 501, targetRank: 'elite' }),
    ];
    // 500 ms are exactly 15 ticks, while 501 ms are 15.03 and round up to 16. The enemy listed
    // first comes last, as batches go by their number.
    expect(spawns({ enemies }).map(({ name, tick }) => [name, tick])).toEqual([
      ['half', 15],
      ['odd', 16],
      ['late', 30],
    ]);
  });

  test('sends the next batch as soon as the field is clear, but the first one keeps its time', () => {
    const player = testActor({
      displayName: 'Hero',
      attributes: testAttributes({ MinimumAttack: 9999, MaximumAttack: 9999, AttackRange: 9999 }),
    });
    // Elites keep their exact offsets, so the distance between second and third is not random.
    const elite = { targetRank: 'elite', spawnBatchIndex: 2 } as const;
    const enemies = [
      named('first', { spawnOffsetMs: 1000 }),
      named('second', { ...elite, spawnOffsetMs: 10000 }),
      named('third', { ...elite, spawnOffsetMs: 10500 }),
    ];
    const record = ['entity/spawned', 'combat/died'];
    const run = new StageRun(testDefinition({ player, waves: [{ enemies }] }), { record });
    run.runToEnd();
    // The log begins with the hero's spawn. After it come the first enemy, its death and the
    // second enemy, in that order.
    const [, first, firstDied, second, ...rest] = run.log.map(({ tick }) => tick);
    // The field is empty from the start, yet the first batch still waits its 1000 ms.
    expect(first).toBe(30);
    // Planned for tick 300, but the cleared field brings it forward to the very tick of the death.
    expect(second).toBe(firstDied);
    const third = run.log.find(({ payload }) => payload.displayName === 'third')!.tick;
    // The whole batch moves by the same amount, so the planned 500 ms between the two remain as 15
    // ticks, even if the second dies before the third is due.
    expect(third).toBe(second! + 15);
    expect(rest.at(-1)).toBeLessThan(100);
  });

  // With the hero at 1000, a ground entry on side 1 gives 1000 + 800 = 1800. At the view's edge
  // the offset is 360 + 50 = 410, hence 590, and each further enemy on the same side adds 100. In
  // the world of 1100 the view's centre stops at 600, so the offset of 550 gives 50 and 1150.
  test.each<
    [string, StageWave['edgeEntry'], Partial<StageActorConfig>[], number[], Partial<BattleDefinition>?]
  >([
    ['own places', undefined, [{ spawnX: 1234 }], [1234]],
    [
      'entries around the hero',
      undefined,
      [
        { entry: { kind: 'ground', side: 1, ranged: false } },
        { entry: { kind: 'burrow', side: -1, ranged: false } },
        { entry: { kind: 'burrow', side: 1, ranged: true } },
        { entry: { kind: 'fly', side: -1, ranged: false } },
        { entry: { kind: 'ground', side: -1, ranged: false } },
      ],
      [1800, 700, 1600, 450, 200],
    ],
    [
      'the edges of the view, beyond the world if need be',
      { viewportWidth: 720, margin: 50, spacing: 100 },
      [{ spawnSide: 'left' }, { spawnSide: 'left' }, { spawnSide: 'right' }, { spawnSide: 'left' }],
      [590, 490, 1410, 390],
    ],
    [
      'the edges of a view that stops at the end of the world',
      { viewportWidth: 1000, margin: 50, spacing: 0 },
      [{ spawnSide: 'left' }, { spawnSide: 'right' }],
      [50, 1150],
      { worldWidth: 1100 },
    ],
  ])('places its enemies at %s', (_, edgeEntry, enemies, places, more) => {
    const wave = {
      edgeEntry,
      enemies: enemies.map((config) => named('a', { targetRank: 'elite', spawnX: 0, ...config })),
    };
    // No ticks need to run: elites without an offset are due at once and appear while the stage is
    // being set up.
    expect(spawns(wave, { ticks: 0, more }).map(({ x }) => x)).toEqual(places);
  });
});

test('a body-scale bonus enlarges body and model', () => {
  const grown = named('Giant', {
    modelSize: 10000,
    buildSources: [
      {
        source: { kind: 'monster', instanceId: '1', definitionId: 1, level: 1 },
        effects: [{ kind: 'body-scale', basisPoints: 1400 }],
      },
    ],
  });
  const run = new StageRun(testDefinition({ waves: [{ enemies: [grown] }] }));
  // 1400 basis points are 14 percent, so 10000 becomes 11400.
  expect(run.actor('Giant')!.modelSize).toBe(11400);
});
