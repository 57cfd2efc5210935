/*
 * Keeps arcane projectiles and impact marks moving, and turns their hits into queued damage.
 * Effects live in the list on their owner's BattleArcanesComponent, in scaled position units,
 * while the limit on their number counts those of all owners together. An instant strike queues
 * its damage at once and leaves a mark, whereas a launched projectile queues damage when it
 * arrives. Each tick the update moves projectiles and removes whatever is over. Without piercing a
 * projectile follows its target; with it, it flies on through several enemies.
 */
import type { Entity, EntityScene } from '../../../engine/entities';
import { deriveCombatAttributes } from '../../sim/attributes';
import { wholeTicks } from '../../sim/battleClock';
import { BattleActorComponent, BattlePositionComponent, COMBAT_POSITION_SCALE } from '../../sim/components';
import type { CombatantState } from '../../sim/damage/damageTypes';
import { facingTo, heightOf, hostiles, pointAt, sweptHitFraction } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleEffectSnapshot, Point } from '../../sim/snapshot';
import type { BattleTickContext } from '../../sim/tickContext';
import { BATTLE_LIMITS, BattleDamage, type BattleVisual } from '../../sim/vocabulary';
import { combatantState } from '../combatantState';
import { BattleBuildComponent } from '../loadout/build';
import { skillValue } from '../skills/skillExecution';
import type { SkillPlan } from '../skills/skillPlans';
import { type ArcaneEffect, type ArcanePierce, BattleArcanesComponent } from './arcaneComponents';
import { arcaneDamageRequest } from './arcanePlans';

/** Speed in world units a second, sizes in world units. */
export const ARCANE_TIMING = Object.freeze({
  projectileSpeed: 1000,
  impactMs: 150,
  projectileWidth: 50,
  projectileHeight: 70,
  healthCheckMs: 50,
});

/**
 * At 30 ticks a second this is 150 ticks, after which a projectile that still chases its target is
 * dropped without a hit.
 */
const PROJECTILE_LIFE_MS = 5000;
/**
 * The sweep against enemies works in scaled positions, while the views report the unscaled sizes.
 */
const PROJECTILE_WIDTH = ARCANE_TIMING.projectileWidth * COMBAT_POSITION_SCALE;
const PROJECTILE_HEIGHT = ARCANE_TIMING.projectileHeight * COMBAT_POSITION_SCALE;

export function bodyCenter(entity: Entity): Point {
  const { xMilli, yMilli } = entity.need(BattlePositionComponent);
  // Positions mark the feet, so half the height is added to aim at the middle of the body.
  return { x: xMilli, y: yMilli + heightOf(entity) / 2 };
}

/** From operations that every machine rounds alike. */
export const distanceBetween = (a: Point, b: Point): number =>
  Math.sqrt((a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y));

/** The caster's state with what its build adds to arcane damage. */
export function arcaneDamageSource(entity: Entity, state: CombatantState): CombatantState {
  const bonuses = entity.get(BattleBuildComponent)?.compiled.arcaneDamageAttributes ?? {};
  // Without bonuses the given state itself is returned, not a copy, so callers must not change the
  // result.
  if (Object.keys(bonuses).length === 0) return state;
  return {
    ...state,
    attributes: deriveCombatAttributes((id) => state.attributes[id] + (bonuses[id] ?? 0)),
  };
}

/**
 * The distance a projectile covers in one tick: at 30 ticks a second, 1000 / 30 or about 33.3
 * world units, in scaled form.
 */
const stepLength = ({ ticksPerSecond }: BattleTickContext) =>
  (ARCANE_TIMING.projectileSpeed * COMBAT_POSITION_SCALE) / ticksPerSecond;

/** Owners in ascending id, each one's effects from the oldest. */
function activeEffects(scene: EntityScene): ArcaneEffect[] {
  // The list is built afresh, so update can replace an owner's effects while it walks through this
  // one.
  const active: ArcaneEffect[] = [];
  for (const owner of scene.queryAll(BattleArcanesComponent))
    active.push(...owner.need(BattleArcanesComponent).effects);
  return active;
}

/** Arcane projectiles in flight and the marks of those that have struck. */
export class ArcaneEffects {
  constructor(private readonly nextId: () => number) {}

  private hasCapacity(scene: EntityScene): boolean {
    // Impact marks count towards the limit just as projectiles do.
    return activeEffects(scene).length < BATTLE_LIMITS.MaxProjectiles;
  }

