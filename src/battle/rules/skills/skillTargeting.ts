/*
 * Decides how far a skill reaches and which enemies it strikes. skillTargets takes the range from
 * skillCastRange, gathers the hostile entities within it, sorts them by distance and then moves
 * the wanted target to the front. A range carries its own metric, either the distance between
 * centres or the gap between bodies, and has to be compared with a distance of the same metric.
 * The phase matters throughout: approaching ignores distance, casting ignores facing, and a melee
 * hit demands an enemy in front.
 */
import type { Entity, EntityScene } from '../../../engine/entities';
import { CombatAttributeId } from '../../sim/attributes';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattlePositionComponent,
  BattleTargetComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import { attackReachMilli, bodyGapMilli, grounded, groundMeleeHit, hostiles } from '../../sim/geometry';
import {
  BATTLE_MELEE_CONTACT_RANGE,
  BattleRangeMetric,
  BattleSkillExecutor,
  BattleSkillOperation,
  BattleTargetPhase,
} from '../../sim/vocabulary';
import type { SkillRangeSpec } from './skillComponents';
import {
  findOperation,
  modifiedValue,
  skillAirHitChance,
  skillHammerAirReach,
  skillValue,
} from './skillExecution';
import { type SkillPlan, skillOperationValue } from './skillPlans';

const isExecutor = (plan: SkillPlan, ...keys: BattleSkillExecutor[]) =>
  (keys as string[]).includes(plan.config.executor.key);

const fromCentre = (worldUnits: number): SkillRangeSpec => ({
  metric: BattleRangeMetric.Center,
  maximumMilli: worldUnits * COMBAT_POSITION_SCALE,
});

/**
 * A range of 0 is ambiguous: it stands for contact range if the basic attack says so, and
 * otherwise for no reach.
 */
function attackRange(actor: Entity): number {
  const range = actor.need(BattleActorComponent).attributes[CombatAttributeId.AttackRange];
  return range === 0 && actor.get(BattleBasicAttackComponent)?.zeroRangeIsMelee
    ? BATTLE_MELEE_CONTACT_RANGE
    : range;
}

/** How far the skill reaches, for a hammer also depending on whom it is thrown at. */
export function skillCastRange(
  actor: Entity,
  plan: SkillPlan,
  phase: 'cast' | 'hit' = BattleTargetPhase.Cast,
  target?: Entity,
): SkillRangeSpec {
  // Applies to a given airborne target alone; without air reach the hammer falls back to its
  // normal range.
  if (isExecutor(plan, BattleSkillExecutor.Hammer) && target && !grounded(target)) {
    const airReach = skillHammerAirReach(plan);
    if (airReach > 0) return fromCentre(airReach);
  }
  const isMultiHit = isExecutor(plan, BattleSkillExecutor.MultiHit);
  // The hits that follow the pull use the body gap further down instead.
  if (isMultiHit && phase === BattleTargetPhase.Cast) {
    // Enemies are pulled in first, so the cast reaches as far as the pull.
    const pull = findOperation(plan, BattleSkillOperation.Pull);
    if (pull) return fromCentre(skillOperationValue(pull, 'selectionRangeParameter'));
  }
  // The root's level value is the base, and the nodes of the tree then change it in order.
  const castRange = modifiedValue(plan, 'castRange', skillValue(plan, 'castRange'));
  if (!isMultiHit && !isExecutor(plan, BattleSkillExecutor.Melee)) return fromCentre(castRange);
  const range = attackRange(actor);
  // A multi-hit skill uses the longer of its own range and the actor's attack range. A melee skill
  // uses its own if that is not 0: with 0 and an attack range of 50 it reaches 50.
  const reach = isMultiHit ? Math.max(castRange, range) : castRange || range;
  return {
    metric: BattleRangeMetric.BodyGap,
    maximumMilli: attackReachMilli(reach * COMBAT_POSITION_SCALE),
  };
}

