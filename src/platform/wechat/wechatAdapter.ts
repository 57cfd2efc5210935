/*
 * Supplies the WeChat side of a mini-game adapter whose common flow comes from MiniGameAdapter:
 * text keys, the payment function, advertisement errors, share content and event reporting. Set-up
 * in init offers sharing first, then binds the active share to the lifecycle, and prepares the
 * rewarded advertisement last; dispose lets go of all three. Sharing from the menu and sharing on
 * request both take their parameters from buildShareParams.
 */
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { text } from '../../core/text/text';
import type { HostFunction } from '../hostCalls';
import { filled, firstText } from '../miniGame/filled';
import { MiniGameAdapter, type MiniGameHost } from '../miniGame/miniGameAdapter';
import { AD_TRAITS, MiniGameAds } from '../miniGame/miniGameAds';
import type { SdkServiceConfig } from '../sdkConfig';
import type { SdkResult, SdkShareOptions, SdkTrackEvent } from '../sdkTypes';
import { ActiveShare } from './activeShare';
import { adErrorText, formatAdError, getAdErrorCode, NO_FILL } from './adErrors';

interface WeChatHost extends MiniGameHost {
  requestPayment?: HostFunction;
  shareAppMessage?(params: object): void;
}

export class WeChatAdapter extends MiniGameAdapter<WeChatHost> {
  readonly platform = SdkPlatform.WeChat;
  protected readonly texts = {
    loginMissing: 'sdk_wechat_login_missing',
    clipboardUnsupported: 'sdk_wechat_clipboard_unsupported',
    clipboardFailed: 'sdk_wechat_clipboard_failed',
    payMissing: 'sdk_wechat_pay_missing',
    payFailed: 'sdk_wechat_pay_failed',
  } as const;
  /**
   * Field initialisers run once super(...) has returned, so the base constructor must have set
   * listeners and debug by then, and must not itself read activeShare, ads or texts.
   */
  private readonly activeShare = new ActiveShare(this.listeners, this.debug);
  protected readonly ads = new MiniGameAds({
    // A function, so that the host is read at the time of use and not fixed while the adapter is
    // being built.
    host: () => this.host,
    debug: this.debug,
    errorText: adErrorText,
    creationFailed: (kind, error) => ({
      success: false,
      raw: error,
      errMsg: adErrorText(error, AD_TRAITS[kind].createFailed),
    }),
    watch: (listeners, type, adUnitId) => {
      listeners.on('Error', (error: unknown) => {
        const errCode = getAdErrorCode(error);
        const errMsg = formatAdError(error, text('sdk_ad_fetch_failed', { type }));
        const label = errCode === NO_FILL ? 'noFill' : 'error';
        this.debug(`${type}.${label}`, { adUnitId, errCode, errMsg, raw: error });
      });
      listeners.on('Load', () => this.debug(`${type}.load`, { adUnitId }));
    },
  });

  constructor(config: SdkServiceConfig) {
    super(config, 'wx', 'WeChatAdapter');
  }

  init(): void {
    if (!this.host) return;
    const menu = { withShareTicket: true, menus: ['shareAppMessage'] };
    this.offerSharing(menu, () => this.buildShareParams());
    this.activeShare.bindLifecycle();
    const adUnitId = firstText(this._config.rewardAdUnitId);
    // Comes after sharing is set up, so that a game without a rewarded advertisement can still
    // share.
    if (!adUnitId) return;
    // A throw while preparing is logged and stops here, so that init still returns normally.
    try {
      this.ads.prepareRewardAd(adUnitId);
    } catch (error) {
      this.debug('rewarded.create.error', { adUnitId, error });
    }
  }

  dispose(): void {
    this.listeners.off('ShareAppMessage', (error) => this.debug('offShareAppMessage.error', error));
    this.activeShare.dispose();
    this.ads.dispose();
  }

  share(options: SdkShareOptions): Promise<SdkResult> {
    return this.activeShare.share(this.host, this.buildShareParams(options));
  }

  track({ eventName, params = {} }: SdkTrackEvent): void {
    this.host?.reportEvent?.(eventName, params);
  }

  protected payFunction(host: WeChatHost): HostFunction | undefined {
    return host.requestPayment;
  }

  /**
   * Called without options for the menu, which leaves only the configured title and image. With
   * options, the caller's values stand before the configured ones, and imagePath before
   * imagePaths.
   */
  private buildShareParams({ title, imagePath, imagePaths = [], extra }: SdkShareOptions = {}): object {
    return filled({
      title: firstText(title, this._config.shareTitle),
      imageUrl: firstText(imagePath, ...imagePaths, this._config.shareImageUrl),
      query: extra?.query,
    });
  }
}
