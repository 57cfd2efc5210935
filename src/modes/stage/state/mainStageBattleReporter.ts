/*
 * Reports the course of one main stage battle to the server: kills, the end, and the health with
 * which a player quits. The base class drives it; here its reports become main stage requests, and
 * health is brought into the form that the protocol takes.
 */
import { decimalStringToLong, type Long } from '../../../base/longValue';
import type { BattleSettlementReport } from '../../../battle/sim/settlement';
import { HIGHEST_HEALTH, protocolPositiveId } from '../../admission/protocolNumbers';
import { AdmittedBattleReporter, BattleOutcome, type FormatRewards } from '../../entry/battleReporter';
import type { StageGateway } from '../../entry/stageGateway';

export class MainStageBattleReporter extends AdmittedBattleReporter<'main_stage'> {
  protected readonly tag = 'MainStageBattleReporter';
  protected readonly quitReport: BattleSettlementReport;

  constructor(
    gateway: StageGateway<'main_stage'>,
    battleId: string,
    format: FormatRewards,
    finished: () => void,
    initialMaxHp: number,
  ) {
    // The ID must survive the way to a Long and back unchanged.
    if (protocolPositiveId(decimalStringToLong(battleId), 'battle') !== battleId)
      throw new Error('Invalid battle ID');
    super(gateway, battleId, format, finished);
    // Quitting reports full health.
    this.quitReport = { outcome: 'quit', hp: initialMaxHp, maxHp: initialMaxHp };
  }

  protected reportKill(battle_id: Long, monster_id: Long) {
    return this.gateway.request('main_stage_kill_monster', { battle_id, monster_id });
  }

  protected async reportEnd(battle_id: Long, { outcome, ...health }: BattleSettlementReport) {
    // Whole numbers only: 49.8 of 100 is sent as 49.
    const hp = Math.floor(health.hp);
    const max_hp = Math.floor(health.maxHp);
    // Written as a negated whole, so that NaN is refused too.
    if (!(max_hp > 0 && max_hp <= HIGHEST_HEALTH && hp >= 0 && hp <= max_hp))
      throw new Error('Invalid settlement health');
    return this.gateway.request('main_stage_settle', { battle_id, type: BattleOutcome[outcome], hp, max_hp });
  }

  /** A lost connection is told in the words of the page to which the player goes back. */
  protected override settlementFailure(error: unknown): unknown {
    // If requireCurrent throws, its reason replaces the original error.
    try {
      this.requireCurrent();
      return error;
    } catch (reason) {
      return reason;
    }
  }
}
