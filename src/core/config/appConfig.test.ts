/*
 * Checks what a build decides for a platform, how the platform itself is recognised, whose login
 * is used and how reward ids are sorted. The configuration is built from made-up salts and the
 * detection from stubbed globals, so neither needs a device.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createAppConfig } from './appConfig';
import { getRewardKind, RewardKind } from './constants';
import { EnvironmentService, RuntimeEnvironment } from './environment';
import { detectPlatform, SdkPlatform } from './runtimePlatform';

// Without this a `nativeHost` left by one row would win over `tt` or `wx` in the next.
afterEach(() => vi.unstubAllGlobals());

const SECRETS = { developmentSalt: 'dev', productionSalt: 'prod' };

it.each([
  [SdkPlatform.Android, true, 'platform', 102, 'prod'],
  [SdkPlatform.IOS, false, 'development', 102, 'dev'],
  [SdkPlatform.Web, false, 'development', 101, 'dev'],
  [SdkPlatform.WeChat, false, 'development', 103, 'dev'],
  [SdkPlatform.DouYin, false, 'development', 101, 'dev'],
])('%s: production %s, login mode %s, channel %d', (platform, production, loginMode, channelId, salt) => {
  const config = createAppConfig(platform, SECRETS);
  // The platform's settings override the common ones; iOS has no entry of its own, so it keeps
  // channel 102.
  const sdk = { ...config.sdk.common, ...config.sdk.byPlatform[platform] };
  expect([config.production, config.loginMode, sdk.channelId, sdk.debug, config.gateway.salt]).toEqual([
    production,
    loginMode,
    channelId,
    !production,
    salt,
  ]);
  expect(Object.isFrozen(config.sdk.common)).toBe(true);
});

// Rows go in order of precedence: a native host beats `tt`, `tt` beats `wx`, and `window` counts
// last.
it.each([
  [{ nativeHost: { os: 'android' }, tt: {} }, 'android'],
  [{ nativeHost: { os: 'ios' } }, 'ios'],
  [{ tt: {}, wx: {}, window: {} }, 'douyin'],
  [{ wx: {} }, 'wechat'],
  [{ window: {} }, 'web'],
  [{}, 'unknown'],
])('recognises %o as %s', (globals, platform) => {
  for (const [name, value] of Object.entries(globals)) vi.stubGlobal(name, value);
  expect(detectPlatform()).toBe(platform);
});

it('logs in through the platform in production, whatever the login mode', () => {
  const uses = (environment: RuntimeEnvironment, loginMode: 'platform' | 'development') =>
    new EnvironmentService({ environment, loginMode }).usesPlatformLogin;
  expect(uses(RuntimeEnvironment.Production, 'development')).toBe(true);
  expect(uses(RuntimeEnvironment.Develop, 'platform')).toBe(true);
  expect(uses(RuntimeEnvironment.Develop, 'development')).toBe(false);
});

it('tells resources from items by id', () => {
  // Only a finite id above 0 and below 100000 is a resource, fraction or not.
  const kinds = [1, 101.5, 99999, 0, 100000, -1, Number.NaN].map(getRewardKind);
  const { Item, Resource } = RewardKind;
  expect(kinds).toEqual([Resource, Resource, Resource, Item, Item, Item, Item]);
});
