type Handler = (record?: unknown) => void;

/** An advertisement of a mini-game host that does what a test wants, at the worst moment. */
export class FakeAd {
  readonly calls: string[] = [];
  /** Outcomes of the next shows and loads: nothing succeeds, anything else is thrown. */
  readonly failures: unknown[] = [];
  private readonly handlers = {
    close: new Set<Handler>(),
    error: new Set<Handler>(),
    load: new Set<Handler>(),
  };

  readonly onClose = (handler: Handler) => void this.handlers.close.add(handler);
  readonly offClose = (handler: Handler) => void this.handlers.close.delete(handler);
  readonly onError = (handler: Handler) => void this.handlers.error.add(handler);
  readonly offError = (handler: Handler) => void this.handlers.error.delete(handler);
  readonly onLoad = (handler: Handler) => void this.handlers.load.add(handler);
  readonly offLoad = (handler: Handler) => void this.handlers.load.delete(handler);

  get handlerCount(): number {
    return Object.values(this.handlers).reduce((sum, { size }) => sum + size, 0);
  }

  async show(): Promise<void> {
    this.step('show');
  }

  async load(): Promise<void> {
    this.step('load');
  }

  hide(): void {
    this.calls.push('hide');
  }

  destroy(): void {
    this.calls.push('destroy');
  }

  /** Copies first, as a handler may take itself away. */
  emit(event: 'close' | 'error' | 'load', record?: unknown): void {
    for (const handler of [...this.handlers[event]]) handler(record);
  }

  private step(name: string): void {
    this.calls.push(name);
    const failure = this.failures.shift();
    if (failure !== undefined) throw failure;
  }
}
