import { isNonNegativeInteger } from '../../../base/checks';
import type { RewardItem } from '../../../battle/sim/ports';
import { ResourceId } from '../../../core/config/constants';
import { longToDecimalString, numberToLong } from '../../../core/longValue';
import type { Goods } from '../../../core/tableRows';
import { text } from '../../../core/text/text';
import { itemIconPath } from '../../../equipment/items/itemPresentation';
import type { t_reward } from '../../../net/schema/common';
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
  private readonly goods = new Map<number, GoodsInfo & { readonly directory: string }>();

  constructor(resources: readonly GoodsInfo[] = [], items: readonly GoodsInfo[] = []) {
    for (const row of resources) this.goods.set(row.id, { ...row, directory: 'res' });
    for (const row of items) this.goods.set(row.id, { ...row, directory: 'item' });
  }

  readonly format = (list: readonly t_reward[] = []): RewardItem[] =>
    list.map(({ base_id = 0, num, quality, lv = 0, name }) => {
      const known = this.goods.get(base_id);
      return {
        baseId: base_id,
        name: name || known?.name || text('stage_reward_item', { id: base_id }),
        count: longToDecimalString(num),
        quality: quality || known?.quality || 1,
        level: lv,
        icon: itemIconPath(known?.icon, known?.directory ?? 'res'),
      };
    });

  /** Of a table's list. */
  preview(list: readonly Goods[]): RewardItem[] {
    return this.format(rewardsOf(list));
  }

  /** Gold varies around its middle, mostly within three times its spread. */
  previewRewards({ type, coin, pass_reward }: DungeonRow): DungeonReward[] {
    const rewards = this.preview(pass_reward);
    if (type !== DungeonType.Gold) return rewards;
    const [base = -1, spread = -1, floor = -1] = Array.isArray(coin) && coin.length === 3 ? coin : [];
    const least = Math.max(floor, base - 3 * spread);
    const most = base + 3 * spread;
    if (![base, spread, floor, most].every(isNonNegativeInteger) || least > most)
      throw new Error(text('stage_config_mismatch'));
    const [gold] = this.format([{ base_id: ResourceId.Gold, num: numberToLong(base) }]);
    return [{ ...gold!, countRange: [String(least), String(most)] }, ...rewards];
  }
}
