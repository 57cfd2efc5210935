/*
 * Moves the spears, hammers and waves that skills release, and queues damage for the enemies they
 * meet. A release method turns a spatial job into a flight that holds the caster's state from that
 * moment; update then advances the flights by the ticks since their start and drops those that are
 * over. Positions are kept multiplied by COMBAT_POSITION_SCALE, and views divides them again for
 * drawing. Spears and waves remember whom they struck in the job's hits, whereas a hammer strikes
 * once, on landing.
 */
import type { Entity } from '../../engine/entities';
import {
  BattleActorComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
  type Facing,
} from '../sim/components';
import type { CombatantState } from '../sim/damageTypes';
import { areaHit, grounded, heightOf, hostiles, sweptHit, sweptHitFraction } from '../sim/geometry';
import type { BattleEffectSnapshot } from '../sim/snapshot';
import type { BattleTickContext } from '../sim/tickContext';
import { BattleSkillOperation, BattleVisual } from '../sim/vocabulary';
import { combatantState } from './buffs';
import { isLivingActor } from './livingActor';
import type { SkillCastContext, SkillCastTarget, SkillReleaseOrigin } from './skillComponents';
import {
  operationsOf,
  PVE_SKILL_TIMING,
  skillAirHitChance,
  skillDamageRequest,
  skillHammerAirReach,
  skillHammerCount,
  skillPierceTargetCount,
} from './skillExecution';
import type { SkillPlan, SkillPlanOperation } from './skillPlans';
import { emitSkillCue, queueSpatialDamage, type SpatialJob, type SpatialJobs } from './spatialJobs';

/**
 * Already in scaled units, unlike the executor arguments, which are multiplied where they are
 * read. The aimHeight serves until the first homing step, which aims at half the target's own
 * height instead.
 */
const SPEAR = { width: 60000, height: 16000, launchHeight: 80000, aimHeight: 50000 };
const SPEAR_MILLI_PER_SECOND = PVE_SKILL_TIMING.spearSpeed * COMBAT_POSITION_SCALE;
/** Height of the parabola at mid-flight is a quarter of this. */
const SPEAR_ARC = 4 * PVE_SKILL_TIMING.spearArcHeight * COMBAT_POSITION_SCALE;

/**
 * The origin stays where the flight was released while x and y move, so falls and rolls can be
 * computed from the start and not from the last step.
 */
interface FlightBase extends SpatialJob {
  readonly snapshot: CombatantState;
  readonly originX: number;
  readonly originY: number;
  readonly width: number;
  readonly height: number;
}

/**
 * The duration is fixed at the throw but the target position is not: a target that runs away makes
 * the spear faster, not later.
 */
interface SpearFlight extends FlightBase {
  readonly kind: typeof BattleVisual.Spear;
  readonly targetId: number;
  targetX: number;
  targetY: number;
  readonly duration: number;
  /** 0 to 1, at the last step. */
  progress: number;
  /** Of the last movement. */
  travelAngleDegrees?: number;
}

interface HammerFlight extends FlightBase {
  readonly kind: typeof BattleVisual.Hammer;
}

interface WaveFlight extends FlightBase {
  readonly kind: typeof BattleVisual.Wave;
  /** The added projectile that this wave is; absent for the skill's own. */
  readonly extra?: SkillPlanOperation;
}

export type SpatialFlight = SpearFlight | HammerFlight | WaveFlight;

/**
 * Heights grow upwards, so a positive angle means rising. The result lies between -180 and 180.
 */
const degrees = (dy: number, dx: number) => (Math.atan2(dy, dx) * 180) / Math.PI;

/** The direction in which a spear is drawn; before it has moved, that in which it is thrown. */
export function spearTravelAngle(spear: SpearFlight, tick: number): number {
  if (spear.travelAngleDegrees !== undefined) return spear.travelAngleDegrees;
  const progress = Math.min(1, Math.max(0, (tick - spear.startTick) / spear.duration));
  const dx = spear.targetX - spear.originX;
  // The arc adds SPEAR_ARC * p * (1 - p) to the height, whose slope is SPEAR_ARC * (1 - 2p): the
  // full value at the start, nothing at mid-flight, negative after it. Both dx and dy are thus
  // rates over the whole flight and may be compared.
  const dy = spear.targetY - spear.originY + SPEAR_ARC * (1 - 2 * progress);
  // Without any distance there is no direction to compute, so the facing decides.
  if (dx === 0 && dy === 0) return spear.facing > 0 ? 0 : 180;
  return degrees(dy, dx);
}

/** What skills send through the air. It carries its caster's state, and so outlives it. */
export class SkillFlights {
  private flights: SpatialFlight[] = [];

