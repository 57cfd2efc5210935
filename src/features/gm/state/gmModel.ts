/*
 * Checks a command, sends it through the `request` function it was given, and publishes progress
 * and answer in `state`. A failed request becomes an outcome with a message rather than a
 * rejection, so callers need not catch it.
 */
import { isFilledText } from '../../../base/checks';
import { messageOf } from '../../../base/messageOf';
import { ModelBase } from '../../../core/models';
import { Observable } from '../../../core/observable';
import type { ReplyBody, RequestBody } from '../../../net/protocolTable';

export interface GmPanelOptions {
  isDevelop(): boolean;
  request(body: RequestBody<'gm_code'>): Promise<ReplyBody<'gm_code'>>;
}

export type GmSubmitOutcome =
  'ignored' | 'unavailable' | 'busy' | 'empty' | 'success' | { readonly error: string };

/** Sends one command at a time to the game server, and keeps its last answer. */
export class GmUIModel extends ModelBase {
  readonly state = new Observable({ busy: false, response: '' });
  private options: GmPanelOptions | null = null;

  initialize(options: GmPanelOptions): void {
    this.options = options;
  }

  /** Every line of `argumentText` is an argument of its own. */
  async submit(command: string, argumentText: string): Promise<GmSubmitOutcome> {
    if (this.disposed) return 'ignored';
    const { options } = this;
    if (!options?.isDevelop()) return 'unavailable';
    // The order of the checks decides the outcome: an empty command during a running request gives
    // 'busy', not 'empty'.
    if (this.state.value.busy) return 'busy';
    const code = command.trim();
    if (!code) return 'empty';
    // Set before the await, so a second submit is turned away at once.
    this.set({ busy: true });
    try {
      const { text: response = '' } = await options.request({
        code,
        arg_list: argumentText.split(/\r?\n/).filter(isFilledText),
      });
      this.set({ response });
      return this.disposed ? 'ignored' : 'success';
    } catch (error) {
      // The previous answer stays in `state` after a failure.
      return this.disposed ? 'ignored' : { error: messageOf(error) };
    } finally {
      this.set({ busy: false });
    }
  }

  private set(change: Partial<GmUIModel['state']['value']>): void {
    // A late reply changes nothing once the model is disposed. The fields not named in `change`
    // are carried over.
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }
}
