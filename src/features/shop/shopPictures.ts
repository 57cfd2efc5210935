import { Component, Node } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { ItemCell, itemCell } from '../../shell/items/itemCell';
import { picture } from '../../ui/kit';
import { CommonIcon } from '../../ui/widgets/commonIcon';
import { isDeluxe } from './state/shopTexts';

/** Shows a chest by the picture of its own that a table names, or as one of its kind. */
export class ChestPicture extends Component {
  normal: SpriteFrame | null = null;
  deluxe: SpriteFrame | null = null;
  private chest = { art: '', quality: 1 };
  private readonly icon = new CommonIcon(() => this.draw());

  show(chest: { readonly art: string; readonly quality: number }): void {
    this.chest = chest;
    void this.icon.want(chest.art.startsWith('icon/') ? chest.art : '');
    this.draw();
  }

  override onDestroy(): void {
    this.icon.drop();
  }

  private draw(): void {
    if (!this.isValid) return;
    const kind = isDeluxe(this.chest) ? this.deluxe : this.normal;
    this.node.getComponent(Sprite)!.frame = this.icon.frame ?? kind;
  }
}

export function chestPicture(normal: SpriteFrame, deluxe: SpriteFrame, width: number): Node {
  const node = picture(normal, { name: 'Art', width, height: (width * normal.height) / normal.width });
  node.addComponent(ChestPicture, { normal, deluxe });
  return node;
}

/** A cell leaves room around its icon. */
const CELL = 1 / 0.68;

/** The icon of a currency, as large as the node; `showCurrency` fills it. */
export function currencyIcon(size: number): Node {
  const node = new Node('Icon', { width: size, height: size });
  node.addChild(itemCell(size * CELL));
  return node;
}

export function showCurrency(
  node: Node,
  currency: { readonly id: number; readonly icon: string } | null,
): void {
  const data = currency && { baseId: currency.id, icon: currency.icon };
  void node.getComponentInChildren(ItemCell)!.render(data, { showBackground: false, hideWhileLoading: true });
}
