import type { RedDotType } from '../../core/redDots';
import { Node } from '../../engine';
import { RedDot } from '../widgets/redDot';
import { pin, put } from './layout';
import { picture, piece } from './pictures';
import { label, type Words } from './text';

/** A dot or another sign on the upper right corner of a part, shown while the server wants one of these badges shown. */
export function redDot(
  parent: Node,
  types: readonly RedDotType[] = [],
  inset = 0,
  sign = picture(piece('badge-dot'), { name: 'Dot' }),
): Node {
  const holder = new Node('RedDot', { width: 34, height: 34 });
  sign.active = false;
  holder.addChild(sign);
  holder.addComponent(RedDot, { types, redDotNode: sign });
  return pin(parent, holder, { right: inset - 17, top: inset - 17 });
}

/** A red flag with a short word. */
export function newBadge(words: Words = { key: 'stage_new' }, { name = 'New', width = 60 } = {}): Node {
  const node = picture(piece('badge-new'), { name, width, height: 36 });
  node.addChild(label('label', words, { width: width - 12, height: 34, size: 21 })).y = 3;
  return node;
}

/** A dark plate for a short state, such as 已锁定. */
export function tag(words: Words, { name = 'Tag', width = 84 } = {}): Node {
  const node = picture(piece('tag'), { name, width });
  const text = label('strong', words, { width: width - 8, height: 30, size: 21 });
  put(node, text, 4, 0);
  return node;
}

/** The strip below a window that a tap beside it closes; it can be read over any page. */
export function dismissHint(words: Words): Node {
  const node = picture(piece('toast'), { name: 'CloseHint', width: 440, height: 48 });
  node.addChild(label('label', words, { width: 420, height: 40 }));
  return node;
}

/** A brass plate for a level or a number. */
export function levelBadge(words: Words, { name = 'Level', width = 70, height = 40, size = 24 } = {}): Node {
  const node = picture(piece('level-badge'), { name, width, height });
  const text = label('count', words, { width: width - 16, height: height - 2, size });
  put(node, text, 8, 0);
  return node;
}

/** The tick on a chosen cell. */
export function checkBadge(): Node {
  return picture(piece('badge-check'), { name: 'Check' });
}

export function lockPicture(open = false, name = 'Lock'): Node {
  return picture(piece(open ? 'lock-open' : 'lock'), { name });
}
