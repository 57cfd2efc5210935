/*
 * Tests the countdown helpers and the rules for sending a new name, with faked time, a mocked send
 * and a list of the toasts shown. Events play the part of the server. What waits for an answer is
 * static in the model and would outlast a test, so it is cleared after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventTrigger, GameEvent } from '../../core/events';
import { beginApplicationScope } from '../../core/serviceContainer';
import { HeardToasts } from '../../core/testing/heardToasts';
import { NetUtil } from '../../net/netUtil';
import { c2s_proto_id } from '../../net/protocolTable';
import { PlayerPrefService } from '../../player/playerPref';
import { formatRenameCountdown, hasRenameChance, ReNameModel } from './renameModel';

/**
 * In milliseconds and a whole number of seconds, 1e9, so that 100 seconds later gives a countdown
 * of exactly 00:01:40.
 */
const NOW = 1e12;
let toasts: string[];
const send = vi.spyOn(NetUtil, 'send');
let player: PlayerPrefService;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  send.mockReset().mockReturnValue(true);
  const registry = beginApplicationScope();
  toasts = registry.register(new HeardToasts()).shown;
  player = registry.register(new PlayerPrefService());
});

afterEach(() => {
  // Ends a wait that is still open, along with its timer, while the faked clock is in place.
  EventTrigger.dispatch(GameEvent.SocketClosed);
  beginApplicationScope();
  vi.useRealTimers();
});

/**
 * Carries a refusal on purpose: the id alone ends the wait, whatever the answer says.
 */
const answer = () =>
  EventTrigger.dispatch('OnProtoMessage', c2s_proto_id.c2s_player_modify_name, {}, 1, '名字已被使用');

test.each<[number, boolean, string]>([
  [0, true, '00:00:00'],
  [100, false, '00:01:40'],
  [0.5, false, '00:00:01'],
  [90000, false, '25:00:00'],
])('a change allowed %d seconds from now', (seconds, allowed, countdown) => {
  const next = 5000;
  // For 0.5 this is 4999500 ms: rounded down to 4999 s it is too early for 5000, and the rest is
  // rounded up to one second.
  const now = (next - seconds) * 1000;
  expect([hasRenameChance(next, now), formatRenameCountdown(next, now)]).toEqual([allowed, countdown]);
});

test('a good name goes out once a second, a bad one with a word and without a pause', () => {
  const model = new ReNameModel();
  expect(model.requestRename('  ')).toBe(false);
  expect(model.requestRename('123456789')).toBe(false);
  expect(toasts).toEqual(['请输入新名字', '名字最多输入8个字符']);
  // Each of these takes two UTF-16 units, so the length property says 16, but as 8 code points the
  // name just fits.
  const name = '🏮'.repeat(8);
  expect(model.requestRename(` ${name} `)).toBe(true);
  expect(model.requestRename(name)).toBe(false);
  expect(toasts).toHaveLength(2);
  expect(send).toHaveBeenCalledExactlyOnceWith(c2s_proto_id.c2s_player_modify_name, { name });

  player.updatePlayerName(name, NOW / 1000 + 100);
  // The reason is told although the pause after the last request still runs, because refusals are
  // checked first.
  expect(model.requestRename('Ilse')).toBe(false);
  expect(toasts.at(-1)).toBe('00:01:40后可再次修改角色名');
});

test('a second request waits for the answer to the first, also from a dialog that was opened again', () => {
  let model = new ReNameModel();
  const ask = () => {
    // Longer than the pause of one second, so a refusal can only come from the answer that is due.
    vi.advanceTimersByTime(1500);
    model.dispose();
    model = new ReNameModel();
    return model.requestRename('Ilse');
  };
  expect([ask(), ask(), toasts]).toEqual([true, false, ['上一请求尚未确认，请等待结果或重连后再试']]);
  answer();
  expect([ask(), ask()]).toEqual([true, false]);
  EventTrigger.dispatch(GameEvent.SocketClosed);
  expect(ask()).toBe(true);
  // After 10 seconds without an answer the model stops waiting and lets a new request out.
  vi.advanceTimersByTime(10_000);
  expect(ask()).toBe(true);
  model.dispose();
});

test('a touch that is refused while the answer is due costs no pause', () => {
  const model = new ReNameModel();
  model.requestRename('Ilse');
  vi.advanceTimersByTime(1500);
  expect(model.requestRename('Mo')).toBe(false);
  answer();
  // No time has passed since the refused touch, so a pause started by it would make this false.
  expect(model.requestRename('Mo')).toBe(true);
  model.dispose();
});

test('an answer is heard while the dialog is closed', () => {
  const closed = new ReNameModel();
  closed.requestRename('Ilse');
  // Disposing the model leaves the static subscription alone, so the answer below still ends the
  // wait.
  closed.dispose();
  answer();
  expect([new ReNameModel().requestRename('Mo'), toasts]).toEqual([true, []]);
});
