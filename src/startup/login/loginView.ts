/*
 * Drives the login screen: it picks the visible controls, greets the player once and turns clicks
 * into login requests. The first showing either tells why the last session ended or, on some
 * platforms, starts a login by itself. Requests pass through requestLogin, which marks the screen
 * busy before it waits on LoginViewModel. A submitted request keeps the screen busy until
 * GameEvent.LoginFailed arrives. The buttons show the state behind isBusy only after
 * refreshButtons, so a change of that state needs a call to it.
 */
import { escapeMarkup } from '../../base/escapeMarkup';
import { Generation } from '../../base/generation';
import { Binder } from '../../core/binder';
import { AppConfig } from '../../core/config/appConfig';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { BindViewModel } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import { isValid, type Node } from '../../engine';
import type { EditBox } from '../../engine/ui';
import { setAvailable, setText } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { EditBoxAdapter } from '../../ui/widgets/adapters';
import { LoginModel } from './loginModel';
import { LoginViewModel } from './loginViewModel';

/** Where every session begins, and where the player learns why the last one ended. */
@BindViewModel(LoginViewModel)
export class LoginView extends ViewBase<LoginViewModel> {
  account!: Node;
  nameEditBox!: EditBox;
  loginButton!: Node;
  tapTapLoginButton!: Node;
  healthNotice!: Node;

  private greeted = false;
  private requestPending = false;
  /** Tells the result of the latest request from those of earlier ones. */
  private readonly requests = new Generation();
  private kickNoticePending = false;

  protected override onCreate(): void {
    const { viewModel } = this;
    this.own(Binder.bindTwoWay(viewModel.channelUserId, new EditBoxAdapter(this.nameEditBox)));
    this.own(EventTrigger.subscribe([GameEvent.LoginFailed], (reason) => this.onLoginFailed(reason)));
    this.account.active = !viewModel.usesPlatformLogin;
    this.tapTapLoginButton.active = viewModel.isTapTapLogin;
    this.loginButton.active = !viewModel.isTapTapLogin;
    for (const button of [this.loginButton, this.tapTapLoginButton]) {
      this.own(button.on('click', () => this.onLoginClick()));
    }
    this.own(
      this.healthNotice.on('click', () => window.open(AppConfig.links.recordFilingUrl, '_blank', 'noopener')),
    );
  }

  protected override onShow(): void {
    // The notice is consumed on reading, so a second pass would find none and could start a login
    // by itself.
    if (this.greeted) return;
    this.greeted = true;
    const notice = LoginModel.consumeBlockedAutoLoginNotice();
    const { viewModel } = this;
    if (notice?.exitGame) {
      // showAgeRestriction sets the block before its first wait, so the refresh right after it
      // already finds the screen busy.
      void viewModel.showAgeRestriction(notice.reason);
      this.refreshButtons();
    } else if (notice) {
      void this.showKickNotice(notice.reason);
    } else if (viewModel.usesPlatformLogin && !viewModel.isCorvaneLogin) {
      // TapTap is asked silently: if the platform remembers no login, the request ends with false
      // and the button becomes available again.
      void this.requestLogin(viewModel.isTapTapLogin);
    }
  }

  override onDestroy(): void {
    // A result that arrives later is no longer the newest, so requestLogin leaves the destroyed
    // nodes alone.
    this.requests.next();
    super.onDestroy();
  }

  private get isBusy(): boolean {
    return this.requestPending || this.kickNoticePending || this.viewModel.isLoginBlocked;
  }

  private onLoginClick(): void {
    if (this.isBusy) {
      this.viewModel.loginUnavailable(this.kickNoticePending);
      return;
    }
    // The request reads the name from the model, so the text in the box at the click is copied
    // there first.
    if (!this.viewModel.usesPlatformLogin) this.viewModel.channelUserId.value = this.nameEditBox.text;
    void this.requestLogin(false);
  }

  private async requestLogin(silent: boolean): Promise<void> {
    if (this.isBusy) return;
    this.requestPending = true;
    const isNewest = this.requests.next();
    this.refreshButtons();
    const submitted = await this.viewModel.loginRequest(silent);
    // False from the newest request frees the buttons, except after an age restriction, which
    // keeps isBusy true.
    if (submitted || !isNewest()) return;
    this.requestPending = false;
    this.refreshButtons();
  }

  private onLoginFailed(reason: string): void {
    // Takes the failed request out of the running, so its late result cannot free the buttons
    // while a newer one is pending.
    this.requests.next();
    this.viewModel.resetLoginState();
    this.requestPending = false;
    this.refreshButtons();
    this.viewModel.showToast(reason);
  }

  private async showKickNotice(reason: string): Promise<void> {
    const release = () => {
      if (!isValid(this.node)) return;
      this.kickNoticePending = false;
      this.refreshButtons();
    };
    this.kickNoticePending = true;
    this.refreshButtons();
    try {
      const tip = { tip: escapeMarkup(reason), showCancel: false, onResult: release };
      const dialog = await Context.getService(ViewService)?.openUI(ViewKeys.CommonTipView, tip);
      // Without a dialog nobody would call onResult, and the buttons would stay unavailable.
      if (!dialog) release();
    } catch (error) {
      release();
      createApplicationLogger('LoginView').warn('下线提示弹窗加载失败', error);
      if (isValid(this.node)) this.viewModel.showToast(reason);
    }
  }

  /** An unavailable button still answers a click, with the reason. */
  private refreshButtons(): void {
    for (const button of [this.loginButton, this.tapTapLoginButton]) setAvailable(button, !this.isBusy);
    setText(this.loginButton, { key: this.requestPending ? 'login_request_pending' : 'login_enter_game' });
  }
}
