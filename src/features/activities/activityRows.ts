/*
 * Builds the rows that the lists of an activity window reuse: a card with two reward columns, and
 * a task with a progress bar. Each builder makes its nodes once and returns them with a show
 * function that writes new data into them. Because a row passes from one entry to another, show
 * has to set everything that differs between entries. Claims leave through the execute callback
 * handed to the buttons.
 */
import type { ItemCellData } from '../../core/items';
import { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import { type ActivityAction, ActivityStatus } from '../../player/activityInventory';
import { ItemCell, itemCell } from '../../shell/items/itemCell';
import {
  bar,
  colors,
  highlightRow,
  label,
  listRow,
  picture,
  piece,
  put,
  type Row,
  setProgress,
  setText,
  showEach,
} from '../../ui/kit';
import type { ActivityCardRow, ActivityTaskRow } from './activityWindowState';
import { claimButton } from './claimButton';

type Execute = (action: ActivityAction, id: number) => void;

const WIDTH = 704;
/**
 * Picture of a card by the status of its plain reward; the extra reward has no say in it.
 */
export const GROUNDS = {
  [ActivityStatus.Locked]: 'card-day',
  [ActivityStatus.Claimable]: 'card-day-today',
  [ActivityStatus.Claimed]: 'card-day-done',
} as const;
/** Middles of the two columns of rewards; the second gives way when something stands beside it. */
const COLUMNS = { regular: 286, extra: 532, extraWithHint: 464 } as const;

/** A day or a level with its two rewards. */
export function activityCardRow(execute: Execute): Row<ActivityCardRow> {
  const node = new Node('Card', { width: WIDTH, height: 198 });
  const ground = put(node, picture(piece('card-day'), { name: 'Ground', width: 652 }), 26, 6);
  const title = put(node, label('heading', '', { name: 'Title', width: 104, height: 64, size: 29 }), 38, 62);
  const current = put(node, picture(piece('marker-current'), { name: 'Current' }), 6, 67);
  // Index 0 is the plain column and index 1 the extra one, the same order in which show walks the
  // rewards.
  const rewards = [0, 1].map((column) => new Node(column === 0 ? 'Rewards' : 'ExtraRewards'));
  for (const holder of rewards) {
    // The horizontal place given here is provisional, as show sets x for each card.
    put(node, holder, 0, 59);
    // Most days and levels give one thing in each column.
    holder.addChild(rewardCell());
  }
  const primary = claimButton('Primary', 232, execute);
  const extra = claimButton('Extra', 232, execute);
  put(node, primary.node, 170, 104);
  put(node, extra.node, 416, 104);
  const hint = label('caption', '', {
    name: 'Hint',
    width: 140,
    height: 62,
    wrap: true,
    color: colors.text,
  });
  put(node, hint, 508, 26);
  return {
    node,
    show(card) {
      // Goes by status, not by enabled, so the ground stays the same while another request briefly
      // disables the button.
      ground.getComponent(Sprite)!.frame = piece(GROUNDS[card.primary.status]);
      setText(title, card.title);
      current.active = card.current;
      // Two lines: what has to be done, and how far it is.
      setText(hint, card.hint.replace(' ', '\n'));
      // The hint begins at 508, inside the room of the extra column, so that column's middle moves
      // from 532 to 464 when there is a hint.
      const columns = [COLUMNS.regular, card.hint ? COLUMNS.extraWithHint : COLUMNS.extra];
      for (const [column, items] of [card.rewards, card.extraRewards].entries()) {
        // x counts from the middle of the card: 286 - 352 = -66 for the plain column, 532 - 352 =
        // 180 for the extra one.
        rewards[column]!.x = columns[column]! - WIDTH / 2;
        showItems(rewards[column]!, items, `${card.id}:${column}`);
      }
      // The id goes along at each show, since a reused button must claim for the card it stands on
      // now.
      primary.show(card.id, card.primary);
      extra.show(card.id, card.extra);
    },
  };
}

/**
 * Full size of a cell, and the width that the cells of one column share.
 */
const CELL = 72;
const ROOM = 184;

const rewardCell = () => itemCell(CELL, { detailOnClick: true });

/** Side by side, the smaller the more there are. */
function showItems(holder: Node, items: readonly ItemCellData[], binding: string): void {
  // One or two items keep 72, as 184 / 2 = 92 is more than that; four shrink to 46.
  const size = Math.min(CELL, ROOM / Math.max(1, items.length));
  showEach(holder, items, rewardCell, (cell, item, at) => {
    // Centred on the holder with gaps of 4: two cells of 72 stand at -38 and 38.
    cell.set({ x: (at - (items.length - 1) / 2) * (size + 4), scale: size / CELL });
    // Made of card, column and item, as in "3:1:101", so the same item in another card or column
    // has another key.
    const options = { bindingKey: `${binding}:${item.baseId}`, countText: `×${item.count}` };
    void cell.getComponent(ItemCell)!.render(item, options);
  });
}

/** A task of the battle pass. */
export function activityTaskRow(execute: Execute): Row<ActivityTaskRow> {
  const node = new Node('Task', { width: WIDTH, height: 164 });
  const ground = put(node, listRow({ name: 'Ground', width: 652, height: 152 }), 26, 10);
  const title = put(
    node,
    label('strong', '', { name: 'Title', width: 390, height: 44, align: 'left' }),
    52,
    22,
  );
  // The empty text only makes room for a label; show fills it with the progress.
  const look = { name: 'Progress', width: 370, height: 36, text: '', textSize: 23 } as const;
  const progress = put(node, bar('task', look), 50, 68);
  const experience = label('label', '', {
    name: 'Experience',
    width: 300,
    height: 34,
    align: 'left',
    color: colors.frost,
  });
  put(node, experience, 52, 110);
  const claim = claimButton('Primary', 206, execute);
  put(node, claim.node, 448, 48);
  return {
    node,
    show(task) {
      // Depends on status, so a finished task stays highlighted while another request keeps its
      // button disabled.
      highlightRow(ground, task.button.status === ActivityStatus.Claimable);
      setText(title, task.title);
      setProgress(progress, task.fill);
      setText(progress, task.progress);
      setText(experience, task.experience);
      claim.show(task.id, task.button);
    },
  };
}
