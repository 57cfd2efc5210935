type Callback = (...args: never[]) => void;

interface Listener {
  readonly target: object | undefined;
  readonly callback: Callback;
  readonly once: boolean;
}

/** Listeners by event. The last to come is called first, and an error of one reaches whoever emits. */
export class ZREventManager {
  readonly #events = new Map<string, Listener[]>();

  emit(event: string, ...args: unknown[]): void {
    for (const listener of [...(this.#events.get(event) ?? [])].reverse()) {
      // An earlier listener may have taken this one away.
      if (!this.#events.get(event)?.includes(listener)) continue;
      listener.callback.apply(listener.target, args as never[]);
      if (listener.once) this.#keep(event, (other) => other !== listener);
    }
  }

  on(event: string, callback: Callback, target?: object): void {
    this.#add(event, { callback, target, once: false });
  }

  onOnce(event: string, callback: Callback, target?: object): void {
    this.#add(event, { callback, target, once: true });
  }

  /** Without a callback or a target, all listeners of the event. */
  off(event: string, callback?: Callback, target?: object): void {
    const all = !callback || !target;
    this.#keep(event, (other) => !all && (other.callback !== callback || other.target !== target));
  }

  offTarget(target: object): void {
    for (const event of [...this.#events.keys()]) this.#keep(event, (other) => other.target !== target);
  }

  destroy(): void {
    this.#events.clear();
  }

  #add(event: string, listener: Listener): void {
    const list = this.#events.get(event) ?? [];
    const known = list.some(
      ({ target, callback }) => target === listener.target && callback === listener.callback,
    );
    if (!known) this.#events.set(event, [...list, listener]);
  }

  #keep(event: string, wanted: (listener: Listener) => boolean): void {
    const rest = (this.#events.get(event) ?? []).filter(wanted);
    if (rest.length > 0) this.#events.set(event, rest);
    else this.#events.delete(event);
  }
}
