/*
 * Runs the account protocol against a scripted server under fake time. Each test begins with a
 * logged-in session whose login traffic has been wiped, then sets the server's answers or the
 * player's store and checks replies, messages sent, toasts and events. The cases cover the order
 * of the first queries, which writes block one another, how answers turn into results or errors,
 * timeouts, lost connections and rewarded advertisements.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { decimalStringToLong } from '../base/longValue';
import { GameEvent } from '../core/events';
import { progression } from '../core/progression';
import { silenceConsole } from '../core/testing/silenceConsole';
import type { ActivityAction } from '../player/activityInventory';
import type { StrengthKind } from '../player/equipmentInventory';
import {
  ACCOUNT_SYNC_QUERIES,
  type AccountRequestName,
  AccountSyncTimeoutError,
  type AdvertisementContext,
  accountProtocol,
  showAccountError,
} from './accountProtocol';
import type { RequestBody } from './protocolTable';
import { pass, stopTime } from './testing/fakeTime';
import { startTestSession, type TestSession } from './testing/testSession';

let session: TestSession;

// Time is stopped before the session starts, so that the timers of the session are fake ones too.
beforeEach(async () => {
  stopTime();
  silenceConsole();
  session = startTestSession();
  // Not awaited, because the login can only finish while pass moves the time on.
  void session.login();
  await pass(100);
  // Emptied in place, so that a test finds only its own messages and events.
  session.server.received.length = 0;
  session.events.length = 0;
});

afterEach(() => {
  // The session ends while time is still fake; real timers come back last.
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * A refusal by the protocol is recognized by its text, so these must match the text table exactly.
 */
const WAITING = '上一请求尚未确认，请等待结果或重连后再试';
const LOST = '连接已中断，请重连后重试';
const TIMEOUT = '请求超时，结果尚未确认，请勿重复领取';
/**
 * The same equipment as the '5' that the tests hand to beginStrength.
 */
const id = decimalStringToLong('5');

/** What becomes of a request: its reply, or the text of its failure. */
async function outcome(promise: Promise<unknown>): Promise<unknown> {
  // Stays 'open' when the promise has not settled after 20 ms of fake time, which is how the tests
  // recognize a request that was let out but not answered.
  let result: unknown = 'open';
  promise.then(
    (reply) => {
      result = reply;
    },
    (error: Error) => {
      result = error.message;
    },
  );
  await pass(20);
  return result;
}

/**
 * The cast lets a test leave out required fields where only the name of the request matters.
 */
const ask = <N extends AccountRequestName>(name: N, body = {} as RequestBody<N>) =>
  outcome(accountProtocol.request(name, body));

const silence = (...names: AccountRequestName[]) => {
  // The server still records such a request but gives no reply, so the request stays open.
  for (const name of names) Object.assign(session.server.answers, { [name]: () => 'silence' });
};

test('a new session asks for everything in order', () => {
  // The drop forces a reconnection, and with it a new session that asks again.
  session.server.socket!.drop();
  return pass(100).then(() => {
    // The first message belongs to the reconnection and is skipped. The slice from 1 to 16 holds
    // 15 names, so the list must have exactly 15 entries in this order.
    expect(session.server.namesReceived().slice(1, 16)).toEqual([...ACCOUNT_SYNC_QUERIES]);
  });
});

