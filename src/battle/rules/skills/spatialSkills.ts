/*
 * Hands each released cast to the part that carries it through the following ticks: leaps and
 * charges to the motions of bodies, spears, hammers and waves to the flights. Both share one
 * `SpatialJobs` with the queued hit areas. `update` advances them tick by tick, leap landings have
 * a call of their own, and `snapshot` gathers what is to be drawn.
 */
import type { Entity } from '../../../engine/entities';
import type { CombatantState, DamageResolution } from '../../sim/damage/damageTypes';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import { BattleSkillExecutor } from '../../sim/vocabulary';
import { SkillFlights } from './flights';
import { queueHitAreas } from './hitAreas';
import { type ForcedMotionKind, SkillMotions } from './motions';
import type { BattleSkill, SkillCastContext, SkillCastTarget, SkillReleaseOrigin } from './skillComponents';
import type { SkillPlan } from './skillPlans';
import { SpatialJobs } from './spatialJobs';

/** The parts of skills that happen in space over several ticks. */
export class BattleSpatialSkillSystem {
  /**
   * Kept from the last `update`, because `snapshot` gets no context.
   */
  private currentTick = 0;
  private ticksPerSecond = 30;
  /**
   * Declared before its users: field initialisers run from top to bottom, and the next two read
   * it.
   */
  private readonly jobs = new SpatialJobs();
  private readonly motions = new SkillMotions(this.jobs);
  private readonly flights = new SkillFlights(this.jobs);

  /** Releases a cast. A delayed wave starts from where its caster stood when it was granted. */
  begin(
    context: BattleTickContext,
    caster: Entity,
    skill: BattleSkill,
    targets: readonly SkillCastTarget[],
    cast: SkillCastContext,
    origin?: SkillReleaseOrigin,
  ): void {
    // Leap, charge and hammer go by the first target and do nothing when the list is empty. Spears
    // get the whole list, and waves need no target.
    const [first] = targets;
    // Other executors match no case and leave nothing behind here.
    switch (skill.config.executor.key) {
      case BattleSkillExecutor.Leap:
        if (first) this.motions.leap(context, caster, skill, first, cast);
        break;
      case BattleSkillExecutor.Charge:
        if (first) this.motions.charge(context, caster, skill, first, cast);
        break;
      case BattleSkillExecutor.Parabolic:
        this.flights.throwSpears(context, caster, skill, targets, cast);
        break;
      case BattleSkillExecutor.Hammer:
        if (first) this.flights.dropHammers(context, caster, skill, first, cast);
        break;
      case BattleSkillExecutor.Wave:
        this.flights.sendWaves(context, caster, skill, cast, origin);
        break;
    }
  }

  update(context: BattleTickContext): void {
    this.currentTick = context.frame.tick;
    this.ticksPerSecond = context.ticksPerSecond;
    // Bodies move before flights, so a homing spear aims at where its target stands in this tick.
    this.motions.update(context);
    this.flights.update(context);
    this.jobs.dropPastImpacts(this.currentTick);
  }

  /**
   * Apart from `update`, so that the caller decides when in the tick landings strike.
   */
  updateLeapImpacts(context: BattleTickContext): void {
    this.motions.landings.update(context);
  }

  /** The ticks that a cast waits for the enemies it pulls in. */
  pull(context: BattleTickContext, caster: Entity, skill: SkillPlan, cast: SkillCastContext): number {
    return this.motions.pull(context, caster, skill, cast);
  }

  /**
   * False means that the target was not moved, for instance because it is still dropping in.
   */
  forceMove(
    context: BattleTickContext,
    source: Entity,
    target: Entity,
    skill: SkillPlan,
    cast: SkillCastContext,
    kind: ForcedMotionKind,
    distance?: number,
  ): boolean {
    return this.motions.forceMove(context, source, target, skill, cast, kind, distance);
  }

  queueHitAreas(
    context: BattleTickContext,
    pending: PendingDamage,
    resolution: DamageResolution,
    attacker: CombatantState,
  ): void {
    // The bare name is the imported function, not this method, so nothing recurses.
    queueHitAreas(context, this.jobs, pending, resolution, attacker);
  }

  /**
   * The shared jobs are cleared last, after both parts that hold them.
   */
  finish(context: BattleTickContext): void {
    this.motions.finish(context);
    this.flights.clear();
    this.jobs.clear();
  }

  /**
   * Between two updates the time stays the same, however often this is called.
   */
  snapshot(): BattleEffectSnapshot[] {
    return [
      ...this.flights.views(this.currentTick, this.ticksPerSecond),
      ...this.motions.views(this.currentTick, this.ticksPerSecond),
      ...this.jobs.views(),
    ];
  }
}
