/*
 * Keeps the snapshot of one activity and passes reloads and claims to its data source. Both go
 * through the same two gates: accepting, which is off while the window closes, and loading, which
 * turns them away with a toast. Initialize connects the source and starts the first reload, so it
 * has to come before a claim.
 */
import { Observable } from '../../../core/observable';
import { sentenceOf } from '../../../core/sentenceOf';
import { SourceModel } from '../../../core/sourceModel';
import { text } from '../../../core/text/text';
import type { ActivityAction } from '../../../player/activityInventory';
import { type ActivitySnapshot, EMPTY_ACTIVITY } from './activityContracts';
import type { ActivityDataSource } from './activityDataSource';

/** How an activity stands, and one claim at a time. */
export class ActivityModel extends SourceModel<ActivitySnapshot, ActivityDataSource> {
  readonly loading = new Observable(false);
  private accepting = true;

  constructor() {
    super(EMPTY_ACTIVITY);
  }

  initialize(source: ActivityDataSource): void {
    this.connect(source);
    void this.reload();
  }

  async reload(): Promise<void> {
    if (!this.accepting || this.refuseWhileLoading()) return;
    this.loading.value = true;
    const outcome = await this.load((source) => source.prepare());
    // Without an outcome the flag is not touched here; overtaken is the other place that clears
    // it.
    if (!outcome) return;
    this.loading.value = false;
    if ('error' in outcome && this.accepting) this.showToast(sentenceOf(outcome.error));
  }

  async execute(action: ActivityAction, id: number): Promise<void> {
    if (!this.accepting || this.refuseWhileLoading()) return;
    // Taken before the claim runs, so that the source can compare: seen in phase 3 but now in 4,
    // it is refused.
    const { phase } = this.state.value;
    // The condition reads accepting afresh at each call, so a window that closes during an
    // advertisement makes its claim unwanted.
    await this.run((source, isCurrent) =>
      source.execute(action, id, phase, () => this.accepting && isCurrent()),
    );
  }

  /** While its window closes. */
  stopInput(): void {
    this.accepting = false;
  }

  resumeInput(): void {
    this.accepting = true;
  }

  protected override overtaken(): void {
    this.loading.value = false;
  }

  /**
   * Not a mere check: when it answers true, the toast has already been shown.
   */
  private refuseWhileLoading(): boolean {
    if (this.loading.value) this.showToast(text('activity_loading'));
    return this.loading.value;
  }
}
