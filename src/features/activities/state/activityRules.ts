/*
 * Judges from a snapshot alone whether a claim may be sent, and gives the text key of the first
 * obstacle or null. The checks run from the activity as a whole to the single entry, with
 * advertisements last, so their order decides which message the player reads. Nothing is changed,
 * so the data source can ask again after an advertisement.
 */
import type { TextKey } from '../../../core/text/builtInTexts';
import { type ActivityAction, ActivityStatus } from '../../../player/activityInventory';
import type { ActivityKind, ActivitySnapshot } from './activityContracts';

const isSignAction = (action: ActivityAction): boolean => action === 'sign' || action === 'sign-ad';

/** Their rewards are those in the second column. */
export const isExtra = (action: ActivityAction): boolean => action === 'sign-ad' || action === 'more';

export const needsAdvertisement = (action: ActivityAction): boolean =>
  action === 'sign-ad' || action === 'level-ad';

/** The last check before a claim is sent: why the server would refuse it; null when it can go. */
export function claimRefusal(
  kind: ActivityKind,
  snapshot: ActivitySnapshot,
  action: ActivityAction,
  id: number,
  /** What the player saw. */
  phase: number,
): TextKey | null {
  const { ready, start, end, now, maxLevel, neededExperience, adRemaining, adLimit } = snapshot;
  const isSign = kind === 'seven-day';
  if (!ready) return 'activity_not_ready';
  if (snapshot.phase !== phase) return 'activity_changed';
  // The start is included and the end is not: from 100 to 200, a claim at 100 passes and one at
  // 200 is refused. An end of 0 is refused at any time.
  if (isSign && (end === 0 || now >= end || now < start)) return 'activity_ended';
  if (isSignAction(action) !== isSign) return 'activity_unavailable';
  if (action === 'level-ad') {
    // The snapshot also gives 0 needed experience when no table row fits the level, so that case
    // is refused here too.
    if (maxLevel || neededExperience === 0) return 'activity_max_level';
  } else if (statusOf(snapshot, action, id) !== ActivityStatus.Claimable) {
    return 'activity_unavailable';
  }
  // An unknown count is null and is treated as none left.
  if (needsAdvertisement(action) && ((adRemaining ?? 0) <= 0 || adLimit <= 0)) return 'activity_no_ads';
  return null;
}

/**
 * An id that is not in the list gives undefined, which is not Claimable, so claimRefusal turns it
 * away.
 */
function statusOf(
  { tasks, rewards }: ActivitySnapshot,
  action: ActivityAction,
  id: number,
): ActivityStatus | undefined {
  if (action === 'task') return tasks.find((task) => task.id === id)?.status;
  const entry = rewards.find((reward) => reward.id === id);
  return isExtra(action) ? entry?.extraStatus : entry?.status;
}
