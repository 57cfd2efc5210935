import { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import { colors, levelBadge, line, richLabel, setText, textOf } from '../../ui/kit';
import type { SkillLevelLine } from './skillPageState';

const LEAST_HEIGHT = 58;
const TEXT_LEFT = 118;
const NOT_LEARNED = '#b1b1b1';
const FROM_EQUIPMENT = '#5a83f5';

export interface SkillLevelRow {
  readonly node: Node;
  show(level: SkillLevelLine): void;
}

/** One level: its number on a badge, what the skill does then beside it. As high as the words need. */
export function skillLevelRow(width: number): SkillLevelRow {
  const node = new Node('Level', { width, anchorY: 1 });
  const badge = node.addChild(levelBadge('', { name: 'Badge', width: 84, height: 38, size: 21 }));
  const effect = node.addChild(
    richLabel('body', '', { name: 'Effect', width: width - TEXT_LEFT - 20, align: 'left' }),
  );
  // Above the row: the first one's lies out of sight.
  node.addChild(line(width - 40, colors.page)).y = 2;
  return {
    node,
    show({ richText, learned, aboveCap }) {
      const [level, ...words] = richText.split('  ');
      setText(badge, level!);
      badge.getComponent(Sprite)!.grey = !learned;
      setText(effect, words.join('  '));
      textOf(effect)!.color = aboveCap ? FROM_EQUIPMENT : learned ? colors.textBright : NOT_LEARNED;
      const height = Math.max(LEAST_HEIGHT, effect.height + 16);
      node.setSize(width, height);
      badge.setPosition(60 - width / 2, -height / 2);
      effect.setPosition(TEXT_LEFT + effect.width / 2 - width / 2, -height / 2);
    },
  };
}
