/*
 * Holds what the server has told about the player and tells the rest of the game when it changes.
 * Server messages enter through the update methods, which copy or convert the values into
 * playerModel and then dispatch an event, so that listeners find the new state in place. Full
 * lists also set a ready flag, while partial changes merge into what is held and leave the flag
 * alone. The five inventories keep their own state and are cleared here together with the model.
 * The start times of the interstitial pauses stand apart from all this and survive a reset.
 */
import { isPositiveInteger } from '../base/checks';
import { type Long, longToDecimalString } from '../base/longValue';
import { EventTrigger, GameEvent } from '../core/events';
import type { t_attr, t_resource } from '../net/schema/common';
import type {
  s2c_advertisement_info,
  s2c_advertisement_reward,
  s2c_item_update,
  t_advertisement,
  t_item,
} from '../net/schema/item';
import type { s2c_player_info, s2c_player_mail_update, t_player_mail } from '../net/schema/player';
import { ActivityInventory } from './activityInventory';
import { EquipmentInventory } from './equipmentInventory';
import { ShopInventory } from './shopInventory';
import { SkillInventory } from './skillInventory';
import { TalentInventory } from './talentInventory';

interface DisplayAttribute {
  readonly id: number;
  readonly value: string;
}

interface AdvertisementCounter {
  readonly baseId: number;
  readonly times: number;
}

/** What the server told about the player. 64-bit ids and amounts are decimal texts, lists are as received. */
export interface IPlayerPrefModel {
  id: string;
  nickName: string;
  lv: number;
  base_hero_id: number;
  fight: string;
  /** From when on the name may be changed again. */
  setNameTimestamp: number;
  staminaTimestamp: number;
  displayAttributes: readonly DisplayAttribute[];
  itemList: t_item[];
  resourceList: t_resource[];
  mailList: t_player_mail[];
  advertisement: {
    dailyTimes: number;
    totalTimes: number;
    list: readonly AdvertisementCounter[];
  };
}

function emptyModel(): IPlayerPrefModel {
  return {
    id: '',
    nickName: '',
    lv: 1,
    base_hero_id: 0,
    fight: '0',
    setNameTimestamp: 0,
    staminaTimestamp: 0,
    displayAttributes: Object.freeze([]),
    itemList: [],
    resourceList: [],
    mailList: [],
    advertisement: { dailyTimes: 0, totalTimes: 0, list: Object.freeze([]) },
  };
}

/**
 * The player's state in memory, which the server owns: its pushes write here, every write is announced,
 * and nothing is ever stored. `playerModel` is replaced now and then, so read it afresh at each event.
 */
export class PlayerPrefService {
  playerModel: IPlayerPrefModel = emptyModel();

  /** Whether the full snapshot has come since the last reset. */
  isPlayerInfoReady = false;
  isResourceInfoReady = false;
  isItemInfoReady = false;
  isMailInfoReady = false;

  readonly equipment = new EquipmentInventory();
  readonly shop = new ShopInventory();
  readonly skills = new SkillInventory();
  readonly talents = new TalentInventory();
  readonly activities = new ActivityInventory();

  /**
   * Start of the pause before the first interstitial; it counts as the running one as long as
   * lastInterstitialAdShownAt is 0.
   */
  interstitialInitialCooldownStartedAt = 0;
  /** 0 while none was shown in this game session. */
  lastInterstitialAdShownAt = 0;
  readonly interstitialFirstCooldownSeconds = 180;
  readonly interstitialGlobalCooldownSeconds = 600;

