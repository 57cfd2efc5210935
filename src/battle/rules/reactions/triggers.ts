/*
 * Decides which of a fighter's reactive rules fire for an event and applies their effects.
 * `beginTick` has to run first in a tick, since it renews the allowance of firings and clears
 * spent shields. Around each hit `beforeDamage` may alter the request and the attacker, and
 * `afterDamage` fires the rules of both sides. These paths share the generator `eligible`, which
 * checks the conditions and charges cooldown and allowance. Summons are held in `spawns` until
 * `flushSpawns` turns them into actors.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import { BattleActorComponent, BattleHealthComponent, BattleWaveMemberComponent } from '../../sim/components';
import type { CombatantState, DamageRequest, DamageResolution } from '../../sim/damage/damageTypes';
import type { StageActorConfig } from '../../sim/definition';
import { compareHealthShare, isLivingActor } from '../../sim/health';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import { BATTLE_LIMITS, BattleNodeType, BattleTrigger } from '../../sim/vocabulary';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import type { ById, CombatConfig } from '../config/combatConfig';
import {
  BattleBuildComponent,
  type BattleRule,
  BattleShieldsComponent,
  type BoundTrigger,
} from '../loadout/build';
import type { SkillPlan } from '../skills/skillPlans';
import type { BeforeDamageResult } from './conditionDamage';
import { isMultiplied } from './conditionHits';
import { BattleConditionalSystem } from './conditions';
import { applyTriggerEffect, type DeferredSummon } from './triggerEffects';

/** Runs the rules of all builds: the reactive ones itself, the passive ones through `conditions`. */
export class BattleMechanismSystem {
  readonly conditions: BattleConditionalSystem;
  /** Firings that this tick still allows. */
  remainingProcs: number = BATTLE_LIMITS.MaxProcsPerTick;
  /**
   * Kept apart from the scene until `flushSpawns`, so no actor is added while rules are still
   * firing.
   */
  readonly spawns: DeferredSummon[] = [];

  constructor(
    readonly config: CombatConfig | undefined,
    readonly monsters: ById<StageActorConfig> = {},
  ) {
    this.conditions = new BattleConditionalSystem(config);
  }

  beginTick(context: BattleTickContext): void {
    this.remainingProcs = BATTLE_LIMITS.MaxProcsPerTick;
    this.conditions.beginTick(context);
    for (const actor of context.scene.queryAll(BattleShieldsComponent, BattleHealthComponent))
      dropSpentShields(actor, context.frame.tick);
  }

  /**
   * Rules of the attacker work on copies, so neither the queued request nor the given attacker
   * state is changed. Bonuses of several effects add up: 2500 and 1000 raise the attacker's own
   * value by 3500. The passive conditions then receive the altered versions.
   */
  beforeDamage(
    context: BattleTickContext,
    intent: PendingDamage,
    attacker: CombatantState,
  ): BeforeDamageResult {
    const source = context.scene.findEntityById(intent.sourceEntityId);
    const target = context.scene.findEntityById(intent.targetEntityId);
    let request: DamageRequest = intent.request;
    let bonus = 0;
    // Going through `eligible` costs allowance and starts cooldowns even if no effect applies, so
    // hits that cannot be changed are sorted out first.
    if (source && target && isMultiplied(request) && hasRules(source, BattleTrigger.BeforeDamage)) {
      for (const { rule } of this.eligible(context, source, target, BattleTrigger.BeforeDamage, intent)) {
        for (const effect of rule.effects) {
          if (effect.kind === 'ignore-defense') request = { ...request, ignoresDefense: true };
          else if (effect.kind === 'ignore-block') request = { ...request, ignoresBlock: true };
          else if (effect.kind === 'damage-bonus') bonus += effect.basisPoints;
        }
      }
    }
    const outgoingDamageBonusBasisPoints = (attacker.outgoingDamageBonusBasisPoints ?? 0) + bonus;
    return this.conditions.beforeDamage(
      context,
      intent,
      bonus === 0 ? attacker : { ...attacker, outgoingDamageBonusBasisPoints },
      request,
    );
  }

  /**
   * The passive conditions hear of every resolution, even one without damage; the reactive rules
   * do not.
   */
  afterDamage(context: BattleTickContext, intent: PendingDamage, resolution: DamageResolution): void {
    this.conditions.afterDamage(context, intent, resolution);
    if (resolution.appliedDamage <= 0) return;
    const source = context.scene.findEntityById(intent.sourceEntityId);
    const target = context.scene.findEntityById(intent.targetEntityId);
    // The absorbed part is charged before any rule fires. Otherwise a shield granted by this very
    // hit would pay for damage that it did not stop.
    if (target) absorb(target, resolution.shieldDamage);
    if (source) this.dispatch(context, source, target, BattleTrigger.Hit, intent);
    // A target that the hit killed fires no hurt rules; its death rules run through `beforeDeath`.
    // The attacker's hit rules above do fire on a killing blow.
    if (isLivingActor(target)) this.dispatch(context, target, source, BattleTrigger.Hurt, intent);
  }

  onSkillObjectReleased(context: BattleTickContext, caster: Entity, plan: SkillPlan): void {
    this.conditions.onSkillObjectReleased(context, caster, plan);
  }

  /** The killer may have died in the same tick, but it is still there. */
  beforeDeath(context: BattleTickContext, actor: Entity): void {
    const killer = context.scene.findEntityById(actor.get(BattleHealthComponent)?.lastDamageSourceId);
    // No hit is passed on, so the limits on source, arcane skills and depth do not apply to death
    // rules.
    this.dispatch(context, actor, killer, BattleTrigger.Death);
  }

