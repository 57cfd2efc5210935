/*
 * Decides when learned arcanes fire and carries out their casts. Every tick, `update` handles
 * casts owed to lost health, then tries arcanes that are off cooldown, then advances the effects
 * in flight. `afterDamage` reacts to hits by spending armed arcanes and rolling for extra casts.
 * Both routes end in `cast`, whose result says whether anything happened; casts set off by health
 * or attacks pass through `castDirect`, which has a limit per tick in place of cooldowns. The
 * state between calls lives in the owner's BattleArcanesComponent.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import {
  BattleActorComponent,
  BattleHealthComponent,
  BattleTargetComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import type { CombatantState, DamageResolution } from '../../sim/damage/damageTypes';
import { hostiles } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { SeededBattleRandom } from '../../sim/random';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import {
  BATTLE_LIMITS,
  BattleAction,
  BattleArcaneMode,
  BattleBuffBehavior,
  BattleDamageOutcome,
  BattleDamageSource,
  BattleDelivery,
  BattleNodeType,
  BattleSelection,
  BattleStatus,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import { type BattleBuffInstance, BattleBuffsComponent } from '../buffs/buffComponents';
import { actionBlocked, dispelBattleDebuffs, healByShare, shuffled } from '../buffs/buffs';
import { combatantState } from '../combatantState';
import type { CombatConfig } from '../config/combatConfig';
import { skillValue } from '../skills/skillExecution';
import type { SkillPlan } from '../skills/skillPlans';
import { applyArcaneBuff } from './arcaneBuffs';
import { BattleArcanesComponent } from './arcaneComponents';
import { ARCANE_TIMING, type ArcaneEffects, bodyCenter, distanceBetween } from './arcaneEffects';

/** A cast that a hit or lost health set off, at somebody or at nobody in particular. */
interface DirectedCast {
  /**
   * Passing the object at all marks the cast as directed, even when it is empty as for lost
   * health. Enemy casts then fall back to the caster's current target.
   */
  readonly targetId?: number;
}

const modeOf = ({ config }: SkillPlan) => config.executor.args.mode as BattleArcaneMode;

const buffsOf = (entity: Entity) => entity.get(BattleBuffsComponent)?.instances ?? [];

/** Still has damage to deal. */
const isTicking = ({ config, rawDamage = 0, nextTick, expiresAt }: BattleBuffInstance) =>
  config.behavior === BattleBuffBehavior.Dot &&
  rawDamage > 0 &&
  nextTick !== undefined &&
  (expiresAt === undefined || nextTick <= expiresAt);

/** What learned arcanes do. They need no animation and never hold their owner up. */
export class ArcaneCasting {
  constructor(
    private readonly config: CombatConfig,
    /** The arcane stream. */
    private readonly random: SeededBattleRandom,
    private readonly effects: ArcaneEffects,
  ) {}

  update(context: BattleTickContext): void {
    const { tick } = context.frame;
    for (const entity of context.scene.queryAll(BattleArcanesComponent)) {
      if (!isLivingActor(entity)) continue;
      const arcanes = entity.need(BattleArcanesComponent);
      // Runs before the block check, so lost health can set off arcanes while the owner's skills
      // are blocked.
      this.checkMissingHealth(context, entity, arcanes);
      if (actionBlocked(entity, BattleAction.Skill)) continue;
      // A higher id goes first. The list is a copy, so casting does not disturb the learned map.
      const byPriority = [...arcanes.learned.values()].sort((a, b) => b.config.id - a.config.id);
      for (const plan of byPriority) {
        const { id, cooldownMs } = plan.config;
        // An armed arcane is skipped even after its cooldown has run out, until a hit spends it.
        if (tick < (arcanes.cooldownUntil.get(id) ?? 0) || arcanes.armed.has(id)) continue;
        // A cast that did nothing starts no cooldown and is tried again next tick. Arming counts
        // as success, so an on-hit arcane's cooldown runs from the arming, not from the hit.
        if (!this.cast(context, entity, plan)) continue;
        arcanes.cooldownUntil.set(id, tick + wholeTicks(cooldownMs, context.ticksPerSecond));
        emitCast(context, entity, plan);
      }
    }
    this.effects.update(context);
  }

