import type { t_main_stage_progress } from '../../../net/schema/battle';
import type { MainStageRow } from './mainStageState';

/** For the victory itself, and for 40 and 80 % of the health left. */
export type ChestTier = 1 | 2 | 3;
export type ChestStatus = 'claimable' | 'claimed' | 'locked';

export const CHEST_TIERS: readonly ChestTier[] = [1, 2, 3];

export const CHEST_REWARDS = {
  1: 'pass_reward',
  2: 'pass_reward_40',
  3: 'pass_reward_80',
} as const satisfies Record<ChestTier, keyof MainStageRow>;

export const isChestTier = (tier: number): tier is ChestTier => CHEST_TIERS.includes(tier as ChestTier);

/** The server's red dots decide what can be claimed. */
export function stageChestStatus(
  progress: t_main_stage_progress | undefined,
  tier: ChestTier,
  claimable: boolean,
): ChestStatus {
  if (claimable) return 'claimable';
  return (progress?.claimed_reward_mask ?? 0) & (1 << (tier - 1)) ? 'claimed' : 'locked';
}
