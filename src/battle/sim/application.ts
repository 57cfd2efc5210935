/*
 * Runs a battle from loading to settlement and publishes its progress as one observable state.
 * `open` loads the definition, builds session and presentation and starts them; `update` then
 * advances the session frame by frame, and `publish` turns its snapshot into state and reports a
 * result once there is one. Starting or disposing makes a new generation, so whatever still waits
 * for an older battle finds itself stale and stops. Reporter and listeners may call back into the
 * application at any point, which is why flags and the settlement are set before calling out.
 */
import { Generation } from '../../base/generation';
import type { ApplicationLogger } from '../../core/logger';
import { Observable } from '../../core/observable';
import type {
  BattleApplicationState,
  BattleNotice,
  BattlePlaybackSettings,
  StageBattleEntry,
} from './applicationState';
import { DEFAULT_STEP_SECONDS } from './battleClock';
import { type BattleDefinition, stepSecondsOf } from './definition';
import type { BattleEvent } from './eventBus';
import type { BattleCommandPayload, BattlePresentationPort, BattleRuntimeFactory, RewardItem } from './ports';
import { BattleCompositionRoot, type BattleSession } from './session';
import { BattleSettlement } from './settlement';
import { type BattleSnapshot, heroOf, type Point } from './snapshot';
import { type BattleRank, BattleTeamId, isStrong } from './vocabulary';
import { SideScrollBattleWorld } from './world';

/** One start of a battle; a later one makes it stale. */
interface ActiveBattle {
  /**
   * Owned by this object; `release` ends the subscriptions first and then disposes of the session.
   */
  readonly session: BattleSession;
  readonly presentation: BattlePresentationPort;
  readonly subscriptions: readonly (() => void)[];
  /** Learned from the first snapshot. */
  playerId: number | null;
}

/** At the fastest playback a frame of a quarter second is three times as long, 22 steps and a rest. */
const MAX_SUB_STEPS = 24;
/**
 * At 30 steps a second this is 22.5 steps. With less than one step left over from earlier frames
 * it comes to 23 at most, within the limit above.
 */
const MAX_FRAME_SECONDS = 0.75;

/**
 * Leaves out `settlement`, so the one of the previous battle disappears from the state.
 */
const withoutBattle = (
  phase: BattleApplicationState['phase'],
  stepSeconds: number,
): BattleApplicationState => ({
  phase,
  snapshot: null,
  stepSeconds,
  victoryPresentationComplete: false,
});

/** Through this a battle screen runs its battles, one after another. */
export class BattleApplication {
  readonly state = new Observable(withoutBattle('idle', DEFAULT_STEP_SECONDS));
  private readonly noticeListeners = new Set<(notice: BattleNotice) => void>();
  /**
   * Stays after a failure or a result, because `leave` and `dispose` still need its reporter.
   */
  private entry: StageBattleEntry | null = null;
  /**
   * Null while the definition loads and after a failure.
   */
  private battle: ActiveBattle | null = null;
  /**
   * Set as soon as the report is about to go out, so its presence means that this battle must not
   * be reported again.
   */
  private settlement: BattleSettlement | null = null;
  /**
   * Outlives a battle: the next one starts with the same speed, pause and shake.
   */
  private playback: BattlePlaybackSettings = { speed: 1, paused: false, shake: true };
  /**
   * From the last valid definition, so that states without a battle can show it too.
   */
  private stepSeconds = DEFAULT_STEP_SECONDS;
  private readonly generation = new Generation();
  /**
   * Numbers the commands of one battle, starting again at 1 with the next.
   */
  private sequence = 0;
  private disposed = false;
  /**
   * Stops updates and overrides the phase of the session until another battle starts.
   */
  private failed = false;
  private leaving = false;

  constructor(
    private readonly factory: BattleRuntimeFactory,
    private readonly logger?: ApplicationLogger,
  ) {}

  onNotice(listener: (notice: BattleNotice) => void): () => void {
    // After disposal nothing more is announced, so the listener is not kept.
    if (this.disposed) return () => {};
    this.noticeListeners.add(listener);
    return () => this.noticeListeners.delete(listener);
  }

