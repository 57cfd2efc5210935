export interface BattleEvent<Payload = unknown> {
  /** Counts the events that somebody listened to. */
  readonly sequence: number;
  readonly tick: number;
  readonly type: string;
  readonly payload: Payload;
}

// biome-ignore lint/suspicious/noExplicitAny: a listener names the payload that its event type carries
type BattleEventListener<Payload = any> = (event: BattleEvent<Payload>) => void;

/** Tells at once what happens in a battle. A listener's error reaches whoever emitted. */
export class BattleEventBus {
  private readonly listeners = new Map<string, Set<BattleEventListener>>();
  private sequence = 0;
  /** Nothing is told while this is set. */
  isSilent = false;

  constructor(private readonly currentTick: () => number) {}

  /** Returns the undo. */
  subscribe<Payload>(type: string, listener: BattleEventListener<Payload>): () => void {
    const listening = this.listeners.get(type) ?? new Set();
    this.listeners.set(type, listening);
    listening.add(listener);
    return () => {
      if (listening.delete(listener) && listening.size === 0) this.listeners.delete(type);
    };
  }

  emit(type: string, payload: unknown): void {
    const listening = this.listeners.get(type);
    if (!listening || this.isSilent) return;
    const event: BattleEvent = { sequence: ++this.sequence, tick: this.currentTick(), type, payload };
    for (const listener of [...listening]) listener(event);
  }

  clear(): void {
    for (const listening of this.listeners.values()) listening.clear();
    this.listeners.clear();
  }
}
