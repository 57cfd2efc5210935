import { ClosedFeatureStyle, type FeatureRow } from '../../core/featureGates';
import { isValid, type Node } from '../../engine';
import { Button, Sprite } from '../../engine/ui';
import { lockPicture } from '../kit/badges';
import { QBButton } from '../widgets/qbButton';

/** The closed look of one gated button, and what it takes to undo it. */
export interface Gate {
  readonly node: Node;
  /** The feature that decides about the button. */
  row: FeatureRow;
  /** The node's opacity from before the closed look. */
  baseOpacity: number;
  /** The grey switches from before the closed look. */
  readonly sprites: Map<Sprite, boolean>;
  lock: Node | null;
  applied: boolean;
}

export function makeGate(node: Node, row: FeatureRow): Gate {
  return { node, row, baseOpacity: node.opacity, sprites: new Map(), lock: null, applied: false };
}

export function closeGate(gate: Gate): void {
  const { node, row, sprites } = gate;
  if (!gate.applied) {
    gate.baseOpacity = node.opacity;
    // The end of a touch that holds one of them will not reach it any more.
    for (const button of node.getComponentsInChildren(Button)) button.letGo();
  }
  node.opacity = row.status === ClosedFeatureStyle.Hidden ? 0 : gate.baseOpacity;
  const locked = row.status === ClosedFeatureStyle.Lock;
  for (const sprite of node.getComponentsInChildren(Sprite)) {
    if (gate.lock?.contains(sprite.node)) continue;
    if (!sprites.has(sprite)) sprites.set(sprite, sprite.grey);
    sprite.grey = row.status === ClosedFeatureStyle.Grey || sprites.get(sprite)!;
  }
  if (locked && !isValid(gate.lock)) gate.lock = addLock(node);
  if (isValid(gate.lock)) gate.lock.active = locked;
  gate.applied = true;
  dress(node, row.status !== ClosedFeatureStyle.Grey);
}

export function openGate(gate: Gate): void {
  if (!gate.applied) return;
  gate.node.opacity = gate.baseOpacity;
  for (const [sprite, grey] of gate.sprites) if (isValid(sprite)) sprite.grey = grey;
  gate.sprites.clear();
  if (isValid(gate.lock)) gate.lock.active = false;
  gate.applied = false;
  dress(gate.node, true);
}

/** Buttons of the kit have a grey dress of their own, which suits them better than paleness. */
function dress(node: Node, usable: boolean): void {
  const button = node.getComponent(Button);
  if (button) node.emit('available', usable && QBButton.isAvailable(button));
}

/** A padlock at the right end of the button. */
function addLock(node: Node): Node {
  const lock = lockPicture(false, 'FeatureLock');
  lock.set({ width: 36, height: 42, x: (node.width > 0 ? node.width / 2 : 60) - 18, layer: node.layer });
  return node.addChild(lock);
}
