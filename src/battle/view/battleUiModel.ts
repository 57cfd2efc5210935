/*
 * Holds the screen's state beside a running battle and publishes both as one observable object.
 * After a single `attach`, state changes of the application flow in through `followBattle`, while
 * the player's choices go out as commands, playback settings and saved preferences. `open` starts
 * each battle from a clean screen state but keeps speed, shake and visibility. `update` must be
 * called every frame: it moves the battle on and then decides whether its result may be shown.
 * Reward icons arrive later, and a generation counter drops those that belong to an earlier
 * battle.
 */
import { Generation } from '../../base/generation';
import { Observable } from '../../core/observable';
import { Owner } from '../../core/owner';
import type { BattleApplication } from '../sim/application';
import type { BattleApplicationState, BattleNotice, StageBattleEntry } from '../sim/applicationState';
import { DEFAULT_STEP_SECONDS } from '../sim/battleClock';
import type { RewardItem } from '../sim/ports';
import { type BattleSnapshot, heroOf } from '../sim/snapshot';
import { frameSecondsOf } from './battleFeel';
import { BATTLE_SPEEDS, type BattlePreferences, DEFAULT_BATTLE_PREFERENCES } from './battlePreferences';

/** What the hint line may speak of. */
type BattleHudNotice = BattleNotice | { readonly type: 'inspect-arcane'; readonly id: number };

/** What the game mode tells the screen. */
export interface BattleUIContext {
  readonly canExit: boolean;
  /** Decimal text. */
  readonly combatPower?: string;
}

export interface BattleUIState {
  readonly battle: BattleApplicationState;
  /** The last moment with the hero in it: whoever falls leaves the battle at once. */
  readonly lastWithHero: BattleSnapshot | undefined;
  /**
   * One of `BATTLE_SPEEDS`; unlike `shake` it is saved with the preferences.
   */
  readonly speed: number;
  readonly shake: boolean;
  readonly settingsOpen: boolean;
  /** The app is in the background, or a window over the battle. */
  readonly hidden: boolean;
  /**
   * Whether the result may be shown; the result itself is in the snapshot.
   */
  readonly resultShown: boolean;
  readonly notice: BattleHudNotice | null;
  readonly context: BattleUIContext;
  /** Of the settlement, their icons looked up. */
  readonly rewards: readonly RewardItem[];
  /** Counts the strong enemies of this battle. */
  readonly warningSequence: number;
}

export interface BattlePreferencesStore {
  read(): BattlePreferences;
  save(preferences: BattlePreferences): void;
}

export type RewardIconReader = (baseId: number) => Promise<string>;

/**
 * One shared array, because `followBattle` compares by reference: a fresh empty array each time
 * would look like new rewards.
 */
const NO_REWARDS: readonly RewardItem[] = [];
/** A defeat is left to sink in for this long. */
const DEFEAT_DELAY = 2;

/** The battle screen's own state, about one `BattleApplication`. */
export class BattleUIModel extends Owner {
  readonly state = new Observable<BattleUIState>({
    battle: {
      phase: 'idle',
      snapshot: null,
      stepSeconds: DEFAULT_STEP_SECONDS,
      victoryPresentationComplete: false,
    },
    lastWithHero: undefined,
    speed: DEFAULT_BATTLE_PREFERENCES.speed,
    shake: true,
    settingsOpen: false,
    hidden: false,
    resultShown: false,
    notice: null,
    context: { canExit: false },
    rewards: NO_REWARDS,
    warningSequence: 0,
  });
  private application: BattleApplication | null = null;
  private preferences: BattlePreferencesStore | null = null;
  /**
   * The player's wish, which outlives a battle; what the battle really does is in the snapshot's
   * progress.
   */
  private autoEnabled = false;
  /** Set from the start of a battle until the player's choice of casting has been restored. */
  private restoreAuto = false;
  /**
   * Seconds since a defeat, counting only frames in which the player could watch.
   */
  private resultAge = 0;
  /**
   * The settlement's own array as last seen, before copying, kept only to notice a change.
   */
  private rewardSource = NO_REWARDS;
  /** Icons are looked up for the newest rewards only. */
  private readonly lookups = new Generation();

