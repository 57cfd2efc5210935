/*
 * Joins the server's records in the store with the table rows into a new snapshot at each call.
 * The kind chooses between sign-in and pass for readiness, phase, rewards and advertisement, while
 * level and tasks come from the pass in both cases. The helpers walk the server's lists, not the
 * tables: a row the server does not mention stays out, and so does an entry without a row. Until
 * the tables are loaded, both lists are empty and ready is false.
 */
import { DateUtil } from '../../../core/dateUtil';
import { accountProtocol } from '../../../net/accountProtocol';
import type { ActivityInventory } from '../../../player/activityInventory';
import type { PlayerPrefService } from '../../../player/playerPref';
import {
  ActivityAdvertisement,
  type ActivityKind,
  type ActivityRewardEntry,
  type ActivitySnapshot,
  type ActivityTaskEntry,
  activityStatus,
} from './activityContracts';
import { type ActivityTables, rewardItems } from './activityTables';

export const ADVERTISEMENTS: Readonly<Record<ActivityKind, ActivityAdvertisement>> = {
  'seven-day': ActivityAdvertisement.SevenDay,
  'battle-pass': ActivityAdvertisement.BattlePass,
};

/** One activity as the server tells it, with the words and rewards of the tables. */
export function activitySnapshot(
  kind: ActivityKind,
  tables: ActivityTables | null,
  store: PlayerPrefService,
): ActivitySnapshot {
  const { activities } = store;
  const { sign, pass, pending } = activities;
  const isSign = kind === 'seven-day';
  const adId = ADVERTISEMENTS[kind];
  // Period and level must both fit; a row with the same lv from another period does not count.
  // Without a match neededExperience is 0 and maxLevel false, whereas a row whose lv_up_exp is 0
  // gives 0 and true.
  const level = [...(tables?.passLevels.values() ?? [])].find(
    ({ period, lv }) => period === pass.period && lv === pass.lv,
  );
  const known = isSign ? activities.signReady : activities.passReady;
  // A snapshot that is confirming is also busy, as both follow from a pending claim; busy alone
  // can come from another inventory write. Start and end are those of the sign-in for either kind,
  // and claimRefusal reads them only for the sign-in.
  return {
    epoch: accountProtocol.sessionEpoch,
    ready: tables !== null && accountProtocol.connected && known,
    busy: pending !== null || accountProtocol.inventoryWritePending,
    confirming: pending !== null && (pending.receipt || pending.uncertain),
    phase: isSign ? sign.sign_phase : pass.period,
    start: sign.start_timestamp,
    end: sign.end_timestamp,
    now: Math.floor(DateUtil.now() / 1000),
    level: pass.lv,
    experience: pass.exp,
    neededExperience: level?.lv_up_exp ?? 0,
    maxLevel: level?.lv_up_exp === 0,
    adRemaining: store.advertisementsLeft(adId),
    adLimit: tables?.advertisements.get(adId)?.times ?? 0,
    adTotal: store.playerModel.advertisement.totalTimes,
    rewards: tables ? (isSign ? signDays(sign, tables) : passLevels(pass, tables)) : [],
    tasks: tables ? passTasks(pass, tables) : [],
  };
}

/**
 * Equal ordinals subtract to 0 and fall through to the ids: of two entries with ordinal 2, id 5
 * comes before id 7.
 */
const inOrder = (left: ActivityRewardEntry, right: ActivityRewardEntry) =>
  left.ordinal - right.ordinal || left.id - right.id;

function signDays(
  { list, sign_phase }: ActivityInventory['sign'],
  { signDays: rows, items }: ActivityTables,
): ActivityRewardEntry[] {
  return list
    .flatMap(({ base_id, status, ad_status }) => {
      const row = rows.get(base_id!);
      // Drops unknown ids and days of other phases alike: with the server in phase 3, a row of
      // phase 2 adds nothing.
      if (row?.sign_phase !== sign_phase) return [];
      return {
        id: row.id,
        ordinal: row.day,
        rewards: rewardItems(row.reward, items),
        extraRewards: rewardItems(row.ad_reward, items),
        status: activityStatus(status),
        extraStatus: activityStatus(ad_status),
        adRequirement: 0,
      };
    })
    .sort(inOrder);
}

/**
 * Joins as signDays does, with the period in place of the phase and the more columns as the extra
 * rewards. A row without ad_times_limit asks for 0 advertisements.
 */
function passLevels(
  { reward_list, period }: ActivityInventory['pass'],
  { passLevels: rows, items }: ActivityTables,
): ActivityRewardEntry[] {
  return reward_list
    .flatMap(({ base_id, base_status, more_status }) => {
      const row = rows.get(base_id!);
      if (row?.period !== period) return [];
      return {
        id: row.id,
        ordinal: row.lv,
        rewards: rewardItems(row.reward, items),
        extraRewards: rewardItems(row.more_reward, items),
        status: activityStatus(base_status),
        extraStatus: activityStatus(more_status),
        adRequirement: row.ad_times_limit ?? 0,
      };
    })
    .sort(inOrder);
}

function passTasks(
  { task_list }: ActivityInventory['pass'],
  { passTasks: rows }: ActivityTables,
): ActivityTaskEntry[] {
  // Tasks keep the server's order and are not compared with the period; a table row is all they
  // need. Missing progress counts as 0.
  return task_list.flatMap(({ base_id, progress = 0, status }) => {
    const row = rows.get(base_id!);
    if (!row) return [];
    // The target is the last element of args and at least 1: 30 stays 30, while a missing,
    // unreadable, zero or negative one becomes 1, so progress can be divided by it.
    return {
      id: row.id,
      type: row.task_type,
      description: row.desc ?? '',
      progress,
      target: Math.max(1, Number(row.args?.at(-1)) || 1),
      experience: row.exp ?? 0,
      status: activityStatus(status),
    };
  });
}
