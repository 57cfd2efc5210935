/*
 * Builds and fills a large button for opening chests, with a caption above a row of prices.
 * `drawButton` makes the nodes once and hands the two that change to the component. Each `render`
 * then writes a draw's state into them and remembers its id, which a click passes on to `onDraw`.
 * Until an owner sets `onDraw`, a click does nothing.
 */
import { Component, Node } from '../../engine';
import { Layout } from '../../engine/ui';
import {
  button,
  colors,
  fitWidth,
  label,
  put,
  row,
  setAvailable,
  setText,
  showEach,
  textOf,
} from '../../ui/kit';
import type { ShopChestDraw, ShopDrawCost } from './shopPageState';
import { currencyIcon, showCurrency } from './shopPictures';

const WIDTH = 300;
const HEIGHT = 136;
const ICON = 44;

/** Opens one chest or ten: what it does, and below it what that costs. */
export class DrawButton extends Component {
  caption!: Node;
  price!: Node;
  onDraw: (id: string) => void = () => {};
  private id = '';

  override onLoad(): void {
    // Id and handler are read at the click, so this one listener stays right after later renders.
    this.own(this.node.on('click', () => this.onDraw(this.id)));
  }

  render({ id, label: words, price, costs, affordable, enabled }: ShopChestDraw): void {
    this.id = id;
    setText(this.caption, words);
    // Without anything to pay the reason stands in its place.
    const lines: readonly ShopDrawCost[] =
      costs.length > 0 ? costs : [{ id: 0, name: '', icon: '', caption: price, affordable }];
    showEach(this.price, lines, costLine, showCost);
    setAvailable(this.node, enabled);
    // A disabled button keeps the colours it has after `setAvailable`; the price colours below
    // would replace them.
    if (!enabled) return;
    for (const [at, line] of lines.entries())
      textOf(this.price.children[at]!.child('Amount')!)!.color = line.affordable
        ? colors.textBright
        : colors.bad;
  }
}

/** As wide as what stands in it. */
function fittedRow(name: string, gap: number): Node {
  const node = row({ name, width: WIDTH, height: 50, gap });
  // The row takes the width of its content, and WIDTH is just where it starts.
  node.getComponent(Layout)!.fitNode = true;
  return node;
}

function costLine(): Node {
  const line = fittedRow('Cost', 6);
  line.addChild(currencyIcon(ICON));
  line.addChild(label('number', '', { name: 'Amount', size: 32 }));
  return line;
}

function showCost(line: Node, { id, name, icon, caption }: ShopDrawCost): void {
  const picture = line.child('Icon')!;
  picture.active = icon !== '';
  showCurrency(picture, { id, icon });
  // With a picture the amount is enough, as in "×150"; without one the currency's name goes before
  // it. The line that carries a reason has no name, so the reason stands alone.
  setText(line.child('Amount')!, icon ? caption : `${name}${caption}`);
}

export function drawButton(kind: 'primary' | 'secondary', name: string): DrawButton {
  const content = new Node('Draw', { width: WIDTH, height: HEIGHT });
  const style = kind === 'primary' ? 'buttonLarge' : 'button';
  const caption = put(content, label(style, '', { width: WIDTH - 30, height: 56, size: 36 }), 15, 17);
  const price = put(content, fittedRow('Price', 12), 0, 71);
  // The row's width follows its content, so the limit of 270 is applied again whenever that width
  // changes.
  price.on('size-changed', () => fitWidth(price, WIDTH - 30));
  const node = button(kind, { name, width: WIDTH, height: HEIGHT, more: [content] });
  return node.addComponent(DrawButton, { caption, price });
}
