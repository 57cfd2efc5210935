import type { LoggerService } from '../../core/logger';
import { Observable } from '../../core/observable';
import { ScreensPort } from '../../core/servicePorts';
import { Canvas, game, isValid, type Node, type Undo } from '../../engine';
import type { Prefab } from '../../engine/assets';
import { DarkMask } from './masks';
import { isInteractable } from './nodeOrder';
import { UILayers } from './uiLayers';
import { ViewBase } from './viewBase';
import { displayRoot, isWindow, placeInOrder, topWindow, type ViewCacheEntry } from './viewEntries';
import { CustomViewLoadingUI, type ViewLoadingUIBase } from './viewLoading';
import { ViewMotion } from './viewMotion';
import { nameOf, ViewPrefabs } from './viewPrefabs';
import { type UIKey, ViewMotionStyle, ViewState, ViewType } from './viewTypes';

export interface ViewServiceOptions {
  ViewLoadingUIClass: new (canvas: Canvas) => ViewLoadingUIBase;
  logger?: LoggerService;
}

export interface ViewLifecycleEvent {
  /** "stack": the set of open views or their order changed. */
  readonly type: 'stack' | 'state' | 'closing' | 'closed';
  readonly key: UIKey;
  readonly view: ViewBase;
  /** Missing with "stack". */
  readonly state?: ViewState;
}

type LifecycleListener = (event: ViewLifecycleEvent) => void;

/** The one request for a key that is under way; later requests for the key merge into it. */
interface PendingOpen {
  readonly key: UIKey;
  param: object;
  /** Where to mount the view; its layer when nothing is given. */
  parent: Node | null;
  order: number;
  readonly requestedAt: number;
  promise: Promise<ViewBase | null>;
  cancel: () => void;
}

/** Opens, closes and preloads screens, and keeps their order, their dim mask and the loading overlay. */
export class ViewService extends ScreensPort {
  /** Slower opens are logged with their phases. */
  static readonly PERF_LOG_THRESHOLD_MS = 50;

  /** Somebody has the screen for himself, such as a battle: what is no part of that waits for its end. */
  readonly taken = new Observable(false);
  private readonly _viewCaches: ViewCacheEntry[] = [];
  private readonly _pendingViews = new Map<UIKey, PendingOpen>();
  private readonly _lifecycleListeners = new Set<LifecycleListener>();
  private readonly _layers: UILayers;
  private readonly _canvas: Canvas;
  private readonly _viewLoadingUI: ViewLoadingUIBase;
  private readonly _logger: LoggerService | null;
  private readonly _prefabs: ViewPrefabs;
  private readonly _stopFollowing: Undo;
  private _maskUI: DarkMask;
  private _openOrder = 0;
  private _loadingCount = 0;
  private _disposed = false;

  constructor(options: ViewServiceOptions = { ViewLoadingUIClass: CustomViewLoadingUI }) {
    super();
    const canvas = game.scene?.children.map((child) => child.getComponent(Canvas)).find((found) => found);
    if (!canvas) throw new Error('[ViewService] 当前场景中未找到 Canvas 节点，无法初始化。');
    this._canvas = canvas;
    this._logger = options.logger ?? null;
    this._layers = new UILayers(canvas);
    this._maskUI = this.createMask();
    this._viewLoadingUI = new options.ViewLoadingUIClass(canvas);
    this._layers.getLayerNode(ViewType.LOADING).addChild(this._viewLoadingUI.node);
    this._prefabs = new ViewPrefabs(this._logger, (ratio) => this._viewLoadingUI.updateProgress(ratio));
    this._stopFollowing = canvas.node.on('size-changed', () => {
      this.updateMask();
      this._viewLoadingUI.updateSize();
    });
  }

  // ---- opening ----

  /** Gives the view once it is shown, or null when the opening was overtaken by something else. */
  openUI<V extends ViewBase = ViewBase>(key: UIKey, param: object = {}): Promise<V | null> {
    return this.request(key, null, param) as Promise<V | null>;
  }

  /** As `openUI`, with the view under a node of the caller, such as the content of a tab. */
  openUIInParent<V extends ViewBase = ViewBase>(
    key: UIKey,
    parent: Node,
    param: object = {},
  ): Promise<V | null> {
    if (!this._disposed && !isValid(parent)) {
      return Promise.reject(new Error(`[ViewService] openUIInParent 需要传入有效父节点: ${key.path}`));
    }
    return this.request(key, parent, param) as Promise<V | null>;
  }

