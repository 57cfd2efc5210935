import { clamp } from '../../base/clamp';
import { Node } from '../../engine';
import { SpriteFrame } from '../../engine/assets';
import type { Skeleton } from '../../engine/spine';
import { channels, Sprite } from '../../engine/ui';
import { discard } from './viewSpace';

/** Models are drawn at this scale when nothing makes them larger or smaller. */
export const MODEL_SCALE = 0.26;

const BODY_SHARE = 0.65;
const NARROWEST = 72;
const WIDEST = 140;
const UNKNOWN_WIDTH = 96;

const HEIGHT_SHARE = 0.3;

/** Opacities of six ellipses, each smaller than the one under it: the middle is darkest. */
const ALPHAS = [8, 16, 24, 34, 44, 54];

const PICTURE = { width: 140, height: 42 } as const;

let picture: SpriteFrame | null = null;

/** One picture serves all shadows: shapes of their own would each be drawn apart. */
function shadowPicture(): SpriteFrame {
  if (picture?.isValid) return picture;
  const { width, height } = PICTURE;
  const pixels = new Uint8Array(4 * width * height);
  for (let i = 0; i < width * height; i++) {
    const x = (2 * ((i % width) + 0.5)) / width - 1;
    const y = (2 * (Math.floor(i / width) + 0.5)) / height - 1;
    const reach = Math.hypot(x, y);
    let light = 1;
    ALPHAS.forEach((alpha, ring) => {
      // Edges fade over two pixels.
      const inside = clamp(((1 - 0.1 * ring - reach) * width) / 4 + 0.5, 0, 1);
      light *= 1 - (inside * alpha) / 255;
    });
    pixels.set([8, 6, 12, Math.round(255 * (1 - light))], 4 * i);
  }
  picture = SpriteFrame.fromPixels(width, height, pixels);
  return picture;
}

export interface FootShadowView {
  /** Its owner moves, scales and fades it. */
  readonly node: Node;
  readonly sprite: Sprite;
}

/** For a model whose setup pose is `dataWidth` wide, drawn at that horizontal scale. */
export function footShadowWidth(dataWidth: number | undefined, scale: number): number {
  const known = dataWidth !== undefined && Number.isFinite(dataWidth) && dataWidth > 0;
  const width = known ? MODEL_SCALE * dataWidth * BODY_SHARE : UNKNOWN_WIDTH;
  return (clamp(width, NARROWEST, WIDEST) * Math.abs(scale)) / MODEL_SCALE;
}

export function drawFootShadow({ node }: FootShadowView, width: number): void {
  node.setSize(width, HEIGHT_SHARE * width);
}

export function createFootShadow(parent: Node, name: string, width: number): FootShadowView {
  const node = parent.addChild(new Node(name, { layer: parent.layer }));
  const shadow = { node, sprite: node.addComponent(Sprite, { frame: shadowPicture() }) };
  drawFootShadow(shadow, width);
  return shadow;
}

/** The shadow of a figure that is shown outside a battle. */
export class SpinePreviewShadow {
  private shadow: FootShadowView | null;
  private skeleton: Skeleton | null;
  private drawnWidth = 1;

  constructor(skeleton: Skeleton, name: string) {
    this.skeleton = skeleton;
    this.shadow = createFootShadow(skeleton.node.parent!, name, this.drawnWidth);
    // Takes the figure's place and thereby lies right behind it.
    this.shadow.node.siblingIndex = skeleton.node.siblingIndex;
    this.hide();
    this.sync();
  }

  /** Follows the figure's place, size and opacity. */
  sync(): void {
    const { shadow, skeleton } = this;
    if (!shadow?.node.isValid) return;
    const data = skeleton?.isValid && skeleton.enabled ? skeleton.skeletonData : null;
    if (!skeleton || !data) {
      this.hide();
      return;
    }
    const { x, y, scaleX, scaleY, active } = skeleton.node;
    const width = footShadowWidth(data.bounds.width, scaleX);
    if (width !== this.drawnWidth) {
      this.drawnWidth = width;
      drawFootShadow(shadow, width);
    }
    shadow.node.setPosition(x, y);
    shadow.node.setScale(1, Math.abs(scaleY) / Math.max(0.001, Math.abs(scaleX)));
    shadow.node.opacity = channels(skeleton.color).a;
    shadow.node.active = active;
  }

  hide(): void {
    if (this.shadow?.node.isValid) this.shadow.node.active = false;
  }

  dispose(): void {
    const node = this.shadow?.node;
    this.shadow = null;
    this.skeleton = null;
    if (node) discard(node);
  }
}
