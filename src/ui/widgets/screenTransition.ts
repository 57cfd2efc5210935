/*
 * Fades a touch-blocking node in to hide a screen change and out again to end it. Both directions
 * share one animation and one pending promise, so starting a fade, disposing or destroying first
 * stops the previous one and settles its promise with false. Nobody awaiting a fade is left
 * hanging.
 */
import { Component, isValid, type Node, type Tween, tween } from '../../engine';
import { coverNode } from './coverNode';
import { loadingPlace } from './loadingPlace';

const SECONDS = 0.15;

/** The cover between two screens. It swallows every touch while it exists, seen or not. */
export class ScreenTransition extends Component {
  private animation: Tween<Node> | null = null;
  private settle: ((completed: boolean) => void) | null = null;

  static create(parent: Node): ScreenTransition {
    const node = coverNode('ScreenTransition', parent);
    node.blocksTouches = true;
    node.opacity = 0;
    loadingPlace(node);
    return node.addComponent(ScreenTransition);
  }

  /** False when something interrupted the fade. */
  cover(): Promise<boolean> {
    return this.fade(255);
  }

  /** The cover is gone afterwards, in any case. */
  async reveal(): Promise<boolean> {
    const completed = await this.fade(0);
    // Disposing during the fade has already destroyed the node, so it is checked again after the
    // wait.
    if (isValid(this.node)) this.node.destroy();
    return completed;
  }

  dispose(): void {
    this.stop();
    if (isValid(this.node)) this.node.destroy();
  }

  override onDestroy(): void {
    this.stop();
  }

  private fade(opacity: number): Promise<boolean> {
    this.stop();
    if (!isValid(this.node)) return Promise.resolve(false);
    return new Promise((resolve) => {
      this.settle = resolve;
      this.animation = tween(this.node)
        .to(SECONDS, { opacity }, { easing: 'sineInOut' })
        .call(() => this.finish(true))
        .start();
    });
  }

  private stop(): void {
    this.animation?.stop();
    this.finish(false);
  }

  private finish(completed: boolean): void {
    // Cleared before the call so a promise is settled once; a stop after a finished fade finds
    // nothing to settle.
    const { settle } = this;
    this.animation = null;
    this.settle = null;
    settle?.(completed);
  }
}
