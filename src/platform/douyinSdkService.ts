/*
 * Offers the Douyin features to the game on every platform, with a plain refusal where they do not
 * exist. The asynchronous methods all go through request(), which looks up the traits of the call
 * in REQUESTS, refuses or waits for init() as they say, and passes the adapter's answer on. The
 * synchronous ones ask the adapter directly and fall back to false or an empty state. Subclasses
 * and the base class supply the adapter, the configuration and the logging.
 */
import type { TextKey } from '../core/text/builtInTexts';
import {
  type DouyinFeedDataQuery,
  type DouyinFeedDataRecord,
  type DouyinFeedState,
  type DouyinFeedSubscribeRequest,
  type DouyinGroupOptions,
  type DouyinRecordOptions,
  type DouyinRecordResult,
  type DouyinRequests,
  type DouyinSidebarState,
  type DouyinSubscribeOptions,
  type DouyinVideoShareOptions,
  noFeedLaunch,
} from './douyinTypes';
import { failure } from './failure';
import { SdkServiceBase } from './sdkServiceBase';
import type { SdkPlatformAdapter } from './sdkTypes';

/**
 * How request() treats one call: the refusal it gives, whether it waits for init() and whether it
 * logs the result.
 */
interface RequestTraits {
  /** Why there is nothing to ask on other platforms. */
  unsupported: TextKey;
  /** What the refusal says besides. */
  refusal?: object;
  /** Must reach the host within the touch that asked for it, so that it cannot wait for anything. */
  atOnce?: true;
  /**
   * The adapter's result goes straight to the caller, without passing through log().
   */
  unlogged?: true;
}

/**
 * The Record type demands an entry for each member of DouyinRequests, so a new request does not
 * compile until its traits are given here.
 */
const REQUESTS: Record<keyof DouyinRequests, RequestTraits> = {
  openCustomerService: { unsupported: 'sdk_customer_service_unsupported' },
  joinGroup: { unsupported: 'sdk_group_unsupported' },
  checkShortcut: { unsupported: 'sdk_shortcut_check_unsupported', refusal: { exists: false } },
  addShortcut: { unsupported: 'sdk_shortcut_unsupported', atOnce: true },
  requestSubscribeMessage: {
    unsupported: 'sdk_subscription_unsupported',
    refusal: { templateSettings: {} },
    atOnce: true,
  },
  startGameRecording: { unsupported: 'sdk_record_unsupported' },
  stopGameRecording: { unsupported: 'sdk_record_unsupported' },
  shareRecordedVideo: { unsupported: 'sdk_record_share_unsupported' },
  reportDouyinFeedSceneReady: { unsupported: 'sdk_feed_scene_unsupported', unlogged: true },
  checkDouyinFeedSubscribeStatus: {
    unsupported: 'sdk_feed_subscription_check_unsupported',
    refusal: { subscribed: false },
    unlogged: true,
  },
  requestDouyinFeedSubscribe: {
    unsupported: 'sdk_feed_subscription_unsupported',
    refusal: { subscribed: false },
    atOnce: true,
    unlogged: true,
  },
  storeDouyinFeedData: { unsupported: 'sdk_feed_data_report_unsupported', unlogged: true },
  getDouyinFeedData: {
    unsupported: 'sdk_feed_data_query_unsupported',
    refusal: { ready: false },
    unlogged: true,
  },
};

/**
 * The promise type that the request declares, so these methods cannot drift from DouyinRequests.
 */
type Answer<K extends keyof DouyinRequests> = ReturnType<DouyinRequests[K]>;

/** What only Douyin offers. Everywhere else it answers that there is no such thing. */
export abstract class DouyinSdkService extends SdkServiceBase {
  /**
   * False covers three cases: another platform, an adapter without the method, and an adapter that
   * says no. The three checks below work alike.
   */
  canOpenCustomerService(): boolean {
    return this.onDouyin?.canOpenCustomerService?.() ?? false;
  }

  canJoinGroup(): boolean {
    return this.onDouyin?.canJoinGroup?.() ?? false;
  }

  canAddShortcut(): boolean {
    return this.onDouyin?.canAddShortcut?.() ?? false;
  }

  canRequestSubscribeMessage(): boolean {
    return this.onDouyin?.canRequestSubscribeMessage?.() ?? false;
  }

  openCustomerService(): Answer<'openCustomerService'> {
    return this.request('openCustomerService');
  }

  /**
   * The default gives the adapter an object even when the caller passes nothing, as DouyinRequests
   * requires one.
   */
  joinGroup(options: DouyinGroupOptions = {}): Answer<'joinGroup'> {
    return this.request('joinGroup', options);
  }

  checkShortcut(): Answer<'checkShortcut'> {
    return this.request('checkShortcut');
  }

  addShortcut(): Answer<'addShortcut'> {
    return this.request('addShortcut');
  }

  requestSubscribeMessage(options: DouyinSubscribeOptions = {}): Answer<'requestSubscribeMessage'> {
    return this.request('requestSubscribeMessage', options);
  }

  startGameRecording(options: DouyinRecordOptions = {}): Answer<'startGameRecording'> {
    return this.request('startGameRecording', options);
  }