  /** Twenty times a second, whatever the length of a tick. */
  private checkMissingHealth(
    context: BattleTickContext,
    entity: Entity,
    arcanes: BattleArcanesComponent,
  ): void {
    if (arcanes.healthCasts.length === 0) return;
    // Phase counts thousandths of a second times the tick rate, so whole numbers carry the
    // remainder without drift. With a check every 50 ms, 60 ticks a second give a period of 3000
    // and a check each third tick; 10 ticks a second give 500 and two checks in one tick.
    arcanes.healthCheckPhase += 1000;
    const period = context.ticksPerSecond * ARCANE_TIMING.healthCheckMs;
    while (arcanes.healthCheckPhase >= period) {
      arcanes.healthCheckPhase -= period;
      // Health is read once per check, so a heal set off by one entry does not change what the
      // next entries see until the following check.
      const { maxHealth, currentHealth } = entity.need(BattleHealthComponent);
      const missing = COMBAT_PERCENT_SCALE * (maxHealth - currentHealth);
      for (const cast of arcanes.healthCasts) {
        // With a threshold of a fifth of the scale and 45% of health gone, the quotient is 2.25
        // and the bucket 2. Coming from bucket 0, that is one cast, not two.
        const bucket = Math.floor(missing / (maxHealth * cast.threshold));
        if (bucket <= cast.highestBucket) continue;
        // Recorded before the cast, so one that fails or meets the tick's limit is not repeated
        // for this bucket. Healing does not lower it, and falling to the same depth again sets off
        // nothing.
        cast.highestBucket = bucket;
        this.castDirect(context, entity, cast.skill, {});
      }
    }
  }

  /** Neither reads nor sets a cooldown. */
  private castDirect(
    context: BattleTickContext,
    entity: Entity,
    plan: SkillPlan,
    directed: DirectedCast,
  ): void {
    const arcanes = entity.need(BattleArcanesComponent);
    // The first direct cast in a new tick resets the owner's count, which health and attack casts
    // share.
    if (arcanes.directCastTick !== context.frame.tick) {
      arcanes.directCastTick = context.frame.tick;
      arcanes.directCastCount = 0;
    }
    if (arcanes.directCastCount >= BATTLE_LIMITS.MaxProcsPerTick) return;
    // Counted before the outcome is known, so failed attempts use up the limit too.
    arcanes.directCastCount++;
    if (this.cast(context, entity, plan, directed)) emitCast(context, entity, plan);
  }

  /** True when the arcane did something. */
  cast(context: BattleTickContext, caster: Entity, plan: SkillPlan, directed?: DirectedCast): boolean {
    switch (modeOf(plan)) {
      case BattleArcaneMode.OnHitDot:
        return this.castOnHit(context, caster, plan, directed);
      case BattleArcaneMode.Heal:
        return this.castHeal(context, caster, plan, directed !== undefined);
      case BattleArcaneMode.SelfBuff:
        return this.castSelfBuff(context, caster, plan, directed !== undefined);
      case BattleArcaneMode.TargetBuff:
      case BattleArcaneMode.Projectile:
        return this.castAtEnemies(context, caster, plan, directed);
    }
  }

  /** By itself it waits for the owner's next hit. */
  private castOnHit(
    context: BattleTickContext,
    caster: Entity,
    plan: SkillPlan,
    directed: DirectedCast | undefined,
  ): boolean {
    // The plan itself is stored, so the hit applies the arcane at the level it had when armed.
    if (!directed) {
      caster.need(BattleArcanesComponent).armed.set(plan.config.id, plan);
      return true;
    }
    const target = context.scene.findEntityById(directed.targetId);
    if (!isLivingActor(target)) return false;
    applyArcaneBuff(context, this.config, caster, target, plan);
    return true;
  }

  private castHeal(
    context: BattleTickContext,
    caster: Entity,
    plan: SkillPlan,
    isDirected: boolean,
  ): boolean {
    const dispels = caster.need(BattleArcanesComponent).build?.arcaneHealDispels ?? [];
    // Judged before healing and without rolling, so a debuff with some chance of removal is reason
    // enough to cast at full health.
    const canDispel =
      dispels.some(({ chance }) => chance > 0) &&
      buffsOf(caster).some(({ config }) => config.tags.includes(BattleStatus.Negative));
    const healed = healByShare(caster, skillValue(plan, 'healthRestoreBasisPoints'), context.events);
    // Undirected, a heal with nothing to restore or dispel reports false and keeps its cooldown. A
    // directed one goes on to its dispel rolls regardless.
    if (!isDirected && healed === 0 && !canDispel) return false;
    for (const { chance, count } of dispels) {
      if (this.random.rollBasisPoints(chance))
        dispelBattleDebuffs(caster, count, this.random, context.events);
    }
    return true;
  }

  /** Kept for when enemies are near or a wound still bleeds. */
  private castSelfBuff(
    context: BattleTickContext,
    caster: Entity,
    plan: SkillPlan,
    isDirected: boolean,
  ): boolean {
    // A directed cast skips these tests and applies the buff even to an owner already invincible
    // or with no enemy in range.
    if (!isDirected) {
      if (combatantState(caster).invincible) return false;
      const isNeeded = buffsOf(caster).some(isTicking) || this.candidates(context, caster, plan).length > 0;
      if (!isNeeded) return false;
    }
    applyArcaneBuff(context, this.config, caster, caster, plan);
    return true;
  }

