import { isValid, type Node } from '../../engine';
import { Button } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';
import { ViewBase } from './viewBase';
import { ViewState } from './viewTypes';

/** Whether everything around the node is ready for a tap, and nothing lies in front of its screen. */
export function isInteractable(node: Node | null, ignore?: Node | null): boolean {
  if (!isValid(node) || !node.activeInHierarchy) return false;
  for (let at: Node | null = node; at; at = at.parent) {
    const view = at.getComponent(ViewBase);
    if (view && (view.state !== ViewState.READY || !view.isGuideTargetReady(node))) return false;
    const button = at.getComponent(Button);
    if (button && !(button.enabledInHierarchy && button.interactable && QBButton.isAvailable(button))) {
      return false;
    }
  }
  const place = layerPlaceOf(node);
  if (!place) return false;
  const ignored = isValid(ignore) ? layerPlaceOf(ignore)?.root : null;
  for (const layer of place.layer.parent!.children.slice(place.layer.siblingIndex)) {
    const from = layer === place.layer ? place.root.siblingIndex + 1 : 0;
    if (layer.children.slice(from).some((child) => child.activeInHierarchy && child !== ignored))
      return false;
  }
  return true;
}

/** The layer that holds a node, and the layer's child through which it does. */
function layerPlaceOf(node: Node): { layer: Node; root: Node } | null {
  let root = node;
  for (let layer = node.parent; layer?.parent; layer = layer.parent) {
    if (layer.parent.name === 'UIViews') return { layer, root };
    root = layer;
  }
  return null;
}

/** Whether `a` is drawn later than `b`; what lies inside a node lies above it. */
export function isDrawnAbove(a: Node, b: Node): boolean {
  const chain = (node: Node) => {
    const nodes: Node[] = [];
    for (let at: Node | null = node; at; at = at.parent) nodes.unshift(at);
    return nodes;
  };
  const left = chain(a);
  const right = chain(b);
  let depth = 0;
  while (depth < left.length && left[depth] === right[depth]) depth++;
  if (depth === right.length) return true;
  if (depth === left.length) return false;
  return left[depth]!.siblingIndex > right[depth]!.siblingIndex;
}
