import { clamp } from '../../base/clamp';
import { BattleDamageSource, BattleSkillExecutor } from '../sim/vocabulary';
import type { DamagePayload } from './battleEvents';

// What gives hits their weight. All of it is arithmetic over the times that it is given.

export interface TimeScaleStep {
  /** What the step lasts at the slowed pace. */
  readonly seconds: number;
  readonly scale: number;
}

/** How each skill works, by its id. */
type SkillExecutors = ReadonlyMap<number, string>;

type Hit = Pick<DamagePayload, 'sourceId' | 'amount' | 'sourceTag' | 'skillId' | 'castId'>;

interface HitStop {
  readonly scale: number;
  readonly seconds: number;
}

interface Shake {
  readonly amplitude: number;
  readonly seconds: number;
}

const { Melee, Leap, Charge, Parabolic, Hammer, MultiHit, Wave } = BattleSkillExecutor;

export const HIT_STOP_BY_EXECUTOR: Readonly<Record<string, HitStop>> = {
  [Melee]: { scale: 0.12, seconds: 0.065 },
  [Leap]: { scale: 0.1, seconds: 0.075 },
  [Charge]: { scale: 0.18, seconds: 0.05 },
  [Parabolic]: { scale: 0.25, seconds: 0.035 },
  [Hammer]: { scale: 0.08, seconds: 0.085 },
  [MultiHit]: { scale: 0.25, seconds: 0.04 },
  [Wave]: { scale: 0.18, seconds: 0.055 },
};

export const SHAKE_BY_EXECUTOR: Readonly<Record<string, Shake>> = {
  [Melee]: { amplitude: 7, seconds: 0.16 },
  [Leap]: { amplitude: 12, seconds: 0.24 },
  [Charge]: { amplitude: 9, seconds: 0.18 },
  [Parabolic]: { amplitude: 4, seconds: 0.12 },
  [Hammer]: { amplitude: 14, seconds: 0.26 },
  [MultiHit]: { amplitude: 5, seconds: 0.14 },
  [Wave]: { amplitude: 8, seconds: 0.2 },
};

const USUAL_SHAKE: Shake = { amplitude: 5, seconds: 0.14 };
const LONGEST_FRAME = 0.25;
const LONGEST_HIT_STOP = 0.1;
const CRITICAL_EXTRA = 0.015;
/** Between the starts of two hit stops. */
const HIT_STOP_PAUSE = 0.16;

/** Remembers the newest 128 keys. */
class RecentKeys<K> {
  private readonly keys = new Set<K>();

  /** False for a key that is known already. */
  add(key: K): boolean {
    if (this.keys.has(key)) return false;
    this.keys.add(key);
    if (this.keys.size > 128) this.keys.delete(this.keys.values().next().value!);
    return true;
  }

  clear(): void {
    this.keys.clear();
  }
}

/** One for all damage of a cast, however many it hits. */
const castKey = ({ sourceId, castId, skillId }: Hit, tick: number): string =>
  castId === undefined ? `${sourceId}:${skillId}@${tick}` : `${sourceId}#${castId}`;

/** What a frame counts for: after a long one the battle goes on where it was. */
export const frameSecondsOf = (seconds: number): number =>
  Number.isFinite(seconds) ? clamp(seconds, 0, LONGEST_FRAME) : 0;

/** Holds the battle back for a moment when a skill of the hero lands. */
export class BattleHitStop {
  private remaining = 0;
  private scale = 1;
  private retrigger = 0;
  private readonly seenCasts = new RecentKeys<string>();

  constructor(private readonly executors: SkillExecutors) {}

  /** `byHero`: the hero's own hit on an enemy. */
  onDamage(hit: Hit & Pick<DamagePayload, 'critical'>, tick: number, byHero: boolean): void {
    const { amount, sourceTag, skillId, critical } = hit;
    if (!byHero || !(amount > 0) || sourceTag !== BattleDamageSource.Skill || skillId === undefined) return;
    const stop = HIT_STOP_BY_EXECUTOR[this.executors.get(skillId) ?? ''];
    // A cast that comes too early is used up all the same.
    if (!stop || !this.seenCasts.add(castKey(hit, tick)) || this.retrigger > 0) return;
    this.scale = stop.scale;
    this.remaining = Math.min(LONGEST_HIT_STOP, stop.seconds + (critical ? CRITICAL_EXTRA : 0));
    this.retrigger = HIT_STOP_PAUSE;
  }

  advance(step: number): TimeScaleStep {
    const elapsed = frameSecondsOf(step);
    const slowed = Math.min(elapsed, this.remaining);
    const seconds = slowed * this.scale + (elapsed - slowed);
    this.remaining = Math.max(0, this.remaining - elapsed);
    this.retrigger = Math.max(0, this.retrigger - elapsed);
    const still = this.remaining > 0 ? this.scale : 1;
    return { seconds, scale: elapsed > 0 ? seconds / elapsed : still };
  }

  stop(): void {
    this.remaining = 0;
    this.scale = 1;
    this.retrigger = 0;
  }

  reset(): void {
    this.stop();
    this.seenCasts.clear();
  }
}

const SLOW_MOTION = { scale: 0.2, hold: 0.6, release: 0.25, total: 0.85 } as const;

const releasePart = (time: number) => clamp((time - SLOW_MOTION.hold) / SLOW_MOTION.release, 0, 1);

/** Lets a boss fall slowly. */
export class BattleBossDeathSlowMotion {
  private elapsed: number = SLOW_MOTION.total;
  private readonly seen = new RecentKeys<number>();

  get active(): boolean {
    return this.elapsed < SLOW_MOTION.total;
  }

