/*
 * Projects the stage page's model into plain values that a screen can draw, and tells errors and
 * notices as toasts. A change of the model's state runs through one callback: it is projected into
 * a new view state, the visibility of the home part is passed on, and then the news in it is told.
 * Player actions go the other way, straight to the model, and come back as another state. What was
 * told last is remembered here, because the model's state goes on carrying an old error or notice
 * through later changes.
 */
import { EventTrigger, GameEvent } from '../../core/events';
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { Context } from '../../core/serviceContainer';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { PlayerPrefService } from '../../player/playerPref';
import { GIFT_ADVERTISEMENT } from '../../shell/mainTabs';
import type { RewardPopupRequest } from '../../shell/windows/rewardPopup';
import { isPageVisible } from '../entry/fightBattleFlow';
import { fightStageNavigation } from './fightStageNavigation';
import {
  type FightHomeAction,
  type FightHomeNotice,
  type FightPageParams,
  FightUIModel,
  type FightUIState,
  type StageRewardNotice,
} from './fightUIModel';
import type { BossPreview, MainStageState } from './state/mainStageState';
import { CHEST_TIERS, type ChestStatus, type ChestTier } from './state/stageChests';

export interface FightChestState {
  readonly status: ChestStatus;
  readonly label: string;
}

export interface FightHomeState {
  readonly passed: boolean;
  readonly sweepTitle: string;
  readonly stageId: number;
  readonly previousStageIds: readonly number[];
  readonly nextStageIds: readonly number[];
  /**
   * Null when the client kept no valid model name for the boss of this stage.
   */
  readonly bossPreview: BossPreview | null;
  readonly locked: boolean;
  readonly unlockCondition: string;
  readonly canPrevious: boolean;
  readonly canNext: boolean;
  readonly canPreviousTen: boolean;
  readonly canNextTen: boolean;
  readonly sweepRemaining: string;
  readonly canSweep: boolean;
  readonly startCost: string;
  readonly sweepCost: string;
  /** In the order of their tiers. */
  readonly chests: readonly FightChestState[];
}

export interface FightUIViewState {
  /** False while a battle has the screen. */
  readonly visible: boolean;
  readonly stageHeading: string;
  readonly homeHint: string;
  /**
   * Null until the model holds a main stage state; the heading and the start title have texts of
   * their own for that time.
   */
  readonly home: FightHomeState | null;
  /**
   * The sequence is what closeReward takes to say which notice was closed.
   */
  readonly rewardNotice: { readonly sequence: number; readonly request: RewardPopupRequest } | null;
  readonly startTitle: string;
}

/**
 * Leaving out 'none' makes the table complete: a new kind of notice does not compile until it has
 * a text here.
 */
const NOTICES: Readonly<Record<Exclude<FightHomeNotice, 'none'>, TextKey>> = {
  stage: 'stage_no_more',
  unavailable: 'stage_unavailable',
  waiting: 'stage_request_waiting',
  'not-ready': 'stage_data_not_ready',
  loading: 'stage_loading',
  'no-sweep': 'stage_no_sweep',
  'sweep-exhausted': 'stage_sweep_exhausted',
  locked: 'stage_locked',
  'stamina-insufficient': 'stage_stamina_insufficient',
  'stamina-unavailable': 'stage_stamina_unavailable',
  'stamina-config-invalid': 'stage_config_mismatch',
};

const CHEST_HINTS: Readonly<Record<ChestTier, TextKey>> = {
  1: 'stage_reward_requires_pass',
  2: 'stage_reward_requires_40',
  3: 'stage_reward_requires_80',
};

const CHEST_LABELS: Readonly<Record<ChestStatus, TextKey>> = {
  claimable: 'stage_chest_claimable',
  claimed: 'stage_chest_claimed',
  locked: 'stage_chest_locked',
};

@BindModel(FightUIModel)
export class FightUIViewModel extends ViewModelBase<FightUIModel> {
  /**
   * Projected once while the object is built, so readers find a full view state before initialize
   * runs. The projection asks the model for chest statuses, so the model has to exist by then.
   */
  readonly state = new Observable(this.project(this.model.state.value));
  /** While it is false, the main screen leaves the whole place to the battle. */
  readonly homeVisible = new Observable(true);
  /** Whether today's advertisements still bring the gift beside the stage. */
  readonly giftLeft = new Observable(true);
  /**
   * The three marks of what was told last; tell compares with them and moves them on.
   */
  private toldError = '';
  private toldFailure = false;
  private toldNotice = 0;

  initialize(params: FightPageParams): void {
    this.follow(this.model.state, (state) => {
      const view = this.project(state);
      this.state.value = view;
      // Written only on a real change, so that news about stamina or chests does not touch the
      // main screen's layout.
      if (view.visible !== this.homeVisible.value) this.homeVisible.value = view.visible;
      this.tell(state);
    });
    // The model starts after the state is followed, so that changes it makes while starting are
    // projected and told too.
    this.model.initialize(params);
    this.own(EventTrigger.subscribe([GameEvent.AdvertisementInfoUpdate], () => this.countGifts()));
    // The event reports later updates only; the first value has to be fetched by hand.
    this.countGifts();
  }

  setPageVisible(visible: boolean): void {
    this.model.setPageVisible(visible);
  }

  closeReward(sequence: number): void {
    this.model.closeReward(sequence);
  }

  start(): Promise<boolean> {
    return this.model.start();
  }

  homeAction(action: FightHomeAction, tier?: ChestTier): void {
    this.model.homeAction(action, tier);
  }

