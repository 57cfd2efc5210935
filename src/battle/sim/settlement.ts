import { messageOf } from '../../base/messageOf';
import type { RewardItem } from './ports';

export interface BattleSettlementReport {
  readonly outcome: 'victory' | 'defeat' | 'quit';
  readonly hp: number;
  readonly maxHp: number;
}

/** How a game mode hears of a battle. */
export interface BattleReporter {
  killed(externalId: string): Promise<readonly RewardItem[]>;
  settle(report: BattleSettlementReport): Promise<readonly RewardItem[]>;
  /** Throws when the battle can no longer be reported. */
  check?(): void;
  /** Settles a battle that was left unsettled. */
  dispose(): void;
}

export interface BattleSettlementState {
  readonly phase: 'pending' | 'done' | 'error';
  readonly rewards: readonly RewardItem[];
  readonly error: string;
}

/** The one settlement of a battle. It exists before the reporter hears of it, who may ask for it at once. */
export class BattleSettlement {
  private current: BattleSettlementState = { phase: 'pending', rewards: [], error: '' };
  private finish: (succeeded: boolean) => void = () => {};
  /** Resolves with whether it succeeded; never rejects. */
  readonly settled = new Promise<boolean>((resolve) => {
    this.finish = resolve;
  });

  get state(): BattleSettlementState {
    return this.current;
  }

  get isDone(): boolean {
    return this.current.phase === 'done';
  }

  async send(
    reporter: BattleReporter,
    report: BattleSettlementReport,
    onSettled: (error?: unknown) => void,
  ): Promise<void> {
    let failure: unknown;
    try {
      const rewards = await reporter.settle(report);
      this.current = { phase: 'done', rewards, error: '' };
    } catch (error) {
      failure = error ?? new Error('Settlement failed');
      this.current = { phase: 'error', rewards: [], error: messageOf(error) };
    }
    this.finish(this.isDone);
    onSettled(failure);
  }
}
