/*
 * Runs the start in order: startup data, hot update, the resources of the model, then the change
 * to the login screen. Hot update events feed the same model that the view follows, so progress
 * reaches the screen without passing through the returned promises. Errors thrown on the way end
 * in startLoading, which offers a retry. The view model can be disposed during any wait, so the
 * steps check for that before they touch the model or show a message.
 */
import { GameError } from '../../base/gameError';
import { wallTimers } from '../../base/wallTimers';
import { AudioService } from '../../core/audioService';
import { type EventHandler, EventTrigger, GameEvent } from '../../core/events';
import { BindModel, ViewModelBase } from '../../core/models';
import { sentenceOf } from '../../core/sentenceOf';
import { Context } from '../../core/serviceContainer';
import { ScreensPort } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import { assets } from '../../engine/assets';
import { ViewKeys } from '../../ui/views/viewKeys';
import { HotUpdateBundleMismatchError } from '../hotupdate/bundleReferences';
import { HotUpdateService } from '../hotupdate/hotUpdateService';
import { StartupService } from '../startupService';
import { LoadingModel } from './loadingModel';
import { loginScreen } from './startupResources';

const TAG = 'LoadingViewModel';
/** Long enough to read that the update is complete. */
const RESTART_DELAY_MS = 500;
/** Opened soon after the login. */
const BACKGROUND_VIEWS = [ViewKeys.MainUI, ViewKeys.SkillUI, ViewKeys.SettingView, ViewKeys.MailListView];

/** The start of the game: notice, hot update, resources, and then the login screen. */
@BindModel(LoadingModel)
export class LoadingViewModel extends ViewModelBase<LoadingModel> {
  /**
   * Stays set after a run has ended, well or badly. Only retry() clears it.
   */
  private started = false;
  /**
   * Set between the find of a new version and the next check. It keeps a check that found nothing
   * from filling the bar.
   */
  private updateFound = false;

  constructor() {
    super();
    // Subscribed before a run can begin, so that the first events of the update are heard.
    this.followHotUpdate();
    this.model.addResource(loginScreen());
    this.model.onCompleted(() => void this.openLogin());
    this.model.onFailed((message) => {
      if (this.disposed) return;
      this.logError(TAG, '加载失败:', message);
      this.showToast(message);
    });
  }

  get progress() {
    return this.model.progress;
  }

  get progressText() {
    return this.model.progressText;
  }

  /** What is going on, or that the start was not completed. */
  get tipText() {
    return this.model.tipText;
  }

  get retryVisible() {
    return this.model.retryVisible;
  }

  /**
   * A second call does nothing while started is set. This promise does not reject for a failed
   * run: the error becomes a retry button and a toast.
   */
  async startLoading(): Promise<void> {
    if (this.started) return;
    this.started = true;
    try {
      await this.run();
    } catch (error) {
      if (this.disposed) return;
      this.logError(TAG, '启动加载流程异常:', error);
      this.model.showRetry();
      this.showToast(sentenceOf(error));
    }
  }

  /**
   * The flag must be cleared first, or startLoading would return at once. The whole run is
   * repeated, including the check for updates.
   */
  retry(): void {
    this.started = false;
    this.model.reset();
    void this.startLoading();
  }

  private followHotUpdate(): void {
    const { model } = this;
    // Ties the payload type of the handler to its event and hands the subscription to own in one
    // place.
    const on = <E extends GameEvent>(event: E, handler: EventHandler<E>) =>
      this.own(EventTrigger.subscribe([event], handler));
    on(GameEvent.HotUpdateCheckStart, () => {
      this.updateFound = false;
      model.retryVisible.value = false;
    });
    on(GameEvent.HotUpdateNewVersionFound, () => {
      this.updateFound = true;
      model.setUpdateProgress(0);
    });
    on(GameEvent.HotUpdateProgress, ({ overallProgress }) => model.setUpdateProgress(overallProgress));
    // After a relogin there is one already, of the files before.
    on(GameEvent.HotUpdateBundleComplete, ({ bundleName }) => assets.removeBundle(bundleName));
    // Without a new version the bar stays where it is, since the resources have yet to be loaded.
    on(GameEvent.HotUpdateAllComplete, () => {
      if (this.updateFound) model.setUpdateProgress(1);
    });
    on(GameEvent.HotUpdateFailed, () => this.showToast(text('loading_update_failed')));
    // Dispatched by update() below, just before its pause, so the player sees a full bar and no
    // retry button.
    on(GameEvent.HotUpdateNeedRestart, () => {
      model.setProgress(1);
      model.retryVisible.value = false;
    });
  }

