import type { t_reward } from '../net/schema/common';
import type { t_shop_item } from '../net/schema/item';
import type { t_guarantee } from '../net/schema/player';

/** A purchase that was sent and has no reply yet. */
export interface PendingShopPurchase {
  readonly productId: number;
  readonly count: number;
  readonly chest: boolean;
  readonly advertisement: boolean;
}

interface ShopPurchase extends PendingShopPurchase {
  readonly rewards: readonly t_reward[];
}

/** Counts by id; a missing one is 0. */
export class ShopCounterTable {
  /** The full table has come since the last invalidation. */
  ready = false;
  readonly values = new Map<number, number>();

  get(id: number): number {
    return this.values.get(id) ?? 0;
  }

  apply(
    counts: readonly (readonly [id: number | undefined, count: number | undefined])[],
    full: boolean,
  ): void {
    if (full) this.values.clear();
    for (const [id, count] of counts) {
      if (id !== undefined && id > 0) this.values.set(id, Math.max(0, count || 0));
    }
    if (full) this.ready = true;
  }
}

/** What the server counts for the shop, and the one purchase that may be under way. */
export class ShopInventory {
  /** Today's purchases by product. */
  readonly purchases = new ShopCounterTable();
  /** Chests opened so far, by the rule that promises a better one now and then. */
  readonly guarantees = new ShopCounterTable();
  pending: PendingShopPurchase | null = null;
  /** The purchase timed out; nobody knows yet whether the server did it. */
  uncertain = false;
  /** Text of the last failed purchase. */
  failure = '';

  applyShop(list: readonly t_shop_item[], full: boolean): void {
    this.purchases.apply(
      list.map((item) => [item.base_id, item.buy_times]),
      full,
    );
  }

  applyGuarantees(list: readonly t_guarantee[], full: boolean): void {
    this.guarantees.apply(
      list.map((rule) => [rule.base_id, rule.times]),
      full,
    );
  }

  begin(purchase: PendingShopPurchase): void {
    this.pending = purchase;
    this.uncertain = false;
    this.failure = '';
  }

  /** Ends the purchase; the result is there only when it succeeded. */
  finish(rewards: readonly t_reward[], failure = ''): ShopPurchase | null {
    const { pending } = this;
    if (!pending) return null;
    this.cancel();
    this.failure = failure;
    if (failure) return null;
    return {
      ...pending,
      rewards: rewards.map((reward) => ({ ...reward, num: reward.num && { ...reward.num } })),
    };
  }

  cancel(): void {
    this.pending = null;
    this.uncertain = false;
  }

  invalidate(): void {
    this.purchases.ready = false;
    this.guarantees.ready = false;
    this.cancel();
    this.failure = '';
  }

  reset(): void {
    this.invalidate();
    this.purchases.values.clear();
    this.guarantees.values.clear();
  }
}
