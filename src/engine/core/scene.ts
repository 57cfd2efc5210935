import { Component } from './component';
import { Node } from './node';

/** The root of everything that is drawn. A scene becomes active when the game runs it. */
export class Scene extends Node {
  /** For the game: runs the load and enable hooks of everything in the scene. */
  enter(): void {
    this.activateRoot();
  }
}

/**
 * Marks the node that spans the visible area: its size in design units, its origin in the middle. The game
 * fits it before any hook of the scene runs and again whenever the screen changes.
 */
export class Canvas extends Component {
  constructor(node: Node) {
    super(node);
    // Touches on empty ground belong to the canvas, so that its capture handlers hear of every touch.
    node.blocksTouches = true;
  }
}
