/** Where the frame loop takes its time from. */
export interface Clock {
  /** Calls back once a frame with the seconds since the last one, until stopped. */
  run(frame: (dt: number) => void): void;
  stop(): void;
  /** Whether larger work should wait for the next frame. */
  readonly late: boolean;
}

/** Milliseconds from the beginning of a frame in which larger work may still begin. */
const EARLY = 4;

/** The page's own frames. */
export class PageClock implements Clock {
  #request = 0;
  #began = 0;

  run(frame: (dt: number) => void): void {
    let last = performance.now();
    const next = (now: number) => {
      this.#request = requestAnimationFrame(next);
      const dt = Math.max(0, now - last) / 1000;
      last = now;
      this.#began = performance.now();
      frame(dt);
    };
    this.#request = requestAnimationFrame(next);
  }

  stop(): void {
    cancelAnimationFrame(this.#request);
  }

  get late(): boolean {
    return performance.now() - this.#began > EARLY;
  }
}

/** Frames that a test steps by hand. */
export class ManualClock implements Clock {
  late = false;
  #frame: ((dt: number) => void) | null = null;

  run(frame: (dt: number) => void): void {
    this.#frame = frame;
  }

  stop(): void {
    this.#frame = null;
  }

  step(dt = 1 / 60, frames = 1): void {
    for (let i = 0; i < frames; i++) this.#frame?.(dt);
  }
}
