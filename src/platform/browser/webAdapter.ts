/*
 * Answers the SDK calls inside a plain web page. Login, advertisements and sharing go through
 * succeed(), which either refuses with a text or, with the config switch on, invents a success.
 * The clipboard is really read, tracking is only logged, and payment is refused in both modes.
 * Refusals come back as results with success false rather than as exceptions.
 */
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { sentenceOf } from '../../core/sentenceOf';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { debugLog, trimmedText } from '../hostCalls';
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
  SdkShareOptions,
  SdkTrackEvent,
} from '../sdkTypes';

const platform = SdkPlatform.Web;

/**
 * A plain page, which has neither accounts nor advertisements. With `douyinH5DirectSuccess` it answers as if it
 * had them, so that everything that waits for one can be played.
 */
export class WebAdapter implements SdkPlatformAdapter {
  readonly platform = platform;

  constructor(private readonly _config: SdkServiceConfig) {}

  async login(options?: SdkLoginOptions): Promise<SdkLoginResult> {
    // The open id comes from the caller; in the simulated login it serves as the user id as well.
    const openId = trimmedText(options?.extra?.openId ?? options?.extra?.open_id);
    const result = this.succeed('sdk_web_login_unsupported', { openId });
    if (!result.success) return { ...result, platform };
    return { ...result, platform, appId: this._config.appId, openId, userId: openId };
  }

  async showRewardAd({ scene }: SdkAdOptions): Promise<SdkRewardAdResult> {
    const result = this.succeed('sdk_reward_ad_unsupported', { scene });
    // The reward follows the switch: with it on, every call counts as watched to the end.
    return { ...result, rewarded: result.success };
  }

  async showInterstitialAd({ scene }: SdkAdOptions): Promise<SdkResult> {
    return this.succeed('sdk_interstitial_unsupported', { scene });
  }

  async showBannerAd(): Promise<SdkResult> {
    return this.succeed('sdk_banner_unsupported');
  }

  async share({ title }: SdkShareOptions): Promise<SdkResult> {
    return this.succeed('sdk_share_unsupported', { title });
  }

  async readClipboardText(): Promise<SdkClipboardResult> {
    const nothing = { success: false, platform, text: '' };
    // Browsers offer navigator.clipboard only in a secure context, so it can be absent; a read may
    // also be denied, which rejects and lands in the catch.
    const clipboard = globalThis.navigator?.clipboard;
    if (!clipboard?.readText) return { ...nothing, errMsg: text('sdk_clipboard_unsupported') };
    try {
      return { success: true, platform, text: await clipboard.readText() };
    } catch (error) {
      return { ...nothing, raw: error, errMsg: sentenceOf(error, 'sdk_web_clipboard_failed') };
    }
  }

  /**
   * Does not ask succeed(), so no order is reported as paid even with the switch on.
   */
  async pay({ orderId }: SdkPayOptions): Promise<SdkPayResult> {
    return { success: false, orderId, errMsg: text('sdk_pay_unsupported') };
  }

  track({ eventName, params }: SdkTrackEvent): void {
    debugLog('WebAdapter', this._config.debug, `track: ${eventName}`, params);
  }

  /**
   * Needs exactly true; a value like 1 or 'true' refuses. In raw, bypassed marks the success as an
   * invented one.
   */
  private succeed(unsupported: TextKey, details: object = {}): SdkResult {
    if (this._config.douyinH5DirectSuccess !== true) return { success: false, errMsg: text(unsupported) };
    return { success: true, raw: { bypassed: true, platform: 'douyin_h5', ...details } };
  }
}
