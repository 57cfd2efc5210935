/*
 * Moves a running cast forward as far as the current tick allows. The first call at or after the
 * start tick begins the animation and rolls for extra releases. Melee and multi-hit skills then
 * queue their strikes here one by one, whereas other skills are handed over once, to the summon or
 * the spatial system. The cast state carries the progress between calls, and `skills.cast` is set
 * to null when nothing more is due here.
 */
import type { Entity } from '../../../engine/entities';
import { battleAnimationEventTicks, startBattleSkillAction } from '../../sim/attack/actionClock';
import { wholeTicks } from '../../sim/battleClock';
import { BattleBodyComponent, BattlePositionComponent } from '../../sim/components';
import { pointAt } from '../../sim/geometry';
import type { BattleTickContext } from '../../sim/tickContext';
import {
  BATTLE_LIMITS,
  BattleActionPhase,
  BattleSkillExecutor,
  BattleTargetPhase,
} from '../../sim/vocabulary';
import type { BattleSummonSystem } from './clones';
import type { BattleSkillsComponent, SkillActionState, SkillCastState } from './skillComponents';
import { mechanicsOf, PVE_SKILL_TIMING, skillDamageRequest } from './skillExecution';
import { skillTargets } from './skillTargeting';
import type { BattleSpatialSkillSystem } from './spatialSkills';

/** Plays running casts: animation, then hits or the release to whoever carries the skill on. */
export class CastProgress {
  constructor(
    private readonly spatial: BattleSpatialSkillSystem,
    private readonly summons: BattleSummonSystem,
    private readonly nextId: () => number,
  ) {}

  advance(
    context: BattleTickContext,
    entity: Entity,
    skills: BattleSkillsComponent,
    cast: SkillCastState,
  ): void {
    const { tick } = context.frame;
    // Has to come before `skills.action` is read below, because starting the animation is what
    // sets up the action.
    if (!cast.animationStarted && tick >= cast.startedAt) this.startAnimation(context, entity, skills, cast);
    const { action } = skills;
    const { key } = cast.skill.config.executor;
    if (action && !cast.dispatched) {
      // Worked out again on each call until the release, so a change of the animation speed moves
      // the takeoff along.
      if (key === BattleSkillExecutor.Leap) cast.nextTick = takeoffTick(context, cast, action);
      if (key === BattleSkillExecutor.Summon && !cast.summonPrepared)
        this.prepareSummon(context, entity, cast, action);
    }
    // A cast already handed over may stay in `skills.cast`, and this keeps it from being released
    // twice.
    if (cast.dispatched || tick < cast.nextTick) return;

    if (key === BattleSkillExecutor.Melee || key === BattleSkillExecutor.MultiHit) {
      // At most one strike per call, even if several are overdue.
      strike(context, entity, cast, action);
      if (cast.hitsLeft === 0) skills.cast = null;
      return;
    }
    cast.dispatched = true;
    if (key === BattleSkillExecutor.Summon)
      this.summons.spawn(context, entity, cast.skill, cast.summonPrepared);
    else this.spatial.begin(context, entity, cast.skill, cast.targets, cast.context);
    // A spatial cast stays in place while the spatial system carries it on; any other is over now.
    if (!cast.spatial) skills.cast = null;
  }

  private startAnimation(
    context: BattleTickContext,
    entity: Entity,
    skills: BattleSkillsComponent,
    cast: SkillCastState,
  ): void {
    const { skill, castId } = cast;
    cast.animationStarted = true;
    startBattleSkillAction(context, entity, skill.action, castId, BattleActionPhase.Cast, cast.spatial);
    if (skills.action && mechanicsOf(skill, 'casting-invincibility').length > 0)
      skills.action.invincible = true;
    context.events.emit('skill/cast', {
      entityId: entity.id,
      skillId: skill.config.id,
      name: skill.config.name,
      animation: skill.action.animation,
    });
    // The animation starts once per cast, so the extra releases are rolled once as well, however
    // many hits follow.
    this.grantReleases(context, entity, skills, cast);
  }