  constructor(private readonly readIcon: RewardIconReader = async () => '') {
    super();
  }

  attach(application: BattleApplication, preferences?: BattlePreferencesStore): void {
    if (this.disposed || this.application) throw new Error('BattleUIModel can only attach once');
    this.application = application;
    this.preferences = preferences ?? null;
    // Read before the state is followed, since `followBattle` compares the battle with this wish.
    const { autoEnabled, speed } = preferences?.read() ?? DEFAULT_BATTLE_PREFERENCES;
    this.autoEnabled = autoEnabled;
    this.patch({ speed });
    this.follow(application.state, (battle) => this.followBattle(battle));
    this.own(
      application.onNotice((notice) => {
        if (notice.type === 'strong-enemy')
          this.patch({ warningSequence: this.state.value.warningSequence + 1 });
        else this.patch({ notice });
      }),
    );
  }

  /** Resolves true once the battle runs. */
  open(entry: StageBattleEntry, context: BattleUIContext): Promise<boolean> {
    const { application } = this;
    if (this.disposed || !application) return Promise.resolve(false);
    // Lookups still under way for the previous battle lose their right to write.
    this.lookups.next();
    this.rewardSource = NO_REWARDS;
    this.resultAge = 0;
    this.patch({
      context,
      lastWithHero: undefined,
      settingsOpen: false,
      resultShown: false,
      notice: null,
      rewards: NO_REWARDS,
      warningSequence: 0,
    });
    // Closing the settings above also lifts their pause, which the application must hear before
    // the new battle starts.
    this.applyPlayback();
    return application.open(entry);
  }

  /** Resolves true when the screen may close. */
  leave(): Promise<boolean> {
    // The fallback covers only a missing application: with nothing attached, nothing holds the
    // screen back.
    return this.application?.leave() ?? Promise.resolve(true);
  }

  update(frameSeconds: number): void {
    if (this.disposed) return;
    // The battle goes first, so a result reached in this frame is already considered below.
    this.application?.update(frameSeconds);
    this.revealResult(frameSeconds);
  }

  togglePendingSkill(skillId: number): void {
    if (this.isRunning) this.application?.command({ type: 'toggle-pending-skill', skillId });
  }

  toggleAuto(): void {
    if (!this.isRunning) return;
    // Flips the stored wish instead of reading the snapshot, so two quick taps cancel out even if
    // the battle has not answered yet.
    this.autoEnabled = !this.autoEnabled;
    this.application?.command({ type: 'set-auto', enabled: this.autoEnabled });
    this.savePreferences();
  }

  cycleSpeed(): void {
    if (this.disposed) return;
    // The last speed wraps round to the first. One that is not in the list gives -1 and so leads
    // to the first as well.
    const next = (BATTLE_SPEEDS.indexOf(this.state.value.speed) + 1) % BATTLE_SPEEDS.length;
    this.patch({ speed: BATTLE_SPEEDS[next] });
    this.applyPlayback();
    this.savePreferences();
  }

  toggleShake(): void {
    this.patch({ shake: !this.state.value.shake });
    this.applyPlayback();
  }

  setHidden(hidden: boolean): void {
    if (hidden === this.state.value.hidden) return;
    this.patch({ hidden });
    this.applyPlayback();
  }

  setSettings(open: boolean): void {
    const { phase } = this.state.value.battle;
    // Applies to closing as much as to opening; in other phases the call does nothing.
    if (phase !== 'running' && phase !== 'paused' && phase !== 'settling') return;
    this.patch({ settingsOpen: open });
    this.applyPlayback();
  }

  toggleSettings(): void {
    this.setSettings(!this.state.value.settingsOpen);
  }

  inspectArcane(id: number): void {
    this.patch({ notice: { type: 'inspect-arcane', id } });
  }

