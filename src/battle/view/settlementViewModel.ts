/*
 * Turns the presenter's summary and the state of the advertisement into what the settlement window
 * shows, and carries out its two actions. `initialize` copies the incoming summaries into an
 * Observable of its own and computes the advertisement's button afresh, which also happens when
 * the advertisement reports a change or has loaded. `refusal` alone decides whether a claim is
 * possible: the button's state and the toast after a click both come from it. While a claim runs,
 * `busy` holds back a second claim as well as the exit.
 */
import { BindModel, NoModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { sentenceOf } from '../../core/sentenceOf';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { BagCapacityError } from '../../shell/items/bagCapacity';
import type { BattleSettlementSummary } from './hudState';
import type { BattleSettlementParameters } from './settlementPresenter';

/** The button that gives the rewards once more. */
export interface BattleAdvertisementButton {
  readonly visible: boolean;
  readonly enabled: boolean;
  /** A claim is under way. */
  readonly busy: boolean;
  readonly remaining: string;
  readonly title: string;
}

@BindModel(NoModel)
export class BattleSettlementViewModel extends ViewModelBase<NoModel> {
  readonly summary = new Observable<BattleSettlementSummary | null>(null);
  readonly advertisement = new Observable<BattleAdvertisementButton>({
    visible: false,
    enabled: false,
    busy: false,
    remaining: '',
    title: '',
  });
  private parameters: BattleSettlementParameters | null = null;
  private busy = false;
  /**
   * Nothing sets this back, so after one successful claim this view model refuses any other.
   */
  private claimed = false;

  initialize(parameters: BattleSettlementParameters): void {
    this.parameters = parameters;
    this.follow(parameters.state, (summary) => {
      this.summary.value = summary;
      this.refresh();
    });
    const { advertisement } = parameters;
    if (!advertisement) return;
    this.own(advertisement.subscribe(() => this.refresh()));
    advertisement.load().then(
      () => this.refresh(),
      (error) => this.report(error),
    );
  }

  async claimAdvertisement(): Promise<void> {
    const refusal = this.refusal();
    if (refusal) {
      this.showToast(text(refusal));
      return;
    }
    // `refusal` returned null, so both the parameters and the advertisement exist. They are taken
    // out before the wait, because `dispose` sets the field to null.
    const { advertisement, showRewards } = this.parameters!;
    // Set before the wait, so that a second click meanwhile is refused.
    this.busy = true;
    this.refresh();
    try {
      // Lets the claim ask whether its result is still wanted: the window must be there and the
      // victory settled.
      const items = await advertisement!.claim(() => !this.disposed && this.isSettledVictory);
      // A claim that brings no items does not count as made, and the button can be used again.
      if (this.disposed || !items) return;
      this.claimed = true;
      showRewards(items);
    } catch (error) {
      this.report(error);
    } finally {
      // Reached after success, an empty result and failure alike; one refresh then publishes
      // `busy` and `claimed` together.
      this.busy = false;
      this.refresh();
    }
  }

  exit(): void {
    if (!this.busy && this.summary.value?.canExit) this.parameters?.exit();
    else this.showToast(text('stage_request_waiting'));
  }

  override dispose(): void {
    super.dispose();
    this.parameters = null;
  }

  private get isSettledVictory(): boolean {
    const summary = this.summary.value;
    return summary?.victory === true && summary.settled;
  }

  /** Why there is nothing to claim now. */
  private refusal(): TextKey | null {
    const advertisement = this.parameters?.advertisement;
    // The order picks the message: a claim under way or already made is named before a missing
    // advertisement or an unsettled battle.
    if (this.busy) return 'stage_request_waiting';
    if (this.claimed) return 'battle_ad_claimed';
    if (!advertisement || !this.isSettledVictory) return 'battle_ad_unavailable';
    const remaining = advertisement.remaining();
    // Null means there is no number yet, which the label shows as '--'; 0 means that none are
    // left. With 2 remaining after a settled victory, nothing is refused.
    if (remaining === null) return 'equipment_not_ready';
    return remaining <= 0 ? 'battle_ad_exhausted' : null;
  }

  private refresh(): void {
    if (this.disposed) return;
    const advertisement = this.parameters?.advertisement;
    // A victory is enough to show the button, but it must also be settled for the button to be
    // enabled.
    this.advertisement.value = {
      visible: advertisement !== undefined && this.summary.value?.victory === true,
      enabled: this.refusal() === null,
      busy: this.busy,
      remaining: text('battle_ad_remaining', { times: advertisement?.remaining() ?? '--' }),
      title: text(this.claimed ? 'battle_extra_claimed' : 'battle_extra_rewards'),
    };
  }

  private report(error: unknown): void {
    if (this.disposed) return;
    if (error instanceof BagCapacityError) {
      const { size, capacity } = error;
      this.showToast(text('inventory_capacity_message', { size, capacity }));
    } else this.showToast(sentenceOf(error));
  }
}
