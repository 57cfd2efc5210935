import type { Point } from '../core/affine';
import { guard } from '../core/guard';
import type { Node } from '../core/node';

/** Design units by which a wheel moves what is below the mouse; whoever moves says so and ends the search. */
export interface WheelTurn {
  readonly x: number;
  readonly y: number;
  used: boolean;
}

/** One finger from its start to its end. Places are world coordinates: design units, y upwards. */
export class NodeTouch {
  readonly id: number;
  readonly start: Readonly<Point>;
  x: number;
  y: number;
  /** Where the finger was at the event before this one. */
  previous: Readonly<Point>;
  /** Whether the finger is on the target, or near enough: lifted now, it ends there. */
  inside = true;
  /** The node whose handlers are being called. */
  current: Node;
  #path: readonly Node[];
  #stopped = false;
  #after: (() => void)[] = [];
  #afterNode: (() => void)[] = [];
  #taker: Node | null = null;
  #taken = false;

  constructor(id: number, x: number, y: number, target: Node) {
    this.id = id;
    this.x = x;
    this.y = y;
    this.start = { x, y };
    this.previous = { x, y };
    this.#path = pathFrom(target);
    this.current = target;
  }

  /** The node that the touch belongs to. */
  get target(): Node {
    return this.#path[0]!;
  }

  /** The other handlers of this node and all later nodes of the path do not hear the event. */
  stop(): void {
    this.#stopped = true;
  }

  get stopped(): boolean {
    return this.#stopped;
  }

  /** Runs after the other handlers of this event on the present node. */
  afterNode(callback: () => void): void {
    this.#afterNode.push(callback);
  }

  /** Runs when this event has been handled completely, clicks that it caused included. */
  afterDispatch(callback: () => void): void {
    this.#after.push(callback);
  }

  /**
   * The rest of this touch belongs to `node`: the present target gets a cancel instead of its end. So a drag
   * of a list never taps the row under the finger.
   */
  takeOver(node: Node): void {
    this.#taken = true;
    if (this.target !== node) this.#taker = node;
  }

  /** Whether someone has taken the touch over: it is a drag now. */
  get taken(): boolean {
    return this.#taken;
  }

  /**
   * For the input: the target and what it lies in, as it was when the touch came to it. Whoever followed the touch
   * from above hears of its end even if the target is gone by then.
   */
  get path(): readonly Node[] {
    return this.#path;
  }

  handTo(target: Node): void {
    this.#path = pathFrom(target);
  }

  /** For the input: a new event of the same finger. */
  renew(x: number, y: number): void {
    this.previous = { x: this.x, y: this.y };
    this.x = x;
    this.y = y;
    this.#stopped = false;
  }

  /** For the input: who took the touch over during the last event. */
  takeTaker(): Node | null {
    const taker = this.#taker;
    this.#taker = null;
    return taker;
  }

  /** For the input: the handlers of one node have run. */
  finishNode(): void {
    while (this.#afterNode.length > 0) guard(this.#afterNode.shift()!);
  }

  /** For the input: the end of an event. */
  finishDispatch(): void {
    while (this.#after.length > 0) guard(this.#after.shift()!);
  }
}

function pathFrom(target: Node): Node[] {
  const path: Node[] = [];
  for (let node: Node | null = target; node; node = node.parent) path.push(node);
  return path;
}
