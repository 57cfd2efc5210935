/*
 * Turns table rows into the products and the bag offer of a snapshot. `shopProducts` drops rows
 * that are not to be listed, then `productOf` reads reward and price, looks names up in the
 * catalog and adds the player's counts and balances from the store. A listed row with broken data
 * is kept and carries its trouble in `problem`, which the rules later turn into a refusal. Nothing
 * is cached here, so each call shows the store as it is at that moment.
 */
import { isIntegerWithin, isNonNegativeInteger, isPositiveInteger } from '../../../base/checks';
import type { Goods } from '../../../core/tableRows';
import { text } from '../../../core/text/text';
import type { PlayerPrefService } from '../../../player/playerPref';
import { nextBagExpansion } from '../../../shell/items/bagExpansion';
import {
  ShopBuyType,
  type ShopCost,
  type ShopExpansionOffer,
  ShopGroup,
  type ShopProbability,
  type ShopProduct,
  type ShopReward,
} from './shopContracts';
import { type ProductRow, readGoods, type ShopTables } from './shopTables';
import { isDeluxe } from './shopTexts';

/** Joins the rows on sale with what the server has counted, in the order of the page. */
export function shopProducts(tables: ShopTables, store: PlayerPrefService): ShopProduct[] {
  // `filter` and `map` give new arrays, so the sort leaves the shared table in its own order.
  // Group goes before id: id 9 of group 1 stands before id 3 of group 2.
  return tables.products
    .filter(isListed)
    .map((row) => productOf(row, tables, store))
    .sort((left, right) => left.group - right.group || left.id - right.id);
}

/** The next step of the equipment bag; null at the last one. */
export function shopExpansion(tables: ShopTables, store: PlayerPrefService): ShopExpansionOffer | null {
  // The offer is also null when its cost is empty or unreadable. `readGoods` asks for at least 1
  // of everything here, so an expansion cannot appear as free.
  const next = nextBagExpansion(tables.expansions, store.equipment);
  const price = next && readGoods(next.cost);
  if (!next || !price?.length) return null;
  const { times, slots } = next;
  return { times, slots, costs: price.map((goods) => costOf(goods, tables, store)) };
}

/**
 * Runs before `productOf`, so the numbers of a row are known to be members of both enums there. A
 * free chest is left out altogether instead of being shown with a problem.
 */
const isListed = ({ type, buy_type }: ProductRow) =>
  isIntegerWithin(type, 1, 3) &&
  isIntegerWithin(buy_type, 1, 3) &&
  !(type === ShopGroup.Chest && buy_type === ShopBuyType.Free);

function productOf(row: ProductRow, tables: ShopTables, store: PlayerPrefService): ShopProduct {
  const { catalog, guarantees, qualities } = tables;
  const isChest = row.type === ShopGroup.Chest;
  const goods = readGoods(row.reward);
  const price = readPrice(row);
  const rewards = (goods ?? []).map((one) => rewardOf(one, tables));
  const [first] = rewards;
  // A chest is described by the catalog entry of its first reward: name and drop shares come from
  // there. Without that entry the product gets a problem.
  const chest = isChest && first ? catalog.get(first.id) : undefined;
  // Without a guarantee the period below becomes 0, and `shopPityText` then stays empty.
  const guarantee = guarantees.get(row.guarantee_id ?? 0);
  // The guaranteed quality goes before that of the first reward: with args [5, 1] and a reward of
  // quality 3 this is 5. `shopPityRichText` colours the guaranteed word by this value, so the
  // order matters.
  const quality = guarantee?.args[0] ?? first?.quality ?? 1;
  return {
    id: row.id,
    group: row.type,
    buyType: row.buy_type,
    chestName: chest?.name,
    name: isChest ? row.name : rewards.map(({ name, count }) => `${name}×${count}`).join('、'),
    rewards,
    costs: (price ?? []).filter(({ num }) => num > 0).map((one) => costOf(one, tables, store)),
    limit: limitOf(row, store),
    bought: store.shop.purchases.get(row.id),
    guaranteeId: row.guarantee_id ?? 0,
    guaranteePeriod: guarantee?.times ?? 0,
    guaranteeTimes: store.shop.guarantees.get(row.guarantee_id ?? 0),
    guaranteeQuality: qualities.get(guarantee?.args[0] ?? 0) ?? '',
    guaranteeCount: guarantee?.args[1] ?? 1,
    quality,
    art: first?.icon || (isDeluxe({ quality }) ? 'icon_zhuangbeixiang1' : 'icon_zhuangbeixiang2'),
    adId: isPositiveInteger(row.ad_id) ? row.ad_id : 0,
    problem: problemOf(row, goods, price, isChest && !chest),
    probabilities: chest ? dropsOf(chest.args, qualities) : [],
  };
}