  /** Resolves true once the battle runs. */
  async open(entry: StageBattleEntry): Promise<boolean> {
    if (this.disposed) return false;
    // The same reporter means a restart: the old battle is dropped unsettled and the reporter
    // lives on. With a different one, the old battle is settled before its reporter is disposed
    // of.
    if (this.entry && entry.reporter !== this.entry.reporter) {
      this.finishBeforeRelease();
      this.entry.reporter?.dispose();
    }
    this.entry = entry;
    return this.startSession(entry);
  }

  private async startSession(entry: StageBattleEntry): Promise<boolean> {
    // Comes before the release, so that anything the old battle still sets off is already stale.
    const isCurrent = this.generation.next();
    this.release();
    this.sequence = 0;
    this.failed = false;
    this.leaving = false;
    this.settlement = null;
    this.state.value = withoutBattle('loading', this.stepSeconds);
    try {
      const definition = await entry.config.load(entry.request);
      // Another `open` or a disposal may have happened during the wait. The state then belongs to
      // the newer generation and must not be touched here.
      if (!isCurrent()) return false;
      const battle = this.createBattle(entry, definition, isCurrent);
      // Stored before the start, so that handlers find the battle during it and a release
      // meanwhile can dispose of its session.
      this.battle = battle;
      await battle.session.start(entry.request);
      if (!isCurrent()) return false;
      // The playback chosen so far applies before the first state goes out, and that state is
      // there before listeners hear `ready`.
      this.applyPlayback();
      this.publish();
      this.notice({ type: 'ready' });
      return true;
    } catch (error) {
      // An error of a stale start concerns nobody any more.
      if (isCurrent()) this.fail(error);
      return false;
    }
  }

  private createBattle(
    entry: StageBattleEntry,
    definition: BattleDefinition,
    isCurrent: () => boolean,
  ): ActiveBattle {
    // Checked before it is stored or a runtime is created: zero, negative, infinite or NaN steps
    // end in `fail`.
    const stepSeconds = stepSecondsOf(definition);
    if (!Number.isFinite(stepSeconds) || stepSeconds <= 0)
      throw new Error('Battle fixed step must be finite and positive');
    this.stepSeconds = stepSeconds;
    // The second argument lets the runtime ask whether its battle has been given up.
    const runtime = this.factory.create(definition, () => !isCurrent(), entry.playerAppearance);
    // The session loads its configuration through a function that returns the definition already
    // at hand, so nothing is fetched twice.
    const session = new BattleCompositionRoot({
      config: { load: async () => definition },
      ...runtime,
      logger: this.logger,
      createWorld: () => new SideScrollBattleWorld(),
      clock: { stepSeconds, maxSubSteps: MAX_SUB_STEPS, maxFrameDeltaSeconds: MAX_FRAME_SECONDS },
    }).createSession();
    // Has to precede the start, in which the first enemies and the first wave are already
    // announced.
    const subscriptions = this.subscribe(session, runtime.presentation, entry, isCurrent);
    return { session, presentation: runtime.presentation, subscriptions, playerId: null };
  }

  private subscribe(
    session: BattleSession,
    presentation: BattlePresentationPort,
    { reporter }: StageBattleEntry,
    isCurrent: () => boolean,
  ): (() => void)[] {
    // Subscribes with a guard: events of a battle that has been replaced are ignored.
    const on = <Payload>(type: string, react: (payload: Payload) => void) =>
      session.events.subscribe(type, ({ payload }: BattleEvent<Payload>) => {
        if (isCurrent()) react(payload);
      });
    return [
      on<{ error: unknown }>('runtime/error', ({ error }) => {
        // With a logger, the session writes it down.
        if (!this.logger) console.error('[BattleApplication]', error);
        // Unlike `fail`, this keeps the battle, so the error state can still carry its last
        // snapshot.
        this.failed = true;
        this.publish();
      }),
      on('command/rejected', () => this.notice({ type: 'rejected' })),
      on<{ entityId: number; name: string }>('skill/cast', ({ entityId, name }) => {
        // The hero's id is unknown before the first publish, so casts up to then bring no notice.
        if (entityId === this.battle?.playerId) this.notice({ type: 'cast', name });
      }),
      on<{ name: string; level: number }>('arcane/acquired', ({ name, level }) =>
        this.notice({ type: 'arcane', name, level }),
      ),
      on('wave/started', () => this.notice({ type: 'wave' })),
      on<{ team: BattleTeamId; targetRank: BattleRank }>('entity/spawned', ({ team, targetRank }) => {
        if (isStrong(targetRank) && team === BattleTeamId.Enemy) this.notice({ type: 'strong-enemy' });
      }),
      on<{ externalId?: string; position: Point }>('combat/died', ({ externalId, position }) => {
        // Without an external id the reporter could not tell who died.
        if (!externalId || !reporter) return;
        const show = (rewards: readonly RewardItem[]) => {
          // Asked after the answer has come, because by then the battle may have been replaced,
          // failed, left or settled.
          const wanted = isCurrent() && !this.failed && !this.leaving && !this.settlement?.isDone;
          if (wanted && rewards.length > 0) presentation.showRewardDrops({ position, rewards });
        };
        // A reporter that throws at once is no worse than one that rejects.
        (async () => show(await reporter.killed(externalId)))().catch((error) =>
          this.logger?.warn('Battle reward drop unavailable.', error),
        );
      }),
    ];
  }

