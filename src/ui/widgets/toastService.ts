/*
 * Takes messages in, queues them and shows them as toast nodes under one root on the canvas. A
 * message starts the frame loop at once if the prefab is there; otherwise it asks for the load,
 * which starts the loop itself when it succeeds. Each pass spawns at most one toast and then ages
 * those on show, and the loop rests when queue and list are both empty. Disposing is final: later
 * messages are dropped.
 */
import { shared } from '../../base/shared';
import { ToastPort } from '../../core/servicePorts';
import { Canvas, game, isValid, type Node, type Undo } from '../../engine';
import { Prefab } from '../../engine/assets';
import { coverNode } from './coverNode';
import { loadResource } from './resUtil';
import { ToastBase } from './toastBase';

type ToastClass = (abstract new (node: Node) => ToastBase) & { prefabPath: string };

/** Seconds. A message that came while the game was busy loading is still there when it goes on. */
const LONGEST_FRAME = 0.1;

/** Shows short messages one after another, the newest in front of everything else on the canvas. */
export class ToastService extends ToastPort {
  private readonly _queue: string[] = [];
  private _toastList: ToastBase[] = [];
  private _toastPrefab: Prefab | null = null;
  private _toastRoot: Node | null = null;
  private _ticking = false;
  private _disposed = false;
  /**
   * Takes back the pending next frame, so that no tick runs after `dispose`.
   */
  private _cancelTick: Undo = () => {};

  constructor(private readonly toastClass: ToastClass) {
    super();
    void this.load();
  }

  showToast({ message }: { message: string }): void {
    if (this._disposed) return;
    this._queue.push(message);
    if (this._toastPrefab) this.startTicking();
    else void this.load();
  }

  dispose(): void {
    if (this._disposed) return;
    this._disposed = true;
    this._cancelTick();
    this._queue.length = 0;
    for (const toast of this._toastList) if (isValid(toast.node)) toast.node.destroy();
    this._toastList = [];
    if (isValid(this._toastRoot)) this._toastRoot.destroy();
    this._toastRoot = null;
    this._toastPrefab = null;
  }

  private readonly load = shared(async () => {
    try {
      const prefab = await loadResource(this.toastClass.prefabPath, Prefab);
      // Without this a load that ends after `dispose` would set the prefab again.
      if (this._disposed) return;
      this._toastPrefab = prefab;
      if (this._queue.length > 0) this.startTicking();
    } catch {
      // The next message tries again; these would come too late then.
      this._queue.length = 0;
    }
  });

  private startTicking(): void {
    if (this._ticking) return;
    this._ticking = true;
    // The first pass runs within the call, so an idle service with its prefab shows the toast
    // before `showToast` returns.
    this.tick();
  }

  private tick(): void {
    this.spawn();
    this.advance(Math.min(game.deltaSeconds, LONGEST_FRAME));
    if (this._queue.length === 0 && this._toastList.length === 0) this._ticking = false;
    else this._cancelTick = game.onNextFrame(() => this.tick());
  }

  /** At most one a frame, however many messages arrive together. */
  private spawn(): void {
    const message = this._queue[0];
    if (message === undefined || !this._toastPrefab) return;
    const root = this.findRoot();
    if (!root) return;
    // The message leaves the queue only once there is a root; without a canvas it waits and the
    // next frame tries again.
    this._queue.shift();
    const node = this._toastPrefab.instantiate();
    root.moveToFront();
    root.addChild(node);
    const toast = node.getComponent(ToastBase);
    if (!toast) {
      node.destroy();
      return;
    }
    toast.init(message);
    // Runs before the new toast joins the list, so that only the older ones make room.
    for (const older of this._toastList) if (isValid(older.node)) older.onBeforeNewEnqueued();
    this._toastList.push(toast);
  }

  private advance(seconds: number): void {
    // Goes over a copy, because finished toasts are cut out of the list on the way.
    for (const toast of [...this._toastList].reverse()) {
      if (isValid(toast.node)) {
        toast.tick(seconds);
        if (!toast.isEnd()) continue;
        toast.node.destroy();
      }
      this._toastList.splice(this._toastList.indexOf(toast), 1);
    }
  }

  private findRoot(): Node | null {
    if (isValid(this._toastRoot) && this._toastRoot.parent) return this._toastRoot;
    const canvas = game.scene?.children.find((child) => child.getComponent(Canvas));
    if (!canvas) return null;
    this._toastRoot = canvas.child('UIToastRoot') ?? coverNode('UIToastRoot', canvas);
    return this._toastRoot;
  }
}
