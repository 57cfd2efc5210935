/*
 * Launch options enter through record, which recognises the feed, builds a new state and makes
 * sure that something is being listened to. Status changes, or the first touch in their place,
 * then move the status on and go out both as a game event and as a tracked event. reportSceneReady
 * checks that same state before it turns to the host. The state is replaced with each feed launch
 * and changed in place between them. The listeners belong to the shared HostListeners, which the
 * adapter disposes of.
 */
import { shared } from '../../base/shared';
import { EventTrigger, GameEvent } from '../../core/events';
import {
  type DouyinFeedState,
  type DouyinFeedStatus,
  type DouyinLaunchOptions,
  noFeedLaunch,
} from '../douyinTypes';
import { failure } from '../failure';
import { askHost, stringifyPlatformError, trimmedText } from '../hostCalls';
import type { HostListeners } from '../miniGame/hostListeners';
import type { SdkServiceConfig } from '../sdkConfig';
import type { SdkResult, SdkTrackEvent } from '../sdkTypes';
import { getDouyin } from './douyinHost';

/** The host's scenes of a launch from the feed end with one of these. */
const FEED_SCENES = /(3041|9999)$/;
/** What the host calls the moment at which the game can be played. */
const READY_SCENE_ID = 7001;

/**
 * The game can be started out of Douyin's recommendation feed and played there. This recognises such a launch,
 * follows the player in and out of it, and tells the host when the scene that was promised is ready.
 */
export class FeedLaunch {
  private state: DouyinFeedState = noFeedLaunch();
  /**
   * Limits the entry to one report per new launch, whether it comes from a status change or a
   * touch.
   */
  private enterReported = false;
  /**
   * Calls that arrive while a report is under way share its result instead of sending a second
   * one.
   */
  private readonly reportOnce = shared(() => this.sendSceneReady());

  constructor(
    private readonly _config: SdkServiceConfig,
    private readonly listeners: HostListeners,
    private readonly track: (event: SdkTrackEvent) => void,
  ) {}

  getState(): DouyinFeedState {
    // A copy, so that callers cannot change the fields of the live state. It is shallow:
    // rawLaunchOptions is still the same object.
    return { ...this.state };
  }

  record(options: DouyinLaunchOptions): void {
    const launchScene = String(options.scene ?? '');
    // A launch from elsewhere leaves the earlier state as it is. '023041' matches; a missing scene
    // becomes an empty text and does not.
    if (!FEED_SCENES.test(launchScene)) return;
    const query = options.query ?? {};
    const feedScene = toNumber(query.feed_game_scene);
    const channel = toNumber(query.feed_game_channel);
    const contentId = trimmedText(query.feed_game_content_id);
    const { state } = this;
    // Content, feed scene and channel together identify a launch. If all three are unchanged, the
    // player has merely come back to the same one.
    const isNew =
      !state.detected ||
      state.contentId !== contentId ||
      state.feedScene !== feedScene ||
      state.channel !== channel;
    const targetScene = this._config.douyinFeedContentRoutes?.[contentId] ?? '';
    // The spread at the end resets progress for a new launch only, and must come after the old
    // state to override it. Scene 0 with channel 2 is an acquisition, scenes 1 to 3 with channel 1
    // are a revisit, and an undefined number fits neither.
    this.state = {
      ...state,
      detected: true,
      acquisition: feedScene === 0 && channel === 2,
      revisit: channel === 1 && feedScene !== undefined && feedScene >= 1 && feedScene <= 3,
      launchScene,
      feedScene,
      channel,
      contentId,
      extra: String(query.feed_game_extra ?? ''),
      targetScene,
      rawLaunchOptions: options,
      ...(isNew && { status: 'unknown', readyReported: false, lastError: '' }),
    };
    // Has to follow the assignment above, as followStatus turns to touches only if a launch is
    // detected. Where one of the listeners is already there, nothing is registered again.
    if (!this.listeners.has('FeedStatusChange') && !this.listeners.has('TouchEnd')) this.followStatus();
    if (!isNew) return;
    this.enterReported = false;
    const launch = { feed_scene: feedScene, feed_channel: channel, target_scene: targetScene };
    this.report('douyin_feed_preboot', launch);
  }

