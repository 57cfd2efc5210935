/*
 * Reports failures to the player and, for a full bag, runs a dialog that can lead to the equipment
 * screen. Each such report outdates the one before it, and the dialogs' work is queued on one
 * promise chain. Hiding the page, disposing the presenter or the end of the session outdates the
 * current report and closes its dialog.
 */
import { Generation } from '../../base/generation';
import { createApplicationLogger } from '../../core/logger';
import { text } from '../../core/text/text';
import { accountProtocol, onAccountSessionEnded, showAccountError } from '../../net/accountProtocol';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { openEquipmentManagement } from '../appRouter';
import type { CommonTipParams } from '../windows/confirmation';
import { BagCapacityError } from './bagCapacity';

const logger = createApplicationLogger('BagCapacityPresenter');

/** Tells a page's player why something failed; a full bag becomes an offer to go and sort it. */
export class BagCapacityPresenter {
  private readonly key = ViewKeys.CommonTipView.twin();
  private readonly stopListening = onAccountSessionEnded(() => this.clear());
  private chain: Promise<unknown> = Promise.resolve();
  private readonly reports = new Generation();
  private visible = true;
  private disposed = false;

  constructor(
    private readonly views: ViewService,
    /** What has to be closed before the player can sort the bag. */
    private readonly beforeManage: () => unknown = () => {},
  ) {}

  report(error: unknown): void {
    if (this.disposed) return;
    if (!(error instanceof BagCapacityError)) {
      showAccountError(error);
      return;
    }
    if (!this.visible) return;
    const isNewest = this.reports.next();
    const isSession = accountProtocol.currentSession();
    const alive = () => !this.disposed && isNewest() && isSession();
    // The `catch` leaves the chain resolved, so a dialog that failed does not block later reports.
    this.chain = this.chain
      .then(() => this.offer(error, alive, isSession))
      .catch((failure) => logger.error('Dialog failed.', failure));
  }

  setVisible(visible: boolean): void {
    this.visible = visible;
    if (!visible) this.clear();
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.clear();
    this.stopListening();
  }

  private async offer(
    { size, capacity }: BagCapacityError,
    alive: () => boolean,
    isSession: () => boolean,
  ): Promise<void> {
    // Asked again after each wait, since a newer report or a hidden page may have come meanwhile.
    if (!alive()) return;
    await this.views.closeUI(this.key);
    if (!alive()) return;
    let sure = false;
    let closing = false;
    const param: CommonTipParams = {
      title: text('shop_capacity_title'),
      tip: text('inventory_capacity_message', { size, capacity }),
      cancelLabel: text('shop_cancel'),
      sureLabel: text('inventory_organize'),
      // Just remembers the choice; `close` acts on it, so the result has to arrive first.
      onResult: (result) => {
        if (alive()) sure = result === 'sure';
      },
      close: async () => {
        // A second call while the dialog is closing must not open the bag twice.
        if (closing || !alive()) return false;
        closing = true;
        await this.views.closeUI(this.key);
        if (!sure || !alive()) return true;
        await this.beforeManage();
        // Asks for the session alone: `beforeManage` may close the page that owns this presenter,
        // which would end `alive`.
        if (isSession()) await openEquipmentManagement(this.views);
        return true;
      },
    };
    await this.views.openUI(this.key, param);
    // The report may have been outdated while the dialog was opening, after `clear` had already
    // tried to close it.
    if (!alive()) await this.views.closeUI(this.key);
  }

  private clear(): void {
    this.reports.next();
    this.views.closeUI(this.key).catch((error) => logger.warn('Dialog did not close.', error));
  }
}
