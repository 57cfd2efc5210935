/*
 * Drives the model and its real data source against a simulated server while time stands still,
 * and looks at toasts, requests and state. `begin` logs in, sets up the model and empties the list
 * of received requests, so that a test sees only what its own commands cause. Time moves only
 * through `pass`, which is why commands are started without waiting for them.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { intToLong } from '../../../base/longValue';
import { silenceConsole } from '../../../core/testing/silenceConsole';
import { pass, stopTime } from '../../../net/testing/fakeTime';
import { startGrowthSession } from '../../testing/growthSession';
import type { TalentCommand } from './talentContracts';
import { createTalentDataSource } from './talentDataSource';
import { TalentModel } from './talentModel';

/**
 * Both are set by `begin` and not before each test, yet `afterEach` uses them, so each test has to
 * call it.
 */
let session: ReturnType<typeof startGrowthSession>;
let model: TalentModel;

beforeEach(() => {
  // Comes before the session starts, so that its timers are already the fake ones.
  stopTime();
  silenceConsole();
});

afterEach(() => {
  model.dispose();
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * The fields that `begin` does not take out by name go straight into the server's `talent_info`
 * answer, hence their spelling.
 */
interface Given {
  readonly times?: number;
  readonly draw_lv?: number;
  readonly advanced_base_id?: number;
  readonly gold?: number;
  readonly gems?: number;
  /** An open draw. */
  readonly dice?: readonly number[];
  readonly rerolls?: number;
}

async function begin({ gold = 1e6, gems = 1000, dice, rerolls = 1, ...info }: Given): Promise<void> {
  session = startGrowthSession();
  Object.assign(session.server.answers, {
    talent_info: () => ({ order_list: [4, 1], list: [{ base_id: 4, lv: 3 }], ...info }),
    resource_info: () => ({
      list: [
        { id: 101, num: intToLong(gold) },
        { id: 102, num: intToLong(gems) },
      ],
    }),
    talent_draw: () => ({ times: 1, base_ids: [4], draw: { dice_list: [6], reroll_times: 1, rate: 10000 } }),
    talent_confirm: () => ({ draw_lv: 6 }),
  });
  // Not awaited: the login gets on only while `pass` moves the time.
  void session.login();
  await pass(100);
  model = new TalentModel();
  model.initialize(createTalentDataSource());
  await pass(20);
  // Pushed after the model is set up, so the open draw reaches it as a message from the server.
  if (dice)
    session.server.push('talent_draw', {
      times: info.times,
      draw: { dice_list: [...dice], reroll_times: rerolls },
    });
  await pass(20);
  // Drops the requests of login and setup, or the counts below would include them.
  session.server.received.length = 0;
}

const DRAW = { kind: 'draw', count: 1 } as const;
const DRAW_FIVE = { kind: 'draw', count: 5 } as const;
const CONFIRM = { kind: 'confirm' } as const;
const ACTIVATE = { kind: 'activate' } as const;
const reroll = (index: number) => ({ kind: 'reroll', index }) as const;

// The cases sit on both sides of a limit. One draw costs 60 gold and five cost 323. Of 5000 draws,
// 4996 leave four, enough for one but not for five. An open draw needs one or five dice with faces
// from 1 to 6, so [1, 2, 3] and [7] count as none. From draw level 40 to the required 100, 60 gems
// are missing, so 59 are too few.
it.each<[string, TalentCommand, Given]>([
  ['', DRAW, { gold: 60 }],
  ['金币不足', DRAW, { gold: 59 }],
  ['', DRAW_FIVE, { gold: 323 }],
  ['金币不足', DRAW_FIVE, { gold: 322 }],
  ['剩余可学习次数不足5次，请使用单次学习', DRAW_FIVE, { times: 4996 }],
  ['', DRAW, { times: 4996 }],
  ['普通天赋已全部满级', DRAW, { times: 5000 }],
  ['请先完成本次学习', DRAW, { dice: [1] }],
  ['没有待确认的学习结果', CONFIRM, {}],
  ['没有待确认的学习结果', CONFIRM, { dice: [1, 2, 3] }],
  ['没有待确认的学习结果', CONFIRM, { dice: [7] }],
  ['没有待确认的学习结果', reroll(2), { dice: [1] }],
  ['重掷次数已用完', reroll(1), { dice: [1], rerolls: 0 }],
  ['', reroll(1), { dice: [1] }],
  ['抽取次数需达到10次', ACTIVATE, { times: 9 }],
  ['', ACTIVATE, { times: 10, draw_lv: 40, gems: 60 }],
  ['钻石不足', ACTIVATE, { times: 10, draw_lv: 40, gems: 59 }],
  ['已达到激活条件，请刷新天赋数据', ACTIVATE, { times: 10, draw_lv: 100 }],
  ['高级天赋已全部激活', ACTIVATE, { times: 5000, advanced_base_id: 500 }],
])('says "%s" to %j with %j', async (reason, command, given) => {
  await begin(given);
  void model.execute(command);
  await pass(5);
  expect(session.toasts).toEqual(reason ? [reason] : []);
  // A refusal comes from the model alone, so nothing may reach the server.
  expect(session.server.received).toHaveLength(reason ? 0 : 1);
});

describe('a draw', () => {
  it('is open until it is confirmed, and then the talents are read again', async () => {
    await begin({});
    void model.execute(DRAW);
    // Comes while the first is still under way and is met with the pending toast; `talent_draw`
    // therefore appears only once below.
    void model.execute(DRAW);
    await pass(20);
    expect(session.toasts).toEqual(['请求中…']);
    expect(model.state.value).toMatchObject({ drawnIds: [4], draw: { dice: [6] }, drawSequence: 1 });
    void model.execute(CONFIRM);
    await pass(50);
    expect(session.server.namesReceived()).toEqual(['talent_draw', 'talent_confirm', 'talent_info']);
    expect(model.state.value).toMatchObject({ ready: true, drawnIds: [], draw: null });
  });

  it('is gone with the connection, without a word', async () => {
    await begin({ dice: [3] });
    // Leaves the reroll unanswered, so that it is still open when the connection drops.
    Object.assign(session.server.answers, { talent_reroll: () => 'silence' });
    void model.execute(reroll(1));
    await pass(5);
    session.server.socket!.drop();
    await pass(5);
    expect(model.state.value.draw).toBeNull();
    // The request that never ended must not keep the model locked.
    expect(model.busy.value).toBe(false);
    expect(session.toasts).toEqual([]);
  });
});
