import { Generation } from '../../base/generation';
import { type ViewModelBase, viewModelClassOf } from '../../core/models';
import { type Observable, observe } from '../../core/observable';
import { Component, isValid, type Node } from '../../engine';
import type { GuideTarget } from './guideTarget';
import { type IAnimation, ViewMotionStyle, ViewState, ViewType } from './viewTypes';

export type ViewStateListener = (view: ViewBase, state: ViewState) => void;

/**
 * The component at the root of every screen. The view service drives it with `create`, `show` and `hide`; a
 * screen fills in the hooks. Name the types of its view model and of its parameters as type arguments.
 */
export abstract class ViewBase<
  VM extends ViewModelBase = ViewModelBase,
  P extends object = object,
> extends Component {
  type: ViewType = ViewType.FULL;
  motionStyle: ViewMotionStyle = ViewMotionStyle.Auto;
  /** A tap on the dim mask under this popup or dialog may close it. */
  _isMaskClickable = false;

  /** What the caller of `openUI` handed over; set before `create` and before every `show`. */
  param: P = {} as P;
  state: ViewState = ViewState.NONE;
  EnterAnimation: IAnimation | null = null;
  ExitAnimation: IAnimation | null = null;

  /** A new one begins with each show and hide, so that the end of an overtaken animation is recognised. */
  private readonly animationGeneration = new Generation();
  private vm: VM | null = null;
  private readonly _stateListeners = new Set<ViewStateListener>();
  private readonly _guideListeners = new Set<(action: string) => void>();
  private _closer: () => Promise<boolean> = async () => false;

  // ---- what a screen fills in ----

  /** Once, with view model and parameters in place. */
  protected abstract onCreate(): void;

  /** At every show, also when a screen that is open is opened again. */
  protected onShow(): void {}

  /** When the view has left the screen, before it is dismissed. */
  protected onHide(): void {}

  protected onDismiss(): void {
    if (isValid(this.node)) this.node.destroy();
  }

  /** True when the view has dealt with the tap itself; false lets the view service close it. */
  onMaskClick(): boolean {
    return false;
  }

  /** Darkness under this view from 0 to 1; the mask's own when nothing is given. */
  get MaskOpacity(): number | undefined {
    return undefined;
  }

  resolveGuideTarget(_viewPath: string, _buttonPath: string): GuideTarget | null {
    return null;
  }

  isGuideTargetReady(_node: Node): boolean {
    return true;
  }

  /** Seconds for which the player looks at this view before the guide darkens it. */
  get guideDelay(): number {
    return 0;
  }

  // ---- for everyone ----

  get IsMaskClickable(): boolean {
    return this._isMaskClickable;
  }

  get viewModel(): VM {
    if (!this.vm) throw new Error('[ViewBase] 尚未 init()。');
    return this.vm;
  }

  onStateChange(listener: ViewStateListener): () => void {
    return listenOnce(this._stateListeners, listener);
  }

  onGuideAction(listener: (action: string) => void): () => void {
    return listenOnce(this._guideListeners, listener);
  }

  /** Announces something the player did that the guide may be waiting for. */
  guideAction(action: string): void {
    for (const listener of [...this._guideListeners]) listener(action);
  }

  /** Draws the value that holds now and every later one, as long as the view lives. */
  follow<T>(observable: Observable<T>, render: (value: T) => void): void {
    this.own(observe(observable, render));
  }

  /** Resolves true once the view is gone. */
  close(): Promise<boolean> {
    return this._closer();
  }

  // ---- for the view service ----

  /** How `close` closes a view that was opened. */
  set closer(closer: () => Promise<boolean>) {
    this._closer = closer;
  }

  create(): void {
    this.setState(ViewState.CREATE_BEGIN);
    this.vm = this.createViewModel();
    if (!this.vm) throw new Error('[ViewBase] initVM() 返回值不能为空。');
    this.onCreate();
    // Unless it closed itself in there.
    if (this.state === ViewState.CREATE_BEGIN) this.setState(ViewState.CREATE_END);
  }

  show(): void {
    if (this.state === ViewState.READY || this.state === ViewState.ENTER_ANIMATION_ING) {
      this.onShow();
      return;
    }
    const isNewest = this.animationGeneration.next();
    this.setState(ViewState.VISIBLE);
    this.onShow();
    // A view that closed itself in there is on its way out and must not come back.
    if (!isNewest()) return;
    const animation = this.EnterAnimation;
    if (!animation) {
      this.setState(ViewState.READY);
      return;
    }
    animation.onStart(() => this.setState(ViewState.ENTER_ANIMATION_ING));
    animation.onEnd(() => {
      if (isValid(this.node) && isNewest()) this.setState(ViewState.READY);
    });
    animation.play();
  }

  /** A hook that fails after the exit animation has no caller left: `failed` hears of it. */
  hide(failed?: (error: unknown) => void): void {
    if (this.state >= ViewState.EXIT_ANIMATION_ING) return;
    const isNewest = this.animationGeneration.next();
    const animation = this.ExitAnimation;
    if (!animation || !this.node.activeInHierarchy) {
      this.leave();
      return;
    }
    animation.onStart(() => this.setState(ViewState.EXIT_ANIMATION_ING));
    animation.onEnd(() => {
      if (!isValid(this.node) || !isNewest()) return;
      try {
        this.leave();
      } catch (error) {
        if (!failed) throw error;
        failed(error);
      }
    });
    animation.play();
  }

  override onDestroy(): void {
    this.animationGeneration.next();
    this.setState(ViewState.DISMISS_END);
    this._stateListeners.clear();
    this._guideListeners.clear();
    this.vm?.dispose?.();
    this.vm = null;
  }

  protected createViewModel(): VM {
    const Model = viewModelClassOf(this);
    if (!Model) {
      throw new Error(
        '[ViewBase] 未绑定 ViewModel 构造函数。请使用 @BindViewModel(YourViewModel) 为视图类绑定视图模型。',
      );
    }
    return new Model() as VM;
  }

  private leave(): void {
    this.setState(ViewState.INVISIBLE);
    this.onHide();
    this.setState(ViewState.DISMISS_BEGIN);
    this.onDismiss();
    this.setState(ViewState.DISMISS_END);
  }

  private setState(state: ViewState): void {
    if (state === this.state) return;
    this.state = state;
    for (const listener of [...this._stateListeners]) {
      try {
        listener(this as unknown as ViewBase, state);
      } catch (error) {
        console.warn('[ViewBase] state listener ignored:', error);
      }
    }
  }
}

function listenOnce<L>(listeners: Set<L>, listener: L): () => void {
  listeners.add(listener);
  let listening = true;
  return () => {
    if (listening) listeners.delete(listener);
    listening = false;
  };
}
