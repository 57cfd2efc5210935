/*
 * Tracks whether the host offers its sidebar and whether the player last came in through it.
 * setUp() first listens for the game being shown again, then puts the launch options through the
 * same onShow() handler, and last asks the host once about the sidebar. navigate() runs setUp()
 * itself, so it also works when called first. Host failures from binding, checking and navigating
 * end in `lastError`, which the next success clears.
 */
import type { DouyinLaunchOptions, DouyinSidebarState } from '../douyinTypes';
import { stringifyPlatformError } from '../hostCalls';
import type { HostListeners } from '../miniGame/hostListeners';
import type { SdkTrackEvent } from '../sdkTypes';
import { getDouyin } from './douyinHost';

const SCENE = 'sidebar';

interface SidebarSurroundings {
  listeners: HostListeners;
  track(event: SdkTrackEvent): void;
  /**
   * listenForShow() calls it detached from its object, so an implementation must not rely on
   * `this`.
   */
  debug(label: string, detail?: unknown): void;
  /** Hears of the launch and of every time that the game is shown again. */
  onShown(options: DouyinLaunchOptions): void;
}

/** The host's sidebar, from which players come back to the game. */
export class DouyinSidebar {
  private checked = false;
  private available = false;
  private entered = false;
  private lastShowOptions?: DouyinLaunchOptions;
  private lastError = '';

  constructor(private readonly around: SidebarSurroundings) {}

  getState(): DouyinSidebarState {
    const { checked, available, entered: enteredFromSidebar, lastShowOptions, lastError } = this;
    return { checked, available, enteredFromSidebar, lastShowOptions, lastError };
  }

  setUp(): void {
    this.listenForShow();
    try {
      this.onShow(getDouyin()?.getLaunchOptionsSync?.());
    } catch (error) {
      this.around.debug('getLaunchOptionsSync.error', error);
    }
    this.checkOnce();
  }

  /** True as soon as the host has taken the request. */
  navigate(): boolean {
    const host = getDouyin();
    if (!host) return false;
    this.setUp();
    if (!host.navigateToScene) {
      this.fail('navigateToScene.unavailable', 'navigateToScene unavailable');
      return false;
    }
    try {
      host.navigateToScene({
        scene: SCENE,
        // Arrives after navigate() has returned true, so a later refusal shows only in `lastError`
        // and the debug log.
        success: () => this.succeed('navigateToScene.sidebar.success'),
        fail: (error) => this.fail('navigateToScene.sidebar.fail', error),
      });
      return true;
    } catch (error) {
      this.fail('navigateToScene.sidebar.error', error);
      return false;
    }
  }

  private listenForShow(): void {
    const { listeners, debug } = this.around;
    // setUp() may run repeatedly; this keeps the handler from being bound twice.
    if (listeners.has('Show')) return;
    try {
      if (listeners.on('Show', this.onShow)) debug('onShow.sidebar.bound');
    } catch (error) {
      this.fail('onShow.sidebar.error', error);
    }
  }

  private checkOnce(): void {
    if (this.checked) return;
    // Set before the host answers, so it means asked, not answered. A failed check is not
    // repeated, and `available` stays false.
    this.checked = true;
    const host = getDouyin();
    if (!host?.checkScene) {
      this.fail('checkScene.unavailable', 'checkScene unavailable');
      return;
    }
    try {
      host.checkScene({
        scene: SCENE,
        success: (record) => {
          // Only an explicit false counts as absent: an empty record gives true, `{ data: {
          // isExist: false } }` gives false.
          this.available = (record?.isExist ?? record?.data?.isExist) !== false;
          this.succeed('checkScene.sidebar.success');
        },
        fail: (error) => this.fail('checkScene.sidebar.fail', error),
      });
    } catch (error) {
      this.fail('checkScene.sidebar.error', error);
    }
  }

  private readonly onShow = (options?: DouyinLaunchOptions): void => {
    // Without options the previous entry state stays as it was.
    if (!options) return;
    const { scene, location, launch_from } = options;
    this.lastShowOptions = options;
    // Both must match. Being shown again from anywhere else sets this back to false.
    this.entered = location === 'sidebar_card' && launch_from === 'homepage';
    if (this.entered)
      this.around.track({ eventName: 'douyin_sidebar_return', params: { scene, location, launch_from } });
    // Called last, so a listener that reads getState() finds the new values.
    this.around.onShown(options);
  };

  private succeed(label: string): void {
    this.lastError = '';
    this.around.debug(label);
  }

  private fail(label: string, error: unknown): void {
    this.lastError = stringifyPlatformError(error);
    this.around.debug(label, error);
  }
}
