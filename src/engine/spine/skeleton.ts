import { type Attachment, MixFrom, type Slot, Spine, type TrackEntry } from '@esotericsoftware/spine-pixi-v8';
import { Component } from '../core/component';
import { channels } from '../draw/color';
import type { SkeletonData } from './skeletonData';

export type { Attachment, Slot, TrackEntry };

/**
 * Draws and moves a skeleton on its node. There are three ways to drive it: it runs by itself at `timeScale`;
 * it runs while `trackTime` of its entry is written every frame; or, at time scale 0, the owner calls
 * `setToSetupPose`, writes `trackTime` and calls `apply`.
 *
 * `entry.listener = { complete }` hears when that entry reaches its end. Such a handler may start another
 * clip, change the data or destroy the node.
 */
export class Skeleton extends Component {
  /** Played in a loop whenever data that has it is set. */
  defaultAnimation = '';
  timeScale = 1;
  paused = false;

  #data: SkeletonData | null = null;
  #spine: Spine | null = null;
  #color = '#ffffff';
  #changed = true;
  #entry: TrackEntry | null = null;
  #time = 0;
  #applying = false;
  /** Replaced while it was being posed; it goes right after. */
  #retired: Spine[] = [];

  get skeletonData(): SkeletonData | null {
    return this.#data;
  }

  /** Drops the tracks and shows the setup pose, also when the data is the same. Throws when it cannot be read. */
  set skeletonData(data: SkeletonData | null) {
    const runtime = data?.runtime;
    this.#drop();
    this.#data = data;
    if (!runtime || !this.isValid) return;
    const spine = new Spine({ skeletonData: runtime, autoUpdate: false, darkTint: false });
    spine.state.data.defaultMix = 0;
    this.#spine = this.node.addVisual(spine);
    this.#tint();
    spine.visible = this.enabled;
    if (this.defaultAnimation && data?.findAnimation(this.defaultAnimation)) {
      this.setAnimation(0, this.defaultAnimation, true);
    }
    this.apply();
  }

  /** Tints everything; its opacity counts too. */
  get color(): string {
    return this.#color;
  }

  set color(value: string) {
    if (this.#color === value) return;
    this.#color = value;
    this.#tint();
  }

  /** Starts a clip at once, without a cross-fade. Nothing for an unknown clip or without data. */
  setAnimation(track: number, name: string, loop: boolean): TrackEntry | null {
    const spine = this.#spine;
    const animation = spine?.skeleton.data.findAnimation(name);
    if (!animation) return null;
    this.#changed = true;
    const { state, skeleton } = spine!;
    const before = track === 0 ? state.getTrack(0) : null;
    if (before) {
      // Undone here, what the last clip moved need not be blended out, which costs more than a whole pose.
      before.animation?.apply(skeleton, 0, 0, false, null, 0, MixFrom.setup, false, true, false);
      state.clearTrack(0);
    }
    return state.setAnimation(track, animation, loop);
  }

  /** What plays on a track. */
  getCurrent(track = 0): TrackEntry | null {
    return this.#spine?.state.getTrack(track) ?? null;
  }

  /** Stops all clips; the pose stays. */
  clearTracks(): void {
    this.#spine?.state.clearTracks();
  }

  /** Bones, slots and attachments as the file has them. The next `apply` or frame shows it. */
  setToSetupPose(): void {
    this.#spine?.skeleton.setupPose();
    this.#changed = true;
  }

  /** Poses the skeleton after `step` seconds more; by default as its tracks stand. */
  apply(step = 0): void {
    const spine = this.#spine;
    if (!spine || this.#applying) return;
    this.#applying = true;
    this.#changed = false;
    try {
      spine.update(step);
    } finally {
      this.#applying = false;
      for (const old of this.#retired) old.destroy();
      this.#retired.length = 0;
    }
    // A handler put other data in: it has to be posed before it is drawn.
    if (this.#spine !== spine) this.apply();
    this.#entry = this.getCurrent();
    this.#time = this.#entry?.trackTime ?? 0;
  }

  findSlot(name: string): Slot | null {
    return this.#spine?.skeleton.findSlot(name) ?? null;
  }

  /** An attachment that the default skin holds for a slot. */
  getAttachment(slot: string, name: string): Attachment | null {
    return this.findSlot(slot) && this.#spine!.skeleton.getAttachment(slot, name);
  }

  /** Puts an attachment into a slot, or empties it; false when there is no such slot or attachment. */
  setAttachment(slot: string, name: string | null): boolean {
    if (!this.findSlot(slot) || (name !== null && !this.getAttachment(slot, name))) return false;
    this.#spine!.skeleton.setAttachment(slot, name as string);
    this.#changed = true;
    return true;
  }

  /** Moves on with the frame, after everything that may have written `trackTime`. */
  override lateUpdate(dt: number): void {
    if (!this.#spine || this.paused) return;
    const step = dt * this.timeScale;
    // A still skeleton costs nothing: it was posed when its owner last moved it.
    if (step === 0 && !this.#changed) {
      const entry = this.getCurrent();
      if (entry === this.#entry && (entry?.trackTime ?? 0) === this.#time) return;
    }
    this.apply(step);
  }

  override onEnable(): void {
    if (this.#spine) this.#spine.visible = true;
  }

  override onDisable(): void {
    if (this.#spine) this.#spine.visible = false;
  }

  override onDestroy(): void {
    this.#drop();
    this.#data = null;
  }

  override copyFrom(source: this, remap: <V>(value: V) => V): void {
    super.copyFrom(source, remap);
    this.color = source.#color;
    this.skeletonData = source.#data;
  }

  #tint(): void {
    if (!this.#spine) return;
    const { r, g, b, a } = channels(this.#color);
    this.#spine.tint = (r << 16) | (g << 8) | b;
    this.#spine.alpha = a / 255;
  }

  #drop(): void {
    const spine = this.#spine;
    if (!spine) return;
    this.#spine = null;
    this.#entry = null;
    this.#changed = true;
    this.node.removeVisual(spine);
    if (this.#applying) this.#retired.push(spine);
    else spine.destroy();
  }
}