  private request(key: UIKey, parent: Node | null, param: object): Promise<ViewBase | null> {
    if (this._disposed) return Promise.resolve(null);
    const order = ++this._openOrder;
    const merged = this._pendingViews.get(key);
    if (merged) {
      Object.assign(merged, { param, parent, order });
      return merged.promise;
    }

    const present = this.getUI(key);
    // What another finger holds down meanwhile would open beside it.
    if (!present && !parent) game.input.cancelAll();
    const needsOverlay = !present && !this._prefabs.cached(key);
    if (needsOverlay && ++this._loadingCount === 1) this._viewLoadingUI.show();

    let cancel = () => {};
    const cancelled = new Promise<null>((resolve) => {
      cancel = () => resolve(null);
    });
    const pending: PendingOpen = {
      key,
      param,
      parent,
      order,
      requestedAt: Date.now(),
      promise: cancelled,
      cancel,
    };
    this._pendingViews.set(key, pending);
    // Begins only after the caller has its promise.
    const work = Promise.resolve().then(() => this._doOpen(pending));
    pending.promise = Promise.race([work, cancelled]).finally(() => {
      this.forget(pending);
      if (needsOverlay && --this._loadingCount === 0 && !this._disposed) this._viewLoadingUI.hide();
    });
    return pending.promise;
  }

  /** Later requests for the key find what this one has opened. */
  private forget(pending: PendingOpen): void {
    if (this._pendingViews.get(pending.key) === pending) this._pendingViews.delete(pending.key);
  }

  private isCurrent(pending: PendingOpen): boolean {
    return !this._disposed && this._pendingViews.get(pending.key) === pending;
  }

  private async _doOpen(pending: PendingOpen): Promise<ViewBase | null> {
    if (!this.isCurrent(pending)) return null;
    const { key } = pending;
    const startedAt = Date.now();

    const stale = this.openEntry(key);
    if (stale && !isValid(stale.view.node)) {
      this.remove(stale.view);
      this.updateMask();
    }
    const present = this.openEntry(key);
    if (present) {
      const view = this.reopen(present, pending);
      this.forget(pending);
      if (view) this.reportOpenTiming(pending, { startedAt, loadedAt: startedAt, madeAt: startedAt }, true);
      return view;
    }

    let prefab: Prefab;
    try {
      prefab = await this._prefabs.load(key);
    } catch (error) {
      if (!this.isCurrent(pending)) return null;
      throw error;
    }
    await game.timeForWork();
    if (!this.isCurrent(pending)) return null;
    const loadedAt = Date.now();

    const node = prefab.instantiate();
    const view = node.getComponent(ViewBase);
    if (!view) {
      node.destroy();
      throw new Error(`[ViewService] 预制体 ${key.path} 上未找到 ViewBase 组件。`);
    }
    const target = pending.parent ?? this.getLayerNode(view.type);
    if (!isValid(target)) {
      node.destroy();
      return null;
    }
    const madeAt = Date.now();
    const { order } = pending;
    const entry = this.mount(view, target, pending);
    // The view may close itself in its own hooks.
    const stays = () => !entry.closing && this._viewCaches.includes(entry);
    try {
      view.create();
      if (!stays()) return null;
      view.show();
    } catch (error) {
      this.discard(entry);
      throw error;
    }
    this.updateMask();
    this.emitLifecycle({ type: 'stack', key, view });
    this.reportOpenTiming(pending, { startedAt, loadedAt, madeAt }, false);
    // Opened again from within its own hooks, after its parameters had been read.
    if (pending.order !== order && stays()) this.reopen(entry, pending);
    // Already now: it takes some steps until whoever waits for the promise goes on.
    this.forget(pending);
    return view;
  }

  private mount(view: ViewBase, target: Node, pending: PendingOpen): ViewCacheEntry {
    const { key } = pending;
    let style = view.motionStyle;
    if (style === ViewMotionStyle.Auto) {
      style = isWindow(view.type) ? ViewMotionStyle.Window : ViewMotionStyle.None;
    }
    const motion = style === ViewMotionStyle.None ? null : new ViewMotion(target, view.node, style);
    if (motion) {
      view.EnterAnimation = motion.enter;
      view.ExitAnimation = motion.exit;
    } else {
      target.addChild(view.node);
    }
    view.node.setPosition(0, 0);

    const entry: ViewCacheEntry = {
      key,
      view,
      order: pending.order,
      motion,
      offStateChange: () => {},
      closing: null,
      finishClose: () => {},
    };
    entry.offStateChange = view.onStateChange((_, state) => {
      this.emitLifecycle({ type: 'state', key, view, state });
      if (state !== ViewState.DISMISS_END || !this._viewCaches.includes(entry)) return;
      this.remove(view);
      this.updateMask();
    });
    this._viewCaches.push(entry);
    placeInOrder(entry, this._viewCaches);
    view.param = pending.param as ViewBase['param'];
    // By then another view may have the key.
    view.closer = async () => entry.closing ?? (this._viewCaches.includes(entry) && this.closeUI(key));
    return entry;
  }

