/*
 * Turns the dungeon model's state into ready texts and flags for the view, and passes the view's
 * commands on to the model unchanged. Each change of the model is projected anew as a whole,
 * without remembering anything from the last projection. Whether a button works is asked from the
 * model, where an empty reason means yes. Missing data leads to empty texts and hidden cards, so a
 * projection is possible before anything was loaded.
 */
import { escapeMarkup } from '../../base/escapeMarkup';
import type { RewardItem } from '../../battle/sim/ports';
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { colored } from '../../core/text/markup';
import { text } from '../../core/text/text';
import { rewardCountText } from '../../shell/windows/rewardPopup';
import { isPageVisible } from '../entry/fightBattleFlow';
import { DungeonModel, type DungeonModelState, type DungeonPageParams } from './dungeonModel';
import {
  DUNGEON_ADVERTISEMENT,
  DUNGEON_TYPES,
  type DungeonReward,
  type DungeonRow,
  type DungeonState,
  DungeonType,
  dungeonChallengeRequirementReason,
  dungeonNavigation,
  isDungeonUnlocked,
} from './state/dungeonContracts';

export interface DungeonCardState {
  readonly type: DungeonType;
  readonly visible: boolean;
  readonly rewardItem: DungeonReward | null;
  readonly reward: string;
  /** When there is exactly one thing to pay with. */
  readonly costItem: RewardItem | null;
  readonly cost: string;
  readonly title: string;
  readonly difficulty: string;
  readonly description: string;
  readonly fullyLocked: boolean;
  /** Marked up, as `attempts`. */
  readonly status: string;
  readonly attempts: string;
  readonly previous: boolean;
  readonly next: boolean;
  readonly challenge: boolean;
  readonly sweep: boolean;
  /** The button brings new attempts for an advertisement. */
  readonly advertisement: boolean;
  readonly actionTitle: string;
}

export interface DungeonUIViewState {
  readonly cards: readonly DungeonCardState[];
  readonly hint: string;
  readonly retry: boolean;
  readonly reward: DungeonModelState['reward'];
}

/**
 * For an attempt count of zero.
 */
const EXHAUSTED = '#FF4F4F';
/**
 * For the stage that still has to be passed.
 */
const NEEDED = '#E75E5E';

@BindModel(DungeonModel)
export class DungeonViewModel extends ViewModelBase<DungeonModel> {
  /**
   * Projected during construction, so a view that reads the state before initialize already finds
   * a complete one.
   */
  readonly state = new Observable(this.project(this.model.state.value));
  /** While it is false, the main screen leaves the whole place to the battle. */
  readonly homeVisible = new Observable(true);

  initialize(params: DungeonPageParams): void {
    // Followed before the model is initialized, so that changes made by its start reach the view
    // state.
    this.follow(this.model.state, (state) => {
      this.state.value = this.project(state);
      const visible = isPageVisible(state.phase);
      // Written only on a real change, so followers are not told again for every new model state.
      if (visible !== this.homeVisible.value) this.homeVisible.value = visible;
    });
    this.model.initialize(params);
  }

  select(type: DungeonType, step: number): void {
    this.model.select(type, step);
  }

  start(type: DungeonType): Promise<void> {
    return this.model.start(type);
  }

  sweep(type: DungeonType): Promise<void> {
    return this.model.sweep(type);
  }

  preview(type: DungeonType): void {
    this.model.preview(type);
  }

  closeReward(): void {
    this.model.closeReward();
  }

  retry(): void {
    this.model.retry();
  }

  show(): void {
    this.model.show();
  }

  hide(): void {
    this.model.hide();
  }

  /**
   * Retry is offered after a failed load, but not while the client is busy. The loading phase
   * overrides the hint of the data.
   */
  private project({ data, selected, phase, reward }: DungeonModelState): DungeonUIViewState {
    return {
      cards: DUNGEON_TYPES.map((type) => this.projectCard(type, data, selected[type] ?? 0)),
      hint: phase === 'loading' ? text('fight_entering') : hintOf(data),
      retry: data?.failed === true && !data.busy,
      reward,
    };
  }