describe('one write at a time', () => {
  // Queries can hold back writes as well: an open equip_info stops equip_lock_or_unlock but lets
  // shop_buy through, whereas the write equip_wear_or_take_off stops shop_buy too. Two reads or
  // writes of unrelated data, such as shop_buy and skill_switch, may be open together.
  test.each<[AccountRequestName, AccountRequestName, boolean]>([
    ['skill_info', 'skill_upgrade', true],
    ['skill_reset', 'skill_upgrade', false],
    ['talent_info', 'talent_draw', false],
    ['equip_info', 'equip_lock_or_unlock', false],
    ['equip_info', 'shop_buy', true],
    ['equip_wear_or_take_off', 'shop_buy', false],
    ['shop_buy', 'redeem_code', false],
    ['shop_buy', 'skill_switch', true],
    ['player_mail_read', 'player_mail_reward', true],
    ['equip_strength', 'equip_strength', false],
  ])('while %s is open, %s may go out: %s', async (open, next, allowed) => {
    // Both are silenced, so an allowed second request shows up as 'open' and not as some reply.
    silence(open, next);
    void ask(open);
    expect(await ask(next)).toBe(allowed ? 'open' : WAITING);
    // A refused request must not reach the server at all.
    expect(session.server.namesReceived()).toEqual(allowed ? [open, next] : [open]);
  });

  test.each<[ActivityAction, AccountRequestName, boolean]>([
    ['sign', 'seven_day_sign_reward', true],
    ['sign', 'battle_pass_base_reward', false],
    ['task', 'equip_decompose', false],
    ['level-ad', 'advertisement_reward', true],
  ])('the claim "%s" lets %s pass: %s', async (action, name, allowed) => {
    silence(name);
    // The claim exists in the store alone, with no request open, and still has to block.
    const claim = session.store.activities.begin(action, 1);
    expect(await ask(name)).toBe(allowed ? 'open' : WAITING);
    // A receipt does not end the claim: the mail reward has to wait in every row, even where the
    // first request was allowed.
    claim.receipt = true;
    expect(await ask('player_mail_reward')).toBe(WAITING);
  });

  // Only the request that carries out the strengthening itself may pass. Equipment 5 was begun, so
  // the same request for 6 is refused, and so is the diamond request for 5.
  test.each<[StrengthKind, AccountRequestName, object, boolean]>([
    ['strengthen', 'equip_strength', { id }, true],
    ['strengthen', 'equip_strength', { id: decimalStringToLong('6') }, false],
    ['strengthen', 'equip_strength_diamond', { id }, false],
    ['strength-ad', 'advertisement_reward', { equip_strength_info: { id } }, true],
  ])('a strengthening by "%s" lets %s with %o pass: %s', async (kind, name, body, allowed) => {
    silence(name);
    session.store.equipment.beginStrength('5', kind);
    expect(await ask(name, body)).toBe(allowed ? 'open' : WAITING);
  });

  test('a purchase keeps equipment, talents and codes waiting', async () => {
    // Marks the purchase in the store without sending anything. The requests below need no
    // silence, since they are refused before they go out.
    session.store.shop.begin({ productId: 1, count: 1, chest: false, advertisement: false });
    expect(await ask('redeem_code')).toBe(WAITING);
    expect(await ask('talent_draw')).toBe(WAITING);
    expect(await ask('equip_decompose')).toBe(WAITING);
  });
});

