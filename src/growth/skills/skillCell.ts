/*
 * Builds the node for one skill of the tree and fills it from a SkillCellState. The kind picks
 * sizes and positions once, when the cell is made; show can then be called again and again and
 * changes only name, icon, texts and colours. A cell must therefore be shown states of the kind it
 * was built for.
 */
import { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import { SkillIcon } from '../../shell/items/skillIcon';
import { colors, label, narrowLabel, type PieceName, picture, piece, setText, textOf } from '../../ui/kit';
import { QBButton } from '../../ui/widgets/qbButton';
import type { SkillCellState } from './skillPageState';

interface Look {
  readonly frame: PieceName;
  readonly size: number;
  readonly icon: number;
  /** Heights of the parts above the middle. */
  readonly iconY: number;
  readonly nameY: number;
  readonly levelY: number;
}

/**
 * Positions count from the middle of the frame, upwards positive. For passives the level stands
 * above the name, for the other kinds below it.
 */
const LOOKS: Readonly<Record<SkillCellState['kind'], Look>> = {
  active: { frame: 'tree-root', size: 108, icon: 68, iconY: 2, nameY: -42, levelY: -63 },
  upgrade: { frame: 'tree-cell', size: 88, icon: 56, iconY: 3, nameY: -32, levelY: -53 },
  passive: { frame: 'tree-passive', size: 76, icon: 46, iconY: 6, nameY: -48, levelY: -21 },
};

/** Half the height of a line of text. */
const HALF_LINE = 14;
const NOT_LEARNED = '#c2c2c2';

export interface SkillCell {
  readonly node: Node;
  show(state: SkillCellState): void;
}

/** One skill of the tree, to be tapped. */
export function skillCell(kind: SkillCellState['kind']): SkillCell {
  const look = LOOKS[kind];
  const { size } = look;
  // Reaches down to its words: they can be tapped, and the guide's frame has room for them.
  const below = HALF_LINE - Math.min(look.nameY, look.levelY);
  const height = size / 2 + below;
  // The anchor keeps the node's origin in the middle of the frame although the node reaches
  // further down. For an active skill, below is 14 + 63 = 77 and height 54 + 77 = 131, so the
  // anchor lies at 77/131 of the height.
  const node = new Node('Skill', { width: size, height, anchorY: below / height });
  // Passives have no glow, so show has to check for it.
  const glow = kind === 'passive' ? null : picture(piece('tree-glow'), { name: 'Glow' });
  if (glow) node.addChild(glow.set({ width: size * 1.7, height: size * 1.7 }));
  const frame = node.addChild(picture(piece(look.frame), { name: 'Frame', width: size, height: size }));
  const image = node.addChild(new Node('Icon', { width: look.icon, height: look.icon, y: look.iconY }));
  const fallback = node.addChild(label('strong', '', { name: 'Fallback', width: 80, height: 40, size: 28 }));
  const icon = node.addComponent(SkillIcon, {
    image: image.addComponent(Sprite),
    fallback: textOf(fallback) as SkillIcon['fallback'],
  });
  // Names of passives get just the width of their frame, 76; the others may run wider than theirs.
  const room = kind === 'passive' ? 76 : 120;
  const name = node.addChild(narrowLabel('label', room, { name: 'Name', size: 20 }));
  const level = node.addChild(label('label', '', { name: 'Level', size: 20 }));
  name.y = look.nameY;
  level.y = look.levelY;
  node.addComponent(QBButton);
  return {
    node,
    show(state) {
      const { learned } = state;
      node.name = `Skill${state.id}`;
      if (glow) glow.active = learned;
      frame.getComponent(Sprite)!.grey = !learned;
      icon.render(state.icon, state.name, learned);
      setText(name, state.name);
      // A level of "2/5" reads "2/5" on a passive and "(2/5)" on the others.
      setText(level, kind === 'passive' ? state.level : `(${state.level})`);
      for (const text of [name, level]) textOf(text)!.color = learned ? colors.textBright : NOT_LEARNED;
    },
  };
}
