/*
 * Computes the state of the chest window from the snapshot and the tapped product. The title,
 * promise and chances come from that product, while prices and the number left come from the paid
 * product of the same kind, which `paidProduct` finds. `drawOf` then describes opening one chest
 * and opening `MANY_DRAWS`.
 */
import { text } from '../../core/text/text';
import type { ShopChestDraw, ShopChestState } from './shopPageState';
import { ShopBuyType, type ShopProduct, type ShopSnapshot, shopCanAfford } from './state/shopContracts';
import { MANY_DRAWS } from './state/shopRules';
import { shopPityRichText, shopPityText, shopPriceText } from './state/shopTexts';

/** The window of one kind of chest, whichever of its products was tapped. */
export function shopChest(
  { products, ready }: ShopSnapshot,
  chest: ShopProduct,
  { busy, probabilityVisible }: { readonly busy: boolean; readonly probabilityVisible: boolean },
): ShopChestState {
  // Undefined when the kind cannot be bought; the number left is then empty and both draws are
  // disabled.
  const paid = paidProduct(products, chest);
  // Chances have at most two decimals and no trailing zeros: 1250 gives 12.5 and "12.5%", 1000
  // gives "10%".
  return {
    title: chest.chestName ?? chest.name,
    art: chest.art,
    quality: chest.quality,
    pity: shopPityText(chest),
    pityRichText: shopPityRichText(chest),
    probabilityVisible,
    probabilities: chest.probabilities.map(({ quality, name, tenThousandths }) => ({
      name: text('shop_probability_equipment', { quality: name }),
      quality,
      chance: `${Number((tenThousandths / 100).toFixed(2))}%`,
    })),
    remaining: paid ? text('shop_remaining', { count: Math.max(0, paid.limit - paid.bought) }) : '',
    draws: [1, MANY_DRAWS].map((count) => drawOf(paid, count, ready && !busy)),
  };
}

function paidProduct(products: readonly ShopProduct[], chest: ShopProduct): ShopProduct | undefined {
  if (chest.buyType === ShopBuyType.Currency) return chest;
  // Compared as JSON text, so every field of the rewards and their order must agree.
  const goods = JSON.stringify(chest.rewards);
  return products.find(
    ({ buyType, group, guaranteeId, rewards }) =>
      buyType === ShopBuyType.Currency &&
      group === chest.group &&
      guaranteeId === chest.guaranteeId &&
      JSON.stringify(rewards) === goods,
  );
}

function drawOf(product: ShopProduct | undefined, count: number, open: boolean): ShopChestDraw {
  const label = text('shop_draw', { count });
  // The button stays in its place with the reason as its price, and its empty id names no
  // purchase.
  if (!product) {
    return { id: '', label, price: text('shop_unavailable'), costs: [], affordable: false, enabled: false };
  }
  const { id, problem, costs, limit, bought } = product;
  // Judged for the whole count: a balance of 100 at 15 each is enough for one, but not for the 150
  // that ten cost.
  const affords = ({ balance, amount }: (typeof costs)[number]) => shopCanAfford(balance, amount * count);
  // A problem empties `costs`, and `DrawButton` then shows `price`, which holds the problem's
  // words. With four left of the limit, one can be drawn but not ten. Lack of money marks the
  // costs and leaves the button enabled.
  return {
    id: `buy:${id}:${count}`,
    label,
    price: problem || shopPriceText(product, count),
    costs: problem
      ? []
      : costs.map((cost) => ({
          id: cost.id,
          name: cost.name,
          icon: cost.icon ?? '',
          caption: `×${cost.amount * count}`,
          affordable: affords(cost),
        })),
    affordable: costs.every(affords),
    enabled: open && !problem && limit - bought >= count,
  };
}
