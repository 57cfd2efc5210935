import type { BattleResult, Point } from '../sim/snapshot';
import type { BattleDamageOutcome, BattleDamageSource, BattleRank, BattleTeamId } from '../sim/vocabulary';

// What the battle tells the moment it happens, as far as the picture shows it.

/** A moment at which an attack or a skill shows its effect. */
export interface ActionCue {
  readonly sourceId: number;
  readonly skillId?: number;
  readonly nodeIds?: readonly number[];
  readonly effectKind?: string;
  /** `null` shows nothing; without the field, basic attacks have the common one. */
  readonly attackEffectKey?: string | null;
  readonly x: number;
  readonly y: number;
  readonly facing: number;
  readonly animationSpeed?: number;
}

export interface DamagePayload {
  readonly sourceId?: number;
  readonly targetId: number;
  readonly amount: number;
  readonly shieldAmount: number;
  readonly healthAmount: number;
  readonly critical: boolean;
  readonly sourceTag: BattleDamageSource;
  readonly skillId?: number;
  readonly castId?: number;
}

export interface SpawnPayload {
  readonly entityId: number;
  readonly position: Point;
  readonly groundY?: number;
  readonly prefabKey?: string;
  readonly modelSize?: number;
  readonly team?: BattleTeamId;
  readonly displayName?: string;
  readonly level?: number;
  readonly targetRank?: BattleRank;
}

/** Payloads by event. */
export interface BattleViewEvents {
  'combat/action-cue': ActionCue;
  'combat/teleported': { readonly entityId: number; readonly visualHeight: number };
  'skill/cast': { readonly entityId: number; readonly name: string };
  'entity/spawned': SpawnPayload;
  'combat/attacked': {
    readonly sourceId: number;
    readonly animation: string;
    readonly durationSeconds: number;
    readonly attackId: number;
    readonly animationSpeed?: number;
  };
  'combat/avoided': { readonly targetId: number; readonly outcome: BattleDamageOutcome };
  'combat/damaged': DamagePayload;
  'combat/healed': { readonly entityId: number; readonly amount: number; readonly source?: string };
  'combat/died': { readonly entityId: number };
  'entity/despawned': { readonly entityId: number };
  'battle/completed': BattleResult;
}
