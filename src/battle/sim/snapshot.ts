/*
 * Types for the read-only record of a battle at one tick, with entities, effects, progress and an
 * optional result. The session takes it from its world and hands it to the presentation to draw.
 * Because the session gives the same record to several callers between ticks, the fields are
 * readonly. Lengths of time come partly in ticks and partly in seconds, and the field name tells
 * which.
 */
import type { ArcaneSlotView } from '../rules/arcanes/arcaneComponents';
import type { BattleMotionKind, Facing } from './components';
import {
  type BattleActionPhase,
  type BattleDamage,
  type BattleProgress,
  type BattleRank,
  BattleTeamId,
  type BattleVisual,
} from './vocabulary';

// Positions and sizes are world units. A field that does not apply is undefined.

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface BattleResult {
  readonly outcome: 'victory' | 'defeat';
  /**
   * Optional, so a reader of the result must cope without it.
   */
  readonly playerHealth?: { readonly hp: number; readonly maxHp: number };
  readonly tick: number;
  readonly payload: { readonly stageId: number; readonly completedWave: number };
}

export interface BattleProgressSnapshot {
  readonly stageId: number;
  readonly stageTitle: string;
  /** Counted from 1. */
  readonly currentWave: number;
  readonly totalWaves: number;
  readonly remainingEnemies: number;
  readonly completionRatio: number;
  readonly state: BattleProgress;
  readonly autoEnabled: boolean;
}

/** A projectile, an area or a falling thing. */
export interface BattleEffectSnapshot {
  /** Unique among the effects of one snapshot. */
  readonly id: number;
  readonly kind: BattleVisual | 'charge';
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly facing: number;
  readonly damageType: BattleDamage;
  readonly sourceId?: number;
  readonly skillId?: number;
  readonly nodeIds?: readonly number[];
  readonly effectKey?: string;
  readonly elapsedSeconds?: number;
  readonly groundY?: number;
  readonly travelProgress?: number;
  readonly travelAngleDegrees?: number;
}

export interface BasicAttackSnapshot {
  readonly id: number;
  readonly animation: string;
  readonly animationSpeed: number;
  /**
   * Time since the swing's start tick; 6 ticks at 30 ticks a second give 0.2.
   */
  readonly elapsedSeconds: number;
  readonly durationSeconds: number;
}

export interface SkillActionSnapshot {
  readonly id: number;
  /** The current clip; its times are those of the clip too. */
  readonly animation: string;
  readonly animationSpeed: number;
  readonly skillId?: number;
  readonly nodeIds?: readonly number[];
  /**
   * Runs across all clips and counts animation time, so it grows with animationSpeed: 0.2 real
   * seconds at speed 2 give 0.4 here, while elapsedSeconds counts 0.2.
   */
  readonly totalElapsedSeconds: number;
  readonly elapsedSeconds: number;
  readonly durationSeconds: number;
  /**
   * The action's own offset plus the index of the current clip, so it need not start at 0.
   */
  readonly segmentIndex: number;
  readonly phaseIndex: BattleActionPhase;
}

export interface SkillSlotSnapshot {
  readonly id: number;
  readonly name: string;
  readonly icon: string;
  readonly level: number;
  /**
   * What is left of the cooldown, 0 once the skill is ready; totalCooldownTicks is the full length
   * from the config.
   */
  readonly cooldownTicks: number;
  readonly totalCooldownTicks: number;
  /** Counted from 1; absent for skills that nobody asked for. */
  readonly pendingOrder?: number;
}

export interface BuffSnapshot {
  readonly id: number;
  readonly name: string;
  readonly runtimeName: string;
  readonly negative: boolean;
  readonly effect: string;
  /**
   * In seconds, unlike remainingTicks below.
   */
  readonly elapsedSeconds: number;
  /** Absent for permanent buffs. */
  readonly remainingTicks?: number;
}

export interface BattleEntitySnapshot {
  readonly actionRateBasisPoints: number;
  readonly id: number;
  readonly position: Point;
  /**
   * The ground height of the entity's body, or the height of its position when it has no body.
   */
  readonly groundY: number;
  /**
   * Together with position and the interpolationAlpha handed to render, this allows drawing
   * between two ticks.
   */
  readonly previousPosition: Point;
  readonly facing: Facing;
  readonly moving: boolean;
  readonly movementSpeed: number;
  readonly motionKind?: BattleMotionKind;
  readonly basicAttack?: BasicAttackSnapshot;
  readonly skillAction?: SkillActionSnapshot;
  readonly hp: number;
  readonly maxHp: number;
  readonly shield: number;
  readonly team: BattleTeamId;
  readonly displayName: string;
  readonly prefabKey: string;
  readonly modelSize: number;
  readonly level: number;
  readonly targetRank: BattleRank;
  /**
   * Undefined when there is no target; the component's null is not passed on.
   */
  readonly targetId?: number;
  /**
   * Team and target rank come first, then the move kind if there is one, then 'summon' and
   * 'airborne' where they hold.
   */
  readonly tags: readonly string[];
  /** Clones only. */
  readonly ownerId?: number;
  readonly summon?: {
    readonly skillId: number;
    readonly nodeIds: readonly number[];
    readonly formationProgress: number;
  };
  /**
   * Undefined in battles that supply no lookup for arcanes.
   */
  readonly arcanes?: readonly ArcaneSlotView[];
  readonly skills?: readonly SkillSlotSnapshot[];
  readonly buffs?: readonly BuffSnapshot[];
}

export interface BattleSnapshot {
  readonly battleId: string;
  readonly tick: number;
  /** In ascending id. */
  readonly entities: readonly BattleEntitySnapshot[];
  readonly effects: readonly BattleEffectSnapshot[];
  readonly progress: BattleProgressSnapshot;
  readonly result?: BattleResult;
}

/** Clones carry an owner and are never the hero. */
export const heroOf = (entities: readonly BattleEntitySnapshot[]): BattleEntitySnapshot | undefined =>
  entities.find(({ team, ownerId }) => team === BattleTeamId.Player && ownerId === undefined);