/** Products and gifts may share an advertisement: what was watched elsewhere is missing here. */
function limitOf({ id, buy_type, ad_id, limit_num }: ProductRow, store: PlayerPrefService): number {
  // With a limit of 5, 2 bought and 1 advertisement left, the limit becomes min(5, 2 + 1) = 3, so
  // that limit minus bought gives the 1 that can still be had. Null leaves the limit of the table.
  const watchable = buy_type === ShopBuyType.Advertisement ? store.advertisementsLeft(ad_id ?? 0) : null;
  return watchable === null ? limit_num : Math.min(limit_num, store.shop.purchases.get(id) + watchable);
}

/**
 * An empty list means free, null means unreadable, and `problemOf` relies on the difference.
 * Amounts of 0 are accepted here and filtered out in `productOf`.
 */
const readPrice = ({ buy_type, cost }: ProductRow) =>
  buy_type !== ShopBuyType.Currency || cost === undefined || cost === '' || cost === 0
    ? []
    : readGoods(cost, 0);

/** The last thing that is wrong counts. */
function problemOf(
  row: ProductRow,
  goods: readonly Goods[] | null,
  price: readonly Goods[] | null,
  unknownChest: boolean,
): string {
  // Stands first, so a missing advertisement gets its own words even when the reward is broken as
  // well.
  if (row.buy_type === ShopBuyType.Advertisement && !isPositiveInteger(row.ad_id))
    return text('shop_ad_unavailable');
  const isPaidChest = row.type === ShopGroup.Chest && row.buy_type === ShopBuyType.Currency;
  // A reward must hold something, while an empty price passes, as an empty array is truthy. Only a
  // chest sold for currency must cost more than 0.
  const sound =
    goods?.length &&
    isNonNegativeInteger(row.limit_num) &&
    !unknownChest &&
    price &&
    (!isPaidChest || price.some(({ num }) => num > 0));
  return sound ? '' : text('shop_unavailable');
}

/**
 * An item unknown to the catalog is still shown, with its id as its name and quality 1. The empty
 * icon lets `productOf` fall back to a chest picture.
 */
function rewardOf({ id, num }: Goods, { catalog }: ShopTables): ShopReward {
  const item = catalog.get(id);
  return {
    id,
    name: item?.name ?? String(id),
    count: String(num),
    quality: item?.quality ?? 1,
    icon: item?.icon ?? '',
  };
}

function costOf({ id, num }: Goods, { catalog }: ShopTables, store: PlayerPrefService): ShopCost {
  const item = catalog.get(id);
  const name = item?.name ?? String(id);
  return { id, name, icon: item?.icon, amount: num, balance: store.balance(id) };
}

/**
 * [3, 250] is kept, and so is a share of 0; [2.5, 100] and [3, -1] are dropped. A quality without
 * a name shows its number.
 */
function dropsOf(drops: unknown, qualities: ShopTables['qualities']): ShopProbability[] {
  if (!Array.isArray(drops)) return [];
  return drops
    .filter(([quality, share]) => Number.isInteger(quality) && Number.isFinite(share) && share >= 0)
    .map(([quality, tenThousandths]) => ({
      quality,
      name: qualities.get(quality) ?? String(quality),
      tenThousandths,
    }));
}
