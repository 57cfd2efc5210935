/*
 * Runs tweens on plain records in a test game that starts and ends with each test, checking values
 * after frames of chosen length.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { stopTweensOf, tween } from '..';
import { TestGame } from '../testing/testGame';

let test: TestGame;

beforeEach(async () => {
  test = await TestGame.start();
});
afterEach(() => test.end());

it('takes start values when a segment begins and ends exactly on its goal, once', () => {
  const record = { a: 0, b: 5 };
  let done = 0;
  tween(record)
    .to(0.1, { a: 1 })
    .call(() => {
      record.b = 7;
    })
    .to(0.1, { b: 9 }, { easing: 'sineOut' })
    .call(() => done++)
    .start();
  expect(record.a).toBe(0);
  test.frame(0.05);
  expect(record).toEqual({ a: 0.5, b: 5 });
  // This one step finishes the first segment, runs the callback and completes the second segment
  // with what is left.
  test.frame(10);
  test.frame(10);
  expect(record).toEqual({ a: 1, b: 9 });
  expect(done).toBe(1);
});

it('repeats, freezes with its time scale and may be stopped from its own callback', () => {
  const record = { a: 0 };
  const turning = tween(record).to(1, { a: 4 }).repeatForever().start();
  test.frame(1.25);
  turning.timeScale = 0;
  test.frame(5);
  // The second round took its start value from the 4 that the first one left, so it runs from 4 to
  // 4.
  expect(record.a).toBe(4);
  stopTweensOf(record);
  tween(record)
    .call(() => stopTweensOf(record))
    .to(0.1, { a: 100 })
    .start();
  test.frame(1);
  expect(record.a).toBe(4);
});
