/*
 * Carries out the consequences of resolved damage: knockback, bursts, healing on a kill,
 * knock-ups, stuns and buffs. apply is the way in, and its order matters, because each check it
 * passes narrows what may still follow. Knockback and bursts come first, then healing for a kill,
 * and last what needs a living target. Both kinds of buff are built here and go through add.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import type { CombatantState, DamageResolution } from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import { isLivingActor } from '../../sim/health';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import {
  type BattleAction,
  BattleBuffBehavior,
  type BattleDamage,
  BattleDamageOutcome,
  BattleDisplacement,
  BattleSkillOperation,
} from '../../sim/vocabulary';
import type { BattleBuffInstance } from '../buffs/buffComponents';
import { blockedActionsOf, lastingFor } from '../buffs/buffFields';
import { addBattleBuff, healByShare } from '../buffs/buffs';
import type { CombatConfig } from '../config/combatConfig';
import { mechanicsOf, operationsOf } from './skillExecution';
import { type SkillPlan, type SkillPlanOperation, skillOperationValue } from './skillPlans';
import type { BattleSpatialSkillSystem } from './spatialSkills';

/** What follows when a skill's hit has landed. */
export class SkillHitEffects {
  constructor(
    private readonly config: CombatConfig,
    private readonly spatial: BattleSpatialSkillSystem,
    private readonly nextId: () => number,
  ) {}

  apply(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void {
    const { scene } = context;
    const { skill, skillSlot, castContext, hitKnockback, sourceEntityId } = pending;
    const source = scene.findEntityById(sourceEntityId);
    const target = scene.findEntityById(pending.targetEntityId);
    // Stands before the check for a skill because burst damage carries its knockback but no skill,
    // and would otherwise return too early. A hit that applied no damage pushes nobody.
    if (hitKnockback && resolution.appliedDamage > 0 && source && target) {
      const { skill: cause, cast, distance } = hitKnockback;
      this.spatial.forceMove(context, source, target, cause, cast, BattleDisplacement.Knockback, distance);
    }
    // Comes before the check for a living target, so a killing hit can still set off its bursts.
    this.spatial.queueHitAreas(context, pending, resolution, attacker);
    if (!skill || resolution.outcome !== BattleDamageOutcome.Applied) return;

    const isImpact = skillSlot === 'impact';
    // Must come before the living check, which a killed target fails. Asking for health damage as
    // well keeps a hit on someone already at 0 from counting as another kill.
    if (isImpact && resolution.healthDamage > 0 && resolution.defenderHealthAfter === 0)
      healImpactKill(context, sourceEntityId, skill);
    if (!isLivingActor(target)) return;
    // Needs the cast, since forceMove uses its id to tell whether this same cast has already
    // thrown the target up.
    if (source && castContext && skillSlot === 'charge')
      this.spatial.forceMove(context, source, target, skill, castContext, BattleDisplacement.KnockUp);
    if (isImpact) this.stunByVolley(context, sourceEntityId, target, skill);
    for (const operation of operationsOf(skill, BattleSkillOperation.ApplyBuff))
      this.applyBuff(context, sourceEntityId, target, operation, resolution, attacker);
  }

  /** One stun for each buff that the volley names, as long as the longest asks for. */
  private stunByVolley(context: BattleTickContext, sourceId: number, target: Entity, skill: SkillPlan): void {
    // Two mechanics that name the same buff with 500 and 800 ms give one stun of 800 ms; different
    // buffs stay separate.
    const durations = new Map<number, number>();
    for (const { buffId, stunDurationMs } of mechanicsOf(skill, 'hammer-volley'))
      durations.set(buffId, Math.max(durations.get(buffId) ?? 0, stunDurationMs));
    for (const [buffId, durationMs] of durations) {
      const config = this.config.buffs[buffId]!;
      // The name holds the buff id alone, without source or hit, so repeated volley hits hand over
      // the same name.
      this.add(context, target, {
        config,
        runtimeName: `hammer-volley:${buffId}`,
        sourceId,
        nodeId: skill.config.id,
        strength: 0,
        ...lastingFor(context, durationMs),
        blockedActions: blockedActionsOf(config),
      });
    }
  }

  private applyBuff(
    context: BattleTickContext,
    sourceId: number,
    target: Entity,
    entry: SkillPlanOperation,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void {
    const { args } = entry.operation;
    const config = this.config.buffs[Number(args.buffId)]!;
    // Only damage over time gets tick times, a snapshot and raw damage; other buffs are added
    // without these fields.
    const isPeriodic = config.behavior === BattleBuffBehavior.Dot;
    const { blockedActionMask } = args;
    // The first tick is counted from the tick of this hit, and later ones follow at the interval.
    // Raw damage is a share of the final damage: 20 % of a 240 hit is 48 a tick. With a bonus of
    // 50 % left in the snapshot, those 48 would be raised a second time, to 72.
    this.add(context, target, {
      config,
      // A name of its own lets every hit burn for itself.
      runtimeName: isPeriodic
        ? `${args.runtimeNamePrefix}:${sourceId}:${this.nextId()}`
        : String(args.runtimeName),
      sourceId,
      nodeId: entry.nodeId,
      ...lastingFor(context, skillOperationValue(entry, 'durationParameter')),
      strength: skillOperationValue(
        entry,
        'bonusParameter',
        skillOperationValue(entry, 'reductionParameter'),
      ),
      blockedActions: Array.isArray(blockedActionMask) ? (blockedActionMask as BattleAction[]) : [],
      ...(isPeriodic && {
        nextTick: context.frame.tick + wholeTicks(Number(args.firstTickDelayMs), context.ticksPerSecond),
        intervalTicks: wholeTicks(Number(args.tickIntervalMs), context.ticksPerSecond),
        // The hit has already been raised by this bonus.
        sourceSnapshot: { ...attacker, outgoingDamageBonusBasisPoints: 0 },
        damageType: args.damageType as BattleDamage,
        rawDamage: shareOf(resolution.finalDamage, skillOperationValue(entry, 'rawDamageRatioParameter')),
      }),
    });
  }

  private add(context: BattleTickContext, target: Entity, buff: BattleBuffInstance): void {
    addBattleBuff(target, buff, context.events, context.formulaPorts.random);
  }
}

/** A hammer that kills gives its thrower health back. */
function healImpactKill(context: BattleTickContext, sourceId: number, skill: SkillPlan): void {
  // The thrower is looked up again because it may have died or gone while the hammer was under
  // way; then nobody is healed.
  const source = context.scene.findEntityById(sourceId);
  if (!isLivingActor(source)) return;
  // Each operation heals on its own, and so does each kill: two kills in one volley give two
  // heals.
  for (const entry of operationsOf(skill, BattleSkillOperation.HealOnKill))
    healByShare(source, skillOperationValue(entry, 'maxHealthRatioParameter'), context.events);
}
