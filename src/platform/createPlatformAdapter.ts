/*
 * Chooses the adapter class for the current runtime and constructs it with the service config. The
 * native check comes first, then the mini game platform, and the browser adapter is left for
 * everything else.
 */
import { type MiniGamePlatform, miniGamePlatform } from '../core/config/runtimePlatform';
import { WebAdapter } from './browser/webAdapter';
import { DouyinAdapter } from './douyin/douyinAdapter';
import { NativeAdapter } from './native/nativeAdapter';
import type { SdkServiceConfig } from './sdkConfig';
import type { SdkPlatformAdapter } from './sdkTypes';
import { WeChatAdapter } from './wechat/wechatAdapter';

type Adapter = new (config: SdkServiceConfig) => SdkPlatformAdapter;

/**
 * Typed as a full Record, so a new member of MiniGamePlatform does not compile until it has an
 * adapter here.
 */
const ADAPTERS: Readonly<Record<MiniGamePlatform, Adapter>> = {
  douyin: DouyinAdapter,
  wechat: WeChatAdapter,
};

/** The browser's serves wherever no other fits. */
export function createPlatformAdapter(config: SdkServiceConfig): SdkPlatformAdapter {
  if (NativeAdapter.isAvailable()) return new NativeAdapter(config);
  const platform = miniGamePlatform();
  return new (platform ? ADAPTERS[platform] : WebAdapter)(config);
}
