/*
 * Decides whether an actor may begin a skill now and, if so, writes the whole plan of the cast
 * into its BattleSkillsComponent. tryCast looks the skill up, has refusalOf check the actor's
 * state and then picks targets; until all of that has passed it sets nothing on the actor. After
 * that it settles the running basic attack, runs the pull, and sets cooldown, lock, facing and
 * skills.cast in that order. skillHitOffsets supplies the hit schedule on which both the lock and
 * the cast state rest.
 */
import type { Entity } from '../../../engine/entities';
import { battleActionRate, battleAnimationEventTicks, slowedTicks } from '../../sim/attack/actionClock';
import { fullAttackCharge, projectedAttackCharge } from '../../sim/attack/attackCharge';
import { hitEvents } from '../../sim/attack/basicAttack';
import { wholeTicks } from '../../sim/battleClock';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleBodyComponent,
  BattleMotionComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import type { ActionTimeline } from '../../sim/definition';
import { facingTo, halfWidthOf, leapLandingPlan } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleTickContext } from '../../sim/tickContext';
import { BattleAction, BattleSkillExecutor } from '../../sim/vocabulary';
import { actionBlocked } from '../buffs/buffs';
import { type BattleSkill, BattleSkillsComponent, type SkillCastTarget } from './skillComponents';
import { PVE_SKILL_TIMING, skillHitCount } from './skillExecution';
import { skillRequiresTarget, skillTargets } from './skillTargeting';
import type { BattleSpatialSkillSystem } from './spatialSkills';

/**
 * targetId matters just for a skill that requires a target; otherwise tryCast does not look at it.
 * repeated waives the cooldown alone, so a dead, blocked or busy actor refuses a repeated cast as
 * well.
 */
export interface CastAttempt {
  readonly skillId: number;
  /** Strikes this target or nobody. */
  readonly targetId?: number;
  /** Asked for by the player. */
  readonly manual?: boolean;
  /** Granted by an earlier cast: takes and sets no cooldown. */
  readonly repeated?: boolean;
}

/**
 * The reasons are tested in the order listed and the first that applies is returned: a dead actor
 * whose skill is also cooling down gets 'actor-dead'.
 */
export type CastRefusal =
  | 'skill-not-learned'
  | 'actor-dead'
  | 'skill-action-blocked'
  | 'actor-busy'
  | 'skill-on-cooldown'
  | 'no-target-in-range';

const isSpatialExecutor = ({ config }: BattleSkill): boolean =>
  config.executor.key === BattleSkillExecutor.Leap || config.executor.key === BattleSkillExecutor.Charge;

export const findSkill = (skills: BattleSkillsComponent, skillId: number): BattleSkill | undefined =>
  skills.skills.find(({ config }) => config.id === skillId);

/**
 * Whether the actor's swing keeps it from other actions. An actor whose swings follow one another without
 * a gap is free on the tick in which the next one would begin; a hit of that very tick still lands.
 */
export function isSwinging(context: BattleTickContext, entity: Entity): boolean {
  const attack = entity.get(BattleBasicAttackComponent);
  const swing = attack?.active;
  // The comparison is strict because a swing that ends at tick 40 may still hold the actor during
  // tick 40 itself; from 41 on it no longer does.
  if (!swing || swing.endsAt < context.frame.tick) return false;
  // A swing with a comboAction is not over on its end tick, and so keeps the actor busy for that
  // tick too.
  const isOver = swing.endsAt === context.frame.tick && !swing.comboAction;
  const charge = projectedAttackCharge(entity.need(BattleActorComponent), attack, context.ticksPerSecond);
  // On the end tick the projected charge decides. A full one means that the next swing would begin
  // now, so the actor is free; anything less keeps it busy.
  return !isOver || charge < fullAttackCharge(context.ticksPerSecond);
}

/** When each hit lands, in ticks from the start of the animation. */
export function skillHitOffsets(
  { hitTimesMs = [] }: Pick<ActionTimeline, 'hitTimesMs'>,
  hits: number,
  ticksPerSecond: number,
  rate: number,
): number[] {
  const { multiHitIntervalMs } = PVE_SKILL_TIMING;
  const count = hitTimesMs.length;
  const last = hitTimesMs.at(-1);
  // Hits beyond the listed times go on at the gap of the last two. With times of 200 and 300 and
  // four hits, the step is 100, and hits 2 and 3, counted from 0, come at 400 and 500 ms. A single
  // listed time has no gap to copy, so multiHitIntervalMs serves.
  const step = count >= 2 ? last! - hitTimesMs[count - 2]! : multiHitIntervalMs;
  return Array.from({ length: hits }, (_, hit) => {
    // Without listed times the first hit lands at offset 0. The interval is turned into ticks
    // before it is multiplied, which keeps the gaps between hits equal.
    if (last === undefined) return hit * slowedTicks(multiHitIntervalMs, ticksPerSecond, rate);
    const ms = hitTimesMs[hit] ?? last + (hit - count + 1) * step;
    return battleAnimationEventTicks(ms, ticksPerSecond, rate);
  });
}

