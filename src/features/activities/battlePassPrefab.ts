/*
 * Builds the battle pass window on the shared activityPanel: a plate with the season's figures
 * and, below it, a row of three tabs. The labels start empty; head places them and returns them as
 * pass, and the window view fills them from its state. Input goes the other way, from the upgrade
 * button and the tabs to the view model.
 */
import { RedDotType } from '../../core/redDots';
import { prepareTables } from '../../core/tableReader';
import type { Node } from '../../engine';
import { bar, button, colors, iconPicture, label, panel, put, redDot, tabs } from '../../ui/kit';
import { activityPanel } from './activityPanel';
import { loadActivityTables } from './state/activityTables';

export const prepare = () => prepareTables(loadActivityTables);

export default function battlePass(): Node {
  return activityPanel({
    name: 'BattlePass',
    title: 'activity_pass_title',
    extra: 'activity_luxury',
    content: { top: 358, bottom: 1234 },
    head(window, view) {
      const plate = put(window, panel('plate', { name: 'Season', width: 660, height: 190 }), 22, 50);
      const line = { height: 32, align: 'left' } as const;
      const phase = put(plate, label('caption', '', { ...line, name: 'Phase', width: 130 }), 18, 12);
      // The picture spans 14 to 122, which is why the texts beside it start at 138 or 140.
      put(plate, iconPicture('battle-pass', 108), 14, 52);
      const level = label('heading', '', { name: 'Level', width: 290, height: 46, align: 'left', size: 34 });
      put(plate, level, 140, 14);
      const experience = bar('experience', {
        name: 'Experience',
        width: 290,
        height: 40,
        text: '',
        textSize: 26,
      });
      put(plate, experience, 138, 66);
      const total = { ...line, name: 'TotalAds', width: 300, color: colors.text } as const;
      const totalAds = put(plate, label('caption', '', total), 138, 114);
      const remaining = put(
        plate,
        label('caption', '', { ...line, name: 'Remaining', width: 300 }),
        138,
        146,
      );
      const words = { key: 'activity_ad_upgrade' } as const;
      const look = {
        name: 'Upgrade',
        width: 196,
        height: 104,
        size: 24,
        icon: 'ad',
        iconSize: 34,
        gap: 5,
        // No id goes along: this claim concerns the pass as a whole, and claimRefusal looks up no
        // entry for it.
        onClick: () => view.viewModel.execute('level-ad'),
      } as const;
      // Starts 20 after the experience bar, which ends at 428, and ends at 644 inside the plate's
      // 660.
      const upgrade = put(plate, button('free', { ...look, text: words }), 448, 46);

      // The tab names have to match the ActivityTab values, since the window view sets the
      // selected tab by them; the red dots below find their tab by the same names.
      const row = tabs({
        width: 688,
        tabWidth: 208,
        tabs: [
          { name: 'rewards', text: { key: 'activity_rewards' } },
          { name: 'daily', text: { key: 'activity_daily' } },
          { name: 'weekly', text: { key: 'activity_weekly' } },
        ],
        onSelect: (tab) => view.viewModel.select(tab),
      });
      redDot(row.child('rewards')!, [RedDotType.BattlePassReward], 10);
      redDot(row.child('daily')!, [RedDotType.BattlePassDailyTask], 10);
      redDot(row.child('weekly')!, [RedDotType.BattlePassWeeklyTask], 10);
      put(window, row, 8, 256);
      const pass = { level, experience, totalAds, remaining, upgrade, tabs: row };
      // The presence of pass, not the mode, makes the window view create the daily and weekly
      // pages.
      return { mode: 'battle-pass', phase, pass };
    },
  });
}
