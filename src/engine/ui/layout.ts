import { Component } from '../core/component';
import type { Node } from '../core/node';

export type LayoutKind = 'vertical' | 'horizontal' | 'grid';

/** Sets the active children in a column, in a row, or in rows that wrap; inactive ones take no room. */
export class Layout extends Component {
  kind: LayoutKind = 'vertical';
  /** Room between neighbours. */
  spacingX = 0;
  spacingY = 0;
  paddingLeft = 0;
  paddingRight = 0;
  paddingTop = 0;
  paddingBottom = 0;
  /** Where a row or column stands that does not fill the node. */
  justify: 'start' | 'center' | 'end' = 'start';
  /** Where children stand across a row or column; `keep` leaves that to them. */
  cross: 'start' | 'center' | 'end' | 'keep' = 'keep';
  /** Most children in one row of a grid; as many as fit when 0. */
  columns = 0;
  /** The node takes the length of what is in it: of the row, the column, or all rows. */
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
    if (this.kind === 'grid') this.#grid(children);
    else this.#line(children, this.kind === 'horizontal');
    this.#busy = false;
    // A layout around this one has to make room.
    if (node.width !== width || node.height !== height) node.parent?.getComponent(Layout)?.layoutNow();
  }

  #line(children: readonly Node[], horizontal: boolean): void {
    const { node } = this;
    const spacing = horizontal ? this.spacingX : this.spacingY;
    const first = horizontal ? this.paddingLeft : this.paddingTop;
    const last = horizontal ? this.paddingRight : this.paddingBottom;
    const lengthOf = horizontal ? widthOf : heightOf;
    const content =
      children.reduce((sum, child) => sum + lengthOf(child), 0) + Math.max(0, children.length - 1) * spacing;
    if (this.fitNode) {
      if (horizontal) node.width = first + content + last;
      else node.height = first + content + last;
    }
    const room = (horizontal ? node.width : node.height) - first - last - content;
    let at = first + room * SHARES[this.justify];
    for (const child of children) {
      const length = lengthOf(child);
      if (horizontal) {
        putLeft(node, child, at);
        this.#crossY(child, node.height - this.paddingTop - this.paddingBottom, this.paddingTop);
      } else {
        putTop(node, child, at);
        this.#crossX(child, node.width - this.paddingLeft - this.paddingRight, this.paddingLeft);
      }
      at += length + spacing;
    }
  }

  #grid(children: readonly Node[]): void {
    const { node } = this;
    const room = node.width - this.paddingLeft - this.paddingRight;
    const rows: { cells: Node[]; width: number; height: number }[] = [];
    for (const child of children) {
      const width = widthOf(child);
      let row = rows.at(-1);
      const full = row && (this.columns ? row.cells.length >= this.columns : row.width + width > room + 0.01);
      if (!row || full) {
        row = { cells: [], width: 0, height: 0 };
        rows.push(row);
      }
      row.cells.push(child);
      row.width += width + this.spacingX;
      row.height = Math.max(row.height, heightOf(child));
    }
    const widest = rows.reduce((most, row) => Math.max(most, row.width - this.spacingX), 0);
    // All rows begin at the same place, the last one included.
    const start = this.paddingLeft + (room - widest) * SHARES[this.justify];
    const height =
      rows.reduce((sum, row) => sum + row.height, 0) + Math.max(0, rows.length - 1) * this.spacingY;
    if (this.fitNode) node.height = this.paddingTop + height + this.paddingBottom;
    let top = this.paddingTop;
    for (const row of rows) {
      let left = start;
      for (const cell of row.cells) {
        putLeft(node, cell, left);
        putTop(node, cell, top);
        left += widthOf(cell) + this.spacingX;
      }
      top += row.height + this.spacingY;
    }
  }

  #crossX(child: Node, room: number, start: number): void {
    if (this.cross !== 'keep') {
      putLeft(this.node, child, start + (room - widthOf(child)) * SHARES[this.cross]);
    }
  }

  #crossY(child: Node, room: number, start: number): void {
    if (this.cross !== 'keep') {
      putTop(this.node, child, start + (room - heightOf(child)) * SHARES[this.cross]);
    }
  }
}

const SHARES = { start: 0, center: 0.5, end: 1 } as const;

const widthOf = (node: Node) => node.width * Math.abs(node.scaleX);
const heightOf = (node: Node) => node.height * Math.abs(node.scaleY);

/** Puts the child's left edge at a distance from the parent's. */
function putLeft(parent: Node, child: Node, distance: number): void {
  child.x = parent.localBox.x + distance + child.anchorX * widthOf(child);
}

function putTop(parent: Node, child: Node, distance: number): void {
  const { y, height } = parent.localBox;
  child.y = y + height - distance - (1 - child.anchorY) * heightOf(child);
}