  constructor(private readonly jobs: SpatialJobs) {}

  throwSpears(
    context: BattleTickContext,
    caster: Entity,
    skill: SkillPlan,
    targets: readonly SkillCastTarget[],
    cast: SkillCastContext,
    origin?: SkillReleaseOrigin,
  ): void {
    // Taken once, so all spears of a throw strike with the same caster state even if the caster
    // changes or dies meanwhile.
    const snapshot = combatantState(caster);
    for (const target of targets) {
      const job = this.jobs.create(context, caster, skill, cast, origin);
      const y = job.y + SPEAR.launchHeight;
      // Only the horizontal distance sets the flight time. At 600 units a second and 30 ticks a
      // second, 900 units would take 45 ticks. The minimum of 1 covers a target right at the
      // thrower, since flySpear divides by the duration.
      const distance = Math.abs(target.xMilli - job.x);
      this.flights.push({
        ...job,
        kind: BattleVisual.Spear,
        snapshot,
        targetId: target.id,
        originX: job.x,
        originY: y,
        y,
        targetX: target.xMilli,
        targetY: target.yMilli + SPEAR.aimHeight,
        width: SPEAR.width,
        height: SPEAR.height,
        duration: Math.max(1, Math.ceil((distance * context.ticksPerSecond) / SPEAR_MILLI_PER_SECOND)),
        progress: 0,
      });
    }
  }

  /** Hammers fall where the first target stood when the cast began. */
  dropHammers(
    context: BattleTickContext,
    caster: Entity,
    skill: SkillPlan,
    target: SkillCastTarget,
    cast: SkillCastContext,
    origin?: SkillReleaseOrigin,
  ): void {
    const { args } = skill.config.executor;
    const snapshot = combatantState(caster);
    // The drop height is measured from the ground under the target, not from the caster.
    const originY = target.groundYMilli + Number(args.spawnOffsetY) * COMBAT_POSITION_SCALE;
    // The hammers share place and height and so land together, each queuing damage of its own. A
    // count of 0 drops none.
    for (let count = skillHammerCount(skill); count > 0; count--) {
      this.flights.push({
        ...this.jobs.create(context, caster, skill, cast, origin),
        kind: BattleVisual.Hammer,
        snapshot,
        groundY: target.groundYMilli,
        originX: target.xMilli,
        x: target.xMilli,
        originY,
        y: originY,
        width: Number(args.hitboxWidth) * COMBAT_POSITION_SCALE,
        height: Number(args.hitboxHeight) * COMBAT_POSITION_SCALE,
      });
      // Runs once per hammer, so a cast that drops three announces three objects.
      context.mechanisms.onSkillObjectReleased(context, caster, skill);
    }
  }

  /** One wave ahead and one back for every added projectile; together they hit each enemy once. */
  sendWaves(
    context: BattleTickContext,
    caster: Entity,
    skill: SkillPlan,
    cast: SkillCastContext,
    origin?: SkillReleaseOrigin,
  ): void {
    const { args } = skill.config.executor;
    const height = Number(args.height) * COMBAT_POSITION_SCALE;
    const snapshot = combatantState(caster);
    // A single job is spread into all waves. The spread is shallow, so they share one hits set,
    // and that is what keeps an enemy from being struck by two of them; a job per wave would break
    // this.
    const job = this.jobs.create(context, caster, skill, cast, origin);
    const send = (id: number, facing: Facing, extra?: SkillPlanOperation) =>
      this.flights.push({
        ...job,
        id,
        kind: BattleVisual.Wave,
        facing,
        snapshot,
        extra,
        originX: job.x,
        originY: job.groundY,
        y: job.groundY + height / 2,
        width: Number(args.width) * COMBAT_POSITION_SCALE,
        height,
      });
    // The skill's own wave keeps the job's id; the added ones need new ids to be told apart in the
    // views.
    send(job.id, job.facing);
    // Added waves run against the facing, and carry their operation along so that their damage and
    // colour come from it.
    for (const extra of operationsOf(skill, BattleSkillOperation.Projectile))
      send(this.jobs.nextId(), job.facing > 0 ? -1 : 1, extra);
  }

  update(context: BattleTickContext): void {
    if (this.flights.length === 0) return;
    // Finished flights are gathered first and removed after the loop, so the list does not shift
    // while it is being walked.
    const over = new Set<SpatialFlight>();
    for (const flight of this.flights) if (this.advance(context, flight)) over.add(flight);
    if (over.size > 0) this.flights = this.flights.filter((flight) => !over.has(flight));
  }

