/*
 * Exercises `SdkService` through small hand-made adapters, and `WebAdapter` and `createSdkConfig`
 * directly. `start` gives the service just the operations a test names, so whatever is left out
 * shows the service's own fallback. `lines` collects what goes to `console.log` and begins empty
 * for each test; spies and replaced globals are undone afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EnvironmentService, RuntimeEnvironment } from '../core/config/environment';
import { SdkPlatform } from '../core/config/runtimePlatform';
import { beginApplicationScope, Context } from '../core/serviceContainer';
import { RuntimeSession } from '../core/sessionEpoch';
import { silenceConsole } from '../core/testing/silenceConsole';
import { WebAdapter } from './browser/webAdapter';
import { createSdkConfig, type SdkServiceConfig } from './sdkConfig';
import { SdkService } from './sdkService';
import type { SdkLoginResult, SdkPlatformAdapter, SdkRoleInfo } from './sdkTypes';

/**
 * Repeats a text that `sdkService.ts` keeps to itself, so the two have to change together.
 */
const EXPIRED = 'SDK session expired';
/**
 * The two settings that `createSdkConfig` insists on.
 */
const common = { appId: 'app', shareTitle: ' 守灯骑士 ' };
const role = { roleId: '1' } as SdkRoleInfo;
let lines: unknown[][];

beforeEach(() => {
  silenceConsole();
  lines = [];
  vi.spyOn(console, 'log').mockImplementation((...line) => void lines.push(line));
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  Context.beginSceneScope();
});

/**
 * Android is just the default: a `platform` in `adapter` replaces it, as the Douyin and mock cases
 * need.
 */
function start(adapter: Partial<SdkPlatformAdapter>, config: Partial<SdkServiceConfig> = {}) {
  return new SdkService({ ...common, ...config, adapter: { platform: SdkPlatform.Android, ...adapter } });
}

