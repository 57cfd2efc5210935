import { clamp } from '../../base/clamp';
import { type Canvas, isValid, Node, type Tween, tween } from '../../engine';
import { SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';

export enum MaskType {
  None = 0,
  Dark = 1,
}

/** Lies under the top-most window, over everything else, and reports taps as clicks of its node. */
export class UIMaskBase {
  maskType = MaskType.None;
  readonly node = new Node('Mask', { active: false });

  constructor(readonly canvas: Canvas) {
    this.node.blocksTouches = true;
    this.node.addComponent(QBButton, { transition: 'none' });
  }

  /** As large as the canvas, whatever the parent's size. */
  updateSize(parent: Node = this.canvas.node): void {
    const { node, canvas } = this;
    if (node.parent !== parent) parent.addChild(node);
    node.set({
      x: 0,
      y: 0,
      anchorX: 0.5,
      anchorY: 0.5,
      width: canvas.node.width,
      height: canvas.node.height,
    });
  }

  onShow(_opacity?: number, _duration?: number): void {}

  onHide(): void {}

  isValid(): boolean {
    return isValid(this.node) && isValid(this.canvas.node);
  }
}

/** Of 255, where a view does not say how dark it wants it. */
const DEFAULT_DARKNESS = 40000 / 255;

export class DarkMask extends UIMaskBase {
  readonly sprite: Sprite;
  readonly color = { r: 0, g: 0, b: 0, a: 255 };
  private animation: Tween<Node> | null = null;
  /** What the last fade aims at, -1 while hidden. */
  private target = -1;

  constructor(canvas: Canvas) {
    super(canvas);
    this.maskType = MaskType.Dark;
    const { r, g, b, a } = this.color;
    const frame = SpriteFrame.fromPixels(1, 1, [r, g, b, a]);
    this.sprite = this.node.addComponent(Sprite, { frame });
    this.node.on('destroyed', () => frame.destroy());
    this.node.opacity = 0;
    this.updateSize();
  }

  /** `opacity` from 0 to 1, or nothing for the usual darkness. */
  override onShow(opacity?: number, duration = 0.18): void {
    if (!isValid(this.node)) return;
    const target = opacity === undefined ? DEFAULT_DARKNESS : 255 * clamp(opacity, 0, 1);
    if (target === this.target) return;
    this.target = target;
    this.animation?.stop();
    this.animation = tween(this.node)
      .to(duration, { opacity: target })
      .call(() => {
        this.animation = null;
      })
      .start();
  }

  override onHide(): void {
    this.animation?.stop();
    this.animation = null;
    this.target = -1;
    if (isValid(this.node)) this.node.opacity = 0;
  }
}
