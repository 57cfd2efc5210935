import type { SdkResult } from './sdkTypes';

export interface DouyinGroupOptions {
  groupId?: string;
  sessionFrom?: string;
  extraInfo?: string;
}

export interface DouyinShortcutResult extends SdkResult {
  exists: boolean;
}

export interface DouyinSubscribeOptions {
  /** An empty list asks for none; without a list the configured ones are asked for. */
  templateIds?: readonly unknown[];
}

export interface DouyinSubscribeResult extends SdkResult {
  templateSettings: Record<string, unknown>;
}

export interface DouyinRecordOptions {
  /** Seconds, 3 to 300. */
  duration?: number;
  extra?: Record<string, unknown>;
}

export interface DouyinRecordResult extends SdkResult {
  videoPath?: string;
  durationMs?: number;
}

export interface DouyinVideoShareOptions {
  videoPath?: string;
  topics?: readonly string[];
  desc?: string;
  title?: string;
  templateId?: string;
  extra?: Record<string, unknown>;
}

export interface DouyinSidebarState {
  checked: boolean;
  available: boolean;
  enteredFromSidebar: boolean;
  lastShowOptions?: DouyinLaunchOptions;
  lastError?: string;
}

/** What the host says about how the game was launched or shown again. */
export interface DouyinLaunchOptions {
  scene?: unknown;
  location?: unknown;
  launch_from?: unknown;
  query?: Record<string, unknown>;
}

export type DouyinFeedStatus = 'feedEnter' | 'feedExit';

/** The launch from Douyin's recommendation feed, if there was one. */
export interface DouyinFeedState {
  detected: boolean;
  /** A first visit from the feed. */
  acquisition: boolean;
  revisit: boolean;
  launchScene: string;
  feedScene?: number;
  channel?: number;
  contentId: string;
  extra: string;
  /** The game's scene that the content leads to; empty when none is configured. */
  targetScene: string;
  status: 'unknown' | DouyinFeedStatus;
  /** The host knows that the target scene is ready. */
  readyReported: boolean;
  rawLaunchOptions?: DouyinLaunchOptions;
  lastError?: string;
}

export const noFeedLaunch = (): DouyinFeedState => ({
  detected: false,
  acquisition: false,
  revisit: false,
  launchScene: '',
  feedScene: undefined,
  channel: undefined,
  contentId: '',
  extra: '',
  targetScene: '',
  status: 'unknown',
  readyReported: false,
});

export interface DouyinFeedSubscribeRequest {
  /** Every scene, in place of the one named. */
  allScene?: boolean;
  scene?: unknown;
  contentIds?: readonly string[];
}

export interface DouyinFeedSubscribeResult extends SdkResult {
  subscribed: boolean;
}

export interface DouyinFeedDataQuery {
  scene: unknown;
  contentId: string;
}

export interface DouyinFeedDataRecord extends DouyinFeedDataQuery {
  readyAtMs: number;
  status?: number;
  extra?: string;
}

export interface DouyinFeedDataResult extends SdkResult {
  ready: boolean;
  extra?: unknown;
}

/** Requests to the Douyin host that are answered later. */
export interface DouyinRequests {
  openCustomerService(): Promise<SdkResult>;
  joinGroup(options: DouyinGroupOptions): Promise<SdkResult>;
  checkShortcut(): Promise<DouyinShortcutResult>;
  addShortcut(): Promise<SdkResult>;
  requestSubscribeMessage(options: DouyinSubscribeOptions): Promise<DouyinSubscribeResult>;
  startGameRecording(options: DouyinRecordOptions): Promise<DouyinRecordResult>;
  stopGameRecording(): Promise<DouyinRecordResult>;
  shareRecordedVideo(options: DouyinVideoShareOptions): Promise<SdkResult>;
  reportDouyinFeedSceneReady(scene: string): Promise<SdkResult>;
  checkDouyinFeedSubscribeStatus(request: DouyinFeedSubscribeRequest): Promise<DouyinFeedSubscribeResult>;
  requestDouyinFeedSubscribe(request: DouyinFeedSubscribeRequest): Promise<DouyinFeedSubscribeResult>;
  storeDouyinFeedData(record: DouyinFeedDataRecord): Promise<SdkResult>;
  getDouyinFeedData(query: DouyinFeedDataQuery): Promise<DouyinFeedDataResult>;
}

export interface DouyinOperations extends DouyinRequests {
  canOpenCustomerService(): boolean;
  canJoinGroup(): boolean;
  canAddShortcut(): boolean;
  canRequestSubscribeMessage(): boolean;
  getRecordedVideo(): DouyinRecordResult;
  getDouyinSidebarState(): DouyinSidebarState;
  /** True when the host took the request. */
  navigateToDouyinSidebar(): boolean;
  getDouyinFeedState(): DouyinFeedState;
}
