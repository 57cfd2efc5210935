/*
 * Carries out the platform calls that the mini-game hosts share and turns their answers into the
 * SDK's result records. A subclass supplies the texts, the advertisements, the pay function,
 * sharing and tracking, while this base looks up the host, checks that the wanted function exists
 * and calls it. Advertisement calls go straight on to the ads object, and role information goes
 * out as a tracking event. A missing function gives an unsuccessful result with a readable text,
 * not an exception.
 */
import {
  getGlobalMiniGameSdk,
  type MiniGameGlobal,
  type MiniGamePlatform,
} from '../../core/config/runtimePlatform';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { askHost, callAsync, debugLog, errMsgOf, type HostCallbacks, type HostFunction } from '../hostCalls';
import type { SdkServiceConfig } from '../sdkConfig';
import type {
  SdkAdOptions,
  SdkClipboardResult,
  SdkLoginOptions,
  SdkLoginResult,
  SdkPayOptions,
  SdkPayResult,
  SdkPlatformAdapter,
  SdkResult,
  SdkRewardAdResult,
  SdkRoleInfo,
  SdkShareOptions,
  SdkTrackEvent,
} from '../sdkTypes';
import { HostListeners } from './hostListeners';
import type { MiniGameAdHost, MiniGameAds } from './miniGameAds';

interface LoginRecord {
  code?: string;
  anonymousCode?: string;
  isLogin?: boolean;
}

/** What both hosts have in common. Old versions of them lack one function or another. */
export interface MiniGameHost extends MiniGameAdHost {
  login?: HostFunction<LoginRecord>;
  getClipboardData?: HostFunction<{ data?: unknown }>;
  showShareMenu?(params: HostCallbacks): void;
  reportEvent?(name: string, params: object): void;
}

/** What players read when a host lacks a function or fails. */
interface HostTexts {
  readonly loginMissing: TextKey;
  readonly clipboardUnsupported: TextKey;
  readonly clipboardFailed: TextKey;
  readonly payMissing: TextKey;
  readonly payFailed: TextKey;
}

/** The host's object is looked up at each use and never kept. */
export abstract class MiniGameAdapter<H extends MiniGameHost> implements SdkPlatformAdapter {
  abstract readonly platform: MiniGamePlatform;
  protected abstract readonly ads: MiniGameAds;
  protected abstract readonly texts: HostTexts;
  /**
   * The arrow function reads the host only when a listener is registered or removed, so a host
   * that appears after construction is still found.
   */
  protected readonly listeners = new HostListeners(() => this.host);

  constructor(
    protected readonly _config: SdkServiceConfig,
    private readonly hostName: MiniGameGlobal,
    private readonly logTag: string,
  ) {}

  abstract share(options: SdkShareOptions): Promise<SdkResult>;
  abstract track(event: SdkTrackEvent): void;

  /** Rejects with the host's own record when the host refuses. */
  async login(options: SdkLoginOptions = {}): Promise<SdkLoginResult> {
    const { platform, host } = this;
    if (!host?.login) return { success: false, platform, errMsg: text(this.texts.loginMissing) };
    // Not caught here, so a refusal reaches the caller as a rejection, unlike in pay, which turns
    // it into a result.
    const record = await callAsync(host.login, host, options.extra);
    const { code, anonymousCode, isLogin } = record;
    return { success: true, platform, code, anonymousCode, isLogin, raw: record };
  }

  async readClipboardText(): Promise<SdkClipboardResult> {
    const { platform, host } = this;
    if (!host?.getClipboardData)
      return { success: false, platform, text: '', errMsg: text(this.texts.clipboardUnsupported) };
    const answer = await askHost(host.getClipboardData, host, {}, this.texts.clipboardFailed);
    // The spread comes first so that platform and text win over fields of the same name. Missing
    // or null data gives an empty text, and a number such as 12 becomes "12".
    return { ...answer, platform, text: answer.success ? String(answer.raw?.data ?? '') : '' };
  }

  async pay({ orderId, payParams }: SdkPayOptions): Promise<SdkPayResult> {
    const { host } = this;
    const pay = host && this.payFunction(host);
    if (!pay) return { success: false, orderId, errMsg: text(this.texts.payMissing) };
    try {
      // The await must stay inside the try: without it the promise itself would become raw,
      // success would be reported at once and a refusal would miss the catch.
      return { success: true, orderId, raw: await callAsync(pay, host, payParams) };
    } catch (error) {
      // The host's own message goes first; the general text stands in when that message is empty.
      const errMsg = errMsgOf(error) || text(this.texts.payFailed);
      return { success: false, orderId, raw: error, errMsg };
    }
  }

  showRewardAd(options: SdkAdOptions): Promise<SdkRewardAdResult> {
    return this.ads.showRewardAd(options);
  }

  showInterstitialAd(options: SdkAdOptions): Promise<SdkResult> {
    return this.ads.showInterstitialAd(options);
  }

  showBannerAd(options: SdkAdOptions): Promise<SdkResult> {
    return this.ads.showBannerAd(options);
  }

  hideBannerAd(): void {
    this.ads.hideBannerAd();
  }

  setRoleInfo(role: SdkRoleInfo): void {
    // The role is copied, so the event does not share its top-level object with the caller.
    this.track({ eventName: 'role_info', params: { ...role } });
  }

  protected get host(): H | undefined {
    return getGlobalMiniGameSdk<H>(this.hostName);
  }

  /**
   * Returning undefined makes pay answer with the payMissing text.
   */
  protected abstract payFunction(host: H): HostFunction | undefined;

  /** The host's own menu, in which the player may share at any time. */
  protected offerSharing(menu: object, message: () => object): void {
    const { host } = this;
    // Only an explicit false turns the menu off; a setting left out counts as on. The listener
    // below is registered in either case.
    if (this._config.enableShareMenu !== false) {
      try {
        host?.showShareMenu?.({
          ...menu,
          success: () => this.debug('showShareMenu.success'),
          fail: (error) => this.debug('showShareMenu.fail', error),
        });
      } catch (error) {
        this.debug('showShareMenu.error', error);
      }
    }
    try {
      // A second call keeps the first message function, because HostListeners holds one handler an
      // event and reports true without replacing it.
      this.listeners.on('ShareAppMessage', message);
    } catch (error) {
      this.debug('onShareAppMessage.error', error);
    }
  }

  /**
   * An arrow function in a field keeps its this, so it can be handed on as a plain callback.
   */
  protected readonly debug = (label: string, detail?: unknown): void => {
    debugLog(this.logTag, this._config.debug, label, detail);
  };
}
