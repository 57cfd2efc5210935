import { escapeMarkup } from '../../../base/escapeMarkup';
import { colored, outlined } from '../../../core/text/markup';
import { text } from '../../../core/text/text';
import type { ShopExpansionOffer, ShopProduct } from './shopContracts';

const QUALITY_COLORS: Readonly<Record<number, string>> = {
  1: '#ffffff',
  2: '#54baf4',
  3: '#f8db58',
  4: '#cd77fc',
  5: '#ff9b44',
  6: '#ff6161',
  7: '#ffa9cb',
  8: '#80ffda',
};

export const shopQualityColor = (quality: number): string => QUALITY_COLORS[quality] ?? '#ffffff';

/** From this quality on a chest shines in purple. */
export const isDeluxe = ({ quality }: { readonly quality: number }): boolean => quality >= 4;

export function shopPriceText({ costs }: Pick<ShopProduct | ShopExpansionOffer, 'costs'>, count = 1): string {
  return costs.map(({ name, amount }) => `${name}×${amount * count}`).join('、');
}

const pricesOf = ({ costs }: Pick<ShopProduct | ShopExpansionOffer, 'costs'>) =>
  costs.map(({ id, amount }) => [id, amount]);

/** What the player agreed to; another text means another bargain. */
export const shopPurchaseQuote = (product: ShopProduct, count: number): string =>
  JSON.stringify([product.id, count, pricesOf(product), product.rewards]);

export const shopExpansionQuote = (offer: ShopExpansionOffer): string =>
  JSON.stringify([offer.times, offer.slots, pricesOf(offer)]);

/** How many chests are left until a better piece is certain; "" without such a promise. */
export function shopPityText(product: ShopProduct): string {
  const { guaranteePeriod: period, guaranteeTimes: times, guaranteeQuality: quality } = product;
  if (period <= 0) return '';
  return text('shop_pity', { count: period - (times % period), quality, num: product.guaranteeCount });
}

/** The same with the quality in its colour. */
export function shopPityRichText(product: ShopProduct): string {
  const plain = escapeMarkup(shopPityText(product));
  if (!plain) return '';
  const word = escapeMarkup(product.guaranteeQuality);
  const line = word ? plain.replace(word, () => colored(shopQualityColor(product.quality), word)) : plain;
  return outlined(colored('#ffffff', line));
}
