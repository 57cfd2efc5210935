/*
 * Shuts the buttons of closed features and leads the player through the current guide step. Gates
 * are rebuilt from the feature rows whenever features or views change, and also on a timer, since
 * buttons can appear without an event. Each frame the update finds a target for the step in the
 * open views, checks that it can be touched, and shows or hides the overlay. A click, a view's
 * action or a receipt then finishes the step through the progression service, whose change of
 * current step comes back here and resets target, owner and observers. The gates also matter to
 * the guide: a target inside a closed one is not pointed at.
 */
import { undoAll } from '../../base/undo';
import { ClosedFeatureStyle, type FeatureRow } from '../../core/featureGates';
import type { GuideStep } from '../../core/guide';
import type { ProgressionService } from '../../core/progression';
import { showToast } from '../../core/servicePorts';
import { game, isValid, type Node, type NodeTouch, type Undo } from '../../engine';
import { Button, ClipMask } from '../../engine/ui';
import type { GuideTarget } from '../views/guideTarget';
import type { ViewBase } from '../views/viewBase';
import type { ViewService } from '../views/viewService';
import { type UIKey, ViewState, ViewType } from '../views/viewTypes';
import { closeGate, type Gate, makeGate, openGate } from './gateLook';
import { GuideOverlay } from './guideOverlay';

/**
 * All four are caught, so a closed button does not even see the start of a press.
 */
const TOUCHES = ['touch-start', 'touch-move', 'touch-end', 'touch-cancel'] as const;
/** Milliseconds between two looks for gated buttons that came without an event. */
const GATE_REFRESH = 150;
/** How long a step waits for its target, in milliseconds. */
const STEP_TIMEOUT = 90000;
/** A target may reach this far out of its list and still count as in sight. */
const TOLERANCE = 1;

interface GateBinding {
  /**
   * Replaced by a filtered array on refresh. The touch listeners therefore hold the binding and
   * not the array, and see the current gates.
   */
  gates: Gate[];
  readonly stops: Undo[];
}

/** Makes the buttons of closed features look closed, and points at what the current guide step wants touched. */
export class ProgressionPresentation {
  private readonly bindings = new Map<ViewBase, GateBinding>();
  private readonly overlay: GuideOverlay;
  private readonly endings: Undo[] = [];
  /**
   * Places already warned about. Lookups repeat on the timer and on frames, so one wrong path
   * would otherwise fill the console.
   */
  private readonly warned = new Set<string>();
  private step: GuideStep | null = null;
  private target: GuideTarget | null = null;
  /**
   * The view in which the target was found; set and cleared together with the target.
   */
  private owner: ViewBase | null = null;
  /** Whether the hand has pointed at the target. */
  private hasPointed = false;
  /**
   * Ends the listeners of the current target. It does nothing while there is no target, so it can
   * be called at any time.
   */
  private stopObserving: Undo = () => {};
  /** When the step became current, or the player came back to it. */
  private since = 0;
  /** When the gates were last looked at for time's sake. */
  private refreshed = 0;
  private disposed = false;

  constructor(
    private readonly views: ViewService,
    private readonly progression: ProgressionService,
  ) {
    this.overlay = new GuideOverlay(views.getLayerNode(ViewType.GUIDE));
    const { features, guides } = progression;
    const refresh = () => this.refreshBindings();
    const change = (step: GuideStep | null) => this.changeStep(step);
    features.changed.on(refresh);
    guides.current.on(change);
    this.endings.push(
      views.onLifecycle(refresh),
      progression.onReceipt((name, id) => this.receive(name, id)),
      () => features.changed.off(refresh),
      () => guides.current.off(change),
      game.events.on('after-update', () => this.update()),
      // Whoever puts the phone away finds the hand where it was.
      game.events.on('show', () => {
        this.since = Date.now();
      }),
    );
    // Features and step may have been set before the listeners were added, so both are taken over
    // once by hand.
    this.refreshBindings();
    this.changeStep(guides.current.value);
  }

  dispose(): void {
    if (this.disposed) return;
    // Set first, so that a refresh or frame update that still arrives returns at once and binds
    // nothing anew.
    this.disposed = true;
    undoAll(this.endings);
    for (const { stops } of this.bindings.values()) undoAll(stops);
    this.bindings.clear();
    this.stopObserving();
    this.target = null;
    this.owner = null;
    this.step = null;
    this.overlay.destroy();
  }

  // ---- gates ----

  refreshBindings(): void {
    if (this.disposed) return;
    const open = this.views.getOpenViews();
    for (const [view, binding] of this.bindings) {
      if (open.some((one) => one.view === view)) continue;
      undoAll(binding.stops);
      this.bindings.delete(view);
    }
    for (const { key, view } of open) {
      // A view that is still arriving gets its gates only once it is ready; until then it stays
      // without listeners.
      if (isValid(view.node) && view.state === ViewState.READY) this.refreshView(view, key);
    }
  }