  stopGameRecording(): Answer<'stopGameRecording'> {
    return this.request('stopGameRecording');
  }

  /**
   * Answers at once from what the adapter holds, without init() and without a platform check; an
   * adapter lacking the method counts as having no recording.
   */
  getRecordedVideo(): DouyinRecordResult {
    return this._adapter.getRecordedVideo?.() ?? failure('sdk_record_missing');
  }

  shareRecordedVideo(options: DouyinVideoShareOptions = {}): Answer<'shareRecordedVideo'> {
    return this.request('shareRecordedVideo', options);
  }

  getDouyinSidebarState(): DouyinSidebarState {
    const unknown = { checked: false, available: false, enteredFromSidebar: false };
    // The fallback has `checked` false, which tells a sidebar never asked about from one found
    // absent.
    return this._adapter.getDouyinSidebarState?.() ?? unknown;
  }

  isDouyinSidebarAvailable(): boolean {
    return this.getDouyinSidebarState().available;
  }

  hasEnteredFromDouyinSidebar(): boolean {
    return this.getDouyinSidebarState().enteredFromSidebar;
  }

  navigateToDouyinSidebar(): boolean {
    return this._adapter.navigateToDouyinSidebar?.() ?? false;
  }

  getDouyinFeedState(): DouyinFeedState {
    // noFeedLaunch() builds a new object per call, so a caller that changes one does not affect
    // the next.
    return this._adapter.getDouyinFeedState?.() ?? noFeedLaunch();
  }

  /** A first visit from the feed, if a scene is given: to that scene. */
  hasDouyinFeedAcquisitionLaunch(scene?: string): boolean {
    return this.hasFeedLaunch('acquisition', scene);
  }

  hasDouyinFeedRevisitLaunch(scene?: string): boolean {
    return this.hasFeedLaunch('revisit', scene);
  }

  /**
   * Reads the configured routes backwards, from scene to content ids: with `{ a: 'farm', b:
   * 'shop', c: 'farm' }`, 'farm' gives `['a', 'c']`. Without routes the list is empty.
   */
  getDouyinFeedContentIds(scene: string): string[] {
    const routes = Object.entries(this._config.douyinFeedContentRoutes ?? {});
    return routes.filter(([, target]) => target === scene).map(([contentId]) => contentId);
  }

  reportDouyinFeedSceneReady(scene: string): Answer<'reportDouyinFeedSceneReady'> {
    return this.request('reportDouyinFeedSceneReady', scene);
  }

  checkDouyinFeedSubscribeStatus(
    request: DouyinFeedSubscribeRequest,
  ): Answer<'checkDouyinFeedSubscribeStatus'> {
    return this.request('checkDouyinFeedSubscribeStatus', request);
  }

  requestDouyinFeedSubscribe(request: DouyinFeedSubscribeRequest): Answer<'requestDouyinFeedSubscribe'> {
    return this.request('requestDouyinFeedSubscribe', request);
  }

  storeDouyinFeedData(record: DouyinFeedDataRecord): Answer<'storeDouyinFeedData'> {
    return this.request('storeDouyinFeedData', record);
  }

  getDouyinFeedData(query: DouyinFeedDataQuery): Answer<'getDouyinFeedData'> {
    return this.request('getDouyinFeedData', query);
  }

  /**
   * Evaluated on each use, so the platform is looked at anew for every call.
   */
  private get onDouyin(): SdkPlatformAdapter | null {
    return this.isDouyinPlatform() ? this._adapter : null;
  }

  private hasFeedLaunch(kind: 'acquisition' | 'revisit', scene?: string): boolean {
    if (!this.isDouyinPlatform()) return false;
    const state = this.getDouyinFeedState();
    // Leaving the scene out accepts any target. An empty string is a real comparison and matches
    // only a launch whose content has no configured scene.
    return state.detected && state[kind] && (scene === undefined || state.targetScene === scene);
  }

  /**
   * Being async, it turns whatever init() or the adapter throws into a rejection; nothing is
   * caught here, so callers must expect one.
   */
  private async request<K extends keyof DouyinRequests>(
    name: K,
    ...args: Parameters<DouyinRequests[K]>
  ): Promise<Awaited<Answer<K>>> {
    const { unsupported, refusal, atOnce, unlogged } = REQUESTS[name];
    // The cast lets the generic name index the adapter and keeps each method optional, hence the
    // check that follows.
    const adapter = this.onDouyin as Partial<Record<K, (...args: unknown[]) => Answer<K>>> | null;
    // The failure is spread last, so a refusal cannot overwrite its fields. checkShortcut
    // elsewhere gives `exists: false` together with `success: false` and the message.
    if (!adapter?.[name]) return { ...refusal, ...failure(unsupported) } as Awaited<Answer<K>>;
    // Even an await on a finished init() would put off the host call, so requests marked `atOnce`
    // skip it and reach the adapter in the same run of code.
    if (!atOnce) await this.init();
    // Called as a member of the adapter, so that the method keeps its `this`.
    const result = await adapter[name](...args);
    return unlogged ? result : this.log(name, result);
  }
}
