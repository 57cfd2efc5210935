/*
 * Opens waves and lets their enemies in as time passes. Opening a wave fills the schedule kept in
 * the battle state; later calls compare it with the current tick, count down what remains and
 * spawn what is due. A separate check tells whether the hero's position allows the next wave.
 */
import { type BattleState, heroX, playerOf } from '../battleState';
import { BattlePositionComponent, COMBAT_POSITION_SCALE } from '../components';
import { stepSecondsOf } from '../definition';
import { BATTLE_RANDOM_STREAMS, SeededBattleRandom } from '../random';
import { BattleProgress, BattleTeamId } from '../vocabulary';
import { spawnActor } from './actorAssembly';
import { placeEnemy } from './spawnPlacement';
import { planSpawnBatches, pullNextBatchForward } from './spawnSchedule';

/** Opens a wave: plans when its enemies come, and brings those that come at once. */
export function spawnWave(battle: BattleState, waveIndex: number): void {
  const { schedule, stage } = battle;
  const { waves } = stage;
  const wave = waves[waveIndex];
  // Thrown before any state changes, so a wrong index leaves the battle as it was.
  if (!wave) throw new Error(`Wave ${waveIndex + 1} does not exist`);
  battle.waveIndex = waveIndex;
  battle.progress = BattleProgress.Active;
  schedule.startedAt = battle.tick;
  schedule.remaining = wave.enemies.length;
  // Mixing in the wave index gives each wave its own stagger, repeatable for the same request
  // seed. The shift turns the signed result of the XOR into an unsigned 32-bit number.
  const seed = (BATTLE_RANDOM_STREAMS.WaveStagger ^ battle.request.seed ^ waveIndex) >>> 0;
  schedule.batches = planSpawnBatches(wave, stepSecondsOf(battle.definition), new SeededBattleRandom(seed));
  // Needs the start tick, the count and the batches from above. Enemies with offset 0 therefore
  // spawn before the wave's start is announced.
  spawnDueEnemies(battle);
  battle.events.emit('wave/started', { wave: waveIndex + 1, totalWaves: waves.length });
}

/** With force, for an empty field, the next batch does not wait for its time. */
export function spawnDueEnemies(battle: BattleState, force = false): void {
  const { schedule } = battle;
  if (schedule.remaining === 0 || battle.progress !== BattleProgress.Active) return;
  const wave = battle.stage.waves[battle.waveIndex]!;
  const referenceX = heroX(battle);
  const elapsed = battle.tick - schedule.startedAt;
  if (force) pullNextBatchForward(schedule, elapsed);
  for (const batch of schedule.batches) {
    let due = batch.pending[batch.next];
    // Pending enemies are sorted by offset, so the first one not yet due ends the batch. With
    // offset 300 and an advance of 260, an enemy is due from tick 40 of the wave.
    while (due && due.offsetTicks - batch.advanceTicks <= elapsed) {
      batch.next++;
      schedule.remaining--;
      const spawnX = placeEnemy(due.config, batch, wave, referenceX, battle.definition);
      // The place goes into a fresh object, since the prepared config is frozen and may be shared
      // by several enemies.
      spawnActor(battle, { ...due.config, spawnX }, BattleTeamId.Enemy, battle.waveIndex + 1);
      due = batch.pending[batch.next];
    }
  }
}

/** Whether the hero has come far enough for the next wave. */
export function reachedNextWave(battle: BattleState): boolean {
  const advanceToX = battle.stage.waves[battle.waveIndex + 1]?.advanceToX;
  // Also true when there is no next wave.
  if (advanceToX === undefined) return true;
  const position = playerOf(battle)?.get(BattlePositionComponent);
  // Without a hero position the answer is no. The threshold is in world units and has to be scaled
  // first.
  return !!position && position.xMilli >= advanceToX * COMBAT_POSITION_SCALE;
}