  /** Brings a view that is open to the front, with new parameters and perhaps under another parent. */
  private reopen(entry: ViewCacheEntry, pending: PendingOpen): ViewBase | null {
    const { key, view } = entry;
    const target = pending.parent ?? this.getLayerNode(view.type);
    if (!isValid(target)) return null;
    try {
      if (displayRoot(entry).parent !== target) {
        if (entry.motion) entry.motion.attach(target);
        else target.addChild(view.node);
      }
      entry.order = pending.order;
      placeInOrder(entry, this._viewCaches);
      view.param = pending.param as ViewBase['param'];
      view.show();
      this.updateMask();
      this.emitLifecycle({ type: 'stack', key, view });
    } catch (error) {
      this.discard(entry);
      throw error;
    }
    return view;
  }

  private reportOpenTiming(
    { key, requestedAt }: PendingOpen,
    { startedAt, loadedAt, madeAt }: { startedAt: number; loadedAt: number; madeAt: number },
    cacheHit: boolean,
  ): void {
    const now = Date.now();
    const totalMs = now - requestedAt;
    if (totalMs < ViewService.PERF_LOG_THRESHOLD_MS) return;
    this._logger?.info('UIPerf', 'open', {
      key: nameOf(key),
      totalMs,
      queueMs: Math.max(0, startedAt - requestedAt),
      prefabMs: loadedAt - startedAt,
      instantiateMs: madeAt - loadedAt,
      mountMs: now - madeAt,
      cacheHit,
    });
  }

  /** Whether the screen opens with nothing left to load or to build. */
  isReady(key: UIKey): boolean {
    return this._prefabs.cached(key)?.ready === true;
  }

  /** Loads the screen if need be and builds its next instance, in idle moments. False when it cannot be loaded. */
  async makeReady(key: UIKey): Promise<boolean> {
    if (!this._prefabs.cached(key)) await this.preloadUI([key]);
    const prefab = this._prefabs.cached(key);
    await prefab?.makeReady();
    return prefab !== null;
  }

  /** Fills the bundles' caches, so that the screens open without waiting. Never rejects. */
  preloadUI(keys: readonly UIKey[], concurrency = 1): Promise<void> {
    return this._prefabs.preload(keys, concurrency);
  }

  // ---- closing ----

  /** True once the view is gone, or when only its opening was called off; false when there was nothing. */
  async closeUI(key: UIKey): Promise<boolean> {
    if (this._disposed) return false;
    const pending = this._pendingViews.get(key);
    if (pending) {
      this._pendingViews.delete(key);
      pending.cancel();
    }
    const entry = this._viewCaches.findLast((one) => one.key === key);
    if (!entry) return pending !== undefined;
    if (entry.closing) return entry.closing;

    const { view } = entry;
    entry.closing = new Promise<boolean>((resolve) => {
      entry.finishClose = () => resolve(true);
    });
    this.emitLifecycle({ type: 'closing', key, view, state: view.state });
    try {
      if (isValid(view.node)) view.hide((error) => this.closeFailed(entry, error));
      else this.remove(view);
    } catch (error) {
      this.discard(entry);
      throw error;
    } finally {
      this.updateMask();
      this.emitLifecycle({ type: 'stack', key, view });
    }
    return entry.closing;
  }

  /** A view that cannot finish its exit must not stay behind as an invisible blocker. */
  private closeFailed(entry: ViewCacheEntry, error: unknown): void {
    this.discard(entry);
    this._logger?.error('ViewService', 'view failed to close', { key: nameOf(entry.key) }, error);
  }

  private discard(entry: ViewCacheEntry): void {
    this.remove(entry.view);
    if (isValid(entry.view.node)) entry.view.node.destroy();
    this.updateMask();
  }

  private remove(view: ViewBase): void {
    const place = this._viewCaches.findLastIndex((entry) => entry.view === view);
    if (place < 0) return;
    const entry = this._viewCaches[place]!;
    entry.offStateChange();
    this._viewCaches.splice(place, 1);
    entry.motion?.dispose();
    entry.finishClose();
    this.emitLifecycle({ type: 'closed', key: entry.key, view, state: view.state });
    this.emitLifecycle({ type: 'stack', key: entry.key, view });
  }

  // ---- one thing at a time ----

  /** Whether a window lies over the screens, or is on its way there. */
  get hasWindow(): boolean {
    for (const { parent } of this._pendingViews.values()) if (!parent) return true;
    return this._viewCaches.some(
      ({ closing, view }) => !closing && isWindow(view.type) && view.node.activeInHierarchy,
    );
  }

