/*
 * Declares the types of the skill system as a battle session sees it: commands go in through
 * `enqueue`, the hooks take the context of the tick, and `effects` gives snapshots out. Being a
 * `declare class`, it emits nothing at run time.
 */
import type { Entity } from '../../engine/entities';
import type { CombatantState, DamageResolution } from '../sim/damageTypes';
import type { StageActorConfig } from '../sim/definition';
import type { BattleEventBus } from '../sim/eventBus';
import type { BattleCommand } from '../sim/session';
import type { BattleEffectSnapshot } from '../sim/snapshot';
import type { BattleTickContext, PendingDamage } from '../sim/tickContext';
import type { CombatConfig } from './combatConfig';

export declare class BattleSkillSystem {
  constructor(config: CombatConfig, ticksPerSecond: number);
  /**
   * `fresh` and `tick` may be left out, so an implementation has to cope with both being
   * undefined.
   */
  configureActor(
    entity: Entity,
    config: StageActorConfig,
    events: BattleEventBus,
    fresh?: boolean,
    tick?: number,
  ): void;
  enqueue(command: BattleCommand): void;
  beforeTick(context: BattleTickContext): void;
  update(context: BattleTickContext): void;
  afterDamage(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void;
  afterTick(context: BattleTickContext): void;
  finish(context: BattleTickContext): void;
  effects(): BattleEffectSnapshot[];
  ticks(ms: number): number;
}
