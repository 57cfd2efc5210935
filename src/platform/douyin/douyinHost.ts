import { getGlobalMiniGameSdk } from '../../core/config/runtimePlatform';
import type { DouyinLaunchOptions } from '../douyinTypes';
import { type HostCallbacks, type HostFunction, trimmedText } from '../hostCalls';
import type { MiniGameHost } from '../miniGame/miniGameAdapter';

export interface RecorderManager {
  start?(options: object): void;
  stop?(): void;
}

/** What the Douyin host offers to its games, as far as this one uses it. */
export interface DouyinHost extends MiniGameHost {
  canIUse?(schema: string): boolean;
  getSystemInfoSync?(): { platform?: unknown } | undefined;
  pay?: HostFunction;
  shareAppMessage?: HostFunction;
  openCustomerServiceConversation?: HostFunction;
  joinGroup?: HostFunction;
  addShortcut?: HostFunction;
  checkShortcut?: HostFunction<
    { status?: { exist?: unknown }; exist?: unknown; isExist?: unknown } | undefined
  >;
  requestSubscribeMessage?: HostFunction<{ templateSettings?: unknown } | undefined>;
  reportAnalytics?(name: string, params: object): void;
  getGameRecorderManager?(): RecorderManager | undefined;
  getLaunchOptionsSync?(): DouyinLaunchOptions | undefined;
  checkScene?(params: { scene: string } & HostCallbacks<SceneRecord | undefined>): void;
  navigateToScene?(params: { scene: string } & HostCallbacks): void;
  reportScene?: HostFunction;
  checkFeedSubscribeStatus?: HostFunction<{ status?: unknown } | undefined>;
  requestFeedSubscribe?: HostFunction<{ success?: unknown; errMsg?: string } | undefined>;
  storeFeedData?: HostFunction;
  getFeedData?: HostFunction<{ status?: unknown; extra?: unknown } | undefined>;
}

interface SceneRecord {
  isExist?: unknown;
  data?: { isExist?: unknown };
}

export const getDouyin = (): DouyinHost | undefined => getGlobalMiniGameSdk<DouyinHost>('tt');

/** "android", "ios", "windows" and so on; empty when the host does not say. */
export const systemPlatform = (host: DouyinHost): string =>
  trimmedText(host.getSystemInfoSync?.()?.platform).toLowerCase();

/** A host that cannot be asked is taken at its word. */
export const canUse = (host: DouyinHost, schema: string): boolean => host.canIUse?.(schema) !== false;

/** Whether the host has a function and lets it be used here and now. */
export function offers(
  name: keyof DouyinHost,
  fits: (host: DouyinHost) => boolean = () => true,
  schema: string = name,
): boolean {
  const host = getDouyin();
  if (!host?.[name]) return false;
  try {
    return fits(host) && canUse(host, schema);
  } catch {
    return false;
  }
}
