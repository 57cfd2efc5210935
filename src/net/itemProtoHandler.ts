import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import type { StrengthKind } from '../player/equipmentInventory';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { type ProtocolName, type ReplyBody, s2c_proto_id } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { s2c_shop_buy } from './schema/item';

type Apply<B> = (store: PlayerPrefService, body: B) => void;
type ItemMessages = { readonly [N in ProtocolName]?: Apply<ReplyBody<N>> | null };

const equipmentChanged = () => EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);
const shopChanged = () => EventTrigger.dispatch(GameEvent.ShopInfoUpdate);

const settleStrength = (store: PlayerPrefService, kind: StrengthKind) => {
  if (store.equipment.strengthPending?.kind === kind) store.equipment.settleStrength();
};

/** Resources are always told in full. */
const applyResources: Apply<ReplyBody<'resource_info'>> = (store, { list = [] }) => {
  store.equipment.strengthResourceUpdated();
  store.updateResources(list);
};

/** What each message changes when it carries no error; nothing for those whose changes come as pushes. */
const MESSAGES = {
  item_info: (store, { list = [] }) => store.updateItemList(list),
  item_update: (store, body) => store.updateItems(body),
  resource_info: applyResources,
  resource_update: applyResources,
  advertisement_info: (store, body) => store.updateAdvertisement(body),
  advertisement_reward: (store, body) => {
    if (body.ret !== 1) return;
    store.updateAdvertisementReward(body);
    settleStrength(store, 'strength-ad');
    EventTrigger.dispatch(GameEvent.AdvertisementRewardResult, body);
  },
  equip_info: (store, body) => {
    store.equipment.applyInfo(body);
    equipmentChanged();
  },
  equip_update: (store, body) => {
    store.equipment.update(body);
    equipmentChanged();
  },
  equip_wear_or_take_off: null,
  equip_list_update: (store, { equip_list = [] }) => {
    store.equipment.updateWorn(equip_list);
    equipmentChanged();
  },
  equip_decompose: null,
  equip_lock_or_unlock: null,
  equip_compose: null,
  equip_one_click_compose: null,
  equip_expand_capacity: (store, { ret, capacity = 0, times = 0 }) => {
    if (ret !== 1) return;
    store.equipment.expand(capacity, times);
    equipmentChanged();
  },
  equip_strength_diamond: (store, { diamond_times = 0 }) => {
    store.equipment.updateDiamondTimes(diamond_times);
    settleStrength(store, 'strength-diamond');
    equipmentChanged();
  },
  equip_strength: (store) => {
    settleStrength(store, 'strengthen');
    equipmentChanged();
  },
  shop_info: (store, { list = [] }) => {
    store.shop.applyShop(list, true);
    shopChanged();
  },
  shop_update: (store, { list = [] }) => {
    store.shop.applyShop(list, false);
    shopChanged();
  },
  shop_buy: null,
  guarantee_info: (store, { list = [] }) => {
    store.shop.applyGuarantees(list, true);
    shopChanged();
  },
  guarantee_update: (store, { list = [] }) => {
    store.shop.applyGuarantees(list, false);
    shopChanged();
  },
} satisfies ItemMessages;

const rows = new Map<number, Apply<object> | null>(
  Object.entries(MESSAGES).map(([name, apply]) => [
    s2c_proto_id[`s2c_${name as keyof typeof MESSAGES}`],
    apply as Apply<object> | null,
  ]),
);

const ADVERTISEMENT_REWARD = s2c_proto_id.s2c_advertisement_reward;
const SHOP_BUY = s2c_proto_id.s2c_shop_buy;
const LOCK = s2c_proto_id.s2c_equip_lock_or_unlock;

const STRENGTH_KINDS: ReadonlyMap<number, StrengthKind> = new Map([
  [s2c_proto_id.s2c_equip_strength, 'strengthen'],
  [s2c_proto_id.s2c_equip_strength_diamond, 'strength-diamond'],
  [ADVERTISEMENT_REWARD, 'strength-ad'],
]);

/** Items, resources, advertisements, equipment and the shop, and whatever was pending on their replies. */
export class ItemProtoHandler implements ProtoHandler {
  getProtoIds(): readonly number[] {
    return [...rows.keys()];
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
    if (accepted && store) rows.get(id)?.(store, body ?? {});
    if (id === LOCK) store?.equipment.settleLock(accepted && ret === 1);

    const settled = accountProtocol.complete(id, body, errorCode, errorMessage);

    if (id === LOCK) equipmentChanged();
    const kind = STRENGTH_KINDS.get(id);
    if (kind) {
      if (failed && store?.equipment.strengthPending?.kind === kind) store.equipment.strengthPending = null;
      equipmentChanged();
    }
    if (shop) shopChanged();
    if (claimSettled) EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    return settled;
  }
}

function settleAdvertisementClaim({ activities }: PlayerPrefService, failed: boolean): boolean {
  const action = activities.pending?.action;
  if (action !== 'sign-ad' && action !== 'level-ad') return false;
  activities.settle(failed);
  return true;
}
