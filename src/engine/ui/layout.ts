import { Component } from '../core/component';
import type { Node } from '../core/node';

/** Sets the active children in a column or in a row; inactive ones take no room. */
export class Layout extends Component {
  kind: 'vertical' | 'horizontal' = 'vertical';
  /** Room between neighbours. */
  spacing = 0;
  /** Room before the first child and after the last one. */
  paddingStart = 0;
  paddingEnd = 0;
  /** Where a row or column stands that does not fill the node. */
  justify: 'start' | 'center' = 'start';
  /** Where children stand across a row or column; `keep` leaves that to them. */
  cross: 'center' | 'keep' = 'keep';
  /** The node takes the length of what is in it. */
  fitNode = false;
  #seen: number[] = [];
  #busy = false;

  override onEnable(): void {
    this.layoutNow();
  }

  override onResize(): void {
    if (this.enabledInHierarchy) this.layoutNow();
  }

  /** Follows children that came, went, or changed their size. */
  override lateUpdate(): void {
    const seen = this.#seen;
    let place = 0;
    let changed = false;
    const look = (value: number) => {
      if (seen[place] !== value) changed = true;
      seen[place++] = value;
    };
    for (const child of this.node.children) {
      if (!child.active || !child.isValid) continue;
      look(child.width * child.scaleX);
      look(child.height * child.scaleY);
    }
    if (seen.length !== place) changed = true;
    seen.length = place;
    if (changed) this.layoutNow();
  }

  /** Places the children at once, layouts among them first; sizes are final afterwards. */
  layoutNow(): void {
    if (this.#busy) return;
    this.#busy = true;
    const { node } = this;
    const { width, height } = node;
    const children = node.children.filter((child) => child.active && child.isValid);
    for (const child of children) child.getComponent(Layout)?.layoutNow();
    this.#place(children);
    this.#busy = false;
    // A layout around this one has to make room.
    if (node.width !== width || node.height !== height) node.parent?.getComponent(Layout)?.layoutNow();
  }

  #place(children: readonly Node[]): void {
    const { node, spacing, paddingStart, paddingEnd } = this;
    const horizontal = this.kind === 'horizontal';
    const side = horizontal ? 'width' : 'height';
    const lengthOf = horizontal ? widthOf : heightOf;
    const gaps = Math.max(0, children.length - 1) * spacing;
    const length = children.reduce((sum, child) => sum + lengthOf(child), paddingStart + gaps + paddingEnd);
    if (this.fitNode) node[side] = length;
    let at = paddingStart + (this.justify === 'center' ? (node[side] - length) / 2 : 0);
    for (const child of children) {
      if (horizontal) putLeft(node, child, at);
      else putTop(node, child, at);
      at += lengthOf(child) + spacing;
      if (this.cross === 'keep') continue;
      if (horizontal) putTop(node, child, (node.height - heightOf(child)) / 2);
      else putLeft(node, child, (node.width - widthOf(child)) / 2);
    }
  }
}

const widthOf = (node: Node) => node.width * Math.abs(node.scaleX);
const heightOf = (node: Node) => node.height * Math.abs(node.scaleY);

/** Puts the child's left edge at a distance from the parent's. */
export function putLeft(parent: Node, child: Node, distance: number): void {
  child.x = parent.localBox.x + distance + child.anchorX * widthOf(child);
}

export function putTop(parent: Node, child: Node, distance: number): void {
  const { y, height } = parent.localBox;
  child.y = y + height - distance - (1 - child.anchorY) * heightOf(child);
}