  /**
   * Builds the attributes from an empty list, so those of an earlier snapshot go, whereas
   * updateDisplayAttributes adds to what is held.
   */
  initPlayerModel(info: s2c_player_info): void {
    // First, because a bad attribute must leave everything as it was.
    const displayAttributes = mergeAttributes([], info.attr_list ?? []);
    // The spread carries over the items, resources, mails and advertisement counters, which have
    // messages of their own and may have come earlier.
    this.playerModel = {
      ...this.playerModel,
      id: longToDecimalString(info.id),
      nickName: info.name || '',
      lv: toLevel(info.lv),
      base_hero_id: atLeastZero(info.base_hero_id),
      fight: longToDecimalString(info.fight),
      setNameTimestamp: atLeastZero(info.next_modify_name_timestamp),
      staminaTimestamp: positiveOrZero(info.stamina_timestamp),
      displayAttributes,
    };
    this.isPlayerInfoReady = true;
    EventTrigger.dispatch(GameEvent.PlayerDisplayAttributesUpdate);
    // Passes on the message as received; the converted values, such as a level of at least 1, are
    // in playerModel.
    EventTrigger.dispatch(GameEvent.PlayerInfoUpdate, info);
  }

  updateDisplayAttributes(list: readonly t_attr[]): void {
    if (list.length === 0) return;
    // If an entry is bad, mergeAttributes throws before the assignment, and neither the model nor
    // the listeners notice anything.
    this.playerModel.displayAttributes = mergeAttributes(this.playerModel.displayAttributes, list);
    EventTrigger.dispatch(GameEvent.PlayerDisplayAttributesUpdate);
  }

  updatePlayerName(name: string, nextTime: number): void {
    this.playerModel.nickName = name;
    this.playerModel.setNameTimestamp = nextTime;
    // The payload uses the field names of the server message, so that listeners can read it like
    // the one from initPlayerModel.
    EventTrigger.dispatch(GameEvent.PlayerInfoUpdate, { name, next_modify_name_timestamp: nextTime });
  }

  updateLv(level: number | undefined): void {
    this.playerModel.lv = toLevel(level);
    EventTrigger.dispatch(GameEvent.PlayerLvUpdate, this.playerModel.lv);
  }

  updateFight(fight: Long | string | number | undefined): void {
    // Must be read before the model is overwritten, or the comparison below would never find a
    // change.
    const previous = this.playerModel.fight;
    const current = longToDecimalString(fight);
    this.playerModel.fight = current;
    EventTrigger.dispatch(GameEvent.PlayerInfoUpdate, { fight });
    // Until the snapshot has come, the "0" of the empty model is only a default, and going from it
    // to the real value is no change worth announcing.
    if (this.isPlayerInfoReady && previous !== current) {
      EventTrigger.dispatch(GameEvent.PlayerFightChanged, { previous, current });
    }
  }

  updateStaminaTimestamp(timestamp: number | undefined): void {
    this.playerModel.staminaTimestamp = positiveOrZero(timestamp);
    EventTrigger.dispatch(GameEvent.PlayerInfoUpdate, {
      stamina_timestamp: this.playerModel.staminaTimestamp,
    });
  }

  updateItemList(list: readonly t_item[] | { list?: readonly t_item[] }): void {
    // Takes the bare list or the message around it; a message without a list means an empty bag.
    const items = Array.isArray(list) ? (list as readonly t_item[]) : (list as { list?: t_item[] }).list;
    this.playerModel.itemList = copies(items ?? []);
    this.isItemInfoReady = true;
    EventTrigger.dispatch(GameEvent.ItemInfoUpdate);
  }

  updateItems(change: s2c_item_update): void {
    // Updates stand after additions, so if an id is in both, the update wins.
    const stored = [...(change.add_list ?? []), ...(change.update_list ?? [])];
    // The ready flag stays as it is, because a change alone does not make the list complete.
    this.playerModel.itemList = mergeById(this.playerModel.itemList, copies(stored), change.del_list);
    EventTrigger.dispatch(GameEvent.ItemInfoUpdate);
  }

  /** The server always sends the whole list, also for a change. */
  updateResources(list: readonly t_resource[]): void {
    this.playerModel.resourceList = copies(list);
    this.isResourceInfoReady = true;
    EventTrigger.dispatch(GameEvent.ResourceInfoUpdate);
  }

