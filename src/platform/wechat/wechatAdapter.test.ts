/*
 * Runs `WeChatAdapter` against a fake `wx` whose registered listeners land in `events`, so that a
 * test plays the host by calling them. Time is faked too, which lets absences and timeouts pass at
 * once. Each test gets a new host and adapter, and the teardown demands that disposal leaves
 * neither listeners nor timers behind.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeAd } from '../testing/fakeAd';
import { type Handlers, listenable } from '../testing/listenable';
import { WeChatAdapter } from './wechatAdapter';

/**
 * The blanks around the title and the unit are deliberate: the tests expect both values trimmed.
 */
const config = { appId: 'app', shareTitle: ' 守灯骑士 ', rewardAdUnitId: ' unit ' };
let events: Handlers;
let host: Record<string, unknown>;
let adapter: WeChatAdapter;

/** Asks to share and comes back from the background after so many milliseconds. */
async function shareAndReturn(after: number) {
  const share = adapter.share({});
  // Works without an `await` because the adapter registers its listeners during the call to
  // `share` itself.
  events.Hide!();
  vi.advanceTimersByTime(after);
  events.Show!();
  // The second Show comes when the share is already settled, and must neither change its result
  // nor raise the count of failures.
  events.Show!();
  return share;
}

beforeEach(() => {
  // This replaces `Date` as well, so that advancing the timers also lengthens the absence measured
  // with `Date.now()`.
  vi.useFakeTimers();
  events = {};
  host = {
    ...listenable(events, 'Hide', 'Show', 'ShareAppMessage'),
    shareAppMessage: vi.fn(),
    createRewardedVideoAd: vi.fn(() => new FakeAd()),
  };
  // Tests add and remove functions on this same object later, after the adapter was made.
  vi.stubGlobal('wx', host);
  adapter = new WeChatAdapter(config);
});
afterEach(() => {
  // One test has disposed of the adapter by then, so a second call must do no harm.
  adapter.dispose();
  expect([events, vi.getTimerCount()]).toEqual([{}, 0]);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('offers to share from the menu and has the first advertisement loaded', () => {
  // A host that throws here must not make `init` throw.
  const showShareMenu = vi.fn(() => {
    throw new Error('not now');
  });
  host.showShareMenu = showShareMenu;
  adapter.init();
  // A repeated start must not create a second advertisement.
  adapter.init();
  expect(showShareMenu).toHaveBeenCalledWith(
    expect.objectContaining({ withShareTicket: true, menus: ['shareAppMessage'] }),
  );
  expect(events.ShareAppMessage!()).toEqual({ title: '守灯骑士' });
  expect(host.createRewardedVideoAd).toHaveBeenCalledTimes(1);
  expect(host.createRewardedVideoAd).toHaveBeenCalledWith({ adUnitId: 'unit' });
});

it('takes an absence of two seconds for a share, and after three shorter ones any', async () => {
  // Exactly 2000 ms is just enough; the 1999 ms below fall short by one.
  expect(await shareAndReturn(2000)).toMatchObject({ success: true });
  for (const count of [1, 2, 3]) {
    expect(await shareAndReturn(1999)).toMatchObject({
      errMsg: '分享未成功',
      raw: { shareFailureCount: count, forcedByFailureCount: false },
    });
  }
  expect(await shareAndReturn(0)).toMatchObject({
    success: true,
    raw: { shareFailureCount: 0, forcedByFailureCount: true },
  });
  // The forced success has set the count back to 0, so an absence of 0 ms fails again.
  expect(await shareAndReturn(0)).toMatchObject({ success: false });
});

it('ends a share that the player never left or never came back from', async () => {
  const unseen = adapter.share({});
  // The refused second call leaves the first one running, which still ends by its own timer below.
  expect(await adapter.share({})).toMatchObject({ errMsg: '分享正在进行中，请稍后再试' });
  vi.advanceTimersByTime(10000);
  expect(await unseen).toMatchObject({ errMsg: '分享失败，请重新分享', raw: { backgroundDetected: false } });

  const early = adapter.share({});
  // Show without a Hide before it ends the share at once, with no wait for the ten seconds.
  events.Show!();
  expect(await early).toMatchObject({ errMsg: '分享失败，请重新分享' });

  const away = adapter.share({});
  events.Hide!();
  // Hide has stopped the ten-second timer, so only the longer one is left to end this share.
  vi.advanceTimersByTime(120000);
  expect(await away).toMatchObject({
    errMsg: '分享超时，请返回游戏后重试',
    raw: { backgroundDetected: true },
  });

  const disposed = adapter.share({});
  adapter.dispose();
  expect(await disposed).toMatchObject({ errMsg: 'SDK service disposed' });
});

it('shares nothing on a host that does not tell of the background', async () => {
  host.onShow = () => {
    throw new Error('unsupported');
  };
  expect(await adapter.share({})).toMatchObject({ errMsg: '当前微信版本不支持分享前后台校验' });
  // Covers the second way to lack the event: first `onShow` throws, now it does not exist. Both
  // times the Hide listener has to be gone afterwards.
  delete host.onShow;
  expect(await adapter.share({})).toMatchObject({ errMsg: '当前微信版本不支持分享前后台校验' });
  expect(events).toEqual({});
  expect(host.shareAppMessage).not.toHaveBeenCalled();
});

it('fills a share with what was given, then with what is configured', async () => {
  host.shareAppMessage = vi.fn(() => {
    throw { errMsg: 'busy' };
  });
  // Blank values count as not given: the title falls back to the configured one, the second path
  // is taken, and the query is left out.
  const options = { title: ' ', imagePaths: [' ', ' b.png '], extra: { query: ' ' } };
  expect(await adapter.share(options)).toMatchObject({ success: false, errMsg: 'busy' });
  expect(host.shareAppMessage).toHaveBeenCalledWith({ title: '守灯骑士', imageUrl: 'b.png' });
});

it('asks the host for logins, clipboard and payments, whatever it lacks', async () => {
  expect(await adapter.login()).toMatchObject({ success: false, errMsg: '未检测到微信登录 API' });
  expect(await adapter.readClipboardText()).toMatchObject({ text: '', errMsg: '微信不支持剪贴板读取' });
  expect(await adapter.pay({ orderId: '7' })).toMatchObject({ orderId: '7', errMsg: '未检测到微信支付 API' });

  type Params = { success(record: object): void; fail(failure: object): void };
  host.login = ({ success, fail }: Params) => {
    success({ code: 'c' });
    // The host answers twice, and the first answer has to stand.
    fail({ errMsg: 'twice' });
  };
  host.getClipboardData = ({ success }: Params) => success({});
  // A failure with a code but no message gets the general text for payments.
  host.requestPayment = ({ fail }: Params) => fail({ errCode: 1 });
  expect(await adapter.login({ force: true })).toMatchObject({
    success: true,
    platform: 'wechat',
    code: 'c',
  });
  expect(await adapter.readClipboardText()).toMatchObject({ success: true, text: '' });
  expect(await adapter.pay({ orderId: '7' })).toMatchObject({ success: false, errMsg: '微信支付失败' });
  host.login = ({ fail }: Params) => fail({ errMsg: 'refused' });
  // A login that the host refuses rejects with the host's own object, whereas an absent login
  // function gave a failed result above.
  await expect(adapter.login()).rejects.toEqual({ errMsg: 'refused' });
});