  private refreshView(view: ViewBase, key: UIKey): void {
    const rows = this.gatedNodes(view, key);
    if (!rows) return;
    const binding = this.bindings.get(view) ?? { gates: [], stops: [] };
    this.bindings.set(view, binding);
    // Destroyed buttons drop out here; a button built anew under the same path is another node and
    // gets its own gate and listeners below.
    binding.gates = binding.gates.filter((gate) => isValid(gate.node));
    for (const [node, row] of rows) {
      let gate = binding.gates.find((one) => one.node === node);
      if (!gate) {
        gate = makeGate(node, row);
        binding.gates.push(gate);
        for (const type of TOUCHES) {
          const hear = (touch: NodeTouch) => this.capture(binding, touch, type === 'touch-end');
          binding.stops.push(node.on(type, hear, { capture: true }));
        }
      }
      // The deciding feature can change while the node stays the same, as when one of two closed
      // features opens.
      gate.row = row;
      this.renderGate(gate);
    }
  }

  /** Each gated node of the view with the feature that decides about it; null when the view has none. */
  private gatedNodes(view: ViewBase, key: UIKey): Map<Node, FeatureRow> | null {
    const { features } = this.progression;
    const found = new Map<Node, FeatureRow>();
    let any = false;
    for (const row of features.rows) {
      for (const { bundle, view_path, btn_path } of row.ui_bindings) {
        if (bundle !== key.bundle || view_path !== key.path) continue;
        // Set before the node is looked up: a view whose buttons are all missing still gets a
        // binding, with an empty map.
        any = true;
        const node = view.node.find(btn_path);
        if (!isValid(node)) {
          this.warnOnce('[FeatureGate] Target missing', `${bundle}/${view_path}/${btn_path}`, row.id);
          continue;
        }
        const kept = found.get(node);
        // A closed feature beats an open one, and among closed ones the lower status wins; on a
        // tie the earlier row stays. With statuses 2 and 1 both closed, 1 decides; once that one
        // opens, the row with 2 does.
        const decides =
          !kept || (!features.isOpen(row.id) && (features.isOpen(kept.id) || row.status < kept.status));
        if (decides) found.set(node, row);
      }
    }
    return any ? found : null;
  }

  renderGate(gate: Gate): void {
    if (!isValid(gate.node)) return;
    if (this.progression.features.isOpen(gate.row.id)) openGate(gate);
    else closeGate(gate);
  }

  /** Keeps touches from a closed button and says why, unless the button is hidden. */
  capture(binding: { readonly gates: readonly Gate[] }, touch: NodeTouch, ends: boolean): void {
    const { features } = this.progression;
    // Touches may land on a child of the button, so containment is tested, not identity.
    const gate = binding.gates.find(
      ({ row, node }) => !features.isOpen(row.id) && isValid(node) && node.contains(touch.target),
    );
    if (!gate) return;
    touch.stop();
    // Only the end of a touch speaks, so one tap gives one toast and a cancelled touch none.
    if (!ends || gate.row.status === ClosedFeatureStyle.Hidden) return;
    showToast(features.reason(gate.row.id));
  }

  // ---- the guide ----

  private changeStep(step: GuideStep | null): void {
    // Comes first, so that listeners of the old step are gone before the new one is current.
    this.forgetTarget();
    this.step = step;
    this.since = Date.now();
    this.overlay.hide();
  }

  private forgetTarget(): void {
    this.stopObserving();
    this.stopObserving = () => {};
    this.target = null;
    this.owner = null;
    this.hasPointed = false;
  }

  private update(): void {
    if (this.disposed || !isValid(this.overlay.root)) return;
    const now = Date.now();
    // Runs before the guide part and without a step too, so canTarget below sees gates at most
    // about 150 ms old.
    if (now - this.refreshed >= GATE_REFRESH) {
      this.refreshed = now;
      this.refreshBindings();
    }
    const { step } = this;
    if (!step) {
      this.overlay.hide();
      return;
    }
    // The time counts from the start of the step or the last return to the game, and is not
    // extended by finding a target.
    if (now - this.since > STEP_TIMEOUT) {
      console.warn('[Guide] Target timed out', step.id);
      this.progression.guides.cancel();
      return;
    }
    // A window may build its buttons anew while it waits for the answer to one of them.
    const isRebuilt = this.target?.request !== undefined && !isValid(this.target.node);
    // The old target stays in place if the search fails, so its request can still be matched by a
    // receipt.
    if (!this.target || isRebuilt) this.findTarget(step);
    const { target, owner } = this;
    if (!target || !owner) {
      this.overlay.hide();
      return;
    }
    const isShown = isValid(target.node);
    // The target is lost for good. Once the hand has pointed at it the guide is cancelled; before
    // that the step just starts searching again on the next frame.
    if ((!isShown && !isRebuilt) || !isValid(owner.node) || target.isCurrent?.() === false) {
      if (this.hasPointed) this.progression.guides.cancel();
      else this.forgetTarget();
      return;
    }
    if (isShown && this.canTarget(target.node)) {
      // The view's delay applies only to the first showing. A target that was covered or scrolled
      // away for a moment is pointed at again at once.
      this.overlay.show(target.node.worldBox, step, this.hasPointed ? 0 : owner.guideDelay);
      this.hasPointed = true;
    } else this.overlay.hide();
  }

