/*
 * Derives everything an activity window shows from one snapshot, the loading flag and the clock.
 * The central part is the function that finds the reason against an action: buttons are enabled by
 * its empty answer, and the view model shows its words as a toast, so the two cannot disagree for
 * the same moment. Cards and tasks are projected from the snapshot's entries, then the window adds
 * its hint, its focus and its totals. Nothing here changes the snapshot or keeps state between
 * calls.
 */
import { clamp } from '../../base/clamp';
import type { ItemCellData } from '../../core/items';
import { text } from '../../core/text/text';
import { type ActivityAction, ActivityStatus } from '../../player/activityInventory';
import type {
  ActivityKind,
  ActivityRewardEntry,
  ActivitySnapshot,
  ActivityTaskEntry,
} from './state/activityContracts';
import { isExtra, needsAdvertisement } from './state/activityRules';

export type ActivityTab = 'rewards' | 'daily' | 'weekly';

export interface ActivityButtonState {
  readonly action: ActivityAction;
  readonly title: string;
  /**
   * True when status is Claimable and nothing else, such as a busy request, stands in the way.
   */
  readonly enabled: boolean;
  /** Whether there is something to claim, whatever else is under way. */
  readonly status: ActivityStatus;
  /** With the sign of an advertisement. */
  readonly advertisement: boolean;
}

/** A day or a level with its two rewards. */
export interface ActivityCardRow {
  readonly id: number;
  readonly title: string;
  readonly rewards: readonly ItemCellData[];
  readonly extraRewards: readonly ItemCellData[];
  readonly primary: ActivityButtonState;
  readonly extra: ActivityButtonState;
  /**
   * How many advertisements are still asked for, as a count out of a total; "" when the card has
   * no such condition to show.
   */
  readonly hint: string;
  /** Where the player stands. */
  readonly current: boolean;
}

export interface ActivityTaskRow {
  readonly id: number;
  readonly title: string;
  readonly progress: string;
  /**
   * Share of the bar, from 0 to 1.
   */
  readonly fill: number;
  readonly experience: string;
  readonly button: ActivityButtonState;
}

/** All that an activity window and its pages show. */
export interface ActivityWindowState {
  readonly kind: ActivityKind;
  readonly tab: ActivityTab;
  readonly title: string;
  readonly phase: string;
  readonly level: string;
  readonly experience: string;
  readonly fill: number;
  readonly totalAds: string;
  /**
   * "" while the number of advertisements left is unknown.
   */
  readonly remaining: string;
  readonly upgrade: ActivityButtonState;
  readonly hint: string;
  /**
   * False while loading or while a request is busy. isWaiting reads this flag, and a null state
   * does not count as waiting there.
   */
  readonly retry: boolean;
  /** The first row with something to claim; null while nobody knows. */
  readonly focusRewardId: number | null;
  readonly cards: readonly ActivityCardRow[];
  readonly daily: readonly ActivityTaskRow[];
  readonly weekly: readonly ActivityTaskRow[];
}

/** An activity at one moment. */
export interface ActivityMoment {
  readonly kind: ActivityKind;
  readonly snapshot: ActivitySnapshot;
  readonly loading: boolean;
  /** Seconds; never behind the snapshot's own. */
  readonly clock: number;
}

/** Why something cannot be claimed now, in words for the player; "" when it can. */
export function unavailable(moment: ActivityMoment, action: ActivityAction, id = 0): string {
  const { kind, snapshot, loading, clock } = moment;
  const { ready, confirming, busy, start, end, adRemaining, adLimit } = snapshot;
  // The first reason that holds is the one the player reads, so obstacles to the whole window come
  // before those of a single reward.
  if (loading) return text('activity_loading');
  if (!ready) return text('activity_not_ready');
  if (confirming) return text('activity_confirming');
  if (busy) return text('account_request_waiting');
  // With an end of 100, a clock of 100 is already too late. The same words serve before the start.
  // The battle pass is not held to these times here.
  if (kind === 'seven-day' && (end <= clock || start > clock)) return text('activity_ended');
  const obstacle = obstacleTo(moment, action, id);
  // The reward's own obstacle goes before the advertisements, so a claimed reward says so even
  // when no advertisements are left.
  if (obstacle || !needsAdvertisement(action)) return obstacle;
  // null means that the number is not known yet, which differs from none left.
  if (adRemaining === null) return text('activity_not_ready');
  return adRemaining <= 0 || adLimit <= 0 ? text('activity_no_ads') : '';
}

