import type { Attachment } from './attachment';
import type { Pose } from './pose';
import { NOT_YET, type Timing } from './timing';

export interface Timeline {
  apply(pose: Pose, time: number): void;
}

/** A clip of a skeleton: what it changes, and when. */
export class Clip {
  #timelines: readonly Timeline[] | null = null;

  /** `duration` is the time of the last key, in seconds. */
  constructor(
    readonly name: string,
    readonly duration: number,
    private readonly read: () => readonly Timeline[],
  ) {}

  /** Read at the first use and kept: of a hero's many clips most screens play one. */
  get timelines(): readonly Timeline[] {
    if (!this.#timelines) {
      // One that cannot be read says so once, not in every frame, and then moves nothing.
      this.#timelines = [];
      this.#timelines = this.read();
    }
    return this.#timelines;
  }

  apply(pose: Pose, time: number): void {
    for (const timeline of this.timelines) timeline.apply(pose, time);
  }
}

/** Channels whose keys lie at the same times and follow the same curves: their moment is looked up once for all. */
export class ChannelTimeline implements Timeline {
  readonly timing: Timing;
  readonly #channels: Uint16Array;
  /** By key, then by channel. */
  readonly #values: Float32Array;

  constructor(timing: Timing, channels: readonly number[], values: readonly number[]) {
    this.timing = timing;
    this.#channels = Uint16Array.from(channels);
    this.#values = Float32Array.from(values);
  }

  apply(pose: Pose, time: number): void {
    const { timing } = this;
    const piece = timing.pieceAt(time);
    if (piece === NOT_YET) return;
    const into = pose.channels;
    const channels = this.#channels;
    const values = this.#values;
    const width = channels.length;
    const share = timing.shareOf(piece, time);
    const key = timing.keyOf(piece) * width;
    if (share === 0) {
      for (let i = 0; i < width; i++) into[channels[i]!] = values[key + i]!;
      return;
    }
    for (let i = 0; i < width; i++) {
      const from = values[key + i]!;
      into[channels[i]!] = from + (values[key + width + i]! - from) * share;
    }
  }
}

export class AttachmentTimeline implements Timeline {
  readonly timing: Timing;
  readonly #slot: number;
  readonly #attachments: readonly (Attachment | null)[];

  constructor(timing: Timing, slot: number, attachments: readonly (Attachment | null)[]) {
    this.timing = timing;
    this.#slot = slot;
    this.#attachments = attachments;
  }

  apply(pose: Pose, time: number): void {
    const piece = this.timing.pieceAt(time);
    if (piece !== NOT_YET) pose.attachments[this.#slot] = this.#attachments[this.timing.keyOf(piece)]!;
  }
}

export class OrderTimeline implements Timeline {
  readonly timing: Timing;
  readonly #orders: readonly Uint16Array[];

  constructor(timing: Timing, orders: readonly Uint16Array[]) {
    this.timing = timing;
    this.#orders = orders;
  }

  apply(pose: Pose, time: number): void {
    const piece = this.timing.pieceAt(time);
    if (piece !== NOT_YET) pose.order = this.#orders[this.timing.keyOf(piece)]!;
  }
}
