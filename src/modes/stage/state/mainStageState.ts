import type { RewardItem } from '../../../battle/sim/ports';
import type { Goods } from '../../../core/tableRows';
import type { t_main_stage_progress } from '../../../net/schema/battle';
import type { ModeState } from '../../entry/modeClient';

/** A row of "base_main_stage". */
export interface MainStageRow {
  readonly id: number;
  readonly name: string;
  readonly boss_id: number;
  readonly cost_stamina: number;
  readonly pass_reward: readonly Goods[];
  readonly pass_reward_40: readonly Goods[];
  readonly pass_reward_80: readonly Goods[];
}

export interface BossPreview {
  readonly model: string;
}

/** Ready once the tables are there and the server speaks of the same stages. */
export interface MainStageState extends ModeState {
  /** What the page tells the player of the last failure, "" when there was none. */
  readonly error: string;
  /** The furthest stage that may be entered. */
  readonly stageId: number;
  /** The furthest stage that may be looked at. */
  readonly showStageId: number;
  readonly sweepStageId: number;
  readonly sweepTimes: number;
  readonly stages: readonly MainStageRow[];
  /** By stage. */
  readonly bossPreviews: Readonly<Record<number, BossPreview>>;
  readonly progress: Readonly<Record<number, t_main_stage_progress>>;
  /** Of the last chest or sweep. */
  readonly rewards: readonly RewardItem[];
  /** Counts chests and sweeps, so that each result is shown once. */
  readonly rewardReceipt: number;
}

export const INITIAL_MAIN_STAGE: MainStageState = {
  ready: false,
  busy: false,
  error: '',
  stageId: 0,
  showStageId: 0,
  sweepStageId: 0,
  sweepTimes: 0,
  stages: [],
  bossPreviews: {},
  progress: {},
  rewards: [],
  rewardReceipt: 0,
};
