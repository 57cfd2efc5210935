/*
 * Keeps a shape of the node's size as the mask of its view, and switches the node's clipping of
 * touches on and off together with it.
 */
import { Graphics } from 'pixi.js';
import { Component } from '../core/component';
import type { Node } from '../core/node';

/** Shows what lies in the node, and lets touches reach it, only inside the node's rectangle. */
export class ClipMask extends Component {
  readonly #shape = new Graphics();
  #radius = 0;

  constructor(node: Node) {
    super(node);
    node.addVisual(this.#shape);
    this.#set(true);
  }

  /** Rounds the corners of what is shown. */
  get radius(): number {
    return this.#radius;
  }
  set radius(value: number) {
    this.#radius = value;
    this.onResize();
  }

  override get enabled(): boolean {
    return super.enabled;
  }
  override set enabled(value: boolean) {
    super.enabled = value;
    this.#set(value);
  }

  override onResize(): void {
    const { width, height, anchorX, anchorY } = this.node;
    // Graphics count y downwards but anchors count upwards, hence 1 - anchorY: with height 100 and
    // anchorY 1 the rectangle runs from 0 to 100.
    this.#shape
      .clear()
      .roundRect(-anchorX * width, -(1 - anchorY) * height, width, height, this.#radius)
      .fill('#ffffff');
  }

  override onDestroy(): void {
    // The mask comes off first, so that the view is not left with a destroyed shape.
    this.#set(false);
    this.node.removeVisual(this.#shape);
    this.#shape.destroy();
  }

  #set(clips: boolean): void {
    this.node.clipsTouches = clips;
    this.node.view.mask = clips ? this.#shape : null;
    this.#shape.visible = clips;
  }
}
