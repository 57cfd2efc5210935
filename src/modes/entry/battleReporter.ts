/*
 * Sends a battle's messages through a promise chain: `killed` appends a report, and `settle` waits
 * for the chain before it sends the end. Subclasses supply both requests and the report for
 * quitting, while the base class formats the replies as reward items. Requests pass through
 * `whileCurrent`, which rejects once a failure is stored or the gateway's epoch has changed.
 * `quit` and `dispose` lead to the same single settlement, after which the owner is called back.
 */
import { GameError } from '../../base/gameError';
import { decimalStringToLong, type Long } from '../../base/longValue';
import type { Undo } from '../../base/undo';
import type { RewardItem } from '../../battle/sim/ports';
import type { BattleReporter, BattleSettlementReport } from '../../battle/sim/settlement';
import { sentenceOf } from '../../core/sentenceOf';
import { text } from '../../core/text/text';
import type { t_reward } from '../../net/schema/common';
import type { ModeName, StageGateway } from './stageGateway';

export type FormatRewards = (list: readonly t_reward[]) => readonly RewardItem[];

/** As settlements count them. */
export const BattleOutcome = { victory: 1, defeat: 2, quit: 3 } as const;

const connectionLost = () => new GameError(text('stage_connection_lost'));

/**
 * Tells the server of one battle's kills and of its end, one after the other. After the first failure nothing
 * more is told: a battle whose outcome the server cannot follow is over.
 */
export abstract class AdmittedBattleReporter<M extends ModeName> implements BattleReporter {
  /**
   * An id stays here even when its report fails, so a kill is never sent twice.
   */
  private readonly reported = new Set<string>();
  /** The last kill's report; never fails. */
  private queue: Promise<unknown> = Promise.resolve();
  private failure: unknown = null;
  private settlement: Promise<readonly RewardItem[]> | null = null;
  private ended = false;
  private readonly epoch: number;
  private readonly stopListening: Undo;

  constructor(
    protected readonly gateway: StageGateway<M>,
    readonly battleId: string,
    private readonly format: FormatRewards,
    private readonly finished: () => void,
  ) {
    this.epoch = gateway.epoch;
    this.stopListening = gateway.onConnection((connected) => {
      // A lost connection replaces an earlier failure, whereas a failed kill is stored only if
      // there is none yet.
      if (!connected) this.failure = connectionLost();
    });
  }

  protected abstract reportKill(battle_id: Long, monster_id: Long): Promise<{ list?: readonly t_reward[] }>;
  protected abstract reportEnd(
    battle_id: Long,
    report: BattleSettlementReport,
  ): Promise<{ list?: readonly t_reward[] }>;
  /** How a battle that nobody fights to its end is settled. */
  protected abstract readonly quitReport: BattleSettlementReport;
  protected abstract readonly tag: string;

  killed(monsterId: string): Promise<readonly RewardItem[]> {
    if (this.reported.has(monsterId) || this.settlement || this.ended) return Promise.resolve([]);
    this.reported.add(monsterId);
    // With kills A and B, B's request waits for A's reply. If A fails, B rejects with the stored
    // failure and sends nothing.
    const report = this.queue.then(() =>
      this.whileCurrent(() => this.reportKill(this.longId, decimalStringToLong(monsterId))),
    );
    // The caller gets the rejecting promise; the chain continues from this caught copy, so that
    // `end` can await it without a catch.
    this.queue = report.catch((error) => {
      this.failure ??= error;
    });
    return report;
  }

  settle(report: BattleSettlementReport): Promise<readonly RewardItem[]> {
    // The first report wins: settling after `quit` returns the promise of the quit and ignores the
    // new report.
    this.settlement ??= this.end(report);
    return this.settlement;
  }

  check(): void {
    if (!this.ended) this.requireCurrent();
  }

  /** Gives the battle back to the server, unless it has been settled. */
  quit(): Promise<unknown> {
    return this.settle(this.quitReport);
  }

  dispose(): void {
    // Nobody waits for this settlement, so its failure is logged here instead of becoming an
    // unhandled rejection.
    if (!this.settlement) this.quit().catch((error) => console.error(`[${this.tag}]`, error));
  }

  /** What the player is told when the settlement fails. */
  protected settlementFailure(error: unknown): unknown {
    return error;
  }

  protected requireCurrent(): void {
    if (this.failure) throw this.failure;
    if (this.epoch !== this.gateway.epoch) throw connectionLost();
  }

  private get longId(): Long {
    return decimalStringToLong(this.battleId);
  }

  private async end(report: BattleSettlementReport): Promise<readonly RewardItem[]> {
    await this.queue;
    try {
      return await this.whileCurrent(() => this.reportEnd(this.longId, report));
    } catch (error) {
      const failure = this.settlementFailure(error);
      throw new GameError(sentenceOf(failure, 'stage_request_failed'), { cause: failure });
    } finally {
      // Runs after success and failure alike. From here on `check` passes even if the connection
      // is gone.
      this.ended = true;
      this.stopListening();
      this.finished();
    }
  }

  private async whileCurrent(
    request: () => Promise<{ list?: readonly t_reward[] }>,
  ): Promise<readonly RewardItem[]> {
    this.requireCurrent();
    const { list = [] } = await request();
    // The connection may have changed during the request; the reply is then dropped and the call
    // rejects.
    this.requireCurrent();
    return this.format(list);
  }
}
