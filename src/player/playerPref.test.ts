/*
 * Checks PlayerPrefService through its model and through the events it sends. Every test starts
 * with a fresh service and an empty log in which the subscribed events are recorded with their
 * payload. Reading the log through events() also empties it, so tests call it to drop the events
 * of their preparation.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { intToLong } from '../base/longValue';
import { EventTrigger, GameEvent } from '../core/events';
import { PlayerPrefService } from './playerPref';

let player: PlayerPrefService;
let log: [string, ...unknown[]][];

beforeEach(() => {
  player = new PlayerPrefService();
  log = [];
  // Relies on GameEvent being numeric and running from 1 to ActivityRewardResult without gaps; an
  // event numbered after that one would not be logged.
  for (let event = 1; event <= GameEvent.ActivityRewardResult; event++) {
    EventTrigger.subscribe([event as GameEvent], (...payload: unknown[]) => {
      log.push([GameEvent[event]!, ...payload]);
    });
  }
});
// Subscriptions are global, so without this the listeners of earlier tests would go on writing
// into the log.
afterEach(() => EventTrigger.offAll());

/**
 * Takes everything out of the log, so each call gives only the names since the last one. Payloads
 * must be checked before it.
 */
const events = () => log.splice(0).map(([name]) => name);
const ids = (list: readonly { id?: { low: number } }[]) => list.map((record) => record.id?.low);

it('takes over the player and keeps what came before', () => {
  player.updateItemList([{ id: intToLong(5) }]);
  events();
  const info = {
    id: { low: -1, high: 0, unsigned: false },
    name: '守夜人',
    fight: intToLong(80),
    stamina_timestamp: -4,
    attr_list: [
      { id: 2, val: intToLong(7) },
      { id: 1, val: intToLong(8) },
      { id: 2, val: intToLong(9) },
    ],
  };
  // The id has all 32 low bits set and a high half of 0, which makes 4294967295 and not -1.
  // Attribute 2 comes twice: it keeps its first place and takes the last value, 9. The missing
  // level becomes 1, and the negative timestamp 0.
  player.initPlayerModel(info);
  expect(log).toEqual([['PlayerDisplayAttributesUpdate'], ['PlayerInfoUpdate', info]]);
  expect(player.playerModel).toMatchObject({
    id: '4294967295',
    nickName: '守夜人',
    lv: 1,
    base_hero_id: 0,
    fight: '80',
    staminaTimestamp: 0,
    displayAttributes: [
      { id: 2, value: '9' },
      { id: 1, value: '8' },
    ],
  });
  // Items that came before the player snapshot must survive it.
  expect(ids(player.playerModel.itemList)).toEqual([5]);
});

it('changes nothing when an attribute is bad', () => {
  player.updateDisplayAttributes([{ id: 3, val: intToLong(1) }]);
  events();
  // The first entry is good and the second is not: attribute 3 must still read 1 afterwards, not
  // 2.
  const bad = [{ id: 3, val: intToLong(2) }, { id: 0 }];
  expect(() => player.updateDisplayAttributes(bad)).toThrow('Invalid display attribute ID');
  expect(() => player.initPlayerModel({ name: 'x', attr_list: bad })).toThrow('Invalid display attribute ID');
  // An empty change is no change and sends no event.
  player.updateDisplayAttributes([]);
  expect(player.playerModel.displayAttributes).toEqual([{ id: 3, value: '1' }]);
  expect(player.isPlayerInfoReady).toBe(false);
  expect(events()).toEqual([]);
});

it('announces a changed combat power once the player is known', () => {
  // Before the snapshot a new combat power updates the player info but is not reported as a
  // change, since there is no known value to compare it with.
  player.updateFight(intToLong(10));
  expect(events()).toEqual(['PlayerInfoUpdate']);
  player.initPlayerModel({ fight: intToLong(10) });
  events();
  // The same 10 again sends only PlayerInfoUpdate; the 12 after it sends PlayerFightChanged too.
  player.updateFight(intToLong(10));
  player.updateFight(intToLong(12));
  expect(log).toEqual([
    ['PlayerInfoUpdate', { fight: intToLong(10) }],
    ['PlayerInfoUpdate', { fight: intToLong(12) }],
    ['PlayerFightChanged', { previous: '10', current: '12' }],
  ]);
});

