import { isIntegerWithin, isPositiveInteger } from '../../../base/checks';
import type { ItemPresentation } from '../../../core/items';
import { onceForTables } from '../../../core/tableReader';
import { byId, type Goods } from '../../../core/tableRows';
import { type BagExpansion, readBagExpansions } from '../../../shell/items/bagExpansion';
import { readItemCatalog } from '../../../shell/items/itemPresentation';
import type { ShopBuyType, ShopGroup } from './shopContracts';

export interface ProductRow {
  readonly id: number;
  readonly name: string;
  readonly type: ShopGroup;
  readonly buy_type: ShopBuyType;
  readonly cost?: unknown;
  readonly reward: unknown;
  readonly limit_num: number;
  readonly ad_id?: number;
  readonly guarantee_id?: number;
}

interface GuaranteeRow {
  readonly id: number;
  /** A better piece comes once in so many chests. */
  readonly times: number;
  readonly args: readonly [quality: number, count: number];
}

type ById<T> = ReadonlyMap<number, T>;

/** What the tables say about the shop, ready to be looked up. */
export interface ShopTables {
  readonly products: readonly ProductRow[];
  readonly guarantees: ById<GuaranteeRow>;
  readonly qualities: ById<string>;
  /** Every item that can be sold or asked for. */
  readonly catalog: ById<ItemPresentation>;
  readonly expansions: readonly BagExpansion[];
}

export const loadShopTables = onceForTables(async (reader): Promise<ShopTables> => {
  const [products, guarantees, catalog, qualities, expansions] = await Promise.all([
    reader.read<ProductRow>('base_shop'),
    reader.read<GuaranteeRow>('base_guarantee'),
    readItemCatalog(),
    reader.read<{ readonly id: number; readonly name: string }>('base_quality'),
    readBagExpansions(reader),
  ]);
  return {
    products,
    guarantees: byId(guarantees),
    qualities: new Map(qualities.map(({ id, name }) => [id, name])),
    catalog,
    expansions,
  };
});

/** Goods stand in the tables as one pair or as a list of records; null for anything else. */
export function readGoods(value: unknown, least = 1): readonly Goods[] | null {
  if (!Array.isArray(value)) return null;
  const [id, num] = value;
  const list = value.length === 2 && typeof id === 'number' ? [{ id, num }] : value;
  const sound = list.every(
    (entry) => isPositiveInteger(entry?.id) && isIntegerWithin(entry.num, least, Number.MAX_SAFE_INTEGER),
  );
  return sound ? list : null;
}
