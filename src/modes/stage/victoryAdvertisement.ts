/*
 * Runs the claim of a second victory reward: checks, preparation by the caller, the advertisement,
 * the wait for the extra settlement, and the conversion of its rewards into items for display. An
 * instance belongs to one battle and to the account session in which it was created. Once disposed
 * or cut off from that session, it refuses new claims, and a claim that is under way stops at its
 * next check.
 */
import { GameError } from '../../base/gameError';
import { decimalStringToLong } from '../../base/longValue';
import type { RewardItem } from '../../battle/sim/ports';
import { EventTrigger, GameEvent } from '../../core/events';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { accountProtocol, watchAdvertisement } from '../../net/accountProtocol';
import type { t_reward } from '../../net/schema/common';
import { PlayerPrefService } from '../../player/playerPref';
import { readItemPresentation } from '../../shell/items/itemPresentation';
import { rewardItem } from '../../shell/items/rewardItem';
import { type AdvertisementSettlementHandle, mainStageTransport } from './state/mainStageTransport';

const DOUBLE_REWARD = 11;

/**
 * Gives the rewards of a victory once more for an advertisement. The server answers the advertisement and then
 * sends a second settlement, for which somebody has to wait before the advertisement is reported.
 */
class VictoryAdvertisement {
  /**
   * Taken at construction, so after a reconnection the old instance stays invalid even though the
   * protocol is connected again.
   */
  private readonly isSession = accountProtocol.currentSession();
  private disposed = false;
  private claiming = false;
  private claimed = false;

  constructor(
    private readonly battleId: string,
    private readonly beforeClaim: () => Promise<void>,
  ) {}

  /**
   * Null means that the count is unknown or the instance is no longer valid; 0 means that the
   * advertisements are used up.
   */
  remaining(): number | null {
    if (!this.isValid) return null;
    return Context.getService(PlayerPrefService)?.advertisementsLeft(DOUBLE_REWARD) ?? null;
  }

  async load(): Promise<void> {
    // A known count, even 0, sends no query.
    if (this.isValid && this.remaining() === null) await accountProtocol.request('advertisement_info', {});
  }

  subscribe(callback: () => void): () => void {
    const { AdvertisementInfoUpdate, SessionReset, SocketClosed } = GameEvent;
    // The two session events are included because they turn remaining() to null without any new
    // advertisement count.
    return EventTrigger.subscribe([AdvertisementInfoUpdate, SocketClosed, SessionReset], callback);
  }

  /** Null when the player did not finish the advertisement, or when the battle moved on. */
  async claim(stillWanted: () => boolean): Promise<readonly RewardItem[] | null> {
    if (!this.isValid || this.claimed) throw new GameError(text('battle_ad_unavailable'));
    if (this.claiming) throw new GameError(text('stage_request_waiting'));
    // An unknown count is refused just like 0, so the count has to be loaded before a claim.
    if (!this.remaining()) throw new GameError(text('battle_ad_exhausted'));
    // Set before the first await, so that a second call in the meantime runs into the check above.
    this.claiming = true;
    let settlement: AdvertisementSettlementHandle | null = null;
    try {
      await this.beforeClaim();
      if (!this.isValid || !stillWanted()) return null;
      const battle_id = decimalStringToLong(this.battleId);
      // Runs after the advertisement was watched and before its reward is requested. Registering
      // the wait at this point means the settlement cannot arrive before somebody listens. The
      // conditions are checked again because the advertisement takes time.
      const expectSettlement = () => {
        if (!this.isValid || !stillWanted() || !this.remaining()) return false;
        settlement = mainStageTransport.expectAdvertisementSettlement();
        return true;
      };
      const sent = await watchAdvertisement(
        DOUBLE_REWARD,
        'main-stage-victory',
        undefined,
        { main_stage_double_reward_info: { battle_id } },
        expectSettlement,
      );
      // Written in the callback above, which the compiler does not follow.
      const expected = settlement as AdvertisementSettlementHandle | null;
      if (!sent || !expected) return null;
      const { list = [] } = await expected.result;
      // Set as soon as the settlement is there, before the items are prepared, so that a failure
      // in preparing them does not open the way to a second claim.
      this.claimed = true;
      const items = await Promise.all(list.map(present));
      return this.isValid ? items : null;
    } finally {
      // Runs on every way out. If the report fails after the wait was registered, the wait would
      // otherwise stay behind and could catch a later settlement.
      (settlement as AdvertisementSettlementHandle | null)?.cancel();
      this.claiming = false;
    }
  }

  dispose(): void {
    this.disposed = true;
  }

  /**
   * Being connected is not enough: the session must also be the one from construction.
   */
  private get isValid(): boolean {
    return !this.disposed && accountProtocol.connected && this.isSession();
  }
}

export type { VictoryAdvertisement };

export const createMainStageRewardAdvertisement = (
  battleId: string,
  beforeClaim: () => Promise<void>,
): VictoryAdvertisement => new VictoryAdvertisement(battleId, beforeClaim);

/**
 * A failed lookup becomes null instead of rejecting, because one rejection would make Promise.all
 * drop the whole list. A reward without base_id is looked up as 0.
 */
const present = async (reward: t_reward): Promise<RewardItem> =>
  rewardItem(reward, await readItemPresentation(reward.base_id ?? 0).catch(() => null));
