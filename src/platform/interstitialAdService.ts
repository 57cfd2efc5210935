/*
 * Decides whether an interstitial may be shown now and hands the request to the SDK service.
 * tryShow first goes through its reasons to refuse, then claims the showing flag, awaits the SDK
 * and stores the time of a successful show with the player, from which isCoolingDown works out the
 * next wait. An instance belongs to the runtime session in which it was built and answers false
 * once either has ended.
 */
import { LoggerService } from '../core/logger';
import { Context } from '../core/serviceContainer';
import { RuntimeSession } from '../core/sessionEpoch';
import { PlayerPrefService } from '../player/playerPref';
import { SdkService } from './sdkService';

const TAG = 'InterstitialAdService';

export enum InterstitialAdTrigger {
  FeatureEntry = 'feature_entry',
  FeatureReturn = 'feature_return',
}

/** Shows an advertisement between two screens, but not to a player who has just begun or has just seen one. */
export class InterstitialAdService {
  private readonly runtimeSessionEpoch = RuntimeSession.currentEpoch;
  private showing = false;
  private disposed = false;

  /** True when one was shown. */
  async tryShow(scene: InterstitialAdTrigger | string): Promise<boolean> {
    if (!this.isCurrent() || this.showing) return false;
    const player = Context.getService(PlayerPrefService);
    if (!player || isCoolingDown(player, Date.now())) return false;
    const sdk = Context.getService(SdkService);
    if (!sdk) return false;
    const logger = Context.getService(LoggerService);
    // No await lies between the check of this flag and this line, so two calls cannot both pass;
    // the finally block clears it on each way out.
    this.showing = true;
    try {
      const { success, errMsg } = await sdk.showInterstitialAd({ scene });
      // The session may have ended during the await, and the show time must then not be written.
      if (!this.isCurrent()) return false;
      if (success) player.setLastInterstitialAdShownAt(Date.now());
      else if (errMsg) logger?.debug(TAG, `interstitial skipped: scene=${scene}`, errMsg);
      return success;
    } catch (error) {
      if (this.isCurrent()) logger?.warn(TAG, `interstitial failed: scene=${scene}`, error);
      return false;
    } finally {
      this.showing = false;
    }
  }

  dispose(): void {
    this.disposed = true;
  }

  private isCurrent(): boolean {
    return !this.disposed && RuntimeSession.isCurrent(this.runtimeSessionEpoch);
  }
}

function isCoolingDown(player: PlayerPrefService, now: number): boolean {
  const { lastInterstitialAdShownAt: last, interstitialInitialCooldownStartedAt: start } = player;
  const base = last || start;
  // With neither time on record there is nothing to count from, so the answer is to wait.
  if (!base) return true;
  if (now < base) {
    // The device's clock was set back: the wait begins anew, in place of lasting for days.
    player.rebaseInterstitialAdCooldown(now);
    return true;
  }
  const { interstitialGlobalCooldownSeconds, interstitialFirstCooldownSeconds } = player;
  // With no last show, start = 1,000,000 and a first wait of 300 s, now = 1,200,000 gives 200,000
  // < 300,000, still cooling; at 1,300,000 the wait is over.
  return now - base < 1000 * (last ? interstitialGlobalCooldownSeconds : interstitialFirstCooldownSeconds);
}
