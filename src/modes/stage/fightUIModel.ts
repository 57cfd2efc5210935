/*
 * Keeps the state of the stage page and turns buttons, client news and battle phases into new
 * states. After initialize, three streams meet here: the page calls homeAction and start, the
 * client's state arrives in followClient, and the battle flow reports to followPhase. All of them
 * write through change, which replaces the whole state object. The last two share advanceOrigin,
 * because the end of a battle and the server's record of it may come in either order.
 */
import type { RewardItem } from '../../battle/sim/ports';
import { ModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { BagCapacityError } from '../../shell/items/bagCapacity';
import { MAIN_FEATURES, type MainFeature } from '../../shell/mainTabs';
import { FightBattleFlow, type FightBattlePhase, type FightEntry } from '../entry/fightBattleFlow';
import { type FightStageNavigation, fightStageNavigation } from './fightStageNavigation';
import type { MainStageClient, StaminaCheck } from './state/mainStageClient';
import type { MainStageState } from './state/mainStageState';
import { type ChestStatus, type ChestTier, isChestTier } from './state/stageChests';

/**
 * Each arrow button reads one field of the navigation. The type check refuses a field that does
 * not exist, while the keys stay literal and become actions below.
 */
const STEPS = {
  'previous-stage': 'previous',
  'next-stage': 'next',
  'previous-difficulty': 'previousTen',
  'next-difficulty': 'nextTen',
} as const satisfies Record<string, keyof FightStageNavigation>;

export type FightHomeAction = MainFeature | keyof typeof STEPS | 'help' | 'reward' | 'sweep';

/** Why the page refused something. */
export type FightHomeNotice =
  | 'none'
  | 'stage'
  | 'unavailable'
  | 'waiting'
  | 'not-ready'
  | 'loading'
  | 'no-sweep'
  | 'sweep-exhausted'
  | 'locked'
  | Exclude<StaminaCheck, 'enough'>;

export interface StageRewardNotice {
  /** Another one for each, so that the end of an older popup cannot close a newer one. */
  readonly sequence: number;
  /**
   * An obtained notice survives the hiding of the page, a preview does not.
   */
  readonly mode: 'obtained' | 'preview';
  readonly stageId: number;
  /** 0 for rewards that were received. */
  readonly tier: 0 | ChestTier;
  readonly items: readonly RewardItem[];
}

export interface FightUIState {
  /**
   * Null until the client's state has first been followed.
   */
  readonly mainStage: MainStageState | null;
  readonly pageVisible: boolean;
  readonly phase: FightBattlePhase;
  /** The stage that the player looks at. */
  readonly stageId: number;
  /** The last entry failed, and the client has no word about it. */
  readonly failed: boolean;
  /**
   * Stays until a step to another stage or an accepted start sets it back to 'none'.
   */
  readonly homeNotice: FightHomeNotice;
  /** Counts the refusals, so that the same one is told again. */
  readonly noticeSequence: number;
  readonly rewardNotice: StageRewardNotice | null;
}

export interface FightPageParams {
  /** No stage has the first number: the page goes on to the player's own as soon as it is known. */
  readonly stageId: number;
  readonly initiallyVisible?: boolean;
  readonly mainStage: MainStageClient;
  readonly openFeature?: (feature: MainFeature) => void;
  readonly entry: FightEntry;
}

const isFeature = (action: FightHomeAction): action is MainFeature =>
  (MAIN_FEATURES as readonly string[]).includes(action);

/** Decides what the stage page shows and what each of its buttons does now. */
export class FightUIModel extends ModelBase {
  readonly state = new Observable<FightUIState>({
    mainStage: null,
    pageVisible: true,
    phase: 'idle',
    stageId: 1,
    failed: false,
    homeNotice: 'none',
    noticeSequence: 0,
    rewardNotice: null,
  });
  private client: MainStageClient | null = null;
  /**
   * Also the mark that initialize has run: a second call finds it set and throws.
   */
  private flow: FightBattleFlow | null = null;
  private entry: FightEntry | null = null;
  private openFeature: ((feature: MainFeature) => void) | null = null;
  /** The frontier stage of the last battle, as long as the page may go on from it by itself. */
  private advanceOrigin: number | null = null;
  /**
   * Raised before each use, so the first notice has 1 and the view can take 0 for none.
   */
  private rewardSequence = 0;

  initialize(params: FightPageParams): void {
    if (this.disposed || this.flow) throw new Error('FightUIModel can only be initialized once');
    const { entry, mainStage, stageId, openFeature = null, initiallyVisible = true } = params ?? {};
    // 0, 1.5 and NaN all fail here, before anything has been stored.
    if (!entry || !mainStage || !Number.isSafeInteger(stageId) || stageId < 1)
      throw new Error('Invalid FightUI parameters');
    this.client = mainStage;
    this.entry = entry;
    this.openFeature = openFeature;
    // Written before the subscriptions below, because their handlers read the stage from the
    // state.
    this.change({ stageId, pageVisible: initiallyVisible });
    // The stage is read when loading begins, not now, so the battle belongs to the stage that the
    // page shows at that moment.
    const flow = new FightBattleFlow(
      (leave, isCurrent) => entry.load(leave, this.state.value.stageId, isCurrent),
      (phase) => this.followPhase(phase),
      (error) => this.entryFailed(error),
      () => entry.cancel(),
    );
    this.flow = flow;
    this.own(entry.onInterrupted(() => flow.cancelLoading()));
    this.follow(mainStage.state, (state) => this.followClient(state));
    this.own(() => flow.dispose());
    this.own(() => mainStage.dispose());
    // Comes last, when the followers are in place. Nobody waits for the promise: the result
    // arrives through the client's state.
    void mainStage.load();
  }

  /**
   * Hiding the page also cancels a battle that is still loading. Setting the same value again
   * changes nothing.
   */
  setPageVisible(pageVisible: boolean): void {
    const { value } = this.state;
    if (this.disposed || pageVisible === value.pageVisible) return;
    const { rewardNotice } = value;
    // What was received is shown when the page comes back.
    const keepsNotice = pageVisible || rewardNotice?.mode === 'obtained';
    this.change({ pageVisible, rewardNotice: keepsNotice ? rewardNotice : null });
    if (!pageVisible) this.flow?.cancelLoading();
  }

  /**
   * If popup 3 reports its end when notice 4 is already set, the numbers differ and notice 4
   * stays.
   */
  closeReward(sequence: number): void {
    if (this.state.value.rewardNotice?.sequence === sequence) this.change({ rewardNotice: null });
  }

  chestStatus(stageId: number, tier: number): ChestStatus {
    return this.client?.chestStatus(stageId, tier) ?? 'locked';
  }

  /**
   * The order of the checks decides which notice the player gets. Outside the idle phase
   * everything is refused. Features and help come next because they need no stage data; the rest
   * require a client that is neither busy nor unready. The tier matters to 'reward' alone.
   */
  homeAction(action: FightHomeAction, tier = 1): void {
    const { phase, mainStage } = this.state.value;
    if (this.disposed) return;
    if (phase !== 'idle') this.notify('waiting');
    else if (isFeature(action)) {
      if (this.openFeature) this.openFeature(action);
      else this.notify('unavailable');
    } else if (action === 'help') this.notify('unavailable');
    else if (mainStage?.busy) this.notify('waiting');
    else if (!mainStage?.ready) this.notify('not-ready');
    else if (action === 'reward') this.openChest(tier);
    else if (action === 'sweep') this.sweep(mainStage);
    else this.navigate(mainStage, action);
  }

  /** Resolves true once the battle runs. */
  async start(): Promise<boolean> {
    const { phase, mainStage, stageId } = this.state.value;
    if (this.disposed || !this.client || !this.flow || !this.entry) return false;
    if (phase !== 'idle' || mainStage?.busy) {
      this.notify('waiting');
      return false;
    }
    // Without stage data the press only asks the client to load and resolves false, so the player
    // has to press again.
    if (!mainStage?.ready) {
      this.notify('loading');
      await this.client.load();
      return false;
    }
    // The player's own stage is still allowed: at stage 12, a battle on 12 may begin and one on 13
    // is refused.
    if (stageId > mainStage.stageId) {
      this.notify('locked');
      return false;
    }
    if (!this.hasStamina(stageId)) return false;
    // Clears an old refusal only after every check has passed.
    this.change({ homeNotice: 'none' });
    return this.flow.enter(this.entry.takeScreen);
  }

  /**
   * Ignores writes after disposal, so an answer that comes late cannot alter the state of a closed
   * page.
   */
  private change(change: Partial<FightUIState>): void {
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }

  private notify(homeNotice: FightHomeNotice): void {
    this.change({ homeNotice, noticeSequence: this.state.value.noticeSequence + 1 });
  }

  private hasStamina(stageId: number): boolean {
    // Any result other than 'enough' is itself a valid notice and is passed on unchanged.
    const check = this.client!.checkStamina(stageId);
    if (check !== 'enough') this.notify(check);
    return check === 'enough';
  }

  /**
   * A claimable chest is requested from the client, and its contents come back later through
   * followClient. Any other status, claimed included, opens a preview. A tier that is no chest
   * tier is ignored without a notice.
   */
  private openChest(tier: number): void {
    const { stageId } = this.state.value;
    if (!isChestTier(tier)) return;
    if (this.chestStatus(stageId, tier) === 'claimable') {
      this.change({ rewardNotice: null });
      void this.client!.reward(stageId, tier);
      return;
    }
    const items = this.client!.previewRewards(stageId, tier);
    this.change({ rewardNotice: this.rewardNotice({ mode: 'preview', stageId, tier, items }) });
  }

  /**
   * Works on the client's sweep stage, not on the stage in view, so the stamina check uses that id
   * as well.
   */
  private sweep({ stages, sweepStageId, sweepTimes }: MainStageState): void {
    if (!stages.some(({ id }) => id === sweepStageId)) this.notify('no-sweep');
    else if (sweepTimes <= 0) this.notify('sweep-exhausted');
    else if (this.hasStamina(sweepStageId)) void this.client!.sweep();
  }

  private navigate(mainStage: MainStageState, action: keyof typeof STEPS): void {
    // The ids hold no entry beyond either end. On the fifth of thirty stages, ten back is index 4
    // - 10 = -6, which gives undefined and the 'stage' notice.
    const stageId = fightStageNavigation(mainStage, this.state.value.stageId)[STEPS[action]];
    if (stageId === undefined) {
      this.notify('stage');
      return;
    }
    // A step by hand ends the automatic advance. Otherwise a player who left the stage and came
    // back could still be carried on by a late record.
    this.advanceOrigin = null;
    this.change({ stageId, homeNotice: 'none', rewardNotice: null });
  }

  private rewardNotice(notice: Omit<StageRewardNotice, 'sequence'>): StageRewardNotice {
    return { sequence: ++this.rewardSequence, ...notice };
  }

  private followClient(mainStage: MainStageState): void {
    const before = this.state.value;
    const isShown = mainStage.stages.some(({ id }) => id === before.stageId && id <= mainStage.showStageId);
    // A stage that is not on show gives way to the player's own, but only once the client is
    // ready; before that the list proves nothing.
    const current = mainStage.ready && !isShown ? mainStage.stageId : before.stageId;
    const stageId = this.advance(current, before.phase, mainStage);
    // A notice belongs to the stage it was made for and goes when the page moves on.
    let rewardNotice = stageId === before.stageId ? before.rewardNotice : null;
    // The counter tells of new rewards, not the list, so two equal rewards in a row are both
    // announced. A first state with receipt 0 announces nothing.
    if (mainStage.rewardReceipt !== (before.mainStage?.rewardReceipt ?? 0)) {
      const items = mainStage.rewards;
      rewardNotice = this.rewardNotice({ mode: 'obtained', stageId, tier: 0, items });
    }
    this.change({ mainStage, stageId, rewardNotice });
  }

  private followPhase(phase: FightBattlePhase): void {
    const { phase: before, mainStage, stageId } = this.state.value;
    if (phase === 'loading') {
      // Only a battle on the player's newest stage may move the page on; a repeated older stage
      // leaves the origin null.
      const atFrontier = mainStage?.ready && stageId === mainStage.stageId;
      this.advanceOrigin = atFrontier ? stageId : null;
    } else if (phase === 'idle' && before !== 'fighting') this.advanceOrigin = null;
    // The new phase is handed to advance directly, since the state still holds the old one at this
    // point.
    this.change({
      phase,
      failed: false,
      stageId: this.advance(stageId, phase, mainStage),
      rewardNotice: null,
    });
  }

  /** After a first victory the page goes on, once the server has recorded it. */
  private advance(stageId: number, phase: FightBattlePhase, mainStage: MainStageState | null): number {
    // Say stage 12 was fought at the frontier. Back in 'idle', the client may still report 12 as
    // the player's stage: 13 is not open, so the page stays and the origin is kept. When a later
    // state has 12 passed and 13 open and shown, 13 is returned and the origin cleared, so this
    // happens once.
    if (this.advanceOrigin === null || phase !== 'idle' || !mainStage?.ready) return stageId;
    // The first higher id is the nearest one only while the stages are listed in ascending order.
    const next = mainStage.stages.find(({ id }) => id > stageId)?.id;
    // Gives up for good when the page has left the fought stage or no higher one exists.
    if (stageId !== this.advanceOrigin || next === undefined) {
      this.advanceOrigin = null;
      return stageId;
    }
    const isOpen = next <= mainStage.stageId && next <= mainStage.showStageId;
    if (!mainStage.progress[stageId]?.passed || !isOpen) return stageId;
    this.advanceOrigin = null;
    return next;
  }

  private entryFailed(error: unknown): void {
    // The bag's own window tells of it.
    if (error instanceof BagCapacityError) return;
    this.logError('FightUIModel', 'Battle entry failed', error);
    // Decided now: a failure that the client has explained must not be announced when that text is gone.
    this.change({ failed: !this.client?.state.value.error });
  }
}
