/*
 * Drives skill casting for the actors of a battle, one tick at a time. Queued commands become
 * requests on the actor's skill component; once the actor is free, one granted repeat, request or
 * automatic skill is turned into a running cast, which is then advanced every tick until it ends.
 * Leaps, waves and other spatial effects, summons, and the effects of hits are handed to helper
 * systems that share one id counter with the casts. If nothing can be cast, the component is given
 * a target and a range to walk into. The tick rate is refreshed in beforeTick, so that has to run
 * ahead of the work that relies on it.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattlePlayerControlComponent,
  BattlePositionComponent,
} from '../../sim/components';
import type { CombatantState, DamageResolution } from '../../sim/damage/damageTypes';
import type { StageActorConfig } from '../../sim/definition';
import type { BattleEventBus } from '../../sim/eventBus';
import { isLivingActor } from '../../sim/health';
import type { BattleCommand } from '../../sim/ports';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import {
  BattleAction,
  BattleCommandType,
  BattleSkillExecutor,
  BattleTargetPhase,
} from '../../sim/vocabulary';
import { actionBlocked, updateBattleBuffs } from '../buffs/buffs';
import type { CombatConfig } from '../config/combatConfig';
import { configureActorSkills } from './actorSkills';
import { CastProgress } from './castProgress';
import { type CastAttempt, type CastRefusal, findSkill, isSwinging, tryCast } from './castStart';
import { BattleSummonSystem } from './clones';
import { SkillHitEffects } from './hitEffects';
import { BattleSkillsComponent, type SkillRequest } from './skillComponents';
import { skillCastRange, skillRequiresTarget, skillTargets } from './skillTargeting';
import { BattleSpatialSkillSystem } from './spatialSkills';

const NO_REQUESTS: readonly SkillRequest[] = [];

/** Casts the active skills of every actor. */
export class BattleSkillSystem {
  private commands: BattleCommand[] = [];
  private sequence = 0;
  /**
   * An arrow function keeps its hold on this system when it is passed to the helpers, so they all
   * draw from the same sequence and no id is given out twice.
   */
  private readonly nextId = () => ++this.sequence;
  private readonly spatial = new BattleSpatialSkillSystem();
  private readonly summons: BattleSummonSystem;
  private readonly progress: CastProgress;
  private readonly hitEffects: SkillHitEffects;

  constructor(
    private readonly config: CombatConfig,
    private ticksPerSecond: number,
  ) {
    this.summons = new BattleSummonSystem(config);
    this.progress = new CastProgress(this.spatial, this.summons, this.nextId);
    this.hitEffects = new SkillHitEffects(config, this.spatial, this.nextId);
  }

  ticks(ms: number): number {
    return wholeTicks(ms, this.ticksPerSecond);
  }

  configureActor(
    entity: Entity,
    actor: StageActorConfig,
    events: BattleEventBus,
    fresh = true,
    tick = 0,
  ): void {
    configureActorSkills(entity, actor, this.config, events, this.ticksPerSecond, fresh, tick);
  }

  enqueue(command: BattleCommand): void {
    this.commands.push(command);
  }

  beforeTick(context: BattleTickContext): void {
    this.ticksPerSecond = context.ticksPerSecond;
    this.summons.update(context);
    // The previous positions are copied after the summons have been updated, so whatever that
    // update does to a position already counts as the start of this tick.
    for (const entity of context.scene.queryAll(BattleBodyComponent, BattlePositionComponent)) {
      const body = entity.need(BattleBodyComponent);
      const position = entity.need(BattlePositionComponent);
      body.previousXMilli = position.xMilli;
      body.previousYMilli = position.yMilli;
    }
    updateBattleBuffs(context);
  }

  update(context: BattleTickContext): void {
    this.spatial.updateLeapImpacts(context);
    // Commands are handled before the actors, so a request can be cast on the tick in which it is
    // taken up. The spatial skills are updated last and so include those that the actors have just
    // begun.
    this.handleCommands(context);
    for (const entity of context.scene.queryAll(BattleSkillsComponent, BattleHealthComponent))
      this.updateActor(context, entity, entity.need(BattleSkillsComponent));
    this.spatial.update(context);
  }