  /** Decimal text, "0" for a resource that the player does not have. */
  resourceAmount(id: number): string {
    // A resource that is not in the list gives undefined here, which becomes "0". This cannot be
    // told apart from a real zero, so use balance where the difference matters.
    return longToDecimalString(this.playerModel.resourceList.find((resource) => resource.id === id)?.num);
  }

  /** The same, but null as long as the server has not told. */
  balance(id: number): string | null {
    return this.isResourceInfoReady ? this.resourceAmount(id) : null;
  }

  /** How often an advertisement can still be watched today; null as long as the server has not told. */
  advertisementsLeft(id: number): number | null {
    // The counters have no ready flag, so an id that is missing from a received list gives null
    // too. A counter that is used up gives 0.
    return this.playerModel.advertisement.list.find(({ baseId }) => baseId === id)?.times ?? null;
  }

  updateAdvertisement(info: s2c_advertisement_info): void {
    this.playerModel.advertisement = {
      dailyTimes: info.daily_times || 0,
      totalTimes: info.total_times || 0,
      list: Object.freeze((info.list ?? []).map(toCounter)),
    };
    EventTrigger.dispatch(GameEvent.AdvertisementInfoUpdate);
  }

  updateAdvertisementReward(reply: s2c_advertisement_reward): void {
    // Any other result leaves the counters alone and sends no event.
    if (reply.ret !== 1) return;
    // Keyed by id, so that the changed counter keeps its place in the list and an unknown one goes
    // to the end.
    const counters = new Map(this.playerModel.advertisement.list.map((counter) => [counter.baseId, counter]));
    if (reply.update) {
      const counter = toCounter(reply.update);
      counters.set(counter.baseId, counter);
    }
    // Both totals come from the reply, and one that it leaves out becomes 0; the old value is not
    // kept.
    this.playerModel.advertisement = {
      dailyTimes: reply.daily_times || 0,
      totalTimes: reply.total_times || 0,
      list: Object.freeze([...counters.values()]),
    };
    EventTrigger.dispatch(GameEvent.AdvertisementInfoUpdate);
  }

  updateMailList(list: readonly t_player_mail[]): void {
    this.playerModel.mailList = list.map(copyMail);
    this.isMailInfoReady = true;
    // Listeners get the stored list itself, not a copy, so changing it would change the model.
    EventTrigger.dispatch(GameEvent.MailInfoUpdate, { mail_list: this.playerModel.mailList });
  }

  updateMails(change: s2c_player_mail_update): void {
    const updated = (change.update_list ?? []).map(copyMail);
    this.playerModel.mailList = mergeById(this.playerModel.mailList, updated, change.del_list);
    // A change has its own event and carries the message, unlike MailInfoUpdate, which carries the
    // whole list.
    EventTrigger.dispatch(GameEvent.MailUpdate, change);
  }

  /** Back to what the server has not told yet. The advertisement pauses are the device's and stay. */
  resetServerState(): void {
    // Everything is cleared before the first event below. Otherwise a listener that reads another
    // part of the state would still find the old player's data.
    for (const inventory of [this.equipment, this.shop, this.skills, this.talents, this.activities]) {
      inventory.reset();
    }
    this.playerModel = emptyModel();
    this.isPlayerInfoReady = false;
    this.isResourceInfoReady = false;
    this.isItemInfoReady = false;
    this.isMailInfoReady = false;
    EventTrigger.dispatch(GameEvent.PlayerDisplayAttributesUpdate);
    EventTrigger.dispatch(GameEvent.PlayerInfoUpdate);
    EventTrigger.dispatch(GameEvent.ItemInfoUpdate);
    // EquipmentInventory and ActivityInventory send no events when they are reset, so listeners
    // learn of it from here.
    EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);
    EventTrigger.dispatch(GameEvent.ShopInfoUpdate);
    EventTrigger.dispatch(GameEvent.SkillInfoUpdate);
    EventTrigger.dispatch(GameEvent.TalentInfoUpdate);
    EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    EventTrigger.dispatch(GameEvent.ResourceInfoUpdate);
    EventTrigger.dispatch(GameEvent.AdvertisementInfoUpdate);
    // Has the same payload shape as in updateMailList, so that listeners can read mail_list
    // without a special case.
    EventTrigger.dispatch(GameEvent.MailInfoUpdate, { mail_list: [] });
  }

  beginInterstitialAdSession(now: number): void {
    this.interstitialInitialCooldownStartedAt = timeOrZero(now);
    // Makes the initial pause the running one again, which is also what
    // rebaseInterstitialAdCooldown goes by.
    this.lastInterstitialAdShownAt = 0;
  }

  setLastInterstitialAdShownAt(time: number): void {
    this.lastInterstitialAdShownAt = timeOrZero(time);
  }

  /** After the clock went backwards: the pause that is running begins anew. */
  rebaseInterstitialAdCooldown(time: number): void {
    if (this.lastInterstitialAdShownAt > 0) this.lastInterstitialAdShownAt = timeOrZero(time);
    else this.interstitialInitialCooldownStartedAt = timeOrZero(time);
  }
}

