/*
 * Plans a leap, moves the leaper along it and strikes where the target stood. createLeap fixes
 * times, end and height at the start, and step then turns the running action into a position for
 * each tick. At the top, step starts the descent action and puts the leap on the pending list,
 * which update watches until the strike is due. The action must keep the cast's id throughout,
 * because both step and update give the leap up when it differs. Times are in milliseconds of
 * animation, lengths in thousandths of a world unit.
 */
import type { Entity } from '../../../engine/entities';
import { battleAnimationEventTicks, startBattleSkillAction } from '../../sim/attack/actionClock';
import { BattleBodyComponent, BattleMotionComponent, COMBAT_POSITION_SCALE } from '../../sim/components';
import type { ActionTimeline } from '../../sim/definition';
import { areaHit, clampBattleX, clearLeapLandingX, facingTo, hostiles, pointAt } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleTickContext } from '../../sim/tickContext';
import {
  BattleAction,
  BattleActionPhase,
  BattleDisplacement,
  BattleSkillOperation,
  BattleVisual,
} from '../../sim/vocabulary';
import { actionBlocked } from '../buffs/buffs';
import {
  type BattleSkill,
  BattleSkillsComponent,
  type SkillActionState,
  type SkillCastTarget,
} from './skillComponents';
import { modifiedValue, operationsOf, PVE_SKILL_TIMING, skillAirHitChance } from './skillExecution';
import { skillOperationValue } from './skillPlans';
import {
  emitSkillCue,
  type MotionStep,
  queueSpatialDamage,
  type SpatialJob,
  type SpatialJobs,
} from './spatialJobs';

const LANDING_GAP = PVE_SKILL_TIMING.leapLandingGap * COMBAT_POSITION_SCALE;
/**
 * The area test takes a full width, hence twice the radius.
 */
const IMPACT_WIDTH = 2 * PVE_SKILL_TIMING.leapImpactRadius * COMBAT_POSITION_SCALE;
const IMPACT_HEIGHT = 100 * COMBAT_POSITION_SCALE;

/** The cast animation carries the leaper up, the descent animation down. */
export interface LeapMotion extends SpatialJob {
  readonly kind: typeof BattleDisplacement.Leap;
  readonly originX: number;
  /**
   * The planned landing point, which step may still shift while the leap runs.
   */
  readonly endX: number;
  /** Where the target stood. */
  readonly impactX: number;
  /**
   * Time in the cast animation before the feet leave the ground.
   */
  readonly takeoffMs: number;
  readonly ascentMs: number;
  readonly descentMs: number;
  readonly descent: ActionTimeline;
  /**
   * Height at the top of the arc, above the ground.
   */
  readonly heightMilli: number;
}

/**
 * A timeline without hit times counts as striking at its very end.
 */
const hitMsOf = (timeline: ActionTimeline) => timeline.hitTimesMs?.[0] ?? timeline.durationMs;

export function createLeap(
  context: BattleTickContext,
  caster: Entity,
  skill: BattleSkill,
  target: SkillCastTarget,
  job: SpatialJob,
): LeapMotion {
  const { leapLanding } = target;
  const { action } = skill;
  // Thrown before anything is registered, so a failed leap leaves no motion behind.
  if (!leapLanding) throw new Error('Leap requires a committed landing plan');
  if (!action) throw new Error('Leap requires resolved action timing');
  // One tick is the least that either half may last: 50 ms at 20 ticks a second. It also keeps the
  // divisions by these times away from zero.
  const shortestMs = 1000 / context.ticksPerSecond;
  // Without a landing animation the cast animation is played again for the way down.
  const descent = action.landingAction ?? action;
  const takeoffMs = action.hitTimesMs?.[0] ?? 0;
  const ascentMs = Math.max(action.durationMs - takeoffMs, shortestMs);
  const descentMs = Math.max(hitMsOf(descent), shortestMs);
  const endX = clampBattleX(leapLanding.xMilli, context.worldWidthMilli, context.infiniteHorizontal);
  // At least the width of the leaper's body, so that a leap on the spot still rises.
  const span = Math.max(Math.abs(endX - job.x), 2 * caster.need(BattleBodyComponent).halfWidthMilli);
  // The height is the peak of a parabola with the given launch slope, which is slope × rising
  // distance / 2. With a span of 400, 300 ms up and 100 ms down, the rise covers 300, so the peak
  // is slope × 150.
  return {
    ...job,
    kind: BattleDisplacement.Leap,
    facing: leapLanding.facing,
    originX: job.x,
    endX,
    impactX: leapLanding.impactXMilli,
    takeoffMs,
    ascentMs,
    descentMs,
    descent,
    heightMilli: Math.round(
      (span * PVE_SKILL_TIMING.leapLaunchSlope * ascentMs) / (2 * (ascentMs + descentMs)),
    ),
  };
}

