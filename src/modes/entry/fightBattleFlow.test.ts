/*
 * Drives the flow with a hand-operated loader and compares one log of phases, errors,
 * cancellations and disposals. `start` builds the flow and returns `arrive`, which finishes the
 * load, and `leave`, which ends the battle, so that each test decides the order of events.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FightBattleFlow, type FightBattleHandle } from './fightBattleFlow';

// The flow's time limit can then be passed without waiting for it.
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

function start(begin: () => Promise<void> = async () => {}) {
  const log: string[] = [];
  let leave = () => {};
  let arrive: (handle: FightBattleHandle) => void = () => {};
  const handle = { start: begin, dispose: () => void log.push('disposed handle') };
  const flow = new FightBattleFlow(
    (onLeave) => {
      leave = onLeave;
      return new Promise((resolve) => {
        arrive = resolve;
      });
    },
    (phase) => {
      log.push(phase);
      // The page hides itself, which gives up whatever still loads.
      if (phase === 'fighting') flow.cancelLoading();
    },
    (error) => log.push((error as Error).message),
    () => log.push('cancelled'),
  );
  // Both are wrapped because the flow's load replaces the variables later; returning them directly
  // would hand out the initial empty functions.
  return { flow, log, leave: () => leave(), arrive: () => arrive(handle) };
}

test('into the battle and back', async () => {
  const { flow, log, leave, arrive } = start();
  const entered = flow.enter();
  // The first call has already set the phase to 'loading' before its first await, so the second is
  // refused.
  expect(await flow.enter()).toBe(false);
  arrive();
  expect(await entered).toBe(true);
  leave();
  expect(log).toEqual(['loading', 'fighting', 'disposed handle', 'idle']);
});

test('what comes too late or fails leaves nothing behind', async () => {
  const slow = start();
  const entered = slow.flow.enter();
  await vi.advanceTimersByTimeAsync(30000);
  expect(await entered).toBe(false);
  // The wait is over, but the load still delivers its handle, which must be disposed of without a
  // further change of phase.
  slow.arrive();
  await vi.advanceTimersByTimeAsync(0);
  expect(slow.log).toEqual([
    'loading',
    'cancelled',
    'idle',
    'Battle preparation timed out',
    'disposed handle',
  ]);

  const broken = start(() => Promise.reject(new Error('no screen')));
  const failed = broken.flow.enter();
  broken.arrive();
  expect(await failed).toBe(false);
  expect(broken.log).toEqual(['loading', 'disposed handle', 'idle', 'no screen']);
  broken.flow.dispose();
  // 'disposed' is final, so no new attempt begins.
  expect(await broken.flow.enter()).toBe(false);
});
