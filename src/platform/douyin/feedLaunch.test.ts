/*
 * Plays feed launches through the whole adapter, so that the wiring between sidebar, feed and
 * tracking is tested along with the rules. The fake host emits launches, status changes and
 * touches, and the tests compare the adapter's state, the game events collected in heard and the
 * reports sent to the host. The sidebar and the stored feed data are covered at the end. After
 * each test the adapter is disposed of and must leave no handler behind.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EventTrigger, GameEvent } from '../../core/events';
import { FakeDouyin } from '../testing/fakeDouyin';
import { DouyinAdapter } from './douyinAdapter';

let host: FakeDouyin;
let adapter: DouyinAdapter;
let heard: string[];
let stopListening: () => void;

beforeEach(() => {
  // Only Show is offered by default. A test that needs status changes or touches adds them before
  // init.
  host = new FakeDouyin().tells('Show');
  // The empty appId keeps sdk_init out of the reports. Content c1 and c2 have a route, while the
  // ID 'unknown' used below has none.
  adapter = new DouyinAdapter({
    appId: '',
    shareTitle: 't',
    douyinFeedContentRoutes: { c1: 'MainUI', c2: 'Shop' },
  });
  heard = [];
  // The subscription outlives the adapter, so it has to be ended separately after each test.
  stopListening = EventTrigger.subscribe([GameEvent.DouyinFeedStatusChanged], ({ type }) => heard.push(type));
});
afterEach(() => {
  stopListening();
  adapter.dispose();
  expect(host.handlers).toEqual({});
  vi.unstubAllGlobals();
});

/**
 * By default a launch from the feed, as '023041' ends in 3041. The feed values are texts, the way
 * they stand in a query.
 */
const launch = (
  feed_game_scene?: unknown,
  feed_game_channel?: unknown,
  feed_game_content_id = 'c1',
  scene = '023041',
) => ({
  scene,
  query: { feed_game_scene, feed_game_channel, feed_game_content_id },
});
/**
 * Empties the list as it reads, so that a second call returns only what was reported since the
 * first.
 */
const names = () => host.reports.splice(0).map(([name]) => name);

// An empty feed scene counts as 0 and so as an acquisition, while a missing one does not. With
// channel 1, scene 2 is a revisit and 4 lies outside the range of 1 to 3. '023042' is no feed
// scene, so nothing is recorded or reported.
it.each([
  [launch('0', '2'), { detected: true, acquisition: true, revisit: false, targetScene: 'MainUI' }],
  [launch('', '2', 'unknown', '9999'), { detected: true, acquisition: true, targetScene: '' }],
  [launch('2', '1'), { detected: true, acquisition: false, revisit: true }],
  [launch('4', '1'), { detected: true, acquisition: false, revisit: false }],
  [launch(undefined, '2'), { detected: true, acquisition: false, feedScene: undefined }],
  [launch('0', '2', 'c1', '023042'), { detected: false, contentId: '' }],
])('understands the launch %o', (options, expected) => {
  host.give({ getLaunchOptionsSync: () => options });
  adapter.init();
  expect(adapter.getDouyinFeedState()).toMatchObject(expected);
  expect(names()).toEqual(expected.detected ? ['douyin_feed_preboot'] : []);
});

it('follows the player in and out of the feed, and begins anew with another launch', () => {
  host.tells('FeedStatusChange');
  adapter.init();
  // Before any feed launch the status is kept, but nobody is told of it.
  host.emit('FeedStatusChange', { type: 'feedExit' });
  expect([heard, adapter.getDouyinFeedState().status]).toEqual([[], 'feedExit']);
  host.emit('Show', launch('0', '2'));
  // 'other' is ignored. Both entries are announced to the game but only the first is reported to
  // the host, whereas both exits are reported.
  for (const type of ['feedEnter', 'feedEnter', 'other', 'feedExit', 'feedExit'])
    host.emit('FeedStatusChange', { type });
  expect(heard).toEqual(['feedEnter', 'feedEnter', 'feedExit', 'feedExit']);
  expect(names()).toEqual([
    'douyin_feed_preboot',
    'douyin_feed_enter',
    'douyin_feed_exit',
    'douyin_feed_exit',
  ]);

  // The same launch again is no new one: there is no second preboot and the status stays. Another
  // content ID is enough to start afresh.
  host.emit('Show', launch('0', '2'));
  expect([names(), adapter.getDouyinFeedState().status]).toEqual([[], 'feedExit']);
  host.emit('Show', launch('0', '2', 'c2'));
  expect([names(), adapter.getDouyinFeedState().status]).toEqual([['douyin_feed_preboot'], 'unknown']);
});