function obstacleTo({ kind, snapshot }: ActivityMoment, action: ActivityAction, id: number): string {
  const { maxLevel, neededExperience, tasks, rewards, adTotal } = snapshot;
  // The id plays no part for this action.
  if (action === 'level-ad') return maxLevel || neededExperience <= 0 ? text('activity_max_level') : '';
  if (action === 'task') {
    const task = tasks.find((one) => one.id === id);
    // An id that the snapshot does not hold is treated as data that has not arrived.
    if (!task) return text('activity_not_ready');
    if (task.status === ActivityStatus.Claimed) return text('activity_claimed');
    return task.status === ActivityStatus.Claimable ? '' : text('activity_task_unfinished');
  }
  const entry = rewards.find((one) => one.id === id);
  if (!entry) return text('activity_not_ready');
  // One entry carries two rewards with separate statuses; the action decides which of them is
  // meant.
  const extra = isExtra(action);
  const status = extra ? entry.extraStatus : entry.status;
  if (status === ActivityStatus.Claimed) return text('activity_claimed');
  if (status !== ActivityStatus.Claimable) {
    // Says how far the player is, as in 1 of 2, while advertisements are missing. Once there are
    // enough, a locked reward falls through to the words about its level.
    if (action === 'more' && adTotal < entry.adRequirement) return adRequirement(entry, adTotal);
    const locked = kind === 'seven-day' ? 'activity_day_unavailable' : 'activity_level_unavailable';
    return text(locked, { value: entry.ordinal });
  }
  // A reward may be claimable and still have no items; that is refused too.
  return (extra ? entry.extraRewards : entry.rewards).length > 0 ? '' : text('activity_empty_reward');
}

const adRequirement = ({ adRequirement: total }: ActivityRewardEntry, count: number) =>
  text('activity_ad_requirement', { count, total });

export function activityWindow(moment: ActivityMoment, tab: ActivityTab): ActivityWindowState {
  const { kind, snapshot, loading } = moment;
  const { ready, busy, phase, adTotal, adRemaining, adLimit } = snapshot;
  const isSign = kind === 'seven-day';
  const cards = snapshot.rewards.map((entry) => cardOf(moment, entry));
  // Tasks of type 1 are daily and those of type 2 weekly. The assertion is needed because map
  // gives an array of unknown length and not a pair.
  const [daily, weekly] = [1, 2].map((type) => tasksOf(moment, type)) as [
    ActivityTaskRow[],
    ActivityTaskRow[],
  ];
  // The chosen tab affects the hint alone; the rows of all three tabs are projected in any case.
  const rows = { rewards: cards, daily, weekly }[tab];
  const upgradable = unavailable(moment, 'level-ad') === '';
  // Takes a function so that the words are not even built from a snapshot that is not ready.
  const shown = (words: () => string) => (ready ? words() : '');
  return {
    kind,
    tab,
    title: text(isSign ? 'activity_seven_title' : 'activity_pass_title'),
    phase: shown(() => text(isSign ? 'activity_sign_phase' : 'activity_pass_period', { phase })),
    level: shown(() => text('activity_level', { level: snapshot.level })),
    ...experienceOf(snapshot),
    totalAds: shown(() => text('activity_total_ads', { count: adTotal })),
    remaining:
      adRemaining === null ? '' : text('activity_ad_remaining', { count: adRemaining, total: adLimit }),
    upgrade: {
      action: 'level-ad',
      title: text('activity_ad_upgrade'),
      enabled: upgradable,
      status: ActivityStatus.Claimable,
      advertisement: true,
    },
    hint: hintOf(moment, rows.length === 0),
    retry: !loading && !busy,
    focusRewardId: !ready || loading || busy ? null : focusOf(cards),
    cards,
    daily,
    weekly,
  };
}

function experienceOf({ ready, maxLevel, experience, neededExperience }: ActivitySnapshot) {
  if (!ready) return { experience: '', fill: 0 };
  // Checked before the fraction, so the last level shows a full bar whatever experience the
  // snapshot holds.
  if (maxLevel) return { experience: text('activity_max_level'), fill: 1 };
  // 90 of 100 fills 0.9. The divisor is at least 1, because 0 / 0 would give NaN, which clamping
  // need not remove.
  return {
    experience: `${experience}/${neededExperience}`,
    fill: clamp(experience / Math.max(1, neededExperience), 0, 1),
  };
}

