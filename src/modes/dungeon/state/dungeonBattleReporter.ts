/*
 * Sends the kills and the end of a dungeon battle through the mode's gateway, one request for each
 * report handed to it.
 */
import type { Long } from '../../../base/longValue';
import type { BattleSettlementReport } from '../../../battle/sim/settlement';
import { AdmittedBattleReporter, BattleOutcome } from '../../entry/battleReporter';

export class DungeonBattleReporter extends AdmittedBattleReporter<'dungeon'> {
  protected readonly tag = 'DungeonBattleReporter';
  /**
   * Health is zero because reportEnd sends nothing but the outcome.
   */
  protected readonly quitReport: BattleSettlementReport = { outcome: 'quit', hp: 0, maxHp: 0 };

  protected reportKill(battle_id: Long, monster_id: Long) {
    return this.gateway.request('dungeon_kill_monster', { battle_id, monster_id });
  }

  /** Only the outcome counts here, not the health that is left. */
  protected reportEnd(battle_id: Long, { outcome }: BattleSettlementReport) {
    // The outcome's name is translated into the number the server expects.
    return this.gateway.request('dungeon_settle', { battle_id, type: BattleOutcome[outcome] });
  }
}
