/*
 * Keeps a role's seven-day sign-in and thirty-day battle pass, and answers the requests for both.
 * No row's status is stored: it is worked out at each look from the day, the pass level, the
 * advertisements, the task progress and the claimed entries, so replies, red dots and pushed
 * updates agree. Each claim checks that status before goods or experience are given. The rows go
 * by the stored day and not by the clock, so passDay has to run first when a new day may have
 * begun.
 */
import { RedDotType } from '../src/core/redDots';
import { text } from '../src/core/text/text';
import type { t_reward } from '../src/net/schema/common';
import { grant } from './goods';
import { type Handlers, type Mirror, mirroredMessage, mirroredRows, refuseIf, required } from './requests';
import type { Game, Role } from './role';
import { TABLES } from './tables';
import { taskProgress } from './tasks';

const TaskType = { Daily: 1, Weekly: 2 } as const;
const Status = { Locked: 1, Claimable: 2, Claimed: 3 } as const;

const DAY_SECONDS = 86400;
const SIGN_DAYS = 7;
const PASS_DAYS = 30;
/** Both activities have rows for two rounds, which take turns. */
const ROUNDS = 2;

/** What was done in the rounds that run now. */
export interface ActivityState {
  /** Seconds; the midnight before the role began. */
  readonly begin: number;
  /** Days since then. */
  day: number;
  readonly passed: { level: number; exp: number };
  /** What was taken, as in "base 103". */
  readonly claimed: Set<string>;
  /** By task. */
  readonly progress: Map<number, number>;
}

/**
 * Midnight is that of the time zone the process runs in; the division turns milliseconds into
 * seconds.
 */
export const newActivities = (game: Game): ActivityState => ({
  begin: new Date(game.now()).setHours(0, 0, 0, 0) / 1000,
  day: 0,
  passed: { level: 1, exp: 0 },
  claimed: new Set(),
  progress: new Map(),
});

/**
 * Rounds count from 1: with 7 days, days 0 to 6 give 1, days 7 to 13 give 2, and day 14 gives 1
 * again.
 */
const phaseOf = ({ day }: ActivityState, days: number) => (Math.floor(day / days) % ROUNDS) + 1;

/** True when a new day has begun; what lasted until then starts anew. */
export function passDay({ game, activities }: Role): boolean {
  const { begin, day: before, claimed, progress, passed } = activities;
  const day = Math.floor((game.now() / 1000 - begin) / DAY_SECONDS);
  // A clock that was set back also ends here, so the stored day does not decrease.
  if (day <= before) return false;
  // Comparing whole blocks notices a boundary even when days were skipped: from day 5 to day 9 the
  // week goes from 0 to 1.
  const began = (days: number) => Math.floor(day / days) !== Math.floor(before / days);
  const forget = (...kinds: string[]) => {
    for (const entry of [...claimed]) if (kinds.includes(entry.split(' ')[0]!)) claimed.delete(entry);
  };
  // Daily tasks start anew on each new day, the others only when a week counted from the role's
  // first day is over.
  for (const { id, task_type } of TABLES.passTasks.values())
    if (task_type === TaskType.Daily || began(7)) {
      progress.delete(id);
      claimed.delete(`task ${id}`);
    }
  if (began(SIGN_DAYS)) forget('reward', 'ad_reward');
  if (began(PASS_DAYS)) {
    forget('base', 'more');
    Object.assign(passed, { level: 1, exp: 0 });
  }
  activities.day = day;
  return true;
}

/**
 * The claimed entry counts before `earned`, so a reward once taken stays taken until passDay
 * forgets it.
 */
const statusOf = ({ activities }: Role, kind: string, id: number, earned: boolean): number => {
  if (activities.claimed.has(`${kind} ${id}`)) return Status.Claimed;
  return earned ? Status.Claimable : Status.Locked;
};

const signDays = (role: Role) =>
  [...TABLES.signDays.values()]
    .filter(({ sign_phase }) => sign_phase === phaseOf(role.activities, SIGN_DAYS))
    .map(({ id, day }) => {
      // Days in the table count from 1: on stored day 9, 9 % 7 is 2, so days 1 to 3 are reached.
      // Missed days stay claimable until the round ends.
      const reached = role.activities.day % SIGN_DAYS >= day - 1;
      return {
        base_id: id,
        status: statusOf(role, 'reward', id, reached),
        ad_status: statusOf(role, 'ad_reward', id, reached),
      };
    });

const passLevels = (role: Role) =>
  [...TABLES.passLevels.values()]
    .filter(({ period }) => period === phaseOf(role.activities, PASS_DAYS))
    .map(({ id, lv, ad_times_limit }) => {
      const reached = role.activities.passed.level >= lv;
      return {
        base_id: id,
        base_status: statusOf(role, 'base', id, reached),
        more_status: statusOf(role, 'more', id, reached && role.advertisements.total >= ad_times_limit),
      };
    });

const passTasks = (role: Role) =>
  [...TABLES.passTasks.values()].map(({ id, args }) => {
    const progress = taskProgress(role, id);
    return { base_id: id, progress, status: statusOf(role, 'task', id, progress >= args[1]) };
  });

