/*
 * Builds the nodes of one stage once and returns a `show` that refits them to a state and a
 * layout. The root hangs from its upper edge, with a 60-unit header first and the body of skills,
 * lines and joints below it. `show` handles the heading, joints, reset button and lock banner; the
 * caller puts the cells into `body` and draws through `lines`.
 */
import { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import {
  button,
  colors,
  fitWidth,
  iconPicture,
  label,
  panel,
  picture,
  piece,
  plate,
  put,
  richLabel,
  row,
  setAvailable,
  setText,
  textOf,
} from '../../ui/kit';
import type { SkillSectionState } from './skillPageState';
import type { Point, SkillTreeLayoutResult } from './skillTreeLayout';
import { SkillTreeLines } from './skillTreeLines';

const WIDTH = 680;
const HEADER_HEIGHT = 60;
const LOCKED_TITLE = '#c2c2c2';
const HINT = '#acacbb';
const LOCK_HINT = '#7082ae';

export interface SkillSection {
  readonly node: Node;
  /** Where the skills stand, with its origin in the middle of its upper edge. */
  readonly body: Node;
  readonly lines: SkillTreeLines;
  show(state: SkillSectionState, layout: SkillTreeLayoutResult): void;
}

/** One stage of the tree: its heading, the ground of its skills, and the banner that says when it opens. */
export function skillSection(stage: number, onReset: () => void): SkillSection {
  const node = new Node(`Stage${stage}`, { width: WIDTH, anchorY: 1 });
  // Layout points count from the body's origin, so the heading's height enters here once and cells
  // and lines can use those points unchanged.
  const body = node.addChild(new Node('Body', { y: -HEADER_HEIGHT }));
  const lines = body.addComponent(SkillTreeLines);
  const joint = body.addChild(picture(piece('tree-joint'), { name: 'Joint' }));
  const entryJoint = body.addChild(picture(piece('tree-joint'), { name: 'EntryJoint' }));

  const header = node.addChild(
    new Node('Header', { width: WIDTH, height: HEADER_HEIGHT, y: -HEADER_HEIGHT / 2 }),
  );
  put(header, plate('tag', { width: 652, height: 56 }), 14, 2);
  const title = put(
    header,
    label('heading', '', { name: 'Title', width: 150, height: 48, align: 'left' }),
    34,
    4,
  );
  const hint = header.addChild(richLabel('label', '', { name: 'Hint', color: HINT }));
  const reset = button('small', {
    name: 'Reset',
    text: { key: 'skill_reset' },
    width: 108,
    size: 26,
    onClick: onReset,
  });
  put(header, reset, 558, -7);

  const lock = node.addChild(panel('plate', { name: 'Lock', width: 320, height: 68 }));
  const words = lock.addChild(row({ width: 320, height: 68, gap: 6 }));
  words.addChild(iconPicture('lock-small', 40));
  const lockHint = words.addChild(richLabel('strong', '', { color: LOCK_HINT, size: 28 }));
  textOf(lockHint)!.outlineWidth = 3;

  // A null point hides the joint: the layout gives no entry to the first stage and no exit to the
  // last.
  const showJoint = (part: Node, at: Point | null, learned: boolean) => {
    part.active = at !== null;
    if (at) part.setPosition(at.x, at.y);
    part.getComponent(Sprite)!.frame = piece(learned ? 'tree-joint' : 'tree-joint-locked');
  };

  return {
    node,
    body,
    lines,
    show({ title: name, hintRichText, locked, canReset, cells }, { entry, exit, lockY, height }) {
      // The drawing reads this height right after `show` to place the next stage; a layout of 480
      // makes a node of 540.
      node.setSize(WIDTH, HEADER_HEIGHT + height);
      setText(title, name);
      textOf(title)!.color = locked ? LOCKED_TITLE : colors.textBright;
      setText(hint, hintRichText);
      hint.x = locked ? 174 : 36;
      fitWidth(hint, locked ? 278 : 350);
      reset.active = !locked;
      setAvailable(reset, canReset);
      showJoint(
        joint,
        exit,
        cells.some(({ learned }) => learned),
      );
      // Needs a learned active skill, the same condition under which `join` lights the line that
      // arrives here.
      showJoint(
        entryJoint,
        entry,
        cells.some(({ learned, kind }) => learned && kind === 'active'),
      );
      lock.active = locked;
      // The banner hangs on the root rather than the body, so the header is subtracted again: a
      // lockY of -270 becomes -330.
      lock.y = lockY - HEADER_HEIGHT;
      setText(lockHint, hintRichText);
    },
  };
}
