import type { Entity, EntityScene } from '../../engine/entities';
import type { BattleMechanismSystem } from '../rules/reactions/triggers';
import type { SkillCastContext } from '../rules/skills/skillComponents';
import type { SkillPlan } from '../rules/skills/skillPlans';
import type { BattleFrame } from './battleClock';
import type {
  CombatantState,
  CombatFormulaPorts,
  DamageRequest,
  DamageResolution,
} from './damage/damageTypes';
import type { PendingDamageQueue } from './damage/pendingDamageQueue';
import type { StageActorConfig } from './definition';
import type { BattleEventBus } from './eventBus';
import type { BattleTeamId } from './vocabulary';

export type SkillDamageSlot = 'primary' | 'arcane' | 'charge' | 'projectile' | 'wave' | 'fissure' | 'impact';

/** One queued hit. */
export interface PendingDamage {
  readonly sourceEntityId: number;
  readonly targetEntityId: number;
  readonly request: DamageRequest;
  /** The attacker as it was when the hit was made; lets the hit land after it has died or changed. */
  readonly sourceSnapshot?: CombatantState;
  readonly rangedBasicAttack?: boolean;
  readonly skill?: SkillPlan;
  readonly skillSlot?: SkillDamageSlot;
  readonly castContext?: SkillCastContext;
  /** 0 (or absent) for direct hits, one more for each hit that follows from another. */
  readonly procDepth?: number;
  readonly hitKnockback?: {
    readonly distance: number;
    readonly skill: SkillPlan;
    readonly cast: SkillCastContext;
  };
}

/** What every system of one tick shares; nobody keeps it for longer. */
export interface BattleTickContext {
  readonly mechanisms: BattleMechanismSystem;
  readonly scene: EntityScene;
  readonly frame: BattleFrame;
  readonly ticksPerSecond: number;
  readonly worldWidthMilli: number;
  readonly infiniteHorizontal: boolean;
  readonly events: BattleEventBus;
  readonly formulaPorts: CombatFormulaPorts;
  /** Producers push; only the damage step takes. */
  readonly pendingDamage: PendingDamageQueue;
  /** Lets skills, then arcanes follow up a resolved hit. */
  readonly afterDamage: (
    entry: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ) => void;
  /** Adds an actor in the middle of the battle: not the hero, no member of a wave. */
  readonly spawnActor: (config: StageActorConfig, team: BattleTeamId) => Entity;
}
