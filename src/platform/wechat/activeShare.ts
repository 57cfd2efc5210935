/*
 * Guesses from the time between the host's Hide and Show events whether a share took place.
 * `share` keeps one pending share with two timers and calls the host; `onHide` notes the departure
 * and `onShow` judges the absence. Events, timers, a throwing host and disposal all end in
 * `finish`, where the first to arrive settles the promise. The listeners stay bound between
 * shares, and the count of failures carries over from one share to the next.
 */
import { failure } from '../failure';
import { hostFailure } from '../hostCalls';
import type { HostListeners } from '../miniGame/hostListeners';
import { DISPOSED } from '../miniGame/miniGameAds';
import type { SdkResult } from '../sdkTypes';

const HIDE_TIMEOUT_MS = 10000;
/**
 * Counted from the call to the host, not from the moment the game is hidden.
 */
const RETURN_TIMEOUT_MS = 120000;
const SHORTEST_ABSENCE_MS = 2000;
/** After so many shares that were taken back at once, the next one counts in any case. */
const PATIENCE = 3;

interface PendingShare {
  params: object;
  forceSuccess: boolean;
  /**
   * Unset until the game is hidden, which tells a player who never left from one who is still
   * away.
   */
  hiddenAt?: number;
  hideTimer: ReturnType<typeof setTimeout>;
  returnTimer: ReturnType<typeof setTimeout>;
  resolve(result: SdkResult): void;
}

interface SharingHost {
  shareAppMessage?(params: object): void;
}

/**
 * A share that the game asks for. The host does not tell how it ended; whoever was away from the game long enough
 * is taken to have shared.
 */
export class ActiveShare {
  private pending: PendingShare | null = null;
  private failureCount = 0;
  private disposed = false;

  constructor(
    private readonly listeners: HostListeners,
    private readonly debug: (label: string, detail?: unknown) => void,
  ) {}

  /** False when the host does not tell when the game goes to the background and comes back. */
  bindLifecycle(): boolean {
    try {
      const bound = this.listeners.on('Hide', this.onHide) && this.listeners.on('Show', this.onShow);
      if (bound) return true;
    } catch (error) {
      this.debug('share.lifecycle.bind.error', error);
    }
    // Hide may already be bound when Show is refused or throws, so it is taken back.
    this.listeners.off('Hide');
    return false;
  }

  async share(host: SharingHost | undefined, params: object): Promise<SdkResult> {
    if (this.disposed) return DISPOSED;
    if (!host?.shareAppMessage) return failure('sdk_wechat_share_unsupported');
    // Nothing is awaited between this check and the setting of `pending`, so two calls cannot both
    // pass.
    if (this.pending) return failure('share_busy');
    if (!this.bindLifecycle()) return failure('sdk_wechat_share_validation_unsupported');
    return new Promise((resolve) => {
      const hideTimer = setTimeout(() => this.finishUnseen(), HIDE_TIMEOUT_MS);
      const returnTimer = setTimeout(() => {
        const backgroundDetected = this.pending?.hiddenAt !== undefined;
        const raw = { invoked: true, params, backgroundDetected };
        this.finish({ ...failure('sdk_share_timeout'), raw });
      }, RETURN_TIMEOUT_MS);
      const forceSuccess = this.failureCount >= PATIENCE;
      // Stored before the host is called: `finish` does nothing without it, so a host that throws
      // at once would leave the caller waiting for the timer.
      this.pending = { params, forceSuccess, hideTimer, returnTimer, resolve };
      try {
        host.shareAppMessage?.(params);
      } catch (error) {
        this.finish(hostFailure(error, 'sdk_wechat_share_failed'));
      }
    });
  }

  dispose(): void {
    this.disposed = true;
    for (const event of ['Hide', 'Show'])
      this.listeners.off(event, (error) => this.debug(`share.lifecycle.unbind${event}.error`, error));
    // Settles a share still under way, whose caller would otherwise wait for ever once the timers
    // are gone.
    this.finish(DISPOSED);
  }

  private readonly onHide = (): void => {
    const { pending } = this;
    // A repeated Hide must not move the start of the absence.
    if (!pending || pending.hiddenAt !== undefined) return;
    pending.hiddenAt = Date.now();
    clearTimeout(pending.hideTimer);
    this.debug('share.background.enter');
  };

  private readonly onShow = (): void => {
    if (!this.pending) return;
    const { params, forceSuccess, hiddenAt } = this.pending;
    if (hiddenAt === undefined) {
      this.finishUnseen();
      return;
    }
    // The clock may be set back meanwhile; a negative absence counts as 0.
    const backgroundDurationMs = Math.max(0, Date.now() - hiddenAt);
    const success = forceSuccess || backgroundDurationMs >= SHORTEST_ABSENCE_MS;
    // Three absences of 1999 ms raise the count to 1, 2 and 3. The fourth share then succeeds even
    // after 0 ms and sets it back to 0. A share for which the game was never hidden leaves the
    // count alone.
    this.failureCount = success ? 0 : Math.min(PATIENCE, this.failureCount + 1);
    const raw = {
      invoked: true,
      params,
      backgroundDetected: true,
      backgroundDurationMs,
      heuristic: true,
      forcedByFailureCount: forceSuccess,
      shareFailureCount: this.failureCount,
    };
    this.finish(success ? { success, raw } : { ...failure('share_unsuccessful'), raw });
  };

  /** The player never left the game. */
  private finishUnseen(): void {
    const raw = { invoked: true, params: this.pending?.params, backgroundDetected: false };
    this.finish({ ...failure('share_retry'), raw });
  }

  private finish(result: SdkResult): void {
    const { pending } = this;
    if (!pending) return;
    // Cleared before resolving, so that late events find nothing to end and a new share may start.
    this.pending = null;
    clearTimeout(pending.hideTimer);
    clearTimeout(pending.returnTimer);
    this.debug('share.heuristic.finish', { success: result.success, errMsg: result.errMsg });
    pending.resolve(result);
  }
}
