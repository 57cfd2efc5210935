/*
 * Stands between the game and the platform's adapter. Logins, compliance checks, payments,
 * reviews, shares and advertisements wait for `init`, then call the adapter, or answer a failure
 * if it lacks the operation. `login` and `verifyCompliance` also check the session after waiting,
 * so an answer for an ended session is dropped. Notifications such as `track` and `setUserId` go
 * out without waiting and stay silent when the adapter has no such method.
 */
import { isFilledText, isRecord } from '../base/checks';
import { GameError } from '../base/gameError';
import { EnvironmentService } from '../core/config/environment';
import { SdkPlatform } from '../core/config/runtimePlatform';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import { DouyinSdkService } from './douyinSdkService';
import { failure } from './failure';
import { hostFailure, trimmedText } from './hostCalls';
import type {
  SdkAdOptions,
  SdkClipboardResult,
  SdkComplianceResult,
  SdkLoginOptions,
  SdkLoginResult,
  SdkPayOptions,
  SdkPayResult,
  SdkResult,
  SdkRewardAdResult,
  SdkRoleInfo,
  SdkRoleReport,
  SdkRoleReportResult,
  SdkShareOptions,
} from './sdkTypes';

const SESSION_EXPIRED = 'SDK session expired';
const expired = () => ({ success: false, errMsg: SESSION_EXPIRED });

/**
 * The one way to whatever the game runs in: the native app, a WeChat or Douyin mini-game, a browser. What the
 * platform lacks is answered with a text for the player. A login that outlived its session answers a failure.
 */
export class SdkService extends DouyinSdkService {
  async login(options?: SdkLoginOptions): Promise<SdkLoginResult> {
    const { platform } = this;
    // A failed initialisation rejects here, so the adapter's login is not attempted.
    await this.init();
    if (!this.isLifecycleCurrent()) return { ...expired(), platform };
    if (!this._adapter.login) return { ...failure('sdk_login_unimplemented'), platform };
    const result = await this._adapter.login(options);
    // Checked a second time, because the session may have ended while the player was logging in.
    // The adapter's result, token included, is then dropped.
    if (!this.isLifecycleCurrent()) return { ...expired(), platform };
    return this.log('login', { ...result, appId: result.appId ?? this.appId });
  }

  /** The publisher's own check, once the gateway has accepted the code. */
  async completeLoginVerification(authCode: string, accessToken: string): Promise<void> {
    const complete = isFilledText(authCode) && isFilledText(accessToken);
    // Bound, because the method is taken off the adapter and called below as a plain function.
    const verify = this._adapter.completeLoginVerification?.bind(this._adapter);
    // An ended session, another provider, a blank credential and an adapter without the method all
    // give the same error. This method does not call `init` itself.
    if (!this.isLifecycleCurrent() || !this.isCorvanePlatform() || !complete || !verify)
      throw new GameError(text('login_credentials_incomplete'));
    await verify(authCode, accessToken);
    // The platform has accepted the credentials by now, but the caller must not carry on with an
    // ended session.
    if (!this.isLifecycleCurrent()) throw new Error(SESSION_EXPIRED);
  }

  /** Asks whether the account may play: its age, and the time of day. */
  async verifyCompliance(login: SdkLoginResult): Promise<SdkComplianceResult> {
    await this.init();
    if (!this.isLifecycleCurrent()) return expired();
    if (!this._adapter.verifyCompliance) return failure('sdk_compliance_unimplemented');
    const raw = isRecord(login.raw) ? login.raw : {};
    // `??` moves on for null and undefined alone. An empty union id therefore ends the search and
    // leads to the failure below, even when an open id is filled.
    const userIdentifier = trimmedText(raw.unionId ?? raw.openId ?? login.openId ?? login.userId);
    if (!userIdentifier) return failure('sdk_compliance_user_missing');
    // From here on a platform's rejection becomes a failed result, whereas a failed `init` above
    // still rejects.
    try {
      const result = await this._adapter.verifyCompliance({
        userIdentifier,
        openId: trimmedText(raw.openId ?? login.openId),
        unionId: trimmedText(raw.unionId),
      });
      return this.isLifecycleCurrent() ? this.log('verifyCompliance', result) : expired();
    } catch (error) {
      return hostFailure(error, 'sdk_compliance_failed');
    }
  }

  async showRewardAd(options: SdkAdOptions = {}): Promise<SdkRewardAdResult> {
    const { scene, adUnitId = this._config.rewardAdUnitId } = options;
    // Comes before `init`, so a mocked advertisement needs no working platform.
    if (this.shouldMockSdkInDevelop()) return { success: true, rewarded: true, raw: { mock: true, scene } };
    await this.init();
    // `adUnitId` stands after the spread, so an explicit undefined in `options` cannot wipe out
    // the configured unit. A missing method gives undefined and leads to the fallback; a rejection
    // goes on to the caller.
    const result = await this._adapter.showRewardAd?.({ ...options, adUnitId });
    return this.log('showRewardAd', result ?? { ...failure('sdk_reward_ad_unimplemented'), rewarded: false });
  }

