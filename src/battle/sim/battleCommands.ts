/*
 * Carries out one player command on the running battle: it changes the hero's control component at
 * once, hands skill commands to the skill system, or refuses. The function returns nothing, so a
 * refusal shows only as a command/rejected event that carries the command's sequence.
 */
import { clamp } from '../../base/clamp';
import type { BattleState } from './battleState';
import { BattlePlayerControlComponent } from './components';
import type { BattleCommand } from './ports';
import { BattleCommandType } from './vocabulary';

/** Does what the player asks of the hero, or says why not. */
export function applyBattleCommand(battle: BattleState, command: BattleCommand): void {
  const { payload, actorId } = command;
  const control = battle.scene.findEntityById(actorId)?.get(BattlePlayerControlComponent);
  // Having a control component is not enough; the id must also be that of the battle's hero.
  if (!control || actorId !== battle.playerId) {
    rejectCommand(battle, command, 'actor-is-not-the-local-player');
    return;
  }
  switch (payload.type) {
    case BattleCommandType.SetAuto:
      control.autoSkillEnabled = payload.enabled;
      battle.events.emit('control/auto-changed', { entityId: actorId, enabled: control.autoSkillEnabled });
      break;
    case BattleCommandType.Move:
      control.manualMoveAxis = clamp(payload.axis, -1, 1);
      break;
    case BattleCommandType.Interact:
      rejectCommand(battle, command, 'interaction-is-not-supported-in-battle');
      break;
    case BattleCommandType.CastSkill:
    case BattleCommandType.TogglePendingSkill:
    case BattleCommandType.CancelPendingSkill:
      // Skill commands are only queued here, whole and unchecked; a battle without skills refuses
      // them.
      if (battle.skills) battle.skills.enqueue(command);
      else rejectCommand(battle, command, 'skills-are-not-enabled-in-the-minimum-chain');
      break;
  }
}

function rejectCommand({ events }: BattleState, { sequence, actorId }: BattleCommand, reason: string): void {
  events.emit('command/rejected', { sequence, actorId, reason });
}
