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
  states,
  type TalentQuality,
  talentQualities,
  textOf,
} from '../../ui/kit';
import type { TalentCellView } from './talentPageState';

export const CARD = { width: 116, height: 156 } as const;

export interface TalentCard {
  readonly node: Node;
  /** What turns over with the card; the light behind it comes later. */
  readonly body: Node;
  readonly glow: Node;
  /** `forceShown` also shows what was never drawn. */
  show(cell: TalentCellView, forceShown?: boolean): void;
}

/** One talent with its level, or under a lock what it will be, as long as it was never drawn. */
export function talentCard(): TalentCard {
  const node = new Node('Card', { ...CARD });
  const glow = node.addChild(
    picture(piece('item-glow-1'), { name: 'Glow', width: 220, height: 250, active: false }),
  );
  const body = node.addChild(new Node('Body', { ...CARD }));
  const frame = body.addChild(picture(piece('talent-card-0'), { name: 'Frame' }));
  const image = put(body, new Node('Icon', { width: 60, height: 60 }), 28, 28);
  const shown = image.addComponent(Sprite);
  const lock = body.addChild(lockedTalent());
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
  const name = body.addChild(nameLabel());
  return {
    node,
    body,
    glow,
    show(cell, forceShown = false) {
      const quality = cell.quality as TalentQuality;
      const tones = talentQualities[quality];
      frame.getComponent(Sprite)!.frame = piece(`talent-card-${quality}` as PieceName);
      const visible = cell.learned || forceShown;
      for (const part of [image, level, value, name]) part.active = visible;
      lock.active = !visible;
      const picture = iconOf(cell.icon);
      if (!visible) {
        lock.child('Picture')!.getComponent(Sprite)!.frame = picture;
        setText(lock.child('Name')!, inTwoLines(cell.name));
        return;
      }
      shown.frame = picture;
      setText(level, cell.level);
      textOf(level)!.color = tones.text;
      setText(value, cell.value);
      setText(name, inTwoLines(cell.name));
      glow.getComponent(Sprite)!.color = tones.glow;
    },
  };
}

function nameLabel(color?: string): Node {
  const node = narrowLabel('label', 94, { name: 'Name', size: 20, color });
  node.y = -47;
  textOf(node)!.lineHeight = 20;
  return node;
}

function lockedTalent(): Node {
  const node = new Node('Lock', { ...CARD });
  const { emptySlotTint: color, emptySlotOpacity: opacity } = states;
  const shape = put(node, new Node('Picture', { width: 60, height: 60, opacity }), 28, 28);
  shape.addComponent(Sprite, { grey: true, color });
  node.addChild(nameLabel(colors.textFaint));
  put(node, lockPicture().set({ scale: 0.6 }), 60, 60);
  return node;
}

/** The table names pictures after their attribute. */
function iconOf(name: string): SpriteFrame | null {
  const picture = name.replace('tianfu_', 'talent-') as IconName;
  return assets.getBundle('resources')!.exists(`ui/icons/${picture}`, SpriteFrame) ? icon(picture) : null;
}

const ONE_LINE = 5;

/** Long names break after their first word, which has four letters. */
const inTwoLines = (name: string) =>
  name.length > ONE_LINE ? `${name.slice(0, 4)}\n${name.slice(4)}` : name;