  private create(
    context: BattleTickContext,
    caster: Entity,
    skill: SkillPlan,
    kind: BattleVisual,
    lifeMs: number,
  ): Omit<ArcaneEffect, 'mode'> {
    // The damage source is worked out here, at the start, and damage takes it from the effect on
    // arrival instead of asking the caster again. The position is the caster's centre; strike puts
    // the target's in its place.
    return {
      id: this.nextId(),
      ownerId: caster.id,
      skill,
      source: arcaneDamageSource(caster, combatantState(caster)),
      kind,
      ...bodyCenter(caster),
      facing: caster.need(BattlePositionComponent).facing,
      expires: context.frame.tick + wholeTicks(lifeMs, context.ticksPerSecond),
    };
  }

  /** Strikes at once, and leaves a mark while there is room for one. */
  strike(context: BattleTickContext, caster: Entity, target: Entity, skill: SkillPlan): void {
    // Damage does not depend on the room for a mark, so a crowded battlefield costs the picture
    // and not the hit.
    this.damage(context, caster, target, skill);
    const mark = this.create(context, caster, skill, 'arcane-lightning', ARCANE_TIMING.impactMs);
    if (this.hasCapacity(context.scene))
      caster.need(BattleArcanesComponent).effects.push({ ...mark, mode: 'impact', ...bodyCenter(target) });
  }

  /** Sends a projectile after the target; nothing flies when too many do already. */
  launch(context: BattleTickContext, caster: Entity, target: Entity, skill: SkillPlan): void {
    // Here the hit hangs on the projectile, so without room there is no damage either.
    if (!this.hasCapacity(context.scene)) return;
    const kind =
      skill.config.executor.args.damageType === BattleDamage.Physical ? 'arcane-arrow' : 'arcane-ice';
    const projectile = this.create(context, caster, skill, kind, PROJECTILE_LIFE_MS);
    const arcanes = caster.need(BattleArcanesComponent);
    // The build counts targets beyond the first: 1 extra makes a maximum of 2 hits. With none,
    // pierce stays undefined and the projectile homes in on its target.
    const extraTargets = arcanes.build?.arcanePierce[skill.config.id] ?? 0;
    arcanes.effects.push({
      ...projectile,
      mode: 'projectile',
      targetId: target.id,
      pierce:
        extraTargets > 0
          ? {
              maximum: 1 + extraTargets,
              hits: new Set(),
              range: skillValue(skill, 'castRange') * COMBAT_POSITION_SCALE,
              travelled: 0,
              ...(directionTo(projectile, target) ?? { dx: projectile.facing, dy: 0 }),
            }
          : undefined,
    });
  }

  /** Queues the arcane's hit; those that only heal or give buffs have none. */
  private damage(
    context: BattleTickContext,
    caster: Entity,
    target: Entity,
    skill: SkillPlan,
    effect?: ArcaneEffect,
  ): void {
    const request = arcaneDamageRequest(skill);
    // Leaving before the push also keeps an id from being drawn for a hit that does not exist.
    if (request.skillMultiplierBasisPoints <= 0) return;
    // All hits of one projectile share its effect id as cast id, while an instant strike draws a
    // fresh one.
    context.pendingDamage.push({
      sourceEntityId: caster.id,
      targetEntityId: target.id,
      skill,
      sourceSnapshot: effect?.source ?? arcaneDamageSource(caster, combatantState(caster)),
      skillSlot: 'arcane',
      castContext: { id: effect?.id ?? this.nextId(), pulled: false },
      request,
    });
  }

  update(context: BattleTickContext): void {
    for (const effect of activeEffects(context.scene)) {
      const owner = context.scene.findEntityById(effect.ownerId);
      // The order matters: a projectile moves only while its owner lives and its time has not run
      // out, so fly can rely on a living owner. A mark has no movement and just waits for its last
      // tick.
      const isOver =
        !isLivingActor(owner) ||
        context.frame.tick >= effect.expires ||
        (effect.mode === 'projectile' && this.fly(context, owner, effect));
      const arcanes = isOver && owner?.get(BattleArcanesComponent);
      // The filter makes a new list and compares by identity, so the owner's other effects stay as
      // they are.
      if (arcanes) arcanes.effects = arcanes.effects.filter((other) => other !== effect);
    }
  }

