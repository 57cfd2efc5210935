import { Component, type ComponentProps } from '../core/component';
import { Scene } from '../core/scene';

const EDGES = {
  top: 'alignTop',
  bottom: 'alignBottom',
  left: 'alignLeft',
  right: 'alignRight',
  centerX: 'alignCenterX',
  centerY: 'alignCenterY',
} as const;

interface Edge {
  readonly on: boolean;
  readonly margin: number;
}

/**
 * Keeps the node at edges of its parent, whenever one of the two changes its size. Two opposite edges stretch it.
 * At creation, naming a margin switches its edge on: `addComponent(Alignment, { top: 20, left: 0, right: 0 })`.
 */
export class Alignment extends Component {
  alignTop = false;
  alignBottom = false;
  alignLeft = false;
  alignRight = false;
  /** The middle stands on the parent's middle, `centerX` to the right of it. */
  alignCenterX = false;
  alignCenterY = false;
  top = 0;
  bottom = 0;
  left = 0;
  right = 0;
  centerX = 0;
  centerY = 0;
  /** The margin is a share of the parent's size instead of design units. */
  relativeTop = false;
  relativeBottom = false;
  relativeLeft = false;
  relativeRight = false;
  relativeCenterX = false;
  relativeCenterY = false;
  #aligning = false;

  override assign(props: ComponentProps<this>): this {
    const switches = Object.fromEntries(
      Object.entries(EDGES)
        .filter(([margin]) => margin in props)
        .map(([, edge]) => [edge, true]),
    );
    return super.assign({ ...switches, ...props });
  }

  override onParentResize(): void {
    if (this.enabled) this.align();
  }

  override onResize(): void {
    if (this.enabled) this.align();
  }

  /** Places the node against its parent's present size. */
  align(): void {
    const { node } = this;
    const { parent } = node;
    if (!parent || parent instanceof Scene || this.#aligning) return;
    this.#aligning = true;
    const margin = (on: boolean, value: number, relative: boolean, length: number): Edge => ({
      on,
      margin: relative ? value * length : value,
    });
    const box = parent.localBox;
    const { width, height } = box;
    const x = place(
      width,
      node.width,
      Math.abs(node.scaleX),
      margin(this.alignLeft, this.left, this.relativeLeft, width),
      margin(this.alignRight, this.right, this.relativeRight, width),
      margin(this.alignCenterX, this.centerX, this.relativeCenterX, width),
    );
    const y = place(
      height,
      node.height,
      Math.abs(node.scaleY),
      margin(this.alignBottom, this.bottom, this.relativeBottom, height),
      margin(this.alignTop, this.top, this.relativeTop, height),
      margin(this.alignCenterY, this.centerY, this.relativeCenterY, height),
    );
    node.setSize(x?.size ?? node.width, y?.size ?? node.height);
    node.setPosition(
      x ? box.x + x.start + node.anchorX * x.size * Math.abs(node.scaleX) : node.x,
      y ? box.y + y.start + node.anchorY * y.size * Math.abs(node.scaleY) : node.y,
    );
    this.#aligning = false;
  }
}

/** Start and size along one axis, from the parent's lower edge; none when no edge is on. */
function place(length: number, size: number, scale: number, first: Edge, last: Edge, center: Edge) {
  if (first.on && last.on && scale > 0) {
    return { start: first.margin, size: Math.max(0, length - first.margin - last.margin) / scale };
  }
  if (first.on) return { start: first.margin, size };
  if (last.on) return { start: length - last.margin - size * scale, size };
  if (center.on) return { start: (length - size * scale) / 2 + center.margin, size };
  return null;
}
