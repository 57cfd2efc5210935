import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import { mirrorMessage } from '../player/mirroredMessages';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { CLAIM_REQUESTS, requestId, STRENGTH_REQUESTS } from './accountRequests';
import { type ProtocolName, s2c_proto_id } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { s2c_shop_buy } from './schema/item';

const shopChanged = () => EventTrigger.dispatch(GameEvent.ShopInfoUpdate);
const equipmentChanged = () => EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);

const MESSAGES = [
  ...(['item_info', 'item_update', 'resource_info', 'resource_update'] as const),
  ...(['advertisement_info', 'advertisement_reward', 'equip_info', 'equip_update'] as const),
  ...(['equip_wear_or_take_off', 'equip_list_update', 'equip_decompose', 'equip_lock_or_unlock'] as const),
  ...(['equip_compose', 'equip_one_click_compose', 'equip_expand_capacity'] as const),
  ...(['equip_strength_diamond', 'equip_strength', 'shop_info', 'shop_update', 'shop_buy'] as const),
  ...(['guarantee_info', 'guarantee_update'] as const),
] satisfies ProtocolName[];
const names = new Map<number, ProtocolName>(MESSAGES.map((name) => [s2c_proto_id[`s2c_${name}`], name]));

const ADVERTISEMENT_REWARD = s2c_proto_id.s2c_advertisement_reward;
const SHOP_BUY = s2c_proto_id.s2c_shop_buy;
const LOCK = s2c_proto_id.s2c_equip_lock_or_unlock;

const STRENGTH_IDS = Object.values(STRENGTH_REQUESTS).map(requestId);

/** Items, resources, advertisements, equipment and the shop, and whatever was pending on their replies. */
export class ItemProtoHandler implements ProtoHandler {
  getProtoIds(): readonly number[] {
    return [...names.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    if (!accountProtocol.connected) return true;
    const store = Context.getService(PlayerPrefService);
    const accepted = errorCode <= 0;
    const ret = (body as { ret?: number } | undefined)?.ret;
    const failed = !accepted || (id === ADVERTISEMENT_REWARD && ret !== 1);

    const claimSettled = id === ADVERTISEMENT_REWARD && !!store && settleAdvertisementClaim(store, failed);
    const shop = id === SHOP_BUY || (id === ADVERTISEMENT_REWARD && !!store?.shop.pending?.advertisement);
    if (shop && store?.shop.pending) {
      const failure = failed ? errorMessage || text('account_request_failed') : '';
      const rewards = id === SHOP_BUY ? ((body as s2c_shop_buy | undefined)?.reward_list ?? []) : [];
      const purchase = store.shop.finish(rewards, failure);
      if (purchase) EventTrigger.dispatch(GameEvent.ShopPurchaseResult, purchase);
      shopChanged();
    }
    if (accepted) mirrorMessage(names.get(id)!, body ?? {});
    if (id === LOCK) store?.equipment.settleLock(accepted && ret === 1);

    const settled = accountProtocol.complete(id, body, errorCode, errorMessage);

    if (id === LOCK) equipmentChanged();
    if (STRENGTH_IDS.includes(id)) {
      const strength = store?.equipment.strengthPending;
      if (failed && strength && requestId(STRENGTH_REQUESTS[strength.kind]) === id)
        store.equipment.strengthPending = null;
      equipmentChanged();
    }
    if (shop) shopChanged();
    if (claimSettled) EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    return settled;
  }
}

function settleAdvertisementClaim({ activities }: PlayerPrefService, failed: boolean): boolean {
  const { pending } = activities;
  if (!pending || CLAIM_REQUESTS[pending.action] !== 'advertisement_reward') return false;
  activities.settle(failed);
  return true;
}
