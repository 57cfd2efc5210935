export interface HotUpdateUnitOptions {
  downloadMaxConcurrentTask: number;
  downloadSpeedCalculationIntervalInMs: number;
  downloadProgressCallBackIntervalInMs: number;
}

/** How fast bytes arrive, measured now and then. */
export class TransferMeter {
  /** Bytes a second. */
  speed = 0;
  /** In seconds; -1 while there is nothing to go by. */
  remaining = -1;
  #bytes = 0;
  #time = 0;

  constructor(private readonly interval: number) {}

  measure(now: number, bytes: number, total: number): void {
    const elapsed = now - this.#time;
    if (elapsed < this.interval) return;
    const first = this.#time === 0;
    this.speed = first ? 0 : Math.max(0, bytes - this.#bytes) / (elapsed / 1000);
    this.remaining = this.speed > 0 ? Math.max(0, Math.round((total - bytes) / this.speed)) : -1;
    this.#bytes = bytes;
    this.#time = now;
  }

  stop(): void {
    this.speed = 0;
    this.remaining = -1;
  }
}