  /** Rolls for a repeat of the whole cast and for waves that follow it. */
  private grantReleases(
    context: BattleTickContext,
    entity: Entity,
    skills: BattleSkillsComponent,
    { skill, repeated, manual, targets }: SkillCastState,
  ): void {
    const { random } = context.formulaPorts;
    // A cast that is itself a repeat cannot earn another, which rules out endless chains. It may
    // still release delayed waves.
    if (!repeated) {
      // The chances are added up for one roll: 2000 and 1500 give a single roll at 3500 and at
      // most one repeat.
      const chance = mechanicsOf(skill, 'repeat-cast').reduce((sum, next) => sum + next.chanceBasisPoints, 0);
      if (random.rollBasisPoints(chance)) skills.repeatReleases.push({ skillId: skill.config.id, manual });
    }
    for (const { chanceBasisPoints, delayMs } of mechanicsOf(skill, 'delayed-wave')) {
      // Leaves before rolling, so a full list draws no further numbers.
      if (skills.delayedReleases.length >= BATTLE_LIMITS.MaxProjectiles) break;
      if (!random.rollBasisPoints(chanceBasisPoints)) continue;
      // The place is copied now, so the wave starts from where the caster stood at the cast, even
      // if it has moved by then.
      const { xMilli, yMilli, facing } = entity.need(BattlePositionComponent);
      const groundYMilli = entity.get(BattleBodyComponent)?.groundYMilli ?? yMilli;
      skills.delayedReleases.push({
        dueTick: context.frame.tick + wholeTicks(delayMs, context.ticksPerSecond),
        skill,
        targets,
        origin: { xMilli, yMilli, groundYMilli, facing },
        context: { id: this.nextId(), pulled: true },
      });
    }
  }

  /** The places of the clones light up a moment before these appear. */
  private prepareSummon(
    context: BattleTickContext,
    entity: Entity,
    cast: SkillCastState,
    action: SkillActionState,
  ): void {
    const hitMs = cast.skill.action.hitTimesMs?.[0] ?? 0;
    // A hit that comes sooner than the lead time cannot be announced before the action starts, so
    // the lead stops at 0.
    const leadMs = Math.max(0, hitMs - PVE_SKILL_TIMING.summonEffectLeadMs);
    const leadTick =
      action.startedAt + battleAnimationEventTicks(leadMs, context.ticksPerSecond, action.animationSpeed);
    // The release tick caps the wait: should the lead fall later than that, the places are
    // prepared in the same call that releases the clones, just before it.
    if (context.frame.tick < Math.min(leadTick, cast.nextTick)) return;
    this.summons.prepare(context, entity, cast.skill);
    cast.summonPrepared = true;
  }
}

/** A leap takes off when its animation does, at the speed at which that really plays. */
function takeoffTick(context: BattleTickContext, cast: SkillCastState, action: SkillActionState): number {
  const hitMs = cast.skill.action.hitTimesMs?.[0];
  return hitMs === undefined
    ? action.startedAt
    : action.startedAt + battleAnimationEventTicks(hitMs, context.ticksPerSecond, action.animationSpeed);
}

/**
 * The cue goes out even if nobody is in reach. Targets are looked up anew for each strike, so
 * those who have moved away or come near since the last one are judged by where they are now. The
 * damage is only queued here and shares the context of the cast.
 */
function strike(
  context: BattleTickContext,
  entity: Entity,
  cast: SkillCastState,
  action: SkillActionState | null,
): void {
  const { skill } = cast;
  const { xMilli, yMilli, facing } = entity.need(BattlePositionComponent);
  context.events.emit('combat/action-cue', {
    sourceId: entity.id,
    skillId: skill.config.id,
    nodeIds: skill.nodeIds,
    ...pointAt(xMilli, yMilli),
    facing,
    animationSpeed: action?.animationSpeed ?? 1,
  });
  for (const target of skillTargets(context.scene, entity, skill, cast.targetId, BattleTargetPhase.Hit)) {
    context.pendingDamage.push({
      sourceEntityId: entity.id,
      targetEntityId: target.id,
      skill,
      request: skillDamageRequest(skill),
      castContext: cast.context,
      skillSlot: 'primary',
    });
  }
  cast.hitsLeft--;
  cast.hitIndex++;
  // Counted from the start of the cast, so a late strike does not delay the rest. With offsets 0,
  // 6 and 12 and a start at tick 100, the first strike sets 106. After the last one the fallback
  // of 0 has no effect, as `advance` then drops the cast.
  cast.nextTick = cast.startedAt + (cast.hitOffsets[cast.hitIndex] ?? 0);
}
