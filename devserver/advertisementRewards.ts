/*
 * Answers how many advertisements are left and pays out the reward for a watched one. A request
 * passes the limit first, then reward picks a branch by the detail that the request carries and
 * checks that the advertisement is meant for it, and only then do the counts go up. Those counts
 * live in the role, where both handlers read them.
 */
import { text } from '../src/core/text/text';
import type { c2s_advertisement_reward } from '../src/net/schema/item';
import { claimSignDay, raisePassLevel } from './activities';
import { advertisementsLeft, STRENGTH_ADVERTISEMENT } from './advertisements';
import { doubleVictory } from './battles';
import { DungeonType, refillAttempts } from './dungeons';
import { boostByAdvertisement } from './equipment';
import { grant } from './goods';
import { type Handlers, refuseIf, required } from './requests';
import type { Role } from './role';
import { buyByAdvertisement } from './shop';
import { TABLES } from './tables';

const SIGN_ADVERTISEMENT = 6;
const PASS_ADVERTISEMENT = 7;
const DUNGEON_ADVERTISEMENTS: Readonly<Record<number, DungeonType>> = {
  9: DungeonType.Gold,
  10: DungeonType.Mine,
};
const DOUBLE_ADVERTISEMENT = 11;

/** What was watched for; the reward of the main screen needs no reason. */
function reward(role: Role, id: number, request: c2s_advertisement_reward): void {
  // Stops an advertisement from paying for something else; an expected id that is undefined, as
  // for an unknown product, never matches either.
  const belongs = (expected: number | undefined) =>
    refuseIf(id !== expected, text('account_ad_config_invalid'));
  if (request.shop_info) {
    const product = request.shop_info.base_id ?? 0;
    belongs(TABLES.products.get(product)?.ad_id);
    buyByAdvertisement(role, product);
  } else if (request.equip_strength_info) {
    belongs(STRENGTH_ADVERTISEMENT);
    boostByAdvertisement(role, request.equip_strength_info.id);
  } else if (request.seven_day_sign_info) {
    belongs(SIGN_ADVERTISEMENT);
    claimSignDay(role, request.seven_day_sign_info.base_id, 'ad_reward');
  } else if (request.battle_pass_info) {
    belongs(PASS_ADVERTISEMENT);
    raisePassLevel(role);
  } else if (request.dungeon_times_info) {
    // Here the advertisement itself picks the dungeon: 9 refills Gold, 10 refills Mine, and other
    // ids are refused.
    refillAttempts(role, required(DUNGEON_ADVERTISEMENTS[id], text('account_ad_config_invalid')));
  } else if (request.main_stage_double_reward_info) {
    belongs(DOUBLE_ADVERTISEMENT);
    doubleVictory(role, request.main_stage_double_reward_info.battle_id);
  } else {
    grant(role, required(TABLES.advertisementRewards.get(id), text('account_ad_config_invalid')).reward);
  }
}

const today = ({ advertisements }: Role) =>
  [...advertisements.watched.values()].reduce((sum, times) => sum + times, 0);

export const advertisementHandlers = {
  advertisement_info: (role) => ({
    daily_times: today(role),
    total_times: role.advertisements.total,
    list: [...TABLES.advertisements.keys()].map((base_id) => ({
      base_id,
      times: advertisementsLeft(role, base_id),
    })),
  }),

  advertisement_reward(role, request) {
    const id = request.base_id ?? 0;
    refuseIf(advertisementsLeft(role, id) <= 0, text('activity_no_ads'));
    // Must come before the counting: a refusal leaves by exception, so an advertisement whose
    // reward was refused is not used up.
    reward(role, id, request);
    const { advertisements } = role;
    // With 3 allowed and 1 watched, this stores 2 and the answer below reports 1 left.
    advertisements.watched.set(id, (advertisements.watched.get(id) ?? 0) + 1);
    advertisements.total++;
    return {
      ret: 1,
      update: { base_id: id, times: advertisementsLeft(role, id) },
      daily_times: today(role),
      total_times: advertisements.total,
    };
  },
} satisfies Handlers;
