import { clamp } from '../../base/clamp';
import { applyInverse, type Point } from '../core/affine';
import type { Node } from '../core/node';

/** Design units across which a finger finds a control, however small it is drawn: 44 points on a small phone. */
const FINGER = 88;
/** The upper and right edges of a node no longer belong to it. */
const INSET = 1;

/**
 * The top-most node under a point that takes touches. Points are in the parent's space of `node`. `passed` collects the
 * controls that lie above it, the upper ones first.
 */
function hit(node: Node, px: number, py: number, passed: Node[]): Node | null {
  if (!node.activeInHierarchy) return null;
  const { x, y } = applyInverse(node.matrix, px, py);
  const inside = node.holds(x, y);
  if (node.clipsTouches && !inside) return null;
  const children = node.children;
  for (let i = children.length - 1; i >= 0; i--) {
    const found = hit(children[i]!, x, y, passed);
    if (found) return found;
  }
  if (inside && node.takesTouches) return node;
  if (node.isControl) passed.push(node);
  return null;
}

interface Near {
  readonly control: Node;
  /** Its nearest place to the finger. */
  readonly place: Point;
  readonly distance: number;
}

function measure(control: Node, x: number, y: number): Near | null {
  const at = control.toLocal(x, y);
  const box = control.localBox;
  const scale = control.worldScale;
  const nearX = clamp(at.x, box.x + INSET, box.x + box.width - INSET);
  const nearY = clamp(at.y, box.y + INSET, box.y + box.height - INSET);
  const besideX = Math.abs(at.x - nearX) * scale.x;
  const besideY = Math.abs(at.y - nearY) * scale.y;
  const reaches = (beside: number, size: number) => beside <= Math.max(0, FINGER - size) / 2 + INSET;
  if (!reaches(besideX, box.width * scale.x) || !reaches(besideY, box.height * scale.y)) return null;
  return { control, place: control.toWorld(nearX, nearY), distance: Math.hypot(besideX, besideY) };
}

function clipAround(target: Node | null): Node | null {
  for (let node = target; node; node = node.parent) if (node.clipsTouches) return node;
  return null;
}

/**
 * The node that a touch belongs to. A finger beside a small control finds it as well; between two it finds the nearer
 * one. A control takes nothing from another that is drawn there, nor from a list that it is not in, and what is out of
 * sight reaches nowhere.
 */
export function hitTest(root: Node, x: number, y: number): Node | null {
  const passed: Node[] = [];
  const target = hit(root, x, y, passed);
  const clip = clipAround(target);
  const found = passed
    .filter((control) => !clip || clip.contains(control))
    .flatMap((control) => measure(control, x, y) ?? [])
    .sort((a, b) => a.distance - b.distance)
    .find(({ control, place }) => {
      // What is drawn on a larger control, such as the dark ground of a window, still has its surroundings.
      if (target?.isControl && !target.holdsWorld(place.x, place.y)) return false;
      return control.contains(hit(root, place.x, place.y, []));
    });
  return found?.control ?? target;
}
