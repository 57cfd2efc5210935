/*
 * Checks the skill view model against the real skill and buff tables, with a player whose snapshot
 * each test sets by hand. A call to `hero.set` changes the source, the model passes the new
 * snapshot on, and the tests read the record that the view model then publishes. Commands end in
 * the `sent` mock and toasts in `heard`, so a test can tell an order that went out from one that
 * was refused. Expected texts are the built-in Chinese ones, with their colour tags.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Context } from '../../core/serviceContainer';
import { HeardToasts } from '../../core/testing/heardToasts';
import buffs from '../../data/base_buff.json';
import skills from '../../data/base_skill.json';
import type { SkillPage } from '../../player/skillInventory';
import { settableSource } from '../testing/settableSource';
import { SkillViewModel } from './skillViewModel';
import { EMPTY_SKILLS, type SkillSnapshot } from './state/skillContracts';
import { buildSkillTree } from './state/skillTree';

const definitions = buildSkillTree(Object.values(skills), Object.values(buffs));

/**
 * Sums the levels into `used`, so a preset built here spends one point per level. `Object.entries`
 * turns the ids into strings; they are made numbers again because a `Map` would not find 10200
 * under '10200'.
 */
const page = (id: 1 | 2 | 3, levels: Record<number, number> = {}): SkillPage => ({
  id,
  used: Object.values(levels).reduce((sum, level) => sum + level, 0),
  levels: new Map(Object.entries(levels).map(([skill, level]) => [Number(skill), level])),
});

/** A player whose state the test sets, and a record of what was sent. */
function player() {
  const sent = vi.fn(async () => {});
  // Page 1 has spent 3 + 2 = 5 of 20 points, which leaves the 15 that a test below expects. Player
  // level 11 keeps stage 3 shut by one level, as it opens at 12.
  const snapshot: SkillSnapshot = {
    ...EMPTY_SKILLS,
    epoch: 1,
    ready: true,
    configured: true,
    totalPoints: 20,
    playerLevel: 11,
    definitions,
    pages: [page(1, { 10200: 3, 20100: 2 }), page(2), page(3)],
    equipmentLevels: { 10200: 2, 10300: 2 },
  };
  return { sent, ...settableSource(snapshot, sent) };
}

const heard = new HeardToasts();
/**
 * The same array that `heard` fills, so it is emptied through its length and not replaced.
 */
const toasts = heard.shown;
let hero: ReturnType<typeof player>;
let viewModel: SkillViewModel;
/**
 * A function, because every projection puts a new record in place; a stored one would go stale.
 */
const state = () => viewModel.state.value;

beforeEach(async () => {
  Context.getContainer().register(heard);
  toasts.length = 0;
  hero = player();
  viewModel = new SkillViewModel();
  viewModel.initialize(hero.source);
  // `initialize` starts a load and holds the model busy meanwhile. Without this wait a reset or
  // switch would be refused as pending.
  await vi.waitFor(() => expect(state().busy).toBe(false));
});

afterEach(() => {
  viewModel.dispose();
  Context.getContainer().unregister(heard);
});

describe('the window of a skill', () => {
  it('adds the levels of worn equipment to what was learned', () => {
    viewModel.selectSkill(10200);
    expect(state().detail).toMatchObject({
      title: '跳斩  (3/5) +2',
      titleRichText: '跳斩  (3/5) <color=#5A83F5>+2</color>',
      kind: '核心技能',
      cooldownRichText: '冷却时间：<color=#FFFFFF>8 秒</color>',
      level: 3,
      effectiveLevel: 5,
      action: '升级',
      canUpgrade: true,
    });
    expect(state().detail!.levels.map(({ level, learned }) => [level, learned])).toEqual(
      [2, 3, 4, 5].map((level) => [level, true]),
    );

    // Learned 3 plus 4 makes 7 effective levels. The cap of 5 holds for learning only, so the rows
    // for levels 6 and 7 are shown and marked `aboveCap`.
    hero.set({ equipmentLevels: { 10200: 4 } });
    const { levels } = state().detail!;
    expect(levels.map(({ aboveCap }) => aboveCap)).toEqual([false, false, false, false, true, true]);
    expect(levels[0]!.richText).toBe(
      'Lv.2  伤害倍率 <color=#6AE67C>195%</color>  /  施法距离 <color=#6AE67C>400</color>',
    );
  });

  // Skill 10300 has 2 levels from equipment in the snapshot, yet its title shows no bonus: worn
  // levels add nothing to a skill that was not learned.
  it.each<[number, object, number]>([
    [10300, { title: '冲锋  (0/5)', action: '学习', canUpgrade: false }, 4],
    [10711, { title: '破防  (0/1)', kind: '强化技能' }, 0],
    [20100, { title: '剑术精通  (2/5)', kind: '被动技能', cooldownRichText: '' }, 4],
  ])('shows skill %d without any', (id, expected, lines) => {
    viewModel.selectSkill(id);
    expect(state().detail).toMatchObject(expected);
    expect(state().detail!.levels).toHaveLength(lines);
  });

  it('closes with the page, and with another preset', () => {
    viewModel.selectSkill(10200);
    hero.set({ activePage: 2 });
    expect(state().detail).toBeNull();
    // Selected anew, since the change of preset has cleared the selection; otherwise hiding the
    // page would have nothing to close.
    viewModel.selectSkill(10200);
    viewModel.setVisible(false);
    expect(state().detail).toBeNull();
  });
});