  /** Once a frame, with the real time. */
  update(frameSeconds: number): void {
    const { battle } = this;
    if (this.disposed || this.failed || this.leaving || !battle) return;
    // Takes the present generation without starting a new one, to notice if a call below replaces
    // the battle.
    const isCurrent = this.generation.current();
    try {
      // A reporter that throws here ends the battle through `fail`, unless it has disposed of the
      // application first.
      this.entry?.reporter?.check?.();
      // The presentation decides how much of the real time reaches the simulation.
      battle.session.update(battle.presentation.advanceFrame(frameSeconds));
      // A paused battle does not change, and `setPlayback` publishes the pause itself.
      if (isCurrent() && battle.session.state !== 'paused') this.publish();
    } catch (error) {
      if (isCurrent()) this.fail(error);
    }
  }

  /** Acts for the hero from the next tick on. */
  command(payload: BattleCommandPayload): void {
    const { battle } = this;
    // Commands given while loading, paused or finished are dropped, not saved up.
    if (battle?.session.state !== 'running' || battle.playerId === null) return;
    battle.session.enqueue({
      sequence: ++this.sequence,
      tick: battle.session.tick + 1,
      actorId: battle.playerId,
      source: 'local',
      payload,
    });
  }

  /**
   * Missing settings go back to their defaults, not to their current values: `{ speed: 2 }` also
   * lifts a pause and turns shaking on.
   */
  setPlayback({ speed = 1, paused = false, shake = true }: Partial<BattlePlaybackSettings>): void {
    if (this.disposed) return;
    this.playback = { speed, paused, shake };
    this.applyPlayback();
    // While the session loads, `startSession` applies the settings and publishes later.
    if (this.battle && this.battle.session.state !== 'loading') this.publish();
  }

  private applyPlayback(): void {
    if (!this.battle) return;
    const { speed, paused, shake } = this.playback;
    const { session, presentation } = this.battle;
    if (paused) session.pause();
    else session.resume();
    presentation.setPlaybackState(speed, paused);
    presentation.setShakeEnabled(shake);
  }

  /**
   * Brings the outside up to date with the session, and is also where a result is noticed and
   * reported. Safe against calls from within itself, since the settlement exists before the
   * reporter is asked.
   */
  private publish(): void {
    if (this.disposed) return;
    const { battle, entry } = this;
    const isCurrent = this.generation.current();
    const snapshot = battle?.session.snapshot() ?? null;
    // The first hero found is kept for the rest of the battle.
    if (battle && snapshot) battle.playerId ??= heroOf(snapshot.entities)?.id ?? null;
    const victoryPresentationComplete = battle?.presentation.isVictoryPresentationComplete() ?? false;
    // Drops lie until the settlement is done and, after a victory, the show is over as well.
    const celebrating = snapshot?.result?.outcome === 'victory' && !victoryPresentationComplete;
    if (this.settlement?.isDone && !celebrating) battle?.presentation.finishRewardDrops();
    if (snapshot?.result && entry?.reporter && !this.settlement) this.report(snapshot);
    // The reporter may have ended this battle.
    if (!isCurrent()) return;

    const next: BattleApplicationState = {
      phase: this.failed ? 'error' : (battle?.session.state ?? 'idle'),
      snapshot,
      stepSeconds: this.stepSeconds,
      victoryPresentationComplete,
      settlement: this.settlement?.state,
    };
    // Compares field by field by identity, so observers are not woken when nothing is new.
    const current = this.state.value;
    const keys = Object.keys(next) as (keyof BattleApplicationState)[];
    if (keys.some((key) => next[key] !== current[key])) this.state.value = next;
  }

