/*
 * Covers the canvas and blocks touches while something loads, and shows how far the load has come.
 * The base class keeps the node, its size and its visibility; the subclass draws a bar with a
 * percentage and restarts a timer at each report. The node is neither attached to the canvas nor
 * resized by itself: the owner adds it to the tree and calls `updateSize` when the canvas changes.
 */
import { clamp } from '../../base/clamp';
import type { Undo } from '../../base/undo';
import { wallTimers } from '../../base/wallTimers';
import { BundleName } from '../../core/config/constants';
import { text } from '../../core/text/text';
import { type Canvas, isValid, Node } from '../../engine';
import { assets } from '../../engine/assets';
import { Graphics, Label } from '../../engine/ui';
import { colors, fonts } from '../kit/theme';
import { ColorField } from '../widgets/colorField';
import { loadingPlace } from '../widgets/loadingPlace';

/** Covers the screen while the prefab of a view is on its way. */
export abstract class ViewLoadingUIBase {
  canvas: Canvas | null;
  node: Node;
  protected _disposed = false;

  constructor(canvas: Canvas) {
    this.canvas = canvas;
    // Starts hidden, so creating the overlay ahead of the first load covers nothing.
    this.node = new Node('ViewLoadingUI', { active: false });
    this.node.blocksTouches = true;
    this.updateSize();
  }

  /** `ratio` from 0 to 1; also called while the overlay is hidden. */
  abstract updateProgress(ratio: number): void;

  show(): void {
    if (!this._disposed && isValid(this.node)) this.node.active = true;
  }

  hide(): void {
    if (!this._disposed && isValid(this.node)) this.node.active = false;
  }

  updateSize(): void {
    // `dispose` sets the canvas to null, hence the optional access.
    if (this._disposed || !isValid(this.canvas?.node) || !isValid(this.node)) return;
    this.node.setSize(this.canvas.node.width, this.canvas.node.height);
  }

  dispose(): void {
    if (this._disposed) return;
    this._disposed = true;
    if (isValid(this.node)) this.node.destroy();
    this.canvas = null;
  }
}

/** Milliseconds without any progress, after which the player is told what helps. */
const SLOW_MS = 20_000;
const SLOW = '网络似乎很慢。请检查网络，或重新打开游戏。';

const BAR = { width: 420, height: 10, radius: 5, y: -42 } as const;

/** The cover of everything that loads, with a bar. */
export class CustomViewLoadingUI extends ViewLoadingUIBase {
  readonly tipLabel: Label;
  readonly progressGraphics: Graphics;
  private stopWaiting: Undo = () => {};

  constructor(canvas: Canvas) {
    super(canvas);
    this.node.addComponent(ColorField, { fillColor: 'rgb(8,10,18)' });
    // A game whose first pictures are missing still has the bar.
    if (assets.getBundle(BundleName.Resources)) loadingPlace(this.node);
    const track = this.drawing('ProgressTrack');
    track.fillColor = 'rgba(255,255,255,0.176)';
    // Centred on its node: the track reaches from -210 to 210, and the fill starts at the same
    // left end.
    track.roundRect(-BAR.width / 2, -BAR.height / 2, BAR.width, BAR.height, BAR.radius).fill();
    this.progressGraphics = this.drawing('ProgressFill');
    this.progressGraphics.fillColor = colors.accent;

    const tip = this.node.addChild(new Node('TipLabel', { y: -92, width: this.node.width, height: 48 }));
    this.tipLabel = tip.addComponent(Label, {
      fit: 'none',
      font: fonts.body,
      fontSize: 26,
      lineHeight: 34,
      color: 'rgb(235,238,245)',
    });
    // The node is still inactive here, so this draws 0 % without starting the timer.
    this.updateProgress(0);
  }

  override show(): void {
    // Read before `super.show()` changes it. An overlay that is already visible keeps its bar when
    // a second load asks for it.
    const appears = !this.node.active;
    super.show();
    // Not with what the last load ended on.
    if (appears) this.updateProgress(0);
  }

  override hide(): void {
    // Otherwise the hint could still be written into the hidden label.
    this.stopWaiting();
    super.hide();
  }

  override dispose(): void {
    this.stopWaiting();
    super.dispose();
  }

  override updateProgress(ratio: number): void {
    if (this._disposed) return;
    // A ratio of 0.5 gives a fill 210 wide and 50 %. The percentage is rounded down, so 0.999
    // still reads 99 and 100 appears only at the full ratio.
    const share = clamp(ratio, 0, 1);
    this.progressGraphics.clear();
    if (share > 0) {
      this.progressGraphics
        .roundRect(-BAR.width / 2, -BAR.height / 2, BAR.width * share, BAR.height, BAR.radius)
        .fill();
    }
    const progress = text('common_loading_progress', { progress: Math.floor(share * 100) });
    this.tipLabel.text = progress;
    // Any report restarts the wait, even one with an unchanged ratio. A hidden overlay draws but
    // does not wait.
    this.stopWaiting();
    if (!this.node.active) return;
    this.stopWaiting = wallTimers.after(SLOW_MS, () => {
      // Adds the hint below the percentage of this report; the next report replaces both lines.
      this.tipLabel.text = `${progress}\n${SLOW}`;
    });
  }

  private drawing(name: string): Graphics {
    return this.node.addChild(new Node(name, { y: BAR.y })).addComponent(Graphics);
  }
}
