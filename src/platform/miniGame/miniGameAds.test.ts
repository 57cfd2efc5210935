/*
 * Runs the same advertisement scenarios against the WeChat and Douyin adapters, each on a stubbed
 * host global whose create functions return fake advertisements. A test starts a show, emits the
 * events that a host would send, and then compares the answer with the calls that the fake
 * recorded. The order of the ads array is the order of creation, so ads[0] is the first object
 * that the adapter asked for.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { settle } from '../../base/settle';
import { DouyinAdapter } from '../douyin/douyinAdapter';
import { FakeAd } from '../testing/fakeAd';
import { WeChatAdapter } from '../wechat/wechatAdapter';

afterEach(() => vi.unstubAllGlobals());

/**
 * The keys are the names of the globals that the stubs replace, so one name picks both the host
 * and its adapter.
 */
const HOSTS = { wx: WeChatAdapter, tt: DouyinAdapter };
type HostName = keyof typeof HOSTS;
const both = Object.keys(HOSTS) as HostName[];

function start(name: HostName, makeAd: () => unknown = () => new FakeAd()) {
  const ads: FakeAd[] = [];
  const create = () => {
    const ad = makeAd();
    // A maker may return null to play a host that creates nothing; such an answer is not recorded.
    if (ad) ads.push(ad as FakeAd);
    return ad;
  };
  const host = { createRewardedVideoAd: create, createInterstitialAd: create, createBannerAd: create };
  vi.stubGlobal(name, host);
  return { adapter: new HOSTS[name]({ appId: 'app', shareTitle: 'title' }), ads };
}

it.each(both)('%s: rewards who watched to the end, with one object for all shows of a unit', async (name) => {
  const { adapter, ads } = start(name);
  const results = [];
  for (const record of [{ isEnded: true }, undefined, { isEnded: false }]) {
    // Not awaited yet: the show ends only with a close or error event, and its handlers are
    // already registered when the call returns.
    const show = adapter.showRewardAd({ adUnitId: 'unit' });
    ads[0]!.emit('close', record);
    // The first event decides. In the third round isEnded is false first, and this later true must
    // not turn the answer into a reward.
    ads[0]!.emit('close', { isEnded: true });
    ads[0]!.emit('error', { errMsg: 'late' });
    results.push(await show);
  }
  expect(results.map(({ rewarded, errMsg }) => [rewarded, errMsg])).toEqual([
    [true, undefined],
    [true, undefined],
    [false, '用户未完整观看广告'],
  ]);
  // Three shows of one unit must have created a single object.
  expect(ads).toHaveLength(1);
});

it.each(both)('%s: loads what was not ready and shows it again', async (name) => {
  const { adapter, ads } = start(name, () =>
    Object.assign(new FakeAd(), { failures: [{ errMsg: 'not ready' }] }),
  );
  const show = adapter.showRewardAd({ adUnitId: 'unit' });
  // Lets the failed show, the load and the second show run before the close event arrives.
  await settle();
  ads[0]!.emit('close');
  expect((await show).rewarded).toBe(true);
  expect(await adapter.showInterstitialAd({ adUnitId: 'unit' })).toEqual({ success: true });
  expect(ads.map(({ calls }) => calls)).toEqual([
    ['show', 'load', 'show'],
    ['show', 'load', 'show'],
  ]);
});

it.each([
  ['before it is loaded again', 'show', ['show']],
  ['before it is shown again', 'load', ['show', 'load']],
] as const)('never plays an advertisement that has answered %s', async (_case, failing, calls) => {
  for (const name of both) {
    const { adapter, ads } = start(name, () => {
      const ad = new FakeAd();
      ad.failures.push({ errMsg: 'not ready' });
      // Taken before the function is replaced below, so that step still reaches the fake's own one
      // and not itself.
      const step = ad[failing].bind(ad);
      // Hosts report one failure twice: as an event, and by the call itself.
      ad[failing] = () => {
        ad.emit('error', { errMsg: 'no fill' });
        return step();
      };
      return ad;
    });
    expect(await adapter.showRewardAd({ adUnitId: 'unit' })).toMatchObject({
      rewarded: false,
      errMsg: 'no fill',
    });
    // Gives a wrong second show the time to happen before the calls are compared.
    await settle();
    expect(ads[0]!.calls).toEqual(calls);
  }
});