  private castAtEnemies(
    context: BattleTickContext,
    caster: Entity,
    plan: SkillPlan,
    directed: DirectedCast | undefined,
  ): boolean {
    const candidates = this.candidates(context, caster, plan);
    if (candidates.length === 0) return false;
    const wantedId = directed?.targetId ?? caster.get(BattleTargetComponent)?.targetEntityId;
    // A status goes to the wanted enemy or to nobody: if that enemy is out of range, the cast
    // fails and does not pick another.
    if (modeOf(plan) === BattleArcaneMode.TargetBuff) {
      const target = candidates.find(({ id }) => id === wantedId);
      if (target) applyArcaneBuff(context, this.config, caster, target, plan);
      return target !== undefined;
    }
    const { selection, delivery } = plan.config.executor.args;
    const order =
      selection === BattleSelection.Random
        ? shuffled(candidates, this.random)
        : wantedThenNearest(caster, candidates, wantedId);
    const count = skillValue(plan, 'projectileCount');
    for (let index = 0; index < count; index++) {
      // Wraps round when projectiles outnumber enemies: three projectiles at A and B go to A, B,
      // A. The early return above keeps the divisor from being 0.
      const target = order[index % order.length]!;
      if (delivery === BattleDelivery.Instant) this.effects.strike(context, caster, target, plan);
      else this.effects.launch(context, caster, target, plan);
    }
    return true;
  }

  /** The enemies whose centre lies within the arcane's range of the caster's, in ascending id. */
  private candidates(context: BattleTickContext, caster: Entity, plan: SkillPlan): Entity[] {
    // The configured range is scaled to the units of combat positions before comparing; an enemy
    // exactly at the limit counts.
    const range = skillValue(plan, 'castRange') * COMBAT_POSITION_SCALE;
    const from = bodyCenter(caster);
    return hostiles(context.scene, caster.need(BattleActorComponent).team).filter(
      (enemy) => distanceBetween(bodyCenter(enemy), from) <= range,
    );
  }

  /** The owner's own hits spend its armed arcanes; its basic attacks may set off others. */
  afterDamage(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void {
    const { skill, request, procDepth = 0, targetEntityId } = pending;
    const isAttack = request.sourceTag === BattleDamageSource.Attack;
    // Only damage that was really dealt by a direct attack or skill passes. Excluding arcane
    // skills and hits with a proc depth keeps arcanes from setting off one another in a chain.
    if (
      resolution.outcome !== BattleDamageOutcome.Applied ||
      resolution.appliedDamage <= 0 ||
      procDepth !== 0 ||
      skill?.config.nodeType === BattleNodeType.Arcane ||
      !(isAttack || request.sourceTag === BattleDamageSource.Skill)
    )
      return;
    const source = context.scene.findEntityById(pending.sourceEntityId);
    const target = context.scene.findEntityById(targetEntityId);
    const arcanes = source?.get(BattleArcanesComponent);
    if (!isLivingActor(source) || !target || !arcanes) return;
    for (const plan of arcanes.armed.values()) {
      // Uses the attacker's state from the hit itself instead of reading the caster anew.
      if (isLivingActor(target)) applyArcaneBuff(context, this.config, source, target, plan, attacker);
    }
    // Cleared even if the hit killed the target, so a killing blow spends the armed arcanes
    // without effect.
    arcanes.armed.clear();
    // Attacks that carry a skill spend armed arcanes but do not roll for the casts below.
    if (!isAttack || skill) return;
    for (const { chance, skill: plan } of arcanes.attackCasts) {
      // Each entry rolls on its own, and before the tick's limit is looked at, so reaching the
      // limit does not change how many rolls are drawn.
      if (this.random.rollBasisPoints(chance))
        this.castDirect(context, source, plan, { targetId: targetEntityId });
    }
  }
}

function emitCast(context: BattleTickContext, entity: Entity, { config }: SkillPlan): void {
  context.events.emit('arcane/cast', { entityId: entity.id, skillId: config.id, name: config.name });
}

/**
 * Sorts a copy: the wanted enemy first, then by horizontal distance, then by lower id so that ties
 * have a fixed order. With the caster at 0, enemy 4 at 30, enemy 7 at -30 and wanted enemy 9 at
 * 80, the order is 9, 4, 7. Without a wanted id, distance decides from the start.
 */
function wantedThenNearest(
  caster: Entity,
  candidates: readonly Entity[],
  wantedId: number | null | undefined,
): Entity[] {
  const from = bodyCenter(caster).x;
  const distance = (entity: Entity) => Math.abs(bodyCenter(entity).x - from);
  return [...candidates].sort(
    (a, b) =>
      Number(b.id === wantedId) - Number(a.id === wantedId) || distance(a) - distance(b) || a.id - b.id,
  );
}