describe('the page', () => {
  it('opens at the deepest skill learned in the highest open stage', () => {
    expect(state().focusSkillId).toBe(10200);
    hero.set({ pages: [page(1, { 10200: 1, 10220: 1, 10221: 1 }), page(2), page(3)] });
    expect(state().focusSkillId).toBe(10221);
    // Nothing learned up there yet: its first root.
    hero.set({ playerLevel: 16 });
    expect(state().focusSkillId).toBe(10600);
  });

  it('tells what is locked, and what can be given back', () => {
    const { sections, points, spent, showResetPassives } = state();
    expect({ points, spent, showResetPassives }).toEqual({
      points: '15',
      spent: '已投入 5 / 20',
      showResetPassives: true,
    });
    // A reset of stage k takes the stages above it too, so stage 1 can be reset although the only
    // active skill learned stands in stage 2. The passives, stage -1, count by themselves.
    expect(sections.map(({ stage, locked, canReset }) => [stage, locked, canReset])).toEqual([
      [1, false, true],
      [2, false, true],
      [3, true, false],
      [4, true, false],
      [5, true, false],
      [-1, false, true],
    ]);
    expect(sections[2]!.hintRichText).toBe('玩家<color=#E75E5E>12</color>级解锁');
  });

  it('keeps its sections while only the selection changes', () => {
    const { sections } = state();
    viewModel.selectSkill(10200);
    expect(state().sections).toBe(sections);
    // Even an empty change yields a new snapshot, and the sections are remembered by snapshot and
    // busy flag.
    hero.set({});
    expect(state().sections).not.toBe(sections);
  });
});

describe('a reset', () => {
  it('is asked about first, and runs once', async () => {
    viewModel.requestReset(2);
    const { sequence } = state().confirmation!;
    // An answer to an older question has another number and must do nothing.
    viewModel.confirm(sequence - 1);
    expect(hero.sent).not.toHaveBeenCalled();
    viewModel.confirm(sequence);
    // The first answer has cleared the question, so the second finds none and sends nothing.
    viewModel.confirm(sequence);
    expect(hero.sent.mock.calls).toEqual([[{ kind: 'reset', page: 1, stage: 2 }]]);
    expect(state().confirmation).toBeNull();
  });

  it('is forgotten with its preset', () => {
    viewModel.requestReset(-1);
    const { sequence } = state().confirmation!;
    hero.set({ activePage: 2 });
    viewModel.confirm(sequence);
    expect(hero.sent).not.toHaveBeenCalled();
  });

  it('needs something to give back', () => {
    // The deepest active skill learned stands in stage 2, so nothing counts from stage 3 up.
    viewModel.requestReset(3);
    expect(toasts).toEqual(['当前没有可重置的加点']);
  });
});

it('switches presets, but not to the one that holds, and not while something is under way', () => {
  viewModel.switchPage(1);
  expect(hero.sent).not.toHaveBeenCalled();
  viewModel.switchPage(2);
  // The switch before has made the model busy at once, with no await in between, so this one is
  // refused with a toast.
  viewModel.switchPage(3);
  expect(hero.sent.mock.calls).toEqual([[{ kind: 'switch', page: 2 }]]);
  expect(toasts).toEqual(['正在同步…']);
});
