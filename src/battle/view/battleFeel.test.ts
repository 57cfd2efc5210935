/*
 * Feeds hand-made hits and time steps to the battle's feel effects and compares pace, offset, size
 * and lean with numbers worked out from the tables in battleFeel. Time passes only through the
 * steps given, so the results repeat exactly. The effects keep their age between calls, and some
 * also remember casts or bosses, so the order of calls within a test matters.
 */
import { describe, expect, test } from 'vitest';
import {
  BattleBossDeathSlowMotion,
  BattleHitRecoil,
  BattleHitStop,
  BattleModelHitPulse,
  BattleScreenShake,
} from './battleFeel';

const FRAME = 1 / 60;
const executors = new Map([
  [1, 'melee-single'],
  [2, 'falling-hammer'],
  [3, 'summon-clone'],
]);

/**
 * Without a `castId`, a cast is told apart by source, skill and tick; `more` comes last so that it
 * can override any field.
 */
const hit = (skillId: number, castId?: number, more = {}) => ({
  sourceId: 7,
  amount: 10,
  sourceTag: 'skill' as const,
  skillId,
  castId,
  critical: false,
  ...more,
});

/** The seconds for which a hit holds the battle back. */
function stopLength(...args: Parameters<typeof hit>): number {
  const stop = new BattleHitStop(executors);
  stop.onDamage(hit(...args), 1, true);
  let length = 0;
  // Counts steps of 1 ms until the pace is back to 1; the bound is twice the longest stop of 0.1
  // s.
  while (length < 200 && stop.advance(0.001).scale < 1 - 1e-9) length++;
  return length / 1000;
}

describe('hit stop', () => {
  test('lasts as the skill says, longer when critical, and only for heavy skills', () => {
    expect(stopLength(1)).toBeCloseTo(0.065, 2);
    expect(stopLength(1, 1, { critical: true })).toBeCloseTo(0.08, 2);
    expect(stopLength(2, 1, { critical: true })).toBeCloseTo(0.1, 2);
    expect(stopLength(3)).toBe(0);
    expect(stopLength(1, 1, { sourceTag: 'normal-attack' })).toBe(0);
    expect(stopLength(1, 1, { amount: 0 })).toBe(0);
  });

  test('slows exactly the part of a frame that it covers', () => {
    const stop = new BattleHitStop(executors);
    stop.onDamage(hit(1), 1, true);
    const seconds = Array.from({ length: 5 }, () => stop.advance(FRAME).seconds);
    // Three frames use up 0.05 of the 0.065 s, so only the first 0.015 s of the fourth are slowed.
    const last = 0.015 * 0.12 + FRAME - 0.015;
    for (const [i, expected] of [0.002, 0.002, 0.002, last, FRAME].entries())
      expect(seconds[i]).toBeCloseTo(expected, 9);
  });

  test('comes once for a cast, and a cast that comes too early is used up', () => {
    const stop = new BattleHitStop(executors);
    stop.onDamage(hit(1, 1), 1, true);
    stop.advance(0.1);
    // The first stop is over, but 0.06 s of the 0.16 s pause remain, so cast 2 is remembered
    // without stopping anything.
    stop.onDamage(hit(1, 2), 4, true);
    expect(stop.advance(0).scale).toBe(1);
    stop.advance(0.1);
    stop.onDamage(hit(1, 2), 7, true);
    stop.onDamage(hit(1, 1), 7, true);
    expect(stop.advance(0).scale).toBe(1);
    stop.onDamage(hit(1, 3), 7, true);
    expect(stop.advance(0).scale).toBe(0.12);
  });
});

test('a boss falls in slow motion, once', () => {
  const slow = new BattleBossDeathSlowMotion();
  slow.trigger(5);
  expect(slow.advance(0.25)).toEqual({ seconds: 0.05, scale: 0.2 });
  slow.trigger(6);
  slow.advance(0.25);
  slow.advance(0.1);
  // 0.725 s in, halfway through the release, the pace is 0.2 + 0.8 * 0.5 = 0.6.
  expect(slow.advance(0.125).seconds).toBeLessThan(0.125);
  expect(slow.scale).toBeCloseTo(0.6);
  slow.advance(0.25);
  slow.trigger(6);
  expect(slow.active).toBe(false);
  expect(slow.integral(0.85)).toBeCloseTo(0.27);
});

test('the picture shakes by the skill, and a weak hit never calms a strong shake', () => {
  const shake = new BattleScreenShake(executors);
  shake.onDamage(hit(1, 1), 1);
  const { x, y } = shake.update(0.08);
  expect(x).toBeCloseTo(Math.cos(6.24) * 1.75);
  expect(y).toBeCloseTo(Math.sin(8.94) * 1.75 * 0.55);

  shake.onDamage(hit(2, 2), 2);
  shake.update(0.01);
  // Skill 99 has no executor and gets the usual amplitude of 5, while the running shake still has
  // about 12.9.
  shake.onDamage(hit(99, 3), 3);
  expect(Math.abs(shake.update(0.001).x)).toBeGreaterThan(5);
  shake.setEnabled(false);
  expect(shake.update(0.001)).toEqual({ x: 0, y: 0 });
});

test('a struck figure swells and settles', () => {
  const pulse = new BattleModelHitPulse();
  const factors = [0, 0.05, 0.05, 0.05, 0.05].map((step) => {
    pulse.trigger();
    pulse.advance(step);
    return pulse.factor;
  });
  for (const [i, expected] of [1, 1.03, 1.1, 1.05, 1].entries()) expect(factors[i]).toBeCloseTo(expected);
});

test('a struck figure flushes and leans away, and comes upright under many blows', () => {
  const recoil = new BattleHitRecoil();
  expect([recoil.flushed, recoil.lean]).toEqual([false, 0]);
  const leans = [0, 0.05, 0.05, 0.06].map((step) => {
    recoil.advance(step);
    recoil.trigger(-1);
    return [recoil.flushed, Math.round(100 * recoil.lean)];
  });
  // After 0.05 s the lean is (1 - 0.05 / 0.16) ** 2, about 0.47; only the last blow finds it
  // finished and starts anew.
  expect(leans).toEqual([
    [true, -100],
    [true, -47],
    [false, -14],
    [true, -100],
  ]);
});

test('whoever is struck all the time flushes only now and then', () => {
  const recoil = new BattleHitRecoil(1);
  let flushed = 0;
  for (let frame = 0; frame < 600; frame++) {
    recoil.trigger(1);
    recoil.advance(1 / 60);
    if (recoil.flushed) flushed++;
  }
  // Leans restart throughout the ten seconds, but flushes start at least a second apart and show
  // for about four frames each.
  expect(flushed).toBeGreaterThan(30);
  expect(flushed).toBeLessThan(60);
});
