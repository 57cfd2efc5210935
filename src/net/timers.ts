import type { Undo } from '../base/undo';

/** Wall-clock time for the network: unlike the frame loop it does not stand still with the game. */
export interface Timers {
  /** Milliseconds. */
  now(): number;
  after(milliseconds: number, action: () => void): Undo;
  every(milliseconds: number, action: () => void): Undo;
}

export const wallTimers: Timers = {
  now: () => Date.now(),
  after(milliseconds, action) {
    const timer = setTimeout(action, milliseconds);
    return () => clearTimeout(timer);
  },
  every(milliseconds, action) {
    const timer = setInterval(action, milliseconds);
    return () => clearInterval(timer);
  },
};
