import type { RewardItem } from '../../../battle/sim/ports';
import { FeatureId } from '../../../core/featureGates';
import type { Goods } from '../../../core/tableRows';
import { text } from '../../../core/text/text';
import type { ModeState } from '../../entry/modeClient';

export const DungeonType = { Gold: 1, Mine: 2 } as const;
export type DungeonType = (typeof DungeonType)[keyof typeof DungeonType];

/** In the order in which the page shows them. */
export const DUNGEON_TYPES: readonly DungeonType[] = [DungeonType.Gold, DungeonType.Mine];

/** Rows of "base_advertisement" that bring new attempts. */
export const DUNGEON_ADVERTISEMENT: Readonly<Record<DungeonType, number>> = {
  [DungeonType.Gold]: 9,
  [DungeonType.Mine]: 10,
};

export const DUNGEON_GATES: Readonly<Record<DungeonType, FeatureId>> = {
  [DungeonType.Gold]: FeatureId.GoldDungeon,
  [DungeonType.Mine]: FeatureId.StrengthDungeon,
};

/** A row of "base_dungeon". */
export interface DungeonRow {
  readonly id: number;
  readonly type: DungeonType;
  readonly difficulty: number;
  readonly name: string;
  /** The main stage that opens it; 0 for none. */
  readonly limit: number;
  readonly boss_id: number;
  readonly desc: string;
  readonly pass_reward: readonly Goods[];
  readonly sweep_cost: readonly Goods[];
  /** Of gold rows: the middle, the spread and the least. */
  readonly coin: readonly number[];
}

export interface DungeonProgress {
  readonly type: number;
  /** The highest difficulty that was won; 0 for none. */
  readonly pass_id: number;
  readonly times: number;
  readonly total_times: number;
}

/** A reward that can be won; gold comes as a range. */
export interface DungeonReward extends RewardItem {
  readonly countRange?: readonly [least: string, most: string];
}

type ById<T> = Readonly<Record<number, T>>;

export interface DungeonState extends ModeState {
  /** The last load failed. */
  readonly failed: boolean;
  /** By type and difficulty. */
  readonly rows: readonly DungeonRow[];
  readonly progress: ById<DungeonProgress>;
  readonly rewards: ById<readonly DungeonReward[]>;
  readonly costs: ById<string>;
  readonly costItems: ById<readonly RewardItem[]>;
  readonly descriptions: ById<string>;
  /** Why a type is closed, "" when it is open. */
  readonly blocked: ById<string>;
  /** The server has told of the main stages since the connection began. */
  readonly stageReady: boolean;
  readonly passedStages: ById<boolean>;
  readonly stageNames: ById<string>;
  readonly adRemaining: ById<number>;
  readonly adLimits: ById<number>;
}

export const INITIAL_DUNGEONS: DungeonState = {
  ready: false,
  busy: false,
  failed: false,
  rows: [],
  progress: {},
  rewards: {},
  costs: {},
  costItems: {},
  descriptions: {},
  blocked: {},
  stageReady: false,
  passedStages: {},
  stageNames: {},
  adRemaining: {},
  adLimits: {},
};

export const isDungeonUnlocked = ({ stageReady, passedStages }: DungeonState, { limit }: DungeonRow) =>
  stageReady && (limit === 0 || passedStages[limit] === true);

export const unlockText = ({ stageNames }: DungeonState, { limit }: DungeonRow): string =>
  text('dungeon_unlock', { stage: stageNames[limit] || limit });

/** The highest difficulty won of a type; nothing when none was. */
export const passedRow = ({ rows, progress }: DungeonState, type: DungeonType) =>
  rows.find((row) => row.type === type && row.id === progress[type]?.pass_id);

interface DungeonNavigation {
  /** All that are unlocked, and the next one. */
  readonly rows: readonly DungeonRow[];
  readonly unlocked: (row: DungeonRow) => boolean;
  /** The hardest one that can be challenged; 0 without any row. */
  readonly preferred: number;
  readonly hasUnlocked: boolean;
}

export function dungeonNavigation(state: DungeonState, type: DungeonType): DungeonNavigation {
  const all = state.rows.filter((row) => row.type === type);
  const unlocked = (row: DungeonRow) => isDungeonUnlocked(state, row);
  const last = all.findLastIndex(unlocked);
  const rows = all.slice(0, last + 2);
  const hardest = rows.findLast((row) => dungeonChallengeRequirementReason(state, row) === '');
  return {
    rows,
    unlocked,
    preferred: (hardest ?? rows[0])?.id ?? 0,
    hasUnlocked: last >= 0 && !state.blocked[type],
  };
}

/** What is still missing before a difficulty can be challenged, "" for nothing. Attempts do not count here. */
export function dungeonChallengeRequirementReason(state: DungeonState, row: DungeonRow): string {
  const { type } = row;
  if (state.blocked[type]) return state.blocked[type];
  if (!state.stageReady) return text('dungeon_loading');
  if (!isDungeonUnlocked(state, row)) return unlockText(state, row);
  if (!state.progress[type]) return text('dungeon_progress_missing');
  const before = state.rows.findLast((other) => other.type === type && other.difficulty < row.difficulty);
  if (!before || (passedRow(state, type)?.difficulty ?? 0) >= before.difficulty) return '';
  return text('dungeon_previous_required', { difficulty: before.difficulty });
}
