import { clamp } from '../../base/clamp';
import { Component } from '../core/component';
import type { Sprite } from './sprite';

/** Shows a share of a whole by the length of its bar, or by the filled part of a `filled` one. */
export class ProgressBar extends Component {
  /** The moving part; best anchored at the end from which it grows. */
  bar: Sprite | null = null;
  #totalLength = 0;
  #fill = 0;

  /** Length of the full bar; the width of this component's node when 0. */
  get totalLength(): number {
    return this.#totalLength || this.node.width;
  }
  set totalLength(value: number) {
    this.#totalLength = value;
    this.redraw();
  }

  /** The value, 0 to 1. Derived bars may map it to another fill. */
  get progress(): number {
    return this.#fill;
  }
  set progress(value: number) {
    this.fill = value;
  }

  /** The share that is shown. */
  get fill(): number {
    return this.#fill;
  }
  set fill(value: number) {
    const fill = clamp(value || 0, 0, 1);
    if (this.#fill === fill) return;
    this.#fill = fill;
    this.redraw();
  }

  override onLoad(): void {
    this.redraw();
  }

  override onResize(): void {
    this.redraw();
  }

  protected redraw(): void {
    const { bar } = this;
    if (!bar?.isValid) return;
    if (bar.kind === 'filled') bar.fillRange = this.#fill;
    else bar.node.width = this.totalLength * this.#fill;
  }
}