/** How much of the ascent or descent the running action has played. */
function playedShare(context: BattleTickContext, leap: LeapMotion, action: SkillActionState): number {
  const { tick } = context.frame;
  const { ticksPerSecond } = context;
  // Animation time, not battle time: 6 ticks at 30 a second and speed 1.5 are 300 ms. With a
  // takeoff of 100 and an ascent of 400, that is a share of 0.5.
  const elapsedMs = (Math.max(0, tick - action.startedAt) * action.animationSpeed * 1000) / ticksPerSecond;
  if (action.phaseIndex === BattleActionPhase.Cast) {
    if (tick <= leap.startTick) return 0;
    // Exactly 1 at the end of the action, whatever rounding to ticks has done, because step waits
    // for a full share before it starts the descent.
    if (tick >= action.endsAt) return 1;
    return Math.min(1, Math.max(0, elapsedMs - leap.takeoffMs) / leap.ascentMs);
  }
  // The same tick that update waits for, so the leaper is on the ground when it strikes.
  if (tick >= landingTick(context, leap, action)) return 1;
  // The divisor is at least one tick of animation, in case the descent strikes at once.
  return Math.min(
    1,
    elapsedMs / Math.max(hitMsOf(leap.descent), (1000 * action.animationSpeed) / ticksPerSecond),
  );
}

/** When the descent that is playing strikes the ground. */
const landingTick = (context: BattleTickContext, leap: LeapMotion, action: SkillActionState) =>
  action.startedAt +
  battleAnimationEventTicks(hitMsOf(leap.descent), context.ticksPerSecond, action.animationSpeed);

/** Leaps whose landing has yet to strike. */
export class LeapLandings {
  private pending: LeapMotion[] = [];

  constructor(private readonly jobs: SpatialJobs) {}

  /** One tick of a leap; nothing when its action was cut off. */
  step(context: BattleTickContext, entity: Entity, leap: LeapMotion, oldX: number): MotionStep | undefined {
    const action = entity.get(BattleSkillsComponent)?.action;
    // An interrupted actor has no action or another one. The caller takes undefined as the end of
    // the motion.
    if (action?.id !== leap.cast.id) return undefined;
    const isAscending = action.phaseIndex === BattleActionPhase.Cast;
    const share = playedShare(context, leap, action);
    const { ascentMs, descentMs, facing, impactX } = leap;
    // Joins both halves into one line from 0 to 1. With 300 ms up and 100 ms down, half the ascent
    // is 150 / 400 = 0.375 and half the descent 350 / 400 = 0.875.
    const progress = (isAscending ? ascentMs * share : ascentMs + descentMs * share) / (ascentMs + descentMs);

    // Searched again every tick: the bodies that it must not land on move.
    const aimedX = clearLeapLandingX(
      entity,
      hostiles(context.scene, leap.team),
      leap.endX,
      leap.groundY,
      LANDING_GAP,
      context.worldWidthMilli,
      facing,
      context.infiniteHorizontal,
    );
    const wantedX = Math.round(leap.originX + (aimedX - leap.originX) * progress);
    // Since the landing point may shift back, the leaper is held where it was and does not slide
    // against its facing.
    const x = facing > 0 ? Math.max(oldX, wantedX) : Math.min(oldX, wantedX);
    // Distance from the top of the arc, 1 on the ground and 0 at the peak. Halfway up, the height
    // is 1 - 0.25 = 75 % of the peak.
    const fromTop = isAscending ? 1 - share : share;
    // The values of this tick still belong to the ascent; the descent is read from the next step
    // on.
    if (isAscending && share >= 1) this.descend(context, entity, leap);
    // On landing it turns towards the impact point, which it may have passed.
    return {
      progress,
      x,
      airborneHeight: Math.round(leap.heightMilli * (1 - fromTop * fromTop)),
      facing: progress < 1 ? facing : facingTo(x, impactX, facing),
    };
  }

