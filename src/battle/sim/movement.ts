/*
 * Decides in each tick where living actors walk and which way they look, then applies the
 * decisions together. The update method gathers the shared facts of the tick, passes over actors
 * that are held or lack a needed component, and asks decide for a Step: follow the stick, advance,
 * turn, back off or approach. Those branches read positions without writing them; what they do
 * change is the rest that consumeStep carries in the movement component. Positions and facings are
 * written only in the last loop of update.
 */
import type { Entity } from '../../engine/entities';
import { actionBlocked } from '../rules/buffs/buffs';
import { BattleSkillsComponent, type SkillRangeSpec } from '../rules/skills/skillComponents';
import { castDistanceMilli } from '../rules/skills/skillTargeting';
import { fullAttackCharge, projectedAttackCharge } from './attack/attackCharge';
import { hostileTargetOf, livingCombatants } from './attack/targeting';
import { isProjectileDelivery } from './attackProfile';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleMotionComponent,
  BattleMovementComponent,
  BattlePlayerControlComponent,
  BattlePositionComponent,
  BattleTargetComponent,
  COMBAT_POSITION_SCALE,
  type Facing,
} from './components';
import { attackReachMilli, clampBattleStep, clampBattleX, facingTo } from './geometry';
import type { BattleTickContext } from './tickContext';
import { BattleAction, BattleAttackStrategy, BattleRangeMetric, BattleTeamId } from './vocabulary';

/** An approach ends this far inside the range, so that a small step of the target does not undo it. */
const STOP_INSIDE_RANGE_MILLI = 10 * COMBAT_POSITION_SCALE;

/** An actor that may walk in this tick. */
interface Walker {
  readonly entity: Entity;
  readonly actor: BattleActorComponent;
  readonly position: BattlePositionComponent;
  readonly movement: BattleMovementComponent;
  readonly attack: BattleBasicAttackComponent;
}

interface Step {
  readonly walker: Walker;
  readonly x: number;
  readonly facing: Facing;
}

interface Field {
  readonly context: BattleTickContext;
  readonly hero: Entity | undefined;
  readonly enemiesLive: boolean;
}

/** Moves actors along the lane. All decide from where everybody stood, then all move. */
export class HorizontalMovementSystem {
  update(context: BattleTickContext): void {
    const living = livingCombatants(context.scene);
    const teamOf = (entity: Entity) => entity.need(BattleActorComponent).team;
    const field: Field = {
      context,
      hero: living.find(
        (entity) => teamOf(entity) === BattleTeamId.Player && entity.has(BattlePlayerControlComponent),
      ),
      enemiesLive: living.some((entity) => teamOf(entity) === BattleTeamId.Enemy),
    };
    const steps: Step[] = [];
    for (const entity of living) {
      // A motion moves its actor by itself.
      if (entity.has(BattleMotionComponent)) continue;
      const movement = entity.get(BattleMovementComponent);
      if (!movement) continue;
      // Cleared ahead of the checks below, so whoever is held or gets no step counts as standing.
      // An actor in a motion was passed over before this and keeps its flag.
      movement.moving = false;
      const attack = entity.get(BattleBasicAttackComponent);
      if (!attack || !entity.has(BattleTargetComponent) || this.held(context, entity, attack)) continue;
      const actor = entity.need(BattleActorComponent);
      const walker = { entity, actor, position: entity.need(BattlePositionComponent), movement, attack };
      const step = this.decide(field, walker);
      if (step) steps.push(step);
    }
    for (const { walker, x, facing } of steps) {
      // Compared before x is overwritten, so a step that only turns, or ends where it began at the
      // world's edge, does not count as moving.
      walker.movement.moving = x !== walker.position.xMilli;
      walker.position.xMilli = x;
      walker.position.facing = facing;
    }
  }

  private held(context: BattleTickContext, entity: Entity, attack: BattleBasicAttackComponent): boolean {
    const { tick } = context.frame;
    // The two ends differ: an attack with endsAt 10 still holds its actor in tick 10, while
    // lockedUntil 10 lets go in tick 10.
    return (
      (attack.active !== null && attack.active.endsAt >= tick) ||
      (entity.get(BattleSkillsComponent)?.lockedUntil ?? 0) > tick ||
      actionBlocked(entity, BattleAction.Movement)
    );
  }

