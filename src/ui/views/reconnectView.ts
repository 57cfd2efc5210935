/*
 * Keeps an overlay over the canvas that shows how the reconnecting goes and asks for a new login
 * when its button is tapped. The latest snapshot and the visibility are held apart from the
 * layout, so either layout can be filled from them at any time. The constructor binds a drawn
 * layout and starts loading the finished one; binding finds the parts by name, and `apply` then
 * writes the state into them. Once disposed, the public methods do nothing.
 */
import { undoAll } from '../../base/undo';
import { EventTrigger, GameEvent, type ReconnectSnapshot } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { text } from '../../core/text/text';
import { type Canvas, isValid, Node, type Tween, tween, type Undo } from '../../engine';
import { Prefab } from '../../engine/assets';
import { Graphics, Label } from '../../engine/ui';
import { colors } from '../kit/theme';
import { ColorField } from '../widgets/colorField';
import { loadResource } from '../widgets/resUtil';

const logger = createApplicationLogger('ReConnectView');

/** Places of the status in the finished layout. */
const RECOVERING_Y = -89;
const EXHAUSTED_Y = 9;

/** The parts of a layout, found by their names. */
interface Layout {
  /**
   * Resized together with the overlay's node and the background, so that all three match the
   * canvas.
   */
  readonly root: Node;
  readonly background: Node;
  readonly titleLabel: Label;
  readonly statusLabel: Label;
  readonly retryButton: Node;
  readonly retryButtonLabel: Label;
  /** What is only shown while there is hope, and what only after it. Not every layout has these. */
  readonly recovering: Node | null;
  readonly exhausted: Node | null;
  /** Turns while there is hope. */
  readonly loadingNode: Node | null;
}

/**
 * Tells the player that the connection is being restored, and offers a new login once that has failed. It works
 * from its first moment with a drawn layout, which the finished one replaces when it has loaded.
 */
export class ReConnectViewUI {
  readonly node = new Node('ReConnectViewUI', { active: false });
  /** Settled when the finished layout is in place or will not come. */
  readonly ready: Promise<void>;
  private layout: Layout | null = null;
  private fallback: Node | null = null;
  private spin: Tween<Node> | null = null;
  /**
   * Undoes the listeners on the canvas and on the retry button of each bound layout. The canvas is
   * not the overlay's own, so its listener has to be taken off by `dispose`.
   */
  private readonly endings: Undo[] = [];
  private resolveReady: () => void = () => {};
  private _visible = false;
  private _disposed = false;
  /**
   * Stands until the first `updateStatus`: a plain status text without an attempt number, and no
   * retry button.
   */
  private _statusSnapshot: ReconnectSnapshot = {
    statusText: text('reconnect_attempting'),
    attempt: 0,
    isRecovering: false,
    canRetry: false,
  };

  constructor(readonly canvas: Canvas) {
    this.node.blocksTouches = true;
    // The executor runs at once, so `resolveReady` is the real one before `load` starts.
    this.ready = new Promise((resolve) => {
      this.resolveReady = resolve;
    });
    this.fallback = this.node.addChild(buildFallback());
    // Binding comes before `resize`, which does nothing without a layout.
    this.bind(this.fallback);
    this.resize();
    this.endings.push(canvas.node.on('size-changed', () => this.resize()));
    void this.load();
  }

  show(): void {
    if (this._disposed) return;
    // Set before `apply`, which does not start the wheel for a hidden overlay.
    this._visible = true;
    this.resize();
    if (isValid(this.node)) this.node.active = true;
    this.apply();
  }

  hide(): void {
    if (this._disposed) return;
    this._visible = false;
    this.stopSpin();
    if (isValid(this.node)) this.node.active = false;
  }

  updateStatus(snapshot: ReconnectSnapshot): void {
    if (this._disposed) return;
    // Kept even while hidden, so that `show` and a layout that arrives later draw the newest
    // status.
    this._statusSnapshot = snapshot;
    this.apply();
  }

  /** The node stays in its layer until the scene goes. */
  dispose(): void {
    if (this._disposed) return;
    this._disposed = true;
    this._visible = false;
    undoAll(this.endings);
    this.stopSpin();
    this.layout = null;
    this.fallback = null;
    // Whoever awaits `ready` goes on even if the load never ends. A second call from `load` has no
    // effect, since a promise settles once.
    this.resolveReady();
  }

  private bind(root: Node): void {
    // Throws on an incomplete layout before anything is changed, so the former layout stays bound
    // and keeps its listener.
    const layout = findParts(root);
    this.endings.push(layout.retryButton.on('touch-end', () => this.retry()));
    this.layout = layout;
  }

