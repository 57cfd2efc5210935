import type { Undo } from '../../../base/undo';
import { EventTrigger, GameEvent } from '../../../core/events';
import { Context } from '../../../core/serviceContainer';
import { accountProtocol, watchAdvertisement } from '../../../net/accountProtocol';
import { PlayerPrefService } from '../../../player/playerPref';

/** The advertisements that bring new attempts. */
export interface DungeonAccountSource {
  /** How many can be watched today, by their rows. */
  readAds(): Record<number, number>;
  onAds(callback: () => void): Undo;
  loadAds(): Promise<unknown>;
  /** Resolves true when its reward was claimed, for which `confirm` has to hold once it was watched. */
  watch(adId: number, confirm: () => boolean): Promise<boolean>;
}

export const createDungeonAccountSource = (): DungeonAccountSource => ({
  readAds() {
    const counters = Context.getService(PlayerPrefService)?.playerModel.advertisement.list ?? [];
    return Object.fromEntries(counters.map(({ baseId, times }) => [baseId, times]));
  },
  onAds: (callback) => EventTrigger.subscribe([GameEvent.AdvertisementInfoUpdate], callback),
  loadAds: () => accountProtocol.request('advertisement_info', {}),
  watch: (adId, confirm) =>
    watchAdvertisement(adId, 'dungeon-challenge', undefined, { dungeon_times_info: {} }, confirm),
});
