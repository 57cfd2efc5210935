/*
 * Holds the latest snapshot of the player's skills and runs the work that loads or changes them.
 * Commands are checked against the rules locally, and only those that pass reach the data source.
 * All work goes through `perform`, which sets the busy flag, waits for the outcome and shows an
 * error as a toast.
 */
import { Observable } from '../../../core/observable';
import { sentenceOf } from '../../../core/sentenceOf';
import { type Outcome, SourceModel } from '../../../core/sourceModel';
import { text } from '../../../core/text/text';
import { EMPTY_SKILLS, type SkillCommand, type SkillSnapshot } from './skillContracts';
import type { SkillDataSource } from './skillDataSource';
import { skillCommandError } from './skillRules';

const IDLE = Object.freeze({ busy: false });
const BUSY = Object.freeze({ busy: true });

/** The player's skills, and one change to them at a time. What goes wrong is told as a toast. */
export class SkillModel extends SourceModel<SkillSnapshot, SkillDataSource> {
  readonly operation = new Observable<{ readonly busy: boolean }>(IDLE);

  constructor() {
    super(EMPTY_SKILLS);
  }

  initialize(source: SkillDataSource): void {
    this.connect(source);
    // Even while a change from before is still under way, or the page would stay empty.
    void this.perform(() => this.load((skills) => skills.prepare()));
  }

  async reload(): Promise<void> {
    if (!this.refuseWhileBusy()) await this.perform(() => this.load((skills) => skills.prepare(true)));
  }

  async execute(command: SkillCommand): Promise<void> {
    if (!this.source || this.refuseWhileBusy()) return;
    // Reads the source again first, so the rules judge the present state and not an older
    // snapshot.
    this.refresh();
    const reason = skillCommandError(this.state.value, command);
    if (reason) this.showToast(reason);
    else await this.perform(() => this.run((skills) => skills.execute(command)));
  }

  protected override overtaken(): void {
    // Needed because `perform` leaves the flag alone when its work ends without an outcome.
    this.operation.value = IDLE;
  }

  private refuseWhileBusy(): boolean {
    const busy = this.operation.value.busy || this.state.value.pending;
    if (busy) this.showToast(text('skill_pending'));
    return busy;
  }

  private async perform(work: () => Promise<Outcome<void>>): Promise<void> {
    if (!this.source) return;
    // Set before the first await, so a second call in the same tick is already refused.
    this.operation.value = BUSY;
    const outcome = await work();
    // No outcome means that the work no longer counts: it may neither clear the flag, which newer
    // work may hold, nor show a toast.
    if (!outcome) return;
    this.operation.value = IDLE;
    if ('error' in outcome) this.showToast(sentenceOf(outcome.error));
  }
}
