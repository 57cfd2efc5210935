/*
 * Turns the result of a platform login into the one set of fields that goes to the gateway, or
 * into null when something is missing. The branches are tried in a fixed order and the first that
 * fits decides alone. One that fits but finds incomplete data ends in null and does not fall
 * through to the next.
 */
import { isRecord } from '../../base/checks';
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { type GatewayLoginInfo, GatewayPlatform } from '../../net/gateway/gatewayTypes';
import type { SdkService } from '../../platform/sdkService';
import type { SdkLoginResult } from '../../platform/sdkTypes';

/** What the gateway wants to see of a platform's login. */
export interface PlatformCredentials {
  readonly platform: GatewayPlatform;
  readonly info: GatewayLoginInfo;
}

/** The platforms disagree on where they put things; the first that is there at all counts, even when empty. */
function firstPresent(...sources: readonly unknown[]): string {
  const value = sources.find((source) => source !== undefined && source !== null);
  // Sources come untyped, so a number such as 42 ends as '42'. Text of nothing but blanks ends as
  // '', which the callers take for missing.
  return value === undefined ? '' : String(value).trim();
}

/** Nothing when the login has no complete credentials. */
export function readPlatformCredentials(
  result: SdkLoginResult,
  sdk: Pick<SdkService, 'isCorvanePlatform' | 'isTapTapPlatform'> | null,
): PlatformCredentials | null {
  // An empty object in place of a missing one lets the reads below give undefined instead of
  // throwing.
  const raw = isRecord(result.raw) ? result.raw : {};
  const token = isRecord(raw.accessToken) ? raw.accessToken : {};
  const withCode = (
    platform: GatewayPlatform,
    field: 'auth_code' | 'code',
    ...sources: readonly unknown[]
  ): PlatformCredentials | null => {
    const code = firstPresent(...sources);
    return code ? { platform, info: { [field]: code } } : null;
  };

  if (sdk?.isCorvanePlatform()) {
    return withCode(GatewayPlatform.TapTap, 'auth_code', result.code, raw.auth_code);
  }
  const name = firstPresent(raw.platform, result.platform).toLowerCase();
  const kid = firstPresent(result.kid, raw.kid, token.kid);
  const mac_key = firstPresent(result.mac_key, raw.mac_key, raw.macKey, token.mac_key, token.macKey);
  // Either half of the pair is enough to choose this branch, whatever the name says, but both are
  // needed to leave it with credentials: a kid without a mac_key gives null, even beside a code.
  if (sdk?.isTapTapPlatform() || name === SdkPlatform.TapTap || kid || mac_key) {
    return kid && mac_key ? { platform: GatewayPlatform.TapTap, info: { kid, mac_key } } : null;
  }
  if (name === SdkPlatform.WeChat) {
    return withCode(GatewayPlatform.WeChatMiniGame, 'code', result.code, raw.code);
  }
  // An anonymous code chooses this branch even without a name. Ordinary codes still go before it.
  if (name === SdkPlatform.DouYin || result.anonymousCode || raw.anonymousCode) {
    const codes = [result.code, raw.code, result.anonymousCode, raw.anonymousCode];
    return withCode(GatewayPlatform.DouyinMiniGame, 'code', ...codes);
  }
  return null;
}