  /** Of two things that are touched at once, the first one wins: the other finds this false. */
  get isFree(): boolean {
    return !this.taken.value && !this.hasWindow;
  }

  /** Gives the screen away until the returned function is called, or nothing when it is not free. */
  take(): Undo | null {
    if (!this.isFree) return null;
    game.input.cancelAll();
    this.taken.value = true;
    let held = true;
    return () => {
      if (held) this.taken.value = false;
      held = false;
    };
  }

  // ---- questions ----

  private openEntry(key: UIKey): ViewCacheEntry | null {
    return this._viewCaches.find((entry) => entry.key === key && !entry.closing) ?? null;
  }

  getUI<V extends ViewBase = ViewBase>(key: UIKey): V | null {
    return (this.openEntry(key)?.view as V | undefined) ?? null;
  }

  getOpenViews(): { key: UIKey; view: ViewBase }[] {
    return this._viewCaches
      .filter((entry) => !entry.closing && isValid(entry.view.node))
      .map(({ key, view }) => ({ key, view }));
  }

  findParentView(node: Node): ViewBase | null {
    for (let at: Node | null = node; at; at = at.parent) {
      const view = at.getComponent(ViewBase);
      if (view) return view;
    }
    return null;
  }

  getViewLoadingUI(): ViewLoadingUIBase {
    return this._viewLoadingUI;
  }

  getLayerNode(type: ViewType): Node {
    return this._layers.getLayerNode(type);
  }

  /** Whether a tap on the node would do something now. `ignore` and all its screen do not count as in front. */
  isNodeInteractable(node: Node | null, ignore?: Node | null): boolean {
    return !this._disposed && isInteractable(node, ignore);
  }

  // ---- the dim mask ----

  /** For pictures of the game, in which nothing should be dimmed. */
  get maskNode(): Node {
    return this._maskUI.node;
  }

  private createMask(): DarkMask {
    const mask = new DarkMask(this._canvas);
    mask.node.on('click', () => this.maskClick());
    return mask;
  }

  private topMaskEntry(): ViewCacheEntry | null {
    const gone = this._viewCaches.filter(({ view }) => !isValid(view.node));
    for (const { view } of gone.reverse()) this.remove(view);
    return topWindow(this._viewCaches);
  }

  updateMask(): void {
    if (this._disposed || !isValid(this._canvas.node)) return;
    if (!this._maskUI.isValid()) this._maskUI = this.createMask();
    const mask = this._maskUI;
    const top = this.topMaskEntry();
    if (!top) {
      mask.node.active = false;
      mask.onHide();
      return;
    }
    const root = displayRoot(top);
    mask.updateSize(root.parent!);
    mask.node.active = true;
    const index = root.siblingIndex;
    mask.node.siblingIndex = Math.max(0, mask.node.siblingIndex < index ? index - 1 : index);

    // While the top window leaves, the mask fades to what the next one wants, or to nothing.
    const source = top.closing ? topWindow(this._viewCaches.filter(({ closing }) => !closing)) : top;
    const seconds = top.closing ? (top.motion?.exitDuration ?? 0.12) : 0.18;
    mask.onShow(source ? source.view.MaskOpacity : 0, seconds);
  }

  private maskClick(): void {
    const top = this.topMaskEntry();
    if (!top || top.closing) return;
    const { key, view } = top;
    if (view.state !== ViewState.READY && view.state !== ViewState.ENTER_ANIMATION_ING) return;
    if (!view.IsMaskClickable || view.onMaskClick()) return;
    this.closeUI(key).catch((error) => this._logger?.error('ViewService', 'mask click', error));
  }

  // ---- life ----

  onLifecycle(listener: LifecycleListener): () => void {
    this._lifecycleListeners.add(listener);
    return () => void this._lifecycleListeners.delete(listener);
  }

  private emitLifecycle(event: ViewLifecycleEvent): void {
    if (this._disposed) return;
    for (const listener of [...this._lifecycleListeners]) {
      try {
        listener(event);
      } catch (error) {
        this._logger?.warn('ViewService', 'lifecycle listener ignored', error);
      }
    }
  }

  /** Leaves the view nodes to their scene. */
  dispose(): void {
    if (this._disposed) return;
    for (const entry of this._viewCaches) {
      entry.offStateChange();
      entry.motion?.dispose(false);
      entry.finishClose();
    }
    this._maskUI.onHide();
    this._stopFollowing();
    this._lifecycleListeners.clear();
    this._disposed = true;
    this._prefabs.dispose();
    for (const pending of this._pendingViews.values()) pending.cancel();
    this._pendingViews.clear();
    this._viewLoadingUI.dispose();
    this._viewCaches.length = 0;
  }
}
