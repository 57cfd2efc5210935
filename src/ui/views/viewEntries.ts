import { isValid, type Node } from '../../engine';
import { isDrawnAbove } from './nodeOrder';
import type { ViewBase } from './viewBase';
import type { ViewMotion } from './viewMotion';
import { type UIKey, ViewType } from './viewTypes';

/** A view that the view service has mounted and not yet removed. */
export interface ViewCacheEntry {
  readonly key: UIKey;
  readonly view: ViewBase;
  /** Number of the last request that opened the view: a greater one draws above. */
  order: number;
  readonly motion: ViewMotion | null;
  offStateChange: () => void;
  closing: Promise<boolean> | null;
  finishClose: () => void;
}

/** What is moved among its siblings for a view. */
export const displayRoot = (entry: ViewCacheEntry): Node => entry.motion?.root ?? entry.view.node;

/** Popups and dialogs lie over a dim mask and move in as windows. */
export const isWindow = (type: ViewType) => type === ViewType.POPUP || type === ViewType.DIALOG;

/** Views under one parent stand in the order of their requests, whichever was loaded first. */
export function placeInOrder(entry: ViewCacheEntry, entries: readonly ViewCacheEntry[]): void {
  const root = displayRoot(entry);
  root.moveToFront();
  let above: ViewCacheEntry | null = null;
  for (const other of entries) {
    if (other === entry || other.order <= entry.order || !isValid(other.view.node)) continue;
    if (displayRoot(other).parent !== root.parent) continue;
    if (!above || other.order < above.order) above = other;
  }
  if (above) root.siblingIndex = displayRoot(above).siblingIndex;
}

/** The window that is drawn above all others. */
export function topWindow(entries: readonly ViewCacheEntry[]): ViewCacheEntry | null {
  let top: ViewCacheEntry | null = null;
  for (const entry of entries) {
    const { node, type } = entry.view;
    if (!isWindow(type) || !node.activeInHierarchy) continue;
    if (!top || isDrawnAbove(node, top.view.node)) top = entry;
  }
  return top;
}
