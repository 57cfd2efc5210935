import type { Undo } from '../../base/undo';
import { guard } from './guard';

interface Listener<T> {
  readonly handler: (value: T) => void;
  readonly once: boolean;
  removed: boolean;
}

let live = 0;

/** Subscriptions that have not been taken back, over all emitters. Tests compare it to find leaks. */
export function liveListeners(): number {
  return live;
}

/**
 * Synchronous events with typed names. Handlers may be added and removed while an event is under way:
 * a new one hears the next event, a removed one hears nothing more. One that fails does not keep the event from
 * the others.
 */
export class Emitter<Events extends object> {
  #listeners = new Map<keyof Events, Listener<never>[]>();

  on<K extends keyof Events>(type: K, handler: (value: Events[K]) => void, once = false): Undo {
    const listener: Listener<Events[K]> = { handler, once, removed: false };
    const list = this.#listeners.get(type) as Listener<Events[K]>[] | undefined;
    // A fresh list leaves an emit that is under way with the one it started on.
    this.#listeners.set(type, [...(list ?? []), listener] as Listener<never>[]);
    live++;
    return () => this.#remove(type, listener as Listener<never>);
  }

  emit<K extends keyof Events>(type: K, ...value: Events[K] extends void ? [] : [Events[K]]): void {
    this.emitUntil(type, value[0] as Events[K], null);
  }

  /** As `emit`, but the remaining handlers hear nothing once `ended` answers true. */
  emitUntil<K extends keyof Events>(type: K, value: Events[K], ended: (() => boolean) | null): void {
    const list = this.#listeners.get(type) as Listener<Events[K]>[] | undefined;
    if (!list) return;
    for (const listener of list) {
      if (listener.removed) continue;
      if (listener.once) this.#remove(type, listener as Listener<never>);
      guard(() => listener.handler(value));
      if (ended?.()) return;
    }
  }

  has(type: keyof Events): boolean {
    return this.#listeners.has(type);
  }

  /** Subscriptions of all events. */
  get count(): number {
    let count = 0;
    for (const list of this.#listeners.values()) count += list.length;
    return count;
  }

  clear(): void {
    for (const list of this.#listeners.values()) {
      for (const listener of list) listener.removed = true;
      live -= list.length;
    }
    this.#listeners.clear();
  }

  #remove(type: keyof Events, listener: Listener<never>): void {
    if (listener.removed) return;
    listener.removed = true;
    live--;
    const rest = this.#listeners.get(type)?.filter((other) => other !== listener) ?? [];
    if (rest.length > 0) this.#listeners.set(type, rest);
    else this.#listeners.delete(type);
  }
}
