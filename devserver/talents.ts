/*
 * Sells random talent levels for gold and turns the dice of each draw into a draw level that sets
 * advanced talents to work. A draw leaves its dice open in `role.talents`; rerolls replace single
 * dice until a confirmation adds them to the draw level. While a draw is open, both a new draw and
 * a paid activation are refused, so a confirmation has to come between two draws.
 */
import { ResourceId } from '../src/core/config/constants';
import { text } from '../src/core/text/text';
import type { t_talent_draw } from '../src/net/schema/player';
import { amountOf, pay } from './goods';
import { type Handlers, refuseIf, required } from './requests';
import { type Role, randomInteger, randomOf } from './role';
import { constant, TABLES } from './tables';
import { countTask, TaskKind } from './tasks';

export interface TalentState {
  times: number;
  readonly levels: Map<number, number>;
  drawLevel: number;
  /** The last advanced talent that works; 0 for none. */
  advancedId: number;
  draw: { dice: number[]; rerolls: number } | null;
}

export const newTalents = (): TalentState => ({
  times: 0,
  levels: new Map(),
  drawLevel: 0,
  advancedId: 0,
  draw: null,
});

/**
 * The rate in ten-thousandths. The order of the roll does not matter: [5, 2, 5] is sorted to [2,
 * 5, 5] and compared as JSON text, so the table rows have to hold their dice ascending. A roll
 * without a row gets 10000, its plain sum.
 */
function rateOf(dice: readonly number[]): number {
  const sorted = JSON.stringify(dice.toSorted());
  return [...TABLES.diceRates.values()].find((row) => JSON.stringify(row.dice) === sorted)?.rate ?? 10000;
}

const drawRecord = ({ dice, rerolls }: NonNullable<TalentState['draw']>): t_talent_draw => ({
  dice_list: dice,
  reroll_times: rerolls,
  rate: rateOf(dice),
});

const levelList = ({ levels }: TalentState) => [...levels].map(([base_id, lv]) => ({ base_id, lv }));

/** What the next so many draws cost; nothing when there are not that many left. */
const drawPrice = ({ talents }: Role, count: number) => {
  // After 3 draws, five more need rows 4 to 8; a single missing row makes the whole price
  // undefined.
  const rows = Array.from({ length: count }, (_, index) => TABLES.talentCosts.get(talents.times + index + 1));
  return rows.includes(undefined) ? undefined : rows.flatMap((row) => row!.cost);
};

export const canLearnTalent = (role: Role) => {
  const price = drawPrice(role, 1);
  return !!price && price.every(({ id, num }) => amountOf(role, id) >= num);
};

/** Ends an open draw: its dice raise the draw level, and that may set advanced talents to work. */
export function confirmDraw({ talents }: Role): void {
  if (!talents.draw) return;
  const { dice } = talents.draw;
  const sum = dice.reduce((total, die) => total + die, 0);
  // Rounded down after the rate: a sum of 7 at a rate of 15000 gives 10.5, so the level rises by
  // 10.
  talents.drawLevel += Math.floor((sum * rateOf(dice)) / 10000);
  talents.draw = null;
  // `advancedId` moves inside the loop, so one confirmation can set several to work when the rows
  // come in ascending order of id.
  for (const { id, times, draw_lv } of TABLES.advancedTalents.values())
    if (id === talents.advancedId + 1 && talents.times >= times && talents.drawLevel >= draw_lv)
      talents.advancedId = id;
}

const advancedRecord = ({ talents }: Role) => ({
  draw_lv: talents.drawLevel,
  advanced_base_id: talents.advancedId,
});

export const talentHandlers = {
  talent_info: (role) => ({
    times: role.talents.times,
    list: levelList(role.talents),
    order_list: [...TABLES.talents.keys()],
    ...advancedRecord(role),
  }),

  talent_draw(role, { num = 0 }) {
    const { talents } = role;
    refuseIf(talents.draw, text('talent_finish_first'));
    refuseIf(num !== 1 && num !== 5, text('talent_no_draw'));
    const price = required(drawPrice(role, num), text(num === 1 ? 'talent_maxed' : 'talent_five_short'));
    pay(role, [{ id: ResourceId.Gold, num: price.reduce((sum, cost) => sum + cost.num, 0) }]);
    const base_ids = price.map(() => {
      // Filtered anew for each level, because the one before may have brought a talent to its
      // `max_lv`.
      const open = [...TABLES.talents.values()].filter(
        ({ id, max_lv }) => (talents.levels.get(id) ?? 0) < max_lv,
      );
      const { id } = randomOf(role.game, open);
      talents.levels.set(id, (talents.levels.get(id) ?? 0) + 1);
      return id;
    });
    talents.times += num;
    talents.draw = {
      dice: base_ids.map(() => randomInteger(role.game, 1, 6)),
      rerolls: num === 1 ? 1 : constant('talent_rerolls'),
    };
    countTask(role, TaskKind.LearnTalent, num);
    return { times: talents.times, list: levelList(talents), base_ids, draw: drawRecord(talents.draw) };
  },

  talent_reroll(role, { index = 0 }) {
    const draw = required(role.talents.draw, text('talent_no_draw'));
    // Requests number the dice from 1, so an omitted index looks at `dice[-1]` and is refused.
    refuseIf(draw.dice[index - 1] === undefined, text('talent_no_draw'));
    refuseIf(draw.rerolls === 0, text('talent_no_rerolls'));
    draw.dice[index - 1] = randomInteger(role.game, 1, 6);
    draw.rerolls--;
    return { draw: drawRecord(draw) };
  },

  talent_confirm(role) {
    // `confirmDraw` returns silently when no draw is open, so the request has to be refused here.
    required(role.talents.draw, text('talent_no_draw'));
    confirmDraw(role);
    return advancedRecord(role);
  },

  /** Diamonds make up for the points that the draw level lacks. */
  talent_activate(role) {
    const { talents } = role;
    refuseIf(talents.draw, text('talent_finish_first'));
    const next = required(TABLES.advancedTalents.get(talents.advancedId + 1), text('talent_advanced_maxed'));
    refuseIf(talents.times < next.times, text('talent_times_required', { times: next.times }));
    // A draw level of 22 where 30 is required costs 8 diamonds; a level that is high enough costs
    // 0.
    pay(role, [{ id: ResourceId.Diamond, num: Math.max(0, next.draw_lv - talents.drawLevel) }]);
    talents.drawLevel = Math.max(talents.drawLevel, next.draw_lv);
    talents.advancedId = next.id;
    return advancedRecord(role);
  },
} satisfies Handlers;
