/*
 * Turns the game's platform-neutral SDK calls into named actions on one `NativeBridge` and shapes
 * the replies into typed results. `init` has to come first: it stores the bridge version and the
 * capability flags that `login`, `showRewardAd` and `reportRole` consult later. Calls that need an
 * answer go through `bridge.call`, which rejects when the native side reports a failure, so the
 * results built here describe replies the bridge has already accepted. Notifications go through
 * `bridge.tell` and return nothing.
 */
import { isRecord } from '../../base/checks';
import { GameError } from '../../base/gameError';
import { getNativeHost, SdkPlatform } from '../../core/config/runtimePlatform';
import { text } from '../../core/text/text';
import type { SdkServiceConfig } from '../sdkConfig';
import type {
  SdkAdOptions,
  SdkClipboardResult,
  SdkComplianceRequest,
  SdkComplianceResult,
  SdkLoginOptions,
  SdkLoginResult,
  SdkPayOptions,
  SdkPayResult,
  SdkPlatformAdapter,
  SdkResult,
  SdkRewardAdResult,
  SdkRoleInfo,
  SdkRoleReport,
  SdkRoleReportResult,
  SdkShareOptions,
  SdkTrackEvent,
} from '../sdkTypes';
import { NativeBridge } from './nativeBridge';
import { readNativeLogin } from './nativeLogin';
import type { NativeReply } from './nativeReplies';

const LEAST_ANDROID_VERSION = 2;

/**
 * The native app on Android and iOS. Its bridge class does the work and rejects with its own reply whenever
 * something failed there.
 */
export class NativeAdapter implements SdkPlatformAdapter {
  /**
   * Looks for the static-call entry point, because `NativeBridge` sends everything through it.
   */
  static isAvailable(): boolean {
    return !!getNativeHost()?.callStaticMethod;
  }

  /**
   * Decided once, at construction. A host whose `os` is not 'ios', or no host at all, counts as
   * Android.
   */
  readonly platform = getNativeHost()?.os === 'ios' ? SdkPlatform.IOS : SdkPlatform.Android;
  private readonly bridge: NativeBridge;
  /**
   * The flags stay false until `init` has read its reply, so a silent login or a role report asked
   * for earlier is refused without reaching the native side.
   */
  private _supportsCachedLogin = false;
  private _supportsRewardAdLifecycle = false;
  private _supportsRoleReporting = false;

  constructor(private readonly _config: SdkServiceConfig) {
    const { androidBridgeClass = 'com/TapTap/SdkBridge', iosBridgeClass = 'SdkBridge' } = _config;
    const bridgeClass = this.onAndroid ? androidBridgeClass : iosBridgeClass;
    // Runs when a compliance event names this bridge's runtime. A missing or non-numeric code
    // becomes 0, so the handler receives a number.
    this.bridge = new NativeBridge(bridgeClass, this.onAndroid, ({ errMsg, code }) => {
      const reason = errMsg ? String(errMsg) : text('native_compliance_incomplete');
      _config.onSessionInvalidated?.(reason, Number(code) || 0);
    });
  }

  async init(): Promise<void> {
    const reply = await this.bridge.call('init');
    this.bridge.version = Number(reply.bridgeVersion) || 0;
    this._supportsCachedLogin = reply.supportsCachedLogin === true;
    // iOS stops here with the other two flags still false: its reward advertisements keep the
    // reply timeout and its role reports are refused.
    if (!this.onAndroid) return;
    this._supportsRewardAdLifecycle = reply.supportsRewardAdLifecycle === true;
    this._supportsRoleReporting = reply.supportsRoleReporting === true;
    const { loginProvider } = this._config;
    // Without a configured provider only the version counts. A missing version was stored as 0 and
    // so fails the check below, as version 1 does.
    const otherProvider = !!loginProvider && reply.loginProvider !== loginProvider;
    if (this.bridge.version < LEAST_ANDROID_VERSION || otherProvider)
      throw new GameError(text('native_package_outdated'));
  }

  dispose(): void {
    this.bridge.dispose();
  }

  async login(options: SdkLoginOptions = {}): Promise<SdkLoginResult> {
    const { platform } = this;
    // A silent login needs a cached one. Where the app did not announce support for that, the
    // answer is "not logged in" and no native call is made.
    if (options.silent && !this._supportsCachedLogin) return { success: false, isLogin: false, platform };
    return readNativeLogin(await this.bridge.call('login', options), platform);
  }

