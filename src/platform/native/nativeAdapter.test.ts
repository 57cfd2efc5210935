/*
 * Drives the native adapter through a stubbed bridge for Android and iOS. A call from the adapter
 * lands in calls and gets the prepared reply for its action, if there is one; otherwise the test
 * answers later through the global callback, using the recorded id. Timers are faked, so timeouts
 * pass without waiting. Each started adapter is kept in a list and disposed after its test, which
 * also proves that none leaves a timer behind.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SdkServiceConfig } from '../sdkConfig';
import type { SdkRoleReport } from '../sdkTypes';
import { NativeAdapter } from './nativeAdapter';

interface Call {
  names: string[];
  action: string;
  params: Record<string, unknown>;
  id: string;
}

/** The native side: what was called, and what it answers at once. */
let calls: Call[];
/**
 * Keyed by action. An action without an entry gets no immediate answer and stays open until reply
 * is called.
 */
let replies: Record<string, unknown>;
let adapters: NativeAdapter[];
/**
 * Strings are sent as they are, so a test can deliver broken JSON; other values are serialized
 * first.
 */
const reply = (id: string, answer: unknown) =>
  (globalThis as never as { __nativeSdkCallback(id: string, json: string): void }).__nativeSdkCallback(
    id,
    typeof answer === 'string' ? answer : JSON.stringify(answer),
  );
const actions = () => calls.map(({ action }) => action);
const last = () => calls.at(-1)!;

