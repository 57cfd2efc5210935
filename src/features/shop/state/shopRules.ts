import { GameError } from '../../../base/gameError';
import { text } from '../../../core/text/text';
import { requireBagSpace } from '../../../shell/items/bagCapacity';
import {
  ShopBuyType,
  type ShopCost,
  type ShopExpansionOffer,
  ShopGroup,
  type ShopProduct,
  type ShopSnapshot,
  shopCanAfford,
} from './shopContracts';

/** So many chests are opened at once, or only one. */
export const MANY_DRAWS = 10;

/** Why something cannot be bought, in words for the player. */
export class ShopValidationError extends GameError {
  constructor(
    message: string,
    readonly reason: 'other' | 'currency' = 'other',
    /** What the player has too little of. */
    readonly currencyId = 0,
  ) {
    super(message);
    this.name = 'ShopValidationError';
  }
}

/** Throws the first reason against a purchase; a full bag is a `BagCapacityError`. */
export function validatePurchase(
  { ready, products, bag }: ShopSnapshot,
  productId: number,
  count: number,
): ShopProduct {
  const product = products.find(({ id }) => id === productId);
  if (!ready || !product) throw new ShopValidationError(text('shop_not_ready'));
  if (product.problem) throw new ShopValidationError(product.problem);
  const isChest = product.group === ShopGroup.Chest;
  const many = count === MANY_DRAWS && isChest && product.buyType === ShopBuyType.Currency;
  if (count !== 1 && !many) throw new ShopValidationError(text('shop_unavailable'));
  if (product.limit - product.bought < count) throw new ShopValidationError(text('shop_times_insufficient'));
  if (isChest) {
    if (!bag.ready) throw new ShopValidationError(text('shop_not_ready'));
    // One free cell is enough, also for many chests.
    requireBagSpace(bag);
  }
  requireMoney(product.costs, count);
  return product;
}

export function validateExpansion({ ready, expansion }: ShopSnapshot): ShopExpansionOffer {
  if (!ready || !expansion) throw new GameError(text('shop_expansion_unavailable'));
  requireMoney(expansion.costs);
  return expansion;
}

function requireMoney(costs: readonly ShopCost[], count = 1): void {
  for (const { id, name, amount, balance } of costs) {
    if (balance === null) throw new ShopValidationError(text('shop_not_ready'));
    if (!shopCanAfford(balance, amount * count))
      throw new ShopValidationError(text('shop_currency_insufficient', { name }), 'currency', id);
  }
}
