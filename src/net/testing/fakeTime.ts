import { vi } from 'vitest';

/** Timers and clock stand still until `pass` moves them; everything that waits for a promise goes on between. */
export function stopTime(): void {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    now: 1e12,
  });
}

const settle = () => new Promise((resolve) => setImmediate(resolve));

export async function pass(milliseconds: number): Promise<void> {
  let arrived = false;
  setTimeout(() => {
    arrived = true;
  }, milliseconds);
  await settle();
  while (!arrived) {
    vi.advanceTimersToNextTimer();
    await settle();
  }
}

/** The same numbers for the same seed, from 0 up to 1. */
export function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let bits = Math.imul(state ^ (state >>> 15), state | 1);
    bits ^= bits + Math.imul(bits ^ (bits >>> 7), bits | 61);
    return ((bits ^ (bits >>> 14)) >>> 0) / 4294967296;
  };
}
