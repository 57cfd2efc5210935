import type { RewardItem } from '../sim/ports';
import type { BattleReporter } from '../sim/settlement';

/** The battle's rewards once more, for an advertisement. */
export interface BattleRewardAdvertisement {
  /** How often that is still possible today; null when nobody knows. */
  remaining(): number | null;
  load(): Promise<void>;
  /** Returns what ends the subscription. */
  subscribe(listener: () => void): () => void;
  /** The extra rewards, or null when the player did not finish the advertisement or the battle moved on. */
  claim(stillValid: () => boolean): Promise<readonly RewardItem[] | null>;
  dispose(): void;
}

/** What a game mode hands to the battle screen. */
export interface BattleScreenContext {
  /** Decimal text. */
  readonly combatPower: string;
  readonly reporter: BattleReporter;
  readonly rewardAdvertisement?: BattleRewardAdvertisement;
  readonly onExit?: () => void;
}
