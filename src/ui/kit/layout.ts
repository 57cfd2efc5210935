import type { Node } from '../../engine';
import { Alignment, putLeft, putTop } from '../../engine/ui';

/**
 * Puts a child at a place counted from the parent's upper left corner, as drawings are measured. For parts that
 * have to follow the parent's size use `pin`.
 */
export function put<T extends Node>(parent: Node, child: T, left: number, top: number): T {
  putLeft(parent, child, left);
  putTop(parent, child, top);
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
