import { clamp } from '../../base/clamp';
import { Component, isValid, type Node } from '../../engine';

const FADE_IN = 0.12;
const FADE_OUT = 0.25;
/** A long frame must not skip the banner. */
const LONGEST_STEP = 0.1;

/** Fades a banner of a screen in, holds it and fades it out again. */
export class TransientBanner extends Component {
  /** What fades; it may be a part of the banner. */
  opacity: Node | null = null;
  private hold = 1.4;
  /** Seconds since `play`; -1 while idle. */
  private elapsed = -1;

  play(hold = 1.4): void {
    if (!isValid(this.node) || !isValid(this.opacity)) return;
    this.hold = hold;
    this.elapsed = 0;
    this.node.active = true;
    this.opacity.opacity = 0;
  }

  hide(): void {
    this.elapsed = -1;
    if (isValid(this.node)) this.node.active = false;
  }

  override onDisable(): void {
    this.hide();
  }

  override update(dt: number): void {
    if (this.elapsed < 0 || !isValid(this.opacity)) return;
    this.elapsed += clamp(dt, 0, LONGEST_STEP);
    const left = FADE_IN + this.hold + FADE_OUT - this.elapsed;
    this.opacity.opacity = 255 * Math.max(0, Math.min(1, this.elapsed / FADE_IN, left / FADE_OUT));
    if (left <= 0) this.hide();
  }
}
