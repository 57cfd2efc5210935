/*
 * Checks that the service refuses a broken configuration as soon as it is constructed, and that a
 * share away from TapTap resolves to a failed result instead of rejecting.
 */
import { expect, it } from 'vitest';
import { createAppConfig, type TapTapShareConfig } from '../core/config/appConfig';
import { SdkPlatform } from '../core/config/runtimePlatform';
import { TapTapShareEntry, TapTapShareService } from './tapTapShare';

const secrets = { developmentSalt: 'a', productionSalt: 'b' };
const { common, entries } = createAppConfig(SdkPlatform.Android, secrets).sdk.tapTapShare;
/**
 * `battle` has no `contentKey` here while `progress` stays complete, so the error has to name the
 * entry at fault.
 */
const unnamed = { ...entries, battle: { titleKey: 'share_battle_title' } };

// Each row breaks one rule and keeps the earlier ones, so that its message can only come from that
// rule.
it.each([
  [undefined, 'TapTap 分享配置未注入'],
  [{ common: { ...common, hashtagIds: ' ' }, entries }, 'TapTap 分享公共配置不完整'],
  [
    { common: { ...common, failUrl: 'http://game.example' }, entries },
    'TapTap 分享失败跳转地址必须使用 HTTPS',
  ],
  [{ common, entries: unnamed }, 'TapTap 分享入口 battle 文案配置不完整'],
])('refuses the configuration %#', (config, message) => {
  expect(() => new TapTapShareService(config as TapTapShareConfig)).toThrow(message);
});

it('shares nothing away from TapTap', async () => {
  const service = new TapTapShareService({ common, entries });
  const result = await service.shareGameWithScreenshot({ entry: TapTapShareEntry.Progress });
  expect(result).toEqual({ success: false, errMsg: '当前平台不是 TapTap，无法分享' });
});
