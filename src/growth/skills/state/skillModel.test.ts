/*
 * Runs the skill model with its real data source against a simulated server, with time standing
 * still until `pass` moves it. Each test starts logged in, with tables and skills loaded and the
 * list of received requests emptied. An order then shows its result in three places: the toasts,
 * the requests the server received, and the state of the model. The tests cover refusals, the
 * refresh after a change, broken lines and the levels from equipment.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { decimalStringToLong, intToLong } from '../../../base/longValue';
import { silenceConsole } from '../../../core/testing/silenceConsole';
import { pass, stopTime } from '../../../net/testing/fakeTime';
import { startGrowthSession } from '../../testing/growthSession';
import type { SkillCommand } from './skillContracts';
import { createSkillDataSource } from './skillDataSource';
import { SkillModel } from './skillModel';

let session: ReturnType<typeof startGrowthSession>;
let model: SkillModel;

/**
 * Only page 1 gets skills and used points. `used` is given separately, not summed, so a test can
 * claim any number of spent points.
 */
const pages = (levels: Record<number, number>, used = 0) =>
  [1, 2, 3].map((page_id) => ({
    page_id,
    used_points: page_id === 1 ? used : 0,
    skill_list: page_id === 1 ? Object.entries(levels).map(([id, lv]) => ({ id: Number(id), lv })) : [],
  }));

beforeEach(async () => {
  stopTime();
  silenceConsole();
  session = startGrowthSession();
  // 7 of 9 points are spent, so 2 are free and an upgrade is not refused for lack of points.
  Object.assign(session.server.answers, {
    skill_info: () => ({ page_id: 1, page_list: pages({ 10100: 2, 20100: 5 }, 7) }),
    resource_info: () => ({ list: [{ id: 999, num: intToLong(9) }] }),
  });
  // Not awaited, since the login goes on only as `pass` moves the time.
  void session.login();
  await pass(100);
  model = new SkillModel();
  model.initialize(createSkillDataSource());
  await pass(20);
  expect(model.state.value.configured).toBe(true);
  // Drops the requests of login and loading, so that the tests see just their own.
  session.server.received.length = 0;
});