  flushSpawns(context: BattleTickContext): void {
    if (this.spawns.length === 0) return;
    const room = BATTLE_LIMITS.MaxActors - context.scene.queryAll(BattleActorComponent).length;
    // A negative count would make `slice` cut from the end and let some through, hence the floor
    // of 0. Summons beyond the room are dropped, not kept for a later tick.
    for (const { config, team, wave, generation } of this.spawns.slice(0, Math.max(0, room))) {
      const actor = context.spawnActor(config, team);
      // Wave 0 stands for an owner outside any wave, so its summons get no membership either.
      if (wave !== 0) actor.add(new BattleWaveMemberComponent(wave));
      actor.need(BattleBuildComponent).summonGeneration = generation;
    }
    this.spawns.length = 0;
  }

  /** Fires the owner's rules for an event. */
  dispatch(
    context: BattleTickContext,
    owner: Entity,
    opponent: Entity | undefined,
    event: BattleTrigger,
    intent?: PendingDamage,
  ): void {
    if (!hasRules(owner, event)) return;
    for (const bound of this.eligible(context, owner, opponent, event, intent)) {
      const firing = { world: context, owner, opponent, bound, intent };
      for (const effect of bound.rule.effects) applyTriggerEffect(firing, effect, this);
    }
  }

  /**
   * The rules that fire, one at a time: the effects of each are applied before the next is looked at.
   * Chance comes last, so that rules held back by anything else draw no number.
   */
  *eligible(
    context: BattleTickContext,
    owner: Entity,
    opponent: Entity | undefined,
    event: BattleTrigger,
    intent?: PendingDamage,
  ): Generator<BoundTrigger, void> {
    const build = owner.get(BattleBuildComponent);
    if (!build || (intent?.procDepth ?? 0) >= BATTLE_LIMITS.MaxProcDepth) return;
    const { tick } = context.frame;
    for (const bound of build.rules.get(event) ?? []) {
      if (this.remainingProcs <= 0) return;
      const { rule, key } = bound;
      if (intent && !acceptsHit(rule, intent)) continue;
      // A rule may fire again on the tick stored here. With 100 ms at 30 ticks a second, firing at
      // tick 1 stores 4; with no cooldown the current tick is stored and the next hit in it may
      // fire too.
      if (tick < (build.cooldownUntil.get(key) ?? 0)) continue;
      if (!meetsHealth(rule, owner) || !meetsStatus(rule, opponent)) continue;
      if (!context.formulaPorts.random.rollBasisPoints(rule.chanceBasisPoints)) continue;
      // Cooldown and allowance are charged before the rule is handed out, so they already hold
      // while its effects run.
      build.cooldownUntil.set(key, tick + this.ticks(context, rule.cooldownMs));
      this.remainingProcs--;
      yield bound;
    }
  }

  ticks({ ticksPerSecond }: BattleTickContext, ms: number): number {
    return wholeTicks(ms, ticksPerSecond);
  }
}

const hasRules = (owner: Entity, event: BattleTrigger): boolean =>
  owner.get(BattleBuildComponent)?.rules.has(event) ?? false;

const DIRECT_SOURCES: readonly string[] = ['normal-attack', 'skill'];

/**
 * Damage tagged 'effect' is not in the default list, which keeps damage dealt by rules from
 * setting off further ones. A hit without a skill counts as not arcane.
 */
function acceptsHit({ sources, allowArcane }: BattleRule, { request, skill }: PendingDamage): boolean {
  const accepted: readonly string[] = sources ?? DIRECT_SOURCES;
  return (
    accepted.includes(request.sourceTag) &&
    (allowArcane === true || skill?.config.nodeType !== BattleNodeType.Arcane)
  );
}

/**
 * Strictly below: 500 of 1000 health does not meet a limit of 5000.
 */
const meetsHealth = ({ selfHealthBelowBasisPoints: below }: BattleRule, owner: Entity): boolean =>
  below === undefined || compareHealthShare(owner.need(BattleHealthComponent), below) < 0;

/**
 * A status is looked for among the tags of the opponent's buffs. If there is no opponent, or it
 * has no buffs component, the condition fails.
 */
const meetsStatus = ({ targetStatus }: BattleRule, opponent: Entity | undefined): boolean =>
  targetStatus === undefined ||
  (opponent?.get(BattleBuffsComponent)?.instances.some(({ config }) => config.tags.includes(targetStatus)) ??
    false);

function dropSpentShields(actor: Entity, tick: number): void {
  const { instances } = actor.need(BattleShieldsComponent);
  // Backwards, because `splice` moves up the entries behind the removed one and a forward walk
  // would skip one.
  for (let index = instances.length - 1; index >= 0; index--) {
    const { remaining, expiresAt } = instances[index]!;
    if (expiresAt > tick && remaining > 0) continue;
    instances.splice(index, 1);
    // Only the unspent rest is taken off, as the spent part left the total when the damage did. A
    // shield of 100 that absorbed 30 takes 70 with it.
    actor.need(BattleHealthComponent).currentShield -= remaining;
  }
}

/** The shields that rules granted take their part of the damage in the order in which they came. */
function absorb(target: Entity, shieldDamage: number): void {
  // Whatever is left after the loop was paid by shield points that no rule granted. With 50
  // absorbed and 20 in a rule's shield, 30 are charged to no entry.
  let left = shieldDamage;
  for (const shield of target.get(BattleShieldsComponent)?.instances ?? []) {
    const taken = Math.min(shield.remaining, left);
    shield.remaining -= taken;
    left -= taken;
  }
}