  /** One tick of a flight; true when it is over. */
  private advance(context: BattleTickContext, flight: SpatialFlight): boolean {
    // Counted from the start tick and not summed up step by step, so rounding does not pile up in
    // falls and rolls.
    const elapsed = context.frame.tick - flight.startTick;
    switch (flight.kind) {
      case BattleVisual.Spear:
        return flySpear(context, flight, elapsed);
      case BattleVisual.Hammer:
        return this.fallHammer(context, flight, elapsed);
      case BattleVisual.Wave:
        return rollWave(context, flight, elapsed);
    }
  }

  private fallHammer(context: BattleTickContext, hammer: HammerFlight, elapsed: number): boolean {
    const { skill, x, groundY, width, height } = hammer;
    const { initialDownwardSpeed, downwardAcceleration } = skill.config.executor.args;
    const seconds = elapsed / context.ticksPerSecond;
    // Distance fallen is v * t + a * t * t / 2. With a speed of 200 and an acceleration of 1000,
    // half a second gives 100 + 125 = 225 units.
    const fallen =
      Number(initialDownwardSpeed) * seconds + (Number(downwardAcceleration) * seconds * seconds) / 2;
    // Held at the ground, so that landing is an exact comparison. Until then the hammer touches
    // nobody.
    hammer.y = Math.max(groundY, Math.round(hammer.originY - fallen * COMBAT_POSITION_SCALE));
    if (hammer.y > groundY) return false;

    emitSkillCue(context, hammer, x, groundY);
    // With no chance against the airborne they are left out of the area altogether; with some
    // chance they are let in.
    const groundOnly = skillAirHitChance(skill, 'impact') === 0;
    const airReach = skillHammerAirReach(skill) * COMBAT_POSITION_SCALE;
    for (const enemy of hostiles(context.scene, hammer.team)) {
      // A positive air reach replaces the hitbox height for enemies off the ground; those standing
      // keep the normal one.
      const reach = airReach > 0 && !grounded(enemy) ? airReach : height;
      if (areaHit(enemy, x, groundY, width, reach, groundOnly))
        queueSpatialDamage(context, hammer, enemy, 'impact');
    }
    // The area shown has the plain hitbox height, whatever the reach into the air.
    this.jobs.showArea(context, hammer, BattleVisual.Impact, x, groundY, width, height);
    return true;
  }

  /**
   * Builds plain records without changing a flight. An added wave takes its damage type from its
   * own operation. The progress of a hammer runs from 0 at its drop height to 1 at the ground.
   */
  views(tick: number, ticksPerSecond: number): BattleEffectSnapshot[] {
    return this.flights.map((flight) => ({
      id: flight.id,
      kind: flight.kind,
      x: flight.x / COMBAT_POSITION_SCALE,
      // A wave is drawn from the ground line up.
      y:
        (flight.kind === BattleVisual.Wave ? flight.y - flight.height / 2 : flight.y) / COMBAT_POSITION_SCALE,
      width: flight.width / COMBAT_POSITION_SCALE,
      height: flight.height / COMBAT_POSITION_SCALE,
      facing: flight.facing,
      damageType: skillDamageRequest(
        flight.skill,
        flight.kind === BattleVisual.Wave ? flight.extra : undefined,
      ).damageType,
      sourceId: flight.sourceId,
      skillId: flight.skill.config.id,
      nodeIds: flight.skill.nodeIds,
      elapsedSeconds: (tick - flight.startTick) / ticksPerSecond,
      groundY: flight.groundY / COMBAT_POSITION_SCALE,
      ...(flight.kind === BattleVisual.Hammer && {
        travelProgress: (flight.originY - flight.y) / (flight.originY - flight.groundY),
      }),
      ...(flight.kind === BattleVisual.Spear && { travelAngleDegrees: spearTravelAngle(flight, tick) }),
    }));
  }

  clear(): void {
    this.flights = [];
  }
}

/**
 * An entity without an actor component is given the spear's own team, and therefore fails as a
 * target.
 */
function isValidTarget(target: Entity | undefined, spear: SpearFlight): target is Entity {
  return (
    target?.has(BattlePositionComponent) === true &&
    (target.get(BattleActorComponent)?.team ?? spear.team) !== spear.team &&
    isLivingActor(target)
  );
}

/**
 * Flies a parabola whose base line bends towards the moving target. Once that is struck, the spear keeps
 * to where it last was, and whoever is on the way may be struck too, up to the skill's limit.
 */
