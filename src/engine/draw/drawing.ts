import type { Container } from 'pixi.js';
import { Component } from '../core/component';
import type { Node } from '../core/node';
import type { Color } from './color';
import type { Picture } from './picture';
import type { Area } from './pictureShape';

/** A component that draws something in its node. Disabled it shows nothing. */
export abstract class Drawing<View extends Picture | Container = Picture> extends Component {
  protected readonly view: View;
  /** Multiplies what is drawn; every drawing has one, so that a subtree can be tinted as a whole. */
  abstract color: Color;

  constructor(node: Node, view: View) {
    super(node);
    this.view = node.addVisual(view);
  }

  override get enabled(): boolean {
    return super.enabled;
  }

  override set enabled(value: boolean) {
    super.enabled = value;
    this.view.visible = value;
  }

  override onDestroy(): void {
    this.node.removeVisual(this.view);
  }

  /** The node's rectangle as the drawing counts, y downwards. */
  protected get area(): Area {
    const { width, height, anchorX, anchorY } = this.node;
    return { left: -anchorX * width, top: -(1 - anchorY) * height, width, height };
  }
}