describe('answers', () => {
  // An object as result is the reply itself, a string is the text of an error. So ret 2 fails
  // skill_switch but reaches the caller of equip_strength, and a text sent by the server replaces
  // the general one.
  test.each<[AccountRequestName, object, unknown]>([
    ['skill_switch', { ret: 2 }, '请求未成功，请稍后重试'],
    ['equip_strength', { ret: 2 }, { ret: 2 }],
    ['redeem_code', { ret: 0, info: '已使用' }, '已使用'],
    ['shop_buy', { error: 4, message: '库存不足' }, '库存不足'],
    ['guide_step_finish', { ret: 1 }, { ret: 1 }],
  ])('%s answered with %o', async (name, answer, result) => {
    Object.assign(session.server.answers, { [name]: () => answer });
    expect(await ask(name)).toEqual(result);
    // The request itself shows nothing; telling the player is left to the caller.
    expect(session.toasts).toEqual([]);
  });

  test('a success is a receipt for the guide, with its target', async () => {
    const receipts: string[][] = [];
    progression()!.onReceipt((...receipt) => void receipts.push(receipt));
    session.server.answers.skill_upgrade = () => ({ ret: 1 });
    await ask('skill_upgrade', { page_id: 1, skill_id: 31 });
    await ask('equip_decompose', { id });
    await ask('equip_info');
    // The target is the skill or the equipment, as a string: skill_id 31 gives '31' and page_id is
    // left out. A query has no target and gives ''.
    expect(receipts).toEqual([
      ['skill_upgrade', '31'],
      ['equip_decompose', '5'],
      ['equip_info', ''],
    ]);
  });

  test('a query is asked once for all who want it, and a lost one again only after its late answer', async () => {
    silence('equip_info');
    const asked = accountProtocol.request('equip_info', {});
    // Compares identity: the second caller gets the very same promise, not another request.
    expect(accountProtocol.request('equip_info', {})).toBe(asked);
    // Without a handler the rejection would count as unhandled, since it happens during pass,
    // before the expectation below is attached.
    asked.catch(() => {});
    // Just beyond the 10000 ms the protocol waits for an answer.
    await pass(10010);
    await expect(asked).rejects.toBeInstanceOf(AccountSyncTimeoutError);
    // As long as the late answer is missing, asking again fails at once instead of starting a new
    // wait.
    await expect(accountProtocol.request('equip_info', {})).rejects.toBeInstanceOf(AccountSyncTimeoutError);
    // A lost query leaves the connection alone, unlike the lost write in the next test.
    expect(session.connection.isRecovering).toBe(false);
    // The late answer arrives as a plain push and settles the doubt.
    session.server.push('equip_info', {});
    await pass(10);
    expect(accountProtocol.isUncertain('equip_info')).toBe(false);
  });

  test('a write without an answer restores the connection', async () => {
    silence('shop_buy');
    const bought = accountProtocol.request('shop_buy', { base_id: 1, num: 1 });
    // The handler reads isUncertain at the moment of failure, so the false below shows that the
    // write is no longer in doubt when its caller hears of the timeout.
    const result = bought.catch((error: Error) => [error.message, accountProtocol.isUncertain('shop_buy')]);
    await pass(10010);
    expect(await result).toEqual([TIMEOUT, false]);
    expect(session.server.namesReceived()).toContain('reconnect');
  });
});

test('the end of the connection answers everything, quietly', async () => {
  silence('shop_buy', 'skill_upgrade');
  const open = [ask('shop_buy'), ask('skill_upgrade')];
  const epoch = accountProtocol.sessionEpoch;
  await pass(10);
  // With the reconnection unanswered no new session opens, so the epoch rises by one only and the
  // next request finds the connection not ready.
  session.server.answers.reconnect = () => 'silence';
  session.server.socket!.drop();
  expect(await Promise.all(open)).toEqual([LOST, LOST]);
  expect(accountProtocol.sessionEpoch).toBe(epoch + 1);
  expect(await ask('equip_info')).toBe('连接尚未就绪，请稍后重试');
  expect(session.events).toEqual(
    expect.arrayContaining([GameEvent.EquipmentInfoUpdate, GameEvent.ActivityInfoUpdate]),
  );
  accountProtocol.request('equip_info', {}).catch(showAccountError);
  await pass(10);
  // The single toast comes from the call just above; the two interrupted requests added none.
  expect(session.toasts).toEqual(['连接尚未就绪，请稍后重试']);
});

test('a closed feature says why', async () => {
  // Closing feature 2 is what blocks skill_upgrade here.
  session.server.push('func_open_update', { close_list: [2] });
  await pass(10);
  expect(await ask('skill_upgrade')).toBe('功能未开启');
  // With both the store and the features reset, nothing is known of any feature. Unknown does not
  // count as open, and it has a text of its own.
  session.store.resetServerState();
  progression()!.features.reset();
  expect(await ask('shop_buy')).toBe('功能状态同步中，请稍后重试');
});

