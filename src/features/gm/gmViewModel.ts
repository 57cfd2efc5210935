/*
 * Puts the model's state into words for the panel and turns the outcome of each submit into a
 * toast. `initialize` has to run first, because the model answers 'unavailable' until it has
 * options.
 */
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { text } from '../../core/text/text';
import { type GmPanelOptions, type GmSubmitOutcome, GmUIModel } from './state/gmModel';

/**
 * Null means no toast. The `satisfies` clause makes the compiler ask for an entry here whenever a
 * new text outcome is added.
 */
const ANSWERS = {
  ignored: null,
  unavailable: 'gm_develop_only',
  busy: 'stage_request_waiting',
  empty: 'gm_command_required',
  success: 'gm_success',
} as const satisfies Record<Extract<GmSubmitOutcome, string>, unknown>;

/** What the development panel shows. */
@BindModel(GmUIModel)
export class GmUIViewModel extends ViewModelBase<GmUIModel> {
  readonly state = new Observable({ submitTitle: '', response: '' });

  initialize(options: GmPanelOptions): void {
    this.model.initialize(options);
    this.follow(this.model.state, ({ busy, response }) => {
      this.state.value = {
        submitTitle: text(busy ? 'gm_sending' : 'gm_send'),
        response: response || text('gm_response_empty'),
      };
    });
  }

  async submit(command: string, argumentText: string): Promise<void> {
    const outcome = await this.model.submit(command, argumentText);
    const answer = typeof outcome === 'string' ? ANSWERS[outcome] : null;
    // A failed request brings its own message, so it bypasses the table.
    if (typeof outcome === 'object') this.showToast(outcome.error);
    else if (answer) this.showToast(text(answer));
  }
}
