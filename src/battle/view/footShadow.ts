import { Node } from '../../engine';
import type { Skeleton } from '../../engine/spine';
import { channels, Graphics, rgba } from '../../engine/ui';
import { discard } from './viewSpace';

/** Models are drawn at this scale when nothing makes them larger or smaller. */
export const MODEL_SCALE = 0.26;

const BODY_SHARE = 0.65;
const NARROWEST = 72;
const WIDEST = 140;
const UNKNOWN_WIDTH = 96;

/** From the rim to the middle: the ellipses lie on one another, so the middle is darkest. */
const ALPHAS = [8, 16, 24, 34, 44, 54];

export interface FootShadowView {
  /** Its owner moves, scales and fades it. */
  readonly node: Node;
  readonly graphics: Graphics;
}

/** For a model whose setup pose is `dataWidth` wide, drawn at that horizontal scale. */
export function footShadowWidth(dataWidth: number | undefined, scale: number): number {
  const known = dataWidth !== undefined && Number.isFinite(dataWidth) && dataWidth > 0;
  const width = known ? MODEL_SCALE * dataWidth * BODY_SHARE : UNKNOWN_WIDTH;
  return (Math.max(NARROWEST, Math.min(WIDEST, width)) * Math.abs(scale)) / MODEL_SCALE;
}

export function drawFootShadow({ node, graphics }: FootShadowView, width: number): void {
  node.setSize(width, 0.3 * width);
  graphics.clear();
  for (const [i, alpha] of ALPHAS.entries()) {
    const share = 1 - 0.1 * i;
    graphics.fillColor = rgba(8, 6, 12, alpha);
    graphics.ellipse(0, 0, 0.5 * width * share, 0.15 * width * share).fill();
  }
}

export function createFootShadow(parent: Node, name: string, width: number): FootShadowView {
  const node = parent.addChild(new Node(name, { layer: parent.layer }));
  const shadow = { node, graphics: node.addComponent(Graphics) };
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
