import { createApplicationLogger } from '../../core/logger';
import { BindModel, NoModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import type { ViewBase } from './viewBase';
import type { ViewService } from './viewService';
import type { UIKey } from './viewTypes';

/** One of the windows that a page shows beside itself. */
export interface PresentedWindow<S> {
  /** Its row in `ViewKeys`; each presenter opens a window of its own from it. */
  readonly view: UIKey;
  /**
   * What the window is about in this state, as a plain value; false, null, 0 or "" when it is not wanted. A
   * window that is open already is shown again, with new parameters, only when this value is another one.
   */
  readonly subject: (state: S) => unknown;
  readonly param: (state: S) => object;
}

/**
 * Keeps the windows of a page in step with the page's state. The presenter follows the page, the
 * windows follow `state`, and what they do goes to the page's view model, whose next state opens and closes
 * them. Windows open one after another in the order of the list, so that later ones lie above earlier ones.
 */
export class WindowPresenter<S> {
  /** Null before the first state and after the end. */
  readonly state = new Observable<S | null>(null);
  private readonly windows: readonly (PresentedWindow<S> & { readonly key: UIKey })[];
  private readonly logger;
  private readonly shown = new Map<UIKey, unknown>();
  private subjects: readonly unknown[] = [];
  private chain: Promise<unknown> = Promise.resolve();
  private disposed = false;

  constructor(
    private readonly views: Pick<ViewService, 'openUI' | 'closeUI' | 'getUI'>,
    owner: string,
    windows: readonly PresentedWindow<S>[],
    private readonly failed: () => void = () => {},
  ) {
    this.logger = createApplicationLogger(owner);
    this.windows = windows.map((window) => ({ ...window, key: window.view.twin() }));
  }

  /** Until the page is gone, and also while it is hidden: it then says that it has no windows. */
  attend(page: ViewBase, state: Observable<S>): void {
    page.own(() => this.dispose());
    page.follow(state, (value) => this.sync(value));
  }

  sync(state: S): void {
    if (this.disposed) return;
    this.state.value = state;
    this.follow();
  }

  /** These operations of the page's view model, for the windows: after the end they do nothing. */
  actions<O extends { [K in N]: (...values: never[]) => unknown }, N extends keyof O>(
    owner: O,
    ...names: N[]
  ): Pick<O, N> {
    const guarded = names.map((name) => [
      name,
      (...values: never[]) => (this.disposed ? undefined : owner[name](...values)),
    ]);
    return Object.fromEntries(guarded);
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.state.value = null;
    this.follow();
  }

  private follow(): void {
    const subjects = this.windows.map((window) => this.subjectOf(window));
    if (subjects.every((subject, at) => subject === this.subjects[at])) return;
    this.subjects = subjects;
    // At once, so that a window which is still being loaded does not even appear.
    for (const window of this.windows) {
      if (this.subjectOf(window)) continue;
      this.views.closeUI(window.key).catch((error) => this.logger.warn('close', error));
    }
    this.chain = this.chain
      .then(() => this.reconcile())
      .catch((error) => {
        // The next state tries again.
        this.subjects = [];
        this.logger.error('window failed', error);
        if (!this.disposed) this.failed();
      });
  }

  /** What changes while it waits brings the next one of its kind, which sets right what this one left. */
  private async reconcile(): Promise<void> {
    for (const window of [...this.windows].reverse()) {
      if (!this.subjectOf(window)) await this.views.closeUI(window.key);
    }
    let raised = false;
    for (const window of this.windows) {
      const state = this.state.value;
      const subject = this.subjectOf(window);
      if (state === null || !subject) continue;
      const standing = this.views.getUI(window.key) && this.shown.get(window.key) === subject;
      if (standing && !raised) continue;
      this.shown.set(window.key, subject);
      // The windows above one that comes to the front have to follow it there.
      raised = true;
      await this.views.openUI(window.key, window.param(state));
      if (!this.subjectOf(window)) await this.views.closeUI(window.key);
    }
  }

  private subjectOf(window: PresentedWindow<S>): unknown {
    const state = this.state.value;
    return state === null ? null : window.subject(state) || null;
  }
}

/** For windows to which all that they show and do comes with their parameters. */
@BindModel(NoModel)
export class PresentedViewModel extends ViewModelBase<NoModel> {}
