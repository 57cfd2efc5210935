export enum ActivityStatus {
  Locked = 1,
  Claimable = 2,
  Claimed = 3,
}

/** The advertisements behind the extra claims. */
export enum ActivityAdvertisement {
  SevenDay = 6,
  BattlePass = 7,
}

export type ActivityKind = 'seven-day' | 'battle-pass';

/** What can be claimed: rewards of a day, rewards of a level, a task's experience, a level for an advertisement. */
export type ActivityAction = 'sign' | 'sign-ad' | 'base' | 'more' | 'task' | 'level-ad';

export function activityStatus(value: number | undefined): ActivityStatus {
  return value === ActivityStatus.Claimable || value === ActivityStatus.Claimed
    ? value
    : ActivityStatus.Locked;
}
