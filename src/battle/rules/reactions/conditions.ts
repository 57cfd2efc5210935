/*
 * Runs the conditional rules of fighters at fixed points of the battle: at the start of a tick,
 * before a hit is worked out, after it has landed, and when a skill lets an object fall. The
 * memory between these points is the list of condition states on each actor, with its stacks,
 * streak count, active flag and expiry tick. What happens after one hit is therefore what the step
 * before the next hit reads. Whoever changes a state that grants attributes must also call
 * rebuildConditionAttributes, or the actor keeps fighting with the old values.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import { BattleActorComponent, BattleHealthComponent } from '../../sim/components';
import type { CombatantState, DamageRequest, DamageResolution } from '../../sim/damage/damageTypes';
import { compareHealthShare, isLivingActor } from '../../sim/health';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import {
  BattleAttributeMode,
  BattleDamage,
  BattleDamageOutcome,
  BattleDamageSource,
  BattleStackEvent,
} from '../../sim/vocabulary';
import { rebuildBuffAttributes } from '../buffs/buffAttributes';
import { healByShare } from '../buffs/buffs';
import type { CombatConfig } from '../config/combatConfig';
import type { BoundCondition } from '../loadout/build';
import type { SkillPlan } from '../skills/skillPlans';
import { type AnsweredHit, ConditionBuffs } from './conditionBuffs';
import {
  BattleConditionsComponent,
  type ConditionalAttributeModifier,
  type ConditionState,
} from './conditionComponents';
import { applyDamageConditions, type BeforeDamageResult } from './conditionDamage';
import { acceptsSkill, isDirectHit, isMultiplied, namesSkill, statesOf } from './conditionHits';
import type { BattleConditionRule } from './conditionRule';

const HEALTH_CHECK_MS = 100;

/** Works out anew which attributes the actor's rules change, and then the attributes themselves. */
export function rebuildConditionAttributes(actor: Entity): void {
  const conditions = actor.get(BattleConditionsComponent);
  if (!conditions) return;
  // The list is made anew from all states instead of being adjusted, so a bonus that has ended
  // simply drops out. It has to be in place before the rebuild below, which works it into the
  // attributes.
  conditions.attributes = conditions.states.flatMap(grantedAttributes);
  rebuildBuffAttributes(actor);
}

/**
 * Only two kinds of rule grant attributes this way; the others act on hits and yield an empty
 * list. Two stacks of 1000 become one modifier of 2000.
 */
function grantedAttributes({
  bound: { rule },
  stacks,
  active,
}: ConditionState): ConditionalAttributeModifier[] {
  if (rule.kind === 'stack-attribute' && stacks > 0)
    return [{ attributeId: rule.attributeId, mode: rule.mode, value: rule.perStack * stacks }];
  if (rule.kind === 'low-health-attribute' && active)
    return rule.attributes.map((attributeId) => ({
      attributeId,
      mode: BattleAttributeMode.Percent,
      value: rule.basisPoints,
    }));
  return [];
}

/** Runs the passive rules of all builds. */
export class BattleConditionalSystem {
  private readonly buffs: ConditionBuffs;

  constructor(readonly config: CombatConfig | undefined) {
    this.buffs = new ConditionBuffs(config);
  }

  /** Low health is looked for at the first tick of every tenth of a second. */
  beginTick({ scene, frame, ticksPerSecond }: BattleTickContext): void {
    // Multiplying before dividing keeps full steps exact: at 30 ticks a second, tick 3 gives 100
    // ms and not a fraction below it, which would delay the check by a tick.
    const nowMs = (1000 * frame.tick) / ticksPerSecond;
    for (const actor of scene.queryAll(BattleConditionsComponent, BattleHealthComponent)) {
      const conditions = actor.need(BattleConditionsComponent);
      if (!isLivingActor(actor) || nowMs < conditions.nextHealthCheckMs) continue;
      // The next check is the following multiple of 100 ms, not 100 ms from now, so a check that
      // comes late does not shift the later ones. After tick 1, at about 33 ms, it is 100.
      conditions.nextHealthCheckMs = HEALTH_CHECK_MS * (Math.floor(nowMs / HEALTH_CHECK_MS) + 1);
      let changed = false;
      for (const state of conditions.states) {
        const { rule } = state.bound;
        if (rule.kind !== 'low-health-attribute') continue;
        // Health exactly at the threshold counts as low.
        const active = compareHealthShare(actor.need(BattleHealthComponent), rule.threshold) <= 0;
        // The comparison must come before the flag is overwritten. Once one rule has changed, the
        // result stays true, and the attributes are rebuilt once for the actor however many rules
        // switched.
        changed ||= active !== state.active;
        state.active = active;
      }
      if (changed) rebuildConditionAttributes(actor);
    }
  }

