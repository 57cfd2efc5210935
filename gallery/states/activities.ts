/*
 * Defines the gallery's states for the seven-day sign-in and the battle pass. A role function
 * changes the player on the server before the login, answers decides how requests are met, and
 * opened acts on the finished view. Both screens lead to the shared activity window, which is why
 * each state names it in shows.
 */
import type { Role } from '../../devserver/role';
import type { ActivityTab } from '../../src/features/activities/activityWindowState';
import type { ActivityWindowView } from '../../src/features/activities/activityWindowView';
import type { ViewBase } from '../../src/ui/views/viewBase';
import type { States } from '../states';
import { until } from '../until';

const DAY_SECONDS = 86400;

/** On the third day, with some rewards taken. */
function signed(role: Role): void {
  const { activities } = role;
  // The start moves back two days, in seconds, and day counts from 0, so 2 is the third day.
  Object.assign(activities, { begin: activities.begin - 2 * DAY_SECONDS, day: 2 });
  for (const claim of ['reward 101', 'reward 102', 'ad_reward 102']) activities.claimed.add(claim);
}

function experienced(role: Role): void {
  const { activities, advertisements } = role;
  Object.assign(activities.passed, { level: 12, exp: 86 });
  // Takes the base rewards 101 to 111 and the extra ones 101 to 107, leaving level 12 and the
  // extras from level 8 unclaimed.
  for (let level = 1; level < 12; level++) {
    activities.claimed.add(`base ${100 + level}`);
    if (level < 8) activities.claimed.add(`more ${100 + level}`);
  }
  advertisements.total = 12;
  for (const [task, progress] of [
    [10001, 3],
    [10002, 64],
    [10006, 30],
  ] as const)
    activities.progress.set(task, progress);
  activities.claimed.add('task 10006');
}

const select = (tab: ActivityTab) => (view: ViewBase) => (view as ActivityWindowView).viewModel.select(tab);

export const states: States = {
  'seven-day': { screen: 'SevenDaySign', shows: 'ActivityList', role: signed },
  'seven-day-failed': {
    screen: 'SevenDaySign',
    shows: 'ActivityList',
    role: signed,
    answers: { seven_day_sign_info: { refusal: '活动正在结算' } },
  },
  'seven-day-waiting': {
    screen: 'SevenDaySign',
    shows: 'ActivityList',
    role: signed,
    answers: { seven_day_sign_reward: { silent: true } },
    async opened(view) {
      const { viewModel } = view as ActivityWindowView;
      await until(() => viewModel.state.value?.retry);
      // Not awaited, because the reward request gets no answer and the screen is meant to be seen
      // while waiting.
      viewModel.execute('sign', 103);
    },
  },
  'battle-pass-new': { screen: 'BattlePass', shows: 'ActivityList' },
  'battle-pass': { screen: 'BattlePass', shows: 'ActivityList', role: experienced },
  'battle-pass-tasks': {
    screen: 'BattlePass',
    shows: 'ActivityList',
    role: experienced,
    opened: select('daily'),
  },
};
