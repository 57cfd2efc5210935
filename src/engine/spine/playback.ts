import type { Clip } from './clip';
import { Pose } from './pose';
import type { Rig } from './rig';

/** A clip as it plays on a track. */
export class TrackEntry {
  readonly animation: Clip;
  readonly loop: boolean;
  timeScale = 1;
  /** Seconds since the clip began, rounds of a loop included. May be written. */
  trackTime = 0;
  listener: { complete?(): void } | null = null;
  #rounds = 0;

  constructor(animation: Clip, loop: boolean) {
    this.animation = animation;
    this.loop = loop;
  }

  /** The moment of the clip that is shown: a loop begins anew, anything else holds its last pose. */
  get moment(): number {
    const { trackTime, loop } = this;
    const { duration } = this.animation;
    return loop && duration > 0 ? trackTime % duration : Math.min(trackTime, duration);
  }

  /** Whether the end was reached since the last question. */
  takeEnd(): boolean {
    const { trackTime, loop } = this;
    const { duration } = this.animation;
    const rounds = loop && duration > 0 ? Math.floor(trackTime / duration) : Number(trackTime >= duration);
    const ended = rounds > this.#rounds;
    this.#rounds = rounds;
    return ended;
  }
}

/** The clips that run on a skeleton, and the pose that they give it. */
export class Playback {
  readonly rig: Rig;
  readonly pose: Pose;
  /** Later ones change what earlier ones did. */
  readonly #tracks: (TrackEntry | null)[] = [];

  /** The pose that is left behind, and how long that takes. */
  #before: Float32Array | null = null;
  #blend = 0;
  #blended = 0;

  constructor(rig: Rig) {
    this.rig = rig;
    this.pose = new Pose(rig);
  }

  entryOf(track: number): TrackEntry | null {
    return this.#tracks[track] ?? null;
  }

  /** Takes `blend` seconds to come from the present pose to the clip's, if another one is playing. */
  play(track: number, clip: Clip, loop: boolean, blend: number): TrackEntry {
    this.#blend = this.entryOf(track) ? blend : 0;
    this.#blended = 0;
    if (this.#blend > 0) {
      this.#before ??= new Float32Array(this.pose.channels.length);
      this.#before.set(this.pose.channels);
    }
    const entry = new TrackEntry(clip, loop);
    while (this.#tracks.length < track) this.#tracks.push(null);
    this.#tracks[track] = entry;
    return entry;
  }

  /** The pose stays. */
  stop(): void {
    this.#tracks.length = 0;
    this.#blend = 0;
  }

  reset(): void {
    this.pose.reset();
    this.#blend = 0;
  }

  /** Poses the skeleton as its clips stand after `seconds` more. */
  advance(seconds: number): void {
    const { pose } = this;
    if (this.#tracks.length > 0) pose.release();
    for (const entry of this.#tracks) {
      if (!entry) continue;
      entry.trackTime += seconds * entry.timeScale;
      entry.animation.apply(pose, entry.moment);
    }
    if (this.#blend > 0) {
      this.#blended += seconds;
      if (this.#blended < this.#blend) pose.blendFrom(this.#before!, this.#blended / this.#blend);
      else this.#blend = 0;
    }
    pose.updateMatrices();
  }

  /** Tells whoever listens for the ends of clips; they may start others. */
  tellEnds(): void {
    for (const entry of this.#tracks) {
      if (entry?.takeEnd()) entry.listener?.complete?.();
    }
  }
}
