import { longToDecimalString } from '../../base/longValue';
import type { ItemPresentation } from '../../core/items';
import type { t_reward } from '../../net/schema/common';

type Known = Partial<Pick<ItemPresentation, 'name' | 'quality' | 'icon' | 'kind'>>;

/** What the server gave, with what the tables say of it where the server says nothing. */
export const rewardItem = ({ base_id = 0, num, quality, lv = 0, name }: t_reward, known?: Known | null) => ({
  baseId: base_id,
  name: name || known?.name || String(base_id),
  count: longToDecimalString(num),
  quality: quality || known?.quality || 1,
  level: lv,
  icon: known?.icon,
  kind: known?.kind,
});
