/*
 * Shapes the snapshot that the data source builds and that the model and the rules read, with two
 * checks over its parts. Products and the expansion offer both carry their price as `ShopCost`
 * entries, each of which sets a numeric amount beside the player's balance as text. The fields are
 * readonly, so news arrives as a new snapshot and not as an edit of the old one.
 */
import { isNonNegativeInteger } from '../../../base/checks';
import { isDigits } from '../../../base/decimals';

/** The shop's sections, in the order in which they are shown. */
export enum ShopGroup {
  Chest = 1,
  Coins = 2,
  Resources = 3,
}

export enum ShopBuyType {
  Free = 1,
  Advertisement = 2,
  Currency = 3,
}

export interface ShopReward {
  readonly id: number;
  readonly name: string;
  readonly count: string;
  readonly quality: number;
  readonly icon: string;
}

export interface ShopCost {
  readonly id: number;
  readonly name: string;
  readonly icon?: string;
  readonly amount: number;
  /** Decimal text; null while the player's resources are unknown. */
  readonly balance: string | null;
}

export interface ShopProbability {
  readonly quality: number;
  readonly name: string;
  readonly tenThousandths: number;
}

export interface ShopProduct {
  readonly id: number;
  readonly group: ShopGroup;
  readonly buyType: ShopBuyType;
  readonly chestName?: string;
  readonly name: string;
  readonly rewards: readonly ShopReward[];
  readonly costs: readonly ShopCost[];
  /** Purchases allowed in a day, and those made today. */
  readonly limit: number;
  readonly bought: number;
  readonly guaranteeId: number;
  readonly guaranteePeriod: number;
  readonly guaranteeTimes: number;
  readonly guaranteeQuality: string;
  readonly guaranteeCount: number;
  readonly quality: number;
  readonly art: string;
  readonly adId: number;
  /** Why it cannot be bought, or nothing. */
  readonly problem: string;
  readonly probabilities: readonly ShopProbability[];
}

export interface ShopBagState {
  readonly ready: boolean;
  readonly size: number;
  readonly capacity: number;
}

export interface ShopExpansionOffer {
  readonly times: number;
  readonly slots: number;
  readonly costs: readonly ShopCost[];
}

export interface ShopSnapshot {
  readonly epoch: number;
  readonly ready: boolean;
  /**
   * True once the tables are loaded; `ready` also needs the connection, the counts of purchases
   * and guarantees, and the resources.
   */
  readonly configured: boolean;
  readonly products: readonly ShopProduct[];
  readonly busy: boolean;
  /**
   * A purchase was sent and may have been made, though no answer came.
   */
  readonly uncertain: boolean;
  readonly failure: string;
  readonly bag: ShopBagState;
  readonly expansion: ShopExpansionOffer | null;
}

/**
 * The state before the first read. As `ready` is false, `validatePurchase` and `validateExpansion`
 * refuse everything against it.
 */
export const EMPTY_SHOP: ShopSnapshot = Object.freeze({
  epoch: 0,
  ready: false,
  configured: false,
  products: [],
  busy: false,
  uncertain: false,
  failure: '',
  bag: Object.freeze({ ready: false, size: 0, capacity: 0 }),
  expansion: null,
});

/**
 * The checks must come before `BigInt`, which throws on null, on '1.5' and on a fractional amount.
 * Comparing as `BigInt` keeps digits that a number would round: '90071992547409930' is more than
 * any safe integer.
 */
export function shopCanAfford(balance: string | null | undefined, amount: number): boolean {
  return isDigits(balance) && isNonNegativeInteger(amount) && BigInt(balance) >= BigInt(amount);
}

/**
 * An empty price counts as free, because `every` holds for an empty list. Neither `limit` nor
 * `bought` is looked at, so a product that is used up for today can still be a free claim.
 */
export function shopIsFreeClaim(product: ShopProduct): boolean {
  return (
    product.group !== ShopGroup.Chest &&
    product.buyType !== ShopBuyType.Advertisement &&
    !product.problem &&
    product.costs.every((cost) => cost.amount === 0)
  );
}
