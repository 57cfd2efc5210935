/*
 * Opens and closes one window so that it matches the summary last passed to `sync`. Summaries go
 * into one Observable that the window gets with its parameters, so going from one summary to
 * another needs no new opening. Openings and closings are queued as steps on a promise chain, and
 * a step looks at what is wanted when it runs, not when it was queued. A failure is logged and,
 * while a summary is still there, `sync` is called again after RETRY_MS.
 */
import type { Undo } from '../../base/undo';
import { wallTimers } from '../../base/wallTimers';
import { createApplicationLogger } from '../../core/logger';
import { Observable } from '../../core/observable';
import { isValid } from '../../engine';
import { type RewardPopupItem, RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import type { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import type { BattleRewardAdvertisement } from './battleScreenContext';
import type { BattleSettlementSummary } from './hudState';

/** What the settlement window is opened with. */
export interface BattleSettlementParameters {
  readonly state: Observable<BattleSettlementSummary | null>;
  readonly advertisement?: BattleRewardAdvertisement;
  readonly showRewards: (items: readonly RewardPopupItem[]) => void;
  readonly exit: () => void;
}

export const RETRY_MS = 2000;

const logger = createApplicationLogger('BattleSettlementPresenter');

/** Keeps the settlement window open for as long as there is something to show. */
export class BattleSettlementPresenter {
  private readonly key = ViewKeys.BattleSettlementUI.twin();
  private readonly summary = new Observable<BattleSettlementSummary | null>(null);
  private readonly rewards: RewardPopupPresenter;
  private readonly parameters: BattleSettlementParameters;
  /** Opening and closing, one after the other. */
  private chain: Promise<void> = Promise.resolve();
  private view: ViewBase | null = null;
  /**
   * What `sync` last asked for, not whether the window is on the screen; a failure sets it back to
   * false.
   */
  private visible = false;
  private disposed = false;
  private cancelRetry: Undo = () => {};

  constructor(
    private readonly views: ViewService,
    exit: () => void,
    private readonly advertisement?: BattleRewardAdvertisement,
  ) {
    this.rewards = new RewardPopupPresenter(views);
    this.parameters = {
      state: this.summary,
      advertisement,
      showRewards: (items) => {
        // An advertisement claim may end after `dispose`, when the popup presenter has been
        // disposed too.
        if (!this.disposed) this.rewards.show({ mode: 'obtained', items, hint: '' });
      },
      exit: () => {
        if (!this.disposed && this.summary.value?.canExit) exit();
      },
    };
  }

  /** The open window follows the summary by itself; only its coming and going opens and closes. */
  sync(summary: BattleSettlementSummary | null): void {
    if (this.disposed) return;
    if (summary !== this.summary.value) this.summary.value = summary;
    const visible = summary !== null;
    if (visible === this.visible) return;
    this.visible = visible;
    // Closes without waiting for the chain, where the queued step would have to wait for an
    // opening still in progress.
    if (!visible) this.cancel();
    this.reconcile();
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.cancelRetry();
    this.visible = false;
    this.summary.value = null;
    this.cancel();
    this.reconcile();
    this.rewards.dispose();
    this.advertisement?.dispose();
  }

  private get wanted(): boolean {
    return !this.disposed && this.summary.value !== null;
  }

  /** At once, also while the window is still opening. */
  private cancel(): void {
    this.view = null;
    this.views.closeUI(this.key).catch((error) => this.fail(error));
  }

  private reconcile(): void {
    // The catch keeps the chain resolved; a rejection left in it would make later steps be
    // skipped.
    this.chain = this.chain.then(() => this.step()).catch((error) => this.fail(error));
  }

  private async step(): Promise<void> {
    if (this.wanted) {
      // A window whose node has been destroyed counts as absent and is opened again.
      if (isValid(this.view?.node)) return;
      this.view = await this.views.openUI(this.key, this.parameters);
      // The summary may have gone during the opening; the step then goes on to close what it has
      // just opened.
      if (this.wanted) return;
    }
    this.view = null;
    await this.views.closeUI(this.key);
  }

  private fail(error: unknown): void {
    // With true left here, the retry's `sync` would see no change and return before `reconcile`.
    this.visible = false;
    logger.error('Settlement window failed.', error);
    // The next summary would try again, but a battle that has ended sends none.
    this.cancelRetry();
    // The summary is read when the timer fires, so one that has become null by then opens nothing.
    if (this.wanted) this.cancelRetry = wallTimers.after(RETRY_MS, () => this.sync(this.summary.value));
  }
}
