import { WebAdapter } from './browser/webAdapter';
import type { SdkServiceConfig } from './sdkConfig';
import type { SdkPlatformAdapter } from './sdkTypes';

export function createPlatformAdapter(config: SdkServiceConfig): SdkPlatformAdapter {
  return new WebAdapter(config);
}