  /** Settles the battle once; later calls get the first settlement. */
  private report(snapshot: BattleSnapshot, quit = false): Promise<boolean> {
    // Both `publish` and `leave` come here, and the later one waits for the same answer.
    if (this.settlement) return this.settlement.settled;
    const reporter = this.entry?.reporter;
    if (!reporter) return Promise.resolve(true);
    const isCurrent = this.generation.current();
    const hero = heroOf(snapshot.entities);
    // Health at the result counts first, then that of the hero as it stands, and zeros if there is
    // no hero.
    const { hp, maxHp } = snapshot.result?.playerHealth ?? hero ?? { hp: 0, maxHp: 0 };
    // Quitting takes precedence; a battle that ended in anything but victory is a defeat.
    const outcome = quit ? 'quit' : snapshot.result?.outcome === 'victory' ? 'victory' : 'defeat';
    const settlement = new BattleSettlement();
    // Must precede `send`, since the reporter may call back at once and `publish` would otherwise
    // report again.
    this.settlement = settlement;
    void settlement.send(reporter, { outcome, hp, maxHp }, (error) => {
      // An answer that comes after disposal or another start has no state left to change.
      if (this.disposed || !isCurrent()) return;
      if (error !== undefined) this.logger?.warn('Battle settlement failed.', error);
      this.publish();
    });
    return settlement.settled;
  }

  /** Resolves true when the screen may close. */
  async leave(): Promise<boolean> {
    // Nobody waits for an outcome, so the screen may close at once.
    if (!this.entry?.reporter) return true;
    // A first call is still waiting and will give the answer.
    if (this.leaving) return false;
    // Neither a broken battle nor a failed settlement may keep the player in the screen.
    if (this.failed || this.settlement?.state.phase === 'error') return true;
    // Set before any waiting, which also holds the simulation still, so that the battle cannot go
    // on after it was reported.
    this.leaving = true;
    const isCurrent = this.generation.current();
    try {
      const snapshot = this.battle?.session.snapshot();
      // Without a battle to look at there is nothing to settle.
      const settled = snapshot ? this.report(snapshot, !snapshot.result) : this.settlement?.settled;
      this.publish();
      // Undefined means that there was neither a snapshot nor a settlement, and so nothing to wait
      // for.
      const succeeded = (await settled) ?? true;
      // Another battle has taken over during the wait, and its screen must stay open.
      if (!isCurrent()) return false;
      this.publish();
      return succeeded;
    } finally {
      // Whatever failed on the way, the player can try again.
      if (isCurrent()) this.leaving = false;
    }
  }

  /** A battle that is about to be dropped without an end counts as quit. */
  private finishBeforeRelease(): void {
    // A battle that is still loading has not been fought and is not reported.
    if (!this.entry?.reporter || !this.battle || this.battle.session.state === 'loading') return;
    const snapshot = this.battle.session.snapshot();
    if (snapshot && !this.settlement) this.report(snapshot, !snapshot.result);
  }

  private fail(error: unknown): void {
    // An error that the session has already announced is not written down twice.
    if (!this.failed) {
      if (this.logger) this.logger.error('Battle application failed.', error);
      else console.error('[BattleApplication]', error);
    }
    // Releasing first makes the published error state come without a snapshot.
    this.release();
    this.failed = true;
    this.publish();
  }

  private release(): void {
    const { battle } = this;
    // Cleared before the clean-up, so that a call coming back from it finds no battle.
    this.battle = null;
    for (const undo of battle?.subscriptions ?? []) undo();
    battle?.session.dispose();
  }

  dispose(): void {
    if (this.disposed) return;
    // Set first: from here on `publish` does nothing, and a second disposal ends at once.
    this.disposed = true;
    this.generation.next();
    // Needs the session and the entry, so it runs before both are given up. The reporter is
    // disposed of after the report has been handed to it.
    this.finishBeforeRelease();
    this.release();
    this.entry?.reporter?.dispose();
    this.entry = null;
    this.noticeListeners.clear();
    // Written directly, because `publish` refuses once disposed.
    this.state.value = withoutBattle('disposed', this.stepSeconds);
  }

  private notice(notice: BattleNotice): void {
    // Goes through a copy, so that listeners may come and go while they are being called.
    for (const listener of [...this.noticeListeners]) listener(notice);
  }
}
