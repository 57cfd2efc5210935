import { Generation } from '../base/generation';
import { createApplicationLogger } from '../core/logger';
import { sentenceOf } from '../core/sentenceOf';
import { Context } from '../core/serviceContainer';
import { RuntimeSession } from '../core/sessionEpoch';
import { text } from '../core/text/text';
import { errMsgOf } from './hostCalls';
import { SdkService } from './sdkService';

const logger = createApplicationLogger('SdkRewardAdGuard');

/**
 * The one way to a rewarded advertisement: one at a time in the whole game, across relogins. Whoever asks learns
 * only whether the reward was earned; why not reaches `onError` as a text for the player.
 */
export class SdkRewardAdGuard {
  private static _isShowing = false;
  private static readonly shows = new Generation();

  static get isShowing(): boolean {
    return SdkRewardAdGuard._isShowing;
  }

  static async show(scene: string, onError?: (message: string) => void, adUnitId?: string): Promise<boolean> {
    const refuse = (message: string): false => {
      onError?.(message);
      return false;
    };
    if (SdkRewardAdGuard._isShowing) return refuse(text('sdk_ad_playing'));
    const sdk = Context.getService(SdkService);
    if (!sdk) return refuse(text('sdk_ad_uninitialized'));

    const epoch = RuntimeSession.currentEpoch;
    const isLatest = SdkRewardAdGuard.shows.next();
    const isWanted = () => isLatest() && RuntimeSession.isCurrent(epoch);
    SdkRewardAdGuard._isShowing = true;
    try {
      const { rewarded, errMsg } = await sdk.showRewardAd({ scene, adUnitId });
      if (!isWanted()) return false;
      return rewarded === true || refuse(errMsg || text('sdk_ad_watch_full'));
    } catch (error) {
      if (!isWanted()) return false;
      logger.warn('播放激励广告失败:', error);
      // Of a platform's record about an advertisement, only `errMsg` is for the player.
      const reason = error instanceof Error ? error : errMsgOf(error);
      return refuse(sentenceOf(reason, 'sdk_ad_failed'));
    } finally {
      if (isLatest()) SdkRewardAdGuard._isShowing = false;
    }
  }

  /** Forgets the show that may still be running: its end no longer concerns anyone. */
  static resetRuntimeState(): void {
    SdkRewardAdGuard.shows.next();
    SdkRewardAdGuard._isShowing = false;
  }
}