/**
 * Cuts off fractions and never goes below 1: 7.9 gives 7, while 0, "x" and undefined give 1.
 */
const toLevel = (value: unknown) => Math.max(1, Math.trunc(Number(value)) || 1);
/**
 * Also cuts off fractions: 5.9 gives 5, while -3 and undefined give 0.
 */
const atLeastZero = (value: unknown) => Math.max(0, Math.trunc(Number(value)) || 0);
/**
 * Does not convert: what fails the check becomes 0 and is not rounded.
 */
const positiveOrZero = (value: unknown) => (isPositiveInteger(value) ? value : 0);
/**
 * NaN, infinite and negative times become 0, which for the last interstitial means that none was
 * shown.
 */
const timeOrZero = (time: number) => (Number.isFinite(time) && time > 0 ? time : 0);
/**
 * Copies one level deep; a nested object such as a Long is still shared with the message.
 */
const copies = <T extends object>(list: readonly T[]): T[] => list.map((record) => ({ ...record }));

/**
 * Goes one level further than copies, so that the reward entries are the model's own, and a mail
 * without rewards gets an empty list.
 */
const copyMail = (mail: t_player_mail): t_player_mail => ({ ...mail, reward: copies(mail.reward ?? []) });

/**
 * Frozen because counters are replaced and not edited; missing numbers become 0.
 */
const toCounter = (counter: t_advertisement): AdvertisementCounter =>
  Object.freeze({ baseId: counter.base_id || 0, times: counter.times || 0 });

/** A known id keeps its place; nothing changes when any id is bad. */
function mergeAttributes(
  current: readonly DisplayAttribute[],
  changes: readonly t_attr[],
): readonly DisplayAttribute[] {
  // A Map keeps the place of a key that is set again. With changes for 2, 1 and 2, the result is 2
  // with its last value, then 1.
  const attributes = new Map(current.map((attribute) => [attribute.id, attribute]));
  for (const { id, val } of changes) {
    // Only the local map has been written so far, so throwing in the middle of the list leaves the
    // caller's attributes whole.
    if (!isPositiveInteger(id)) throw new Error('Invalid display attribute ID');
    attributes.set(id, Object.freeze({ id, value: longToDecimalString(val) }));
  }
  return Object.freeze([...attributes.values()]);
}

/** A known id keeps its place, a new one is appended, and deletions come last. */
function mergeById<T extends { id?: Long }>(
  current: readonly T[],
  stored: readonly T[],
  deleted: readonly Long[] = [],
): T[] {
  // Keys are decimal texts because Long ids are objects, and a Map would compare those by
  // identity. A record without an id gets the key "0".
  const records = new Map(current.map((record) => [longToDecimalString(record.id), record]));
  for (const record of stored) records.set(longToDecimalString(record.id), record);
  // Unknown ids are passed over. Running last, this also removes a record that the same message
  // has just stored.
  for (const id of deleted) records.delete(longToDecimalString(id));
  return [...records.values()];
}
