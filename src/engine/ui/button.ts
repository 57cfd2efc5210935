import { type Undo, undoAll } from '../../base/undo';
import type { Point } from '../core/affine';
import { Component } from '../core/component';
import type { Node } from '../core/node';
import type { NodeTouch } from '../input/touch';
import { isTweened, type Tween, tween } from '../tween/tween';

declare module '../core/node' {
  interface NodeEvents {
    /** A button on the node is held down (true) or let go. */
    pressed: boolean;
  }
}

/**
 * Emits "click" on its node inside the end of a touch that began and ended there, after the node's other handlers of
 * that end have run.
 */
export class Button extends Component {
  transition: 'scale' | 'none' = 'scale';
  /** Scale of the node while it is held down, relative to its own. */
  zoom = 0.94;
  /** Seconds of the way there and back. */
  duration = 0.1;
  #interactable = true;
  /** A touch that began here is under way. */
  #touched = false;
  #down = false;
  /** Scale of the node without the transition, from the touch until the way back has ended. */
  #rest: Point | null = null;
  #motion: Tween<Node> | null = null;
  #undos: Undo[] = [];

  /** Switched off, the button swallows touches without a click. */
  get interactable(): boolean {
    return this.#interactable;
  }
  set interactable(value: boolean) {
    this.#interactable = value;
    if (!value) this.letGo();
  }

  /** Held down, with the finger on it. */
  get pressed(): boolean {
    return this.#down;
  }

  override onEnable(): void {
    const { node } = this;
    node.isControl = true;
    this.#undos = [
      node.on('touch-start', () => {
        this.#touched = this.#interactable;
        this.#show(this.#touched);
      }),
      node.on('touch-move', (touch) => this.#follow(touch)),
      node.on('touch-end', (touch) => touch.afterNode(() => this.#finish())),
      node.on('touch-cancel', () => {
        this.#touched = false;
        this.#show(false);
      }),
    ];
  }

  override onDisable(): void {
    undoAll(this.#undos);
    this.letGo();
  }

  /** Off the button the finger would not click, and the look says so. */
  #follow(touch: NodeTouch): void {
    if (this.#touched) this.#show(touch.inside);
  }

  #finish(): void {
    if (!this.#touched) return;
    const { node } = this;
    const rest = this.#rest;
    // Whoever reads or changes the scale in answer to the click finds it as it is at rest.
    this.letGo();
    node.emit('click', node);
    if (!rest || !node.isValid || isTweened(node)) return;
    if (node.scaleX !== rest.x || node.scaleY !== rest.y) return;
    this.#rest = rest;
    node.setScale(rest.x * this.zoom, rest.y * this.zoom);
    this.#move(rest, 1);
  }

  /** Comes to rest at once; the touch that holds it will not click. */
  letGo(): void {
    this.#touched = false;
    this.#motion?.stop();
    this.#motion = null;
    const rest = this.#rest;
    this.#rest = null;
    if (rest) this.node.setScale(rest.x, rest.y);
    if (!this.#down) return;
    this.#down = false;
    this.node.emit('pressed', false);
  }

  #show(down: boolean): void {
    if (this.#down === down) return;
    this.#down = down;
    this.node.emit('pressed', down);
    if (this.transition === 'none') return;
    const { node } = this;
    this.#rest ??= { x: node.scaleX, y: node.scaleY };
    this.#move(this.#rest, down ? this.zoom : 1);
  }

  #move(rest: Point, factor: number): void {
    this.#motion?.stop();
    this.#motion = tween(this.node)
      .to(this.duration, { scaleX: rest.x * factor, scaleY: rest.y * factor })
      .call(() => {
        this.#motion = null;
        if (factor === 1) this.#rest = null;
      })
      .start();
  }
}
