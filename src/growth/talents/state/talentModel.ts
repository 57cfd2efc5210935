/*
 * Keeps the latest snapshot of the talents and lets one piece of work run at a time. Loading,
 * reloading and commands all pass through `perform`, which holds `busy` and turns errors into
 * toasts; a command is first judged by the rules.
 */
import { Observable } from '../../../core/observable';
import { sentenceOf } from '../../../core/sentenceOf';
import { type Outcome, SourceModel } from '../../../core/sourceModel';
import { text } from '../../../core/text/text';
import { EMPTY_TALENTS, type TalentCommand, type TalentSnapshot } from './talentContracts';
import type { TalentDataSource } from './talentDataSource';
import { talentCommandError } from './talentRules';

/** The player's talents, and one command at a time. What goes wrong is told as a toast. */
export class TalentModel extends SourceModel<TalentSnapshot, TalentDataSource> {
  readonly busy = new Observable(false);

  constructor() {
    super(EMPTY_TALENTS);
  }

  initialize(source: TalentDataSource): void {
    // Has to come first, since `perform` does nothing without a source.
    this.connect(source);
    void this.perform(() => this.load((talents) => talents.prepare()));
  }

  reload(): Promise<void> {
    return this.perform(() => this.load((talents) => talents.prepare(true)));
  }

  async execute(command: TalentCommand): Promise<void> {
    if (!this.source) return;
    // Judges by what the source says now, not by the last state that was passed on.
    this.refresh();
    // Work under way is told before any reason that it may itself have caused.
    const reason = this.busy.value ? '' : talentCommandError(this.state.value, command);
    if (reason) this.showToast(reason);
    else await this.perform(() => this.run((talents) => talents.execute(command)));
  }

  protected override overtaken(): void {
    this.busy.value = false;
  }

  private async perform(work: () => Promise<Outcome<void>>): Promise<void> {
    if (!this.source) return;
    if (this.busy.value) {
      this.showToast(text('talent_pending'));
      return;
    }
    // Set before the first wait, so a second call right after this one already finds it.
    this.busy.value = true;
    const outcome = await work();
    // Work without an outcome leaves `busy` alone: `overtaken` clears it, and newer work may hold
    // it by now.
    if (!outcome) return;
    this.busy.value = false;
    if ('error' in outcome) this.showToast(sentenceOf(outcome.error));
  }
}
