import type { Canvas, Node } from '../../engine';
import { coverNode } from '../widgets/coverNode';
import { ViewType } from './viewTypes';

const LAYERS = [
  ViewType.FULL,
  ViewType.POPUP,
  ViewType.DIALOG,
  ViewType.GUIDE,
  ViewType.LOADING,
  ViewType.RECONNECT,
] as const;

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
