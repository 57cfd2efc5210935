/*
 * Runs small stages tick by tick to check how enemies descend, burrow and fly in around a hero.
 * The helpers build a stage from entry descriptions and a seed, and the tests read positions and
 * the airborne tag between steps. The expected tick numbers rest on 30 ticks a second.
 */
import { describe, expect, test } from 'vitest';
import { StageRun, testActor, testAttributes, testDefinition } from '../../testStage';
import type { StageEntry } from '../definition';

const HERO_X = 3000;

/** Enemies that enter in these ways around a hero who stands still. */
function enter(entries: StageEntry[], { heroSpeed = 0, seed = 1 } = {}) {
  const idle = testAttributes({ AttackSpeed: 0, MovementSpeed: 0 });
  const player = testActor({
    displayName: 'Hero',
    spawnX: HERO_X,
    attributes: testAttributes({ AttackSpeed: 0, MovementSpeed: heroSpeed }),
  });
  const enemies = entries.map((entry, index) =>
    testActor({ displayName: `e${index}`, targetRank: 'elite', attributes: idle, entry }),
  );
  return new StageRun(testDefinition({ player, waves: [{ enemies }] }), { seed });
}

const entry = (kind: StageEntry['kind'], side: 1 | -1 = 1): StageEntry => ({ kind, side, ranged: false });
const isAirborne = (run: StageRun, name = 'e0') => run.actor(name)!.tags.includes('airborne');

describe('an entering enemy', () => {
  test('sinks, falls and lands on the 41st tick', () => {
    const run = enter([entry('descend')]);
    expect(run.actor('e0')!.position).toEqual({ x: HERO_X + 250, y: 560 + 800 });
    expect(run.run(30).actor('e0')!.position.y).toBe(560 + 200);
    // The sink takes 800 down to 200 in 30 ticks. The fall of 1500 t² then needs about 0.365
    // seconds, or 10.95 ticks, so the first tick at height 0 is 30 + 11 = 41.
    expect(run.runUntil(() => !isAirborne(run))).toBe(41);
  });

  test('digs itself out in half a second, during which it is held', () => {
    const sprinter = testActor({ displayName: 'e0', entry: entry('burrow') });
    const run = new StageRun(testDefinition({ waves: [{ enemies: [sprinter] }] }));
    const start = run.actor('e0')!.position.x;
    // Half a second is 15 ticks: after 14 the enemy has not moved, and the next tick both frees it
    // and lets it walk.
    expect(run.run(14).actor('e0')!.position.x).toBe(start);
    expect(run.run().actor('e0')!.position.x).toBeLessThan(start);
  });

  test.each([1, 2, 3, 4, 5])(
    'flies in within three seconds, to 200 to 300 units from the hero (seed %d)',
    (seed) => {
      const run = enter([entry('fly', -1)], { heroSpeed: 200, seed });
      // Three seconds are 90 ticks, so the flyer is still up after 89 and the single step below
      // lands it.
      run.run(89);
      expect(isAirborne(run)).toBe(true);
      run.run();
      const [hero, flyer] = [run.actor('Hero')!, run.actor('e0')!];
      expect(isAirborne(run)).toBe(false);
      // The hero has walked on meanwhile and the flight has followed.
      expect(hero.position.x).not.toBe(HERO_X);
      const distance = hero.position.x - flyer.position.x;
      expect(distance).toBeGreaterThanOrEqual(200);
      expect(distance).toBeLessThanOrEqual(300);
      expect(flyer.facing).toBe(1);
    },
  );

  test('keeps clear of the others', () => {
    const run = enter([entry('descend'), entry('descend'), entry('descend'), entry('fly'), entry('fly')]);
    // Long enough for the descents (41 ticks) and the flights (90 ticks) to be over.
    run.run(95);
    const places = run.snapshot.entities.slice(1).map(({ position }) => position.x);
    places.sort((a, b) => a - b);
    // The slice shifts the indices by one, so places[index] is the left neighbour of x.
    for (const [index, x] of places.slice(1).entries()) expect(x - places[index]!).toBeGreaterThanOrEqual(60);
  });
});
