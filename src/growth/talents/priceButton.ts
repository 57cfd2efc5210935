/*
 * Builds a button with two lines, the words above and a coin with a price below; the price label
 * starts empty and is handed back as `cost` for the caller to fill.
 */
import { Node } from '../../engine';
import { type ButtonKind, button, iconPicture, label, put, row, type Words } from '../../ui/kit';

export interface PriceButton {
  readonly node: Node;
  readonly cost: Node;
}

const WIDTH = 264;
const HEIGHT = 110;

/** What the button does, and below it what that costs in gold. */
export function priceButton(kind: ButtonKind, name: string, words: Words): PriceButton {
  const caption = new Node('Caption', { width: WIDTH, height: HEIGHT });
  const style = kind === 'primary' ? 'buttonAccent' : 'button';
  // 234 wide and set in by 15, which leaves equal margins in the width of 264.
  put(caption, label(style, words, { width: WIDTH - 30, height: 44, size: 30 }), 15, 13);
  const price = put(caption, row({ name: 'Price', width: WIDTH, height: 40, gap: 6 }), 0, 55);
  price.addChild(iconPicture('coin', 34));
  const cost = price.addChild(label('number', '', { name: 'Cost' }));
  return { node: button(kind, { name, width: WIDTH, height: HEIGHT, more: [caption] }), cost };
}
