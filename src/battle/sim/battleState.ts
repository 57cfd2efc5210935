import type { Entity, EntityScene } from '../../engine/entities';
import type { ArcaneDropContext } from '../rules/arcanes/arcaneComponents';
import { ARCANE_DROP_TIMING } from '../rules/arcanes/arcaneDrops';
import type { BattleArcaneSystem } from '../rules/arcanes/arcanes';
import type { BattleMechanismSystem } from '../rules/reactions/triggers';
import type { BattleSkillSystem } from '../rules/skills/skillCasting';
import {
  BattleActorComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  type BattleSpawnScheduleComponent,
  COMBAT_POSITION_SCALE,
} from './components';
import type { CombatFormulaPorts } from './damage/damageTypes';
import type { PendingDamageQueue } from './damage/pendingDamageQueue';
import type { BattleDefinition, SideScrollStageConfig } from './definition';
import type { BattleEventBus } from './eventBus';
import { isLivingActor } from './health';
import type { BattleRequest } from './ports';
import type { SeededBattleRandom } from './random';
import type { BattleResult } from './snapshot';
import { type BattleProgress, BattleTeamId } from './vocabulary';

/** Everything that one battle consists of; a world between battles has none. */
export interface BattleState {
  readonly request: BattleRequest;
  readonly definition: BattleDefinition;
  /** The definition's stage, with every actor checked and frozen. */
  readonly stage: SideScrollStageConfig;
  readonly scene: EntityScene;
  readonly events: BattleEventBus;
  readonly formulaPorts: CombatFormulaPorts;
  readonly flightRandom: SeededBattleRandom;
  readonly pendingDamage: PendingDamageQueue;
  readonly mechanisms: BattleMechanismSystem;
  /** Both only in battles with skills. */
  readonly skills?: BattleSkillSystem;
  readonly arcanes?: BattleArcaneSystem;

  /** On the hero, but needed beyond its death. */
  readonly schedule: BattleSpawnScheduleComponent;

  playerId: number | null;
  tick: number;
  /** Counted from 0; -1 before the first wave. */
  waveIndex: number;
  progress: BattleProgress;
  nextWaveTick: number;
  /** 0 until the first tick has told it. */
  ticksPerSecond: number;
  /** The hero's, as last recorded; after its death too. */
  terminalHealth?: { readonly hp: number; readonly maxHp: number };
  result?: BattleResult;
}

export const playerOf = ({ scene, playerId }: BattleState): Entity | undefined =>
  scene.findEntityById(playerId);

/** In world units; before the hero is there, where it will be. */
export function heroX(battle: BattleState): number {
  const position = playerOf(battle)?.get(BattlePositionComponent);
  return position ? position.xMilli / COMBAT_POSITION_SCALE : battle.stage.player.spawnX;
}

export const isPlayerAlive = (battle: BattleState): boolean => isLivingActor(playerOf(battle));

/** Summoned enemies count too. */
export const livingEnemyCount = ({ scene }: BattleState): number =>
  scene
    .queryAll(BattleActorComponent, BattleHealthComponent)
    .filter(
      (entity) => entity.need(BattleActorComponent).team === BattleTeamId.Enemy && isLivingActor(entity),
    ).length;

export const arcaneDropContext = ({ scene, definition, stage }: BattleState): ArcaneDropContext => ({
  scene,
  distanceAhead: stage.arcanePickup?.distanceAhead ?? ARCANE_DROP_TIMING.distanceAhead,
  collectDelayMs: stage.arcanePickup?.collectDelayMs ?? ARCANE_DROP_TIMING.collectDelayMs,
  worldWidth: definition.worldWidth,
  infiniteHorizontal: definition.infiniteHorizontal ?? false,
});