it('initialises once for all who ask together, and anew after a failure', async () => {
  // Fails the first time and succeeds from then on.
  const init = vi.fn().mockRejectedValueOnce(new Error('outdated')).mockResolvedValue(undefined);
  const login = vi.fn(async (): Promise<SdkLoginResult> => ({ success: true, platform: 'android' }));
  const sdk = start({ init, login });
  // Both logins start before either has ended, so they share one running initialisation and both
  // fail with it.
  const refused = await Promise.allSettled([sdk.login(), sdk.login()]);
  expect(refused.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  // One `init` for two callers, no login attempted, and the service not marked as initialised.
  expect([init.mock.calls.length, login.mock.calls.length, sdk.inited]).toEqual([1, 0, false]);

  // The adapter's answer has no app id; the service adds the configured one.
  expect(await sdk.login({ silent: true })).toEqual({ success: true, platform: 'android', appId: 'app' });
  // Two in all: the failed attempt and the new one.
  expect([init.mock.calls.length, sdk.inited]).toEqual([2, true]);
  expect(login).toHaveBeenCalledWith({ silent: true });
});

it.each([
  ['the service was disposed', (sdk: SdkService) => sdk.dispose()],
  ['the session was reset', () => void RuntimeSession.beginReset('test')],
])('refuses what the platform answers after %s', async (_case, end) => {
  // Replaced by the promise's own resolver once the adapter is asked, so the test decides when the
  // platform answers.
  let answer = (_result: SdkLoginResult) => {};
  const sdk = start({ login: () => new Promise((resolve) => (answer = resolve)) });
  const login = sdk.login();
  // Lets initialisation finish first, so the session ends after it and not during it.
  await vi.waitFor(() => expect(sdk.inited).toBe(true));
  end(sdk);
  answer({ success: true, platform: 'android', token: 'secret' });
  // The late token is gone: nothing of the platform's answer is passed on.
  expect(await login).toEqual({ success: false, platform: 'android', errMsg: EXPIRED });
  // This adapter has no `verifyCompliance`, yet the answer is the expiry, because the session is
  // checked before the operation.
  expect(await sdk.verifyCompliance({ success: true, platform: 'android' })).toMatchObject({
    errMsg: EXPIRED,
  });
});

// Each row holds a login and the request expected for it. A union id in `raw` comes first; an open
// id in `raw` goes before the login's `userId` and is trimmed. In the last row the empty union id
// ends the search, so there is no identifier and the adapter is not asked, although `openId` is
// filled.
it.each([
  [
    { openId: 'o', raw: { unionId: 'u' } },
    { userIdentifier: 'u', openId: 'o', unionId: 'u' },
  ],
  [
    { userId: 7, raw: { openId: ' r ' } },
    { userIdentifier: 'r', openId: 'r', unionId: '' },
  ],
  [{ openId: 'o', raw: { unionId: '' } }, undefined],
])('asks whether %o may play', async (login, request) => {
  // Rejects with a plain record instead of an `Error`; its `errMsg` still has to arrive as the
  // result's text.
  const verifyCompliance = vi.fn().mockRejectedValue({ errMsg: '未成年' });
  const result = await start({ verifyCompliance }).verifyCompliance(login as never);
  if (request) expect(verifyCompliance).toHaveBeenCalledWith(request);
  else expect(verifyCompliance).not.toHaveBeenCalled();
  expect(result.errMsg).toBe(request ? '未成年' : 'TapTap 合规认证缺少用户标识');
});

it('verifies logins and reports roles for the publisher alone, and after a reset only logouts', async () => {
  const adapter = {
    completeLoginVerification: vi.fn(async () => {}),
    reportRole: vi.fn(async () => ({ success: true, submitted: true })),
  };
  // Both services share this adapter, so its mocks count the calls of both.
  const taptap = start(adapter, { loginProvider: 'taptap' });
  // The class path names the other provider, but `loginProvider` is what has to decide.
  const sdk = start(adapter, { loginProvider: 'corvane', androidBridgeClass: 'com/TapTap/SdkBridge' });
  expect([taptap.isTapTapPlatform(), sdk.isTapTapPlatform(), sdk.isCorvanePlatform()]).toEqual([
    true,
    false,
    true,
  ]);
  // Refused because of the provider, though both credentials are filled. The next line is refused
  // for a blank token.
  await expect(taptap.completeLoginVerification('code', 'token')).rejects.toThrow('平台登录凭证不完整');
  await expect(sdk.completeLoginVerification('code', ' ')).rejects.toThrow('平台登录凭证不完整');
  await sdk.completeLoginVerification('code', 'token');
  // Of the three attempts only the last reaches the adapter.
  expect(adapter.completeLoginVerification).toHaveBeenCalledTimes(1);

  const report = async (action: 'LEVEL_UP' | 'ROLE_LOGOUT') =>
    (await sdk.reportRole({ action, role })).success;
  // Verifying a login does not initialise the service, so the report is still refused here.
  expect(await report('LEVEL_UP')).toBe(false);
  await sdk.init();
  expect(await report('LEVEL_UP')).toBe(true);
  // After the reset the session is no longer current, but the service is not disposed, which is
  // all that a logout needs.
  RuntimeSession.beginReset('test');
  expect([await report('LEVEL_UP'), await report('ROLE_LOGOUT')]).toEqual([false, true]);
});

it('writes neither credentials nor clipboard texts nor orders to the console', async () => {
  // Each sensitive value is the same word, at the top level and inside `raw`, so one search finds
  // them all.
  const raw = { token: 'secret', signature: 'secret', text: 'secret' };
  const secret = {
    success: true,
    platform: 'android',
    token: 'secret',
    text: 'secret',
    orderId: 'secret',
    raw,
  };
  const answer = async () => secret;
  const sdk = start(
    { login: answer, readClipboardText: answer, pay: answer, share: answer },
    { debug: true },
  );
  await sdk.login();
  await sdk.readClipboardText();
  await sdk.pay({ orderId: 'secret' });
  await sdk.share({ title: 'secret' });
  sdk.track('secret', { token: 'secret' });
  // The names have to be there: on an empty log the search for the secret below would prove
  // nothing.
  expect(lines.map(([line]) => line)).toEqual(
    ['init', 'login', 'readClipboardText', 'pay', 'share', 'track'].map((name) => `[SdkService] ${name}`),
  );
  expect(JSON.stringify(lines)).not.toContain('secret');
});

it('answers in place of an adapter that lacks an operation', async () => {
  const sdk = start({});
  const refusals = await Promise.all([
    sdk.login(),
    sdk.showRewardAd(),
    sdk.readClipboardText(),
    sdk.pay({ orderId: '7' }),
    sdk.joinGroup(),
    sdk.getDouyinFeedData({ scene: 1, contentId: 'c' }),
  ]);
  // Each refusal keeps the shape of its operation, such as `rewarded: false`, an empty `text` or
  // the caller's order id, so callers can read those fields without checking first.
  expect(refusals).toEqual([
    { success: false, platform: 'android', errMsg: '当前平台未实现 SDK 登录' },
    { success: false, rewarded: false, errMsg: '当前平台未实现激励视频广告' },
    { success: false, platform: 'android', text: '', errMsg: '当前平台未实现剪贴板读取' },
    { success: false, orderId: '7', errMsg: '当前平台未实现支付' },
    { success: false, errMsg: '当前平台不支持抖音加群' },
    { success: false, ready: false, errMsg: '当前平台不支持推荐流直玩托管数据查询' },
  ]);
});

it('reaches the Douyin host within the touch that asked, and offers its functions nowhere else', async () => {
  const addShortcut = vi.fn(async () => ({ success: true }));
  const feed = { detected: true, acquisition: true, targetScene: 'MainUI' };
  const extras = { addShortcut, getDouyinFeedState: () => feed as never, canJoinGroup: () => true };
  const sdk = start({ ...extras, platform: SdkPlatform.DouYin });
  // Not awaited: the host must have been called by the time this returns. An `await` ahead of that
  // call inside the service would make the next line fail.
  void sdk.addShortcut();
  expect(addShortcut).toHaveBeenCalledTimes(1);
  // The launch was meant for 'MainUI', so that name and no name at all match, while 'Shop' does
  // not.
  expect(['MainUI', 'Shop', undefined].map((scene) => sdk.hasDouyinFeedAcquisitionLaunch(scene))).toEqual([
    true,
    false,
    true,
  ]);
  // The same functions under another platform: having them is not enough.
  const elsewhere = start({ ...extras, platform: SdkPlatform.WeChat });
  expect([elsewhere.canJoinGroup(), elsewhere.hasDouyinFeedAcquisitionLaunch()]).toEqual([false, false]);
});

// The columns are environment, mode, platform and whether the result is mocked. Without a mode the
// platform decides; 'mock' and 'real' overrule it; in production even 'mock' reaches the adapter.
it.each([
  [RuntimeEnvironment.Develop, undefined, SdkPlatform.Web, true],
  [RuntimeEnvironment.Develop, undefined, SdkPlatform.Android, false],
  [RuntimeEnvironment.Develop, 'mock', SdkPlatform.Android, true],
  [RuntimeEnvironment.Develop, 'real', SdkPlatform.Web, false],
  [RuntimeEnvironment.Production, 'mock', SdkPlatform.Web, false],
] as const)(
  '%s, mode %s, on %s: advertisements succeed unseen: %s',
  async (environment, mode, platform, mocked) => {
    // The service looks the environment up when an advertisement is asked for, so it has to be
    // registered before that.
    beginApplicationScope().register(new EnvironmentService({ environment, loginMode: 'development' }));
    const showRewardAd = vi.fn(async () => ({ success: false, rewarded: false }));
    const sdk = start({ platform, showRewardAd }, { developSdkMode: mode, rewardAdUnitId: 'unit' });
    // The adapter answers `rewarded: false`, so true can come from the mock alone. The explicit
    // undefined checks that the configured unit id still takes its place.
    expect((await sdk.showRewardAd({ scene: 'shop', adUnitId: undefined })).rewarded).toBe(mocked);
    if (mocked) expect(showRewardAd).not.toHaveBeenCalled();
    else expect(showRewardAd).toHaveBeenCalledWith({ scene: 'shop', adUnitId: 'unit' });
  },
);

it('plays the platform in a browser when told so, and otherwise says what is missing', async () => {
  // The two adapters differ in this one setting, so it alone explains their different answers.
  const bypassing = new WebAdapter({ ...common, douyinH5DirectSuccess: true });
  const plain = new WebAdapter(common);
  expect(await bypassing.showRewardAd({ scene: 'shop' })).toEqual({
    success: true,
    rewarded: true,
    raw: { bypassed: true, platform: 'douyin_h5', scene: 'shop' },
  });
  expect(await bypassing.login({ extra: { open_id: ' me ' } })).toMatchObject({ openId: 'me', appId: 'app' });
  expect(await plain.showRewardAd({})).toMatchObject({
    rewarded: false,
    errMsg: '当前平台不支持激励视频广告',
  });
  expect(await plain.login()).toMatchObject({ success: false, errMsg: '当前平台为 Web，不支持 SDK 登录' });

  // A clipboard that exists but denies access has to end in a result with an empty text, not in a
  // rejection.
  vi.stubGlobal('navigator', { clipboard: { readText: () => Promise.reject(new Error('denied')) } });
  expect(await plain.readClipboardText()).toMatchObject({
    success: false,
    text: '',
    errMsg: '浏览器剪贴板读取失败',
  });
});

it('merges the settings of a platform over the common ones, without sharing their lists', () => {
  // One platform overrides the app id with a blank, the other leaves it alone and adds a channel.
  const config = {
    common: { ...common, douyinSubscribeTemplateIds: ['a'] },
    byPlatform: { [SdkPlatform.WeChat]: { appId: ' ' }, [SdkPlatform.Web]: { channelId: 101 } },
  };
  const merged = createSdkConfig(config, SdkPlatform.Web);
  expect(merged).toMatchObject({ appId: 'app', channelId: 101 });
  // A copy, so a change to the merged list leaves the injected settings as they were.
  expect(merged.douyinSubscribeTemplateIds).not.toBe(config.common.douyinSubscribeTemplateIds);
  // The blank replaces the common id before the check, so it is refused and does not fall back to
  // 'app'.
  expect(() => createSdkConfig(config, SdkPlatform.WeChat)).toThrow('SDK appId 未配置: wechat');
  expect(() => createSdkConfig(undefined)).toThrow('SDK 公共配置未注入');
});