afterEach(() => {
  model.dispose();
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

async function order(command: SkillCommand): Promise<void> {
  // Not awaited either: a command that the server never answers would hold up the test.
  void model.execute(command);
  await pass(20);
}

describe('a command that cannot succeed is told, not sent', () => {
  // Skill 20100 is at its cap with level 5, and 7 is no skill of the tree. Page 2 is empty, page 1
  // has nothing active from stage 2 up, and 1.5 is no stage. The checks run locally, so the server
  // receives nothing in any case.
  it.each<[SkillCommand, string]>([
    [{ kind: 'upgrade', page: 1, skill: 20100 }, '已满级'],
    // Player level 9 of 10, no parent, and the root of the same group is free.
    [{ kind: 'upgrade', page: 1, skill: 10210 }, '阶段未解锁：需玩家等级 10 级（当前 9 级）'],
    [{ kind: 'upgrade', page: 1, skill: 10111 }, '未学习前置技能：烈焰重击'],
    [{ kind: 'upgrade', page: 1, skill: 7 }, '技能配置异常，请稍后重试'],
    [{ kind: 'reset', page: 2, stage: 0 }, '当前没有可重置的加点'],
    [{ kind: 'reset', page: 1, stage: 2 }, '当前没有可重置的加点'],
    [{ kind: 'reset', page: 1, stage: 1.5 }, '当前没有可重置的加点'],
    [{ kind: 'switch', page: 4 }, '技能数据尚未就绪，请联网后刷新'],
  ])('%j', async (command, reason) => {
    await order(command);
    expect(session.toasts).toEqual([reason]);
    expect(session.server.received).toEqual([]);
  });

  it('names the rival of the group, and the lack of points last', async () => {
    // All 9 points are spent now. Skill 10120 would fail for that as well, but its toast names the
    // rival, so the group is checked before the points. Skill 10110 is learned already and has no
    // rival, which leaves the points as the reason.
    session.server.push('skill_update', {
      page_list: [{ ...pages({ 10100: 2, 10110: 1 })[0], used_points: 9 }],
    });
    await pass(20);
    await order({ kind: 'upgrade', page: 1, skill: 10120 });
    await order({ kind: 'upgrade', page: 1, skill: 10110 });
    expect(session.toasts).toEqual(['同组已选择「烈焰重击」，请先重置', '技能点不足']);
  });
});

describe('after a change', () => {
  const upgrade: SkillCommand = { kind: 'upgrade', page: 1, skill: 10100 };
  // Makes an answer that first pushes the given page and then reports success, so the push is on
  // its way ahead of the answer.
  const pushes = (page: number) => () => {
    session.server.push('skill_update', {
      page_list: [{ page_id: page, skill_list: [{ id: 10100, lv: 3 }] }],
    });
    return { ret: 1 };
  };

  // A push counts only if it replaced the record of the page that was changed; one for page 2 says
  // nothing about page 1, so the skills are asked for again.
  it.each([
    ['the changed page was not pushed', () => ({ ret: 1 }), ['skill_upgrade', 'skill_info']],
    ['another page was pushed', pushes(2), ['skill_upgrade', 'skill_info']],
    ['the page was pushed', pushes(1), ['skill_upgrade']],
  ] as const)('asks for the skills only when needed: %s', async (_, answer, expected) => {
    Object.assign(session.server.answers, { skill_upgrade: answer });
    await order(upgrade);
    // Leaves time for the `skill_info` request, which goes out only after the upgrade was
    // answered.
    await pass(20);
    expect(session.server.namesReceived()).toEqual(expected);
    expect(model.state.value.pending).toBe(false);
    expect(session.toasts).toEqual([]);
  });

  it('keeps the page when the server does not switch', async () => {
    // The answer names page 2 but reports failure with `ret` 0, so the preset must stay at 1.
    Object.assign(session.server.answers, { skill_switch: () => ({ ret: 0, page_id: 2 }) });
    await order({ kind: 'switch', page: 2 });
    expect(session.toasts).toEqual(['请求未成功，请稍后重试']);
    expect(model.state.value.activePage).toBe(1);
  });

  it('refuses a second one meanwhile, and forgets the first when the line breaks', async () => {
    Object.assign(session.server.answers, { skill_upgrade: () => 'silence' });
    await order(upgrade);
    await order({ kind: 'switch', page: 2 });
    expect(session.toasts).toEqual(['正在同步…']);
    // The broken line ends the session. The first command is dropped without a toast of its own,
    // and the model is free again.
    session.server.socket!.drop();
    await pass(20);
    expect(model.operation.value.busy).toBe(false);
    expect(session.toasts).toEqual(['正在同步…']);
  });
});

it('counts the levels that worn equipment grants, once a piece', async () => {
  const piece = (id: string, base_id: number, ...args: number[]) => ({
    id: decimalStringToLong(id),
    affix_list: [{ base_id, args: args.map(intToLong) }],
  });
  // 10101 and 40101 grant levels; args are the skill and the levels.
  const worn = [piece('5', 10101, 10100, 2), piece('5', 10101, 10100, 2), piece('6', 10101, 10100, 1)];
  // Left out in turn: three arguments where two are needed, a skill that is not in the tree, and a
  // grant of 0 levels.
  const ignored = [piece('7', 10101, 10100, 3, 1), piece('8', 10101, 101, 1), piece('9', 10101, 10100, 0)];
  const { equipment } = session.store;
  equipment.applyInfo({ list: [...worn, ...ignored, piece('10', 10101, 10200, 1)] });
  // Piece 10 is listed but not worn, so skill 10200 gains nothing. Piece 5 is listed twice and
  // counts once: 2 + 1 = 3.
  equipment.updateWorn(['5', '6', '7', '8', '9'].map((id) => ({ id: decimalStringToLong(id) })));
  model.refresh();
  expect(model.state.value.equipmentLevels).toEqual({ 10100: 3 });
});
