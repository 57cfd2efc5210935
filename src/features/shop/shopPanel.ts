/*
 * Turns what the player has selected, together with the current snapshot of the shop, into the
 * texts and actions of a question. It keeps no state of its own: the view model calls it at each
 * projection and adds the sequence. The order of the actions matters, because the first and the
 * last enabled one become the two answers of the dialog.
 */
import { text } from '../../core/text/text';
import type { ShopPanel, ShopPanelAction } from './shopPageState';
import { ShopBuyType, type ShopProduct, type ShopSnapshot } from './state/shopContracts';
import { shopPriceText } from './state/shopTexts';

/** What the player is asked about, or looks at inside the chest window. */
export type ShopSelection =
  | { readonly kind: 'confirm'; readonly id: number; readonly count: number; readonly quote: string }
  | { readonly kind: 'expand'; readonly quote: string }
  | { readonly kind: 'capacity' }
  /** The drop table of the open chest. */
  | { readonly kind: 'probability'; readonly id: number };

export type PanelContent = Omit<ShopPanel, 'sequence'>;

/** The question behind a selection, if it is one. While something is under way it can only be put off. */
export function shopPanel(
  selection: ShopSelection | null,
  { products, bag: { size, capacity }, expansion }: ShopSnapshot,
  busy: boolean,
): PanelContent | null {
  // The capacity question has no 'close', so while the shop is busy none of its actions is enabled
  // and the view makes no dialog of it.
  const action = (id: string, label: string, allowed = true): ShopPanelAction => ({
    id,
    label,
    enabled: allowed && (!busy || id === 'close'),
  });
  switch (selection?.kind) {
    case 'capacity':
      return {
        kind: 'capacity',
        title: text('shop_capacity_title'),
        description: text('inventory_capacity_message', { size, capacity }),
        actions: [
          action('equipment', text('inventory_organize')),
          action('expand', text('shop_expand'), expansion !== null),
        ],
      };
    // Without an expansion on offer only 'close' stays enabled, so the dialog gets a single button
    // and either answer cancels.
    case 'expand':
      return {
        kind: 'expand',
        title: text('shop_expand'),
        description: expansion
          ? text('shop_expand_confirm', { slots: expansion.slots, cost: shopPriceText(expansion) })
          : text('shop_expansion_unavailable'),
        actions: [
          action('close', text('shop_cancel')),
          action('confirm-expand', text('shop_confirm'), expansion !== null),
        ],
      };
    case 'confirm': {
      // The snapshot may have changed since the selection was made; a product that is gone takes
      // its question with it.
      const product = products.find(({ id }) => id === selection.id);
      if (!product) return null;
      const { name } = product;
      const cost = costText(product, selection.count);
      return {
        kind: 'confirm',
        title: text('shop_confirm_title'),
        description: text('shop_confirm_message', { name, count: selection.count, cost }),
        actions: [action('close', text('shop_cancel')), action('confirm', text('shop_confirm'))],
      };
    }
    default:
      return null;
  }
}

function costText(product: ShopProduct, count: number): string {
  if (product.buyType === ShopBuyType.Free) return text('shop_free');
  if (product.buyType === ShopBuyType.Advertisement) return text('shop_watch_once');
  return shopPriceText(product, count);
}
