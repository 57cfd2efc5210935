/*
 * Drives a main stage transport and its battle reporter by hand: `sent` collects what would go to
 * the server, and `answer` plays the server's part. Time is faked, so a request times out only
 * when a test moves the clock by 10000 ms. The first tests look at the transport alone, the later
 * ones at the order and number of messages that a reporter sends through it. The dungeon variants
 * appear in the last test, to show where their messages differ.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { intToLong, numberToLong } from '../../base/longValue';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { text } from '../../core/text/text';
import { DungeonBattleReporter } from '../dungeon/state/dungeonBattleReporter';
import { DungeonTransport } from '../dungeon/state/dungeonTransport';
import { MainStageBattleReporter } from '../stage/state/mainStageBattleReporter';
import { MainStageTransport } from '../stage/state/mainStageTransport';

/**
 * Ids of the messages that several tests use; the sweep (14006) and the update (14007) are written
 * out where they occur.
 */
const INFO = 14001;
const ENTER = 14002;
const KILL = 14003;
const SETTLE = 14004;

/**
 * Set anew before each test, because the callbacks given to the transport read and write these
 * variables.
 */
let sent: [id: number, body: object][];
let isReady: boolean;
let reconnects: number;
let gateway: MainStageTransport;

beforeEach(() => {
  silenceConsole();
  vi.useFakeTimers();
  sent = [];
  isReady = true;
  reconnects = 0;
  // `push` returns the new length, which is at least 1, so this `send` reports success for every
  // message.
  gateway = new MainStageTransport(
    (id, body) => sent.push([id, body]) > 0,
    () => isReady,
    10000,
    () => reconnects++,
  );
});

afterEach(() => vi.useRealTimers());

/**
 * Code 0 is a success. The result is that of `onMessage`: whether an error was dealt with here.
 */
const answer = (id: number, body: object = {}, code = 0, message = '') =>
  gateway.onMessage(id, body, code, message);
const sentIds = () => sent.map(([id]) => id);

test('pairs answers by id, shares what is asked twice, and tells everyone the news', async () => {
  const news: string[] = [];
  gateway.onInfo(({ stage_id }) => news.push(`info ${stage_id}`));
  gateway.onUpdate(({ stage_id }) => news.push(`update ${stage_id}`));
  const first = gateway.request('main_stage_info', {});
  const second = gateway.request('main_stage_info', {});
  const sweep = gateway.request('main_stage_sweep', {});
  // Unlike the info, a sweep is not shared: the second is refused while the first is open, and
  // only one 14006 goes out.
  await expect(gateway.request('main_stage_sweep', {})).rejects.toThrow(text('stage_request_waiting'));
  expect(sentIds()).toEqual([INFO, 14006]);
  // The update answers no request, so it reaches its listeners and leaves the open info and sweep
  // as they are.
  answer(14007, { stage_id: 3 });
  answer(INFO, { stage_id: 2 });
  // Both callers hold one promise, hence the very same reply object and not merely an equal one.
  expect(await first).toBe(await second);
  expect(news).toEqual(['update 3', 'info 2']);
  // Only an error that somebody waited for is dealt with.
  expect(answer(14006, {}, 7, '不行')).toBe(true);
  await expect(sweep).rejects.toThrow('不行');
  expect(answer(14006, {}, 7, '不行')).toBe(false);
  // The first info is settled and no longer shared, so this one is sent as the third message.
  void gateway.request('main_stage_info', {});
  expect(sentIds()).toHaveLength(3);
  isReady = false;
  await expect(gateway.request('main_stage_sweep', {})).rejects.toThrow(text('stage_network_unavailable'));
});

test('an unanswered question ends the connection, and a late admission finds those who were there', async () => {
  const late: string[] = [];
  gateway.onLateEnter(() => late.push('early'));
  const enter = gateway.request('main_stage_enter', { stage_id: 1 });
  // This listener joins after the request went out, so the late admission must pass it by.
  gateway.onLateEnter(() => late.push('later'));
  // The expectation is attached before the clock moves, so that the rejection finds a handler when
  // the timer fires.
  const ended = expect(enter).rejects.toThrow(text('stage_request_timeout'));
  await vi.advanceTimersByTimeAsync(10000);
  await ended;
  expect(reconnects).toBe(1);
  // A timeout does not close the question: until the answer or a disconnect comes, the server may
  // still admit the player.
  await expect(gateway.request('main_stage_enter', { stage_id: 1 })).rejects.toThrow(
    text('stage_request_waiting'),
  );
  answer(ENTER, {});
  expect(late).toEqual(['early']);

  // The late answer has closed the entry, but now an open settlement stands in the way of a new
  // one.
  const settle = gateway.request('main_stage_settle', {});
  await expect(gateway.request('main_stage_enter', { stage_id: 1 })).rejects.toThrow(
    text('stage_request_waiting'),
  );
  const { epoch } = gateway;
  gateway.connectionChanged(false);
  await expect(settle).rejects.toThrow(text('account_connection_lost'));
  expect(gateway.epoch).toBe(epoch + 1);
});

test('a reward that comes a second time is awaited without a question', async () => {
  const expected = gateway.expectAdvertisementSettlement();
  // The second expectation throws at once instead of giving a rejected promise.
  expect(() => gateway.expectAdvertisementSettlement()).toThrow(text('stage_request_waiting'));
  answer(SETTLE, { list: [{ base_id: 101 }] });
  expect(await expected.result).toEqual({ list: [{ base_id: 101 }] });
  // Once the answer has come there is nothing to withdraw, and the result stays as it was.
  expected.cancel();
  const given = gateway.expectAdvertisementSettlement();
  given.cancel();
  await expect(given.result).rejects.toThrow(text('battle_ad_unavailable'));
  expect(sent).toEqual([]);
});

