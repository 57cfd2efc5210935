/*
 * Builds the square that shows one item and keeps its parts in step with the data handed to it.
 * `itemCell` makes the nodes and gives their sprites and labels to the component; `render` then
 * stores data and options, sets the parts at once and asks for the icon. `showIcon` runs both from
 * there and when the icon loader calls back, and reads the stored data, so it follows the latest
 * `render`.
 */
import { Node } from '../../engine';
import { registerPrefab, type SpriteFrame } from '../../engine/assets';
import { Label, Sprite } from '../../engine/ui';
import { icon, label, picture, piece, type Quality, qualityOf, tag } from '../../ui/kit';
import { CommonIcon } from '../../ui/widgets/commonIcon';
import { ItemCellPort } from '../../ui/widgets/itemCellPort';
import type { ItemCellData } from './itemCellData';

export interface ItemCellOptions {
  /** In the place of the item's count. */
  countText?: string;
  /** Shows nothing instead of the unknown icon until the real one is there. */
  hideWhileLoading?: boolean;
  showBackground?: boolean;
  /**
   * Shown unless this is exactly `false`; leaving it out counts as yes. A missing level or one of
   * 0 stays hidden in either case.
   */
  showLevel?: boolean;
}

/**
 * In rising order without gaps, because `render` finds the frame of quality 3 at index 2.
 */
const QUALITIES: readonly Quality[] = [1, 2, 3, 4, 5, 6, 7, 8];
/** From here on a reward shines. */
const SHINING = 5;

/** Shows one item in the frame of its quality. */
export class ItemCell extends ItemCellPort {
  background: Sprite | null = null;
  icon: Sprite | null = null;
  countLabel: Label | null = null;
  levelLabel: Label | null = null;
  equipped: Node | null = null;
  /** Light behind rare items; cells in a bag have none. */
  glow: Sprite | null = null;
  /** The first is for quality 1. */
  qualityFrames: readonly SpriteFrame[] = [];
  unknownIcon: SpriteFrame | null = null;
  private data: ItemCellData | null = null;
  private options: ItemCellOptions = {};
  private readonly picture = new CommonIcon(() => this.showIcon());

  /** Settles when the icon is there, or will not come. */
  render(data: ItemCellData | null, options: ItemCellOptions = {}): Promise<void> {
    // A destroyed cell answers with a settled promise, so that a caller who awaits it goes on.
    if (!this.isValid) return Promise.resolve();
    this.data = data;
    this.options = options;
    // Without an item the cell takes the frame of quality 1, so an empty place still looks like a
    // cell.
    const quality = data?.quality ?? 1;
    const { background, glow, countLabel, levelLabel, equipped } = this;
    if (background) {
      background.enabled = options.showBackground !== false;
      background.frame = this.qualityFrames[qualityOf(quality) - 1] ?? null;
    }
    if (glow) {
      // The frame is looked up only for a glow that shows, so no piece is asked for below quality
      // 5.
      glow.node.active = data !== null && quality >= SHINING;
      if (glow.node.active) glow.frame = piece(`item-glow-${qualityOf(quality)}`);
    }
    // An empty `countText` counts as given and hides the item's count; only a missing one falls
    // through to it.
    if (countLabel) countLabel.text = options.countText ?? data?.count ?? '';
    if (levelLabel) {
      levelLabel.text = data?.level ? `Lv.${data.level}` : '';
      levelLabel.node.active = !!data?.level && options.showLevel !== false;
    }
    if (equipped) equipped.active = data?.equipped === true;
    const settled = this.picture.want(data?.icon ?? '');
    // Shows the new state without waiting for the loader; otherwise the icon of the item before
    // could stay in sight meanwhile.
    this.showIcon();
    return settled;
  }

  override onDestroy(): void {
    this.picture.drop();
    this.data = null;
  }

  private showIcon(): void {
    const { icon: sprite, data, options } = this;
    // The loader may call back when the cell is already destroyed.
    if (!this.isValid || !sprite) return;
    const { frame, loading } = this.picture;
    const hidden = !data || (loading && options.hideWhileLoading);
    sprite.frame = hidden ? null : (frame ?? this.unknownIcon);
    sprite.enabled = sprite.frame !== null;
  }
}

/** Frames reach a little beyond the cell: their ornaments stand outside of it. */
const CANVAS = 116 / 108;

/** A cell as all screens have it. */
export function itemCell(size = 104, { name = 'ItemCell', glow = false } = {}): Node {
  const node = new Node(name, { width: size, height: size });
  const square = (part: string, side: number) => ({ name: part, width: side, height: side });
  // Added before the other children, so that it is drawn behind them.
  const light = glow ? node.addChild(picture(piece('item-glow-5'), square('Glow', size * 1.66))) : null;
  const background = node.addChild(picture(piece('item-frame-1'), square('Background', size * CANVAS)));
  const shown = node.addChild(picture(icon('help'), square('Icon', size * 0.68)));
  const words = { width: size - 14, height: 30, align: 'right' } as const;
  const count = node.addChild(label('count', '', { ...words, name: 'Count' }));
  // For a size of 104 the count stands at y -25 and the level, below, at y 34: opposite edges of
  // the cell.
  count.setPosition(-5, 27 - size / 2);
  const level = node.addChild(label('count', '', { ...words, name: 'Level', size: 20, align: 'left' }));
  level.setPosition(2, size / 2 - 18);
  const equipped = node.addChild(tag({ key: 'item_equipped' }, { name: 'Equipped', width: size - 8 }));
  equipped.active = false;
  node.addComponent(ItemCell, {
    background: background.getComponent(Sprite),
    icon: shown.getComponent(Sprite),
    countLabel: count.getComponent(Label),
    levelLabel: level.getComponent(Label),
    glow: light?.getComponent(Sprite) ?? null,
    equipped,
    qualityFrames: QUALITIES.map((quality) => piece(`item-frame-${quality}`)),
    unknownIcon: icon('help'),
  });
  return node;
}

registerPrefab('common', 'prefab/ItemCell', () => itemCell());