  beforeDamage(
    context: BattleTickContext,
    intent: PendingDamage,
    attacker: CombatantState,
    request: DamageRequest,
  ): BeforeDamageResult {
    return applyDamageConditions(context, intent, attacker, request);
  }

  /**
   * The conditions grow stricter from top to bottom, so the order matters. Block windows open even
   * for a miss, the target's stacks need no living attacker, kills count for damage of any kind,
   * and only a direct hit that did damage reaches followUpHit.
   */
  afterDamage(context: BattleTickContext, intent: PendingDamage, resolution: DamageResolution): void {
    const source = context.scene.findEntityById(intent.sourceEntityId);
    const target = context.scene.findEntityById(intent.targetEntityId);
    const sourceStates = statesOf(source);
    const targetStates = statesOf(target);
    if (sourceStates.length === 0 && targetStates.length === 0) return;

    const isDirect = isDirectHit(intent);
    if (
      isLivingActor(source) &&
      isDirect &&
      intent.skill &&
      resolution.outcome !== BattleDamageOutcome.TargetDead
    )
      this.openBlockWindows(context, sourceStates, intent.skill);
    // Only a death on the other team counts as a kill here. Health of 0 alone does not prove that
    // this hit caused it, which is why the uses below also ask for damage done.
    const killed =
      resolution.defenderHealthAfter === 0 &&
      source !== undefined &&
      target !== undefined &&
      source.get(BattleActorComponent)?.team !== target.get(BattleActorComponent)?.team;
    // Does not ask whether the attacker still lives. The summon handler checks the flag set here
    // when a death rule fires.
    if (killed && resolution.healthDamage > 0) this.suppressDeathSummons(context, sourceStates, target);
    if (isLivingActor(target)) this.stackDefence(target, targetStates, resolution);

    if (!isLivingActor(source) || resolution.appliedDamage <= 0) return;
    if (killed)
      for (const state of sourceStates) {
        const { rule } = state.bound;
        // No attribute rebuild follows, because these stacks are read as a damage bonus before a
        // hit and grant no attributes.
        if (rule.kind === 'kill-damage') state.stacks = Math.min(state.stacks + 1, rule.maximum);
      }
    if (isDirect && isMultiplied(intent.request))
      this.followUpHit({ context, source, intent, resolution }, target);
  }

  /** One falling hammer of the caster's skill has been released. */
  onSkillObjectReleased({ events }: BattleTickContext, caster: Entity, plan: SkillPlan): void {
    // Called once for each object, so a volley of three heals three times.
    for (const { bound } of statesOf(caster))
      if (bound.rule.kind === 'release-healing' && namesSkill(bound.rule, plan))
        healByShare(caster, bound.rule.basisPoints, events);
  }

  /** Certain outcomes take no draw. */
  roll({ formulaPorts }: BattleTickContext, chance: number): boolean {
    return formulaPorts.random.rollBasisPoints(chance);
  }

  stack(actor: Entity, state: ConditionState, maximum: number): void {
    // At the maximum nothing changes, so the rebuild is spared as well.
    if (state.stacks >= maximum) return;
    state.stacks++;
    rebuildConditionAttributes(actor);
  }

  private openBlockWindows(
    { frame, ticksPerSecond }: BattleTickContext,
    states: readonly ConditionState[],
    skill: SkillPlan,
  ): void {
    for (const state of states) {
      const { rule } = state.bound;
      // A further hit with the skill restarts the window from the current tick; durations do not
      // add up. 1000 ms at 30 ticks a second opened in tick 1 end at tick 31.
      if (rule.kind === 'after-skill-block' && acceptsSkill(rule, skill))
        state.expiresAt = frame.tick + wholeTicks(rule.durationMs, ticksPerSecond);
    }
  }

