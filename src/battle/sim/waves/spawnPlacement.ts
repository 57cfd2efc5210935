import { clamp } from '../../../base/clamp';
import type { SpawnBatch } from '../components';
import type { BattleDefinition, StageActorConfig, StageEntry, StageWave } from '../definition';
import { clampBattleX } from '../geometry';
import { BattleEntryKind } from '../vocabulary';
import { BATTLE_ENTRY_LANDING } from './entryLanding';
import { BATTLE_ENTRY_FLIGHT } from './entryMotion';

// All in world units.

/** How far from the hero an entry begins. */
const ENTRY_DISTANCE: Readonly<Record<BattleEntryKind, number>> = {
  [BattleEntryKind.Ground]: 800,
  [BattleEntryKind.Descend]: BATTLE_ENTRY_LANDING.descendDistance,
  [BattleEntryKind.Burrow]: 300,
  [BattleEntryKind.Fly]: BATTLE_ENTRY_FLIGHT.spawnDistance,
};
const RANGED_BURROW_DISTANCE = 600;

const entryDistance = ({ kind, ranged }: StageEntry) =>
  kind === BattleEntryKind.Burrow && ranged ? RANGED_BURROW_DISTANCE : ENTRY_DISTANCE[kind];

/** Where an enemy of a wave appears: around the hero, beyond the edge of the view, or at its own place. */
export function placeEnemy(
  config: StageActorConfig,
  batch: SpawnBatch,
  { edgeEntry }: StageWave,
  heroX: number,
  { worldWidth, infiniteHorizontal = false }: BattleDefinition,
): number {
  const { entry, spawnSide } = config;
  if (entry)
    return Math.round(
      clampBattleX(heroX + entryDistance(entry) * entry.side, worldWidth, infiniteHorizontal),
    );
  if (!edgeEntry || !spawnSide) return config.spawnX;

  const { viewportWidth, margin, spacing } = edgeEntry;
  const center = infiniteHorizontal ? heroX : clamp(heroX, viewportWidth / 2, worldWidth - viewportWidth / 2);
  const offset = viewportWidth / 2 + margin + batch.sideCounts[spawnSide]++ * spacing;
  return Math.round(spawnSide === 'left' ? center - offset : center + offset);
}
