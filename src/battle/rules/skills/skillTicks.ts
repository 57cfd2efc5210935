/** Whole ticks that cover a duration; 0 ms take none. */
export const skillTicks = (ms: number, ticksPerSecond: number): number =>
  Math.ceil((ms * ticksPerSecond) / 1000);
