/*
 * Turns a snapshot of the shop into the states of its cards. Products are gathered under a key,
 * the first of each group gives the card its title, picture and promise, and every product in it
 * becomes a button. Nothing is kept between calls, so a new snapshot or a change of `busy` needs a
 * new call.
 */
import { append } from '../../base/append';
import { text } from '../../core/text/text';
import type { ShopCard, ShopCardButton } from './shopPageState';
import {
  ShopBuyType,
  ShopGroup,
  type ShopProduct,
  type ShopSnapshot,
  shopCanAfford,
  shopIsFreeClaim,
} from './state/shopContracts';
import { shopPityRichText, shopPityText, shopPriceText } from './state/shopTexts';

/**
 * A currency product that counts as a free claim belongs to the free way.
 */
const isPaid = (product: ShopProduct) =>
  product.buyType === ShopBuyType.Currency && !shopIsFreeClaim(product);

/** Chests of one kind share a card: one way to buy them, and one to get them for nothing. */
export function shopCards({ products, ready }: ShopSnapshot, busy: boolean): ShopCard[] {
  const cards = new Map<string, ShopProduct[]>();
  for (const product of products) {
    // Only id and count decide whether the goods are the same; a different name or picture does
    // not part two products.
    const goods = product.rewards.map(({ id, count }) => [id, count]);
    let key =
      product.group === ShopGroup.Chest
        ? JSON.stringify([product.group, goods, product.guaranteeId])
        : String(product.id);
    // A card has room for one paid and one free way. A second product of either sort gets a key
    // with its own id, and so a card of its own.
    if (cards.get(key)?.some((other) => isPaid(other) === isPaid(product))) key += `:${product.id}`;
    append(cards, key, product);
  }
  // The Map keeps the order in which keys were added, so cards follow the products.
  return [...cards].map(([key, [first, ...others]]) => ({
    key,
    group: first!.group,
    title: titleOf(first!),
    pity: shopPityText(first!),
    pityRichText: shopPityRichText(first!),
    art: first!.art,
    quality: first!.quality,
    rewards: first!.rewards,
    id: first!.id,
    buttons: [first!, ...others].map((product) => buttonOf(product, ready && !busy)),
  }));
}

function titleOf({ group, name, rewards }: ShopProduct): string {
  if (group === ShopGroup.Chest || rewards.length === 0) return name;
  return rewards.map((reward) => `${reward.name}*${reward.count}`).join('、');
}

function buttonOf(product: ShopProduct, open: boolean): ShopCardButton {
  const { id, problem, buyType, costs } = product;
  // Never negative, even if more were bought than the limit now allows.
  const left = Math.max(0, product.limit - product.bought);
  const currency = isPaid(product);
  const advertisement = buyType === ShopBuyType.Advertisement;
  // Only a single currency can be shown as picture and amount; several costs need the full words
  // of `label`.
  const price = currency && costs.length === 1 ? costs[0]! : null;
  // Being sold out goes before any other problem.
  const obstacle = left === 0 ? text('shop_sold_out') : problem;
  const label =
    obstacle || (currency ? shopPriceText(product) : text(advertisement ? 'shop_watch' : 'shop_free'));
  // A price of 80 with an icon becomes "80". Without an icon this is empty, and the caption falls
  // back to `label`.
  const short = currency ? price?.icon && String(price.amount) : text('shop_button_free');
  // Without costs `every` is true, so free products count as affordable. Being short of money does
  // not disable the button.
  return {
    id,
    label,
    caption: obstacle || short || label,
    icon: price?.icon ?? '',
    remaining: text('shop_remaining', { count: left }),
    affordable: costs.every(({ balance, amount }) => shopCanAfford(balance, amount)),
    enabled: open && !obstacle,
    advertisement,
    currency,
  };
}
