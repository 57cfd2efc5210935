/*
 * Wraps the host's calls for customer service, groups, the desktop shortcut and message templates.
 * An operation fetches the host anew, makes sure that the function exists and may be used, and
 * only then passes it to askHost. What is refused before that comes back as a failure result, so
 * callers read one shape either way. The synchronous checks go through offers, which turns a
 * throwing host into false. Apart from the config no state is kept.
 */
import { isRecord } from '../../base/checks';
import type {
  DouyinGroupOptions,
  DouyinShortcutResult,
  DouyinSubscribeOptions,
  DouyinSubscribeResult,
} from '../douyinTypes';
import { failure } from '../failure';
import { askHost, hostFailure, trimmedText } from '../hostCalls';
import { filled, firstText } from '../miniGame/filled';
import type { SdkServiceConfig } from '../sdkConfig';
import type { SdkResult } from '../sdkTypes';
import { canUse, getDouyin, offers, systemPlatform } from './douyinHost';

const MOST_TEMPLATES = 3;
/** The companion for streams from a computer, which has no groups. */
const LIVE_COMPANION = 'windows';

/**
 * An empty platform means that the host does not say, and it gets the benefit of the doubt: '' and
 * 'android' pass, 'ios' does not. Expects lower case, as systemPlatform returns it.
 */
const hasShortcuts = (platform: string) => platform === '' || platform === 'android';

/** The ways in which the host keeps a player in touch: customer service, group, desktop, messages. */
export class DouyinContacts {
  constructor(private readonly _config: SdkServiceConfig) {}

  canOpenCustomerService(): boolean {
    const name = 'openCustomerServiceConversation';
    // Asks about the one option that is used, type 2, and not just about the function. It has to
    // match the type sent by openCustomerService.
    return offers(name, undefined, `${name}.type.2`);
  }

  async openCustomerService(): Promise<SdkResult> {
    const host = getDouyin();
    if (!host?.openCustomerServiceConversation || !this.canOpenCustomerService())
      return failure('sdk_douyin_customer_service_unsupported');
    const failed = 'sdk_douyin_customer_service_failed';
    return askHost(host.openCustomerServiceConversation, host, { type: 2 }, failed);
  }

  /**
   * Looks at the configured group only. joinGroup also takes an ID in its options, so it can
   * succeed for such a caller although this returns false.
   */
  canJoinGroup(): boolean {
    const isConfigured = trimmedText(this._config.douyinGroupId) !== '';
    return isConfigured && offers('joinGroup', (host) => systemPlatform(host) !== LIVE_COMPANION);
  }

  async joinGroup(options: DouyinGroupOptions = {}): Promise<SdkResult> {
    const { douyinGroupId, douyinGroupSessionFrom, douyinGroupExtraInfo } = this._config;
    // The caller's ID wins over the configured one. A missing ID is reported before the host is
    // looked at.
    const groupid = firstText(options.groupId, douyinGroupId);
    if (!groupid) return failure('sdk_douyin_group_missing');
    const host = getDouyin();
    const unsupported = () => failure('sdk_douyin_group_unsupported');
    if (!host?.joinGroup) return unsupported();
    try {
      // The checks are spelled out here instead of using offers, because the live companion gets a
      // message of its own. It is tested before canUse, and a throw from either check counts as
      // unsupported.
      if (systemPlatform(host) === LIVE_COMPANION) return failure('sdk_douyin_live_group_unsupported');
      if (!canUse(host, 'joinGroup')) return unsupported();
    } catch {
      return unsupported();
    }
    const params = filled({
      groupid,
      sessionFrom: firstText(options.sessionFrom, douyinGroupSessionFrom),
      extraInfo: firstText(options.extraInfo, douyinGroupExtraInfo),
    });
    return askHost(host.joinGroup, host, params, 'setting_join_group_failed');
  }

  canAddShortcut(): boolean {
    return offers('addShortcut', (host) => hasShortcuts(systemPlatform(host)));
  }

  async addShortcut(): Promise<SdkResult> {
    const host = getDouyin();
    if (!host?.addShortcut || !this.canAddShortcut()) return failure('sdk_douyin_shortcut_unsupported');
    return askHost(host.addShortcut, host, {}, 'sdk_shortcut_add_failed');
  }

  /**
   * Each way out carries exists, so callers can read it without looking at success first.
   */
  async checkShortcut(): Promise<DouyinShortcutResult> {
    const host = getDouyin();
    const unsupported = () => ({ ...failure('sdk_douyin_shortcut_check_unsupported'), exists: false });
    if (!host?.checkShortcut) return unsupported();
    try {
      if (!hasShortcuts(systemPlatform(host)))
        return { ...failure('sdk_shortcut_android_only'), exists: false };
      if (!canUse(host, 'checkShortcut')) return unsupported();
    } catch (error) {
      // Unlike in joinGroup, the error thrown by the host is passed on here, with the text key as
      // the fallback.
      return { ...hostFailure(error, 'sdk_shortcut_check_failed'), exists: false };
    }
    const answer = await askHost(host.checkShortcut, host, {}, 'sdk_shortcut_check_failed');
    if (!answer.success) return { ...answer, exists: false };
    const { status, exist, isExist } = answer.raw ?? {};
    // The first of the three places that is neither null nor undefined decides. With { status: {
    // exist: false }, exist: true } the result is false, { isExist: 1 } gives true, and a missing
    // record gives false.
    return { ...answer, exists: Boolean(status?.exist ?? exist ?? isExist) };
  }

  canRequestSubscribeMessage(): boolean {
    return offers('requestSubscribeMessage');
  }

  async requestSubscribeMessage(options: DouyinSubscribeOptions = {}): Promise<DouyinSubscribeResult> {
    const host = getDouyin();
    const templateSettings = {};
    if (!host?.requestSubscribeMessage || !this.canRequestSubscribeMessage())
      return { ...failure('sdk_douyin_subscription_unsupported'), templateSettings };
    // Only a missing list falls back to the config. An empty list given by the caller stays empty
    // and ends in the failure for missing templates.
    const wanted = options.templateIds ?? this._config.douyinSubscribeTemplateIds ?? [];
    // Trimming comes before the Set, so that ' a ' and 'a' count as one: [' a ', 'a', '', 'b',
    // null] becomes ['a', 'b']. The limit below applies to what remains, and a longer list is
    // refused, not cut.
    const tmplIds = [...new Set(wanted.map(trimmedText).filter(Boolean))];
    if (tmplIds.length === 0) return { ...failure('sdk_douyin_subscription_missing'), templateSettings };
    if (tmplIds.length > MOST_TEMPLATES)
      return { ...failure('sdk_douyin_subscription_limit'), templateSettings };
    const failed = 'sdk_douyin_subscription_failed';
    const answer = await askHost(host.requestSubscribeMessage, host, { tmplIds }, failed);
    const settings = answer.success ? answer.raw?.templateSettings : undefined;
    // Anything but a record is replaced by the empty object, so templateSettings can be indexed
    // after a failure too.
    return { ...answer, templateSettings: isRecord(settings) ? settings : templateSettings };
  }
}
