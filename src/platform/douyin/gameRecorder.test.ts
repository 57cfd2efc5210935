/*
 * Drives GameRecorder against a fake Douyin host, whose recorder manager is a pair of mocks plus
 * the callbacks that `listenable` collects in `handlers`. A test plays the host by calling those
 * handlers, since a pending stop waits for an answer, the timeout or disposal. Fake timers hold
 * Date.now still, so a measured length is exactly the time advanced. The teardown disposes the
 * recorder and checks that neither handlers nor timers are left over.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeDouyin } from '../testing/fakeDouyin';
import { type Handlers, listenable } from '../testing/listenable';
import { GameRecorder } from './gameRecorder';

const manager = { start: vi.fn(), stop: vi.fn() };
let host: FakeDouyin;
let handlers: Handlers;
let recorder: GameRecorder;

beforeEach(() => {
  vi.useFakeTimers();
  handlers = {};
  manager.start.mockReset();
  manager.stop.mockReset();
  host = new FakeDouyin().give({
    getGameRecorderManager: () => ({ ...manager, ...listenable(handlers, 'Start', 'Stop', 'Error') }),
  });
  recorder = new GameRecorder({ appId: 'app', shareTitle: 'title' }, () => {});
});
afterEach(() => {
  recorder.dispose();
  expect([handlers, vi.getTimerCount()]).toEqual([{}, 0]);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * stop() registers its wait before it returns, so the Stop handler can be called right after it.
 * Awaiting `stopped` before that would hang, as fake time does not run on by itself.
 */
async function record(milliseconds: number, videoPath: unknown = 'a.mp4') {
  await recorder.start();
  vi.advanceTimersByTime(milliseconds);
  const stopped = recorder.stop();
  handlers.Stop?.({ videoPath });
  return stopped;
}

it.each([
  [1, 3],
  [500, 300],
  [12.5, 12.5],
  [0, 300],
  [Number.NaN, 300],
  [undefined, 300],
])('records for %s seconds as %d', async (duration, seconds) => {
  // The 7 in `extra` must lose to the duration worked out from the table.
  await recorder.start({ duration, extra: { duration: 7, quality: 'high' } });
  vi.advanceTimersByTime(40);
  expect(await recorder.start()).toEqual({ success: true, durationMs: 40 });
  expect(manager.start.mock.calls).toEqual([[{ duration: seconds, quality: 'high' }]]);
});

it('shares a recording once, if it is long enough', async () => {
  host.answers('shareAppMessage', { fail: {} });
  expect(await recorder.share()).toMatchObject({ errMsg: '本局录屏生成失败，请重新挑战后再试' });
  // One millisecond under the limit of 3000, so the file exists but cannot be shared.
  expect(await record(2999)).toMatchObject({ success: true, videoPath: 'a.mp4', durationMs: 2999 });
  expect(await recorder.share()).toMatchObject({ errMsg: '本局录屏不足3秒，暂时无法分享' });

  await record(3000);
  // The host fails this share, which must leave the recording unclaimed for the next attempt.
  expect((await recorder.share()).success).toBe(false);
  const shared = host.answers('shareAppMessage', { success: {} });
  expect(await recorder.share({ desc: '', topics: [] })).toMatchObject({ success: true });
  expect(await recorder.share()).toMatchObject({ errMsg: '本局录屏奖励已领取' });
  expect(recorder.getLast()).toMatchObject({ errMsg: '本局录屏奖励已领取', durationMs: 3000 });
  // One entry only, as the claimed share is refused before it reaches the host.
  expect(shared).toEqual([
    { channel: 'video', desc: '', title: 'title', extra: { videoPath: 'a.mp4', withVideoId: true } },
  ]);
});

it('stops once for all who ask, and a new recording waits for it', async () => {
  await recorder.start();
  const stops = [recorder.stop(), recorder.stop()];
  // Finds the stop pending, so the manager sees its second start only after the Stop answer.
  const next = recorder.start();
  handlers.Stop!({ videoPath: 'a.mp4' });
  expect(await Promise.all(stops)).toMatchObject([{ videoPath: 'a.mp4' }, { videoPath: 'a.mp4' }]);
  expect(await next).toEqual({ success: true });
  expect([manager.stop.mock.calls.length, manager.start.mock.calls.length]).toEqual([1, 2]);
  expect(recorder.getLast()).toMatchObject({ errMsg: '暂无可分享的录屏' });
});

it('stops a recording in the moment in which it began', async () => {
  void recorder.start();
  const stopped = recorder.stop();
  handlers.Stop!({ videoPath: 'a.mp4' });
  expect(await stopped).toMatchObject({ videoPath: 'a.mp4' });
});

it('outlives hosts that answer late, wrongly or not at all', async () => {
  await recorder.start();
  const unanswered = recorder.stop();
  vi.advanceTimersByTime(10000);
  expect(await unanswered).toMatchObject({ errMsg: '停止录屏超时，请稍后重试' });
  handlers.Stop!({ videoPath: 'late.mp4' });
  // The timeout has cleared the start time, so the late file is kept with length 0.
  expect(recorder.getLast()).toEqual({ success: true, videoPath: 'late.mp4', durationMs: 0 });

  expect(await record(5000, ' ')).toMatchObject({ success: false, errMsg: '录屏文件生成失败' });
  await recorder.start();
  // Answers from inside manager.stop(), which works only if the pending stop is registered before
  // that call.
  manager.stop.mockImplementation(() => handlers.Error!('disk full'));
  expect(await recorder.stop()).toMatchObject({ errMsg: 'disk full' });

  await recorder.start();
  manager.stop.mockReset();
  const disposed = recorder.stop();
  recorder.dispose();
  expect(await disposed).toMatchObject({ errMsg: 'SDK service disposed' });
});

it('says when the host cannot record', async () => {
  manager.start.mockImplementation(() => {
    throw new Error('denied');
  });
  expect(await recorder.start()).toMatchObject({ success: false, errMsg: 'denied' });
  // The first recorder keeps the manager it obtained, so the missing host function shows only in a
  // new one.
  host.give({ getGameRecorderManager: undefined });
  const other = new GameRecorder({ appId: 'app', shareTitle: 'title' }, () => {});
  expect(await other.start()).toMatchObject({ errMsg: '当前抖音版本不支持游戏录屏' });
});
