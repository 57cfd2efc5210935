import { clamp } from '../../base/clamp';

/** A tick, unless a battle asks for another length. */
export const DEFAULT_STEP_SECONDS = 1 / 30;

export interface FixedStepClockOptions {
  readonly stepSeconds?: number;
  readonly maxSubSteps?: number;
  readonly maxFrameDeltaSeconds?: number;
}

/** One fixed step. */
export interface BattleFrame {
  /** The first is 1. */
  readonly tick: number;
  readonly deltaSeconds: number;
  readonly elapsedSeconds: number;
}

export interface FixedStepAdvance {
  readonly steps: number;
  /** How far time has moved from the last tick to the next, 0 to 1. */
  readonly interpolationAlpha: number;
  /** Backlog thrown away. */
  readonly droppedSeconds: number;
}

/** Turns frame times of any length into ticks of one length. */
export class FixedStepClock {
  readonly stepSeconds: number;
  private readonly maxSubSteps: number;
  private readonly maxFrameDeltaSeconds: number;
  private accumulatorSeconds = 0;
  private currentTick = 0;

  constructor({
    stepSeconds = DEFAULT_STEP_SECONDS,
    maxSubSteps = 5,
    maxFrameDeltaSeconds = 0.25,
  }: FixedStepClockOptions = {}) {
    if (!(stepSeconds > 0)) throw new Error('stepSeconds must be greater than 0');
    if (!(maxSubSteps >= 1)) throw new Error('maxSubSteps must be at least 1');
    if (!(maxFrameDeltaSeconds > 0)) throw new Error('maxFrameDeltaSeconds must be greater than 0');
    this.stepSeconds = stepSeconds;
    this.maxSubSteps = maxSubSteps;
    this.maxFrameDeltaSeconds = maxFrameDeltaSeconds;
  }

  get tick(): number {
    return this.currentTick;
  }

  reset(tick = 0): void {
    this.currentTick = Math.max(0, Math.floor(tick));
    this.accumulatorSeconds = 0;
  }

  advance(frameSeconds: number, onStep: (frame: BattleFrame) => void): FixedStepAdvance {
    const { stepSeconds } = this;
    if (Number.isFinite(frameSeconds))
      this.accumulatorSeconds += clamp(frameSeconds, 0, this.maxFrameDeltaSeconds);
    let steps = 0;
    while (this.accumulatorSeconds >= stepSeconds && steps < this.maxSubSteps) {
      const tick = ++this.currentTick;
      onStep({ tick, deltaSeconds: stepSeconds, elapsedSeconds: tick * stepSeconds });
      this.accumulatorSeconds -= stepSeconds;
      steps++;
    }
    let droppedSeconds = 0;
    if (this.accumulatorSeconds >= stepSeconds) {
      const kept = this.accumulatorSeconds % stepSeconds;
      droppedSeconds = this.accumulatorSeconds - kept;
      this.accumulatorSeconds = kept;
    }
    return { steps, interpolationAlpha: this.accumulatorSeconds / stepSeconds, droppedSeconds };
  }
}

/** Ticks that cover a duration; 0 ms take none. */
export const wholeTicks = (ms: number, ticksPerSecond: number): number =>
  Math.ceil((ms * ticksPerSecond) / 1000);
