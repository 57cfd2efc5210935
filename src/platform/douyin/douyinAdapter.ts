/*
 * Binds the shared mini game adapter to the Douyin host and delegates most operations to helpers
 * for contacts, recording, the feed and the sidebar. The constructor wires them up: sidebar and
 * feed share the base's listeners and report through this adapter's track, and launch options that
 * reach the sidebar are passed on to the feed. init then registers the listeners and the share
 * menu, and dispose releases listeners, ads and the recorder. Sharing and tracking talk to the
 * host directly.
 */
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { text } from '../../core/text/text';
import type { DouyinOperations } from '../douyinTypes';
import { failure } from '../failure';
import { askHost, errMsgOf, type HostFunction } from '../hostCalls';
import { filled, firstText } from '../miniGame/filled';
import { MiniGameAdapter } from '../miniGame/miniGameAdapter';
import { AD_TRAITS, EmptyAdError, MiniGameAds } from '../miniGame/miniGameAds';
import type { SdkServiceConfig } from '../sdkConfig';
import type { SdkResult, SdkShareOptions, SdkTrackEvent } from '../sdkTypes';
import { DouyinContacts } from './contacts';
import type { DouyinHost } from './douyinHost';
import { checkFeedSubscription, getFeedData, requestFeedSubscription, storeFeedData } from './feedData';
import { FeedLaunch } from './feedLaunch';
import { GameRecorder } from './gameRecorder';
import { DouyinSidebar } from './sidebar';

/**
 * Gives the arrow fields below their parameter types from the interface, so that these are written
 * down once.
 */
type Operation<K extends keyof DouyinOperations> = DouyinOperations[K];

export class DouyinAdapter extends MiniGameAdapter<DouyinHost> implements DouyinOperations {
  readonly platform = SdkPlatform.DouYin;
  protected readonly texts = {
    loginMissing: 'sdk_douyin_login_missing',
    clipboardUnsupported: 'sdk_douyin_clipboard_unsupported',
    clipboardFailed: 'sdk_douyin_clipboard_failed',
    payMissing: 'sdk_douyin_pay_missing',
    payFailed: 'sdk_douyin_pay_failed',
  } as const;
  /**
   * Field initialisers run after super(), so what the base provides can be read here. The host is
   * passed as a function and is looked up when it is needed.
   */
  protected readonly ads = new MiniGameAds({
    host: () => this.host,
    debug: this.debug,
    // The host's own words come first; the fallback key is translated only if there are none.
    errorText: (error, fallback) => errMsgOf(error) || text(fallback),
    // An EmptyAdError becomes an ordinary failure with the text for that kind of ad. Other errors
    // are thrown again for the caller to deal with.
    creationFailed: (kind, error) => {
      if (error instanceof EmptyAdError) return failure(AD_TRAITS[kind].failed);
      throw error;
    },
  });
  private readonly contacts: DouyinContacts;
  private readonly recorder: GameRecorder;
  private readonly feed: FeedLaunch;
  private readonly sidebar: DouyinSidebar;

  constructor(config: SdkServiceConfig) {
    super(config, 'tt', 'DouyinAdapter');
    const { listeners, debug } = this;
    // An arrow function, so that the helpers can call it without knowing the adapter.
    const track = (event: SdkTrackEvent) => this.track(event);
    this.contacts = new DouyinContacts(config);
    this.recorder = new GameRecorder(config, debug);
    this.feed = new FeedLaunch(config, listeners, track);
    this.sidebar = new DouyinSidebar({
      listeners,
      track,
      debug,
      // The sidebar receives the launch options, and this is the way by which the feed learns of a
      // launch.
      onShown: (options) => this.feed.record(options),
    });
  }

