import { componentSlot } from '../../../engine/entities';
import type { Facing } from '../../sim/components';
import type { ActionTimeline } from '../../sim/definition';
import type { LeapLandingPlan } from '../../sim/geometry';
import type { BattleActionPhase, BattleRangeMetric } from '../../sim/vocabulary';
import type { SkillPlan } from './skillPlans';

/** How far a skill reaches and between which points that is measured. */
export interface SkillRangeSpec {
  readonly metric: BattleRangeMetric;
  /** −1: nothing is ever in range. */
  readonly maximumMilli: number;
}

/** A skill plan on its caster, with the timing of its animation. */
export interface BattleSkill extends SkillPlan {
  readonly action: ActionTimeline;
}

/** Identifies one cast. Its pull happens once, whatever releases the cast goes on to make. */
export interface SkillCastContext {
  readonly id: number;
  pulled: boolean;
}

/** Where a target stood when the cast was committed. */
export interface SkillCastTarget {
  readonly id: number;
  readonly xMilli: number;
  readonly yMilli: number;
  readonly groundYMilli: number;
  /** Leaps only. */
  readonly leapLanding?: LeapLandingPlan;
}

/** The caster's place when a delayed release was granted. */
export interface SkillReleaseOrigin {
  readonly xMilli: number;
  readonly yMilli: number;
  readonly groundYMilli: number;
  readonly facing: Facing;
}

/** The running skill action. The action clock stretches it when the actor is slowed. */
export interface SkillActionState {
  /** The cast id. */
  id: number;
  animation: string;
  durationMs: number;
  clips?: ActionTimeline['clips'];
  skillId?: number;
  nodeIds?: readonly number[];
  /** A fraction after a rate change. */
  startedAt: number;
  endsAt: number;
  animationSpeed: number;
  phaseIndex: BattleActionPhase;
  /** The action stays after its end until its cast is over. */
  holdAtEnd: boolean;
  segmentOffset: number;
  invincible?: boolean;
}

/** Ticks and offsets are real numbers after a rate change and are compared as they are. */
export interface SkillCastState {
  readonly skill: BattleSkill;
  /** A granted repeat: no cooldown, no further repeat. */
  readonly repeated: boolean;
  readonly manual: boolean;
  /** The caster's own id when the cast has no target. */
  readonly targetId: number;
  nextTick: number;
  hitsLeft: number;
  readonly castId: number;
  readonly targets: readonly SkillCastTarget[];
  startedAt: number;
  animationStarted: boolean;
  hitOffsets: number[];
  hitIndex: number;
  dispatched: boolean;
  readonly context: SkillCastContext;
  /** A leap or charge, over when its motion ends. */
  readonly spatial: boolean;
  summonPrepared: boolean;
}

export interface SkillRequest {
  readonly skillId: number;
  readonly targetId?: number;
}

interface RepeatRelease {
  readonly skillId: number;
  readonly manual: boolean;
}

interface DelayedRelease {
  readonly dueTick: number;
  readonly skill: BattleSkill;
  readonly targets: readonly SkillCastTarget[];
  readonly origin: SkillReleaseOrigin;
  readonly context: SkillCastContext;
}

export class BattleSkillsComponent {
  static readonly slot = componentSlot('tavik.combat.skills');

  readonly cooldownUntil = new Map<number, number>();
  /** What the player asked for, in order. */
  pending: SkillRequest[] = [];
  repeatReleases: RepeatRelease[] = [];
  delayedReleases: DelayedRelease[] = [];
  /** The target and range that the actor walks into before it casts. */
  approach: ({ readonly targetId: number } & SkillRangeSpec) | null = null;
  /** No cast, step or swing before this tick. */
  lockedUntil = 0;
  action: SkillActionState | null = null;
  cast: SkillCastState | null = null;

  /** The plans stand in the order in which they are cast automatically. */
  constructor(readonly skills: readonly BattleSkill[]) {}
}