/**
 * The 500 is the health that the reporter sends when it has to give up the battle by itself, as
 * the last test shows.
 */
function report(id = '7') {
  const finished = vi.fn();
  const format = (list: readonly { base_id?: number }[]) =>
    list.map(({ base_id = 0 }) => ({ baseId: base_id, name: '', count: '1', quality: 1, level: 0 }));
  return { reporter: new MainStageBattleReporter(gateway, id, format, finished, 500), finished };
}

test('kills and the end go out one after another, each once', async () => {
  // A leading zero is refused, though `07` and `7` are the same number.
  expect(() => report('07')).toThrow('Invalid battle ID');
  const { reporter, finished } = report();
  const first = reporter.killed('11');
  const second = reporter.killed('12');
  // Monster 11 has been reported already, so this call resolves to an empty list at once, while
  // the first is still unanswered.
  expect(await reporter.killed('11')).toEqual([]);
  const end = reporter.settle({ outcome: 'victory', hp: 10.7, maxHp: 20.2 });
  await vi.advanceTimersByTimeAsync(0);
  // The second kill and the settlement are queued behind the first, so one message is out so far.
  expect(sent).toEqual([[KILL, { battle_id: intToLong(7), monster_id: intToLong(11) }]]);
  answer(KILL, { list: [{ base_id: 101 }] });
  expect(await first).toMatchObject([{ baseId: 101 }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(sentIds()).toEqual([KILL, KILL]);
  answer(KILL);
  await second;
  await vi.advanceTimersByTimeAsync(0);
  // Health goes out as whole numbers, rounded down: 10.7 becomes 10 and 20.2 becomes 20.
  expect(sent.at(-1)).toEqual([SETTLE, { battle_id: numberToLong(7), type: 1, hp: 10, max_hp: 20 }]);
  // The first outcome stands. A later `settle` returns the promise of the first, and its own
  // outcome is dropped.
  expect(reporter.settle({ outcome: 'quit', hp: 0, maxHp: 1 })).toBe(end);
  answer(SETTLE, { list: [{ base_id: 102 }] });
  expect(await end).toMatchObject([{ baseId: 102 }]);
  expect(finished).toHaveBeenCalledOnce();
  // After a settlement `dispose` has nothing to give up, so the count stays at two kills and one
  // settlement.
  reporter.dispose();
  expect(sent).toHaveLength(3);
});

test('after a refused kill nothing more is told, and a lost connection has its own words', async () => {
  const { reporter } = report();
  const kill = reporter.killed('11');
  await vi.advanceTimersByTimeAsync(0);
  answer(KILL, {}, 3, '没有这只怪物');
  await expect(kill).rejects.toThrow('没有这只怪物');
  // The refusal is kept: `check` throws it, and `settle` rejects with it without sending anything.
  expect(() => reporter.check()).toThrow('没有这只怪物');
  await expect(reporter.settle({ outcome: 'victory', hp: 1, maxHp: 1 })).rejects.toThrow('没有这只怪物');
  expect(sentIds()).toEqual([KILL]);

  const cut = report().reporter;
  const pending = expect(cut.killed('12')).rejects.toThrow(text('account_connection_lost'));
  await vi.advanceTimersByTimeAsync(0);
  gateway.connectionChanged(false);
  await pending;
  // The waiting kill fails with the transport's message, while `check` afterwards gives the
  // reporter's own.
  expect(() => cut.check()).toThrow(text('stage_connection_lost'));
});

// The maximum must be from 1 to 2147483647, the largest signed 32-bit number, and the health from
// 0 to that maximum. NaN fails as well.
test.each([
  [{ hp: 1, maxHp: 0 }],
  [{ hp: 1, maxHp: 2147483648 }],
  [{ hp: -1, maxHp: 5 }],
  [{ hp: 6, maxHp: 5 }],
  [{ hp: Number.NaN, maxHp: 5 }],
])('a settlement with the health %o is not sent', async (health) => {
  const { reporter } = report();
  // The reason is found in `cause`, since the error that the caller receives is a wrapper.
  await expect(reporter.settle({ outcome: 'defeat', ...health })).rejects.toMatchObject({
    cause: new Error('Invalid settlement health'),
  });
  expect(sent).toEqual([]);
});

test('a battle that nobody ended is given up, in dungeons without a word of health', async () => {
  const { reporter } = report();
  reporter.dispose();
  await vi.advanceTimersByTimeAsync(0);
  // Type 3 is what a `dispose` without a settlement sends; the victory above was type 1.
  expect(sent).toEqual([[SETTLE, { battle_id: intToLong(7), type: 3, hp: 500, max_hp: 500 }]]);
  const dungeonSent: unknown[] = [];
  const dungeon = new DungeonTransport(
    (id, body) => dungeonSent.push([id, body]) > 0,
    () => true,
  );
  new DungeonBattleReporter(
    dungeon,
    '8',
    () => [],
    () => {},
  ).dispose();
  await vi.advanceTimersByTimeAsync(0);
  expect(dungeonSent).toEqual([[14014, { battle_id: intToLong(8), type: 3 }]]);
  // The ids are those of the messages whose names begin with the dungeon's prefix, so the main
  // stage's are absent.
  expect(dungeon.getProtoIds()).toEqual([14011, 14012, 14013, 14014, 14015, 14016]);
  // Both settlements are answered, so neither request is left open when the test ends.
  answer(SETTLE);
  dungeon.onMessage(14014, {}, 0);
});