it.each([
  [0, 1],
  ['x', 1],
  [undefined, 1],
  [7.9, 7],
])('takes the level %s as %d', (sent, level) => {
  player.updateLv(sent as number);
  expect(log).toEqual([['PlayerLvUpdate', level]]);
});

it('merges items and mails by id, deletions last', () => {
  const item = (id: number, num: number) => ({ id: intToLong(id), num: intToLong(num) });
  player.updateItemList({ list: [item(1, 1), item(2, 1)] });
  // Item 1 is replaced in place, 3 and 4 are appended, then 4, the unknown 9 and 2 are deleted.
  // Item 4 shows that a deletion wins over an update in the same message.
  player.updateItems({
    add_list: [item(3, 1), item(1, 5)],
    update_list: [item(4, 1)],
    del_list: [intToLong(4), intToLong(9), intToLong(2)],
  });
  expect(player.playerModel.itemList).toEqual([item(1, 5), item(3, 1)]);

  const mail = { id: intToLong(1), title: '灯' };
  player.updateMailList([mail]);
  player.updateMails({ update_list: [{ id: intToLong(2) }], del_list: [intToLong(1)] });
  expect(player.playerModel.mailList).toEqual([{ id: intToLong(2), reward: [] }]);
  // The empty reward list belongs to the stored copy; the received mail stays as it was.
  expect(mail).not.toHaveProperty('reward');
});

it('knows amounts and advertisement counters', () => {
  expect([player.balance(102), player.advertisementsLeft(5)]).toEqual([null, null]);
  // A high half of 1 stands for 2 to the power of 32. Resource 102 is not in the list, but now
  // that a list has come its balance is "0" and no longer null.
  player.updateResources([{ id: 101, num: { low: 0, high: 1, unsigned: false } }]);
  expect([player.balance(101), player.balance(102)]).toEqual(['4294967296', '0']);
  player.updateAdvertisement({ daily_times: 3, list: [{ base_id: 5, times: 2 }, {}] });
  expect(player.advertisementsLeft(5)).toBe(2);
  events();
  // Only a ret of 1 counts, so the 9 is not taken over.
  player.updateAdvertisementReward({ ret: 0, daily_times: 9 });
  expect(events()).toEqual([]);
  // Counter 5 is replaced in place and the one without an id stays behind it. The reply has no
  // total, which is stored as 0.
  player.updateAdvertisementReward({ ret: 1, daily_times: 4, update: { base_id: 5, times: 1 } });
  expect(player.playerModel.advertisement).toEqual({
    dailyTimes: 4,
    totalTimes: 0,
    list: [
      { baseId: 5, times: 1 },
      { baseId: 0, times: 0 },
    ],
  });
});

it('forgets the server state before it tells anyone, and keeps the pauses between advertisements', () => {
  player.initPlayerModel({ name: '守夜人' });
  player.updateMailList([{}]);
  player.beginInterstitialAdSession(1000);
  // NaN is stored as 0, that is, nothing shown yet, so the next line moves the initial pause from
  // 1000 to 500.
  player.setLastInterstitialAdShownAt(Number.NaN);
  player.rebaseInterstitialAdCooldown(500);
  events();
  const seen: unknown[] = [];
  // This is the first event of a reset, so a listener here would catch any state that is cleared
  // too late.
  EventTrigger.subscribe([GameEvent.PlayerDisplayAttributesUpdate], () => {
    seen.push(player.isPlayerInfoReady, player.isMailInfoReady, player.playerModel.nickName);
  });
  player.resetServerState();
  expect(seen).toEqual([false, false, '']);
  expect(log.at(-1)).toEqual(['MailInfoUpdate', { mail_list: [] }]);
  expect(events()).toEqual([
    'PlayerDisplayAttributesUpdate',
    'PlayerInfoUpdate',
    'ItemInfoUpdate',
    'EquipmentInfoUpdate',
    'ShopInfoUpdate',
    'SkillInfoUpdate',
    'TalentInfoUpdate',
    'ActivityInfoUpdate',
    'ResourceInfoUpdate',
    'AdvertisementInfoUpdate',
    'MailInfoUpdate',
  ]);
  expect(player.interstitialInitialCooldownStartedAt).toBe(500);
});