function hintOf({ snapshot: { ready, confirming }, loading }: ActivityMoment, empty: boolean): string {
  // The states of waiting come before the empty list, which would otherwise look like a final
  // answer.
  if (loading) return text('activity_loading');
  if (confirming) return text('activity_confirming');
  if (!ready) return text('activity_not_ready');
  return empty ? text('activity_empty') : '';
}

function focusOf(cards: readonly ActivityCardRow[]): number | null {
  // The first card with either button enabled wins. If none has one, the first card is taken, and
  // an empty list gives null.
  const waiting = cards.find(({ primary, extra }) => primary.enabled || extra.enabled);
  return (waiting ?? cards[0])?.id ?? null;
}

function cardOf(moment: ActivityMoment, entry: ActivityRewardEntry): ActivityCardRow {
  const { kind, snapshot } = moment;
  const { id, ordinal, rewards, extraRewards, status, extraStatus } = entry;
  const isSign = kind === 'seven-day';
  // Concerns the battle pass alone, and goes away as soon as the extra reward is no longer locked.
  const needsMore = !isSign && extraStatus === ActivityStatus.Locked && entry.adRequirement > 0;
  return {
    id,
    title: isSign ? text('activity_day', { day: ordinal }) : text('activity_level_short', { level: ordinal }),
    rewards,
    extraRewards,
    primary: buttonOf(moment, isSign ? 'sign' : 'base', id, status),
    extra: buttonOf(moment, isSign ? 'sign-ad' : 'more', id, extraStatus),
    hint: needsMore ? adRequirement(entry, snapshot.adTotal) : '',
    current: !isSign && ordinal === snapshot.level,
  };
}

/** Those that can be claimed come first, those that were claimed last. */
const TASK_ORDER = [ActivityStatus.Claimable, ActivityStatus.Locked, ActivityStatus.Claimed];

/**
 * filter makes a new array, so sorting leaves the snapshot's own order alone. Tasks of equal
 * status give 0 and fall back to the smaller id, which keeps their order steady between
 * projections.
 */
function tasksOf(moment: ActivityMoment, type: number): ActivityTaskRow[] {
  return moment.snapshot.tasks
    .filter((task) => task.type === type)
    .sort(
      (left, right) =>
        TASK_ORDER.indexOf(left.status) - TASK_ORDER.indexOf(right.status) || left.id - right.id,
    )
    .map((task) => taskOf(moment, task));
}

function taskOf(moment: ActivityMoment, task: ActivityTaskEntry): ActivityTaskRow {
  const { id, description, progress, target, experience, status } = task;
  // For a locked task the title is replaced below, since it is unfinished and not closed to the
  // player.
  const button = buttonOf(moment, 'task', id, status);
  return {
    id,
    title: description,
    progress: `${progress}/${target}`,
    fill: clamp(progress / target, 0, 1),
    experience: text('activity_task_experience', { exp: experience }),
    button: status === ActivityStatus.Locked ? { ...button, title: text('activity_incomplete') } : button,
  };
}

function buttonOf(
  moment: ActivityMoment,
  action: ActivityAction,
  id: number,
  status: ActivityStatus,
): ActivityButtonState {
  // Kept apart from enabled: during another request the button is disabled, yet its status and
  // title remain those of a reward that can be claimed.
  const claimable = status === ActivityStatus.Claimable;
  const advertisement = needsAdvertisement(action);
  // Just the claimable title depends on the advertisement; a claimed or locked reward reads the
  // same for both kinds of action.
  const titles = {
    [ActivityStatus.Claimed]: 'activity_claimed',
    [ActivityStatus.Locked]: 'activity_locked',
    [ActivityStatus.Claimable]: advertisement ? 'activity_ad_claim' : 'activity_claim',
  } as const;
  return {
    action,
    title: text(titles[status]),
    enabled: claimable && unavailable(moment, action, id) === '',
    status,
    advertisement,
  };
}

/** Something is under way. */
export const isWaiting = (state: ActivityWindowState | null): boolean => state?.retry === false;
