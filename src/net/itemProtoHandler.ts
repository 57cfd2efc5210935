/*
 * Settles what the player's store was waiting for when a message about items, equipment,
 * advertisements or the shop arrives. A pending claim or purchase is ended first, then an accepted
 * message is mirrored into the store, and then the request behind it is completed. The last events
 * go out after that, so their listeners find the request already answered.
 */
import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { CLAIM_REQUESTS, STRENGTH_REQUESTS } from './accountRequests';
import { mirrorMessage } from './mirroredMessages';
import { type ProtocolName, ProtoRegistry } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { s2c_shop_buy } from './schema/item';

const shopChanged = () => EventTrigger.dispatch(GameEvent.ShopInfoUpdate);
const equipmentChanged = () => EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);

/** All from 12001 on, and the shop's guarantees, whose ids are among the player's. */
const names = new Map(
  ProtoRegistry.entries
    .filter(({ id, name }) => (id > 12000 && id < 13000) || name.startsWith('guarantee_'))
    .map(({ id, name }) => [id, name]),
);

const STRENGTHENINGS: readonly ProtocolName[] = Object.values(STRENGTH_REQUESTS);

/** Items, resources, advertisements, equipment and the shop, and whatever was pending on their replies. */
export class ItemProtoHandler implements ProtoHandler {
  getProtoIds(): readonly number[] {
    return [...names.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    // Without a session the message is dropped; true keeps the manager from showing its error.
    if (!accountProtocol.connected) return true;
    const name = names.get(id)!;
    const isAdvertisement = name === 'advertisement_reward';
    const isLock = name === 'equip_lock_or_unlock';
    const store = Context.getService(PlayerPrefService);
    const accepted = errorCode <= 0;
    const ret = (body as { ret?: number } | undefined)?.ret;
    // An advertisement can be refused without an error code: errorCode 0 with ret 0 is accepted
    // and yet failed.
    const failed = !accepted || (isAdvertisement && ret !== 1);

    const claimSettled = isAdvertisement && !!store && settleAdvertisementClaim(store, failed);
    // Must be worked out before finish clears the pending purchase, as the last shop event depends
    // on it too.
    const shop = name === 'shop_buy' || (isAdvertisement && !!store?.shop.pending?.advertisement);
    if (shop && store?.shop.pending) {
      // An empty failure stands for success, so a refusal without a message needs the general
      // text.
      const failure = failed ? errorMessage || text('account_request_failed') : '';
      const { reward_list: rewards = [] } = (body ?? {}) as s2c_shop_buy;
      const purchase = store.shop.finish(rewards, failure);
      if (purchase) EventTrigger.dispatch(GameEvent.ShopPurchaseResult, purchase);
      shopChanged();
    }
    if (accepted) mirrorMessage(name, body ?? {});
    if (isLock) store?.equipment.settleLock(accepted && ret === 1);

    const settled = accountProtocol.complete(id, body, errorCode, errorMessage);

    if (isLock) equipmentChanged();
    if (STRENGTHENINGS.includes(name)) {
      const strength = store?.equipment.strengthPending;
      // A refusal ends only the strengthening that asked for it: an error on equip_strength leaves
      // a pending 'strength-ad' alone.
      if (failed && strength && STRENGTH_REQUESTS[strength.kind] === name)
        store.equipment.strengthPending = null;
      equipmentChanged();
    }
    if (shop) shopChanged();
    if (claimSettled) EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    return settled;
  }
}

/**
 * True when the pending claim was one that an advertisement reply answers; other claims stay
 * untouched.
 */
function settleAdvertisementClaim({ activities }: PlayerPrefService, failed: boolean): boolean {
  const { pending } = activities;
  if (!pending || CLAIM_REQUESTS[pending.action] !== 'advertisement_reward') return false;
  activities.settle(failed);
  return true;
}
