/*
 * Checks for bag space before equipment is added: it asks the server for the bag when the local
 * state is not ready, then compares size with capacity.
 */
import { GameError } from '../../base/gameError';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { accountProtocol } from '../../net/accountProtocol';
import { PlayerPrefService } from '../../player/playerPref';
import { requireBagSpace } from './bagCapacity';

/** Rejects when the bag, as the server knows it now, has no room for another piece. */
export async function requireEquipmentCapacity(): Promise<void> {
  const isSession = accountProtocol.currentSession();
  if (!accountProtocol.connected) throw new GameError(text('account_network_unavailable'));
  const store = Context.getService(PlayerPrefService);
  if (!store?.equipment.ready) await accountProtocol.request('equip_info', {});
  const equipment = store?.equipment;
  // Session and connection may have ended during the request. A missing store fails here too.
  if (!isSession() || !accountProtocol.connected || !equipment?.ready) {
    throw new GameError(text('account_connection_lost'));
  }
  requireBagSpace(equipment);
}
