import { Node } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Label, Sprite } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';
import { put } from './layout';
import { type IconName, icon, picture, piece } from './pictures';
import { label, type Words } from './text';

export interface SlotOptions {
  name?: string;
  icon?: IconName | SpriteFrame;
  /** Below the slot. */
  text?: Words;
  size?: number;
}

const frameOf = (shown: IconName | SpriteFrame) => (typeof shown === 'string' ? icon(shown) : shown);

/**
 * A round slot for a skill in battle. `setCooldown` darkens it, and the sprite of its child "Icon" can be
 * changed at any time.
 */
export function skillSlot({ name = 'Slot', text, size = 114, ...options }: SlotOptions = {}): Node {
  const node = new Node(name, { width: size, height: size });
  node.addChild(picture(piece('skill-slot'), { name: 'Frame', width: size, height: size }));
  addIcon(node, options.icon, size * 0.58, size * 0.035);
  const shade = node.addChild(
    picture(piece('skill-shade'), { name: 'Shade', width: size, height: size, active: false }),
  );
  // Uncovers clockwise from the top.
  shade.getComponent(Sprite)!.assign({ kind: 'filled', fillDirection: 'radial', fillStart: 0.25 });
  addCooldown(node, 'cooldown', size);
  if (text !== undefined) {
    put(node, label('label', text, { name: 'Name', width: size + 4, height: 30 }), -2, size - 21);
  }
  node.addComponent(QBButton);
  return node;
}

/** A six-sided slot for an arcane, which uncovers from above. */
export function arcaneSlot({ name = 'Arcane', text = '', size = 78, ...options }: SlotOptions = {}): Node {
  const node = new Node(name, { width: size, height: size });
  node.addChild(picture(piece('arcane-slot'), { name: 'Frame', width: size, height: size }));
  addIcon(node, options.icon, size * 0.56, size * 0.013);
  const shade = node.addChild(
    picture(piece('arcane-shade'), { name: 'Shade', width: size, height: size, active: false }),
  );
  shade.getComponent(Sprite)!.assign({ kind: 'filled', fillDirection: 'vertical' });
  addCooldown(node, 'number', size);
  put(
    node,
    label('count', '', { name: 'Count', width: 44, height: 26, align: 'right', size: 21 }),
    size - 43,
    -4,
  );
  const words = label('label', text, { name: 'Name', width: size + 4, height: 24, size: 20 });
  // Narrow, because names of four letters stand side by side.
  put(node, words, -2, size - 14).scaleX = 0.94;
  node.addComponent(QBButton);
  return node;
}

function addIcon(node: Node, shown: SlotOptions['icon'], size: number, y: number): void {
  const frame = shown === undefined ? null : frameOf(shown);
  const child = node.addChild(new Node('Icon', { width: size, height: size, y }));
  child.addComponent(Sprite, { frame });
}

function addCooldown(node: Node, style: 'cooldown' | 'number', size: number): void {
  const seconds = label(style, '', {
    name: 'Cooldown',
    width: size - 14,
    height: style === 'number' ? 36 : 64,
  });
  seconds.active = false;
  node.addChild(seconds);
}

/** `left` is the share of the cooldown that is still to come; 0 uncovers the slot. */
export function setCooldown(slot: Node, left: number, text = ''): void {
  const shade = slot.child('Shade')!;
  const seconds = slot.child('Cooldown')!;
  shade.active = left > 0;
  seconds.active = left > 0 && text !== '';
  const sprite = shade.getComponent(Sprite)!;
  sprite.fillRange = sprite.fillDirection === 'radial' ? -left : left;
  seconds.getComponent(Label)!.text = text;
}
