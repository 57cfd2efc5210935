import { Component } from '../core/component';
import { channels } from '../draw/color';
import { FigureView } from './figureView';
import type { TrackEntry } from './playback';
import type { SkeletonData } from './skeletonData';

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
  /** Keeps its pose for the moment; the time that it misses counts once it is let go. */
  held = false;
  /** Seconds in which a clip takes over from the one before it. At time scale 0 it does so at once. */
  blendSeconds = 0;

  #data: SkeletonData | null = null;
  #view: FigureView | null = null;
  #color = '#ffffff';
  #glows = false;
  #changed = true;
  #entry: TrackEntry | null = null;
  #time = 0;
  #missed = 0;
  #applying = false;

  get skeletonData(): SkeletonData | null {
    return this.#data;
  }

  /** Drops the tracks and shows the setup pose, also when the data is the same. Throws when it cannot be read. */
  set skeletonData(data: SkeletonData | null) {
    const rig = data?.rig;
    this.#drop();
    this.#data = data;
    if (!rig || !this.isValid) return;
    const view = this.node.addVisual(new FigureView(rig));
    this.#view = view;
    this.#tint();
    view.glows = this.#glows;
    view.visible = this.enabled;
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

  /** Shines in its colours, like a ghost. */
  get glows(): boolean {
    return this.#glows;
  }

  set glows(value: boolean) {
    if (this.#glows === value) return;
    this.#glows = value;
    if (this.#view) this.#view.glows = value;
  }

  /** Starts a clip. Nothing for an unknown one or without data. */
  setAnimation(track: number, name: string, loop: boolean): TrackEntry | null {
    const playback = this.#view?.playback;
    const clip = playback?.rig.clips.find((one) => one.name === name);
    if (!clip) return null;
    this.#changed = true;
    this.#missed = 0;
    return playback!.play(track, clip, loop, this.timeScale === 0 ? 0 : this.blendSeconds);
  }

  /** What plays on a track. */
  getCurrent(track = 0): TrackEntry | null {
    return this.#view?.playback.entryOf(track) ?? null;
  }

  /** Stops all clips; the pose stays. */
  clearTracks(): void {
    this.#view?.playback.stop();
  }

  /** Bones, slots and attachments as the file has them. The next `apply` or frame shows it. */
  setToSetupPose(): void {
    this.#view?.playback.reset();
    this.#changed = true;
  }

  /** Poses the skeleton after `step` seconds more; by default as its tracks stand. */
  apply(step = 0): void {
    const view = this.#view;
    if (!view || this.#applying) return;
    this.#applying = true;
    this.#changed = false;
    try {
      view.playback.advance(step);
      view.playback.tellEnds();
      // A handler began another clip, which shows from this frame on.
      if (this.#changed && this.#view === view) view.playback.advance(0);
      view.redraw();
    } finally {
      this.#applying = false;
    }
    // A handler put other data in: it has to be posed before it is drawn.
    if (this.#view !== view) this.apply();
    this.#entry = this.getCurrent();
    this.#time = this.#entry?.trackTime ?? 0;
  }

  /** Puts an attachment into a slot, or empties it; false when there is no such slot or attachment. */
  setAttachment(slot: string, name: string | null): boolean {
    const playback = this.#view?.playback;
    const place = playback?.rig.slots.findIndex((one) => one.name === slot) ?? -1;
    if (place < 0) return false;
    const attachment = name === null ? null : playback!.rig.slots[place]!.attachments.get(name);
    if (attachment === undefined) return false;
    playback!.pose.wear(place, attachment);
    this.#changed = true;
    return true;
  }

  /** Moves on with the frame, after everything that may have written `trackTime`. */
  override lateUpdate(dt: number): void {
    if (!this.#view || this.paused) return;
    this.#missed += dt * this.timeScale;
    if (this.held) return;
    const step = this.#missed;
    this.#missed = 0;
    // A still skeleton costs nothing: it was posed when its owner last moved it.
    if (step === 0 && !this.#changed) {
      const entry = this.getCurrent();
      if (entry === this.#entry && (entry?.trackTime ?? 0) === this.#time) return;
    }
    this.apply(step);
  }

  override onEnable(): void {
    if (this.#view) this.#view.visible = true;
  }

  override onDisable(): void {
    if (this.#view) this.#view.visible = false;
  }

  override onDestroy(): void {
    this.#drop();
    this.#data = null;
  }

  #tint(): void {
    if (!this.#view) return;
    const { r, g, b, a } = channels(this.#color);
    this.#view.tint = [r / 255, g / 255, b / 255, a / 255];
  }

  #drop(): void {
    const view = this.#view;
    if (!view) return;
    this.#view = null;
    this.#entry = null;
    this.#changed = true;
    this.node.removeVisual(view);
  }
}
