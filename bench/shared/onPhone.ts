import { median, type Result } from './figures';

// Of the command that runs the benchmarks.
declare const slowDown: (rate: number) => Promise<void>;

/** So many times slower than this machine is the phone that the game is made for. */
export const SLOWNESS = 4;
/** Milliseconds between two pictures. */
const FRAME = 16;

/** How long the script of all but one of a hundred frames works at most, on a phone. */
export async function onPhone(what: string, measure: () => Promise<readonly number[]>): Promise<Result> {
  await slowDown(SLOWNESS);
  const times = await measure();
  await slowDown(1);
  return smoothness(what, times);
}

export function smoothness(what: string, frames: readonly number[]): Result {
  const times = [...frames].sort((a, b) => a - b);
  return {
    name: `99 of 100 frames of ${what}, on a phone`,
    value: times[Math.floor(times.length * 0.99)]!,
    limit: FRAME,
    unit: 'ms',
    note: `usually ${median(times).toFixed(1)} ms, at most ${times.at(-1)!.toFixed(1)} ms`,
  };
}
