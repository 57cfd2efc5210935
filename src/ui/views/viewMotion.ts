/*
 * Animates a view through a wrapper node that takes its place under the host. The view sees two
 * animations, `enter` and `exit`; both lead to `run`, which tweens one shared `progress` record
 * and copies it to the wrapper at each update. Starting one stops the other, and an exit continues
 * from wherever a broken-off enter stood, because only the enter resets the record. `attach` moves
 * the wrapper to another host and keeps its size equal to that host's.
 */
import { isValid, Node, type Tween, tween, type Undo } from '../../engine';
import { type IAnimation, ViewMotionStyle } from './viewTypes';

interface MotionPreset {
  /** Seconds. */
  readonly enter: number;
  readonly exit: number;
  /** Where the enter starts; `y` is also where the exit ends. */
  readonly scale: number;
  readonly y: number;
  /**
   * Splits the enter in two: past full size first, then back to it.
   */
  readonly overshoot?: boolean;
}

/**
 * Styles without an entry here get the `Window` preset in the constructor of `ViewMotion`.
 */
export const VIEW_MOTION_PRESETS: Readonly<Partial<Record<ViewMotionStyle, MotionPreset>>> = {
  [ViewMotionStyle.Window]: { enter: 0.18, exit: 0.12, scale: 0.94, y: 0 },
  [ViewMotionStyle.Detail]: { enter: 0.12, exit: 0.09, scale: 0.97, y: 0 },
  [ViewMotionStyle.Reward]: { enter: 0.26, exit: 0.15, scale: 0.9, y: 0, overshoot: true },
  [ViewMotionStyle.Sheet]: { enter: 0.22, exit: 0.15, scale: 1, y: -32 },
};

/** One of the two animations of a motion, as the view sees it. */
class MotionStep implements IAnimation {
  private start: (() => void) | null = null;
  private end: (() => void) | null = null;

  constructor(private readonly run: (done: () => void) => void) {}

  onStart(callback: () => void): void {
    this.start = callback;
  }

  onEnd(callback: () => void): void {
    this.end = callback;
  }

  play(): void {
    // Taken out before anything runs: `end` belongs to this playback alone, and callbacks
    // registered from within `start` are kept for the next one.
    const { start, end } = this;
    this.start = null;
    this.end = null;
    start?.();
    this.run(() => end?.());
  }
}

/** Wraps a view in a node of its own and moves only that wrapper, whatever the view contains. */
export class ViewMotion {
  readonly root: Node;
  readonly enter: IAnimation = new MotionStep((done) => this.run(false, done));
  readonly exit: IAnimation = new MotionStep((done) => this.run(true, done));

  /**
   * Begins in the resting state, so an exit without an enter before it starts at full size and
   * opacity.
   */
  private readonly progress = { scale: 1, y: 0, alpha: 255 };
  private readonly preset: MotionPreset;
  private animation: Tween<ViewMotion['progress']> | null = null;
  private blocker: Node | null = null;
  private host: Node | null = null;
  private stopFollowing: Undo = () => {};
  private disposed = false;

  constructor(host: Node, view: Node, style: ViewMotionStyle) {
    this.preset = VIEW_MOTION_PRESETS[style] ?? VIEW_MOTION_PRESETS[ViewMotionStyle.Window]!;
    this.root = new Node('WindowMotion', { layer: view.layer });
    this.attach(host);
    this.root.addChild(view);
  }

  get exitDuration(): number {
    return this.preset.exit;
  }

  attach(host: Node): void {
    // Gives up the old host's size events before following the new one.
    this.stopFollowing();
    this.host = host;
    host.addChild(this.root);
    this.stopFollowing = host.on('size-changed', () => this.fit());
    this.fit();
  }

  /**
   * With `destroyRoot` false the wrapper and the view in it stay alive, and the caller has to deal
   * with them.
   */
  dispose(destroyRoot = true): void {
    if (this.disposed) return;
    this.disposed = true;
    this.animation?.stop();
    this.animation = null;
    this.blocker = null;
    this.stopFollowing();
    this.host = null;
    if (destroyRoot && isValid(this.root)) this.root.destroy();
  }

  private fit(): void {
    if (!isValid(this.root) || !isValid(this.host)) return;
    this.root.setSize(this.host.width, this.host.height);
    if (isValid(this.blocker)) this.blocker.setSize(this.root.width, this.root.height);
  }

  private run(closing: boolean, done: () => void): void {
    this.animation?.stop();
    this.animation = null;
    // After `dispose` neither animation runs, and `done` is not called.
    if (this.disposed || !isValid(this.root)) return;

    const { preset, progress } = this;
    if (closing) this.block();
    else {
      Object.assign(progress, { scale: preset.scale, y: preset.y, alpha: 0 });
      // Applied at once, so the view is not seen at full size before the first update.
      this.apply();
    }
    const onUpdate = () => this.apply();
    const animation = tween(progress);
    if (closing) {
      // Presets without a slide shrink to 0.97, whatever scale they entered with. `Sheet` keeps
      // scale 1 and slides to -32 instead.
      const scale = preset.y === 0 ? 0.97 : 1;
      animation.to(preset.exit, { scale, y: preset.y, alpha: 0 }, { easing: 'quadIn', onUpdate });
    } else if (preset.overshoot) {
      // `Reward` takes 0.26 * 0.7 = 0.182 s to reach 1.02 and 0.078 s to settle at 1. The first
      // leg leaves `y` alone, so a preset with a slide would move only in the second.
      animation
        .to(preset.enter * 0.7, { scale: 1.02, alpha: 255 }, { easing: 'quadOut', onUpdate })
        .to(preset.enter * 0.3, { scale: 1, y: 0, alpha: 255 }, { easing: 'sineOut', onUpdate });
    } else {
      animation.to(preset.enter, { scale: 1, y: 0, alpha: 255 }, { easing: 'cubicOut', onUpdate });
    }
    this.animation = animation
      .call(() => {
        // Cleared first, because `done` may dispose this motion or start the next animation.
        this.animation = null;
        if (!this.disposed && isValid(this.root)) done();
      })
      .start();
  }

  /** Lies above the view, so that nothing of it can be touched while it leaves. */
  private block(): void {
    const { width, height, layer } = this.root;
    this.blocker = new Node('ClosingInputBlocker', { width, height, layer });
    this.blocker.blocksTouches = true;
    this.root.addChild(this.blocker);
  }

  private apply(): void {
    if (!isValid(this.root)) return;
    const { scale, y, alpha } = this.progress;
    this.root.setScale(scale);
    this.root.setPosition(0, y);
    this.root.opacity = alpha;
  }
}
