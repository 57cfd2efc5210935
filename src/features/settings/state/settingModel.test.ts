/*
 * Tests when volumes are written and how codes are redeemed. Time is faked, so the delay before a
 * save passes only when a test moves the clock. Toasts are collected in a list and the preferences
 * are fresh for each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GameError } from '../../../base/gameError';
import { GamePrefService } from '../../../core/gamePref';
import { beginApplicationScope, Context } from '../../../core/serviceContainer';
import { HeardToasts } from '../../../core/testing/heardToasts';
import { accountProtocol } from '../../../net/accountProtocol';
import { SettingModel } from './settingModel';

let toasts: string[];
let preferences: GamePrefService;
beforeEach(() => {
  vi.useFakeTimers();
  const services = beginApplicationScope();
  toasts = services.register(new HeardToasts()).shown;
  preferences = services.register(new GamePrefService());
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  Context.beginSceneScope();
});

test('a dragged slider writes once, and a closed window at once', () => {
  const save = vi.spyOn(preferences, 'save');
  const model = new SettingModel();
  // Each change comes 100 ms after the last, inside the delay of 180, and starts it anew. After
  // the loop 100 ms have passed; another 100 make 200, and the single save happens.
  for (const volume of [0.9, 0.5, 0.456]) {
    model.setBgmVolume(volume);
    vi.advanceTimersByTime(100);
  }
  expect(save).not.toHaveBeenCalled();
  vi.advanceTimersByTime(100);
  expect(save).toHaveBeenCalledTimes(1);
  expect(preferences.gamePrefModel.bgmVolume).toBe(0.46);
  // Clamped to 0, and still waiting for its timer when dispose writes it.
  model.setSfxVolume(-3);
  model.dispose();
  expect([save.mock.calls.length, preferences.gamePrefModel.sfxVolume]).toEqual([2, 0]);
  // Dispose has also stopped the timer, so no third save follows.
  vi.advanceTimersByTime(1000);
  expect(save).toHaveBeenCalledTimes(2);
});

test('one code at a time, and only a real one', async () => {
  const request = vi.spyOn(accountProtocol, 'request').mockResolvedValue({} as never);
  const model = new SettingModel();
  expect(await model.redeem('  ')).toBe(false);
  // Left unawaited so that the next call meets a code still pending.
  const first = model.redeem(' LAMP ');
  expect(await model.redeem('LAMP')).toBe(false);
  expect(await first).toBe(true);
  expect(request.mock.calls).toEqual([['redeem_code', { code: 'LAMP' }]]);
  request.mockRejectedValueOnce(new GameError('兑换码无效'));
  expect(await model.redeem('DARK')).toBe(false);
  // One toast for each refusal, in order: the blank code, the second code during the first, and
  // the server's error. The accepted code shows none.
  expect(toasts).toEqual(['请输入兑换码', '兑换处理中，请等待结果', '兑换码无效']);
  expect(model.redeemPending.value).toBe(false);
});
