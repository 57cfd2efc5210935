import type { BattleSpawnScheduleComponent, SpawnBatch } from '../components';
import type { StageActorConfig, StageWave } from '../definition';
import type { SeededBattleRandom } from '../random';
import { BattleRank } from '../vocabulary';

/** Between two normal enemies of a batch, so that they do not appear as one. */
export const BATTLE_SPAWN_STAGGER = Object.freeze({ minSeconds: 1 / 30, maxSeconds: 0.1 });

/** Keeps times that are whole ticks from being rounded to the next one. */
const TICK_TOLERANCE = 1e-7;

const batchIndexOf = (config: StageActorConfig) => config.spawnBatchIndex ?? 1;
const isNormal = (config: StageActorConfig) => (config.targetRank ?? BattleRank.Normal) === BattleRank.Normal;

/** When each enemy of a wave appears, by batches. */
export function planSpawnBatches(
  { enemies }: StageWave,
  stepSeconds: number,
  random: SeededBattleRandom,
): SpawnBatch[] {
  const minimumGap = Math.max(1, Math.ceil(BATTLE_SPAWN_STAGGER.minSeconds / stepSeconds - TICK_TOLERANCE));
  const maximumGap = Math.max(
    minimumGap,
    Math.floor(BATTLE_SPAWN_STAGGER.maxSeconds / stepSeconds + TICK_TOLERANCE),
  );
  const ordered = [...enemies].sort(
    (a, b) => batchIndexOf(a) - batchIndexOf(b) || (a.spawnOffsetMs ?? 0) - (b.spawnOffsetMs ?? 0),
  );
  return [...new Set(ordered.map(batchIndexOf))].map((index) => {
    let previousNormal: number | undefined;
    const pending = ordered
      .filter((config) => batchIndexOf(config) === index)
      .map((config) => {
        let offsetTicks = Math.ceil((config.spawnOffsetMs ?? 0) / (1000 * stepSeconds) - TICK_TOLERANCE);
        if (isNormal(config)) {
          if (previousNormal !== undefined)
            offsetTicks = Math.max(
              offsetTicks,
              previousNormal + random.nextIntInclusive(minimumGap, maximumGap),
            );
          previousNormal = offsetTicks;
        }
        // Rounding 0 ms down from just below gives -0.
        return { config, offsetTicks: offsetTicks + 0 };
      })
      .sort((a, b) => a.offsetTicks - b.offsetTicks);
    return { index, pending, next: 0, advanceTicks: 0, sideCounts: { left: 0, right: 0 } };
  });
}

/**
 * Brings the next batch forward so that its first enemy is due now. The first batch keeps its times, and
 * so does every batch while one is only partly there.
 */
export function pullNextBatchForward({ batches }: BattleSpawnScheduleComponent, elapsedTicks: number): void {
  const partlySpawned = batches.some(({ next, pending }) => next > 0 && next < pending.length);
  const index = batches.findIndex(({ next, pending }) => next < pending.length);
  const batch = batches[index];
  if (index < 1 || !batch || partlySpawned) return;
  batch.advanceTicks = Math.max(0, batch.pending[0]!.offsetTicks - elapsedTicks);
}
