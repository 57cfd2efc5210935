/*
 * Runs a login for the screen and decides whether its outcome still counts. loginRequest starts an
 * attempt in LoginModel and passes it to runLogin, whose steps ask back through check after their
 * waits. An attempt that is still current at the end is either submitted, which bars further
 * requests until resetLoginState, or cancelled, which drops its ticket. An age restriction bars
 * requests for the rest of this object's life.
 */
import { escapeMarkup } from '../../base/escapeMarkup';
import { EnvironmentService } from '../../core/config/environment';
import { BindModel, ViewModelBase } from '../../core/models';
import { sentenceOf } from '../../core/sentenceOf';
import { Context } from '../../core/serviceContainer';
import { ScreensPort } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import { SdkService } from '../../platform/sdkService';
import { ViewKeys } from '../../ui/views/viewKeys';
import { GameLifecycleService } from '../session/gameLifecycle';
import { type LoginAttempt, LoginAttemptCancelled, LoginModel } from './loginModel';
import { runLogin } from './loginSteps';

const TAG = 'LoginViewModel';

/** Keeps the login screen to one login at a time. */
@BindModel(LoginModel)
export class LoginViewModel extends ViewModelBase<LoginModel> {
  private task: Promise<boolean> | null = null;
  private attempt: LoginAttempt | null = null;
  /** The attempt has left the screen: a server is being chosen or has the ticket. */
  private submitted = false;
  private ageRestriction: string | null = null;

  get channelUserId() {
    return this.model.channelUserId;
  }

  get usesPlatformLogin(): boolean {
    return Context.getService(EnvironmentService)?.usesPlatformLogin === true;
  }

  get isTapTapLogin(): boolean {
    return this.usesPlatformLogin && Context.getService(SdkService)?.isTapTapPlatform() === true;
  }

  get isCorvaneLogin(): boolean {
    return this.usesPlatformLogin && Context.getService(SdkService)?.isCorvanePlatform() === true;
  }

  get isLoginBlocked(): boolean {
    return this.ageRestriction !== null;
  }

  /** True when the login goes on elsewhere: with the choice of a server, or at the game server. */
  loginRequest(silent = false): Promise<boolean> {
    if (this.disposed || this.isLoginBlocked) return Promise.resolve(false);
    if (this.submitted) {
      this.logWarn(TAG, '登录请求已提交，忽略重复操作');
      return Promise.resolve(false);
    }
    // A second call during a run gets the same promise; its own silent value has no effect.
    if (this.task) return this.task;
    const attempt = LoginModel.beginLoginAttempt();
    this.attempt = attempt;
    const task = this.run(attempt, silent).finally(() => {
      // After resetLoginState a newer task may stand here, and an older one that finishes late
      // must not remove it.
      if (this.task === task) this.task = null;
    });
    this.task = task;
    return task;
  }

  resetLoginState(): void {
    // Must come first, since cancelAttempt needs the attempt that the next line forgets.
    this.cancelAttempt();
    this.attempt = null;
    this.task = null;
    this.submitted = false;
  }

  /** Says why a click on the login button does nothing. */
  loginUnavailable(kickNoticePending: boolean): void {
    this.showToast(
      this.ageRestriction ?? text(kickNoticePending ? 'login_notice_pending' : 'login_request_pending'),
    );
  }

  /** Nobody logs in on this screen any more; the dialog leads out of the game. */
  async showAgeRestriction(reason: string = text('native_compliance_age_limit')): Promise<void> {
    if (this.disposed || this.isLoginBlocked) return;
    // Set before the wait, so logins are barred while the dialog loads and stay barred if it fails
    // to open. The first reason is kept, as later calls return above.
    this.ageRestriction = reason;
    try {
      await Context.getService(ScreensPort)?.openUI(ViewKeys.CommonTipView, {
        tip: escapeMarkup(reason),
        sureLabel: text('login_exit_game'),
        showCancel: false,
        onResult: () => {
          if (!this.disposed) Context.getService(GameLifecycleService)?.exitGame();
        },
      });
    } catch (error) {
      if (this.disposed) return;
      this.logWarn(TAG, '年龄限制提示加载失败:', error);
      this.showToast(reason);
    }
  }

  override dispose(): void {
    super.dispose();
    // A submitted login goes on after this screen closes and still needs its ticket, so only an
    // unsubmitted one is cancelled.
    if (!this.submitted) this.cancelAttempt();
    this.attempt = null;
    this.task = null;
  }

  private async run(attempt: LoginAttempt, silent: boolean): Promise<boolean> {
    // LoginModel compares epoch and generation: an attempt taken at generation 4 is stale once
    // clearPendingLogin has raised it to 5.
    const isCurrent = () => !this.disposed && this.attempt === attempt && LoginModel.isLoginCurrent(attempt);
    let submitted = false;
    try {
      submitted = await runLogin({
        model: this.model,
        attempt,
        silent,
        check: () => {
          if (!isCurrent()) throw new LoginAttemptCancelled();
        },
        showAgeRestriction: () => void this.showAgeRestriction(),
      });
    } catch (error) {
      // An overtaken attempt ends without a message, whatever the error, so it cannot disturb its
      // successor.
      if (isCurrent() && !(error instanceof LoginAttemptCancelled)) {
        this.logWarn(TAG, '登录流程失败:', error);
        this.showToast(sentenceOf(error));
      }
    }
    // The submitted flag may by now describe a later attempt, so a stale run leaves it untouched.
    if (!isCurrent()) return submitted;
    if (submitted) this.submitted = true;
    else LoginModel.cancelLoginAttempt(attempt);
    return submitted;
  }

  private cancelAttempt(): void {
    // A stale attempt returns here, because the server window may belong to the attempt that
    // replaced it.
    if (!this.attempt || !LoginModel.isLoginCurrent(this.attempt)) return;
    LoginModel.cancelLoginAttempt(this.attempt);
    Context.getService(ScreensPort)
      ?.closeUI(ViewKeys.SeletServerView)
      .catch((error) => this.logWarn(TAG, '取消选服窗口失败:', error));
  }
}
