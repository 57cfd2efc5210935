import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
  type Facing,
} from '../../sim/components';
import type { CombatantState, FormulaDamageRequest } from '../../sim/damage/damageTypes';
import { grounded, pointAt } from '../../sim/geometry';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext, SkillDamageSlot } from '../../sim/tickContext';
import {
  BattleSkillExecutor,
  type BattleTeamId,
  type BattleVisual,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import type { SkillCastContext, SkillReleaseOrigin } from './skillComponents';
import { skillAirHitChance, skillDamageRequest } from './skillExecution';
import type { SkillPlan, SkillPlanOperation } from './skillPlans';

/** Something that a skill does in space over several ticks. */
export interface SpatialJob {
  readonly id: number;
  /** The caster; for a forced move the actor that is moved. */
  readonly sourceId: number;
  readonly team: BattleTeamId;
  readonly skill: SkillPlan;
  readonly cast: SkillCastContext;
  startTick: number;
  x: number;
  y: number;
  readonly groundY: number;
  readonly facing: Facing;
  /** Whom it has hit already. */
  readonly hits: Set<number>;
  /** The caster at the launch, for what flies on without it. */
  readonly snapshot?: CombatantState;
}

/** Flies on whatever becomes of its caster. */
export interface FlightBase extends SpatialJob {
  readonly snapshot: CombatantState;
  readonly originX: number;
  readonly originY: number;
  readonly width: number;
  readonly height: number;
}

/** An even movement along the ground. */
export interface SlideMotion extends SpatialJob {
  originX: number;
  endX: number;
  duration: number;
}

/** Where a motion has brought its actor, and how much of it is done. */
export interface MotionStep {
  readonly progress: number;
  readonly x: number;
  readonly airborneHeight: number;
  readonly facing?: Facing;
}

const IMPACT_VIEW_MS = 250;

/** Nothing in space takes less than a tick. */
export const spatialTicks = (context: BattleTickContext, ms: number): number =>
  Math.max(1, wholeTicks(ms, context.ticksPerSecond));

/** Tells the presentation to show the skill at this point. */
export function emitSkillCue(context: BattleTickContext, job: SpatialJob, x: number, y: number): void {
  context.events.emit('combat/action-cue', {
    sourceId: job.sourceId,
    skillId: job.skill.config.id,
    nodeIds: job.skill.nodeIds,
    ...pointAt(x, y),
    facing: job.facing,
  });
}

/** Queues a hit. An airborne target may evade what strikes the ground. */
export function queueSpatialDamage(
  context: BattleTickContext,
  job: SpatialJob,
  target: Entity,
  slot: SkillDamageSlot,
  operation?: SkillPlanOperation,
): void {
  const { skill } = job;
  const { key } = skill.config.executor;
  const isAirborne = !grounded(target);
  let request: FormulaDamageRequest = skillDamageRequest(
    skill,
    operation,
    isAirborne && key === BattleSkillExecutor.Parabolic,
  );
  if (isAirborne && (slot === 'fissure' || (slot === 'impact' && key === BattleSkillExecutor.Hammer)))
    request = { ...request, missChanceBasisPoints: COMBAT_PERCENT_SCALE - skillAirHitChance(skill, slot) };
  context.pendingDamage.push({
    sourceEntityId: job.sourceId,
    targetEntityId: target.id,
    skill,
    castContext: job.cast,
    skillSlot: slot,
    sourceSnapshot: job.snapshot,
    request,
  });
}

/** What motions, flights and bursts share: one row of ids, and the bursts that are still shown. */
export class SpatialJobs {
  private sequence = 0;
  private impacts: { readonly until: number; readonly view: BattleEffectSnapshot }[] = [];

  nextId(): number {
    return ++this.sequence;
  }

  create(
    context: BattleTickContext,
    entity: Entity,
    skill: SkillPlan,
    cast: SkillCastContext,
    origin?: SkillReleaseOrigin,
  ): SpatialJob {
    const position = entity.need(BattlePositionComponent);
    return {
      id: this.nextId(),
      sourceId: entity.id,
      team: entity.need(BattleActorComponent).team,
      skill,
      cast,
      startTick: context.frame.tick,
      x: origin?.xMilli ?? position.xMilli,
      y: origin?.yMilli ?? position.yMilli,
      groundY: origin?.groundYMilli ?? entity.need(BattleBodyComponent).groundYMilli,
      facing: origin?.facing ?? position.facing,
      hits: new Set(),
    };
  }

  get impactCount(): number {
    return this.impacts.length;
  }

  showImpact(context: BattleTickContext, view: Omit<BattleEffectSnapshot, 'id'>): void {
    this.impacts.push({
      until: context.frame.tick + spatialTicks(context, IMPACT_VIEW_MS),
      view: { id: this.nextId(), ...view },
    });
  }

  /** An area that the skill has just struck. */
  showArea(
    context: BattleTickContext,
    job: SpatialJob,
    kind: BattleVisual,
    x: number,
    y: number,
    width: number,
    height: number,
  ): void {
    this.showImpact(context, {
      kind,
      sourceId: job.sourceId,
      skillId: job.skill.config.id,
      nodeIds: job.skill.nodeIds,
      ...pointAt(x, y),
      width: width / COMBAT_POSITION_SCALE,
      height: height / COMBAT_POSITION_SCALE,
      facing: job.facing,
      damageType: skillDamageRequest(job.skill).damageType,
    });
  }

  dropPastImpacts(tick: number): void {
    if (this.impacts.some(({ until }) => until <= tick))
      this.impacts = this.impacts.filter(({ until }) => until > tick);
  }

  views(): BattleEffectSnapshot[] {
    return this.impacts.map(({ view }) => view);
  }

  /** The ids go on. */
  clear(): void {
    this.impacts = [];
  }
}
