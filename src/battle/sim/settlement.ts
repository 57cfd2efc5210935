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

/** The one settlement of a battle. */
export class BattleSettlement {
  /** Resolves with whether it succeeded; never rejects. */
  readonly settled: Promise<boolean>;
  private current: BattleSettlementState = { phase: 'pending', rewards: [], error: '' };

  constructor(
    reporter: BattleReporter,
    report: BattleSettlementReport,
    onSettled: (error?: unknown) => void,
  ) {
    this.settled = this.settle(reporter, report, onSettled);
  }

  get state(): BattleSettlementState {
    return this.current;
  }

  get isDone(): boolean {
    return this.current.phase === 'done';
  }

  private async settle(
    reporter: BattleReporter,
    report: BattleSettlementReport,
    onSettled: (error?: unknown) => void,
  ): Promise<boolean> {
    // Even a reporter that fails at once is heard only after the settlement has been made.
    const settling = (async () => reporter.settle(report))();
    try {
      const rewards = await settling;
      this.current = { phase: 'done', rewards, error: '' };
    } catch (error) {
      this.current = {
        phase: 'error',
        rewards: [],
        error: messageOf(error),
      };
      onSettled(error ?? new Error('Settlement failed'));
      return false;
    }
    onSettled();
    return true;
  }
}