function flySpear(context: BattleTickContext, spear: SpearFlight, elapsed: number): boolean {
  // Settled before the step, because spearHits may strike the target and change the answer midway.
  const isHoming = !spear.hits.has(spear.targetId);
  if (isHoming) {
    const target = context.scene.findEntityById(spear.targetId);
    // A target that is gone, dead or no longer hostile ends the flight at once, with no further
    // hits.
    if (!isValidTarget(target, spear)) return true;
    const position = target.need(BattlePositionComponent);
    spear.targetX = position.xMilli;
    spear.targetY = position.yMilli + heightOf(target) / 2;
  }
  const { x: oldX, y: oldY, progress: before } = spear;
  const progress = Math.min(1, elapsed / spear.duration);
  // The share of the way still left, not of the whole: going from 0.5 to 0.6 covers a fifth of the
  // rest. This lets the base line bend to a moved target without a jump. The other case avoids
  // dividing by zero at the end.
  const share = before < 1 ? (progress - before) / (1 - before) : 1;
  // Takes the old arc out of the height to get back to the base line; the new arc is added after
  // the step. Otherwise the arcs of successive steps would pile up.
  const lineY = oldY - SPEAR_ARC * before * (1 - before);
  spear.x = Math.round(oldX + (spear.targetX - oldX) * share);
  spear.y = Math.round(lineY + (spear.targetY - lineY) * share + SPEAR_ARC * progress * (1 - progress));
  spear.progress = progress;
  // A spear that has not moved keeps its last angle, as a zero step has no direction.
  if (spear.x !== oldX || spear.y !== oldY)
    spear.travelAngleDegrees = degrees(spear.y - oldY, spear.x - oldX);
  // The hits are tested first, so the last step of the flight can still strike.
  return spearHits(context, spear, oldX, oldY, isHoming) || progress >= 1;
}

/** True when the spear has hit all that it may. */
function spearHits(
  context: BattleTickContext,
  spear: SpearFlight,
  oldX: number,
  oldY: number,
  isHoming: boolean,
): boolean {
  const limit = skillPierceTargetCount(spear.skill);
  const met: { enemy: Entity; fraction: number }[] = [];
  for (const enemy of hostiles(context.scene, spear.team)) {
    const isTarget = enemy.id === spear.targetId;
    // With a limit of 1 the spear passes through everybody but its target.
    if (spear.hits.has(enemy.id) || (limit === 1 && !isTarget)) continue;
    // On the last step the target counts as met even if the sweep misses it, with fraction 1 as
    // the very end of the step. A fraction of 0 is a real hit, hence the tests for undefined.
    const fraction =
      sweptHitFraction(enemy, oldX, oldY, spear.x, spear.y, spear.width, spear.height) ??
      (isTarget && spear.progress >= 1 ? 1 : undefined);
    if (fraction !== undefined) met.push({ enemy, fraction });
  }
  // Enemies are struck in the order the spear reaches them. Equal fractions fall back to the id,
  // so the result does not hang on the order of the scene.
  met.sort((a, b) => a.fraction - b.fraction || a.enemy.id - b.enemy.id);
  for (const { enemy } of met) {
    // The last hit is kept for the target.
    const isReserved = isHoming && !spear.hits.has(spear.targetId) && spear.hits.size === limit - 1;
    // With a limit of 3 and two others struck, a third bystander is passed over until the target
    // is hit. This is asked anew per enemy, as hits grows within the loop.
    if (isReserved && enemy.id !== spear.targetId) continue;
    spear.hits.add(enemy.id);
    queueSpatialDamage(context, spear, enemy, 'projectile');
    if (spear.hits.size >= limit) return true;
  }
  return false;
}

function rollWave(context: BattleTickContext, wave: WaveFlight, elapsed: number): boolean {
  const { speed, maximumTravelDistance } = wave.skill.config.executor.args;
  const furthest = Number(maximumTravelDistance) * COMBAT_POSITION_SCALE;
  // Computed from the start and capped at the furthest point: at speed 400 and 30 ticks a second,
  // 3 ticks make 40 units.
  const travelled = Math.min(
    furthest,
    Math.floor((elapsed * Number(speed) * COMBAT_POSITION_SCALE) / context.ticksPerSecond),
  );
  const oldX = wave.x;
  wave.x = wave.originX + wave.facing * travelled;
  for (const enemy of hostiles(context.scene, wave.team)) {
    if (wave.hits.has(enemy.id)) continue;
    // Tests the whole stretch since the last tick, so a fast wave does not jump over somebody
    // between two positions.
    if (!sweptHit(enemy, oldX, wave.y, wave.x, wave.y, wave.width, wave.height)) continue;
    wave.hits.add(enemy.id);
    queueSpatialDamage(context, wave, enemy, 'wave', wave.extra);
  }
  // Asked after the hits, so the final stretch still counts.
  return travelled >= furthest;
}