  private handleCommands(context: BattleTickContext): void {
    if (this.commands.length === 0) return;
    const commands = this.commands;
    // The queue is swapped before the loop, so a command that arrives while events are emitted
    // waits for the next call instead of extending this one.
    this.commands = [];
    for (const { payload, actorId, sequence } of commands) {
      if (
        payload.type !== BattleCommandType.CastSkill &&
        payload.type !== BattleCommandType.TogglePendingSkill &&
        payload.type !== BattleCommandType.CancelPendingSkill
      )
        continue;
      const { skillId } = payload;
      const actor = context.scene.findEntityById(actorId);
      const skills = actor?.get(BattleSkillsComponent);
      const reason = commandRefusal(actor, skills, skillId);
      if (reason || !skills) {
        context.events.emit('command/rejected', { sequence, actorId, reason });
        continue;
      }
      const isPending = skills.pending.some((request) => request.skillId === skillId);
      if (payload.type === BattleCommandType.CastSkill) {
        // A repeated order changes nothing: the earlier request keeps its place and its target.
        if (!isPending) skills.pending.push({ skillId, targetId: payload.targetId });
      } else if (isPending) {
        // Toggle and cancel both remove a pending request. When there is none, toggle adds one
        // without a target and cancel does nothing.
        skills.pending = skills.pending.filter((request) => request.skillId !== skillId);
      } else if (payload.type === BattleCommandType.TogglePendingSkill) {
        skills.pending.push({ skillId });
      }
    }
  }

  private updateActor(context: BattleTickContext, entity: Entity, skills: BattleSkillsComponent): void {
    const { tick } = context.frame;
    // The approach is worked out afresh each tick. An actor that is dead, blocked or busy casting
    // therefore has none.
    skills.approach = null;
    if (skills.action && !skills.action.holdAtEnd && tick >= skills.action.endsAt) skills.action = null;
    if (entity.need(BattleHealthComponent).currentHealth <= 0) {
      dropEverything(skills);
      return;
    }
    // Being forced to move or blocked costs the actor its action and granted releases, but pending
    // requests stay and are tried again afterwards.
    if (entity.get(BattleMotionComponent)?.isForced || actionBlocked(entity, BattleAction.Skill)) {
      skills.action = null;
      skills.delayedReleases = [];
      skills.repeatReleases = [];
      // A leap or charge on its way is ended by the spatial skills, with its motion.
      if (!(skills.cast?.spatial && skills.cast.dispatched)) skills.cast = null;
      return;
    }
    // Delayed releases do not wait for the lock or for a running cast to end.
    if (skills.delayedReleases.length > 0) this.runDelayedReleases(context, entity, skills);
    if (!skills.cast && tick >= skills.lockedUntil) this.chooseSkill(context, entity, skills);
    // A cast chosen on the line before is advanced on the same tick, so a hit with offset 0 need
    // not wait for the next one.
    if (skills.cast) this.progress.advance(context, entity, skills, skills.cast);
  }

  private runDelayedReleases(
    context: BattleTickContext,
    entity: Entity,
    skills: BattleSkillsComponent,
  ): void {
    const due = skills.delayedReleases.filter(({ dueTick }) => dueTick <= context.frame.tick);
    if (due.length === 0) return;
    // Due releases leave the list before they begin, so each runs once. They carry the context and
    // origin stored with them, so the caster's present place is not used.
    skills.delayedReleases = skills.delayedReleases.filter((release) => !due.includes(release));
    for (const { skill, targets, context: cast, origin } of due)
      this.spatial.begin(context, entity, skill, targets, cast, origin);
  }

  tryCast(context: BattleTickContext, entity: Entity, attempt: CastAttempt): CastRefusal | undefined {
    return tryCast(context, entity, attempt, this.spatial, this.nextId);
  }

  /** Granted repeats come first, then what the player asked for, then what the actor casts by itself. */
  private chooseSkill(context: BattleTickContext, entity: Entity, skills: BattleSkillsComponent): void {
    // A refusal is truthy and a successful cast returns undefined, so "continue" here means that
    // the repeat was refused and stays for a later tick. Filtering builds a new array, which
    // leaves the one being looped over intact.
    for (const release of skills.repeatReleases) {
      if (this.tryCast(context, entity, { ...release, repeated: true })) continue;
      skills.repeatReleases = skills.repeatReleases.filter((other) => other !== release);
      break;
    }
    for (const request of skills.pending) {
      // A request whose target is lost is dropped without a cast, and the loop goes on to the
      // next. One that was merely refused, for instance during its cooldown, keeps its place.
      const isVoid = hasLostTarget(context, entity, skills, request);
      if (!isVoid && this.tryCast(context, entity, { ...request, manual: true })) continue;
      skills.pending = skills.pending.filter((other) => other !== request);
      if (!isVoid) break;
    }
    if (skills.cast) return;
    const automatic = automaticSkills(entity, skills);
    // The first success ends the search, so an approach is sought only when every automatic skill
    // has been refused.
    for (const request of automatic) if (!this.tryCast(context, entity, request)) return;
    approachTarget(context, entity, skills, automatic);
  }

