/*
 * Runs DouyinAdapter against a fake host and checks both the result a caller gets and the
 * parameters the host was sent. FakeDouyin.answers sets how a host function replies and returns
 * the list of calls it received; give adds further host functions. Each test starts with a new
 * fake, and stubbed globals are lifted afterwards so that no host leaks into the next test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SdkServiceConfig } from '../sdkConfig';
import { FakeDouyin } from '../testing/fakeDouyin';
import { DouyinAdapter } from './douyinAdapter';

let host: FakeDouyin;
beforeEach(() => {
  host = new FakeDouyin();
});
afterEach(() => vi.unstubAllGlobals());

const start = (config: Partial<SdkServiceConfig> = {}) =>
  new DouyinAdapter({ appId: 'app', shareTitle: '守灯骑士', ...config });
/**
 * Host functions that make systemPlatform see the given platform.
 */
const on = (platform: string) => ({ getSystemInfoSync: () => ({ platform }) });

it('sets up what the host offers and takes it all back', () => {
  host.tells('Show', 'FeedStatusChange', 'ShareAppMessage');
  const adapter = start({ shareTemplateId: 'template' });
  adapter.init();
  expect(host.reports).toEqual([['sdk_init', { platform: 'douyin', appId: 'app' }]]);
  // The handlers are typed as returning nothing, but this one returns the message to share, hence
  // the cast.
  const menu = host.handlers.ShareAppMessage as unknown as () => object;
  expect(menu()).toEqual({ title: '守灯骑士', templateId: 'template' });
  adapter.dispose();
  expect(host.handlers).toEqual({});
  // Without the global there is no host, and init has to return quietly.
  vi.stubGlobal('tt', undefined);
  expect(() => start().init()).not.toThrow();
});

it('invites with what was given over what is configured', async () => {
  const calls = host.answers('shareAppMessage', { success: {} });
  const adapter = start({ shareTemplateId: 'template' });
  expect(await adapter.share({})).toMatchObject({ success: true });
  // The title in extra loses to the explicit one, its channel replaces 'invite', and the unknown
  // key id is passed through.
  await adapter.share({ title: 'mine', extra: { title: 'other', channel: 'video', id: 1 } });
  expect(calls).toEqual([
    { channel: 'invite', title: '守灯骑士', templateId: 'template' },
    { channel: 'video', title: 'mine', templateId: 'template', id: 1 },
  ]);
  // A failure without any record has no text of its own, so the fallback text must appear.
  host.answers('shareAppMessage', { fail: undefined });
  expect(await adapter.share({})).toMatchObject({ success: false, errMsg: '分享未完成' });
});

// ' 1 ' shows that the ID is trimmed, and 'Windows' that the platform is compared without regard
// to case.
it.each([
  [{}, {}, false, 'SdkConfig 未配置抖音群 ID'],
  [{ douyinGroupId: ' 1 ' }, on('Windows'), false, '抖音直播伴侣暂不支持一键加群'],
  [{ douyinGroupId: ' 1 ' }, { canIUse: () => false }, false, '当前抖音版本不支持一键加群'],
  [{ douyinGroupId: ' 1 ' }, on('ios'), true, undefined],
])('joins the group: configured %o, host %o: %s', async (config, functions, can, errMsg) => {
  const calls = host.answers('joinGroup', { success: {} });
  host.give(functions);
  const adapter = start({ ...config, douyinGroupSessionFrom: 'setting_view' });
  expect(adapter.canJoinGroup()).toBe(can);
  expect(await adapter.joinGroup({})).toMatchObject({ success: can, ...(errMsg && { errMsg }) });
  // A refused request must not reach the host at all.
  expect(calls).toEqual(can ? [{ groupid: '1', sessionFrom: 'setting_view' }] : []);
});

// The second row has contradictory fields: status.exist is false and outranks exist. The last two
// show that 1 counts as true and that a missing record means no shortcut.
it.each([
  [on('ios'), {}, { exists: false, errMsg: '添加到桌面仅支持 Android 设备' }],
  [{}, { status: { exist: false }, exist: true }, { success: true, exists: false }],
  [on('Android'), { isExist: 1 }, { success: true, exists: true }],
  [on('android'), undefined, { success: true, exists: false }],
])('looks for the shortcut on %o', async (functions, record, expected) => {
  host.answers('checkShortcut', { success: record });
  host.give(functions);
  expect(await start().checkShortcut()).toMatchObject(expected);
});

it('asks for at most three message templates, each once', async () => {
  const calls = host.answers('requestSubscribeMessage', { success: { templateSettings: { a: 'accept' } } });
  const adapter = start({ douyinSubscribeTemplateIds: ['configured'] });
  const ask = async (...templateIds: unknown[]) =>
    (await adapter.requestSubscribeMessage({ templateIds })).errMsg;
  expect(await ask(' a ', 'a', '', 'b', null)).toBeUndefined();
  expect(await ask(1, 2, 3, 4)).toBe('抖音订阅消息单次最多请求 3 个模板 ID');
  // An empty list is not replaced by the configured one, whereas the next call leaves the list out
  // and gets 'configured'. The two refused requests are absent from calls.
  expect(await ask()).toBe('尚未配置抖音订阅消息模板 ID');
  expect(await adapter.requestSubscribeMessage({})).toMatchObject({ templateSettings: { a: 'accept' } });
  expect(calls).toEqual([{ tmplIds: ['a', 'b'] }, { tmplIds: ['configured'] }]);
});

it('opens customer service on hosts that cannot be asked whether they have it', async () => {
  expect(start().canOpenCustomerService()).toBe(false);
  const calls = host.answers('openCustomerServiceConversation', { fail: { errMsg: 'closed' } });
  // There is a function now but no canIUse to ask, and canUse rejects only an explicit false.
  expect(start().canOpenCustomerService()).toBe(true);
  expect(await start().openCustomerService()).toMatchObject({ success: false, errMsg: 'closed' });
  expect(calls).toEqual([{ type: 2 }]);
});
