/*
 * Holds feature gates and guide together across logins. The session phase, moved by `beginLogin`,
 * `sessionReady` and `reset`, decides whether a guide trigger is dropped, queued or handed to the
 * runner. The tables load independently of that phase, and receipts are passed to their listeners
 * whatever it is.
 */
import { isPositiveInteger } from '../base/checks';
import { shared } from '../base/shared';
import type { Undo } from '../base/undo';
import { type FeatureId, FeatureState } from './featureGates';
import { GuideRunner, type ReportGuideStep } from './guide';
import { Context } from './serviceContainer';
import type { TableReaderService } from './tableReader';
import { text } from './text/text';

/** Told which account request succeeded, and for which target ("" without one). */
type ReceiptListener = (name: string, targetId: string) => void;

/** Feature gates and guide of one login after another. */
export class ProgressionService {
  readonly features = new FeatureState();
  readonly guides: GuideRunner;
  private readonly receiptListeners = new Set<ReceiptListener>();
  /**
   * Filled only while authenticating. A set drops repeats and keeps the order of arrival.
   */
  private readonly pendingGuideGroups = new Set<number>();
  private guideSession: 'inactive' | 'authenticating' | 'ready' = 'inactive';
  private configured = false;
  private disposed = false;
  /**
   * Calls made during a load share it; `configured` answers those that come after a success.
   */
  private readonly loadOnce = shared(() => this.load());

  constructor(
    private readonly tables: Pick<TableReaderService, 'read'>,
    report: ReportGuideStep,
    onStepFailure: (error: unknown) => void,
  ) {
    this.guides = new GuideRunner(report, onStepFailure);
  }

  /** Loads the two tables once; after a failure the next call tries again. */
  initialize(): Promise<void> {
    return this.configured || this.disposed ? Promise.resolve() : this.loadOnce();
  }

  /** From here on guides are held back until the player's session is ready. */
  beginLogin(): void {
    // Triggers left from an earlier attempt to log in must not run in this one.
    this.pendingGuideGroups.clear();
    this.guideSession = 'authenticating';
  }

  receiveGuideTrigger(group: number): void {
    if (this.disposed || !isPositiveInteger(group) || this.guideSession === 'inactive') return;
    if (this.guideSession === 'ready') {
      this.guides.trigger(group);
      return;
    }
    if (this.pendingGuideGroups.has(group)) return;
    this.pendingGuideGroups.add(group);
    console.log('[Guide] Queued before session ready', group);
  }

  sessionReady(): void {
    this.guideSession = 'ready';
    // Copied and emptied first, so no group stays queued once handed over. Triggers 4, 1, 4 run as
    // 4, then 1.
    const groups = [...this.pendingGuideGroups];
    this.pendingGuideGroups.clear();
    for (const group of groups) this.guides.trigger(group);
  }

  onReceipt(listener: ReceiptListener): Undo {
    this.receiptListeners.add(listener);
    return () => void this.receiptListeners.delete(listener);
  }

  receipt(name: string, targetId: string): void {
    // Goes through a copy, so a listener added during the round first hears the next receipt.
    for (const listener of [...this.receiptListeners]) {
      try {
        listener(name, targetId);
      } catch (error) {
        console.warn('[Progression] Receipt listener failed', error);
      }
    }
  }

  /**
   * Receipt listeners and loaded tables outlast this, so the next login need not read the tables
   * again.
   */
  reset(): void {
    this.guideSession = 'inactive';
    this.pendingGuideGroups.clear();
    this.features.reset();
    this.guides.reset();
  }

  dispose(): void {
    // Set before the reset, so that a load still under way applies nothing when it ends.
    this.disposed = true;
    this.reset();
    this.receiptListeners.clear();
  }

  private async load(): Promise<void> {
    // Both tables must arrive before either is applied; if one fails, `configured` stays false and
    // a later `initialize` reads both again.
    const [features, steps] = await Promise.all([
      this.tables.read('base_func_open'),
      this.tables.read('base_guide'),
    ]);
    if (this.disposed) return;
    this.features.configure(features);
    this.guides.configure(steps);
    this.configured = true;
  }
}

export function progression(): ProgressionService | null {
  return Context.getService(ProgressionService);
}

/** Why a feature cannot be used now, "" when it can. */
export function featureBlockReason(feature: FeatureId): string {
  const service = progression();
  return service ? service.features.reason(feature) : text('feature_syncing');
}
