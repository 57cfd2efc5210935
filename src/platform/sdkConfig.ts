import { isFilledText } from '../base/checks';
import { GameError } from '../base/gameError';
import type { SdkConfig, SdkSettings } from '../core/config/appConfig';
import { detectPlatform, type SdkPlatform } from '../core/config/runtimePlatform';
import { text } from '../core/text/text';
import type { SdkPlatformAdapter, SessionInvalidatedHandler } from './sdkTypes';

export interface SdkServiceConfig extends SdkSettings {
  /** In place of the one that fits the platform. */
  adapter?: SdkPlatformAdapter;
  onSessionInvalidated?: SessionInvalidatedHandler;
}

/** The common settings with what the platform has differently. Throws when the build left out what all need. */
export function createSdkConfig(
  config: Pick<SdkConfig, 'common' | 'byPlatform'> | undefined,
  platform: SdkPlatform = detectPlatform(),
): SdkServiceConfig {
  if (!config?.common) throw new GameError(text('sdk_common_config_missing'));
  const merged: SdkServiceConfig = { ...config.common, ...config.byPlatform[platform] };
  if (!isFilledText(merged.appId)) throw new GameError(text('sdk_app_id_missing', { platform }));
  if (!isFilledText(merged.shareTitle)) throw new GameError(text('sdk_share_title_missing'));
  const { douyinSubscribeTemplateIds: templates, douyinFeedContentRoutes: routes } = merged;
  if (templates) merged.douyinSubscribeTemplateIds = [...templates];
  if (routes) merged.douyinFeedContentRoutes = { ...routes };
  return merged;
}
