import { Node } from '../../../engine';
import { Sprite } from '../../../engine/ui';
import { art, colors, type IconName, icon, label, picture, setText } from '../../../ui/kit';
import { QBButton } from '../../../ui/widgets/qbButton';

export interface TalentDie {
  readonly node: Node;
  readonly face: Node;
  /** What it is worth, which flies to the draw level. */
  readonly value: Node;
  readonly shadow: Node;
  show(face: number): void;
}

export const diePoints = (face: number) => `+${face}`;

export const pointsLabel = (name: string, color: string = colors.textBright) =>
  label('number', '', { name, width: 100, height: 40, size: 30, color });

/** One die on the table, to be tapped. Its shadow lies in the panel, below all dice. */
export function talentDie(): TalentDie {
  const node = new Node('Die', { width: 98, height: 98 });
  const face = node.addChild(picture(icon('die-1'), { name: 'Face', width: 98, height: 98 }));
  // What it is worth also stays below it for as long as it lies.
  const points = face.addChild(pointsLabel('Points'));
  const value = node.addChild(pointsLabel('Value'));
  for (const words of [points, value]) words.y = -68;
  const shadow = picture(art('shadow'), { name: 'Shadow', width: 104, height: 22 });
  node.addComponent(QBButton);
  return {
    node,
    face,
    value,
    shadow,
    show(pips) {
      face.getComponent(Sprite)!.frame = icon(`die-${pips}` as IconName);
      for (const words of [points, value]) setText(words, diePoints(pips));
    },
  };
}
