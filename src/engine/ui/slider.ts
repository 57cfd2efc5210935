import { clamp } from '../../base/clamp';
import { type Undo, undoAll } from '../../base/undo';
import { Component } from '../core/component';
import type { Node } from '../core/node';
import type { NodeTouch } from '../input/touch';

declare module '../core/node' {
  interface NodeEvents {
    /** The player moved the slider on this node; its new progress. */
    slide: number;
  }
}

/** A handle that the player moves along the node's width. */
export class Slider extends Component {
  /** A child of the slider's node. */
  handle: Node | null = null;
  #progress = 0;
  #undos: Undo[] = [];

  /** 0 at the left end, 1 at the right. */
  get progress(): number {
    return this.#progress;
  }
  set progress(value: number) {
    this.#progress = clamp(value || 0, 0, 1);
    this.#place();
  }

  override onEnable(): void {
    this.node.isControl = true;
    const follow = (touch: NodeTouch) => this.#follow(touch);
    this.#undos = [this.node.on('touch-start', follow), this.node.on('touch-move', follow)];
    this.#place();
  }

  override onDisable(): void {
    undoAll(this.#undos);
  }

  override onResize(): void {
    this.#place();
  }

  #follow(touch: NodeTouch): void {
    const { x, width } = this.node.localBox;
    if (width === 0) return;
    const progress = clamp((this.node.toLocal(touch.x, touch.y).x - x) / width, 0, 1);
    if (progress === this.#progress) return;
    this.progress = progress;
    this.node.emit('slide', progress);
  }

  #place(): void {
    const { x, width } = this.node.localBox;
    if (this.handle) this.handle.x = x + width * this.#progress;
  }
}