export const castDistanceMilli = (actor: Entity, target: Entity, spec: SkillRangeSpec): number =>
  spec.metric === BattleRangeMetric.BodyGap
    ? bodyGapMilli(actor, target)
    : Math.abs(target.need(BattlePositionComponent).xMilli - actor.need(BattlePositionComponent).xMilli);

/** A player may summon with nobody in range; everything else needs a target. */
export const skillRequiresTarget = (plan: SkillPlan, manual: boolean): boolean =>
  !(manual && isExecutor(plan, BattleSkillExecutor.Summon));

/** Whom the skill strikes, best first. */
export function skillTargets(
  scene: EntityScene,
  actor: Entity,
  plan: SkillPlan,
  explicitTargetId?: number,
  phase: BattleTargetPhase = BattleTargetPhase.Cast,
): Entity[] {
  // skillCastRange knows no approach, so approaching uses the range of the cast.
  const rangePhase = phase === BattleTargetPhase.Hit ? phase : BattleTargetPhase.Cast;
  const isHit = phase === BattleTargetPhase.Hit;
  const requireFront = isHit && isExecutor(plan, BattleSkillExecutor.Melee);
  // A hammer qualifies through an air-hit chance or through air reach, because the latter makes
  // skillAirHitChance return the full scale.
  const strikesAirborne =
    isExecutor(plan, BattleSkillExecutor.Parabolic, BattleSkillExecutor.Summon) ||
    (isExecutor(plan, BattleSkillExecutor.Hammer) && skillAirHitChance(plan, 'impact') > 0);
  const isInRange = (candidate: Entity, spec: SkillRangeSpec) => {
    // A negative maximum marks an actor without reach, which should not walk up to anybody.
    if (phase === BattleTargetPhase.Approach) return spec.maximumMilli >= 0;
    return spec.metric === BattleRangeMetric.BodyGap
      ? groundMeleeHit(actor, candidate, spec.maximumMilli, requireFront)
      : castDistanceMilli(actor, candidate, spec) <= spec.maximumMilli;
  };

  // Computed once for all grounded enemies; an airborne one gets its own range below, as a hammer
  // may reach it differently.
  const groundSpec = skillCastRange(actor, plan, rangePhase);
  const candidates: { entity: Entity; distance: number }[] = [];
  for (const entity of hostiles(scene, actor.need(BattleActorComponent).team)) {
    const isGrounded = grounded(entity);
    if (!isGrounded && !strikesAirborne) continue;
    // The sorting distance uses the ground metric for everybody, even if the range check used
    // another, because gaps and centre distances cannot be ranked against each other.
    if (isInRange(entity, isGrounded ? groundSpec : skillCastRange(actor, plan, rangePhase, entity)))
      candidates.push({ entity, distance: castDistanceMilli(actor, entity, groundSpec) });
  }
  // The id breaks ties, so the same situation gives the same order whatever the order of the
  // scene.
  candidates.sort((a, b) => a.distance - b.distance || a.entity.id - b.entity.id);
  const sorted = candidates.map(({ entity }) => entity);
  // Hits of a multi-hit skill strike everyone in range, so neither the wanted target nor a count
  // applies. Its cast goes on and yields a single target.
  if (isHit && isExecutor(plan, BattleSkillExecutor.MultiHit)) return sorted;

  const preferredId = explicitTargetId ?? actor.get(BattleTargetComponent)?.targetEntityId;
  // A current target out of range gives way to the nearest candidate, but an explicit one does
  // not: the result is then empty.
  const first =
    sorted.find(({ id }) => id === preferredId) ?? (explicitTargetId === undefined ? sorted[0] : undefined);
  if (!first) return [];
  // Parabolic skills start from the executor's base count, which the tree may change; other skills
  // take one target here.
  const count = isExecutor(plan, BattleSkillExecutor.Parabolic)
    ? modifiedValue(plan, 'targetCount', Number(plan.config.executor.args.baseTargetCount))
    : 1;
  // The first is left out of the rest so that it cannot be struck twice. With distances 300, 100
  // and 100, the first enemy wanted and a count of 2, the result is the first and the second.
  return [first, ...sorted.filter((entity) => entity !== first)].slice(0, count);
}