  /** A host that does not tell of the status at least tells of touches: the first one means that someone plays. */
  followStatus(): void {
    try {
      // The result is false where the host does not offer the event. Without a detected launch
      // touches are left alone, and record calls this method again once there is one.
      const follows = this.listeners.on('FeedStatusChange', this.onStatus);
      if (!follows && this.state.detected) this.followTouches();
    } catch (error) {
      this.state.lastError = stringifyPlatformError(error);
      this.followTouches();
    }
  }

  /**
   * The cheap checks on the state come first, so a wrong launch, a missing route or another scene
   * is refused without a host.
   */
  async reportSceneReady(sceneName: string): Promise<SdkResult> {
    const { detected, acquisition, revisit, contentId, targetScene, readyReported } = this.state;
    if (!detected || !(acquisition || revisit)) return failure('sdk_feed_launch_invalid');
    if (!targetScene) return failure('sdk_feed_content_missing', { contentId });
    if (targetScene !== sceneName)
      return failure('sdk_feed_scene_mismatch', { expected: targetScene, actual: sceneName });
    // A repeated report succeeds without asking the host and is marked as a duplicate.
    if (readyReported) return { success: true, raw: { sceneId: READY_SCENE_ID, duplicate: true } };
    return this.reportOnce();
  }

  private async sendSceneReady(): Promise<SdkResult> {
    const host = getDouyin();
    if (!host?.reportScene) {
      this.state.lastError = 'reportScene unavailable';
      return failure('sdk_douyin_feed_scene_unsupported');
    }
    const params = { sceneId: READY_SCENE_ID };
    const answer = await askHost(host.reportScene, host, params, 'sdk_feed_scene_report_failed');
    // A success without a message clears the error of an earlier attempt. After a failure
    // readyReported stays false, so the caller may try again.
    this.state.lastError = answer.errMsg ?? '';
    if (answer.success) {
      this.state.readyReported = true;
      this.report('douyin_feed_scene_ready', { target_scene: this.state.targetScene });
    }
    return answer;
  }

  private followTouches(): void {
    try {
      this.listeners.on('TouchEnd', this.onTouch);
    } catch (error) {
      this.state.lastError = stringifyPlatformError(error);
    }
  }

  private readonly onStatus = (record?: { type?: unknown }): void => {
    const type = record?.type;
    if (type !== 'feedEnter' && type !== 'feedExit') return;
    // Stored even before a launch is known, but announced and reported only after one.
    this.state.status = type;
    if (!this.state.detected) return;
    this.announce(type);
    // Each exit is reported, but an entry only the first time: enter, enter, exit, exit gives four
    // game events and three reports.
    if (type === 'feedExit') this.report('douyin_feed_exit');
    else if (!this.enterReported) this.reportEnter();
  };

  private readonly onTouch = (): void => {
    if (!this.state.detected || this.enterReported) return;
    // Taken off at the first touch that counts, since later ones say nothing new. That touch then
    // stands in for feedEnter, and touch_fallback marks the report accordingly.
    this.listeners.off('TouchEnd', (error) => {
      this.state.lastError = stringifyPlatformError(error);
    });
    this.state.status = 'feedEnter';
    this.announce('feedEnter');
    this.reportEnter({ touch_fallback: true });
  };

  private announce(type: DouyinFeedStatus): void {
    // The callers set the status beforehand, so the copy sent along already has the new one.
    EventTrigger.dispatch(GameEvent.DouyinFeedStatusChanged, { type, state: this.getState() });
  }

  private reportEnter(params?: object): void {
    this.enterReported = true;
    this.report('douyin_feed_enter', params);
  }

  private report(eventName: string, params: object = {}): void {
    this.track({ eventName, params: { content_id: this.state.contentId, ...params } });
  }
}

/** Nothing is no number, but an empty text is 0. */
function toNumber(value: unknown): number | undefined {
  // Number(null) would be 0, which is a meaningful feed scene, so null is turned into NaN first.
  // '2' gives 2, while undefined and 'abc' give undefined.
  const number = value === null ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}
