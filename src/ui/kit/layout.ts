import type { Node } from '../../engine';
import { Alignment } from '../../engine/ui';

/**
 * Puts a child at a place counted from the parent's upper left corner, as drawings are measured. For parts that
 * have to follow the parent's size use `pin`.
 */
export function put<T extends Node>(parent: Node, child: T, left: number, top: number): T {
  const box = parent.localBox;
  const width = child.width * Math.abs(child.scaleX);
  const height = child.height * Math.abs(child.scaleY);
  child.setPosition(
    box.x + left + child.anchorX * width,
    box.y + box.height - top - (1 - child.anchorY) * height,
  );
  return parent.addChild(child);
}

export interface Edges {
  left?: number;
  right?: number;
  top?: number;
  bottom?: number;
  /** To the right of the parent's middle. */
  centerX?: number;
  /** Above the parent's middle. */
  centerY?: number;
}

/** Keeps a child at edges of its parent, whatever size that takes; two opposite edges stretch the child. */
export function pin<T extends Node>(parent: Node, child: T, edges: Edges): T {
  child.addComponent(Alignment, edges);
  return parent.addChild(child);
}
