import { WebAdapter } from './browser/webAdapter';
import { NativeAdapter } from './native/nativeAdapter';
import type { SdkServiceConfig } from './sdkConfig';
import type { SdkPlatformAdapter } from './sdkTypes';

export function createPlatformAdapter(config: SdkServiceConfig): SdkPlatformAdapter {
  if (NativeAdapter.isAvailable()) return new NativeAdapter(config);
  return new WebAdapter(config);
}