  /**
   * The id is the selected row, or 0 without a selection. If no row bears it, the card is
   * invisible, and reward, cost and description fall back to empty values.
   */
  private projectCard(type: DungeonType, data: DungeonState | null, id: number): DungeonCardState {
    const row = data?.rows.find((candidate) => candidate.id === id);
    const rewardItem = data?.rewards[id]?.[0] ?? null;
    const costs = data?.costItems[id] ?? [];
    const progress = data?.progress[type];
    // Unknown progress is not the same as no attempts: before the server has answered, no
    // advertisement is offered.
    const isEmpty = progress !== undefined && progress.times <= 0;
    // An advertisement is offered only if attempts are all that is missing. The number of
    // advertisements left does not matter here, so the title may show 0 remaining.
    const advertisement = !!data && !!row && isEmpty && dungeonChallengeRequirementReason(data, row) === '';
    // Waits for the main stage progress; otherwise a card would look locked until that answer is
    // in. True also implies that data and row exist, on which the status below relies.
    const fullyLocked = !!data?.stageReady && !!row && !dungeonNavigation(data, type).hasUnlocked;
    const works = (action: Parameters<DungeonModel['actionReason']>[1]) =>
      this.model.actionReason(type, action) === '';
    return {
      type,
      visible: row !== undefined,
      rewardItem,
      reward: rewardItem ? rewardCountText(rewardItem) : '',
      costItem: costs.length === 1 ? costs[0]! : null,
      cost: data?.costs[id] ?? '',
      title: text(type === DungeonType.Gold ? 'dungeon_gold' : 'dungeon_mine'),
      difficulty: row ? text('dungeon_difficulty', { value: row.difficulty }) : '',
      description: data?.descriptions[id] ?? '',
      fullyLocked,
      status: fullyLocked ? statusOf(data!, row!) : '',
      attempts: progress ? attemptsOf(progress.times, progress.total_times) : '',
      previous: works('previous'),
      next: works('next'),
      challenge: works('challenge'),
      sweep: works('sweep'),
      advertisement,
      actionTitle: advertisement ? advertisementTitle(data!, type) : text('dungeon_start'),
    };
  }
}

/**
 * The order matters: a failure comes before loading, and an empty list is reported only after both
 * server answers are there. Rows that are missing during a busy load still count as loading.
 */
function hintOf(data: DungeonState | null): string {
  if (data?.failed) return text('dungeon_load_failed');
  if (!data?.ready || !data.stageReady || (data.busy && data.rows.length === 0))
    return text('dungeon_loading');
  return data.rows.length > 0 ? '' : text('dungeon_empty');
}

/** Either the feature is closed, or the road has not led that far. */
function statusOf(data: DungeonState, row: DungeonRow): string {
  // The caller asks only for fully locked cards, so a row whose stage is passed must be held back
  // by its feature.
  if (isDungeonUnlocked(data, row)) return escapeMarkup(data.blocked[row.type] ?? '');
  // An empty name falls back to the number as well, so limit 1005 without a name reads "1005".
  // Names are escaped because the status is shown as markup.
  const stage = data.stageNames[row.limit] || String(row.limit);
  return text('dungeon_unlock', { stage: colored(NEEDED, escapeMarkup(stage)) });
}

/**
 * The colour opens in the first value and closes in the second, so the text has to place
 * `remaining` before `total`. For 0 of 3 the values are "<color=#FF4F4F>0" and "3</color>".
 */
function attemptsOf(times: number, total: number): string {
  if (times > 0) return text('dungeon_attempts', { remaining: times, total });
  // One colour over both numbers and what stands between them.
  return text('dungeon_attempts', { remaining: `<color=${EXHAUSTED}>${times}`, total: `${total}</color>` });
}

function advertisementTitle({ adRemaining, adLimits }: DungeonState, type: DungeonType): string {
  // Both tables are keyed by advertisement, not by dungeon type; a missing entry counts as 0.
  const ad = DUNGEON_ADVERTISEMENT[type];
  return text('dungeon_ad_attempts', { remaining: adRemaining[ad] ?? 0, total: adLimits[ad] ?? 0 });
}