  override dispose(): void {
    if (this.disposed) return;
    super.dispose();
    this.lookups.next();
    this.rewardSource = NO_REWARDS;
    // The model owns the attached application and ends it along with itself.
    this.application?.dispose();
    this.application = null;
    this.preferences = null;
    const { stepSeconds } = this.state.value.battle;
    // Written directly, because `patch` does nothing once the model is disposed. Observers thereby
    // still see the final phase.
    this.state.value = {
      ...this.state.value,
      notice: null,
      rewards: NO_REWARDS,
      battle: { phase: 'disposed', snapshot: null, stepSeconds, victoryPresentationComplete: false },
    };
  }

  private get isRunning(): boolean {
    return !this.disposed && this.state.value.battle.phase === 'running';
  }

  private patch(change: Partial<BattleUIState>): void {
    // A new object each time, so earlier states stay as they were; calls that come after disposal
    // are dropped.
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }

  private applyPlayback(): void {
    const { speed, shake, hidden, settingsOpen } = this.state.value;
    // The two reasons to pause are combined here: closing the settings while hidden does not
    // resume the battle.
    this.application?.setPlayback({ speed, shake, paused: hidden || settingsOpen });
  }

  private savePreferences(): void {
    this.preferences?.save({ autoEnabled: this.autoEnabled, speed: this.state.value.speed });
  }

  private followBattle(battle: BattleApplicationState): void {
    if (battle.phase === 'loading') this.restoreAuto = true;
    if (battle.phase === 'running' && this.restoreAuto) {
      // Cleared before the command, so a state change that it causes at once cannot send it a
      // second time.
      this.restoreAuto = false;
      // Heroes enter a battle casting by themselves.
      if (battle.snapshot?.progress?.autoEnabled !== this.autoEnabled)
        this.application?.command({ type: 'set-auto', enabled: this.autoEnabled });
    }
    const { snapshot } = battle;
    // Without a hero in the snapshot the previous one is kept, which lets the display go on
    // showing who fell.
    const lastWithHero = snapshot && heroOf(snapshot.entities) ? snapshot : this.state.value.lastWithHero;
    const { settlement } = battle;
    const source = settlement?.phase === 'done' ? settlement.rewards : NO_REWARDS;
    // The battle's state changes far more often than its rewards; without this exit each change
    // would start the icon lookup again.
    if (source === this.rewardSource) {
      this.patch({ battle, lastWithHero });
      return;
    }
    this.rewardSource = source;
    const isNewest = this.lookups.next();
    const rewards = source.map((item) => ({ ...item }));
    // Rewards appear at once, if need be without icons, and `completeIcons` replaces them
    // afterwards.
    this.patch({ battle, lastWithHero, rewards });
    if (rewards.some(({ icon }) => !icon)) void this.completeIcons(rewards, isNewest);
  }

  private async completeIcons(rewards: readonly RewardItem[], isNewest: () => boolean): Promise<void> {
    const completed = await Promise.all(
      rewards.map(async (item) =>
        item.icon ? item : { ...item, icon: await this.readIcon(item.baseId).catch(() => '') },
      ),
    );
    if (isNewest()) this.patch({ rewards: completed });
  }

  /** A victory is shown once it has been celebrated, a defeat after a while that the player could watch. */
  private revealResult(frameSeconds: number): void {
    const { battle, resultShown, hidden, settingsOpen } = this.state.value;
    const result = battle.snapshot?.result;
    // Leaving here also stops the count for a defeat, so time in the background or behind the
    // settings does not use up the delay.
    if (!result || resultShown || hidden || settingsOpen) return;
    if (result.outcome === 'victory') {
      if (battle.victoryPresentationComplete) this.patch({ resultShown: true });
      return;
    }
    // Adds up frame time, not battle time, so a higher speed does not shorten the wait: at 1/30
    // second it takes about 60 frames.
    this.resultAge += frameSecondsOf(frameSeconds);
    if (this.resultAge >= DEFEAT_DELAY) this.patch({ resultShown: true });
  }
}
