import { Node } from '../../engine';
import { Alignment } from '../../engine/ui';

/** A node that always covers its parent. */
export function coverNode(name: string, parent: Node): Node {
  const node = new Node(name, { layer: parent.layer });
  node.addComponent(Alignment, { top: 0, bottom: 0, left: 0, right: 0 });
  return parent.addChild(node);
}
