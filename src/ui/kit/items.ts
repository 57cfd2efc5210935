import { Component, type Node } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Label, Sprite } from '../../engine/ui';
import { checkBadge, newBadge, tag } from './badges';
import { put } from './layout';
import { picture, piece } from './pictures';
import { label, narrowLabel } from './text';
import { colors, type Quality, states } from './theme';

export interface ItemLook {
  /** Colour and ornament of the frame; `goods` for anything on sale, `empty` for a free cell. */
  quality: Quality | 'goods' | 'empty';
  /** Without a frame around it. */
  bare?: boolean;
  icon?: SpriteFrame | null;
  /** In the lower right corner, such as "×5" or "+12". */
  count?: string;
  /** In the upper left corner, such as "Lv.3". */
  level?: string;
  /** Light behind the frame. */
  glow?: boolean;
  isNew?: boolean;
  /** A short word across the cell, such as 已锁定. */
  tag?: string;
  selected?: boolean;
  /** Cannot be chosen now. */
  dimmed?: boolean;
  /** The icon only hints at what belongs here. */
  hint?: boolean;
}

/** Pictures reach a little beyond the cell: their ornaments stand outside of the frame. */
const CANVAS = 116 / 108;
const ICON = 0.68;
const SMALL = 80;

/** From the lowest to the uppermost. */
const PARTS = ['Glow', 'Frame', 'Icon', 'Count', 'Level', 'Tag', 'Selected', 'New'];

/** Shows one thing in a frame of its quality. Parts that are not needed are not made. */
export class ItemFrame extends Component {
  #look: ItemLook = { quality: 'empty' };

  get look(): Readonly<ItemLook> {
    return this.#look;
  }

  /** What nearly all cells show. */
  override *onAhead(): Generator<void> {
    if (this.node.children.length > 0) return;
    this.show({ quality: 1, icon: piece('item-frame-1'), count: '1' });
    yield;
    this.show({ quality: 'empty', bare: true });
  }

  show(look: ItemLook): void {
    // Only what changed: someone else may be fading the cell.
    if (!look.dimmed !== !this.#look.dimmed) this.node.opacity = look.dimmed ? 110 : 255;
    this.#look = look;
    const { quality, icon = null, hint = false } = look;
    const size = this.node.width;
    const glowing = look.glow === true && typeof quality === 'number';
    this.#part(
      'Glow',
      glowing,
      () => picture(piece('item-glow-1'), { width: size * 1.66, height: size * 1.66 }),
      (node) => {
        node.getComponent(Sprite)!.frame = piece(`item-glow-${quality as Quality}`);
      },
    );
    this.#part(
      'Frame',
      !look.bare,
      () => picture(piece('item-frame-empty')),
      (node) => {
        node.setSize(size * CANVAS, size * CANVAS);
        node.getComponent(Sprite)!.frame = piece(`item-frame-${quality}`);
      },
    );
    this.#part(
      'Icon',
      icon !== null,
      () => picture(icon!),
      (node) => {
        const room = size * ICON;
        const scale = room / Math.max(icon!.width, icon!.height);
        node.setSize(icon!.width * scale, icon!.height * scale);
        const sprite = node.getComponent(Sprite)!;
        sprite.frame = icon;
        sprite.grey = hint;
        sprite.color = hint ? states.emptySlotTint : '#ffffff';
        node.opacity = hint ? states.emptySlotOpacity : 255;
      },
    );
    this.#part(
      'Count',
      !!look.count,
      () => countLabel(size),
      (node) => {
        node.getComponent(Label)!.text = look.count!;
      },
    );
    this.#part(
      'Level',
      !!look.level,
      () => levelLabel(size),
      (node) => {
        node.getComponent(Label)!.text = look.level!;
      },
    );
    this.#part(
      'Tag',
      !!look.tag,
      () => tag(''),
      (node) => {
        node.getComponentInChildren(Label)!.text = look.tag!;
        node.y = size / 2 - 22;
      },
    );
    this.#part('Selected', look.selected === true, () => selectedMark(size * CANVAS));
    this.#part(
      'New',
      look.isNew === true,
      () => newBadge(),
      (node) => {
        node.setPosition(-size / 2 + 20, size / 2 - 8);
      },
    );
  }

  #part(name: string, wanted: boolean, make: () => Node, update?: (node: Node) => void): void {
    let node = this.node.child(name);
    if (!wanted) {
      if (node) node.active = false;
      return;
    }
    if (!node) {
      node = this.node.addChild(make());
      node.name = name;
      // Also a part that comes late, such as a picture that had to be loaded, lies below those after it.
      const below = PARTS.slice(0, PARTS.indexOf(name));
      node.siblingIndex = this.node.children.filter((part) => below.includes(part.name)).length;
    }
    node.active = true;
    update?.(node);
  }
}

function countLabel(size: number): Node {
  const color = colors.textTitle;
  if (size > SMALL)
    return label('count', '', { width: size - 8, height: 30, align: 'right', color }).set({
      x: -2,
      y: 27 - size / 2,
    });
  // It stands lower, so that icon and number can both be seen, and long numbers become narrow but not small.
  return narrowLabel('count', size - 10, { size: 21, color }).set({
    anchorX: 1,
    x: size / 2 - 5,
    y: 16 - size / 2,
  });
}

function levelLabel(size: number): Node {
  const node = label('count', '', { width: size - 14, height: 30, size: 20, align: 'left' });
  node.setPosition(2, size / 2 - 18);
  return node;
}

function selectedMark(size: number): Node {
  const node = picture(piece('item-selected'), { width: size, height: size });
  put(node, checkBadge(), size - 33, -7);
  return node;
}
