import { Component, isRecord } from './component';
import { Node } from './node';

/**
 * A copy of a node with everything below it. References between nodes and components of the subtree point
 * into the copy, those to the outside stay; handlers that code has attached are not copied.
 */
export function cloneNode(source: Node): Node {
  const copies = new Map<object, object>();
  const root = copyTree(source, copies);
  const remap = <V>(value: V): V => {
    // Numbers, texts and the like, and rows of tables, which all readers share.
    if (Object.isFrozen(value)) return value;
    if (Array.isArray(value)) return value.map(remap) as V;
    if (!isRecord(value as object)) return (copies.get(value as object) ?? value) as V;
    return Object.fromEntries(
      Object.entries(value as object).map(([key, inner]) => [key, remap(inner)]),
    ) as V;
  };
  for (const [from, to] of copies) {
    if (from instanceof Component) (to as Component).copyFrom(from, remap);
  }
  return root;
}

function copyTree(source: Node, copies: Map<object, object>): Node {
  const copy = new Node(source.name, {
    x: source.x,
    y: source.y,
    angle: source.angle,
    scaleX: source.scaleX,
    scaleY: source.scaleY,
    width: source.width,
    height: source.height,
    anchorX: source.anchorX,
    anchorY: source.anchorY,
    opacity: source.opacity,
    active: source.active,
    layer: source.layer,
  });
  copy.blocksTouches = source.blocksTouches;
  copies.set(source, copy);
  for (const component of source.components) {
    const type = component.constructor as new (node: Node) => Component;
    copies.set(component, copy.addComponent(type));
  }
  for (const child of source.children) copy.addChild(copyTree(child, copies));
  return copy;
}
