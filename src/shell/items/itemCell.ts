import type { ItemCellData } from '../../core/items';
import { text } from '../../core/text/text';
import { Node } from '../../engine';
import { registerPrefab, type SpriteFrame } from '../../engine/assets';
import { ItemFrame, type ItemLook, icon, qualityOf } from '../../ui/kit';
import { CommonIcon } from '../../ui/widgets/commonIcon';
import { type ItemCellBasics, ItemCellPort } from '../../ui/widgets/itemCellPort';
import { QBButton } from '../../ui/widgets/qbButton';
import { TapOrHold } from '../../ui/widgets/tapOrHold';
import { showItemDetail } from './itemDetail';

export interface ItemCellOptions
  extends ItemCellBasics,
    Pick<ItemLook, 'isNew' | 'tag' | 'selected' | 'dimmed'> {
  /** In the place of the frame of its quality. */
  frame?: 'goods' | 'empty';
  /** Hints at what belongs here while there is no picture. */
  fallback?: SpriteFrame;
  /** Shows nothing instead of the unknown icon until the real one is there. */
  hideWhileLoading?: boolean;
  showLevel?: boolean;
  /** What the cell stands for, when that is more than its item: a press ends when it changes. */
  bindingKey?: string;
  onLongPress?: () => void;
}

/** From here on a reward shines. */
const SHINING = 5;

/** Shows one item in the frame of its quality, and what the player can do with it. */
export class ItemCell extends ItemCellPort {
  /** Light behind rare items; cells in a bag have none. */
  glow = false;
  /** A tap on a resource or an item explains it. */
  detailOnClick = false;
  private data: ItemCellData | null = null;
  private options: ItemCellOptions = {};
  private binding = '';
  /** One that the cell made itself. */
  private button: QBButton | null = null;
  private readonly picture = new CommonIcon(() => this.draw());

  /** Settles when the icon is there, or will not come. */
  render(data: ItemCellData | null, options: ItemCellOptions = {}): Promise<void> {
    if (!this.isValid) return Promise.resolve();
    const binding = data ? (options.bindingKey ?? `${data.kind ?? ''}:${data.baseId}`) : '';
    if (binding !== this.binding) this.node.getComponent(TapOrHold)?.cancel();
    this.binding = binding;
    this.data = data;
    this.options = options;
    const settled = this.picture.want(data?.icon ?? '');
    this.draw();
    this.updateTouch();
    return settled;
  }

  override onDestroy(): void {
    this.picture.drop();
    this.data = null;
  }

  private draw(): void {
    if (!this.isValid) return;
    const { data, options, picture } = this;
    const quality = data?.quality ?? 1;
    const pending = picture.loading && options.hideWhileLoading;
    const missing = options.fallback ?? (data ? icon('help') : null);
    const level = data?.level && options.showLevel !== false ? `Lv.${data.level}` : '';
    this.node.getComponent(ItemFrame)!.show({
      ...options,
      quality: options.frame ?? qualityOf(quality),
      bare: options.showBackground === false,
      icon: pending ? null : (picture.frame ?? missing),
      hint: !picture.frame && options.fallback !== undefined,
      count: options.countText ?? data?.count,
      level,
      glow: this.glow && data !== null && quality >= SHINING,
      tag: options.tag ?? (data?.equipped ? text('item_equipped') : undefined),
    });
  }

  private updateTouch(): void {
    const { data, options, node } = this;
    const explains = this.detailOnClick && data && data.baseId > 0 && !isPiece(data);
    const onTap = data && (options.onClick ?? (explains ? () => this.explain(data) : null));
    const onHold = (data && options.onLongPress) ?? null;
    const touched = node.getComponent(TapOrHold);
    const wanted = !!onTap || !!onHold;
    if (!touched && !wanted) return;
    // Whoever gave the cell a button also decides when it can be touched.
    if (!node.getComponent(QBButton)) this.button = node.addComponent(QBButton);
    if (this.button) this.button.interactable = wanted;
    (touched ?? node.addComponent(TapOrHold)).assign({ onTap, onHold });
  }

  private explain(data: ItemCellData): void {
    showItemDetail(this.node, data, () => this.isValid && this.data === data);
  }
}

const isPiece = ({ kind }: ItemCellData) => kind === 'equipment' || kind === 'gem';

/** A cell as all screens have it. */
export function itemCell(size = 104, { name = 'ItemCell', glow = false, detailOnClick = false } = {}): Node {
  const node = new Node(name, { width: size, height: size });
  node.addComponent(ItemFrame);
  node.addComponent(ItemCell, { glow, detailOnClick });
  return node;
}

registerPrefab('common', 'prefab/ItemCell', () => itemCell());
