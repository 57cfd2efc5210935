/*
 * Writes the content of server messages into the player's store. The handlers call mirrorMessage
 * before they complete the request behind a reply, so whoever waits for the reply finds the store
 * up to date. The function looked up by message name gets the store and the body; entries for
 * equipment, shop, skills and talents mostly go through a wrapper that sends the matching event
 * after the write.
 */
import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import type { StrengthKind } from '../player/equipmentInventory';
import { PlayerPrefService } from '../player/playerPref';
import type { ProtocolName, ReplyBody } from './protocolTable';

type Apply<B> = (store: PlayerPrefService, body: B) => void;
/**
 * Ties every entry to the body of its own message, so a misspelt name or a field which that
 * message lacks does not compile.
 */
type Mirrored = { readonly [N in ProtocolName]?: Apply<ReplyBody<N>> };

/** Writes into one mirror of the store, then announces it. */
const writesInto =
  <K extends 'equipment' | 'shop' | 'skills' | 'talents'>(key: K, event: GameEvent) =>
  <B>(write: (mirror: PlayerPrefService[K], body: B) => void): Apply<B> =>
  (store, body) => {
    // The write comes before the event, so that listeners read the new state.
    write(store[key], body);
    // The cast only suits the signature of dispatch; the event sent is the one given to
    // writesInto.
    EventTrigger.dispatch(event as GameEvent.ShopInfoUpdate);
  };

const equipment = writesInto('equipment', GameEvent.EquipmentInfoUpdate);
const shop = writesInto('shop', GameEvent.ShopInfoUpdate);
const skills = writesInto('skills', GameEvent.SkillInfoUpdate);
const talents = writesInto('talents', GameEvent.TalentInfoUpdate);

/**
 * Counts a reply only for the kind that is pending: with 'strength-ad' under way, a reply to
 * equip_strength settles nothing.
 */
const settleStrength = (mirror: PlayerPrefService['equipment'], kind: StrengthKind) => {
  if (mirror.strengthPending?.kind === kind) mirror.settleStrength();
};

/** Resources are always told in full. */
const applyResources: Apply<ReplyBody<'resource_info'>> = (store, { list = [] }) => {
  // Reported even when the list is empty, because a pending strengthening also waits for word of
  // its price.
  store.equipment.strengthResourceUpdated();
  store.updateResources(list);
};

/**
 * What each message writes, when it carries no error, and which event follows; the store's own operations announce
 * themselves. Replies and pushes alike. A message that is missing here changes nothing that the store keeps.
 */
const MIRRORED = {
  player_info: (store, body) => store.initPlayerModel(body),
  player_modify_name: (store, { name = '', next_modify_name_timestamp }) => {
    const accepted = name.trim();
    // A blank name leaves both the stored name and its timestamp as they were.
    if (!accepted) return;
    // A missing timestamp becomes NaN and then 0; -4 is raised to 0, and 12.7 is cut to 12.
    store.updatePlayerName(accepted, Math.max(0, Math.trunc(Number(next_modify_name_timestamp)) || 0));
  },
  player_lv_update: (store, { lv }) => {
    // A level of 0 is written; only a missing one is passed over.
    if (lv !== undefined) store.updateLv(lv);
  },
  player_fight_update: (store, { fight }) => {
    // Tested for truth, unlike the level: a plain 0 is skipped just as a missing value is.
    if (fight) store.updateFight(fight);
  },
  player_stamina_timestamp_update: (store, body) => store.updateStaminaTimestamp(body.stamina_timestamp),
  player_attr_update: (store, { attr_list = [] }) => store.updateDisplayAttributes(attr_list),
  player_mail_info: (store, { mail_list = [] }) => store.updateMailList(mail_list),
  player_mail_update: (store, body) => store.updateMails(body),

  skill_info: skills((mirror, body) => mirror.applyInfo(body)),
  skill_switch: skills((mirror, { ret, page_id = 0 }) => {
    // A refused switch keeps the page, but the wrapper still sends SkillInfoUpdate.
    if (ret === 1) mirror.switchPage(page_id);
  }),
  skill_update: skills((mirror, body) => mirror.update(body)),
  talent_info: talents((mirror, body) => mirror.applyInfo(body)),
  talent_draw: talents((mirror, body) => mirror.applyDraw(body)),
  talent_reroll: talents((mirror, body) => mirror.reroll(body)),
  talent_confirm: talents((mirror, body) => mirror.confirm(body)),
  talent_activate: talents((mirror, body) => mirror.activate(body)),

  item_info: (store, { list = [] }) => store.updateItemList(list),
  item_update: (store, body) => store.updateItems(body),
  resource_info: applyResources,
  resource_update: applyResources,
  advertisement_info: (store, body) => store.updateAdvertisement(body),
  advertisement_reward: (store, body) => {
    // A refused advertisement writes nothing and sends no event from here; the item handler clears
    // what was pending on it.
    if (body.ret !== 1) return;
    store.updateAdvertisementReward(body);
    // Settled after the reward is stored and before it is announced, so listeners of the result
    // see both changes.
    settleStrength(store.equipment, 'strength-ad');
    EventTrigger.dispatch(GameEvent.AdvertisementRewardResult, body);
  },

  equip_info: equipment((mirror, body) => mirror.applyInfo(body)),
  equip_update: equipment((mirror, body) => mirror.update(body)),
  equip_list_update: equipment((mirror, { equip_list = [] }) => mirror.updateWorn(equip_list)),
  // Stands outside the equipment wrapper because a refusal returns before the event, which the
  // wrapper would send regardless.
  equip_expand_capacity: (store, { ret, capacity = 0, times = 0 }) => {
    if (ret !== 1) return;
    store.equipment.expand(capacity, times);
    EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);
  },
  equip_strength_diamond: equipment((mirror, { diamond_times = 0 }) => {
    // The count is taken over even when no diamond strengthening is pending.
    mirror.updateDiamondTimes(diamond_times);
    settleStrength(mirror, 'strength-diamond');
  }),
  equip_strength: equipment((mirror) => settleStrength(mirror, 'strengthen')),

  shop_info: shop((mirror, { list = [] }) => mirror.applyShop(list, true)),
  shop_update: shop((mirror, { list = [] }) => mirror.applyShop(list, false)),
  guarantee_info: shop((mirror, { list = [] }) => mirror.applyGuarantees(list, true)),
  guarantee_update: shop((mirror, { list = [] }) => mirror.applyGuarantees(list, false)),

  seven_day_sign_info: ({ activities }, body) => activities.applySign(body),
  // A missing list is passed on as an empty one, here and in the entries below that take a list.
  seven_day_sign_update: ({ activities }, { list = [] }) => activities.updateSign(list),
  battle_pass_info: ({ activities }, body) => activities.applyPass(body),
  battle_pass_reward_update: ({ activities }, { list = [] }) => activities.updateRewards(list),
  battle_pass_task_update: ({ activities }, { list = [] }) => activities.updateTasks(list),
  battle_pass_progress_update: ({ activities }, body) => activities.updateProgress(body),
} satisfies Mirrored;

/** Keeps what a message says about the player, if there is a store to keep it. */
export function mirrorMessage(name: ProtocolName, body: object): void {
  const store = Context.getService(PlayerPrefService);
  // The cast gives up the tie between name and body, so the caller must pass the body that belongs
  // to this name.
  const apply = (MIRRORED as Partial<Record<ProtocolName, Apply<object>>>)[name];
  if (store) apply?.(store, body);
}
