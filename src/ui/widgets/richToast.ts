import { isValid, type Node } from '../../engine';
import type { RichText } from '../../engine/ui';
import { ToastBase } from './toastBase';

/** Width for which toasts are drawn. */
const WIDTH = 720;
const TEXT_WIDTH = 660;
const LOWEST = 88;
/** Above and below the text together. */
const PADDING = 28;
const GAP = 8;
/** A toast starts this much below its place. */
const ENTER = 12;
/** Share of the way to its place that is left after one second is e to the minus this. */
const APPROACH = 12;

/** A strip that eases in, holds, then rises and fades. */
export class RichToast extends ToastBase {
  static override prefabPath = 'Toast/RichToast';

  /** Seconds from the first to the last moment. */
  duration = 1.8;
  /** Seconds before it rises and fades. */
  delay = 1.2;
  uiOpacity: Node | null = null;
  richText: RichText | null = null;
  outlineTransform: Node | null = null;
  innerTransform: Node | null = null;

  private _elapsedTime = 0;
  private _startY = 32;
  private readonly _speed = 60;
  private _height = 0;
  private _widthScale = 1;

  override init(message: string): void {
    const { node } = this;
    this._widthScale = (node.parent?.width || WIDTH) / WIDTH;
    this._startY = 32 * this._widthScale;
    node.setScale(this._widthScale);
    node.y = this._startY - ENTER * this._widthScale;
    if (this.richText) {
      this.richText.maxWidth = TEXT_WIDTH;
      this.richText.text = `<outline color=#16161a width=3>${message}</outline>`;
    }
    this._height = Math.max(LOWEST, (this.richText?.textHeight ?? 0) + PADDING);
    node.setSize(WIDTH, this._height);
    this.outlineTransform?.setSize(WIDTH, this._height);
    if (this.innerTransform) this.innerTransform.active = false;
  }

  override onBeforeNewEnqueued(): void {
    this._startY += (this._height + GAP) * this._widthScale;
  }

  override tick(deltaSeconds: number): void {
    this._elapsedTime += deltaSeconds;
    const rising = Math.max(0, this._elapsedTime - this.delay);
    const target = this._startY + rising * this._speed * this._widthScale;
    this.node.y += (target - this.node.y) * Math.min(1, APPROACH * deltaSeconds);
    if (!isValid(this.uiOpacity)) return;
    this.uiOpacity.opacity = 255 * Math.max(0, 1 - rising / Math.max(0.01, this.duration - this.delay));
  }

  override isEnd(): boolean {
    return this._elapsedTime > this.duration;
  }
}
