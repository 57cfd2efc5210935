/*
 * Builds the cards of the shop as rows: a node made once, and a `show` that fills it from a
 * `ShopCard` and may be called again with another. A chest card has a free and a paid button, a
 * goods card has one. Click listeners are attached once and read the state shown last, so a reused
 * row acts for its present product. What a button says and whether it is enabled comes ready from
 * the card's state; clicks go out through `ShopCardActions`.
 */
import { RedDotType } from '../../core/redDots';
import { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import { ItemCell, itemCell } from '../../shell/items/itemCell';
import {
  button,
  colors,
  fitWidth,
  icon,
  iconPicture,
  label,
  picture,
  piece,
  put,
  type Row,
  redDot,
  richLabel,
  setAvailable,
  setText,
  showEach,
  textOf,
} from '../../ui/kit';
import { QBButton } from '../../ui/widgets/qbButton';
import { RedDot } from '../../ui/widgets/redDot';
import type { ShopCard, ShopCardButton } from './shopPageState';
import { ChestPicture, chestPicture, currencyIcon, showCurrency } from './shopPictures';
import type { ShopReward } from './state/shopContracts';
import { isDeluxe } from './state/shopTexts';

/** What the player can do with a card, by the id of a product. */
export interface ShopCardActions {
  /** Looks closer. */
  detail(id: number): void;
  /**
   * Goods cards and the free button of a chest use this; the paid button of a chest goes through
   * `detail`.
   */
  purchase(id: number): void;
}

const CHEST_WIDTH = 330;
/**
 * The order matters: `show` takes the second for a deluxe chest and the first for any other.
 */
export const CHEST_GROUNDS = ['card-chest', 'card-chest-deluxe'] as const;
const TITLES = { normal: '#5fb9ff', deluxe: '#d67fff' } as const;

/** A kind of chest, with the way to get one for nothing and the way to its window. */
export function chestCard({ detail, purchase }: ShopCardActions): Row<ShopCard> {
  const node = picture(piece(CHEST_GROUNDS[0]), { name: 'ShopChestItem' });
  // Null until the first `show`, and a click before that does nothing.
  let shown: ShopCard | null = null;
  const title = put(node, label('heading', '', { name: 'Title', width: 300, height: 44, size: 34 }), 15, 14);
  const chest = put(node, chestPicture(icon('chest-normal'), icon('chest-deluxe'), 194), 68, 127);
  chest.addComponent(QBButton);
  chest.on('click', () => shown && detail(shown.id));
  const pity = put(node, richLabel('caption', '', { name: 'Pity' }), CHEST_WIDTH / 2, 312);
  const remaining = put(node, label('caption', '', { name: 'Remaining', width: 310, height: 28 }), 10, 342);
  const free = buyButton(false, 144, purchase);
  // Paid chests lead to the window, where one or several can be chosen, instead of being bought
  // from the card.
  const paid = buyButton(true, 144, detail);
  put(node, free.node, 16, 380);
  put(node, paid.node, 170, 380);
  return {
    node,
    show(card) {
      shown = card;
      const deluxe = isDeluxe(card);
      node.getComponent(Sprite)!.frame = piece(CHEST_GROUNDS[deluxe ? 1 : 0]);
      setText(title, card.title);
      textOf(title)!.color = deluxe ? TITLES.deluxe : TITLES.normal;
      chest.getComponent(ChestPicture)!.show(card);
      setText(pity, card.pityRichText);
      fitWidth(pity, CHEST_WIDTH - 22);
      // Place 0 is the way without currency, place 1 the one with it, in the same order as `free`
      // and `paid` below. Either can be undefined when the kind of chest has just one way.
      const ways = [false, true].map((currency) => card.buttons.find((one) => one.currency === currency));
      // With both ways present, the number left is that of the paid one.
      setText(remaining, (ways[1] ?? ways[0])?.remaining ?? '');
      for (const [place, buy] of [free, paid].entries()) {
        buy.show(ways[place] ?? null);
        // A single one stands in the middle.
        buy.node.x = ways[1 - place] ? 77 * (2 * place - 1) : 0;
      }
    },
  };
}

/** Gold or resources; `paid` when they cost something. */
export function goodsCard(paid: boolean, { purchase }: ShopCardActions): Row<ShopCard> {
  // `paid` chooses the button's look when the card is built, so a row cannot change between free
  // and paid later.
  const node = picture(piece('card-goods'), { name: 'ShopGoodsItem' });
  const title = put(node, label('strong', '', { name: 'Title', width: 206, height: 36, size: 25 }), 6, 12);
  const goods = put(node, new Node('Icon', { width: 116, height: 116 }), 51, 54);
  const remaining = put(node, label('caption', '', { name: 'Remaining', width: 206, height: 32 }), 6, 176);
  const buy = buyButton(paid, 182, purchase);
  put(node, buy.node, 18, 212);
  return {
    node,
    show(card) {
      setText(title, card.title);
      showRewards(goods, card.rewards);
      // Goods are grouped by their own product id, so the first button is the only one.
      setText(remaining, card.buttons[0]!.remaining);
      buy.show(card.buttons[0]!);
    },
  };
}

/** Two in a row, the smaller the more there are. */
function showRewards(holder: Node, rewards: readonly ShopReward[]): void {
  const rows = Math.ceil(rewards.length / 2);
  // A single reward keeps its full size. Two are scaled to 0.82, four to 1.4 / 2 = 0.7, and six to
  // about 0.47.
  const scale = rewards.length > 1 ? Math.min(0.82, 1.4 / rows) : 1;
  // A single reward makes one column, which puts it in the middle at x = 0.
  const columns = Math.min(2, rewards.length);
  const make = () => itemCell(108, { detailOnClick: true });
  showEach(holder, rewards, make, (cell, { id, name, count, quality, icon: art }, at) => {
    // Cells stand 110 apart before scaling, around the middle of the holder. Four rewards lie at
    // 38.5 to each side and as far up and down; with three, the last stands below on the left.
    cell.set({
      x: 110 * ((at % 2) - (columns - 1) / 2) * scale,
      y: 110 * ((rows - 1) / 2 - Math.floor(at / 2)) * scale,
      scale,
    });
    const data = { baseId: id, name, count, quality, icon: art };
    // Not awaited, so `show` returns without waiting for the cell.
    void cell.getComponent(ItemCell)!.render(data, { frame: 'goods', countText: `×${count}` });
  });
}

interface BuyButton {
  readonly node: Node;
  show(state: ShopCardButton | null): void;
}

/**
 * A button that keeps its node and exchanges its state; `show(null)` hides it and makes clicks do
 * nothing.
 */
function buyButton(paid: boolean, width: number, onBuy: (id: number) => void): BuyButton {
  const words = label(paid ? 'number' : 'button', '', { size: 26 });
  const price = paid ? currencyIcon(40) : iconPicture('ad', 38);
  const look = { width, gap: 6, more: [price, words] } as const;
  const node = button(paid ? 'small' : 'smallFree', look);
  const dot = redDot(node, [], 6).getComponent(RedDot)!;
  let shown: ShopCardButton | null = null;
  node.on('click', () => shown && onBuy(shown.id));
  const show = (state: ShopCardButton | null) => {
    shown = state;
    node.active = state !== null;
    node.name = `Buy${state?.id ?? ''}`;
    // The dot belongs to what is to be had without any condition.
    const isFree = state && !state.currency && !state.advertisement;
    // Bound anew with every state, to an empty list where no dot is due, so that the dot of a
    // product shown before does not stay.
    dot.bindQueries(isFree ? [{ type: RedDotType.ShopFree, args: [String(state.id)] }] : []);
    if (!state) return;
    const { caption, affordable, enabled } = state;
    setText(words, caption);
    // Longer words need the room.
    price.active = caption.length <= 4 && (paid ? state.icon !== '' : state.advertisement);
    if (paid) showCurrency(price, { id: state.id, icon: state.icon });
    // Depends on the line that sets `price.active`. In a button 144 wide, a picture of 40 leaves
    // 70 for the words; without it they get 116.
    fitWidth(words, width - 28 - (price.active ? price.width + 6 : 0));
    setAvailable(node, enabled);
    // Comes after `setAvailable`, and only for an enabled button, so that a disabled one keeps its
    // own colours.
    if (enabled) textOf(words)!.color = affordable ? colors.text : colors.bad;
  };
  return { node, show };
}
