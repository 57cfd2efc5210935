/*
 * Carries spears, falling hammers and ground waves from release to their end and turns contact
 * into queued damage. The release methods take a snapshot of the caster and a job from SpatialJobs
 * and append flights to one list; update advances each flight by a tick and drops the finished
 * ones, and views describes those that remain for drawing. Hammers and waves are placed from their
 * origin and the ticks since startTick, not moved on from their last position, so rounding does
 * not add up.
 */
import type { Entity } from '../../../engine/entities';
import { COMBAT_POSITION_SCALE, type Facing } from '../../sim/components';
import { areaHit, grounded, hostiles, sweptHit } from '../../sim/geometry';
import type { BattleEffectSnapshot } from '../../sim/snapshot';
import type { BattleTickContext } from '../../sim/tickContext';
import { BattleSkillOperation, BattleVisual } from '../../sim/vocabulary';
import { combatantState } from '../combatantState';
import type { SkillCastContext, SkillCastTarget, SkillReleaseOrigin } from './skillComponents';
import {
  operationsOf,
  skillAirHitChance,
  skillDamageRequest,
  skillHammerAirReach,
  skillHammerCount,
} from './skillExecution';
import type { SkillPlan, SkillPlanOperation } from './skillPlans';
import { emitSkillCue, type FlightBase, queueSpatialDamage, type SpatialJobs } from './spatialJobs';
import { createSpear, flySpear, type SpearFlight, spearTravelAngle } from './spears';

interface HammerFlight extends FlightBase {
  readonly kind: typeof BattleVisual.Hammer;
}

interface WaveFlight extends FlightBase {
  readonly kind: typeof BattleVisual.Wave;
  /** The added projectile that this wave is; absent for the skill's own. */
  readonly extra?: SkillPlanOperation;
}

export type SpatialFlight = SpearFlight | HammerFlight | WaveFlight;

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
  ): void {
    // Taken once for the whole release, so spears thrown together carry the same state of the
    // caster.
    const snapshot = combatantState(caster);
    for (const target of targets) {
      const job = this.jobs.create(context, caster, skill, cast);
      this.flights.push(createSpear(context, job, snapshot, target));
    }
  }

  /** Hammers fall where the first target stood when the cast began. */
  dropHammers(
    context: BattleTickContext,
    caster: Entity,
    skill: SkillPlan,
    target: SkillCastTarget,
    cast: SkillCastContext,
  ): void {
    const { args } = skill.config.executor;
    const snapshot = combatantState(caster);
    // The offset counts from the ground under the target, so a target that is in the air does not
    // raise the start of the fall.
    const originY = target.groundYMilli + Number(args.spawnOffsetY) * COMBAT_POSITION_SCALE;
    for (let count = skillHammerCount(skill); count > 0; count--) {
      this.flights.push({
        ...this.jobs.create(context, caster, skill, cast),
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
      // Stands inside the loop because each hammer is a release of its own: three hammers make
      // three calls.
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
    // All waves below are spread from this one job, which copies the reference to its hits set and
    // not the set. That is what keeps an enemy met by two waves from being struck twice.
    const job = this.jobs.create(context, caster, skill, cast, origin);
    // y is the middle of the wave: a height of 80 puts it 40 above the ground, and views takes
    // that half off again.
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
    send(job.id, job.facing);
    // Added waves all run opposite to the first, however many there are. They need ids of their
    // own, since the first has taken the job's.
    for (const extra of operationsOf(skill, BattleSkillOperation.Projectile))
      send(this.jobs.nextId(), job.facing > 0 ? -1 : 1, extra);
  }

  update(context: BattleTickContext): void {
    if (this.flights.length === 0) return;
    const over = new Set<SpatialFlight>();
    // Finished flights are gathered first and filtered out after the loop, so no removal shifts
    // the list while it is being walked.
    for (const flight of this.flights) if (this.advance(context, flight)) over.add(flight);
    if (over.size > 0) this.flights = this.flights.filter((flight) => !over.has(flight));
  }

  /** One tick of a flight; true when it is over. */
  private advance(context: BattleTickContext, flight: SpatialFlight): boolean {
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
    // Speed times time plus half the acceleration times time squared: 400 and 1200 after half a
    // second give 200 + 150 = 350 units.
    const fallen =
      Number(initialDownwardSpeed) * seconds + (Number(downwardAcceleration) * seconds * seconds) / 2;
    hammer.y = Math.max(groundY, Math.round(hammer.originY - fallen * COMBAT_POSITION_SCALE));
    // Nothing is struck on the way down. What follows runs on the landing tick alone, as returning
    // true ends the flight.
    if (hammer.y > groundY) return false;

    emitSkillCue(context, hammer, x, groundY);
    // A chance of 0 against the air limits the impact to enemies on the ground.
    const groundOnly = skillAirHitChance(skill, 'impact') === 0;
    const airReach = skillHammerAirReach(skill) * COMBAT_POSITION_SCALE;
    for (const enemy of hostiles(context.scene, hammer.team)) {
      // An enemy in the air is measured against the air reach if the skill has one; otherwise the
      // height of the hitbox applies, as it does for enemies on the ground.
      const reach = airReach > 0 && !grounded(enemy) ? airReach : height;
      if (areaHit(enemy, x, groundY, width, reach, groundOnly))
        queueSpatialDamage(context, hammer, enemy, 'impact');
    }
    this.jobs.showArea(context, hammer, BattleVisual.Impact, x, groundY, width, height);
    return true;
  }

  views(tick: number, ticksPerSecond: number): BattleEffectSnapshot[] {
    // travelProgress runs from 0 at release to 1 at the ground: a hammer released 600 up and now
    // at 150 shows 0.75. An added wave takes its damage type from its own operation, the first one
    // from the skill.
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
    // Flights end where they are: a hammer that is still falling makes no impact.
    this.flights = [];
  }
}

function rollWave(context: BattleTickContext, wave: WaveFlight, elapsed: number): boolean {
  const { speed, maximumTravelDistance } = wave.skill.config.executor.args;
  const furthest = Number(maximumTravelDistance) * COMBAT_POSITION_SCALE;
  // A speed of 600 at 30 ticks per second gives 200 units after 10 ticks. A limit of 500 is
  // reached after 25 and holds from then on.
  const travelled = Math.min(
    furthest,
    Math.floor((elapsed * Number(speed) * COMBAT_POSITION_SCALE) / context.ticksPerSecond),
  );
  // Kept before the move, because the hit test covers the whole stretch between the two positions
  // and so finds an enemy passed within one tick.
  const oldX = wave.x;
  wave.x = wave.originX + wave.facing * travelled;
  for (const enemy of hostiles(context.scene, wave.team)) {
    // The set is common to the waves of one release, so this also skips enemies that another of
    // them has struck.
    if (wave.hits.has(enemy.id)) continue;
    if (!sweptHit(enemy, oldX, wave.y, wave.x, wave.y, wave.width, wave.height)) continue;
    wave.hits.add(enemy.id);
    queueSpatialDamage(context, wave, enemy, 'wave', wave.extra);
  }
  // Decided after the hits, so the last step still strikes.
  return travelled >= furthest;
}