  afterDamage(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void {
    this.hitEffects.apply(context, pending, resolution, attacker);
  }

  afterTick(context: BattleTickContext): void {
    this.summons.update(context, true);
  }

  finish(context: BattleTickContext): void {
    // Commands still queued are discarded along with the state of each actor, so neither can carry
    // over into later ticks.
    this.commands = [];
    for (const entity of context.scene.queryAll(BattleSkillsComponent)) {
      const skills = entity.need(BattleSkillsComponent);
      dropEverything(skills);
      skills.approach = null;
    }
    this.spatial.finish(context);
    this.summons.finish(context);
  }

  effects(): BattleEffectSnapshot[] {
    return this.spatial.snapshot();
  }
}

function commandRefusal(
  actor: Entity | undefined,
  skills: BattleSkillsComponent | undefined,
  skillId: number,
): string | undefined {
  // The order decides which reason is reported: a dead actor that lacks the skill gets
  // "skill-not-learned", not "actor-dead".
  if (!actor) return 'actor-missing';
  if (!skills || !findSkill(skills, skillId)) return 'skill-not-learned';
  return isLivingActor(actor) ? undefined : 'actor-dead';
}

/**
 * Cooldowns and the lock are left as they are. The approach is also left, so finish clears it
 * itself, while updateActor has already done so.
 */
function dropEverything(skills: BattleSkillsComponent): void {
  skills.cast = null;
  skills.action = null;
  skills.pending = [];
  skills.delayedReleases = [];
  skills.repeatReleases = [];
}

/** A request for a target that can never be struck any more. */
function hasLostTarget(
  context: BattleTickContext,
  entity: Entity,
  skills: BattleSkillsComponent,
  { skillId, targetId }: SkillRequest,
): boolean {
  const skill = findSkill(skills, skillId);
  // A request without a target, or for a skill that needs none, cannot lose it and stays pending.
  if (targetId === undefined || !skill || !skillRequiresTarget(skill, true)) return false;
  const target = context.scene.findEntityById(targetId);
  return (
    !isLivingActor(target) ||
    target.get(BattleActorComponent)?.team === entity.get(BattleActorComponent)?.team
  );
}

/** Only the hero has automatic skills; those that the player asked for are left to the requests. */
function automaticSkills(entity: Entity, skills: BattleSkillsComponent): readonly SkillRequest[] {
  // An actor without the player control component gets the empty list too, which keeps enemies
  // from casting by themselves.
  if (!entity.get(BattlePlayerControlComponent)?.autoSkillEnabled) return NO_REQUESTS;
  return skills.skills
    .filter(({ config }) => !skills.pending.some(({ skillId }) => skillId === config.id))
    .map(({ config }) => ({ skillId: config.id }));
}

/** Lets the actor walk into the range of the first skill that only lacks a target within reach. */
function approachTarget(
  context: BattleTickContext,
  entity: Entity,
  skills: BattleSkillsComponent,
  automatic: readonly SkillRequest[],
): void {
  const { repeatReleases, pending } = skills;
  if (repeatReleases.length + pending.length + automatic.length === 0) return;
  // An actor that is in motion or in the middle of a swing is not sent walking.
  if (entity.has(BattleMotionComponent) || isSwinging(context, entity)) return;
  const repeated = repeatReleases.map(({ skillId }): SkillRequest => ({ skillId }));
  // The candidates stand in the order in which chooseSkill tries them, so the actor walks for the
  // skill that it would cast first.
  for (const { skillId, targetId } of [...repeated, ...pending, ...automatic]) {
    const skill = findSkill(skills, skillId);
    if (!skill || skill.config.executor.key === BattleSkillExecutor.Summon) continue;
    // A skill with no cooldown entry counts as ready. With an entry of 361 it is ready on tick 361
    // but not on 360, unless a repeat has been granted, which ignores the cooldown.
    const isReady =
      context.frame.tick >= (skills.cooldownUntil.get(skillId) ?? 0) ||
      repeatReleases.some((release) => release.skillId === skillId);
    const [target] = isReady
      ? skillTargets(context.scene, entity, skill, targetId, BattleTargetPhase.Approach)
      : [];
    if (!target) continue;
    // The target is sought with the approach phase but the range is taken from the cast phase, so
    // the actor walks until the cast itself can reach. For the cleave in the tests this is a body
    // gap of 0.
    skills.approach = {
      targetId: target.id,
      ...skillCastRange(entity, skill, BattleTargetPhase.Cast, target),
    };
    return;
  }
}
