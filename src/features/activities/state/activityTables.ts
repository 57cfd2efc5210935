/*
 * Loads four configuration tables side by side, then the presentation of the items their rewards
 * name, so that the maps can be read afterwards without waiting. The row types list just the
 * columns used here, and reward columns stay `unknown` because `goodsOf` interprets them.
 * `rewardItems` turns one such column into cells with the help of the loaded `items` map.
 */
import type { ItemCellData, ItemPresentation } from '../../../core/items';
import { onceForTables } from '../../../core/tableReader';
import { byId, goodsOf } from '../../../core/tableRows';
import { readItemPresentation } from '../../../shell/items/itemPresentation';

interface SignRow {
  readonly id: number;
  readonly day: number;
  readonly sign_phase: number;
  readonly reward: unknown;
  readonly ad_reward: unknown;
}

interface PassRow {
  readonly id: number;
  readonly period: number;
  readonly lv: number;
  /** 0 at the last level. */
  readonly lv_up_exp: number;
  readonly reward: unknown;
  readonly more_reward: unknown;
  readonly ad_times_limit?: number;
}

interface TaskRow {
  readonly id: number;
  readonly task_type: number;
  readonly desc?: string;
  readonly exp?: number;
  /** The last one is the goal. */
  readonly args?: readonly unknown[];
}

type ById<T> = ReadonlyMap<number, T>;

/** What the tables say about both activities, ready to be looked up. */
export interface ActivityTables {
  readonly signDays: ById<SignRow>;
  readonly passLevels: ById<PassRow>;
  readonly passTasks: ById<TaskRow>;
  readonly advertisements: ById<{ readonly id: number; readonly times: number }>;
  readonly items: ById<ItemPresentation>;
}

export const loadActivityTables = onceForTables(async (reader): Promise<ActivityTables> => {
  const [signDays, passLevels, passTasks, advertisements] = await Promise.all([
    reader.read<SignRow>('base_seven_day_sign'),
    reader.read<PassRow>('base_battle_pass'),
    reader.read<TaskRow>('base_battle_pass_task'),
    reader.read<{ readonly id: number; readonly times: number }>('base_advertisement'),
  ]);
  const rewards = [
    ...signDays.flatMap(({ reward, ad_reward }) => [reward, ad_reward]),
    ...passLevels.flatMap(({ reward, more_reward }) => [reward, more_reward]),
  ];
  // The Set drops repeated ids: rewards naming 101, 102 and 101 lead to two reads, not three.
  const ids = new Set(rewards.flatMap(goodsOf).map(({ id }) => id));
  // A presentation can be null. Such items are left out of the map below, so a lookup in `items`
  // may find nothing.
  const items = await Promise.all([...ids].map((id) => readItemPresentation(id)));
  return {
    signDays: byId(signDays),
    passLevels: byId(passLevels),
    passTasks: byId(passTasks),
    advertisements: byId(advertisements),
    items: new Map(items.filter((item) => item !== null).map((item) => [item.baseId, item])),
  };
});

/**
 * The order inside the object matters. Values before the spread are fallbacks for an id without a
 * presentation, and `count` after it comes from the reward in either case. Without an entry, 5
 * pieces of item 101 become a cell named "101" with quality 1 and count "5".
 */
export function rewardItems(reward: unknown, items: ById<ItemPresentation>): ItemCellData[] {
  return goodsOf(reward).map(({ id, num }) => ({
    baseId: id,
    name: String(id),
    quality: 1,
    ...items.get(id),
    count: String(num),
  }));
}
