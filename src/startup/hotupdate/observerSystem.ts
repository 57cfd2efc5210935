import { ZREventManager } from './eventManager';

/** Whatever others watch: as observers with a method for each occasion, or as listeners of single events. */
export class ZRObserverSystem<Observer extends object = object> {
  readonly #events = new ZREventManager();
  #observers: readonly Observer[] = [];

  /** A list of its own for every change, so that observers may leave while it is walked. */
  protected get observers(): readonly Observer[] {
    return this.#observers;
  }

  register(observer: Observer): void {
    if (!this.#observers.includes(observer)) this.#observers = [...this.#observers, observer];
  }

  unregister(observer: Observer): void {
    this.#observers = this.#observers.filter((other) => other !== observer);
  }

  unregisterAll(): void {
    this.#observers = [];
  }

  on<Data>(event: string, callback: (data: Data) => void, target: object): void {
    this.#events.on(event, callback, target);
  }

  offTarget(target: object): void {
    this.#events.offTarget(target);
  }

  protected emit(event: string, data?: unknown): void {
    this.#events.emit(event, data);
  }
}
