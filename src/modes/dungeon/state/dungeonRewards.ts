/*
 * Turns reward and cost lists into display items by looking each id up in one map filled at
 * construction. `preview` first converts a table's list into server form, so that table lists and
 * server lists share `format`. `previewRewards` adds a gold entry with a range in front of a gold
 * dungeon's fixed rewards.
 */
import { isNonNegativeInteger } from '../../../base/checks';
import { GameError } from '../../../base/gameError';
import { numberToLong } from '../../../base/longValue';
import type { RewardItem } from '../../../battle/sim/ports';
import { ResourceId } from '../../../core/config/constants';
import type { Goods } from '../../../core/tableRows';
import { text } from '../../../core/text/text';
import type { t_reward } from '../../../net/schema/common';
import { itemIconPath } from '../../../shell/items/itemPresentation';
import { rewardItem } from '../../../shell/items/rewardItem';
import { rewardsOf } from '../../entry/battleTables';
import { type DungeonReward, type DungeonRow, DungeonType } from './dungeonContracts';

export interface GoodsInfo {
  readonly id: number;
  readonly name: string;
  readonly quality?: number;
  readonly icon?: string;
}

/** Puts names and pictures to what dungeons give and cost. */
export class DungeonRewards {
  /**
   * Resources and items share this map, so an item with the id of a resource replaces it, being
   * added second.
   */
  private readonly goods = new Map<number, { name: string; quality?: number; icon: string }>();

  constructor(resources: readonly GoodsInfo[] = [], items: readonly GoodsInfo[] = []) {
    const add = (rows: readonly GoodsInfo[], directory: string) => {
      for (const { id, name, quality, icon } of rows)
        this.goods.set(id, { name, quality, icon: itemIconPath(icon, directory) });
    };
    add(resources, 'res');
    add(items, 'item');
  }

  /**
   * An arrow property keeps `this` when it is handed over as a bare function. An id missing from
   * the map still gives an entry, named by its number.
   */
  readonly format = (list: readonly t_reward[] = []): RewardItem[] =>
    list.map((reward) => {
      const { base_id: id = 0 } = reward;
      return rewardItem(reward, this.goods.get(id) ?? { name: text('stage_reward_item', { id }), icon: '' });
    });

  /** Of a table's list. */
  preview(list: readonly Goods[]): RewardItem[] {
    return this.format(rewardsOf(list));
  }

  /** Gold varies around its middle, mostly within three times its spread. */
  previewRewards({ type, coin, pass_reward }: DungeonRow): DungeonReward[] {
    const rewards = this.preview(pass_reward);
    if (type !== DungeonType.Gold) return rewards;
    // A list that is not exactly three long leaves all three at -1, which the check below rejects.
    const [base = -1, spread = -1, floor = -1] = Array.isArray(coin) && coin.length === 3 ? coin : [];
    // With coin [100, 10, 80] the spread alone would reach down to 70, but the floor lifts the
    // least to 80; the most is 130.
    const least = Math.max(floor, base - 3 * spread);
    const most = base + 3 * spread;
    if (![base, spread, floor, most].every(isNonNegativeInteger) || least > most)
      throw new GameError(text('stage_config_mismatch'));
    const [gold] = this.format([{ base_id: ResourceId.Gold, num: numberToLong(base) }]);
    return [{ ...gold!, countRange: [String(least), String(most)] }, ...rewards];
  }
}
