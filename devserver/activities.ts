import { RedDotType } from '../src/core/redDots';
import { text } from '../src/core/text/text';
import type { t_reward } from '../src/net/schema/common';
import { grant } from './goods';
import { type Handlers, type Mirror, mirror, mirroredMessage, refuseIf, required } from './requests';
import type { Game, Role } from './role';
import { TABLES } from './tables';

/** What tasks of the battle pass count. */
export const TaskKind = {
  PassStage: 1,
  Kill: 2,
  Dungeon: 3,
  LearnTalent: 4,
  Strengthen: 5,
  SpendStamina: 6,
  Decompose: 7,
  Login: 8,
  OpenChest: 9,
  Compose: 10,
} as const;
const TaskType = { Daily: 1, Weekly: 2 } as const;
const Status = { Locked: 1, Claimable: 2, Claimed: 3 } as const;

const DAY_SECONDS = 86400;
const SIGN_DAYS = 7;
const PASS_DAYS = 30;
/** Both activities have rows for two rounds, which take turns. */
const ROUNDS = 2;

/** Days since the role began, and what was done in the rounds that run now. */
export class ActivityState {
  day = 0;
  readonly passed = { level: 1, exp: 0 };
  /** What was taken, as in "base 103". */
  readonly claimed = new Set<string>();
  /** Progress by task. */
  private readonly progress = new Map<number, number>();
  /** Seconds; the midnight before the role began. */
  private readonly begin: number;

  constructor(private readonly game: Game) {
    this.begin = new Date(game.now()).setHours(0, 0, 0, 0) / 1000;
  }

  get signPhase(): number {
    return (Math.floor(this.day / SIGN_DAYS) % ROUNDS) + 1;
  }

  get signStart(): number {
    return this.begin + Math.floor(this.day / SIGN_DAYS) * SIGN_DAYS * DAY_SECONDS;
  }

  get signEnd(): number {
    return this.signStart + SIGN_DAYS * DAY_SECONDS;
  }

  get passPeriod(): number {
    return (Math.floor(this.day / PASS_DAYS) % ROUNDS) + 1;
  }

  /** True when a new day has begun. */
  passTime(): boolean {
    const day = Math.floor((this.game.now() / 1000 - this.begin) / DAY_SECONDS);
    if (day <= this.day) return false;
    const began = (days: number) => Math.floor(day / days) !== Math.floor(this.day / days);
    for (const { id, task_type } of TABLES.passTasks.values())
      if (task_type === TaskType.Daily || began(7)) {
        this.progress.delete(id);
        this.claimed.delete(`task ${id}`);
      }
    if (began(SIGN_DAYS)) this.forget('reward', 'ad_reward');
    if (began(PASS_DAYS)) {
      this.forget('base', 'more');
      Object.assign(this.passed, { level: 1, exp: 0 });
    }
    this.day = day;
    return true;
  }

  private forget(...kinds: string[]): void {
    for (const entry of [...this.claimed])
      if (kinds.includes(entry.split(' ')[0]!)) this.claimed.delete(entry);
  }

  count(kind: number, times = 1): void {
    for (const { id, args } of TABLES.passTasks.values())
      if (args[0] === kind) this.progress.set(id, Math.min(args[1], this.progressOf(id) + times));
  }

  progressOf(task: number): number {
    return this.progress.get(task) ?? 0;
  }

  status(kind: string, id: number, earned: boolean): number {
    if (this.claimed.has(`${kind} ${id}`)) return Status.Claimed;
    return earned ? Status.Claimable : Status.Locked;
  }
}

const signDays = ({ activities }: Role) =>
  [...TABLES.signDays.values()]
    .filter(({ sign_phase }) => sign_phase === activities.signPhase)
    .map(({ id, day }) => {
      const reached = activities.day % SIGN_DAYS >= day - 1;
      return {
        base_id: id,
        status: activities.status('reward', id, reached),
        ad_status: activities.status('ad_reward', id, reached),
      };
    });

const passLevels = ({ activities, advertisements }: Role) =>
  [...TABLES.passLevels.values()]
    .filter(({ period }) => period === activities.passPeriod)
    .map(({ id, lv, ad_times_limit }) => {
      const reached = activities.passed.level >= lv;
      return {
        base_id: id,
        base_status: activities.status('base', id, reached),
        more_status: activities.status('more', id, reached && advertisements.total >= ad_times_limit),
      };
    });

const passTasks = ({ activities }: Role) =>
  [...TABLES.passTasks.values()].map(({ id, args }) => {
    const progress = activities.progressOf(id);
    return { base_id: id, progress, status: activities.status('task', id, progress >= args[1]) };
  });

const passProgress = ({ activities: { passPeriod, passed } }: Role) => ({
  period: passPeriod,
  lv: passed.level,
  exp: passed.exp,
});

/** Takes something once, while it is there to be taken. */
function claim(role: Role, kind: string, id: number, status: number | undefined): void {
  refuseIf(status !== Status.Claimable, text('activity_unavailable'));
  role.activities.claimed.add(`${kind} ${id}`);
}

export function claimSignDay(role: Role, id = 0, kind: 'reward' | 'ad_reward' = 'reward'): t_reward[] {
  const day = signDays(role).find(({ base_id }) => base_id === id);
  claim(role, kind, id, kind === 'reward' ? day?.status : day?.ad_status);
  return grant(role, TABLES.signDays.get(id)![kind]);
}

const levelRow = ({ activities }: Role) =>
  [...TABLES.passLevels.values()].find(
    ({ period, lv }) => period === activities.passPeriod && lv === activities.passed.level,
  )!;

export function raisePassLevel(role: Role): void {
  refuseIf(levelRow(role).lv_up_exp === 0, text('activity_max_level'));
  role.activities.passed.level++;
}

function addPassExperience(role: Role, exp: number): void {
  const { passed } = role.activities;
  passed.exp += exp;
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
  return [
    [RedDotType.SevenDaySign, signDays(role).some((day) => waits(day.status))],
    [RedDotType.BattlePass, rewards || daily || weekly],
    [RedDotType.BattlePassReward, rewards],
    [RedDotType.BattlePassDailyTask, daily],
    [RedDotType.BattlePassWeeklyTask, weekly],
  ];
}

const byBaseId = <R extends { base_id: number }>(rows: readonly R[]) =>
  new Map(rows.map((row) => [row.base_id, row]));

export const activityMirrors: readonly Mirror[] = [
  mirror(
    (role) => byBaseId(signDays(role)),
    ({ added, updated }, push) => push('seven_day_sign_update', { list: [...added, ...updated] }),
  ),
  mirroredMessage('battle_pass_progress_update', passProgress),
  mirror(
    (role) => byBaseId(passLevels(role)),
    ({ added, updated }, push) => push('battle_pass_reward_update', { list: [...added, ...updated] }),
  ),
  mirror(
    (role) => byBaseId(passTasks(role)),
    ({ updated }, push) => push('battle_pass_task_update', { list: updated }),
  ),
];

export const activityHandlers = {
  seven_day_sign_info: (role) => ({
    list: signDays(role),
    sign_phase: role.activities.signPhase,
    start_timestamp: role.activities.signStart,
    end_timestamp: role.activities.signEnd,
  }),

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
