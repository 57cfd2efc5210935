/*
 * Builds the sign-in window on the shared activityPanel: a line with phase and countdown at the
 * top and the rules at the bottom. The two labels start empty and are returned with the mode for
 * the window view to fill; as no pass is returned, that view keeps to its single rewards page.
 */
import { prepareTables } from '../../core/tableReader';
import type { Node } from '../../engine';
import { colors, iconPicture, label, piece, put } from '../../ui/kit';
import { activityPanel } from './activityPanel';
import { GROUNDS } from './activityRows';
import { loadActivityTables } from './state/activityTables';

export const prepare = () => prepareTables(loadActivityTables);

export default function sevenDaySign(): Node {
  // The cards come with their data; their pictures come with the window.
  for (const ground of Object.values(GROUNDS)) piece(ground);
  return activityPanel({
    name: 'SevenDaySign',
    title: 'activity_seven_title',
    extra: 'activity_extra',
    content: { top: 110, bottom: 1180 },
    head(panel) {
      const small = { height: 48, width: 310 } as const;
      const phase = put(panel, label('caption', '', { ...small, name: 'Phase', align: 'left' }), 74, 44);
      // Being a child of the label, the clock hides with it; 74 less 42 puts it at 32 in the
      // panel.
      put(phase, iconPicture('clock', 34), -42, 7);
      const time = {
        ...small,
        name: 'Countdown',
        align: 'right',
        size: 24,
        color: colors.textTitle,
      } as const;
      const countdown = put(panel, label('strong', '', time), 356, 44);
      const rules = { key: 'activity_sign_rules' } as const;
      put(panel, label('caption', rules, { name: 'Rules', width: 660, height: 40 }), 22, 1186);
      return { mode: 'seven-day', phase, countdown };
    },
  });
}