  get scale(): number {
    const part = releasePart(this.elapsed);
    return SLOW_MOTION.scale + (1 - SLOW_MOTION.scale) * part * part * (3 - 2 * part);
  }

  /** Each boss once; one that dies while another falls adds nothing. */
  trigger(entityId: number): void {
    if (this.seen.add(entityId) && !this.active) this.elapsed = 0;
  }

  advance(step: number): TimeScaleStep {
    const elapsed = frameSecondsOf(step);
    if (!this.active) return { seconds: elapsed, scale: 1 };
    const end = this.elapsed + elapsed;
    const seconds = this.integral(end) - this.integral(this.elapsed);
    this.elapsed = Math.min(SLOW_MOTION.total, end);
    return { seconds, scale: elapsed > 0 ? seconds / elapsed : this.scale };
  }

  /** The slowed time that has passed `time` seconds after the beginning. */
  integral(time: number): number {
    const { scale, hold, release, total } = SLOW_MOTION;
    const part = releasePart(time);
    const released = scale * part + (1 - scale) * (part ** 3 - 0.5 * part ** 4);
    return Math.min(time, hold) * scale + release * released + Math.max(0, time - total);
  }

  reset(): void {
    this.elapsed = SLOW_MOTION.total;
    this.seen.clear();
  }
}

/** Shakes the picture when a skill lands, whoever cast it. */
export class BattleScreenShake {
  private enabled = true;
  private amplitude = 0;
  private duration = 0;
  private age = 0;
  private readonly seenCasts = new RecentKeys<string>();

  constructor(private readonly executors: SkillExecutors) {}

  setEnabled(enabled: boolean): void {
    this.enabled = enabled;
    if (!enabled) this.stop();
  }

  /** A new shake never weakens or shortens the one that runs. */
  onDamage(hit: Hit, tick: number): void {
    const { amount, sourceTag, skillId } = hit;
    if (!this.enabled || sourceTag !== BattleDamageSource.Skill || skillId === undefined || !(amount > 0))
      return;
    if (!this.seenCasts.add(castKey(hit, tick))) return;
    const shake = SHAKE_BY_EXECUTOR[this.executors.get(skillId) ?? ''] ?? USUAL_SHAKE;
    const left = Math.max(0, this.duration - this.age);
    const current = this.duration > 0 ? this.amplitude * (left / this.duration) ** 2 : 0;
    this.amplitude = Math.max(current, shake.amplitude);
    this.duration = Math.max(left, shake.seconds);
    this.age = 0;
  }

  update(seconds: number): { readonly x: number; readonly y: number } {
    if (Number.isFinite(seconds) && seconds > 0) this.age += seconds;
    const { enabled, age, duration } = this;
    if (!enabled || duration <= 0 || age >= duration) {
      this.stop();
      return { x: 0, y: 0 };
    }
    const envelope = this.amplitude * (1 - age / duration) ** 2;
    return { x: Math.cos(78 * age) * envelope, y: Math.sin(103 * age + 0.7) * envelope * 0.55 };
  }

  stop(): void {
    this.amplitude = 0;
    this.duration = 0;
    this.age = 0;
  }

  reset(): void {
    this.stop();
    this.seenCasts.clear();
  }
}

const FLUSH_SECONDS = 0.07;
const LEAN_SECONDS = 0.16;

/** Lets a struck figure flush and lean away from the blow. */
export class BattleHitRecoil {
  private age = LEAN_SECONDS;
  private away = 1;
  private sinceFlush = Number.POSITIVE_INFINITY;

  /** `flushPause`: the least seconds from one flush to the next. */
  constructor(private readonly flushPause = 0) {}

  /** `away` is 1 for a blow from the left, -1 for one from the right. */
  trigger(away: number): void {
    // Who is struck all the time would never stand upright again.
    if (this.age < LEAN_SECONDS) return;
    this.age = 0;
    this.away = away;
    if (this.sinceFlush >= this.flushPause) this.sinceFlush = 0;
  }

  advance(seconds: number): void {
    if (!Number.isFinite(seconds) || seconds <= 0) return;
    this.age = Math.min(LEAN_SECONDS, this.age + seconds);
    this.sinceFlush += seconds;
  }

  get flushed(): boolean {
    return this.sinceFlush < FLUSH_SECONDS;
  }

  /** To the right, from -1 to 1. */
  get lean(): number {
    return this.away * (1 - this.age / LEAN_SECONDS) ** 2;
  }
}

const PULSE_SECONDS = 0.2;
/** Seconds and size. */
export const HIT_PULSE_KEYS = [
  [0, 1],
  [1 / 12, 1.05],
  [0.1, 1.1],
  [PULSE_SECONDS, 1],
] as const;

/** Lets a struck figure swell and settle. */
export class BattleModelHitPulse {
  private age = PULSE_SECONDS;

  trigger(): void {
    if (this.age >= PULSE_SECONDS) this.age = 0;
  }

  advance(seconds: number): void {
    if (Number.isFinite(seconds) && seconds > 0) this.age = Math.min(PULSE_SECONDS, this.age + seconds);
  }

  get factor(): number {
    const { age } = this;
    if (age <= 0 || age >= PULSE_SECONDS) return 1;
    const next = HIT_PULSE_KEYS.findIndex(([time]) => time >= age);
    const [fromTime, from] = HIT_PULSE_KEYS[next - 1]!;
    const [toTime, to] = HIT_PULSE_KEYS[next]!;
    return from + ((to - from) * (age - fromTime)) / (toTime - fromTime);
  }

  get scale(): { readonly x: number; readonly y: number } {
    const { factor } = this;
    return { x: factor, y: factor };
  }

  reset(): void {
    this.age = PULSE_SECONDS;
  }
}
