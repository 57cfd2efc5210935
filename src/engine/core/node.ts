import type { Container } from 'pixi.js';
import { clamp } from '../../base/clamp';
import type { Undo } from '../../base/undo';
import { Picture } from '../draw/picture';
import type { NodeTouch, WheelTurn } from '../input/touch';
import type { Component, ComponentClass, ComponentProps } from './component';
import { Emitter } from './emitter';
import { lifecycle } from './lifecycle';
import { Transform } from './transform';

/** Events that a node emits. A feature adds its own by declaration merging. */
export interface NodeEvents {
  'touch-start': NodeTouch;
  'touch-move': NodeTouch;
  'touch-end': NodeTouch;
  'touch-cancel': NodeTouch;
  /** A mouse wheel turned over the node or something in it. */
  wheel: WheelTurn;
  /** A button on the node was tapped. */
  click: Node;
  /** The content size really changed; emitted inside the call that changed it. */
  'size-changed': void;
  /** The node is gone; emitted after the notifications of its components. */
  destroyed: void;
}

export interface NodeProps {
  x?: number;
  y?: number;
  angle?: number;
  scale?: number;
  scaleX?: number;
  scaleY?: number;
  width?: number;
  height?: number;
  anchorX?: number;
  anchorY?: number;
  opacity?: number;
  active?: boolean;
  layer?: string;
}

let live = 0;

/** Nodes that exist and have not been destroyed. Tests compare it to find leaks. */
export function liveNodes(): number {
  return live;
}

/**
 * One element of the scene graph: place, size, children and components. What is still asked of a node that has
 * been destroyed does nothing.
 */
export class Node extends Transform {
  name: string;
  /** A name for what the node belongs to. Whoever adds a node at run time gives it the one of its new parent. */
  layer = 'ui';
  /** Touches outside this node's rectangle do not reach what lies below it. Set by clipping masks. */
  clipsTouches = false;
  /** Takes touches even without handlers and lets none through to what lies behind it. */
  blocksTouches = false;
  /** A finger beside it finds it as well, when it is small. Set by buttons, sliders and boxes to write in. */
  isControl = false;

  #parent: Node | null = null;
  #children: Node[] = [];
  #components: Component[] = [];
  #visuals = 0;
  #plain = new Emitter<NodeEvents>();
  #capture = new Emitter<NodeEvents>();

  #active = true;
  #activeInHierarchy = false;
  #dying = false;
  #gone = false;

  constructor(name = 'Node', props?: NodeProps) {
    super();
    this.name = name;
    live++;
    if (props) this.set(props);
  }

  /** Sets several members at once, size before the rest. */
  set(props: NodeProps): this {
    if (props.width !== undefined || props.height !== undefined) {
      this.setSize(props.width ?? this.width, props.height ?? this.height);
    }
    const { width, height, scale, ...rest } = props;
    if (scale !== undefined) this.setScale(scale);
    Object.assign(this, rest);
    return this;
  }