  /** One tick of a projectile; true when it is over. */
  private fly(context: BattleTickContext, owner: Entity, effect: ArcaneEffect): boolean {
    if (effect.pierce) return this.flyThrough(context, owner, effect, effect.pierce);
    const target = context.scene.findEntityById(effect.targetId);
    // A target that died in flight ends the projectile without damage; it does not look for
    // another.
    if (!isLivingActor(target)) return true;
    const { x, y } = bodyCenter(target);
    const distance = distanceBetween({ x, y }, effect);
    const step = stepLength(context);
    // The hit comes as soon as the rest of the way fits into one step. A still target 50 units off
    // is approached by 33.3 in the first tick and struck in the second. The test also catches a
    // distance of 0 before the divisions below.
    if (distance <= step) {
      this.damage(context, owner, target, effect.skill, effect);
      return true;
    }
    effect.facing = facingTo(effect.x, x);
    effect.x += Math.round(((x - effect.x) / distance) * step);
    effect.y += Math.round(((y - effect.y) / distance) * step);
    return false;
  }

  /** Aims at its target until it first hits, and then flies straight on. */
  private flyThrough(
    context: BattleTickContext,
    owner: Entity,
    effect: ArcaneEffect,
    pierce: ArcanePierce,
  ): boolean {
    // Until the first hit the direction is renewed each tick, and the loss of the target ends the
    // flight. After it the target no longer matters.
    if (pierce.hits.size === 0) {
      const target = context.scene.findEntityById(effect.targetId);
      if (!isLivingActor(target)) return true;
      // When the projectile is exactly at the target's centre there is no direction, and assigning
      // undefined leaves the former one in place.
      Object.assign(pierce, directionTo(effect, target));
    }
    const { x: oldX, y: oldY } = effect;
    // The last step is cut to what is left of the range, so nothing beyond it is struck.
    const step = Math.min(stepLength(context), pierce.range - pierce.travelled);
    effect.x += pierce.dx * step;
    effect.y += pierce.dy * step;
    pierce.travelled += step;
    effect.facing = pierce.dx >= 0 ? 1 : -1;

    const met: { enemy: Entity; fraction: number }[] = [];
    // Any enemy on the way counts, not just the one aimed at. The sweep covers the whole step from
    // the old to the new position, so a fast projectile cannot jump over a body between two ticks.
    for (const enemy of hostiles(context.scene, owner.need(BattleActorComponent).team)) {
      if (pierce.hits.has(enemy.id)) continue;
      const fraction = sweptHitFraction(
        enemy,
        oldX,
        oldY,
        effect.x,
        effect.y,
        PROJECTILE_WIDTH,
        PROJECTILE_HEIGHT,
      );
      if (fraction !== undefined) met.push({ enemy, fraction });
    }
    // Enemies are struck in the order in which they are met. The id settles ties, which keeps the
    // result independent of the order of the query.
    met.sort((a, b) => a.fraction - b.fraction || a.enemy.id - b.enemy.id);
    // One step may meet more enemies than there are hits left. With a maximum of 2 and one hit
    // used, the nearest is struck and the others are spared.
    for (const { enemy } of met.slice(0, pierce.maximum - pierce.hits.size)) {
      pierce.hits.add(enemy.id);
      this.damage(context, owner, enemy, effect.skill, effect);
    }
    return pierce.hits.size >= pierce.maximum || pierce.travelled >= pierce.range;
  }

  views(scene: EntityScene): BattleEffectSnapshot[] {
    return activeEffects(scene).map(({ id, kind, x, y, facing, skill }) => ({
      id,
      kind,
      ...pointAt(x, y),
      width: ARCANE_TIMING.projectileWidth,
      height: ARCANE_TIMING.projectileHeight,
      facing,
      damageType: (skill.config.executor.args.damageType ?? BattleDamage.Physical) as BattleDamage,
    }));
  }
}

/** The unit vector to the target's centre; nothing when it is there already. */
function directionTo(from: Point, target: Entity): { dx: number; dy: number } | undefined {
  const { x, y } = bodyCenter(target);
  const distance = distanceBetween({ x, y }, from);
  // Dividing by a distance of 0 would give NaN, so the caller gets undefined and falls back on a
  // direction of its own.
  return distance > 0 ? { dx: (x - from.x) / distance, dy: (y - from.y) / distance } : undefined;
}