function refusalOf(
  context: BattleTickContext,
  entity: Entity,
  skills: BattleSkillsComponent,
  { skillId, repeated }: CastAttempt,
): CastRefusal | undefined {
  const { tick } = context.frame;
  if (!isLivingActor(entity)) return 'actor-dead';
  if (actionBlocked(entity, BattleAction.Skill)) return 'skill-action-blocked';
  // Any one of a running cast, a lock, a motion or a swing is enough. The lock is over on the very
  // tick that lockedUntil names.
  if (
    skills.cast ||
    tick < skills.lockedUntil ||
    entity.has(BattleMotionComponent) ||
    isSwinging(context, entity)
  )
    return 'actor-busy';
  // A missing entry counts as 0, so a skill without a recorded cooldown is ready.
  if (!repeated && tick < (skills.cooldownUntil.get(skillId) ?? 0)) return 'skill-on-cooldown';
  return undefined;
}

/** Commits a cast, or says why not. */
export function tryCast(
  context: BattleTickContext,
  entity: Entity,
  attempt: CastAttempt,
  spatial: BattleSpatialSkillSystem,
  nextId: () => number,
): CastRefusal | undefined {
  const { skillId, targetId, manual = false, repeated = false } = attempt;
  const skills = entity.get(BattleSkillsComponent);
  const skill = skills && findSkill(skills, skillId);
  if (!skill) return 'skill-not-learned';
  const refusal = refusalOf(context, entity, skills, attempt);
  if (refusal) return refusal;
  const needsTarget = skillRequiresTarget(skill, manual);
  // A skill that needs no target goes on with an empty list and is later aimed at the caster
  // itself.
  const targets = needsTarget ? skillTargets(context.scene, entity, skill, targetId) : [];
  if (needsTarget && targets.length === 0) return 'no-target-in-range';

  const attack = entity.get(BattleBasicAttackComponent);
  // Comes after the last refusal, so that a failed attempt leaves the running attack alone.
  if (attack) hitEvents(context, entity, attack);

  const { ticksPerSecond } = context;
  const { tick } = context.frame;
  const rate = battleActionRate(entity);
  const hits = skillHitCount(skill);
  const hitOffsets = skillHitOffsets(skill.action, hits, ticksPerSecond, rate);
  const castId = nextId();
  // The same object goes to the pull and is kept as skills.cast.context, so a change made to it by
  // either is seen by both.
  const cast = { id: castId, pulled: false };
  // The pull returns the ticks by which the cast starts later. With 6 at tick 100, animation and
  // hits count from 106, while the cooldown below still counts from 100.
  const startedAt = tick + spatial.pull(context, entity, skill, cast);
  if (!repeated)
    skills.cooldownUntil.set(skillId, tick + wholeTicks(skill.config.cooldownMs, ticksPerSecond));
  // The later of two ends wins: that of the animation, or the last hit plus recovery. With a
  // duration of 20 ticks, a last hit at 18 and a recovery of 5, the lock lasts 23 ticks from
  // startedAt.
  skills.lockedUntil =
    startedAt +
    Math.max(
      slowedTicks(skill.action.durationMs, ticksPerSecond, rate),
      (hitOffsets.at(-1) ?? 0) + slowedTicks(PVE_SKILL_TIMING.recoveryMs, ticksPerSecond, rate),
    );

  const position = entity.need(BattlePositionComponent);
  const firstX = targets[0]?.need(BattlePositionComponent).xMilli ?? position.xMilli;
  // Has to precede the building of skills.cast, because castTarget reads the new facing to plan a
  // leap's landing.
  position.facing = facingTo(position.xMilli, firstX, position.facing);
  skills.cast = {
    skill,
    repeated,
    manual,
    targetId: targets[0]?.id ?? entity.id,
    nextTick: startedAt + (hitOffsets[0] ?? 0),
    hitsLeft: hits,
    castId,
    targets: targets.map((target) => castTarget(context, entity, skill, target)),
    startedAt,
    animationStarted: false,
    hitOffsets,
    hitIndex: 0,
    dispatched: false,
    context: cast,
    spatial: isSpatialExecutor(skill),
    summonPrepared: false,
  };
  return undefined;
}

/**
 * Freezes where the target stands as the cast is committed. A target without a body component has
 * its own height taken as the ground. A landing is planned for leaps alone.
 */
function castTarget(
  context: BattleTickContext,
  caster: Entity,
  skill: BattleSkill,
  target: Entity,
): SkillCastTarget {
  const { xMilli, yMilli } = target.need(BattlePositionComponent);
  const position = caster.need(BattlePositionComponent);
  return {
    id: target.id,
    xMilli,
    yMilli,
    groundYMilli: target.get(BattleBodyComponent)?.groundYMilli ?? yMilli,
    leapLanding:
      skill.config.executor.key === BattleSkillExecutor.Leap
        ? leapLandingPlan(
            position.xMilli,
            xMilli,
            halfWidthOf(caster),
            halfWidthOf(target),
            PVE_SKILL_TIMING.leapLandingGap * COMBAT_POSITION_SCALE,
            context.worldWidthMilli,
            position.facing,
            context.infiniteHorizontal,
          )
        : undefined,
  };
}