  private countGifts(): void {
    const left = Context.getService(PlayerPrefService)?.advertisementsLeft(GIFT_ADVERTISEMENT);
    // Without the preference service the count is undefined, which is not 0, so the gift stays on
    // show. Only a known 0 takes it away.
    this.giftLeft.value = left !== 0;
  }

  private tell({ mainStage, failed, homeNotice, noticeSequence }: FightUIState): void {
    const error = mainStage?.error ?? '';
    // Clearing the error counts as a change as well, so the same sentence is told again when it
    // returns after an empty one.
    if (error !== this.toldError) {
      this.toldError = error;
      this.showToast(error);
    }
    // The mark follows the flag in both directions: a second failure is told once the flag has
    // gone down in between.
    if (failed !== this.toldFailure) {
      this.toldFailure = failed;
      if (failed) this.showToast(text('fight_entry_failed'));
    }
    // Compared by sequence and not by kind, so that the same notice can be told twice in a row
    // when the player repeats the action.
    if (noticeSequence === this.toldNotice) return;
    this.toldNotice = noticeSequence;
    if (homeNotice !== 'none') this.showToast(text(NOTICES[homeNotice]));
  }

  private project(state: FightUIState): FightUIViewState {
    const { mainStage, phase, stageId } = state;
    const stage = mainStage?.stages.find(({ id }) => id === stageId);
    const progress = mainStage?.progress[stageId];
    // The rate comes in hundredths of a percent: 6250 becomes "62.50". A stage without progress
    // counts as 0.
    const rate = ((progress?.best_hp_rate ?? 0) / 100).toFixed(2);
    return {
      visible: isPageVisible(phase),
      stageHeading: stage?.name ?? text('stage_loading'),
      homeHint: progress?.passed ? text('stage_health_value', { rate }) : '',
      home: mainStage && this.projectHome(mainStage, stageId),
      rewardNotice: this.projectReward(state),
      startTitle: text(startTitleOf(state)),
    };
  }

  private projectHome(mainStage: MainStageState, stageId: number): FightHomeState {
    const { stages, sweepStageId, sweepTimes, bossPreviews, progress } = mainStage;
    const navigation = fightStageNavigation(mainStage, stageId);
    const locked = isLocked(mainStage, stageId);
    // A neighbour that does not exist has an undefined id, which matches no stage, so callers need
    // no check of their own.
    const stageOf = (id?: number) => stages.find((stage) => stage.id === id);
    const costOf = (id: number) => {
      // A stage that is not found, or has no cost, gets the general cost text instead of a number.
      const count = stageOf(id)?.cost_stamina;
      return count === undefined ? text('stage_cost') : text('stage_cost_value', { count });
    };
    const before = stageOf(navigation.previous)?.name;
    return {
      passed: progress[stageId]?.passed === true,
      sweepTitle: stageOf(sweepStageId)?.name ?? text('stage_no_sweep'),
      stageId,
      previousStageIds: navigation.previousStageIds,
      nextStageIds: navigation.nextStageIds,
      bossPreview: bossPreviews[stageId] ?? null,
      locked,
      unlockCondition: !locked
        ? ''
        : before
          ? text('stage_unlock_condition', { stage: before })
          : text('stage_locked'),
      canPrevious: navigation.previous !== undefined,
      canNext: navigation.next !== undefined,
      canPreviousTen: navigation.previousTen !== undefined,
      canNextTen: navigation.nextTen !== undefined,
      sweepRemaining: text('stage_sweep_remaining_value', { count: sweepTimes }),
      canSweep: stageOf(sweepStageId) !== undefined && sweepTimes > 0,
      startCost: costOf(stageId),
      sweepCost: costOf(sweepStageId),
      chests: CHEST_TIERS.map((tier) => {
        // Asked of the model and not read from the progress, because the status also depends on
        // what can be claimed.
        const status = this.model.chestStatus(stageId, tier);
        return { status, label: text(CHEST_LABELS[status]) };
      }),
    };
  }

  private projectReward({ rewardNotice, pageVisible, phase, mainStage }: FightUIState) {
    // This only holds the popup back: the notice stays in the model's state and is projected again
    // once the page is visible and idle.
    if (!rewardNotice || !pageVisible || phase !== 'idle') return null;
    const { sequence, mode, items, stageId } = rewardNotice;
    const subtitle =
      mode === 'preview' ? (mainStage?.stages.find(({ id }) => id === stageId)?.name ?? '') : '';
    return { sequence, request: { mode, items, subtitle, hint: this.hintOf(rewardNotice) } };
  }

  private hintOf({ tier, stageId }: StageRewardNotice): string {
    // There is no chest hint for tier 0; the hints cover tiers 1 to 3.
    if (tier === 0) return '';
    const claimed = this.model.chestStatus(stageId, tier) === 'claimed';
    return text(claimed ? 'stage_chest_claimed' : CHEST_HINTS[tier]);
  }
}

/**
 * The frontier itself is open: with frontier 1003, stage 1003 can be played and 1004 is locked.
 * Before the state is ready, nothing counts as locked.
 */
const isLocked = ({ ready, stageId: frontier }: MainStageState, stageId: number) =>
  ready && stageId > frontier;

/**
 * The first match wins. A state that is neither ready nor busy offers a retry; one that is still
 * busy falls through to the last line, as does a missing state.
 */
function startTitleOf({ mainStage, stageId, phase }: FightUIState): TextKey {
  if (mainStage && !mainStage.ready && !mainStage.busy) return 'stage_retry';
  if (mainStage && isLocked(mainStage, stageId)) return 'stage_locked';
  return phase === 'loading' ? 'fight_entering' : 'fight_start';
}
