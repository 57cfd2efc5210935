/*
 * Checks the talent view model together with the shipped configuration tables. Each test gets a
 * fresh player whose snapshot can be changed with hero.set, and reads the outcome from the single
 * state record. The text helpers are tested directly, without a view model.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import attributes from '../../data/base_attr.json';
import advanced from '../../data/base_talent_advanced.json';
import talents from '../../data/base_talent_draw.json';
import costs from '../../data/base_talent_draw_cost.json';
import { settableSource } from '../testing/settableSource';
import { EMPTY_TALENTS, type TalentSnapshot } from './state/talentContracts';
import { readTalentTables } from './state/talentTables';
import { formatTalentCost, formatTalentValue, talentCombinationKey } from './talentTexts';
import { TalentViewModel } from './talentViewModel';

/**
 * The data files are keyed by id, hence Object.values. Since readTalentTables throws on a bad row,
 * broken data stops the whole suite here, before any test runs.
 */
const tables = readTalentTables(
  Object.values(talents),
  Object.values(costs),
  Object.values(advanced),
  Object.values(attributes),
);

/**
 * Talent 4 is learned, 9 is known but at level 0, and 99 has no definition, which covers the three
 * cases that the list of cells must tell apart.
 */
function player() {
  const snapshot: TalentSnapshot = {
    ...EMPTY_TALENTS,
    ...tables,
    epoch: 2,
    ready: true,
    configured: true,
    times: 12,
    drawLevel: 100,
    levels: new Map([[4, 7]]),
    order: [4, 9, 99],
    gold: 1000,
    gems: 0,
  };
  return settableSource(snapshot);
}

let hero: ReturnType<typeof player>;
let viewModel: TalentViewModel;
const state = () => viewModel.state.value;

beforeEach(async () => {
  hero = player();
  viewModel = new TalentViewModel();
  viewModel.initialize(hero.source);
  // Gives work that initialize has queued as a microtask its turn before a test reads the state.
  await Promise.resolve();
});
afterEach(() => viewModel.dispose());

// The second column serves only the title of the test. The dice are mostly unsorted, because the
// order must not matter.
it.each([
  [[4], '单次学习', 'talent_single_dice'],
  [[6, 6, 6, 6, 6], '五同', 'talent_five_kind'],
  [[2, 6, 6, 6, 6], '四同', 'talent_four_kind'],
  [[2, 2, 5, 5, 5], '三同加一对', 'talent_full_house'],
  [[3, 5, 3, 3, 1], '三同', 'talent_three_kind'],
  [[1, 1, 2, 2, 3], '两对', 'talent_two_pairs'],
  [[4, 4, 1, 2, 6], '一对', 'talent_pair'],
  [[6, 2, 3, 4, 5], '顺子', 'talent_straight'],
  [[1, 2, 3, 4, 6], '散点', 'talent_scattered'],
])('reads %j as %s', (dice, _, key) => {
  expect(talentCombinationKey(dice)).toBe(key);
});

it('writes values and prices short', () => {
  expect([100, 250, 1500].map((value) => formatTalentValue(value, true))).toEqual(['1%', '2.5%', '15%']);
  // The pair 9999 and 10000 marks the border where the short form begins.
  expect([null, 9999, 10000, 82215].map(formatTalentCost)).toEqual(['--', '9999', '10k', '82.2k']);
});

describe('a draw of five', () => {
  // Runs after the outer beforeEach, so it changes a player that the view model already follows.
  beforeEach(() =>
    hero.set({
      drawnIds: [4, 9, 4, 99],
      levels: new Map([
        [4, 7],
        [9, 1],
      ]),
      draw: { dice: [3, 5, 3, 3, 1], rerollTimes: 2, rate: 15000 },
      drawSequence: 8,
    }),
  );

  it('counts the points up to the level that the server will give', () => {
    expect(state().draw).toMatchObject({
      key: '2:8',
      previewLevel: '122',
      arrivalLevels: ['104', '112', '116', '121', '122'],
      level: '100',
      gain: '+22点',
      combination: '三同! ×1.5倍!',
      remaining: '2/3',
    });
  });

  it('shows a talent that came twice at both of its levels', () => {
    // Id 99 was drawn too but has no definition, so three cards remain of four.
    expect(state().draw!.cells.map(({ id, level }) => [id, level])).toEqual([
      [4, 'Lv.6'],
      [9, 'Lv.1'],
      [4, 'Lv.7'],
    ]);
  });

  it('has a new revision with other dice only', () => {
    const { revision } = state().draw!;
    // A change of gold leaves the draw object as it was, so the dice count as unchanged. The next
    // call brings a new object but no new sequence: the revision rises and the key stays.
    hero.set({ gold: 5 });
    expect(state().draw!.revision).toBe(revision);
    hero.set({ draw: { dice: [3, 5, 3, 3, 6], rerollTimes: 1, rate: 15000 } });
    expect(state().draw).toMatchObject({ revision: revision + 1, key: '2:8' });
  });
});

it('lists known talents in the order of the server, with quality and value', () => {
  // Level 7 at 80 per level gives +560. Talent 9 shows its percent sign even at level 0, and 99 is
  // left out.
  expect(state().cells).toEqual([
    { id: 4, name: '生命值', icon: 'tianfu_9', level: 'Lv.7', value: '+560', quality: 1, learned: true },
    {
      id: 9,
      name: '移动速度加成',
      icon: 'tianfu_204',
      level: 'Lv.0',
      value: '+0%',
      quality: 0,
      learned: false,
    },
  ]);
});

// The strip shows four at once, so 496 is the last offset for 500 talents. Both 499 and 500 end
// there, and talent 1 is already at the left edge with offset 0.
it.each([
  [0, 0],
  [1, 0],
  [499, 496],
  [500, 496],
])('begins the strip so that advanced talent %d is in sight', (advancedId, offset) => {
  const { advancedFocus } = state();
  hero.set({ advancedId });
  expect(state().advancedOffset).toBe(offset);
  // Setting 0 changes nothing for this player, so the strip is not sent anywhere; any other id
  // raises the focus once.
  expect(state().advancedFocus - advancedFocus).toBe(advancedId === 0 ? 0 : 1);
});

it('opens the window of a learned talent, and closes it with the page', () => {
  viewModel.select(9);
  expect(state().detail).toBeNull();
  viewModel.select(4);
  expect(state().detail).toMatchObject({
    title: '生命值',
    description: '每次抽中提升1级，属性增加80\n最高等级：500',
  });
  viewModel.setVisible(false);
  expect(state().detail).toBeNull();
  // Showing the page again must not bring the window back, because hiding it dropped the selection
  // and not just the view of it.
  viewModel.setVisible(true);
  expect(state().detail).toBeNull();
});
