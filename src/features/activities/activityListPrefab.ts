import { Node } from '../../engine';
import { Alignment } from '../../engine/ui';
import type { ActivityAction } from '../../player/activityInventory';
import { list, pin } from '../../ui/kit';
import { ActivityListView } from './activityListView';
import { activityCardRow, activityTaskRow } from './activityRows';

/** As in the higher of the two windows: so many rows are made ahead. */
const SIZE = { width: 704, height: 1070 } as const;
/** Rewards stand below the names of their columns. */
const COLUMN_NAMES = 40;

export default function activityList(): Node {
  const root = new Node('ActivityList', SIZE);
  root.addComponent(Alignment, { left: 0, right: 0, top: 0, bottom: 0 });
  const execute = (action: ActivityAction, id: number) => view.param.execute(action, id);
  const cards = list({ ...SIZE, name: 'Cards', columns: 1, row: () => activityCardRow(execute) });
  const tasks = list({ ...SIZE, name: 'Tasks', columns: 1, row: () => activityTaskRow(execute) });
  pin(root, cards, { left: 0, right: 0, top: COLUMN_NAMES, bottom: 0 });
  pin(root, tasks, { left: 0, right: 0, top: 0, bottom: 0 });
  const view = root.addComponent(ActivityListView, { cards, tasks });
  return root;
}
