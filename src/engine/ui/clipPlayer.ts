import type { AnimationClip, ClipTrack } from '../assets/plainAssets';
import { Component } from '../core/component';
import type { Node } from '../core/node';

declare module '../core/node' {
  interface NodeEvents {
    /** The clip of the player on this node has reached its end. */
    'clip-finished': AnimationClip;
  }
}

/** Plays animation clips on its node and the nodes below it. */
export class ClipPlayer extends Component {
  defaultClip: AnimationClip | null = null;
  #clip: AnimationClip | null = null;
  #tracks: { node: Node; track: ClipTrack }[] = [];
  #time = 0;

  get playing(): boolean {
    return this.#clip !== null;
  }

  /** Starts the default clip from its beginning and shows the first moment at once. */
  play(): void {
    const clip = this.defaultClip;
    this.#clip = clip;
    this.#time = 0;
    this.#tracks = [];
    if (!clip) return;
    for (const track of clip.tracks) {
      const node = track.path ? this.node.find(track.path) : this.node;
      if (node) this.#tracks.push({ node, track });
    }
    this.#show(0);
  }

  stop(): void {
    this.#clip = null;
    this.#tracks = [];
  }

  override update(dt: number): void {
    const clip = this.#clip;
    if (!clip) return;
    this.#time += dt;
    if (this.#time < clip.duration) {
      this.#show(this.#time);
    } else {
      this.#show(clip.duration);
      this.stop();
      this.node.emit('clip-finished', clip);
    }
  }

  #show(time: number): void {
    for (const { node, track } of this.#tracks) {
      if (node.isValid && track.keys.length > 0) node[track.property] = valueAt(track, time);
    }
  }
}

function valueAt({ keys }: ClipTrack, time: number): number {
  const next = keys.findIndex((key) => key.time > time);
  if (next === 0) return keys[0]!.value;
  if (next < 0) return keys.at(-1)!.value;
  const from = keys[next - 1]!;
  const to = keys[next]!;
  return from.value + ((to.value - from.value) * (time - from.time)) / (to.time - from.time);
}
