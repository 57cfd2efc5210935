import type { Node } from '../core/node';
import { hitTest } from './hitTest';
import { NodeTouch } from './touch';

type TouchPhase = 'touch-start' | 'touch-move' | 'touch-end' | 'touch-cancel';

/** Brings touches to nodes. The page's pointer events and the tests use the same three calls. */
export class Input {
  readonly #root: () => Node | null;
  #touches = new Map<number, NodeTouch>();

  constructor(root: () => Node | null) {
    this.#root = root;
  }

  /** The node that a touch at this place would belong to. */
  nodeAt(x: number, y: number): Node | null {
    const root = this.#root();
    return root && hitTest(root, x, y);
  }

  start(id: number, x: number, y: number): void {
    this.cancel(id);
    const target = this.nodeAt(x, y);
    if (!target) return;
    const touch = new NodeTouch(id, x, y, target);
    this.#touches.set(id, touch);
    this.#dispatch(touch, 'touch-start');
  }

  move(id: number, x: number, y: number): void {
    const touch = this.#touches.get(id);
    if (!touch) return;
    this.#renew(touch, x, y);
    this.#dispatch(touch, 'touch-move');
  }

  /** Released inside its target a touch ends; outside, or when the target is no longer shown, it is cancelled. */
  end(id: number, x: number, y: number): void {
    const touch = this.#touches.get(id);
    if (!touch) return;
    this.#touches.delete(id);
    this.#renew(touch, x, y);
    this.#dispatch(touch, touch.inside ? 'touch-end' : 'touch-cancel');
  }

  cancel(id: number): void {
    const touch = this.#touches.get(id);
    if (!touch) return;
    this.#touches.delete(id);
    touch.renew(touch.x, touch.y);
    this.#dispatch(touch, 'touch-cancel');
  }

  cancelAll(): void {
    for (const id of [...this.#touches.keys()]) this.cancel(id);
  }

  /** Offers a turn of the wheel to the node at a place, then to what it lies in. */
  wheel(x: number, y: number, turnX: number, turnY: number): void {
    const turn = { x: turnX, y: turnY, used: false };
    for (let node = this.nodeAt(x, y); node && !turn.used; node = node.parent) {
      node.emit('wheel', turn);
    }
  }

  #renew(touch: NodeTouch, x: number, y: number): void {
    touch.renew(x, y);
    const { target } = touch;
    touch.inside = target.activeInHierarchy && (target.holdsWorld(x, y) || this.nodeAt(x, y) === target);
  }

  #dispatch(touch: NodeTouch, type: TouchPhase): void {
    this.#walk(touch.path, touch, type);
    const taker = touch.takeTaker();
    if (taker?.isValid && this.#touches.get(touch.id) === touch) {
      const { path } = touch;
      touch.renew(touch.x, touch.y);
      this.#walk(path.includes(taker) ? path.slice(0, path.indexOf(taker)) : path, touch, 'touch-cancel');
      touch.handTo(taker);
    }
    touch.finishDispatch();
  }

  /** Capture handlers from above down to the target, then the target, then upwards. */
  #walk(path: readonly Node[], touch: NodeTouch, type: TouchPhase): void {
    for (let i = path.length - 1; i >= 0; i--) {
      if (this.#call(path[i]!, touch, type, true)) return;
    }
    for (const node of path) {
      if (this.#call(node, touch, type, false) || node.blocksTouches) return;
    }
  }

  #call(node: Node, touch: NodeTouch, type: TouchPhase, capture: boolean): boolean {
    if (!node.isValid) return false;
    touch.current = node;
    node.emitTouch(type, touch, capture);
    touch.finishNode();
    return touch.stopped;
  }
}
