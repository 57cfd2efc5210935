import type { Undo } from '../../base/undo';
import type { Component } from './component';
import { guard } from './guard';

interface Timer {
  readonly owner: Component;
  readonly callback: () => void;
  readonly interval: number;
  readonly repeats: boolean;
  left: number;
  ended: boolean;
}

/** Timers of components, on frame time: they rest while their component is disabled and end with it. */
class Scheduler {
  #timers: Timer[] = [];

  add(owner: Component, callback: () => void, interval: number, repeats: boolean): Undo {
    const timer: Timer = { owner, callback, interval, repeats, left: interval, ended: false };
    this.#timers.push(timer);
    return () => {
      timer.ended = true;
    };
  }

  dropOwner(owner: Component): void {
    for (const timer of this.#timers) {
      if (timer.owner === owner) timer.ended = true;
    }
  }

  advance(dt: number): void {
    if (this.#timers.length === 0) return;
    const count = this.#timers.length;
    for (let i = 0; i < count; i++) {
      const timer = this.#timers[i]!;
      if (timer.ended || !timer.owner.enabledInHierarchy) continue;
      timer.left -= dt;
      // After a long pause a repeating timer rings once, not once for every missed interval.
      if (timer.left > 0) continue;
      if (timer.repeats) timer.left = Math.max(0, timer.left + timer.interval);
      else timer.ended = true;
      guard(timer.callback);
    }
    this.#timers = this.#timers.filter((timer) => !timer.ended);
  }

  get count(): number {
    return this.#timers.filter((timer) => !timer.ended).length;
  }
}

export const scheduler = new Scheduler();
