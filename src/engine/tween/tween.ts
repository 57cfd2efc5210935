import { guard } from '../core/guard';
import { type EasingName, easings } from './easing';

type NumberKeys<T> = { [K in keyof T]-?: T[K] extends number ? K : never }[keyof T];

/** Target values for number members of any record. */
export type TweenGoal<T> = Partial<Record<NumberKeys<T>, number>>;

export interface TweenOptions {
  easing?: EasingName;
  /** Called after every change, with the eased share from 0 to 1. */
  onUpdate?: (ratio: number) => void;
}

interface Segment {
  readonly duration: number;
  /** Called when the segment begins; gives what to do at a share of it. */
  readonly begin: () => (ratio: number) => void;
}

const running = new Set<Tween<object>>();

/**
 * Changes number members of a record over frame time, in segments one after the other. Each segment takes its
 * start values when it begins. Starting changes nothing; the first change comes with the next frame.
 */
export class Tween<T extends object> {
  /** Speed of this tween alone; 0 holds it. */
  timeScale = 1;
  readonly target: T;
  #segments: Segment[] = [];
  #place = 0;
  #time = 0;
  #apply: ((ratio: number) => void) | null = null;
  #rounds = 1;

  constructor(target: T) {
    this.target = target;
  }

  to(seconds: number, goal: TweenGoal<T>, options: TweenOptions = {}): this {
    return this.#change(seconds, goal, options, false);
  }

  /** As `to`, with goals counted from the values at the segment's beginning. */
  by(seconds: number, change: TweenGoal<T>): this {
    return this.#change(seconds, change, {}, true);
  }

  #change(seconds: number, goal: TweenGoal<T>, options: TweenOptions, relative: boolean): this {
    const ease = easings[options.easing ?? 'linear'];
    const record = this.target as Record<string, number>;
    this.#segments.push({
      duration: seconds,
      begin: () => {
        const steps = Object.entries(goal as Record<string, number>).map(([key, value]) => {
          const start = record[key]!;
          return { key, start, end: relative ? start + value : value };
        });
        return (share) => {
          const ratio = ease(share);
          for (const { key, start, end } of steps) {
            record[key] = share >= 1 ? end : start + (end - start) * ratio;
          }
          options.onUpdate?.(ratio);
        };
      },
    });
    return this;
  }

  delay(seconds: number): this {
    this.#segments.push({ duration: seconds, begin: () => () => {} });
    return this;
  }

  call(callback: () => void): this {
    this.#segments.push({ duration: 0, begin: () => () => callback() });
    return this;
  }

  /** Runs all segments this many times in all. */
  repeat(rounds: number): this {
    this.#rounds = rounds;
    return this;
  }

  repeatForever(): this {
    return this.repeat(Number.POSITIVE_INFINITY);
  }

  start(): this {
    this.#place = 0;
    this.#time = 0;
    this.#apply = null;
    running.add(this as unknown as Tween<object>);
    return this;
  }

  stop(): void {
    running.delete(this as unknown as Tween<object>);
  }

  get running(): boolean {
    return running.has(this as unknown as Tween<object>);
  }

  /** For the frame loop. What is left of the step after a segment's end goes to the next segment. */
  advance(dt: number): void {
    let left = dt * this.timeScale;
    if (left <= 0) return;
    while (this.running) {
      const segment = this.#segments[this.#place];
      if (!segment) {
        if (!this.#next(left)) return;
        continue;
      }
      this.#apply ??= segment.begin();
      const apply = this.#apply;
      this.#time += left;
      if (this.#time < segment.duration) {
        apply(this.#time / segment.duration);
        return;
      }
      left = this.#time - segment.duration;
      // Moved on before the last change, so that a callback may stop or start this tween again.
      this.#place++;
      this.#time = 0;
      this.#apply = null;
      if (this.#place === this.#segments.length && this.#rounds <= 1) this.stop();
      apply(1);
    }
  }

  /** The next round, unless this was the last or a round takes no time at all. */
  #next(left: number): boolean {
    this.#rounds--;
    this.#place = 0;
    const endless = this.#segments.every((segment) => segment.duration === 0);
    if (this.#rounds > 0 && left > 0 && !endless) return true;
    if (this.#rounds <= 0 || this.#segments.length === 0) this.stop();
    return false;
  }
}

export function tween<T extends object>(target: T): Tween<T> {
  return new Tween(target);
}

export function stopTweensOf(target: object): void {
  for (const one of [...running]) {
    if (one.target === target) one.stop();
  }
}

export function isTweened(target: object): boolean {
  for (const one of running) {
    if (one.target === target) return true;
  }
  return false;
}

export function advanceTweens(dt: number): void {
  // One that starts during the pass moves from the next frame on.
  for (const one of [...running]) {
    if (running.has(one)) guard(() => one.advance(dt));
  }
}

export function runningTweens(): number {
  return running.size;
}
