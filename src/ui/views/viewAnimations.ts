/*
 * Lets a view bring its own enter or exit animation as a component on its node. Once enabled, the
 * component puts itself into the view's matching slot; the view then registers its start and end
 * callbacks and calls `play`, which reports back through them. Callbacks are used up by a report,
 * so they have to be registered again before the next `play`.
 */
import { Component, isValid, type Node, stopTweensOf, type Tween, tween, type Undo } from '../../engine';
import type { AnimationClip } from '../../engine/assets';
import { ClipPlayer } from '../../engine/ui';
import { ViewBase } from './viewBase';
import type { IAnimation } from './viewTypes';

export enum AnimationType {
  Enter = 0,
  Exit = 1,
}

/**
 * An animation on a view's own node. Whenever it is enabled it becomes the view's enter or exit animation; views
 * with a window motion keep theirs.
 */
export abstract class AnimationBase extends Component implements IAnimation {
  animationType = AnimationType.Enter;
  private _onStart: (() => void) | null = null;
  private _onEnd: (() => void) | null = null;

  abstract play(): void;

  onStart(callback: () => void): void {
    this._onStart = callback;
  }

  onEnd(callback: () => void): void {
    this._onEnd = callback;
  }

  override onEnable(): void {
    // Needs a `ViewBase` on the same node. Of two components with the same `animationType`, the
    // one enabled last holds the slot.
    const view = this.node.getComponent(ViewBase)!;
    if (this.animationType === AnimationType.Enter) view.EnterAnimation = this;
    else view.ExitAnimation = this;
  }

  override onDestroy(): void {
    this._onStart = null;
    this._onEnd = null;
  }

  protected onStartCallBack(): void {
    // Taken out before the call, so that a callback registered from within it is not wiped
    // afterwards.
    const callback = this._onStart;
    this._onStart = null;
    this.run(callback, 'OnStart');
  }

  protected onEndCallBack(): void {
    const callback = this._onEnd;
    this._onEnd = null;
    this.run(callback, 'OnEnd');
  }

  private run(callback: (() => void) | null, name: string): void {
    // On a destroyed node the callback is dropped. An exception ends here in the log, which is why
    // `ViewBase.hide` passes errors of its hooks to `failed`.
    if (!callback || !isValid(this.node)) return;
    try {
      callback();
    } catch (error) {
      console.error(`[AnimationBase] Error setting ${name} callback:`, error);
    }
  }
}

export class AlphaAnimation extends AnimationBase {
  /** 0 to 1. */
  from = 1;
  to = 1;
  duration = 2;
  private animation: Tween<Node> | null = null;

  override play(): void {
    const { node } = this;
    // Set at once, so the view does not flash at its old opacity before the first tween step. From
    // 0 to 1 it runs from 0 to 255 and stands at 127.5 halfway.
    node.opacity = 255 * this.from;
    stopTweensOf(node);
    this.onStartCallBack();
    this.animation = tween(node)
      .to(this.duration, { opacity: 255 * this.to }, { easing: 'sineInOut' })
      .call(() => {
        this.animation = null;
        this.onEndCallBack();
      })
      .start();
  }

  override onDestroy(): void {
    this.animation?.stop();
    super.onDestroy();
  }
}

export class ClipAnimation extends AnimationBase {
  clip: AnimationClip | null = null;
  private stopListening: Undo = () => {};

  override play(): void {
    const { node } = this;
    const player = node.getComponent(ClipPlayer) ?? node.addComponent(ClipPlayer);
    player.defaultClip = this.clip;
    this.onStartCallBack();
    // Drops the listener of an earlier playback, so a replay reports its end once. The new one is
    // in place before the player starts.
    this.stopListening();
    this.stopListening = node.on('clip-finished', () => this.onEndCallBack(), { once: true });
    player.play();
  }

  override onDestroy(): void {
    this.stopListening();
    super.onDestroy();
  }
}