  async showInterstitialAd(options: SdkAdOptions = {}): Promise<SdkResult> {
    const { scene, adUnitId = this._config.interstitialAdUnitId } = options;
    if (this.shouldMockSdkInDevelop()) return { success: true, raw: { mock: true, scene } };
    await this.init();
    const result = await this._adapter.showInterstitialAd?.({ ...options, adUnitId });
    return this.log('showInterstitialAd', result ?? failure('sdk_interstitial_unimplemented'));
  }

  async showBannerAd(options: SdkAdOptions = {}): Promise<SdkResult> {
    const { adUnitId = this._config.bannerAdUnitId } = options;
    if (this.shouldMockSdkInDevelop()) return { success: true, raw: { mock: true } };
    await this.init();
    const result = await this._adapter.showBannerAd?.({ ...options, adUnitId });
    return result ?? failure('sdk_banner_unimplemented');
  }

  hideBannerAd(): void {
    this._adapter.hideBannerAd?.();
  }

  async readClipboardText(): Promise<SdkClipboardResult> {
    const nothing = { platform: this.platform, text: '' };
    // Asks the adapter without waiting for `init`. `nothing` is spread last, so a refusal still
    // carries the platform and an empty text.
    if (!this._adapter.readClipboardText) return { ...failure('sdk_clipboard_unimplemented'), ...nothing };
    try {
      return this.log('readClipboardText', await this._adapter.readClipboardText());
    } catch (error) {
      return { ...hostFailure(error, 'sdk_clipboard_failed'), ...nothing };
    }
  }

  async pay(options: SdkPayOptions): Promise<SdkPayResult> {
    await this.init();
    const result = await this._adapter.pay?.(options);
    // The caller's order id goes back with the refusal, so it can be matched to its order.
    return this.log('pay', result ?? { ...failure('sdk_pay_unimplemented'), orderId: options.orderId });
  }

  async share(options: SdkShareOptions): Promise<SdkResult> {
    if (this.shouldMockSdkInDevelop()) return { success: true, raw: { mock: true, title: options.title } };
    await this.init();
    return this.log('share', (await this._adapter.share?.(options)) ?? failure('sdk_share_unimplemented'));
  }

  async review(): Promise<SdkResult> {
    await this.init();
    return this.log('review', (await this._adapter.review?.()) ?? failure('sdk_review_unimplemented'));
  }

  track(eventName: string, params?: Record<string, unknown>): void {
    // An empty record is logged in place of the event's name and parameters, which keeps both out
    // of the console.
    this.log('track', {});
    this._adapter.track?.({ eventName, params });
  }

  setUserId(id: string): void {
    this._adapter.setUserId?.(id);
  }

  setRoleInfo(role: SdkRoleInfo): void {
    this._adapter.setRoleInfo?.(role);
  }

  /** A role may still log out when its session has ended; nothing else may be said of it then. */
  async reportRole(report: SdkRoleReport): Promise<SdkRoleReportResult> {
    // After a session reset a 'LEVEL_UP' is refused while a 'ROLE_LOGOUT' still goes through; once
    // the service is disposed, both are refused.
    const allowed = report.action === 'ROLE_LOGOUT' ? !this.disposed : this.isLifecycleCurrent();
    // A report does not start `init`: it is refused until initialisation has succeeded.
    const adapter = allowed && this.inited && this.isCorvanePlatform() ? this._adapter : null;
    const refused = { success: false, submitted: false, errMsg: 'Role reporting unavailable' };
    // The fallback serves both a null adapter and one without `reportRole`. A rejection by the
    // adapter reaches the caller.
    return adapter?.reportRole?.(report) ?? refused;
  }

  reportCaughtError(tag: string, message: string, stack?: string): void {
    this._adapter.reportCaughtError?.(tag, message, stack);
  }

  /** In development, advertisements and shares can succeed without anything being shown. */
  private shouldMockSdkInDevelop(): boolean {
    // Without a registered environment service the real adapter is used.
    if (!Context.getService(EnvironmentService)?.isDevelop) return false;
    const { developSdkMode = 'auto' } = this._config;
    // Whatever is neither 'mock' nor 'real' works like 'auto': mocked on Web and Unknown, real on
    // the other platforms.
    if (developSdkMode === 'mock' || developSdkMode === 'real') return developSdkMode === 'mock';
    return this.platform === SdkPlatform.Web || this.platform === SdkPlatform.Unknown;
  }
}