  /**
   * The new action keeps the cast's id, or the next step would take the leap as cut off. The leap
   * becomes pending here and not on landing, so update can drop it if the leaper is stopped in the
   * air.
   */
  private descend(context: BattleTickContext, entity: Entity, leap: LeapMotion): void {
    startBattleSkillAction(context, entity, leap.descent, leap.cast.id, BattleActionPhase.Descent, true);
    this.pending.push(leap);
  }

  /** Strikes for every leaper that has come down. */
  update(context: BattleTickContext): void {
    // Runs backwards because entries are removed on the way.
    for (let index = this.pending.length - 1; index >= 0; index--) {
      const leap = this.pending[index]!;
      const entity = context.scene.findEntityById(leap.sourceId);
      const skills = entity?.get(BattleSkillsComponent);
      const action = skills?.action;
      if (!entity || !skills || !action || !canLand(entity, leap, action)) {
        this.pending.splice(index, 1);
        continue;
      }
      // Waits for both: the motion must be over and the blow of the animation due.
      if (entity.has(BattleMotionComponent) || context.frame.tick < landingTick(context, leap, action))
        continue;
      this.strike(context, leap);
      this.pending.splice(index, 1);
      // The rest of the animation plays out if there is any left; otherwise the held action ends
      // now.
      if (context.frame.tick < action.endsAt) action.holdAtEnd = false;
      else skills.action = null;
    }
  }

  private strike(context: BattleTickContext, leap: LeapMotion): void {
    // The centre is where the target stood, which can differ from where the leaper came down.
    const { impactX, groundY, skill } = leap;
    emitSkillCue(context, leap, impactX, groundY);
    const enemies = hostiles(context.scene, leap.team);
    for (const enemy of enemies) {
      if (areaHit(enemy, impactX, groundY, IMPACT_WIDTH, IMPACT_HEIGHT))
        queueSpatialDamage(context, leap, enemy, 'primary');
    }
    // With no chance to hit the airborne, the area test is told to take only those on the ground.
    const groundOnly = skillAirHitChance(skill, 'fissure') === 0;
    // Fissures come on top of the landing hit, so an enemy inside both areas is queued for both.
    for (const fissure of operationsOf(skill, BattleSkillOperation.AreaDamage)) {
      const slot = String(fissure.operation.args.slot);
      const width =
        COMBAT_POSITION_SCALE *
        modifiedValue(skill, 'width', skillOperationValue(fissure, 'widthParameter'), slot);
      const height = COMBAT_POSITION_SCALE * skillOperationValue(fissure, 'heightParameter');
      for (const enemy of enemies) {
        if (areaHit(enemy, impactX, groundY, width, height, groundOnly))
          queueSpatialDamage(context, leap, enemy, 'fissure', fissure);
      }
      this.jobs.showArea(context, leap, BattleVisual.Fissure, impactX, groundY, width, height);
      context.events.emit('combat/action-cue', {
        sourceId: leap.sourceId,
        skillId: fissure.nodeId,
        nodeIds: [fissure.nodeId],
        effectKind: BattleVisual.Fissure,
        ...pointAt(impactX, groundY),
        facing: leap.facing,
      });
    }
  }

  clear(): void {
    this.pending = [];
  }
}

/** Whoever is struck down, stunned or thrown on the way down does not land its blow. */
function canLand(entity: Entity, leap: LeapMotion, action: SkillActionState): boolean {
  // No motion means that it has landed, and a leap that it is still coming down. Another kind
  // means that something else has taken hold of it.
  const motion = entity.get(BattleMotionComponent);
  return (
    isLivingActor(entity) &&
    action.id === leap.cast.id &&
    action.phaseIndex === BattleActionPhase.Descent &&
    (!motion || motion.kind === BattleDisplacement.Leap) &&
    !actionBlocked(entity, BattleAction.Skill)
  );
}