it('takes the first touch for the entry where the host tells nothing else', () => {
  host.tells('TouchEnd');
  adapter.init();
  // The host offers touches, but they are not followed until a feed launch is known.
  expect(host.handlers.TouchEnd).toBeUndefined();
  host.emit('Show', launch('0', '2'));
  host.emit('TouchEnd');
  // One touch is enough; the listener has taken itself off.
  expect(host.handlers.TouchEnd).toBeUndefined();
  expect([heard, host.reports.at(-1)]).toEqual([
    ['feedEnter'],
    ['douyin_feed_enter', { content_id: 'c1', touch_fallback: true }],
  ]);
});

it('reports the promised scene as ready, once', async () => {
  adapter.init();
  // The calls below meet the refusals in the order in which they are checked: no launch, no route,
  // wrong scene, no host function.
  const report = async (scene = 'MainUI') => (await adapter.reportDouyinFeedSceneReady(scene)).errMsg;
  expect(await report()).toBe('当前不是有效的抖音推荐流直玩启动');
  host.emit('Show', launch('0', '2', 'unknown'));
  expect(await report()).toBe('未配置推荐流 Content ID：unknown');
  host.emit('Show', launch('0', '2'));
  expect(await report('Shop')).toBe('推荐流目标场景应为 MainUI，当前为 Shop');
  expect(await report()).toBe('当前抖音版本不支持推荐流场景加载上报');
  // A failed report must not count as done, so that the next attempt reaches the host again.
  host.answers('reportScene', { fail: { errMsg: 'offline' } });
  expect(await report()).toBe('offline');
  const calls = host.answers('reportScene', { success: {} });
  // Two calls at the same time share one request. The call after them finds the scene already
  // reported and is answered without the host, which is why calls holds a single entry.
  expect(await Promise.all([report(), report()])).toEqual([undefined, undefined]);
  expect(await adapter.reportDouyinFeedSceneReady('MainUI')).toMatchObject({ raw: { duplicate: true } });
  expect(calls).toEqual([{ sceneId: 7001 }]);
});

it('knows the sidebar, and who came from it', () => {
  const checked = host.answers('checkScene', { success: {} });
  adapter.init();
  expect(adapter.navigateToDouyinSidebar()).toBe(false);
  expect(adapter.getDouyinSidebarState()).toMatchObject({
    available: true,
    lastError: 'navigateToScene unavailable',
  });
  host.answers('navigateToScene', { fail: 'denied' });
  // True means only that the host was asked. Its refusal is found in lastError, here as the bare
  // text the host gave.
  expect(adapter.navigateToDouyinSidebar()).toBe(true);
  expect(adapter.getDouyinSidebarState().lastError).toBe('denied');
  expect(checked).toEqual([{ scene: 'sidebar' }]);

  host.emit('Show', { scene: 1, location: 'sidebar_card', launch_from: 'homepage' });
  expect([names(), adapter.getDouyinSidebarState().enteredFromSidebar]).toEqual([
    ['douyin_sidebar_return'],
    true,
  ]);
  // A later launch without the marks of the sidebar clears the flag again.
  host.emit('Show', {});
  expect(adapter.getDouyinSidebarState().enteredFromSidebar).toBe(false);
});

it('keeps data with the host and reads its answers strictly', async () => {
  const query = { scene: 1, contentId: 'c1' };
  expect(await adapter.getDouyinFeedData(query)).toMatchObject({
    ready: false,
    errMsg: 'getFeedData unavailable',
  });
  const stored = host.answers('storeFeedData', { success: {} });
  // The negative time is raised to 0 and the missing status becomes 1; in the next call the
  // fraction is cut off and the status 0 survives.
  await adapter.storeDouyinFeedData({ ...query, readyAtMs: -5.7 });
  await adapter.storeDouyinFeedData({ ...query, readyAtMs: 12.9, status: 0 });
  expect(stored).toMatchObject([
    { rightValue: '0', status: 1, contentID: 'c1' },
    { rightValue: '12', status: 0 },
  ]);
  for (const [status, ready] of [
    [1, true],
    [true, true],
    ['1', false],
  ]) {
    host.answers('getFeedData', { success: { status } });
    expect(await adapter.getDouyinFeedData(query)).toMatchObject({ success: true, ready });
  }
  // The call goes through, but the record says no, and that has to come out as a failure.
  const asked = host.answers('requestFeedSubscribe', { success: { success: false, errMsg: 'refused' } });
  expect(await adapter.requestDouyinFeedSubscribe({ allScene: true, contentIds: ['c1'] })).toMatchObject({
    success: false,
    subscribed: false,
    errMsg: 'refused',
  });
  expect(asked).toEqual([{ type: 'play', allScene: true }]);
});
