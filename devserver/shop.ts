/*
 * Sells products and keeps two counters per role: purchases by product and opened chests by
 * promise. A client's request and a purchase by advertisement both end in `buy`, which refuses
 * first, then takes payment, counts, and hands out goods or opened chests. The mirrors turn the
 * same two maps into rows and push what changed, so the handlers need to answer only with the
 * reward.
 */
import { text } from '../src/core/text/text';
import type { t_reward } from '../src/net/schema/common';
import { bagHasRoom } from './equipment';
import { grant, pay, pieceReward, sumRewards } from './goods';
import { openChest } from './pieces';
import { type Handlers, type Mirror, mirroredRows, refuseIf, required } from './requests';
import type { Role } from './role';
import { type ProductRow, TABLES } from './tables';

export interface ShopState {
  /** Bought today, by product. */
  readonly bought: Map<number, number>;
  /** Chests opened so far, by the promise that counts them. */
  readonly guarantees: Map<number, number>;
}

export const newShop = (): ShopState => ({ bought: new Map(), guarantees: new Map() });

const BuyType = { Free: 1, Advertisement: 2, Currency: 3 } as const;
const MANY = 10;

/** Goods stand in the table as a pair, or not at all. */
const goodsOf = ([id, num]: readonly number[]) => (id === undefined ? [] : [{ id, num: num! }]);

export const freeProducts = ({ shop }: Role) =>
  [...TABLES.products.values()]
    .filter(
      ({ id, buy_type, limit_num }) => buy_type === BuyType.Free && (shop.bought.get(id) ?? 0) < limit_num,
    )
    .map(({ id }) => id);

/** Each chest counts towards its promise, which then holds for the last of so many. */
function openChests(role: Role, product: ProductRow, count: number): t_reward[] {
  const { args } = TABLES.items.get(product.reward[0]!)!;
  const promise = TABLES.guarantees.get(product.guarantee_id ?? 0);
  return Array.from({ length: count }, () => {
    if (!promise) return pieceReward(openChest(role, args));
    // The count is stored before the chest is opened, so the next one in the same batch goes on
    // from it. With `times` 10 and 8 opened so far, a second chest is number 10 and gets
    // `promise.args[0]`; the others pass 1.
    const opened = (role.shop.guarantees.get(promise.id) ?? 0) + 1;
    role.shop.guarantees.set(promise.id, opened);
    return pieceReward(openChest(role, args, opened % promise.times === 0 ? promise.args[0] : 1));
  });
}

function buy(role: Role, product: ProductRow, count: number): t_reward[] {
  const bought = role.shop.bought.get(product.id) ?? 0;
  refuseIf(bought + count > product.limit_num, text('shop_times_insufficient'));
  const isChest = !!TABLES.items.get(product.reward[0]!)?.args.length;
  // Chests go singly or by ten, all else singly. This also turns away 0, which a request without
  // `num` means, and negative numbers, which the limit above lets through.
  refuseIf(count !== 1 && !(isChest && count === MANY), text('shop_unavailable'));
  refuseIf(isChest && !bagHasRoom(role), '装备背包已满');
  // Every refusal of this function stands above, so nobody pays for a purchase that is then turned
  // down.
  pay(role, goodsOf(product.cost), count);
  role.shop.bought.set(product.id, bought + count);
  // `grant` needs no count: without a chest it can only be 1 here.
  return isChest ? openChests(role, product, count) : grant(role, goodsOf(product.reward));
}

export function buyByAdvertisement(role: Role, id: number): void {
  buy(role, required(TABLES.products.get(id), text('shop_unavailable')), 1);
}

const products = ({ shop }: Role) => [...shop.bought].map(([base_id, buy_times]) => ({ base_id, buy_times }));
/**
 * Lists every promise, even those at 0. No row is ever added or removed that way, which is why its
 * mirror looks at `updated` alone.
 */
const promises = ({ shop }: Role) =>
  [...TABLES.guarantees.keys()].map((base_id) => ({ base_id, times: shop.guarantees.get(base_id) ?? 0 }));

export const shopMirrors: readonly Mirror[] = [
  mirroredRows('base_id', products, ({ added, updated, removed }, push) => {
    // A product gone from the map is reported as bought 0 times.
    const forgotten = removed.map((id) => ({ base_id: Number(id), buy_times: 0 }));
    push('shop_update', { list: [...added, ...updated, ...forgotten] });
  }),
  mirroredRows('base_id', promises, ({ updated }, push) => push('guarantee_update', { list: updated })),
];

export const shopHandlers = {
  shop_info: (role) => ({ list: products(role) }),
  guarantee_info: (role) => ({ list: promises(role) }),

  shop_buy(role, { base_id = 0, num = 0 }) {
    const product = required(TABLES.products.get(base_id), text('shop_unavailable'));
    // Products for an advertisement are delivered through `buyByAdvertisement`, not on a plain
    // request.
    refuseIf(product.buy_type === BuyType.Advertisement, text('shop_unavailable'));
    return { reward_list: sumRewards(buy(role, product, num)) };
  },
} satisfies Handlers;
