import { detectPlatform, SdkPlatform } from '../core/config/runtimePlatform';
import { WebAdapter } from './browser/webAdapter';
import { DouyinAdapter } from './douyin/douyinAdapter';
import { NativeAdapter } from './native/nativeAdapter';
import type { SdkServiceConfig } from './sdkConfig';
import type { SdkPlatformAdapter } from './sdkTypes';
import { WeChatAdapter } from './wechat/wechatAdapter';

/** The browser's serves wherever no other fits. */
export function createPlatformAdapter(config: SdkServiceConfig): SdkPlatformAdapter {
  if (NativeAdapter.isAvailable()) return new NativeAdapter(config);
  const platform = detectPlatform();
  if (platform === SdkPlatform.WeChat) return new WeChatAdapter(config);
  if (platform === SdkPlatform.DouYin) return new DouyinAdapter(config);
  return new WebAdapter(config);
}
