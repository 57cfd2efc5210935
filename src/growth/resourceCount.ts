import { isNonNegativeInteger } from '../base/checks';
import type { PlayerPrefService } from '../player/playerPref';

/** How much of a resource the player has; nothing before the server told, and for more than a number holds. */
export function resourceCount(store: PlayerPrefService, id: number): number | null {
  const amount = Number(store.balance(id) ?? Number.NaN);
  return isNonNegativeInteger(amount) ? amount : null;
}
