import { type Undo, undoAll } from '../../base/undo';
import { guard } from './guard';
import { lifecycle } from './lifecycle';
import type { Node } from './node';
import { scheduler } from './scheduler';

/** A component class, as lookups take it: subclasses are found as well, abstract bases may be asked for. */
export type ComponentClass<T extends Component = Component> = abstract new (node: Node) => T;

/** What a prefab or a caller may set right at creation: the component's own public, writable members. */
export type ComponentProps<T extends Component> = Partial<Omit<T, keyof Component>>;

/**
 * Behaviour of one node. The engine calls the hooks:
 *
 * - `onLoad` once, when the node is first active in a scene,
 * - `onEnable` and `onDisable` whenever node and component become or cease to be active together,
 * - `start` once, before the first `update`,
 * - `update` every frame; `lateUpdate` every frame after all updates, timers and tweens,
 * - `onResize` when the node's size or anchor changed, before others hear of it, loaded or not,
 * - `onParentResize` when the parent's size changed or the node came under another parent, loaded or not,
 * - `onAhead` in idle moments when the node was built before it is needed, to make step by step what it will show,
 * - `onDestroy` once, at the end of the frame in which the node was destroyed, loaded or not.
 *
 * `onLoad` and `onEnable` run inside the call that makes the node active.
 */
export abstract class Component {
  readonly node: Node;
  #enabled = true;
  #loaded = false;
  #started = false;
  #running = false;
  #destroyed = false;
  readonly #owned: Undo[] = [];

  constructor(node: Node) {
    this.node = node;
  }

  onLoad?(): void;
  onEnable?(): void;
  start?(): void;
  update?(dt: number): void;
  lateUpdate?(dt: number): void;
  onDisable?(): void;
  onResize?(): void;
  onParentResize?(): void;
  onAhead?(): Iterable<void>;
  // A real method, looked up on the instance when the time comes: others may wrap it on single objects.
  onDestroy(): void {}

  /** Sets several members at once. */
  assign(props: ComponentProps<this>): this {
    return Object.assign(this, props);
  }

  get enabled(): boolean {
    return this.#enabled;
  }

  set enabled(value: boolean) {
    if (this.#enabled === value) return;
    this.#enabled = value;
    this.engineRefresh();
  }

  /** Switched on, on a node that is active together with all its ancestors. */
  get enabledInHierarchy(): boolean {
    return this.#enabled && !this.#destroyed && this.node.activeInHierarchy;
  }

  get isValid(): boolean {
    return !this.#destroyed && this.node.isValid;
  }

  /** Takes something back when the component ends: a subscription, a timer, a borrowed thing. */
  own(undo: Undo): void {
    if (this.#destroyed) undo();
    else this.#owned.push(undo);
  }

  /** Calls back every `interval` seconds of frame time while the component is enabled; ends with it. */
  schedule(callback: () => void, interval: number): Undo {
    return scheduler.add(this, callback, interval, true);
  }

  scheduleOnce(callback: () => void, delay: number): Undo {
    return scheduler.add(this, callback, delay, false);
  }

  /** Removes this component alone; its node goes on. */
  destroy(): void {
    if (this.#destroyed) return;
    this.engineLeave();
    this.#destroyed = true;
    this.node.dropComponent(this);
    scheduler.dropOwner(this);
    undoAll(this.#owned);
    this.onDestroy();
  }

  /** For the engine: the first step of becoming active. */
  engineLoad(): void {
    if (this.#loaded || this.#destroyed || !this.node.activeInHierarchy) return;
    this.#loaded = true;
    guard(() => this.onLoad?.());
  }

  /** For the engine: brings the running state in line with `enabledInHierarchy`. */
  engineRefresh(): void {
    if (!this.#loaded) return;
    if (this.enabledInHierarchy) this.#enter();
    else this.engineLeave();
  }

  /** For the engine: the node ceased to be active. */
  engineLeave(): void {
    if (!this.#running) return;
    this.#running = false;
    lifecycle.remove(this);
    guard(() => this.onDisable?.());
  }

  /** For the engine: the notification at the end of the frame in which the node was destroyed. */
  engineFinish(): void {
    if (this.#destroyed) return;
    this.engineLeave();
    this.#destroyed = true;
    scheduler.dropOwner(this);
    guard(() => undoAll(this.#owned));
    guard(() => this.onDestroy());
  }

  /** For the engine: runs `start` when it is due. */
  engineBegin(): void {
    if (this.#started || !this.#running) return;
    this.#started = true;
    guard(() => this.start?.());
  }

  #enter(): void {
    if (this.#running) return;
    this.#running = true;
    lifecycle.add(this, !this.#started);
    guard(() => this.onEnable?.());
  }
}
