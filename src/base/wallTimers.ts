import type { Undo } from './undo';

/** Timers that go on while the game stands still, which those of its frames do not. Times are milliseconds. */
export const wallTimers = {
  after(milliseconds: number, action: () => void): Undo {
    const timer = setTimeout(action, milliseconds);
    return () => clearTimeout(timer);
  },
  every(milliseconds: number, action: () => void): Undo {
    const timer = setInterval(action, milliseconds);
    return () => clearInterval(timer);
  },
};
