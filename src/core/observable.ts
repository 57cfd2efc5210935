import type { Undo } from '../base/undo';

export type Listener<T> = (value: T) => void;

/**
 * A value that others follow. Records in it are never changed in place: assign a fresh one, with a counter
 * in it when an equal content has to be announced again.
 */
export class Observable<T> {
  #value: T;
  readonly #listeners = new Set<Listener<T>>();
  #assignments = 0;

  constructor(value: T) {
    this.#value = value;
  }

  get value(): T {
    return this.#value;
  }

  /** A failing listener does not keep the others from hearing; its error reaches the one who assigned. */
  set value(value: T) {
    this.#value = value;
    const assignment = ++this.#assignments;
    const failures: unknown[] = [];
    for (const listener of [...this.#listeners]) {
      // One of them has assigned again, and thereby told all of something newer.
      if (assignment !== this.#assignments) break;
      // A listener called before this one may have removed it.
      if (!this.#listeners.has(listener)) continue;
      try {
        listener(value);
      } catch (error) {
        failures.push(error);
      }
    }
    if (failures.length > 0) throw failures[0];
  }

  on(listener: Listener<T>): Undo {
    this.#listeners.add(listener);
    return () => this.off(listener);
  }

  off(listener: Listener<T>): void {
    this.#listeners.delete(listener);
  }
}

/** Follows a value, beginning with the one it has now; the returned function ends it. */
export function observe<T>(observable: Observable<T>, callback: Listener<T>): Undo {
  // In a listener of its own, so that one callback can follow a value twice.
  const stop = observable.on((value) => callback(value));
  try {
    callback(observable.value);
  } catch (error) {
    stop();
    throw error;
  }
  return stop;
}
