/*
 * Decides when a wave or the whole battle is over, keeps the hero's last health for the result,
 * and sums up the progress for snapshots. The functions share the BattleState they are given; of
 * them only advanceBattleProgress moves it from Active to Waiting, and it hands the outcome to its
 * caller without storing it.
 */
import { clamp } from '../../base/clamp';
import { healByShare } from '../rules/buffs/buffs';
import { BattleBuildComponent } from '../rules/loadout/build';
import {
  arcaneDropContext,
  type BattleState,
  isPlayerAlive,
  livingEnemyCount,
  playerOf,
} from './battleState';
import { BattleHealthComponent, BattlePlayerControlComponent } from './components';
import type { BattleEntitySnapshot, BattleProgressSnapshot, BattleResult } from './snapshot';
import { BattleProgress, BattleTeamId } from './vocabulary';
import { spawnDueEnemies } from './waves/waves';

/** Judges the field at the end of a tick; gives the outcome when the battle is over. */
export function advanceBattleProgress(battle: BattleState): BattleResult['outcome'] | undefined {
  // Looked at first, so a hero who falls together with the last enemy has lost.
  if (!isPlayerAlive(battle)) return 'defeat';
  if (battle.progress !== BattleProgress.Active || livingEnemyCount(battle) > 0) return undefined;
  if (battle.schedule.remaining > 0) {
    spawnDueEnemies(battle, true);
    return undefined;
  }
  const wave = battle.waveIndex + 1;
  const totalWaves = battle.stage.waves.length;
  battle.events.emit('wave/completed', { wave, totalWaves });
  if (wave === totalWaves) return 'victory';
  // Whoever heard of the wave may have ended the battle.
  const player = playerOf(battle);
  if (player) battle.arcanes?.grantWave(player, battle.tick, battle.events, wave, arcaneDropContext(battle));
  // Waiting keeps the next tick from completing the same wave again.
  battle.progress = BattleProgress.Waiting;
  battle.nextWaveTick = battle.tick + battle.stage.interWaveDelayTicks;
  return undefined;
}

/**
 * Does nothing once the hero has left the scene, so the last values stay.
 */
export function recordTerminalHealth(battle: BattleState): void {
  const health = playerOf(battle)?.get(BattleHealthComponent);
  if (!health) return;
  const hp = Math.max(0, health.currentHealth);
  const { terminalHealth } = battle;
  if (terminalHealth?.hp !== hp || terminalHealth.maxHp !== health.maxHealth)
    battle.terminalHealth = { hp, maxHp: health.maxHealth };
}

export function healVictor(battle: BattleState): void {
  const player = playerOf(battle);
  const health = player?.get(BattleHealthComponent);
  // A hero without health is not brought back by the victory.
  if (!player || !health || health.currentHealth <= 0) return;
  healByShare(
    player,
    player.get(BattleBuildComponent)?.compiled.victoryHealingBasisPoints ?? 0,
    battle.events,
  );
  battle.terminalHealth = { hp: health.currentHealth, maxHp: health.maxHealth };
}

/**
 * With waves of 4 and 6 enemies, the second one open, 2 of it unspawned and 3 alive, the ratio is
 * (10 - 2 - 3) / 10 = 0.5. Before the first wave nothing is opened and it is 0.
 */
export function snapshotProgress(
  battle: BattleState,
  entities: readonly BattleEntitySnapshot[],
): BattleProgressSnapshot {
  const { stage, definition, waveIndex } = battle;
  let total = 0;
  let opened = 0;
  stage.waves.forEach((wave, index) => {
    total += wave.enemies.length;
    if (index <= waveIndex) opened += wave.enemies.length;
  });
  const unspawned = battle.schedule.remaining;
  // Summoned enemies have an owner and are left out, as the totals of the waves do not contain
  // them; remainingEnemies does count them.
  const alive = entities.filter(
    ({ team, ownerId, hp }) => team === BattleTeamId.Enemy && ownerId === undefined && hp > 0,
  ).length;
  return {
    stageId: definition.stageId,
    stageTitle: stage.stageTitle,
    currentWave: Math.max(1, waveIndex + 1),
    totalWaves: stage.waves.length,
    remainingEnemies: livingEnemyCount(battle),
    completionRatio: total > 0 ? clamp((opened - unspawned - alive) / total, 0, 1) : 0,
    state: battle.progress,
    autoEnabled: playerOf(battle)?.get(BattlePlayerControlComponent)?.autoSkillEnabled ?? false,
  };
}
