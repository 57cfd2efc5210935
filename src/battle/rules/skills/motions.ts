/*
 * Keeps and moves the actors that skills carry through the world, from their own leaps and charges
 * to pulls and throws. Each motion enters through start, which marks the actor with a component
 * and lists the motion; update moves it a step a tick, and finishMotion takes both away again. A
 * motion's sourceId names the actor being moved, even when someone else caused it. Landings are
 * updated after the motions because a leap can strike only once its component is gone.
 */
import type { Entity } from '../../../engine/entities';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleControlImmunityComponent,
  BattleEntryComponent,
  BattleMotionComponent,
  BattleMovementComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import { shareOf } from '../../sim/exactMath';
import { clampBattleStep, facingTo, hostiles } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext } from '../../sim/tickContext';
import {
  BattleAction,
  BattleDisplacement,
  BattleSkillOperation,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import { actionBlocked } from '../buffs/buffs';
import { BattleBuildComponent } from '../loadout/build';
import {
  type ChargeMotion,
  chargeHits,
  chargeView,
  createCharge,
  isKnockedUpByCast,
  turnBack,
} from './charges';
import { interruptActions } from './interruption';
import { createLeap, LeapLandings, type LeapMotion } from './leaps';
import { pullDistance } from './pulls';
import {
  type BattleSkill,
  BattleSkillsComponent,
  type SkillCastContext,
  type SkillCastTarget,
} from './skillComponents';
import { operationsOf, PVE_SKILL_TIMING } from './skillExecution';
import type { SkillPlan } from './skillPlans';
import { type MotionStep, type SlideMotion, type SpatialJobs, spatialTicks } from './spatialJobs';

const KNOCK_UP_HEIGHT = PVE_SKILL_TIMING.chargeKnockUpHeight * COMBAT_POSITION_SCALE;

interface PullMotion extends SlideMotion {
  readonly kind: typeof BattleDisplacement.Pull;
}

export type ForcedMotionKind = 'knock-up' | 'knockback';

interface ForcedMotion extends SlideMotion {
  readonly kind: ForcedMotionKind;
  /**
   * Height at the moment of the throw, from which the actor sinks to the ground.
   */
  readonly originHeight: number;
}

type SpatialMotion = LeapMotion | ChargeMotion | PullMotion | ForcedMotion;

/**
 * Motions that the actor began itself. Only these stop when it is stunned or held, and only these
 * end a cast.
 */
const isOwnMotion = (motion: SpatialMotion): motion is LeapMotion | ChargeMotion =>
  motion.kind === BattleDisplacement.Leap || motion.kind === BattleDisplacement.Charge;

/** Leaps and charges of casters, and what skills do to others: pulls, knock-ups and knockbacks. */
export class SkillMotions {
  private motions: SpatialMotion[] = [];
  readonly landings: LeapLandings;

  constructor(private readonly jobs: SpatialJobs) {
    this.landings = new LeapLandings(jobs);
  }

  private start(
    entity: Entity,
    motion: SpatialMotion,
    forcedBy?: { entityId: number; castId: number },
  ): void {
    // For a throw the component also holds who caused it and with which cast.
    entity.add(new BattleMotionComponent(motion.kind, forcedBy?.entityId, forcedBy?.castId));
    this.motions.push(motion);
  }

  leap(
    context: BattleTickContext,
    caster: Entity,
    skill: BattleSkill,
    target: SkillCastTarget,
    cast: SkillCastContext,
  ): void {
    const job = this.jobs.create(context, caster, skill, cast);
    // The plan is made before start runs, so an error in it leaves neither component nor list
    // entry.
    this.start(caster, createLeap(context, caster, skill, target, job));
  }

  charge(
    context: BattleTickContext,
    caster: Entity,
    skill: SkillPlan,
    target: SkillCastTarget,
    cast: SkillCastContext,
  ): void {
    const job = this.jobs.create(context, caster, skill, cast);
    this.start(caster, createCharge(context, skill, target, job));
  }

  /** Drags enemies towards the caster, once a cast; returns how many ticks the cast must wait for them. */
  pull(context: BattleTickContext, caster: Entity, skill: SkillPlan, cast: SkillCastContext): number {
    if (cast.pulled) return 0;
    // Set even if nobody is in reach: a later call for the same cast does nothing.
    cast.pulled = true;
    let wait = 0;
    for (const operation of operationsOf(skill, BattleSkillOperation.Pull)) {
      for (const target of hostiles(context.scene, caster.need(BattleActorComponent).team)) {
        const distance = pullDistance(caster, target, operation);
        // Enemies still entering are left alone, as in forceMove.
        if (distance <= 0 || target.has(BattleEntryComponent)) continue;
        // Created for the target, since it is the one that moves.
        const job = this.jobs.create(context, target, skill, cast);
        const duration = spatialTicks(context, Number(operation.operation.args.movementDurationMs));
        const direction = facingTo(job.x, caster.need(BattlePositionComponent).xMilli);
        this.start(target, {
          ...job,
          kind: BattleDisplacement.Pull,
          originX: job.x,
          endX: job.x + direction * distance,
          duration,
        });
        // One tick more than the longest drag, so that everyone has arrived: drags of 5 and 8
        // ticks give a wait of 9.
        wait = Math.max(wait, duration + 1);
      }
    }
    return wait;
  }

  /** Throws the target up, or away by so many world units. False if it cannot be thrown, as while it enters. */
  forceMove(
    context: BattleTickContext,
    source: Entity,
    target: Entity,
    skill: SkillPlan,
    cast: SkillCastContext,
    kind: ForcedMotionKind,
    distance: number = PVE_SKILL_TIMING.knockbackDistance,
  ): boolean {
    const isKnockUp = kind === BattleDisplacement.KnockUp;
    const immunity = target.get(BattleControlImmunityComponent);
    // Each immunity covers its own kind: one against knock-ups does not stop a push.
    if (isKnockUp ? immunity?.knockUp : immunity?.knockback) return false;
    const body = target.get(BattleBodyComponent);
    const position = target.get(BattlePositionComponent);
    if (!body || !position || !isLivingActor(target) || target.has(BattleEntryComponent)) return false;
    // Already up by this very cast: counts as thrown, but the arc does not start again.
    if (isKnockUp && isKnockedUpByCast(target, source.id, cast.id)) return true;

    // Saved because ending a leap, charge or throw below sets the height to 0. Put back
    // afterwards, it lets the new throw begin in the air without a jump to the ground.
    const originHeight = body.airborneHeightMilli;
    for (const motion of this.motions.filter(({ sourceId }) => sourceId === target.id))
      this.finishMotion(context, motion, target);
    // Also wipes the recovery that ending a leap or charge has just set, so the lock reaches no
    // further than this tick.
    interruptActions(target, context.frame.tick);
    body.airborneHeightMilli = originHeight;
    position.yMilli = body.groundYMilli + originHeight;

    const sourcePosition = source.need(BattlePositionComponent);
    // Points from source to target, so the push leads away.
    const direction = facingTo(sourcePosition.xMilli, position.xMilli, sourcePosition.facing);
    const reduction = target.get(BattleBuildComponent)?.compiled.knockbackReductionBasisPoints ?? 0;
    // A reduction of a quarter turns a push of 60 into 45, and one of the full scale or more into
    // 0. Even then the motion starts and the target has been interrupted.
    const push = isKnockUp
      ? 0
      : shareOf(distance * COMBAT_POSITION_SCALE, Math.max(0, COMBAT_PERCENT_SCALE - reduction));
    this.start(
      target,
      {
        ...this.jobs.create(context, target, skill, cast),
        kind,
        originX: position.xMilli,
        originHeight,
        // An enemy that has yet to walk into the world is not drawn into it.
        endX: clampBattleStep(
          position.xMilli,
          position.xMilli + direction * push,
          context.worldWidthMilli,
          context.infiniteHorizontal,
        ),
        duration: spatialTicks(context, PVE_SKILL_TIMING.chargeKnockUpMs),
      },
      { entityId: source.id, castId: cast.id },
    );
    return true;
  }

  update(context: BattleTickContext): void {
    // Walks a copy, so motions that begin or end meanwhile do not disturb the round.
    for (const motion of [...this.motions]) this.updateMotion(context, motion);
    this.landings.update(context);
  }

  private updateMotion(context: BattleTickContext, motion: SpatialMotion): void {
    const entity = context.scene.findEntityById(motion.sourceId);
    // Pulls and throws go on while the actor is stunned; its own leap or charge breaks off.
    const isHeld =
      entity &&
      isOwnMotion(motion) &&
      (actionBlocked(entity, BattleAction.Skill) || actionBlocked(entity, BattleAction.Movement));
    if (!isLivingActor(entity) || isHeld) {
      this.finishMotion(context, motion, entity);
      return;
    }
    const position = entity.need(BattlePositionComponent);
    const body = entity.need(BattleBodyComponent);
    const oldX = position.xMilli;
    const step =
      motion.kind === BattleDisplacement.Leap
        ? this.landings.step(context, entity, motion, oldX)
        : slide(motion, context.frame.tick, body.airborneHeightMilli);
    // Only a leap can come back without a step, when its action was cut off.
    if (!step) {
      this.finishMotion(context, motion, entity);
      return;
    }
    position.xMilli = step.x;
    body.airborneHeightMilli = step.airborneHeight;
    position.yMilli = motion.groundY + step.airborneHeight;
    // Pulls and throws give no facing, so their victims keep looking where they did.
    if (step.facing) position.facing = step.facing;
    const movement = entity.get(BattleMovementComponent);
    if (movement) movement.moving = step.x !== oldX;
    motion.x = step.x;
    motion.y = position.yMilli;

    // Comes after the new x is stored, so that motion.x and oldX bound the stretch crossed in this
    // tick.
    if (motion.kind === BattleDisplacement.Charge) chargeHits(context, motion, oldX);
    if (step.progress < 1) return;
    // A charge that turns back stays listed and runs on; its cast is not over yet.
    if (motion.kind === BattleDisplacement.Charge && turnBack(context, entity, motion)) return;
    this.finishMotion(context, motion, entity, true);
  }

  private finishMotion(
    context: BattleTickContext,
    motion: SpatialMotion,
    entity: Entity | undefined,
    completed = false,
  ): void {
    // Makes a new list and leaves the old one whole, which loops over it may still be using.
    this.motions = this.motions.filter((running) => running !== motion);
    if (!entity) return;
    entity.remove(BattleMotionComponent);
    const body = entity.get(BattleBodyComponent);
    if (body) {
      // A pull has kept the height it found, so it is left as it is; all others end on the ground.
      if (motion.kind !== BattleDisplacement.Pull) body.airborneHeightMilli = 0;
      entity.need(BattlePositionComponent).yMilli = motion.groundY + body.airborneHeightMilli;
    }
    if (isOwnMotion(motion)) endCast(context, motion, entity, completed);
  }

  finish(context: BattleTickContext): void {
    // None of these counts as completed, so held actions are dropped, and leaps still waiting to
    // strike do no damage.
    for (const motion of [...this.motions])
      this.finishMotion(context, motion, context.scene.findEntityById(motion.sourceId));
    this.landings.clear();
  }

  /** Charges are drawn as effects; everything else shows on the moved actor. */
  views(tick: number, ticksPerSecond: number): BattleEffectSnapshot[] {
    return this.motions
      .filter((motion) => motion.kind === BattleDisplacement.Charge)
      .map((charge) => chargeView(charge, tick, ticksPerSecond));
  }
}

function slide(
  motion: ChargeMotion | PullMotion | ForcedMotion,
  tick: number,
  airborneHeight: number,
): MotionStep {
  // Held at 1 once the duration is over. A motion of 10 ticks that began at 5 stands at 0.3 on
  // tick 8, so a push of 60 has covered 18.
  const progress = Math.min(1, (tick - motion.startTick) / motion.duration);
  const x = Math.round(motion.originX + (motion.endX - motion.originX) * progress);
  switch (motion.kind) {
    case BattleDisplacement.Charge:
      return { progress, x, airborneHeight: 0, facing: facingTo(motion.originX, motion.endX) };
    case BattleDisplacement.Pull:
      // Hands back the height it was given: a pull moves along x alone.
      return { progress, x, airborneHeight };
    default: {
      const arc = motion.kind === BattleDisplacement.KnockUp ? 4 * KNOCK_UP_HEIGHT : 0;
      // The starting height fades evenly while the arc 4 × p × (1 - p) rises to 1 at the middle
      // and back to 0. From the ground, a knock-up is at 75 % of its height after a quarter of the
      // time. A knockback has no arc and only sinks.
      const height = motion.originHeight * (1 - progress) + arc * progress * (1 - progress);
      return { progress, x, airborneHeight: Math.round(height) };
    }
  }
}

/** A leap or charge is over: its cast ends, and the caster needs a moment. */
function endCast(
  context: BattleTickContext,
  motion: LeapMotion | ChargeMotion,
  entity: Entity,
  completed: boolean,
): void {
  const skills = entity.get(BattleSkillsComponent);
  // The cast was interrupted or another has begun, so its state is left alone.
  if (skills?.cast?.castId !== motion.cast.id) return;
  const { tick } = context.frame;
  const isLeap = motion.kind === BattleDisplacement.Leap;
  const { action } = skills;
  skills.cast = null;
  // A leap that came down keeps its held action until the landing has struck.
  if (action?.holdAtEnd && !(isLeap && completed)) {
    // After a completed charge the rest of the animation may play out; one that broke off loses
    // its action at once.
    if (completed && tick < action.endsAt) action.holdAtEnd = false;
    else skills.action = null;
  }
  const recoveryMs = isLeap ? PVE_SKILL_TIMING.leapRecoveryMs : PVE_SKILL_TIMING.recoveryMs;
  // Only ever lengthens the lock: at tick 30 with a recovery of 6, a lock until 40 stays at 40.
  skills.lockedUntil = Math.max(skills.lockedUntil, tick + spatialTicks(context, recoveryMs));
}