  // ---- the way to the login ----

  private async run(): Promise<void> {
    // The tip is set before each stage, so that it fits the stage in which a failure may occur.
    this.model.tipText.value = text('loading_announcement');
    this.model.setProgress(0);
    await Context.getService(StartupService)?.preloadStartupData();
    if (this.disposed) return;
    // When the program is about to restart, loading the resources of the old state would be
    // wasted.
    const restarting = await this.update();
    if (this.disposed || restarting) return;
    this.model.retryVisible.value = false;
    await this.model.startLoading();
  }

  /** True when the program begins anew with what was updated. */
  private async update(): Promise<boolean> {
    const updates = Context.getService(HotUpdateService);
    if (!updates) return false;
    try {
      const startup = Context.getService(StartupService);
      updates.init({
        packageUrl: startup?.hotUpdatePackageUrl ?? '',
        storageDirectoryName: startup?.hotUpdateCacheDirectory,
        enableLog: true,
      });
      this.model.tipText.value = text('loading_check_update');
      this.model.setProgress(0);
      // False here also covers a view model disposed meanwhile. run() checks that again, so it
      // does not go on to the resources.
      const { needRestart } = await updates.checkAndUpdate();
      if (this.disposed || !needRestart) return false;
    } catch (error) {
      // May throw in its turn. That error passes through run() to startLoading and stops the
      // start, while a normal return lets the game go on with the files it has.
      if (!this.disposed) this.judgeLocalResources(error);
      return false;
    }
    EventTrigger.dispatch(GameEvent.HotUpdateNeedRestart);
    await new Promise<void>((resolve) => {
      this.own(wallTimers.after(RESTART_DELAY_MS, resolve));
    });
    updates.restartGame();
    return true;
  }

  /** An update that failed does no harm as long as the bundles at hand fit together. */
  private judgeLocalResources(error: unknown): void {
    // Logs the technical reason but throws a sentence for the player. It never returns, so the
    // warning at the end is reached only when the bundles fit.
    const refuse = (reason: unknown) => {
      this.logError(TAG, '资源版本不一致，等待重试:', reason);
      throw new GameError(text('loading_update_incomplete'));
    };
    // This error already proves a mismatch, so the check below is not needed.
    if (error instanceof HotUpdateBundleMismatchError) refuse(error);
    try {
      Context.getService(HotUpdateService)?.assertBundleReferences();
    } catch (mismatch) {
      refuse(mismatch);
    }
    this.logWarn(TAG, '热更新检查失败，继续进入游戏:', error);
  }

  /**
   * Called when the model reports completion. The login screen opens before the loading screen
   * closes, so there is no gap between them. If either step fails, the loading screen offers the
   * retry.
   */
  private async openLogin(): Promise<void> {
    const screens = Context.getService(ScreensPort);
    if (this.disposed || !screens) return;
    try {
      await screens.openUI(ViewKeys.LoginView);
      if (this.disposed) return;
      await screens.closeUI(ViewKeys.LoadingView);
    } catch (error) {
      this.logError(TAG, '打开登录界面失败:', error);
      if (this.disposed) return;
      this.model.showRetry();
      this.showToast(text('loading_network_retry'));
      return;
    }
    // The loading screen is gone, and this view model with it; what follows belongs to the whole game.
    screens
      .preloadUI(BACKGROUND_VIEWS, 2)
      .catch((error) => this.logWarn(TAG, '登录后界面后台预热失败:', error));
    const audio = Context.getService(AudioService);
    // Decoded after the music, the first touch would be heard late. Touches report a missing sound themselves.
    audio?.prepareOneShot('button').catch(() => {});
    audio?.playBgm('BGM').catch((error) => this.logWarn(TAG, '播放默认 BGM 失败:', error));
  }
}