  /**
   * The cases are tried in order of precedence; undefined leaves both place and facing as they
   * are.
   */
  private decide(field: Field, walker: Walker): Step | undefined {
    const { context } = field;
    const { entity, actor, position } = walker;
    const ofPlayer = actor.team === BattleTeamId.Player;

    const axis = ofPlayer ? (entity.get(BattlePlayerControlComponent)?.manualMoveAxis ?? 0) : 0;
    if (axis !== 0) return this.walk(context, walker, axis > 0 ? 1 : -1);

    const approach = entity.get(BattleSkillsComponent)?.approach;
    // A skill that is being approached brings its own range and may name its own target; if it
    // names none, the actor's current target serves.
    const targetId = approach?.targetId ?? entity.need(BattleTargetComponent).targetEntityId;
    const target = hostileTargetOf(context.scene, actor, targetId);
    // Player actors advance to the right only when no enemy lives. With enemies alive but no valid
    // target they wait, as does an enemy without a target.
    if (!target) return ofPlayer && !field.enemiesLive ? this.walk(context, walker, 1) : undefined;

    const strategy = ofPlayer ? undefined : actor.attackStrategy;
    const targetX = target.need(BattlePositionComponent).xMilli;
    if (strategy === BattleAttackStrategy.Stationary)
      return { walker, x: position.xMilli, facing: facingTo(position.xMilli, targetX, position.facing) };
    // A kiter whose attack is ready goes on to approach. Otherwise it backs off from the hero,
    // even if its target is somebody else, or from the target when there is no living hero.
    if (strategy === BattleAttackStrategy.Kite && !this.readyToAttack(context, walker))
      return this.retreat(context, walker, field.hero?.need(BattlePositionComponent).xMilli ?? targetX);
    return this.approach(context, walker, target, approach ?? basicAttackRange(walker.attack));
  }

  private walk(
    { worldWidthMilli, infiniteHorizontal, ticksPerSecond }: BattleTickContext,
    walker: Walker,
    facing: Facing,
  ): Step {
    const x = walker.position.xMilli + facing * this.consumeStep(walker.movement, ticksPerSecond);
    // Unlike the clamp in step, this one puts an actor beyond the edge straight onto it: in a
    // finite world 1000 units wide, 1200 becomes 1000.
    return { walker, x: clampBattleX(x, worldWidthMilli, infiniteHorizontal), facing };
  }

  private readyToAttack({ ticksPerSecond }: BattleTickContext, { entity, actor, attack }: Walker): boolean {
    return (
      projectedAttackCharge(actor, attack, ticksPerSecond) >= fullAttackCharge(ticksPerSecond) &&
      !actionBlocked(entity, BattleAction.Attack)
    );
  }

  private retreat(context: BattleTickContext, walker: Walker, fromX: number): Step {
    const { xMilli, facing } = walker.position;
    // Facing from the threat to the actor points away from it: with the threat at 900 and the
    // actor at 1000 this is 1. On the very same spot the actor backs off the way it already faces.
    const away = facingTo(fromX, xMilli, facing);
    return this.step(context, walker, away, this.consumeStep(walker.movement, context.ticksPerSecond));
  }

  private approach(
    context: BattleTickContext,
    walker: Walker,
    target: Entity,
    range: SkillRangeSpec,
  ): Step | undefined {
    const { xMilli } = walker.position;
    const targetX = target.need(BattlePositionComponent).xMilli;
    if (targetX === xMilli) return undefined;
    const facing = facingTo(xMilli, targetX);
    const distance = castDistanceMilli(walker.entity, target, range);
    // Within range it only turns. consumeStep is not called, so the carried rest stays for the
    // next walk.
    if (distance <= range.maximumMilli) return { walker, x: xMilli, facing };
    const stopAt = Math.max(0, range.maximumMilli - STOP_INSIDE_RANGE_MILLI);
    const length = this.consumeStep(walker.movement, context.ticksPerSecond);
    // At a distance of 420000 with stopAt 390000, a step of 35000 is cut to 30000. The part cut
    // off is lost; only the rounding rest is carried.
    return this.step(context, walker, facing, Math.min(length, distance - stopAt));
  }

  private step(context: BattleTickContext, walker: Walker, facing: Facing, length: number): Step {
    const { worldWidthMilli, infiniteHorizontal } = context;
    const from = walker.position.xMilli;
    const x = clampBattleStep(from, from + facing * length, worldWidthMilli, infiniteHorizontal);
    return { walker, x, facing };
  }

  /** This tick's whole step; the rest is carried to the next tick that steps. */
  consumeStep(movement: BattleMovementComponent, ticksPerSecond: number): number {
    // At speed 50 and 30 ticks a second, 50000 / 30 gives 1666 with rest 20, then 50020 gives 1667
    // with rest 10, then 50010 gives 1667 with rest 0: exactly 5000 in three ticks.
    const carry = movement.remainderMilli + movement.speedUnitsPerSecond * COMBAT_POSITION_SCALE;
    const step = Math.floor(carry / ticksPerSecond);
    movement.remainderMilli = carry - step * ticksPerSecond;
    return step;
  }
}

/**
 * Projectiles are measured between centres, other attacks by the gap between bodies.
 * attackReachMilli gives -1 without a range; raising it to 0 lets touching bodies count as in
 * range.
 */
const basicAttackRange = ({ profile, rangeMilli }: BattleBasicAttackComponent): SkillRangeSpec =>
  isProjectileDelivery(profile)
    ? { metric: BattleRangeMetric.Center, maximumMilli: rangeMilli }
    : { metric: BattleRangeMetric.BodyGap, maximumMilli: Math.max(0, attackReachMilli(rangeMilli)) };