  protected override reshaped(bySize: boolean): void {
    if (this.#gone) return;
    for (const component of this.#components) component.onResize?.();
    for (const child of this.#children) child.#parentResized();
    if (bySize) this.#plain.emit('size-changed');
  }

  #parentResized(): void {
    for (const component of this.#components) component.onParentResize?.();
  }

  // ---- the tree ----

  get parent(): Node | null {
    return this.#parent;
  }

  get children(): readonly Node[] {
    return this.#children;
  }

  /** Takes the child from its old parent and appends it last; its local place stays as it is. */
  addChild<T extends Node>(child: T): T {
    this.insertChild(child, this.#children.length);
    return child;
  }

  /** `index` counts in the list without the child. A child of a node that is gone goes as well. */
  insertChild(child: Node, index: number): void {
    if (child.contains(this))
      throw new Error(`Node "${child.name}" cannot become a child of its own subtree.`);
    if (child.#gone) return;
    child.#detach();
    if (this.#gone) {
      child.destroy();
      return;
    }
    const place = clamp(index, 0, this.#children.length);
    this.#children.splice(place, 0, child);
    child.#parent = this;
    this.view.addChildAt(child.view, this.#visuals + place);
    // Aligned first, so that the hooks of what becomes active see final sizes.
    child.#parentResized();
    child.#syncActive();
  }

  removeFromParent(): void {
    this.#detach();
    this.#syncActive();
  }

  /** Draw order among the siblings: 0 lies at the back. */
  get siblingIndex(): number {
    return this.#parent ? this.#parent.#children.indexOf(this) : 0;
  }

  /** Takes the node out and inserts it at that index of the remaining list. */
  set siblingIndex(index: number) {
    const parent = this.#parent;
    if (!parent) return;
    const siblings = parent.#children;
    const from = siblings.indexOf(this);
    const to = clamp(index, 0, siblings.length - 1);
    if (from === to) return;
    siblings.splice(from, 1);
    siblings.splice(to, 0, this);
    parent.view.setChildIndex(this.view, parent.#visuals + to);
  }

  /** Draws the node above all its siblings. */
  moveToFront(): void {
    this.siblingIndex = Number.POSITIVE_INFINITY;
  }

  /** The first child of that name. */
  child(name: string): Node | null {
    return this.#children.find((child) => child.name === name) ?? null;
  }

  /** The descendant at a path such as "Panel/Actions/Close". */
  find(path: string): Node | null {
    let node: Node | null = this;
    for (const name of path.split('/')) {
      node = node.child(name);
      if (!node) return null;
    }
    return node;
  }

  /** Whether `other` is this node or lies below it. */
  contains(other: Node | null): boolean {
    for (let node = other; node; node = node.#parent) {
      if (node === this) return true;
    }
    return false;
  }

  /** Gives this node and everything below it a layer. */
  setLayerDeep(layer: string): void {
    this.layer = layer;
    for (const child of this.#children) child.setLayerDeep(layer);
  }

  // ---- what draws ----

  /** Puts something to see into the node, below its children: pictures at the back, other shapes above them. */
  addVisual<T extends Picture | Container>(visual: T): T {
    if (this.#gone) return visual;
    if (visual instanceof Picture) this.view.addPicture(visual);
    else this.view.addChildAt(visual, this.#visuals++);
    return visual;
  }

  removeVisual(visual: Picture | Container): void {
    if (visual instanceof Picture) {
      this.view.removePicture(visual);
      return;
    }
    if (visual.parent !== this.view) return;
    this.view.removeChild(visual);
    this.#visuals--;
  }

  // ---- components ----

  addComponent<T extends Component>(type: new (node: Node) => T, props?: ComponentProps<T>): T {
    const component = new type(this);
    if (props) component.assign(props);
    this.#components.push(component);
    component.onResize?.();
    component.onParentResize?.();
    if (this.#activeInHierarchy) {
      component.engineLoad();
      component.engineRefresh();
    }
    return component;
  }

  /** The first component of that class or of a class derived from it. */
  getComponent<T extends Component>(type: ComponentClass<T>): T | null {
    for (const component of this.#components) {
      if (component instanceof type) return component;
    }
    return null;
  }

  /** As `getComponent`, on this node and everything below it, inactive nodes included. */
  getComponentInChildren<T extends Component>(type: ComponentClass<T>): T | null {
    const own = this.getComponent(type);
    if (own) return own;
    for (const child of this.#children) {
      const found = child.getComponentInChildren(type);
      if (found) return found;
    }
    return null;
  }

  getComponentsInChildren<T extends Component>(type: ComponentClass<T>, found: T[] = []): T[] {
    for (const component of this.#components) {
      if (component instanceof type) found.push(component);
    }
    for (const child of this.#children) child.getComponentsInChildren(type, found);
    return found;
  }

  get components(): readonly Component[] {
    return this.#components;
  }

  /** For the engine: a component that was destroyed alone. */
  dropComponent(component: Component): void {
    this.#components = this.#components.filter((other) => other !== component);
  }

  // ---- events ----

  /** Listens on this node. Capture handlers hear a touch on its way down, before the target's own handlers. */
  on<K extends keyof NodeEvents>(
    type: K,
    handler: (value: NodeEvents[K]) => void,
    options?: { capture?: boolean; once?: boolean },
  ): Undo {
    if (this.#gone) return () => {};
    return (options?.capture ? this.#capture : this.#plain).on(type, handler, options?.once);
  }

  emit<K extends keyof NodeEvents>(
    type: K,
    ...value: NodeEvents[K] extends void ? [] : [NodeEvents[K]]
  ): void {
    this.#plain.emit(type, ...value);
  }

  /** For the input: one stage of a touch on this node, until a handler stops it. */
  emitTouch(
    type: 'touch-start' | 'touch-move' | 'touch-end' | 'touch-cancel',
    touch: NodeTouch,
    capture: boolean,
  ): void {
    (capture ? this.#capture : this.#plain).emitUntil(type, touch, () => touch.stopped);
  }

  get listenerCount(): number {
    return this.#plain.count + this.#capture.count;
  }

  /** Whether a touch ends its search here instead of going to what lies behind. */
  get takesTouches(): boolean {
    return (
      this.blocksTouches ||
      this.#plain.has('touch-start') ||
      this.#plain.has('touch-end') ||
      this.#plain.has('touch-move') ||
      this.#plain.has('touch-cancel')
    );
  }

  // ---- active state and destruction ----

  /** The node's own switch; what lies below a switched-off node is inactive as well. */
  get active(): boolean {
    return this.#active;
  }
  set active(value: boolean) {
    if (this.#active === value) return;
    this.#active = value;
    this.view.visible = value;
    this.#syncActive();
  }

  get activeInHierarchy(): boolean {
    return this.#activeInHierarchy;
  }

  /** False from the moment on in which the node or one of its ancestors was destroyed. */
  get isValid(): boolean {
    for (let node: Node | null = this; node; node = node.#parent) {
      if (node.#dying) return false;
    }
    return true;
  }

  /**
   * Ends the node and everything below it: at once it is no longer valid nor active; its components are
   * notified at the end of the frame. A second call does nothing.
   */
  destroy(): void {
    if (this.#dying) return;
    this.#dying = true;
    this.#syncActive();
    lifecycle.bury(this);
  }

  /** For the engine: a scene is the root from which nodes become active. */
  protected activateRoot(): void {
    this.#setActiveInHierarchy(true);
  }

  /** For the engine: the end of a destroyed node. */
  finish(): void {
    if (this.#gone) return;
    this.#notify();
    this.#detach();
    this.#release();
  }

  #notify(): void {
    this.#dying = true;
    for (const component of [...this.#components]) component.engineFinish();
    // Children may still be added by those notifications; they go with their parent.
    for (let i = 0; i < this.#children.length; i++) this.#children[i]!.#notify();
    if (!this.#gone) this.#plain.emit('destroyed');
  }

  #release(): void {
    if (this.#gone) return;
    this.#gone = true;
    live--;
    this.#plain.clear();
    this.#capture.clear();
    for (const child of this.#children) {
      child.#release();
      child.#parent = null;
    }
    this.#children = [];
    this.view.destroy({ children: true });
  }

  #detach(): void {
    const parent = this.#parent;
    if (!parent) return;
    parent.#children.splice(parent.#children.indexOf(this), 1);
    if (!parent.view.destroyed) parent.view.removeChild(this.view);
    this.#parent = null;
  }

  #syncActive(): void {
    const parent = this.#parent;
    const value = this.#active && !this.#dying && (parent ? parent.#activeInHierarchy : false);
    if (value !== this.#activeInHierarchy) this.#setActiveInHierarchy(value);
  }

  #setActiveInHierarchy(value: boolean): void {
    const changed: Component[] = [];
    this.#markActive(value, changed);
    if (!value) {
      for (const component of changed) component.engineLeave();
      return;
    }
    // All load hooks come before the first enable hook, so that neighbours find each other ready.
    for (const component of changed) component.engineLoad();
    for (const component of changed) component.engineRefresh();
  }

  #markActive(value: boolean, changed: Component[]): void {
    this.#activeInHierarchy = value;
    for (const component of this.#components) changed.push(component);
    for (const child of this.#children) {
      if (child.#active && !child.#dying && child.#activeInHierarchy !== value)
        child.#markActive(value, changed);
    }
  }
}

/** True for a node or component that exists and has not been destroyed, nor any of its ancestors. */
export function isValid<T extends { readonly isValid: boolean }>(thing: T | null | undefined): thing is T {
  return thing?.isValid === true;
}