  init(): void {
    if (!this.host) return;
    // Comes before followStatus, since a launch recorded during the set-up decides whether that
    // may fall back to touches.
    this.sidebar.setUp();
    this.feed.followStatus();
    const { shareTitle, shareImageUrl, shareTemplateId, appId } = this._config;
    const message = { title: shareTitle, imageUrl: shareImageUrl, templateId: shareTemplateId };
    this.offerSharing({}, () => filled(message));
    // Without an appId the start is not tracked.
    if (appId) this.track({ eventName: 'sdk_init', params: { platform: this.platform, appId } });
  }

  dispose(): void {
    this.listeners.dispose((error) => this.debug('dispose.runtimeCallbacks.error', error));
    this.ads.dispose();
    this.recorder.dispose();
  }

  async share(options: SdkShareOptions): Promise<SdkResult> {
    const { host } = this;
    if (!host?.shareAppMessage) return failure('sdk_douyin_share_unsupported');
    const { shareTitle, shareImageUrl, shareTemplateId } = this._config;
    // The order of the spreads decides. extra comes first, so its unknown keys survive while the
    // named options override it: title 'mine' beats extra.title 'other'. The channel is the
    // exception, as it is taken from extra and is 'invite' only if that has none.
    const params = {
      ...options.extra,
      channel: options.extra?.channel ?? 'invite',
      ...filled({
        title: firstText(options.title, shareTitle),
        desc: options.content,
        imageUrl: firstText(options.imagePath, shareImageUrl),
        templateId: firstText(options.templateId, shareTemplateId),
      }),
    };
    return askHost(host.shareAppMessage, host, params, 'share_incomplete');
  }

  /**
   * Sends the event through whichever of the two reporting functions the host has, or through
   * both. An exception goes to the debug log, so that a failed report does not interrupt what is
   * being tracked.
   */
  track({ eventName, params = {} }: SdkTrackEvent): void {
    try {
      this.host?.reportAnalytics?.(eventName, params);
      this.host?.reportEvent?.(eventName, params);
    } catch (error) {
      this.debug('track.failed', error);
    }
  }

  /**
   * The delegates are arrow fields and keep their this when passed around detached. They read the
   * helper at the time of the call, which is why they may be defined before the constructor body
   * has created it.
   */
  canOpenCustomerService = () => this.contacts.canOpenCustomerService();
  openCustomerService = () => this.contacts.openCustomerService();
  canJoinGroup = () => this.contacts.canJoinGroup();
  joinGroup: Operation<'joinGroup'> = (options) => this.contacts.joinGroup(options);
  canAddShortcut = () => this.contacts.canAddShortcut();
  addShortcut = () => this.contacts.addShortcut();
  checkShortcut = () => this.contacts.checkShortcut();
  canRequestSubscribeMessage = () => this.contacts.canRequestSubscribeMessage();
  requestSubscribeMessage: Operation<'requestSubscribeMessage'> = (options) =>
    this.contacts.requestSubscribeMessage(options);

  startGameRecording: Operation<'startGameRecording'> = (options) => this.recorder.start(options);
  stopGameRecording = () => this.recorder.stop();
  getRecordedVideo = () => this.recorder.getLast();
  shareRecordedVideo: Operation<'shareRecordedVideo'> = (options) => this.recorder.share(options);

  getDouyinSidebarState = () => this.sidebar.getState();
  navigateToDouyinSidebar = () => this.sidebar.navigate();

  getDouyinFeedState = () => this.feed.getState();
  reportDouyinFeedSceneReady: Operation<'reportDouyinFeedSceneReady'> = (scene) =>
    this.feed.reportSceneReady(scene);
  /**
   * These need neither config nor adapter state, so the module's functions are used as they are.
   */
  checkDouyinFeedSubscribeStatus = checkFeedSubscription;
  requestDouyinFeedSubscribe = requestFeedSubscription;
  storeDouyinFeedData = storeFeedData;
  getDouyinFeedData = getFeedData;

  /**
   * Hands the function over without calling it; undefined where the host has no pay.
   */
  protected payFunction(host: DouyinHost): HostFunction | undefined {
    return host.pay;
  }
}
