import type {
  s2c_battle_pass_info,
  s2c_battle_pass_progress_update,
  s2c_seven_day_sign_info,
  t_battle_pass_reward,
  t_battle_pass_task,
  t_seven_day_sign,
} from '../net/schema/activity';

export enum ActivityStatus {
  Locked = 1,
  Claimable = 2,
  Claimed = 3,
}

/** What can be claimed: rewards of a day, rewards of a level, a task's experience, a level for an advertisement. */
export type ActivityAction = 'sign' | 'sign-ad' | 'base' | 'more' | 'task' | 'level-ad';

/** A claim on its way: it ends when both its reply and the changed state have come, in either order. */
export interface PendingActivityClaim {
  readonly action: ActivityAction;
  readonly id: number;
  receipt: boolean;
  updated: boolean;
  /** The request timed out; nobody knows yet whether the server did it. */
  uncertain: boolean;
}

type UpdateKind = 'sign' | 'pass' | 'reward' | 'task' | 'progress';

/** Which claims a kind of update can complete. */
const COMPLETED_BY: Readonly<Record<UpdateKind, readonly ActivityAction[]>> = {
  sign: ['sign', 'sign-ad'],
  pass: ['base', 'more', 'task', 'level-ad'],
  reward: ['base', 'more'],
  task: ['task'],
  progress: ['level-ad'],
};

const emptySign = (): Required<s2c_seven_day_sign_info> => ({
  sign_phase: 0,
  start_timestamp: 0,
  end_timestamp: 0,
  list: [],
});

const emptyPass = (period = 0): Required<s2c_battle_pass_info> => ({
  period,
  lv: 0,
  exp: 0,
  reward_list: [],
  task_list: [],
});

/** Sign-in and battle pass as the server holds them, and the one claim that may be under way. */
export class ActivityInventory {
  signReady = false;
  passReady = false;
  sign = emptySign();
  pass = emptyPass();
  pending: PendingActivityClaim | null = null;

  applySign(info: s2c_seven_day_sign_info): void {
    this.sign = {
      sign_phase: info.sign_phase ?? 0,
      start_timestamp: info.start_timestamp ?? 0,
      end_timestamp: info.end_timestamp ?? 0,
      list: valid(info.list),
    };
    this.signReady = true;
    this.updated('sign', 0, true);
  }

  updateSign(list: readonly t_seven_day_sign[]): void {
    if (!this.signReady) return;
    const days = valid(list);
    this.sign.list = merge(this.sign.list, days);
    for (const day of days) {
      const status = this.pending?.action === 'sign-ad' ? day.ad_status : day.status;
      this.updated('sign', day.base_id!, status !== ActivityStatus.Claimable);
    }
  }

  applyPass(info: s2c_battle_pass_info): void {
    this.pass = {
      period: info.period ?? 0,
      lv: info.lv ?? 0,
      exp: info.exp ?? 0,
      reward_list: valid(info.reward_list),
      task_list: valid(info.task_list),
    };
    this.passReady = true;
    this.updated('pass', 0, true);
  }

  updateRewards(list: readonly t_battle_pass_reward[]): void {
    if (!this.passReady) return;
    const levels = valid(list);
    this.pass.reward_list = merge(this.pass.reward_list, levels);
    for (const level of levels) {
      const status = this.pending?.action === 'more' ? level.more_status : level.base_status;
      this.updated('reward', level.base_id!, status !== ActivityStatus.Claimable);
    }
  }

  updateTasks(list: readonly t_battle_pass_task[]): void {
    if (!this.passReady) return;
    const tasks = valid(list);
    this.pass.task_list = merge(this.pass.task_list, tasks);
    for (const task of tasks) {
      this.updated('task', task.base_id!, task.status !== ActivityStatus.Claimable);
    }
  }

  /**
   * Another period is a new season: the lists of the old one go, the new ones come with the next full state. What
   * was claimed in the old one can no longer change there, so that its claim waits only for the reply.
   */
  updateProgress({ period = 0, lv = 0, exp = 0 }: s2c_battle_pass_progress_update): void {
    const begins = period !== this.pass.period;
    if (begins) {
      this.passReady = false;
      this.pass = emptyPass(period);
    }
    this.pass.lv = lv;
    this.pass.exp = exp;
    this.updated(begins ? 'pass' : 'progress', 0, true);
  }

  begin(action: ActivityAction, id: number): PendingActivityClaim {
    const claim = { action, id, receipt: false, updated: false, uncertain: false };
    this.pending = claim;
    return claim;
  }

  settle(failed: boolean): void {
    if (failed) this.pending = null;
    if (!this.pending) return;
    this.pending.receipt = true;
    this.finish();
  }

  invalidate(): void {
    this.signReady = false;
    this.passReady = false;
    this.pending = null;
  }

  reset(): void {
    this.invalidate();
    this.sign = emptySign();
    this.pass = emptyPass();
  }

  private updated(kind: UpdateKind, id: number, done: boolean): void {
    if (!this.pending || !done || !COMPLETED_BY[kind].includes(this.pending.action)) return;
    if (id !== 0 && id !== this.pending.id) return;
    this.pending.updated = true;
    this.finish();
  }

  private finish(): void {
    if (this.pending?.receipt && this.pending.updated) this.pending = null;
  }
}

const valid = <T extends { base_id?: number }>(list: readonly T[] = []): T[] =>
  list.filter((entry) => entry.base_id !== undefined && entry.base_id > 0).map((entry) => ({ ...entry }));

/** The held list keeps its entries and their order; what it does not know is left out. */
const merge = <T extends { base_id?: number }>(held: readonly T[], changes: readonly T[]): T[] => {
  const changed = new Map(changes.map((entry) => [entry.base_id, entry]));
  return held.map((entry) => changed.get(entry.base_id) ?? entry);
};