describe('a rewarded advertisement', () => {
  // By default the advertisement counts as watched at once, so a test only passes show when the
  // playing itself matters.
  const watch = (info?: AdvertisementContext, confirm?: () => boolean, show = async () => true) =>
    outcome(accountProtocol.watchAdvertisement(11, show, info, confirm));

  // The third argument of setTimeout is handed to the callback, so the promise resolves to true
  // after 500 ms.
  const advertisement = () => new Promise<boolean>((watched) => setTimeout(watched, 500, true));

  beforeEach(() => {
    session.server.answers.advertisement_reward = () => ({ ret: 1 });
  });

  test('is claimed with what it was for, and no more', async () => {
    const battle_id = decimalStringToLong('77');
    expect(await watch({ main_stage_double_reward_info: { battle_id } })).toBe(true);
    // The cast smuggles in a level, which must be gone from the body that is sent.
    expect(await watch({ battle_pass_info: { level: 3 } as object })).toBe(true);
    expect(session.server.received.map(({ body }) => body)).toEqual([
      { base_id: 11, type: 1, main_stage_double_reward_info: { battle_id } },
      { base_id: 11, type: 1, battle_pass_info: {} },
    ]);
  });

  test('that nobody watched, or wants any more, is not claimed', async () => {
    expect(await watch({}, undefined, async () => false)).toBe(false);
    expect(await watch({}, () => false)).toBe(false);
    expect(session.server.received).toEqual([]);
  });

  test('does not start when its reward could not be claimed', async () => {
    const show = vi.fn(async () => true);
    // Two purposes at once are refused, since a reward is claimed for one.
    expect(await watch({ shop_info: {}, battle_pass_info: {} }, undefined, show)).toBe('广告入口配置无效');
    session.store.updateAdvertisement({ list: [{ base_id: 11, times: 0 }] });
    expect(await watch({}, undefined, show)).toBe('今日广告次数已用完');
    // One advertisement is left again, so the refusals that follow come from the claims and not
    // from the count.
    session.store.updateAdvertisement({ list: [{ base_id: 11, times: 1 }] });
    session.store.activities.begin('task', 3);
    expect(await watch({}, undefined, show)).toBe(WAITING);
    // Drops the claim from the store, so that the strengthening is the only thing left to block.
    session.store.activities.invalidate();
    session.store.equipment.beginStrength('5', 'strengthen');
    expect(await watch({}, undefined, show)).toBe(WAITING);
    session.store.equipment.beginStrength('5', 'strength-ad');
    expect(await watch({ equip_strength_info: { id: decimalStringToLong('6') } }, undefined, show)).toBe(
      WAITING,
    );
    // Checked before the last call, which is the first that may play.
    expect(show).not.toHaveBeenCalled();
    expect(await watch({ equip_strength_info: { id } }, undefined, show)).toBe(true);
  });

  test('keeps other writes waiting while it plays, and is worth nothing after a lost connection', async () => {
    const watching = watch({}, undefined, advertisement);
    // Asking takes 20 ms and the advertisement 500, so it is still playing during both requests.
    // Only the mail reward waits; the skill upgrade goes through.
    expect(await ask('player_mail_reward')).toBe(WAITING);
    session.server.answers.skill_upgrade = () => ({ ret: 1 });
    expect(await ask('skill_upgrade')).toEqual({ ret: 1 });
    await watching;
    // The helper gives up watching after 20 ms, so the time for the advertisement to end and be
    // claimed has to pass here.
    await pass(600);
    const late = accountProtocol.watchAdvertisement(1, advertisement);
    // Attached before the drop, so that the rejection has a handler.
    const result = late.catch((error: Error) => error.message);
    session.server.socket!.drop();
    // Long enough for the advertisement to end as watched. It still fails, because it was started
    // in the session that was lost.
    await pass(600);
    expect(await result).toBe(LOST);
  });
});