const passProgress = ({ activities }: Role) => ({
  period: phaseOf(activities, PASS_DAYS),
  lv: activities.passed.level,
  exp: activities.passed.exp,
});

/** Takes something once, while it is there to be taken. */
function claim(role: Role, kind: string, id: number, status: number | undefined): void {
  // An id outside the current round has no status, and undefined is refused just like locked or
  // claimed.
  refuseIf(status !== Status.Claimable, text('activity_unavailable'));
  role.activities.claimed.add(`${kind} ${id}`);
}

export function claimSignDay(role: Role, id = 0, kind: 'reward' | 'ad_reward' = 'reward'): t_reward[] {
  const day = signDays(role).find(({ base_id }) => base_id === id);
  claim(role, kind, id, kind === 'reward' ? day?.status : day?.ad_status);
  return grant(role, TABLES.signDays.get(id)![kind]);
}

/**
 * The lv_up_exp of this row is the price of leaving the current level; 0 marks the last one.
 */
const levelRow = ({ activities }: Role) =>
  [...TABLES.passLevels.values()].find(
    ({ period, lv }) => period === phaseOf(activities, PASS_DAYS) && lv === activities.passed.level,
  )!;

export function raisePassLevel(role: Role): void {
  refuseIf(levelRow(role).lv_up_exp === 0, text('activity_max_level'));
  role.activities.passed.level++;
}

function addPassExperience(role: Role, exp: number): void {
  const { passed } = role.activities;
  passed.exp += exp;
  // The price is read again after each level. With 80 exp, a gain of 150 and prices of 100 and
  // 120, 230 becomes 130 and then 10, two levels higher. At the last level exp just adds up.
  for (let need = levelRow(role).lv_up_exp; need > 0 && passed.exp >= need; need = levelRow(role).lv_up_exp) {
    passed.exp -= need;
    passed.level++;
  }
}

export function activityDots(role: Role): (readonly [RedDotType, boolean])[] {
  const waits = (...statuses: (number | undefined)[]) => statuses.includes(Status.Claimable);
  const rewards = passLevels(role).some((level) => waits(level.base_status, level.more_status));
  const tasks = (type: number) =>
    passTasks(role).some(
      (task) => waits(task.status) && TABLES.passTasks.get(task.base_id)!.task_type === type,
    );
  const [daily, weekly] = [tasks(TaskType.Daily), tasks(TaskType.Weekly)];
  // The sign-in dot goes by the plain reward alone, while the dot of the whole pass lights up for
  // any of the three below it.
  return [
    [RedDotType.SevenDaySign, signDays(role).some((day) => waits(day.status))],
    [RedDotType.BattlePass, rewards || daily || weekly],
    [RedDotType.BattlePassReward, rewards],
    [RedDotType.BattlePassDailyTask, daily],
    [RedDotType.BattlePassWeeklyTask, weekly],
  ];
}

/**
 * A new round brings rows with other ids, so sign days and pass levels push added rows too; the
 * tasks are the same table in every round.
 */
export const activityMirrors: readonly Mirror[] = [
  mirroredRows('base_id', signDays, ({ added, updated }, push) =>
    push('seven_day_sign_update', { list: [...added, ...updated] }),
  ),
  mirroredMessage('battle_pass_progress_update', passProgress),
  mirroredRows('base_id', passLevels, ({ added, updated }, push) =>
    push('battle_pass_reward_update', { list: [...added, ...updated] }),
  ),
  mirroredRows('base_id', passTasks, ({ updated }, push) =>
    push('battle_pass_task_update', { list: updated }),
  ),
];

export const activityHandlers = {
  seven_day_sign_info(role) {
    const { begin, day } = role.activities;
    // Goes back to the first day of the round: day 9 gives 9 - 2 = 7, so the round runs from day 7
    // up to the start of day 14.
    const start_timestamp = begin + (day - (day % SIGN_DAYS)) * DAY_SECONDS;
    return {
      list: signDays(role),
      sign_phase: phaseOf(role.activities, SIGN_DAYS),
      start_timestamp,
      end_timestamp: start_timestamp + SIGN_DAYS * DAY_SECONDS,
    };
  },

  seven_day_sign_reward: (role, { base_id }) => ({ reward_list: claimSignDay(role, base_id) }),

  battle_pass_info: (role) => ({
    ...passProgress(role),
    reward_list: passLevels(role),
    task_list: passTasks(role),
  }),

  battle_pass_base_reward(role, { base_id = 0 }) {
    claim(role, 'base', base_id, passLevels(role).find((level) => level.base_id === base_id)?.base_status);
    return { reward_list: grant(role, TABLES.passLevels.get(base_id)!.reward) };
  },

  battle_pass_more_reward(role, { base_id = 0 }) {
    claim(role, 'more', base_id, passLevels(role).find((level) => level.base_id === base_id)?.more_status);
    return { reward_list: grant(role, TABLES.passLevels.get(base_id)!.more_reward) };
  },

  battle_pass_task_reward(role, { base_id = 0 }) {
    const task = required(TABLES.passTasks.get(base_id), text('activity_unavailable'));
    claim(role, 'task', base_id, passTasks(role).find((one) => one.base_id === base_id)?.status);
    addPassExperience(role, task.exp);
    return { ret: 1 };
  },
} satisfies Handlers;
