/*
 * Turns the activity model into the state and countdown that a window shows, and passes the
 * player's actions on. Snapshots, changes of loading, another tab, and the beginning or end of the
 * active period each lead to a new projection. An action is first checked against the current
 * moment and becomes a toast when there is a reason against it. The clock is fed both by snapshots
 * and by a tick once a second.
 */
import { clockText } from '../../core/dateUtil';
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { text } from '../../core/text/text';
import type { ActivityAction } from '../../player/activityInventory';
import {
  type ActivityMoment,
  type ActivityTab,
  type ActivityWindowState,
  activityWindow,
  unavailable,
} from './activityWindowState';
import type { ActivityKind } from './state/activityContracts';
import type { ActivityDataSource } from './state/activityDataSource';
import { ActivityModel } from './state/activityModel';

const DAY_SECONDS = 86400;

/** What the window of the sign-in or of the battle pass shows, and why something cannot be claimed. */
@BindModel(ActivityModel)
export class ActivityViewModel extends ViewModelBase<ActivityModel> {
  /** Null until the first projection. */
  readonly state = new Observable<ActivityWindowState | null>(null);
  /** Until the sign-in ends. */
  readonly countdown = new Observable('');
  private kind: ActivityKind = 'seven-day';
  private tab: ActivityTab = 'rewards';
  /** Seconds of the server's clock. */
  private now = 0;
  /**
   * Whether the period was running at the last count; a change of it calls for a projection.
   */
  private wasActive = false;

  initialize(kind: ActivityKind, source: ActivityDataSource): void {
    // Set before the model starts, because a projection reads it.
    this.kind = kind;
    this.follow(this.model.state, (snapshot) => {
      // An older snapshot cannot turn the clock back, whereas tick sets it outright.
      this.now = Math.max(this.now, snapshot.now);
      this.count();
      this.project();
    });
    // Loading is not part of the snapshot and so needs its own projection.
    this.follow(this.model.loading, () => this.project());
    this.model.initialize(source);
  }

  select(tab: ActivityTab): void {
    if (tab === this.tab) return;
    this.tab = tab;
    this.project();
  }

  reload(): void {
    void this.model.reload();
  }

  execute(action: ActivityAction, id = 0): void {
    // Comes first, so that the reason is judged on the refreshed state.
    this.model.refresh();
    const reason = this.unavailable(action, id);
    if (reason) this.showToast(reason);
    else void this.model.execute(action, id);
  }

  /** "" when it can be claimed. */
  unavailable(action: ActivityAction, id = 0): string {
    return unavailable(this.moment, action, id);
  }

  closing(): void {
    this.model.stopInput();
  }

  resume(): void {
    this.model.resumeInput();
  }

  /** Once a second, with the server's time. */
  tick(nowSeconds: number): void {
    this.now = nowSeconds;
    this.count();
  }

  private get moment(): ActivityMoment {
    const snapshot = this.model.state.value;
    const clock = Math.max(this.now, snapshot.now);
    return { kind: this.kind, snapshot, loading: this.model.loading.value, clock };
  }

  private count(): void {
    const { ready, start, end } = this.model.state.value;
    // Rounded up, so 0.4 seconds still count as 1 and the text for the end waits until nothing is
    // left.
    const left = Math.max(0, Math.ceil(end - this.now));
    this.countdown.value = ready ? countdownText(left) : '';
    // The start belongs to the period and the end does not.
    const isActive = ready && end > this.now && start <= this.now;
    // Most ticks stop here, which spares the window a full projection each second.
    if (isActive === this.wasActive) return;
    this.wasActive = isActive;
    this.project();
  }

  private project(): void {
    this.state.value = activityWindow(this.moment, this.tab);
  }
}

function countdownText(seconds: number): string {
  if (seconds === 0) return text('activity_ended');
  // For 90061 seconds the remainder is 3661, shown as 01:01:01 beside one day.
  const time = clockText(seconds % DAY_SECONDS, true);
  return text('activity_countdown', { days: Math.floor(seconds / DAY_SECONDS), time });
}
