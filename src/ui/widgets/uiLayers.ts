import { type Canvas, Node } from '../../engine';
import { Alignment } from '../../engine/ui';
import { ViewType } from '../views/viewTypes';

const LAYERS = [
  ViewType.FULL,
  ViewType.POPUP,
  ViewType.DIALOG,
  ViewType.GUIDE,
  ViewType.LOADING,
  ViewType.RECONNECT,
] as const;

/** A node that always covers its parent. */
export function coverNode(name: string, parent: Node): Node {
  const node = new Node(name, { layer: parent.layer });
  node.addComponent(Alignment, { top: 0, bottom: 0, left: 0, right: 0 });
  return parent.addChild(node);
}

/** One node for each kind of view, all of the canvas's size, the last one in front. */
export class UILayers {
  private readonly layers: ReadonlyMap<ViewType, Node>;

  constructor(canvas: Canvas) {
    const root = coverNode('UIViews', canvas.node);
    this.layers = new Map(LAYERS.map((type) => [type, coverNode(ViewType[type], root)]));
  }

  getLayerNode(type: ViewType): Node {
    return this.layers.get(type)!;
  }
}
