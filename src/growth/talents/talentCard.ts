/*
 * Builds the picture of one talent and gives back a small handle to fill it. talentCard creates
 * all nodes once, and show then only changes their pictures, texts, colours and visibility, so one
 * card can serve different talents in turn. The page grid and the detail window both use it. The
 * glow is left to the caller: show gives it a colour but does not switch it on.
 */
import { Node } from '../../engine';
import { assets, SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import {
  colors,
  type IconName,
  icon,
  label,
  lockPicture,
  narrowLabel,
  type PieceName,
  picture,
  piece,
  put,
  setText,
  type TalentQuality,
  talentQualities,
  textOf,
} from '../../ui/kit';
import type { TalentCellView } from './talentPageState';

/**
 * The grid of the talent page computes its columns and rows from this size too, so a change here
 * moves the cards there.
 */
export const CARD = { width: 116, height: 156 } as const;

export interface TalentCard {
  readonly node: Node;
  /** What turns over with the card; the light behind it comes later. */
  readonly body: Node;
  readonly glow: Node;
  /** `forceShown` also shows what was never drawn. */
  show(cell: TalentCellView, forceShown?: boolean): void;
}

/** One talent with its level, or a locked back as long as it was never drawn. */
export function talentCard(): TalentCard {
  const node = new Node('Card', { ...CARD });
  // Hangs on the card beside the body, not inside it, so that turning the body leaves the glow
  // alone. It starts inactive.
  const glow = node.addChild(
    picture(piece('item-glow-1'), { name: 'Glow', width: 220, height: 250, active: false }),
  );
  const body = node.addChild(new Node('Body', { ...CARD }));
  const frame = body.addChild(picture(piece('talent-card-0'), { name: 'Frame' }));
  const image = put(body, new Node('Icon', { width: 60, height: 60 }), 28, 28);
  const shown = image.addComponent(Sprite);
  const lock = body.addChild(lockPicture());
  lock.set({ scale: 0.8, y: 6 });
  const level = put(
    body,
    label('label', '', { name: 'Level', width: 90, height: 24, align: 'left', size: 20 }),
    13,
    12,
  );
  const value = put(
    body,
    label('count', '', {
      name: 'Value',
      width: 99,
      height: 26,
      align: 'right',
      size: 21,
      color: colors.textBright,
    }),
    4,
    78,
  );
  const name = body.addChild(narrowLabel('label', 94, { name: 'Name', size: 20 }));
  name.y = -47;
  textOf(name)!.lineHeight = 20;
  return {
    node,
    body,
    glow,
    // Uses no "this", so callers may take it off the card and call it alone, as the talent page
    // does. Every call sets all parts, including hidden ones, so nothing remains of the talent
    // shown before. The frame follows the quality even while the lock is shown.
    show(cell, forceShown = false) {
      const quality = cell.quality as TalentQuality;
      const tones = talentQualities[quality];
      frame.getComponent(Sprite)!.frame = piece(`talent-card-${quality}` as PieceName);
      const visible = cell.learned || forceShown;
      for (const part of [image, level, value, name]) part.active = visible;
      lock.active = !visible;
      shown.frame = iconOf(cell.icon);
      setText(level, cell.level);
      textOf(level)!.color = tones.text;
      setText(value, cell.value);
      setText(name, inTwoLines(cell.name));
      glow.getComponent(Sprite)!.color = tones.glow;
    },
  };
}

/** The table names pictures after their attribute. */
function iconOf(name: string): SpriteFrame | null {
  // Turns "tianfu_9" into "talent-9". The bundle is asked first, and a name without a picture
  // gives null, so the sprite gets no frame.
  const picture = name.replace('tianfu_', 'talent-') as IconName;
  return assets.getBundle('resources')!.exists(`ui/icons/${picture}`, SpriteFrame) ? icon(picture) : null;
}

/**
 * Up to this length a name stays whole. "移动速度加成" has six characters and becomes "移动速度" above "加成".
 */
const ONE_LINE = 5;

/** Long names break after their first word, which has four letters. */
const inTwoLines = (name: string) =>
  name.length > ONE_LINE ? `${name.slice(0, 4)}\n${name.slice(4)}` : name;