  private async load(): Promise<void> {
    let instance: Node | null = null;
    try {
      const prefab = await loadResource('Loading/ReConnect', Prefab);
      // The overlay may have been disposed, or its node destroyed, during the wait. Nothing has
      // been instantiated yet, so there is nothing to clean up.
      if (this._disposed || !isValid(this.node)) return;
      instance = prefab.instantiate();
      // `apply` starts a tween only where none is held; one left from the former layout would keep
      // the new wheel still.
      this.stopSpin();
      // Bound before it is added and before the fallback goes: if parts are missing, the player
      // still has the drawn layout.
      this.bind(instance);
      this.node.addChild(instance);
      this.fallback?.destroy();
      this.fallback = null;
      this.resize();
      this.apply();
    } catch (error) {
      // Takes away the instance that could not be used; it is null when the load itself failed.
      instance?.destroy();
      if (this._disposed) return;
      logger.warn('加载重连预制体失败，保留基础提示:', error);
    } finally {
      // Runs after the early returns as well, so `ready` settles on every way out and never
      // rejects.
      this.resolveReady();
    }
  }

  private retry(): void {
    // The snapshot decides here too, not just the button's visibility, so a touch that ends after
    // a change of state asks for no login.
    if (this._disposed || !this._visible || !this._statusSnapshot.canRetry) return;
    EventTrigger.dispatch(GameEvent.ReloginRequested, { reason: 'reconnect max retry' });
  }

  private resize(): void {
    const { canvas, layout } = this;
    if (!isValid(canvas.node) || !isValid(this.node) || !layout) return;
    const { width, height } = canvas.node;
    for (const node of [this.node, layout.root, layout.background]) node.setSize(width, height);
  }

  private apply(): void {
    const { layout, _statusSnapshot: snapshot } = this;
    if (!layout || !isValid(this.node)) return;
    const { statusText, attempt, canRetry } = snapshot;
    layout.titleLabel.text = text('reconnect_interrupted');
    // Attempt 3 is put into the text together with the status; attempt 0 leaves the status alone.
    layout.statusLabel.text =
      attempt > 0 ? text('reconnect_attempt', { status: statusText, attempt }) : statusText;
    layout.retryButton.active = canRetry;
    layout.retryButtonLabel.text = text('reconnect_login');
    if (layout.recovering) layout.recovering.active = !canRetry;
    if (layout.exhausted) {
      // A layout without this part, such as the drawn one, keeps its status label where it was
      // built.
      layout.exhausted.active = canRetry;
      // Makes room for the button.
      layout.statusLabel.node.y = canRetry ? EXHAUSTED_Y : RECOVERING_Y;
    }
    if (!layout.loadingNode) return;
    // Called at every status change, so `??=` keeps the running tween; a new one each time would
    // add up to a faster wheel.
    if (canRetry || !this._visible) this.stopSpin();
    else this.spin ??= tween(layout.loadingNode).by(1, { angle: -360 }).repeatForever().start();
  }

  private stopSpin(): void {
    this.spin?.stop();
    this.spin = null;
  }
}

function findParts(root: Node): Layout {
  const titleLabel = root.child('titleLabel')?.getComponent(Label);
  const statusLabel = root.child('statusLabel')?.getComponent(Label);
  const retryButton = root.child('retryBtn');
  // The label may lie on the button itself or somewhere inside it.
  const retryButtonLabel = retryButton?.getComponentInChildren(Label);
  const background = root.child('BG');
  if (!titleLabel || !statusLabel || !retryButton || !retryButtonLabel || !background) {
    throw new Error('Incomplete reconnect prefab');
  }
  // These may be missing: null makes `apply` skip them, whereas the parts above are required.
  const recovering = root.child('Recovering');
  return {
    root,
    background,
    titleLabel,
    statusLabel,
    retryButton,
    retryButtonLabel,
    recovering,
    exhausted: root.child('Exhausted'),
    loadingNode: recovering?.child('img-jiazai') ?? null,
  };
}

/**
 * Uses the names that `findParts` requires and leaves out the optional parts, so it has no wheel.
 * Root and background get their size from `resize`.
 */
function buildFallback(): Node {
  const root = new Node('ReconnectFallback');
  const ground = root.addChild(new Node('BG'));
  ground.addComponent(ColorField, { fillColor: 'rgba(0,0,0,0.745)' });
  const addLabel = (parent: Node, name: string, width: number, height: number, y: number, size: number) => {
    const node = parent.addChild(new Node(name, { width, height, y }));
    // Nothing is loaded yet, the project's own fonts included.
    node.addComponent(Label, {
      font: 'Arial',
      fontSize: size,
      lineHeight: size + 8,
      fit: 'shrink',
      wrap: true,
    });
  };
  addLabel(root, 'titleLabel', 600, 56, 150, 32);
  addLabel(root, 'statusLabel', 600, 110, 55, 24);
  const button = root.addChild(new Node('retryBtn', { width: 240, height: 76, y: -150 }));
  const frame = button.addComponent(Graphics, {
    fillColor: colors.raised,
    strokeColor: colors.edgeLight,
    lineWidth: 3,
  });
  // Drawn around the button's origin: half of 240 by 76 is 120 by 38.
  frame.roundRect(-120, -38, 240, 76, 12).fill();
  frame.roundRect(-120, -38, 240, 76, 12).stroke();
  addLabel(button, 'Label', 220, 60, 0, 30);
  return root;
}
