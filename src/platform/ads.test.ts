/*
 * Runs the rewarded and the interstitial advertisement services against a mocked SDK adapter, with
 * fake timers so that minutes pass at once. Each test starts in a fresh application scope with its
 * own player and SDK service. The tests pin down which texts the player sees, that one
 * advertisement plays at a time, and how long the pauses between screens last.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { beginApplicationScope, Context } from '../core/serviceContainer';
import { RuntimeSession } from '../core/sessionEpoch';
import { silenceConsole } from '../core/testing/silenceConsole';
import { PlayerPrefService } from '../player/playerPref';
import { InterstitialAdService } from './interstitialAdService';
import { SdkRewardAdGuard } from './rewardAdGuard';
import { SdkService } from './sdkService';

const showRewardAd = vi.fn();
const showInterstitialAd = vi.fn();
let player: PlayerPrefService;

beforeEach(() => {
  vi.useFakeTimers();
  showRewardAd.mockReset();
  showInterstitialAd.mockReset().mockResolvedValue({ success: true });
  const registry = beginApplicationScope();
  player = registry.register(new PlayerPrefService());
  const adapter = { platform: 'android' as never, showRewardAd, showInterstitialAd };
  registry.register(new SdkService({ appId: 'app', shareTitle: 'title', adapter }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  Context.beginSceneScope();
});

// An empty list stands for a granted reward: the first row is rewarded although success is false.
// A thrown errMsg wins over message, while a plain Error, a blank errMsg or a string gives the
// general text.
it.each([
  [{ success: false, rewarded: true }, []],
  [{ success: false, rewarded: false }, ['请完整观看广告']],
  [{ success: false, rewarded: false, errMsg: '没有广告' }, ['没有广告']],
  [{ thrown: { errMsg: '广告已取消' } }, ['广告已取消']],
  [{ thrown: { message: 'code 7', errMsg: '广告已取消' } }, ['广告已取消']],
  [{ thrown: new Error('broken') }, ['广告播放失败']],
  [{ thrown: { errMsg: ' ' } }, ['广告播放失败']],
  [{ thrown: 'showRewardAd:fail 1004' }, ['广告播放失败']],
])('after %o tells the player %o', async (answer, expected) => {
  silenceConsole();
  if ('thrown' in answer) showRewardAd.mockRejectedValue(answer.thrown);
  else showRewardAd.mockResolvedValue(answer);
  const messages: string[] = [];
  const rewarded = await SdkRewardAdGuard.show('shop', (message) => messages.push(message));
  expect([rewarded, messages]).toEqual([expected.length === 0, expected]);
});

it('plays one advertisement at a time, and after a reset forgets the one before', async () => {
  // Collects the resolvers, so the test decides when each advertisement ends: ends[0] is the
  // first, ends[1] the second.
  const ends: ((result: object) => void)[] = [];
  showRewardAd.mockImplementation(() => new Promise((resolve) => ends.push(resolve)));
  const messages: string[] = [];
  const onError = (message: string) => void messages.push(message);
  const first = SdkRewardAdGuard.show('shop', onError);
  // Lets the pending promise steps run, so that the adapter has been called and ends[0] exists.
  await vi.advanceTimersByTimeAsync(0);
  expect(await SdkRewardAdGuard.show('equipment-strength', onError)).toBe(false);
  expect(messages.splice(0)).toEqual(['广告播放中']);

  RuntimeSession.beginReset('test');
  SdkRewardAdGuard.resetRuntimeState();
  const second = SdkRewardAdGuard.show('shop', onError);
  await vi.advanceTimersByTimeAsync(0);
  // A reward from before the reset counts for nothing, and the player gets no message about it.
  ends[0]!({ rewarded: true });
  expect(await first).toBe(false);
  // The end of the first must not open the way for a third while the second still plays.
  expect(await SdkRewardAdGuard.show('shop')).toBe(false);
  ends[1]!({ rewarded: true });
  expect([await second, messages]).toEqual([true, []]);
});

it('shows advertisements between screens at most every ten minutes, first after three', async () => {
  const ads = new InterstitialAdService();
  const after = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    return ads.tryShow('feature_entry');
  };
  expect(await after(0)).toBe(false);
  player.beginInterstitialAdSession(Date.now());
  // Counted from the session's start: 179 s is too early, 180 s shows, and 599 s after that
  // showing is too early again.
  expect([await after(179), await after(1), await after(599)]).toEqual([false, true, false]);
  // At 600 s the adapter refuses, then throws; neither counts as a showing, so the third try
  // succeeds without a further wait.
  showInterstitialAd.mockResolvedValueOnce({ success: false }).mockRejectedValueOnce(new Error('no fill'));
  expect([await after(1), await after(0), await after(0)]).toEqual([false, false, true]);

  // The clock goes back a day. The wait then runs ten minutes from the new time, not a day and ten
  // minutes.
  vi.setSystemTime(Date.now() - 86400e3);
  expect([await after(0), await after(599), await after(1)]).toEqual([false, false, true]);
  RuntimeSession.beginReset('test');
  expect(await after(600)).toBe(false);
});