it.each(both)(
  '%s: ends what is on the screen when it is disposed, and leaves nothing registered',
  async (name) => {
    const { adapter, ads } = start(name);
    const show = adapter.showRewardAd({ adUnitId: 'unit' });
    await adapter.showBannerAd({ adUnitId: 'a' });
    await adapter.showBannerAd({ adUnitId: 'b' });
    // ads[0] is the rewarded one, so ads[1] is banner a, which had to go when banner b was asked
    // for.
    expect(ads[1]!.calls).toEqual(['show', 'hide', 'destroy']);
    adapter.dispose();
    adapter.dispose();
    // Comes after the disposal has answered, so it must not earn a reward.
    ads[0]!.emit('close');
    expect(await show).toEqual({ success: false, rewarded: false, errMsg: 'SDK service disposed' });
    expect(await adapter.showRewardAd({ adUnitId: 'unit' })).toMatchObject({
      errMsg: 'SDK service disposed',
    });
    // Covers the rewarded advertisement and both banners: destroy is the last call on each, and no
    // handler is left on it.
    expect(ads.map(({ calls, handlerCount }) => [calls.at(-1), handlerCount])).toEqual(
      ads.map(() => ['destroy', 0]),
    );
  },
);

// On wx the code 1004 gives a text of its own, as a number or a string and under either field
// name; another code is appended unless the message already contains it. On tt the message stands
// as it is, and an Error gives way to the general text.
it.each([
  ['wx', { errCode: 1004, errMsg: 'no ad' }, '暂无可用广告，请稍后再试'],
  ['wx', { err_code: '1004' }, '暂无可用广告，请稍后再试'],
  ['wx', { errCode: 1000, errMsg: 'fail' }, 'fail（错误码 1000）'],
  ['wx', { errCode: 1000, errMsg: 'fail 1000' }, 'fail 1000'],
  ['tt', { errCode: 1004, errMsg: 'no ad' }, 'no ad'],
  ['tt', new Error('internal'), '激励视频广告播放失败'],
] as const)('%s: says of %o "%s"', async (name, error, expected) => {
  const { adapter, ads } = start(name);
  const show = adapter.showRewardAd({ adUnitId: 'unit' });
  ads[0]!.emit('error', error);
  expect((await show).errMsg).toBe(expected);
});

it('answers when nothing could be created: WeChat always, Douyin unless its host throws', async () => {
  const unit = { adUnitId: 'unit' };
  const broken = () => {
    throw { errMsg: 'broken' };
  };
  expect(await start('wx', broken).adapter.showRewardAd(unit)).toMatchObject({
    rewarded: false,
    errMsg: 'broken',
  });
  // Here the adapter passes the thrown record on, so the promise rejects with that very content.
  await expect(start('tt', broken).adapter.showRewardAd(unit)).rejects.toEqual({ errMsg: 'broken' });
  const { adapter } = start('tt', () => null);
  expect(await adapter.showRewardAd(unit)).toEqual({
    success: false,
    rewarded: false,
    errMsg: '激励视频广告播放失败',
  });
  expect(await adapter.showRewardAd({})).toMatchObject({ errMsg: '缺少激励视频广告位 adUnitId' });
  // The adapter built before this line must see the new, empty host, since it looks the global up
  // at each use.
  vi.stubGlobal('tt', {});
  expect(await adapter.showInterstitialAd(unit)).toMatchObject({ errMsg: '当前平台不支持插屏广告' });
});