  private suppressDeathSummons(
    context: BattleTickContext,
    states: readonly ConditionState[],
    target: Entity,
  ): void {
    for (const { bound } of states) {
      // Each rule has its own chance, tried in order, and the first success ends the loop so that
      // later rules take no draw.
      if (bound.rule.kind !== 'suppress-death-summons' || !this.roll(context, bound.rule.chance)) continue;
      target.need(BattleHealthComponent).deathSummonsSuppressed = true;
      return;
    }
  }

  private stackDefence(
    target: Entity,
    states: readonly ConditionState[],
    { outcome, appliedDamage, damageType }: DamageResolution,
  ): void {
    // A block counts whatever damage came through, while a wound needs physical damage above 0.
    const blocked = outcome === BattleDamageOutcome.Blocked;
    const hurt = appliedDamage > 0 && damageType === BattleDamage.Physical;
    for (const state of states) {
      const { rule } = state.bound;
      if (rule.kind !== 'stack-attribute') continue;
      if (
        (rule.event === BattleStackEvent.Block && blocked) ||
        (rule.event === BattleStackEvent.PhysicalHurt && hurt)
      )
        this.stack(target, state, rule.maximum);
    }
  }

  /** What a direct hit that did damage brings about. */
  private followUpHit(hit: AnsweredHit, target: Entity | undefined): void {
    const { context, source, intent, resolution } = hit;
    // Stands outside the loop over the rules because rules for the same buff are joined into one
    // bleed.
    if (isLivingActor(target)) this.buffs.applyUniqueHitDots(hit, target);
    const states = statesOf(source);
    const killed = resolution.healthDamage > 0 && resolution.defenderHealthAfter === 0;
    for (const { bound } of states) {
      const { rule } = bound;
      if (!acceptsSkill(rule, intent.skill)) continue;
      if (rule.kind === 'kill-healing' && killed) healByShare(source, rule.basisPoints, context.events);
      // The roll comes last in the chain. Moved forward, it would take draws for hits that cannot
      // receive the buff and shift every later random result.
      if (
        rule.kind === 'hit-buff' &&
        isLivingActor(target) &&
        (!rule.normalAttackOnly || intent.request.sourceTag === BattleDamageSource.Attack) &&
        this.roll(context, rule.chance)
      )
        this.buffs.applyHitBuff(hit, target, bound as BoundCondition<'hit-buff'>);
    }
    // Hits that had no chance to be critical must not count towards a streak; one that was
    // critical anyway still passes.
    const couldBeCritical = isMultiplied(intent.request) && intent.request.canCritical;
    if (!couldBeCritical && !resolution.critical) return;
    for (const state of states) this.followUpCritical(hit, target, state);
  }

  private followUpCritical(hit: AnsweredHit, target: Entity | undefined, state: ConditionState): void {
    const { context, source, intent, resolution } = hit;
    const { rule } = state.bound;
    // Must run before the return below, since it is the ordinary hits that it counts.
    if (rule.kind === 'critical-streak') countStreak(context, state, rule, resolution.critical);
    if (!resolution.critical) return;
    if (rule.kind === 'stack-attribute' && rule.event === BattleStackEvent.Critical)
      this.stack(source, state, rule.maximum);
    if (rule.kind === 'critical-buff' && acceptsSkill(rule, intent.skill)) {
      // If the critical hit killed the target, a buff meant for it is dropped, while one for the
      // attacker still applies.
      const recipient = rule.self ? source : target;
      if (isLivingActor(recipient))
        this.buffs.applyCriticalBuff(hit, recipient, state.bound as BoundCondition<'critical-buff'>);
    }
  }
}

/** Enough hits in a row without a critical one open a window in which every hit is critical. */
function countStreak(
  { frame, ticksPerSecond }: BattleTickContext,
  state: ConditionState,
  { count, durationMs }: BattleConditionRule<'critical-streak'>,
  critical: boolean,
): void {
  // The count is raised only while no window is open, as the increment is skipped when the expiry
  // check fails. With a count of 2 and 3 ticks, the second ordinary hit in tick 2 sets the expiry
  // to 5, which covers ticks 3 and 4.
  if (critical) state.consecutive = 0;
  else if (state.expiresAt <= frame.tick && ++state.consecutive >= count) {
    state.consecutive = 0;
    state.expiresAt = frame.tick + wholeTicks(durationMs, ticksPerSecond);
  }
}
