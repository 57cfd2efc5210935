/*
 * Builds one uniform login result from a native reply by taking, for each field, the first
 * candidate that holds a value.
 */
import { isRecord } from '../../base/checks';
import type { SdkPlatform } from '../../core/config/runtimePlatform';
import type { SdkLoginResult } from '../sdkTypes';
import type { NativeReply } from './nativeReplies';

/** The channels spell the fields of a login in their own ways, and some nest the credentials. */
export function readNativeLogin(reply: NativeReply, platform: SdkPlatform): SdkLoginResult {
  const access = isRecord(reply.accessToken) ? reply.accessToken : {};
  // Passes over undefined and null alone, so '' and 0 count as found. The cast converts nothing: a
  // numeric user id stays a number.
  const text = (...values: unknown[]) =>
    values.find((value) => value !== undefined && value !== null) as string;
  // For `mac_key` the order is `reply.mac_key`, `reply.macKey`, `access.mac_key`, `access.macKey`:
  // the top level goes before the nested record.
  const either = (name: string, other: string) =>
    text(reply[name], reply[other], access[name], access[other]);
  return {
    success: reply.success !== false && reply.isLogin !== false,
    isLogin: reply.isLogin as boolean | undefined,
    platform: text(reply.platform, platform),
    appId: text(reply.appId, reply.app_id),
    code: text(reply.auth_code, reply.code),
    token: text(reply.token),
    openId: text(reply.openId),
    userId: text(reply.userId),
    errMsg: text(reply.errMsg),
    kid: text(reply.kid, access.kid),
    mac_key: either('mac_key', 'macKey'),
    token_type: either('token_type', 'tokenType'),
    mac_algorithm: either('mac_algorithm', 'macAlgorithm'),
    raw: reply,
  };
}
