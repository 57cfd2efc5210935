import type { Entity, EntityScene } from '../../engine/entities';
import type { CombatantState, DamageResolution } from '../sim/damageTypes';
import type { BattleEventBus } from '../sim/eventBus';
import type { BattleEffectSnapshot } from '../sim/snapshot';
import type { BattleTickContext, PendingDamage } from '../sim/tickContext';
import type { ArcaneDropContext, ArcaneSlotView } from './arcaneComponents';
import type { BattleBuild } from './build';
import type { CombatConfig } from './combatConfig';

/** Lengths are world units. */
export const ARCANE_DROP_TIMING = Object.freeze({
  distanceAhead: 120,
  collectDelayMs: 500,
  startingIntervalMs: 500,
  extraDelayMs: 150,
});

export declare class BattleArcaneSystem {
  /** The seed is that of the arcane stream. */
  constructor(config: CombatConfig, ticksPerSecond: number, seed: number);
  configureActor(entity: Entity, loadout: readonly number[], build?: BattleBuild): void;
  grantStarting(entity: Entity, tick: number, events: BattleEventBus, context?: ArcaneDropContext): void;
  grantWave(
    entity: Entity,
    tick: number,
    events: BattleEventBus,
    wave?: number,
    context?: ArcaneDropContext,
  ): void;
  update(context: BattleTickContext): void;
  afterDamage(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void;
  snapshot(entity: Entity, tick: number): ArcaneSlotView[];
  effects(scene?: EntityScene): BattleEffectSnapshot[];
  finish(scene: EntityScene): void;
}
