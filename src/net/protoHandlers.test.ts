import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { decimalStringToLong } from '../base/longValue';
import { EventTrigger, GameEvent } from '../core/events';
import { accountProtocol } from './accountProtocol';
import { ActivityProtoHandler } from './activityProtoHandler';
import { ItemProtoHandler } from './itemProtoHandler';
import { PlayerProtoHandler } from './playerProtoHandler';
import { dispatchProtocolMessage } from './protocolRuntime';
import { type ProtocolName, ProtoRegistry, type ReplyBody, s2c_proto_id } from './protocolTable';
import { type ProtoHandler, ProtoHandlerMgr } from './protoHandlerMgr';
import { pass, stopTime } from './testing/fakeTime';
import { startTestSession, type TestSession } from './testing/testSession';

let session: TestSession;
let warnings: unknown[][];

beforeEach(async () => {
  stopTime();
  warnings = [];
  for (const level of ['debug', 'info', 'warn', 'error'] as const) {
    // Console output is kept quiet and collected line by line, so that a test can look at the last
    // warning.
    vi.spyOn(console, level).mockImplementation((...line) => void warnings.push(line));
  }
  session = startTestSession();
});

afterEach(() => {
  // The session ends while console and clock are still replaced, so what it logs on its way out
  // stays out of the test output.
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

async function enterGame() {
  // Not awaited, since the login cannot go on until pass moves the stopped time.
  void session.login();
  await pass(100);
  // Emptied in place: the session keeps writing to this same array. Tests thus start without the
  // events of the login.
  session.events.length = 0;
}

/** Handles a message as if it had just been decoded. */
function hear<N extends ProtocolName>(name: N, body: ReplyBody<N>, code = 0, message = ''): boolean {
  // Whatever a test reads from events afterwards belongs to the last message heard.
  session.events.length = 0;
  return dispatchProtocolMessage(s2c_proto_id[`s2c_${name}`], body, code, message);
}

const reward = { base_id: 101, num: decimalStringToLong('5') };

describe('the registry', () => {
  test('every message about the player but two has one handler', () => {
    const ids = [new PlayerProtoHandler(), new ItemProtoHandler(), new ActivityProtoHandler()].map(
      (handler) => handler.getProtoIds(),
    );
    // These follow the order of the handler's table, from red_point_info with 11081 to gm_code
    // with 11001, not the order of the numbers.
    expect(ids[0]!.slice(0, 8)).toEqual([11081, 11082, 11071, 11072, 11091, 11092, 11093, 11001]);
    const handled = ids.flat();
    // indexOf finds the first place of an id, so an id claimed by two handlers would show up here
    // at its second place.
    expect(handled.filter((id, index) => handled.indexOf(id) !== index)).toEqual([]);
    // The login and the battles have handlers of their own.
    const expected = ProtoRegistry.entries.filter(({ id }) => id > 11000 && id < 14000);
    // A new message in this range fails the test until a handler takes it or it is named here.
    expect(expected.filter(({ id }) => !handled.includes(id)).map(({ name }) => name)).toEqual([
      'privilege_info',
      'privilege_update',
    ]);
  });

  test('an error is shown unless its handler has dealt with it', () => {
    // Used up one per call: true settles the error, 1 does not because the manager compares with
    // true itself, and the exception counts as unsettled. The call with id 3 takes none, as it has
    // no handler.
    const answers: unknown[] = [true, 1, new Error('broken')];
    const destroy = vi.fn();
    const handler: ProtoHandler = {
      getProtoIds: () => [1, 2],
      onMessage: () => {
        const answer = answers.shift();
        if (answer instanceof Error) throw answer;
        return answer as boolean;
      },
      destroy,
    };
    ProtoHandlerMgr.register(handler);
    expect(ProtoHandlerMgr.dispatch(1, {}, 4, 'settled')).toBe(true);
    expect(ProtoHandlerMgr.dispatch(1, {}, 4, ' not settled ')).toBe(true);
    expect(ProtoHandlerMgr.dispatch(2, {}, 4)).toBe(true);
    expect(ProtoHandlerMgr.dispatch(3, {}, 5, 'nobody')).toBe(false);
    // The settled error is absent. The others appear trimmed, as the bare code when there is no
    // message, and even when the id has no handler.
    expect(session.toasts).toEqual(['not settled', '[errorCode]4', 'nobody']);
    // The copy takes over id 2 and has no destroy, while the first handler keeps id 1. Clearing
    // must therefore call destroy for the first and pass over the copy.
    ProtoHandlerMgr.register({ ...handler, destroy: undefined, getProtoIds: () => [2] });
    expect(warnings.at(-1)).toEqual(['[ProtoHandlerMgr]', '协议号 2 被重复注册，将覆盖旧处理器']);
    ProtoHandlerMgr.clear();
    expect(destroy).toHaveBeenCalledTimes(1);
  });
});

describe('the player', () => {
  test('what belongs to a session waits for one', () => {
    const talents = { times: 3 };
    // No login has taken place, so the message is dropped, yet it counts as dealt with. The same
    // holds for the next one, whose error 5 must bring no toast.
    expect(hear('talent_info', talents)).toBe(true);
    expect(dispatchProtocolMessage(s2c_proto_id.s2c_red_point_info, {}, 5)).toBe(true);
    expect(session.store.talents.ready).toBe(false);
    // This message is not bound to a session, so it is stored and announced even now.
    hear('skill_info', { page_id: 2, page_list: [1, 2, 3].map((page_id) => ({ page_id })) });
    expect([session.store.skills.activePage, session.events]).toEqual([2, [GameEvent.SkillInfoUpdate]]);
    expect(session.toasts).toEqual([]);
  });

  test('a kick ends the session with its reason, once', async () => {
    await enterGame();
    const reasons: unknown[] = [];
    const stop = EventTrigger.subscribe(
      [GameEvent.ReloginRequested],
      (request) => void reasons.push(request),
    );
    // The blank reason must give way to the general text. The second kick and the late player_info
    // must then change nothing.
    hear('kick_player', {}, 0, '  ');
    hear('kick_player', {}, 0, 'again');
    hear('player_info', { name: 'late' });
    stop();
    expect(reasons).toEqual([{ reason: '你已被服务器断开连接，请重新登录' }]);
    expect(session.calls).toContain('block 你已被服务器断开连接，请重新登录');
    // Still the name from before the kick, not 'late'.
    expect(session.store.playerModel.nickName).toBe('Ilse');
  });

  test('a new name closes its dialog, a blank one does nothing', () => {
    hear('player_modify_name', { name: '  ' });
    expect([session.toasts, session.calls]).toEqual([[], []]);
    // The name is stored trimmed, and the negative timestamp is raised to 0.
    hear('player_modify_name', { name: ' Mo ', next_modify_name_timestamp: -4 });
    expect(session.store.playerModel).toMatchObject({ nickName: 'Mo', setNameTimestamp: 0 });
    expect([session.toasts, session.calls]).toEqual([['改名成功'], ['close ReNameView']]);
  });

  test('a confirmed draw asks for the talents again before it answers', async () => {
    await enterGame();
    hear('talent_draw', { times: 1, base_ids: [3], draw: { dice_list: [4], rate: 10000 } });
    // Forgets the requests of the login, so that only the confirmation and what follows it are
    // counted.
    session.server.received.length = 0;
    session.server.answers.talent_info = () => ({ times: 1, draw_lv: 4 });
    session.server.answers.talent_confirm = () => ({ draw_lv: 4 });
    // Reads ready at the moment the confirmation is answered. It must be false, because the
    // talents asked for again have not arrived yet.
    const confirmed = accountProtocol.request('talent_confirm', {}).then(() => session.store.talents.ready);
    await pass(20);
    expect(await confirmed).toBe(false);
    expect(session.server.namesReceived()).toEqual(['talent_confirm', 'talent_info']);
    // By now the second answer is in: the talents are ready once more, at level 4, and the
    // confirmed draw is gone.
    expect(session.store.talents).toMatchObject({ ready: true, drawLevel: 4, draw: null });
  });
});

describe('items', () => {
  const purchase = { productId: 9, count: 1, chest: true, advertisement: false };

  test('a purchase ends with its rewards, or with the reason', async () => {
    await enterGame();
    const results: unknown[] = [];
    const stop = EventTrigger.subscribe(
      [GameEvent.ShopPurchaseResult],
      (result) => void results.push(result),
    );
    session.store.shop.begin(purchase);
    hear('shop_buy', { reward_list: [reward] });
    // The shop is announced twice: once when the purchase is finished, and again after the request
    // has been completed.
    expect(session.events).toEqual([
      GameEvent.ShopPurchaseResult,
      GameEvent.ShopInfoUpdate,
      GameEvent.ShopInfoUpdate,
    ]);
    // A purchase by advertisement is finished by the advertisement's reply. As that reply has no
    // reward_list, its rewards are an empty list.
    session.store.shop.begin({ ...purchase, advertisement: true });
    hear('advertisement_reward', { ret: 1, total_times: 4 });
    session.store.shop.begin(purchase);
    // Error 3 comes without a message, so the failure takes the general text. No result is sent,
    // which is why only two are expected below.
    hear('shop_buy', {}, 3);
    stop();
    expect(results).toEqual([
      { ...purchase, rewards: [reward] },
      { ...purchase, advertisement: true, rewards: [] },
    ]);
    expect(session.store.shop).toMatchObject({ pending: null, failure: '请求未成功，请稍后重试' });
    expect(session.store.playerModel.advertisement.totalTimes).toBe(4);
  });

  test('a strengthening ends when reply, piece and price have come, or with an error', async () => {
    await enterGame();
    const { equipment } = session.store;
    // Three things must come before this ends: the changed piece, the reply and the price. They
    // are sent one by one, and the empty resource_update is enough for the price.
    equipment.beginStrength('5', 'strengthen');
    hear('equip_update', { update_list: [{ id: decimalStringToLong('5'), strength_lv: 1 }] });
    hear('equip_strength', { ret: 1 });
    expect(equipment.strengthPending).toMatchObject({ receipt: true, item: true, resource: false });
    hear('resource_update', {});
    expect(equipment.strengthPending).toBeNull();

    equipment.beginStrength('5', 'strength-ad');
    // An error for the plain strengthening must not end the one by advertisement. The reply with
    // ret 0 does, although it carries no error code.
    hear('equip_strength', {}, 3);
    expect(equipment.strengthPending).not.toBeNull();
    hear('advertisement_reward', { ret: 0 });
    expect(equipment.strengthPending).toBeNull();
    // One event only: the mirror leaves a refused advertisement alone, so this comes from the item
    // handler.
    expect(session.events).toEqual([GameEvent.EquipmentInfoUpdate]);
  });

  test('a lock changes only with its reply', async () => {
    await enterGame();
    const { equipment } = session.store;
    // The refusal is tried first on the same piece, so undefined shows that it left the lock
    // untouched. Both replies clear what was pending.
    const locked = [0, 1].map((ret) => {
      equipment.lockPending = { id: '5', locked: true };
      hear('equip_lock_or_unlock', { ret });
      return [equipment.lockPending, equipment.list[0]!.is_locked];
    });
    expect(locked).toEqual([
      [null, undefined],
      [null, true],
    ]);
  });
});

test('a claimed day is settled by its reply and its new state, its rewards are announced', async () => {
  await enterGame();
  const { activities } = session.store;
  activities.begin('sign', 1);
  hear('seven_day_sign_reward', { reward_list: [reward] });
  expect(session.events).toEqual([GameEvent.ActivityRewardResult, GameEvent.ActivityInfoUpdate]);
  // The reply alone is only noted as a receipt; the claim stays pending until the new state of the
  // day arrives.
  expect(activities.pending).toMatchObject({ receipt: true });
  hear('seven_day_sign_update', { list: [{ base_id: 1, status: 3 }] });
  expect(activities.pending).toBeNull();
  activities.begin('task', 4);
  // A refusal with ret 0 ends the claim at once, without waiting for a new state.
  hear('battle_pass_task_reward', { ret: 0 });
  expect(activities.pending).toBeNull();
  activities.begin('level-ad', 0);
  hear('advertisement_reward', { ret: 1 });
  // The claim by advertisement is settled by the item handler, which sends this event after the
  // request is completed.
  expect(session.events.at(-1)).toBe(GameEvent.ActivityInfoUpdate);
  hear('battle_pass_progress_update', { period: 2, lv: 1 });
  // After the progress of period 2 nothing is pending, and the pass is no longer ready and holds
  // no rewards.
  expect([activities.pending, activities.passReady, activities.pass.reward_list]).toEqual([null, false, []]);
});
