import { Generation } from '../../base/generation';
import type { Undo } from '../../base/undo';
import { wallTimers } from '../../base/wallTimers';

export type FightBattlePhase = 'idle' | 'loading' | 'fighting' | 'disposed';

/** A battle has the whole screen. */
export const isPageVisible = (phase: FightBattlePhase) => phase !== 'fighting' && phase !== 'disposed';

/** A battle that is loaded; the flow that loaded it ends it. */
export interface FightBattleHandle {
  start(): Promise<void>;
  dispose(): void;
}

/** How a page comes to its battles. */
export interface FightEntry {
  /** Gives the battle the screen until the returned function is called, or nothing when something else has it. */
  takeScreen(): Undo | null;
  /** Gives up an admission that is under way. */
  cancel(): void;
  /** Calls back when the connection to the server is lost. */
  onInterrupted(callback: () => void): Undo;
  /** `target` is the stage's or the dungeon's id. */
  load(onExit: () => void, target: number, isCurrent: () => boolean): Promise<FightBattleHandle>;
}

/** Takes a page into one battle at a time and back. */
export class FightBattleFlow {
  private phase: FightBattlePhase = 'idle';
  private readonly attempts = new Generation();
  private handle: FightBattleHandle | null = null;
  /** Ends the wait of whoever called `enter`. */
  private stopWaiting: Undo = () => {};
  private giveScreenBack: Undo = () => {};

  constructor(
    private readonly load: (leave: () => void, isCurrent: () => boolean) => Promise<FightBattleHandle>,
    private readonly changed: (phase: FightBattlePhase) => void,
    private readonly failed: (error: unknown) => void,
    private readonly cancelPreparation: () => void = () => {},
    private readonly timeoutMs = 30000,
  ) {}

  get state(): FightBattlePhase {
    return this.phase;
  }

  /** Resolves true once the battle runs. */
  async enter(takeScreen: FightEntry['takeScreen'] = () => () => {}): Promise<boolean> {
    if (this.phase !== 'idle') return false;
    const giveScreenBack = takeScreen();
    if (!giveScreenBack) return false;
    this.giveScreenBack = giveScreenBack;
    const isCurrent = this.attempts.next();
    const left = new Promise<false>((resolve) => {
      this.stopWaiting = () => resolve(false);
    });
    this.setPhase('loading');
    const stopTimer = wallTimers.after(this.timeoutMs, () => {
      if (!isCurrent()) return;
      this.cancelLoading();
      this.failed(new Error('Battle preparation timed out'));
    });
    try {
      return await Promise.race([this.prepare(isCurrent), left]);
    } finally {
      stopTimer();
    }
  }

  cancelLoading(): void {
    if (this.phase === 'loading') this.leave();
  }

  leave(): void {
    this.end('idle');
  }

  dispose(): void {
    this.end('disposed');
  }

  private async prepare(isCurrent: () => boolean): Promise<boolean> {
    const leave = () => {
      if (isCurrent()) this.leave();
    };
    try {
      const handle = await this.load(leave, isCurrent);
      if (!isCurrent()) {
        handle.dispose();
        return false;
      }
      this.handle = handle;
      await handle.start();
      if (isCurrent()) this.setPhase('fighting');
      return isCurrent();
    } catch (error) {
      if (!isCurrent()) return false;
      this.release();
      this.setPhase('idle');
      this.failed(error);
      return false;
    }
  }

  private end(phase: 'idle' | 'disposed'): void {
    const before = this.phase;
    if (before === 'disposed') return;
    this.attempts.next();
    this.stopWaiting();
    if (before === 'loading') this.cancelPreparation();
    this.release();
    this.setPhase(phase);
  }

  private release(): void {
    const { handle } = this;
    this.handle = null;
    handle?.dispose();
  }

  /** Stored first: whoever hears of it may hide the page, which gives up a battle that still loads. */
  private setPhase(phase: FightBattlePhase): void {
    this.phase = phase;
    this.changed(phase);
    if (this.phase === 'idle' || this.phase === 'disposed') this.giveScreenBack();
  }
}
