import type { ItemCellData } from '../../../core/items';
import { ActivityStatus } from '../../../player/activityInventory';

/** The advertisements behind the extra claims. */
export enum ActivityAdvertisement {
  SevenDay = 6,
  BattlePass = 7,
}

export type ActivityKind = 'seven-day' | 'battle-pass';

export function activityStatus(value: number | undefined): ActivityStatus {
  return value === ActivityStatus.Claimable || value === ActivityStatus.Claimed
    ? value
    : ActivityStatus.Locked;
}

/** A day or a level. */
export interface ActivityRewardEntry {
  readonly id: number;
  readonly ordinal: number;
  readonly rewards: readonly ItemCellData[];
  readonly extraRewards: readonly ItemCellData[];
  readonly status: ActivityStatus;
  readonly extraStatus: ActivityStatus;
  /** Advertisements that must have been watched in all before the extra reward opens. */
  readonly adRequirement: number;
}

export interface ActivityTaskEntry {
  readonly id: number;
  readonly type: number;
  readonly description: string;
  readonly progress: number;
  readonly target: number;
  readonly experience: number;
  readonly status: ActivityStatus;
}

export interface ActivitySnapshot {
  readonly epoch: number;
  readonly ready: boolean;
  readonly busy: boolean;
  /** A claim waits for the server's word. */
  readonly confirming: boolean;
  /** The phase of the sign-in, or the period of the pass. */
  readonly phase: number;
  /** Seconds, all three. */
  readonly start: number;
  readonly end: number;
  readonly now: number;
  readonly level: number;
  readonly experience: number;
  readonly neededExperience: number;
  readonly maxLevel: boolean;
  /** Null while the player's counters are unknown. */
  readonly adRemaining: number | null;
  readonly adLimit: number;
  readonly adTotal: number;
  readonly rewards: readonly ActivityRewardEntry[];
  readonly tasks: readonly ActivityTaskEntry[];
}

export const EMPTY_ACTIVITY: ActivitySnapshot = Object.freeze({
  epoch: 0,
  ready: false,
  busy: false,
  confirming: false,
  phase: 0,
  start: 0,
  end: 0,
  now: 0,
  level: 0,
  experience: 0,
  neededExperience: 0,
  maxLevel: false,
  adRemaining: null,
  adLimit: 0,
  adTotal: 0,
  rewards: [],
  tasks: [],
});
