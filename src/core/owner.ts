import { type Undo, undoAll } from '../base/undo';
import { type Observable, observe } from './observable';

/** Has an end, at which it takes back what it began. */
export abstract class Owner {
  readonly #owned: Undo[] = [];
  #disposed = false;

  protected get disposed(): boolean {
    return this.#disposed;
  }

  /** Takes something back at the end: a subscription, a timer, a part of its own. */
  protected own(undo: Undo): void {
    if (this.#disposed) undo();
    else this.#owned.push(undo);
  }

  /** Calls back with the value that holds now and with every later one. */
  protected follow<T>(observable: Observable<T>, callback: (value: T) => void): void {
    this.own(observe(observable, callback));
  }

  dispose(): void {
    this.#disposed = true;
    undoAll(this.#owned);
  }
}
