/*
 * Pins the exact numbers that a seed leads to, since any other sequence would change the outcome
 * of battles, and checks which calls use up a draw and which arguments are refused. The helper
 * draws makes a new generator for each call, so its expectations do not depend on each other.
 */
import { describe, expect, test } from 'vitest';
import { SeededBattleRandom } from './random';

const draws = (seed: number, count: number, draw: (random: SeededBattleRandom) => unknown) => {
  const random = new SeededBattleRandom(seed);
  return Array.from({ length: count }, () => draw(random));
};

describe('SeededBattleRandom', () => {
  test('the same seed gives the same draws everywhere', () => {
    expect(draws(1, 3, (random) => random.nextUint32())).toEqual([270369, 67634689, 2647435461]);
    // These are the raw draws above modulo 10000. Against a chance of 5000, 369 and 4689 lie below
    // it and 5461 does not.
    expect(draws(1, 3, (random) => random.nextIntInclusive(0, 9999))).toEqual([369, 4689, 5461]);
    expect(draws(1, 3, (random) => random.rollBasisPoints(5000))).toEqual([true, true, false]);
    expect(draws(0, 1, (random) => random.nextUint32())).toEqual([1085196063]);
    // The low 32 bits of 2 ** 32 are all zero, so it starts from the same state as seed 0.
    expect(draws(2 ** 32, 1, (random) => random.nextUint32())).toEqual([1085196063]);
    expect(draws(-1, 1, (random) => random.nextUint32())).toEqual([253983]);
  });

  test('certain outcomes take no draw, a range of one value does', () => {
    const random = new SeededBattleRandom(1);
    expect([0, -5, 10000].map((chance) => random.rollBasisPoints(chance))).toEqual([false, false, true]);
    expect(random.state).toBe(1);
    expect(random.nextIntInclusive(5, 5)).toBe(5);
    expect(random.state).toBe(270369);
  });

  test('refuses what it cannot draw evenly', () => {
    const random = new SeededBattleRandom(1);
    // The range covers all 2 ** 32 values, so the raw draw comes through unchanged.
    expect(random.nextIntInclusive(0, 2 ** 32 - 1)).toBe(270369);
    expect(() => random.nextIntInclusive(0, 2 ** 32)).toThrow('range exceeds uint32 capacity');
    expect(() => random.nextIntInclusive(3, 2)).toThrow('requires safe integers with max >= min');
    expect(() => random.rollBasisPoints(0.5)).toThrow('chanceBasisPoints must be a safe integer');
    expect(() => new SeededBattleRandom(0.5)).toThrow('Battle seed must be a safe integer');
  });
});