beforeEach(() => {
  vi.useFakeTimers();
  calls = [];
  adapters = [];
  replies = { init: { success: true, bridgeVersion: 2, loginProvider: 'corvane' } };
});
afterEach(() => {
  // Tests that have disposed their adapter come through here too, so disposing again has to be
  // harmless.
  for (const adapter of adapters) adapter.dispose();
  // Has to be read before the real timers return, as it counts the fake ones.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function start(os: 'android' | 'ios' = 'android', config: Partial<SdkServiceConfig> = {}) {
  const callStaticMethod = (...texts: string[]) => {
    // The last three arguments are the same on both systems. Cutting them off leaves the names in
    // texts: class, method and signature on Android, class and selector on iOS.
    const [action, params, id] = texts.splice(-3) as [string, string, string];
    calls.push({ names: texts, action, params: JSON.parse(params), id });
    return replies[action] && JSON.stringify(replies[action]);
  };
  vi.stubGlobal('nativeHost', { os, callStaticMethod });
  const adapter = new NativeAdapter({ appId: 'app', shareTitle: 'title', ...config });
  adapters.push(adapter);
  return adapter;
}

it('calls the bridge class in the way of each system', async () => {
  start('android', { androidBridgeClass: 'com/corvane/game/CorvaneBridge' }).setUserId('7');
  // The JVM form of a method that takes three strings and returns one.
  const method = '(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;';
  expect(last().names).toEqual(['com/corvane/game/CorvaneBridge', 'call', method]);
  // Comparing entries and not an object also fixes the order: the caller's field comes first, the
  // added ones after it.
  expect(Object.entries(last().params)).toEqual([
    ['userId', '7'],
    ['__runtimeId', expect.any(String)],
    ['__language', 'zh'],
  ]);
  start('ios').setUserId('7');
  expect(last()).toMatchObject({
    names: ['SdkBridge', 'call:params:callbackId:'],
    params: { userId: '7' },
    id: '',
  });
});

// The systems differ on a reply without a success field: Android takes it as a failure, iOS as a
// success. Even on iOS, null and broken JSON are failures.
it.each([
  ['android', {}, 'rejects'],
  ['android', { success: true }, 'resolves'],
  ['ios', {}, 'resolves'],
  ['ios', { success: false, errMsg: '已取消' }, 'rejects'],
  ['ios', '', 'resolves'],
  ['ios', 'null', 'rejects'],
  ['ios', '{', 'rejects'],
] as const)('on %s the reply %o %s', async (os, answer, outcome) => {
  const review = start(os).review();
  await vi.advanceTimersByTimeAsync(0);
  reply(last().id, answer);
  // A second reply that says the opposite of the first outcome, which must no longer change it.
  reply(last().id, { success: outcome !== 'resolves' });
  if (outcome === 'resolves') expect((await review).success).toBe(true);
  else if (typeof answer === 'string') await expect(review).rejects.toBeInstanceOf(Error);
  else await expect(review).rejects.toEqual(answer);
});

// An Android app is refused for bridge version 1, and also for version 2 when its login provider
// is not the configured one. On iOS the same version 1 passes.
it.each([
  ['android', { bridgeVersion: 1 }, {}, false],
  ['ios', { bridgeVersion: 1 }, {}, true],
  ['android', { bridgeVersion: 2, loginProvider: 'taptap' }, { loginProvider: 'corvane' }, false],
  ['android', { bridgeVersion: 2, loginProvider: 'corvane' }, { loginProvider: 'corvane' }, true],
] as const)('%s with %o is new enough for %o: %s', async (os, init, config, enough) => {
  replies.init = { success: true, ...init };
  const started = start(os, config).init();
  if (enough) await started;
  else await expect(started).rejects.toThrow('Android 安装包版本过旧');
});

// The advertisement and the login are both open when the clock moves by 120,000 ms, so one step
// shows that only the login has a limit.
it('gives up after two minutes and tells the native side, but lets advertisements last', async () => {
  replies.init = { success: true, bridgeVersion: 2, supportsRewardAdLifecycle: true };
  const adapter = start();
  await adapter.init();
  const ad = adapter.showRewardAd({ scene: 'shop' });
  const adId = last().id;
  const login = adapter.login();
  const loginId = last().id;
  // The expectation is attached before the clock moves; otherwise the rejection would arrive with
  // nobody handling it.
  const refused = expect(login).rejects.toThrow('原生请求超时');
  await vi.advanceTimersByTimeAsync(120000);
  await refused;
  // The native side learns which request to drop from the callbackId parameter, which is the id of
  // the login call.
  expect(last()).toMatchObject({ action: 'cancelRequest', params: { callbackId: loginId }, id: '' });
  // An answer after the timeout must pass without effect, while the advertisement opened earlier
  // still takes its reply.
  reply(loginId, { success: true });
  reply(adId, { success: true, isEnded: true });
  expect(await ad).toMatchObject({ success: true, rewarded: true });
});

// Two adapters share the global callback here, so disposing the old one must leave the open review
// of the new one alone.
it('ends its own calls when it is disposed, and none of the next adapter', async () => {
  const old = start();
  await old.init();
  const cancelled = expect(old.review()).rejects.toThrow('请求已取消');
  const next = start();
  const review = next.review();
  const { id } = last();
  old.dispose();
  old.dispose();
  await cancelled;
  await expect(old.review()).rejects.toThrow('原生服务不可用');
  old.track({ eventName: 'late' });
  // One disposeRuntime for two disposals, and no entry for the review and the tracking event that
  // came after them.
  expect(actions()).toEqual(['init', 'review', 'review', 'disposeRuntime']);
  reply(id, { success: true });
  expect((await review).success).toBe(true);
});

it('reads a login however the channel writes it, and asks silently only where accounts are remembered', async () => {
  const adapter = start();
  expect(await adapter.login({ silent: true })).toEqual({
    success: false,
    isLogin: false,
    platform: 'android',
  });
  // The silent login was answered without a call to the native side.
  expect(calls).toEqual([]);
  // The fields come in snake case and partly nested, as in accessToken.macKey, and must come out
  // flat as appId, code, kid and mac_key.
  replies.login = { success: true, app_id: 'a', auth_code: 'c', accessToken: { kid: 'k', macKey: 'm' } };
  expect(await adapter.login({ force: true })).toMatchObject({
    success: true,
    platform: 'android',
    appId: 'a',
    code: 'c',
    kid: 'k',
    mac_key: 'm',
  });
  // A successful call is not yet a login: isLogin: false has to win over success: true.
  replies.login = { success: true, isLogin: false };
  expect((await adapter.login()).success).toBe(false);
});

it('reports roles only where the app can', async () => {
  const adapter = start();
  const report = { action: 'LOGIN', role: {} } as SdkRoleReport;
  // Before init has told of the ability, the report is answered as not submitted instead of
  // rejected. The same adapter submits it once the init reply contains supportsRoleReporting.
  expect(await adapter.reportRole(report)).toMatchObject({
    submitted: false,
    errMsg: expect.stringMatching('过旧'),
  });
  replies.init = { success: true, bridgeVersion: 2, supportsRoleReporting: true };
  replies.reportRole = { success: true, submitted: true };
  await adapter.init();
  expect(await adapter.reportRole(report)).toMatchObject({ success: true, submitted: true });
});

it('ends the session when the native side says so, for the adapter that it names', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const onSessionInvalidated = vi.fn();
  const adapter = start('android', { onSessionInvalidated });
  adapter.setUserId('7');
  // Taken from the parameters of an ordinary call, since the event must carry this id to reach the
  // adapter.
  const runtimeId = last().params.__runtimeId;
  reply('__native_compliance__', { runtimeId, code: '1100' });
  adapter.dispose();
  reply('__native_compliance__', { runtimeId, errMsg: 'late', code: 1 });
  reply('__native_compliance__', '{');
  // Only the first event counts: its code arrives as the string '1100' and is passed on as a
  // number, with a built-in text in place of the missing message. The event after the disposal
  // adds no call.
  expect(onSessionInvalidated.mock.calls).toEqual([['TapTap 合规认证未完成', 1100]]);
  expect(warn).toHaveBeenCalledWith('[NativeAdapter] invalid compliance event');
  // Still logged although the adapter has been disposed. The stack follows the message on a new
  // line, and "unknown" stands where the reply names nothing.
  reply('__native_error__1', { message: 'crash', stack: 'at A' });
  expect(error).toHaveBeenCalledWith('[Native:unknown] crash\nat A');
});