  private findTarget(step: GuideStep): void {
    for (const { key, view } of this.views.getOpenViews()) {
      // The quick touch a button while its window still arrives, before the hand can point at it.
      const arrives = view.state === ViewState.ENTER_ANIMATION_ING;
      if (!view.node.activeInHierarchy || !(arrives || view.state === ViewState.READY)) continue;
      const target = this.resolveTarget(view, key, step);
      // An arriving view is accepted without the touch test, so that its observers are in place
      // early; the update still keeps the overlay hidden until canTarget agrees.
      if (!target || !(arrives || this.canTarget(target.node))) continue;
      this.target = target;
      this.owner = view;
      this.stopObserving = this.observeTarget(view, target, step);
      return;
    }
  }

  resolveTarget(view: ViewBase, key: UIKey, step: GuideStep): GuideTarget | null {
    // A step without a ui_path is offered to one open view after another, and the view itself
    // decides whether it has the target.
    if (!step.ui_path) return view.resolveGuideTarget(step.view_path, step.btn_path);
    if (key.bundle !== step.ui_bundle || key.path !== step.ui_path) return null;
    const completion = step.complete_type || 'click';
    if (completion === 'target') return view.resolveGuideTarget(step.view_path, step.btn_path);

    const node = view.node.find(step.node_path ?? '');
    // Only a step completed by a click needs a Button; actions and requests may point at any node.
    if (!node || (completion === 'click' && !node.getComponent(Button))) {
      const place = `guide:${step.id}:${step.ui_bundle}/${step.ui_path}/${step.node_path}`;
      this.warnOnce('[Guide] Target missing or not a Button', place);
      return null;
    }
    if (completion === 'action') return { node, action: step.complete_event };
    return completion === 'request' ? { node, request: step.complete_event } : { node };
  }

  /** Watches for what completes the step; the returned function ends that. */
  observeTarget(view: ViewBase, target: GuideTarget, step: GuideStep): Undo {
    const completion = step.ui_path ? step.complete_type || 'click' : 'target';
    const current = () => this.step === step;
    // Nothing to watch here: receive gets the receipts of all requests and compares them with the
    // target.
    if (completion === 'request') return () => {};
    if (completion !== 'click') {
      return view.onGuideAction((action) => {
        if (current() && action === target.action) this.finish();
      });
    }
    // Only a click that comes from a touch on the highlighted target counts.
    let armed = false;
    const stops = [
      view.node.on(
        'touch-end',
        (touch) => {
          // Runs in the capture phase, before the button turns the same touch into a click. The
          // flag is cleared after the dispatch, so a click emitted later by code finds it false.
          armed = current() && target.node.contains(touch.target) && this.canTarget(target.node);
          touch.afterDispatch(() => {
            armed = false;
          });
        },
        { capture: true },
      ),
      target.node.on('click', () => {
        if (armed && current()) this.finish();
        armed = false;
      }),
    ];
    return () => undoAll(stops);
  }

  private receive(name: string, targetId: string): void {
    const { target } = this;
    if (!this.step || !target?.request || target.request !== name) return;
    // A target without a requestId accepts a receipt for any id: skill_upgrade with id 7 completes
    // a step that names only skill_upgrade.
    if (target.requestId === undefined || target.requestId === targetId) this.finish();
  }

  /** Whether a tap on the node would work now, and the whole node is in sight. */
  canTarget(node: Node): boolean {
    if (!this.views.isNodeInteractable(node, this.overlay.root)) return false;
    for (const { gates } of this.bindings.values()) {
      const closed = (gate: Gate) => !this.progression.features.isOpen(gate.row.id);
      if (gates.some((gate) => closed(gate) && gate.node.contains(node))) return false;
    }
    const box = node.worldBox;
    // Starts at the parent, so a mask on the node itself does not count, and every enabled mask
    // further up must contain the whole box. A cell that sticks out by 1 passes, by 2 it does not.
    for (let at = node.parent; at; at = at.parent) {
      if (!at.getComponent(ClipMask)?.enabled) continue;
      const frame = at.worldBox;
      const inside =
        box.x >= frame.x - TOLERANCE &&
        box.y >= frame.y - TOLERANCE &&
        box.x + box.width <= frame.x + frame.width + TOLERANCE &&
        box.y + box.height <= frame.y + frame.height + TOLERANCE;
      if (!inside) return false;
    }
    return true;
  }

  finish(): void {
    // The target is not cleared here; that happens in changeStep when the service moves on to
    // another step or to none.
    if (this.step) void this.progression.guides.finish(this.step);
  }

  private warnOnce(message: string, place: string, id?: number): void {
    // The place alone is the key, so two features that name the same missing button give one
    // warning, with the id of the first.
    if (this.warned.has(place)) return;
    this.warned.add(place);
    if (id === undefined) console.warn(message, place);
    else console.warn(message, id, place);
  }
}