  async completeLoginVerification(authCode: string, accessToken: string): Promise<void> {
    await this.bridge.call('completeLoginVerification', { auth_code: authCode, access_token: accessToken });
  }

  async verifyCompliance(request: SdkComplianceRequest): Promise<SdkComplianceResult> {
    const reply = await this.bridge.call('verifyCompliance', request);
    // Fields inside `data` win over those at the top level, and a `data` that is no record counts
    // as empty. For `{ code: 1, data: { code: 9 } }` the code is 9.
    const data = isRecord(reply.data) ? reply.data : {};
    // Stricter than the bridge on iOS: a reply without `success` is accepted there but counts as a
    // failed check here.
    return {
      success: reply.success === true,
      code: (data.code ?? reply.code) as number | undefined,
      message: (data.message ?? reply.message) as string | undefined,
      ageRange: data.ageRange ?? reply.ageRange,
      userIdentifier: (data.userIdentifier ?? reply.userIdentifier) as string | undefined,
      errMsg: errMsgIn(reply),
      raw: reply,
    };
  }

  async showRewardAd(options: SdkAdOptions): Promise<SdkRewardAdResult> {
    // With lifecycle support the call waits without a limit, as an advertisement and its closing
    // may outlast the bridge's timeout.
    const reply = await this.bridge.call('showRewardAd', options, this._supportsRewardAdLifecycle);
    // Either field can say that the reward was earned. `{ success: true }` alone therefore gives
    // `success: false`, since a show without a reward is no success.
    const rewarded = reply.rewarded === true || reply.isEnded === true;
    return { success: reply.success !== false && rewarded, rewarded, errMsg: errMsgIn(reply), raw: reply };
  }

  showInterstitialAd(options: SdkAdOptions): Promise<SdkResult> {
    return this.ask('showInterstitialAd', options);
  }

  showBannerAd(options: SdkAdOptions): Promise<SdkResult> {
    return this.ask('showBannerAd', options);
  }

  hideBannerAd(): void {
    this.bridge.tell('hideBannerAd');
  }

  share(options: SdkShareOptions): Promise<SdkResult> {
    return this.ask('share', options);
  }

  review(): Promise<SdkResult> {
    return this.ask('review');
  }

  async readClipboardText(): Promise<SdkClipboardResult> {
    const reply = await this.bridge.call('readClipboardText');
    // The text may come as `text`, `data` or `value`. An empty `text` counts as given, so the
    // other two are then not looked at.
    return {
      ...resultIn(reply),
      platform: String(reply.platform ?? this.platform),
      text: String(reply.text ?? reply.data ?? reply.value ?? ''),
    };
  }

  async pay(options: SdkPayOptions): Promise<SdkPayResult> {
    // The order id is the caller's own and is not read from the reply. A payment that the native
    // side refuses rejects instead of returning this shape.
    return { ...(await this.ask('pay', options)), orderId: options.orderId };
  }

  async reportRole(report: SdkRoleReport): Promise<SdkRoleReportResult> {
    // The refusal is a result, not a rejection. iOS ends here every time, because `init` sets the
    // flag on Android alone.
    if (!this._supportsRoleReporting)
      return { success: false, submitted: false, errMsg: text('native_package_outdated') };
    const reply = await this.bridge.call('reportRole', report);
    return {
      success: reply.success === true,
      submitted: reply.submitted === true,
      errMsg: errMsgIn(reply),
    };
  }

  track(event: SdkTrackEvent): void {
    this.bridge.tell('track', event);
  }

  reportCaughtError(tag: string, message: string, stack = ''): void {
    this.bridge.tell('reportCaughtError', { tag, message, stack });
  }

  setUserId(id: string): void {
    this.bridge.tell('setUserId', { userId: id });
  }

  setRoleInfo(role: SdkRoleInfo): void {
    this.bridge.tell('setRoleInfo', role);
  }

  private get onAndroid(): boolean {
    return this.platform === SdkPlatform.Android;
  }

  private async ask(action: string, options: object = {}): Promise<SdkResult> {
    return resultIn(await this.bridge.call(action, options));
  }
}

const errMsgIn = (reply: NativeReply) => reply.errMsg as string | undefined;
/**
 * Here only an explicit false is a failure, so an iOS reply that leaves out `success` is a
 * success, unlike in `verifyCompliance`.
 */
const resultIn = (reply: NativeReply): SdkResult => ({
  success: reply.success !== false,
  errMsg: errMsgIn(reply),
  raw: reply,
});
