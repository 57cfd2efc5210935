/*
 * Moves attack projectiles through the battle and turns their contacts into queued damage. A
 * launch stores the attacker's team, combat state and attack settings on a projectile entity, so
 * later ticks work from those and not from the attacker itself. Each update moves a projectile
 * once, tests the stretch it crossed and pushes hits onto the tick's pending damage; health is not
 * lowered here. Distance travelled and the ids already hit stay on the projectile component
 * between ticks. The same entities are read to build the visual effects, and finishing removes
 * those still in flight.
 */
import type { Entity, EntityScene } from '../../../engine/entities';
import { combatantState } from '../../rules/combatantState';
import { DEFAULT_ATTACK_PROFILE } from '../attackProfile';
import {
  BattleActorComponent,
  BattleAttackProjectile,
  type BattleBasicAttackComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../components';
import { grounded, pointAt } from '../geometry';
import { isLivingActor } from '../health';
import type { BattleEffectSnapshot } from '../snapshot';
import type { BattleTickContext } from '../tickContext';
import { BATTLE_LIMITS, BattleDamageSource, BattleDelivery, BattleVisual } from '../vocabulary';

/** Effects of attack projectiles count down from here, out of the way of all others. */
const FIRST_EFFECT_ID = -1_000_000;

/** Launches one projectile as the attacker is now; at the limit the hit is lost. */
export function spawnAttackProjectile(
  { scene }: BattleTickContext,
  attacker: Entity,
  attack: BattleBasicAttackComponent,
  targetId: number,
): void {
  // Counted before the new one is created, so a launch from here cannot take the number past the
  // limit.
  if (scene.queryAll(BattleAttackProjectile).length >= BATTLE_LIMITS.MaxProjectiles) return;
  const { xMilli, yMilli, facing } = attacker.need(BattlePositionComponent);
  const projectile = scene.createEntity('attack-projectile');
  projectile.add(new BattlePositionComponent(xMilli, yMilli, facing));
  projectile.add(
    new BattleAttackProjectile(
      attacker.id,
      attacker.need(BattleActorComponent).team,
      combatantState(attacker),
      attack.profile ?? DEFAULT_ATTACK_PROFILE,
      attack.rangeMilli,
      attack.canCritical,
      attack.canBeBlocked,
      targetId,
    ),
  );
}

/** Flies the projectiles and queues what they hit. */
export class BattleAttackProfileSystem {
  update(context: BattleTickContext): void {
    const { scene } = context;
    // Fetched once for all projectiles of the tick; team and life are left to canStrike.
    const actors = scene.queryAll(BattleActorComponent, BattleHealthComponent, BattlePositionComponent);
    for (const entity of scene.queryAll(BattleAttackProjectile)) {
      const projectile = entity.need(BattleAttackProjectile);
      // Homing limits who can be hit, not the path: the flight stays level and follows the facing
      // given at launch.
      const homesIn = projectile.profile.delivery === BattleDelivery.Projectile;
      const target = scene.findEntityById(projectile.targetId);
      const targetLives = (target?.get(BattleHealthComponent)?.currentHealth ?? 0) > 0;
      // Tested before flying, so the target surely exists where the candidates are chosen below. A
      // piercing projectile flies on whatever became of its target.
      if (homesIn && !targetLives) {
        scene.destroyEntity(entity);
        continue;
      }
      const struck = this.fly(context, entity, projectile, homesIn ? [target!] : actors);
      // A homing projectile ends with its strike, a piercing one only at full range. A homing one
      // that passes its target without striking, say an airborne one with a ground-only profile,
      // also flies to the end.
      if (projectile.travelled >= projectile.range || (homesIn && struck)) scene.destroyEntity(entity);
    }
  }

  /** Returns whether it struck anything on this tick's way. */
  private fly(
    context: BattleTickContext,
    entity: Entity,
    projectile: BattleAttackProjectile,
    candidates: readonly Entity[],
  ): boolean {
    const { profile } = projectile;
    const position = entity.need(BattlePositionComponent);
    // The last step is cut to what is left of the range. Speed 900 at 30 ticks per second gives 30
    // world units a tick; with 12 left, the step is 12.
    const step = Math.min(
      projectile.range - projectile.travelled,
      (profile.projectileSpeed * COMBAT_POSITION_SCALE) / context.ticksPerSecond,
    );
    const from = position.xMilli;
    position.xMilli += position.facing * step;
    projectile.travelled += step;

    // Covers the whole stretch flown this tick, so a fast projectile cannot skip a body between
    // two positions. In world units, a flight from 0 to 30 with width 60 covers -30 to 60; a body
    // at 75 with half-width 20 begins at 55 and is touched.
    const low = Math.min(from, position.xMilli) - (profile.width * COMBAT_POSITION_SCALE) / 2;
    const high = Math.max(from, position.xMilli) + (profile.width * COMBAT_POSITION_SCALE) / 2;
    let struck = false;
    for (const candidate of candidates) {
      const { xMilli, yMilli } = candidate.need(BattlePositionComponent);
      const halfWidth = candidate.get(BattleBodyComponent)?.halfWidthMilli ?? 0;
      if (xMilli + halfWidth < low || xMilli - halfWidth > high) continue;
      if (Math.abs(yMilli - position.yMilli) > profile.height * COMBAT_POSITION_SCALE) continue;
      if (!canStrike(projectile, candidate)) continue;
      // Kept across ticks, because a piercing projectile can overlap the same body on several of
      // them.
      projectile.hit.add(candidate.id);
      queueHit(context, projectile, candidate);
      struck = true;
    }
    return struck;
  }

  finish({ scene }: { readonly scene: EntityScene }): void {
    for (const entity of scene.queryAll(BattleAttackProjectile)) scene.destroyEntity(entity);
  }

  effects({ scene }: { readonly scene: EntityScene }): BattleEffectSnapshot[] {
    return scene.queryAll(BattleAttackProjectile).map((entity) => {
      const { ownerId, profile, travelled } = entity.need(BattleAttackProjectile);
      const { xMilli, yMilli, facing } = entity.need(BattlePositionComponent);
      // Entity 7 gets effect id -1000007. The elapsed time is derived from distance, not from a
      // clock: 450 world units at speed 900 are 0.5 seconds.
      return {
        id: FIRST_EFFECT_ID - entity.id,
        kind: profile.delivery === BattleDelivery.Projectile ? BattleVisual.Axe : BattleVisual.Wave,
        ...pointAt(xMilli, yMilli),
        width: profile.width,
        height: profile.height,
        facing,
        damageType: profile.damageType,
        sourceId: ownerId,
        effectKey: profile.effectKey,
        elapsedSeconds: travelled / (profile.projectileSpeed * COMBAT_POSITION_SCALE),
      };
    });
  }
}

const canStrike = ({ hit, team, profile }: BattleAttackProjectile, candidate: Entity): boolean =>
  candidate.need(BattleActorComponent).team !== team &&
  isLivingActor(candidate) &&
  !hit.has(candidate.id) &&
  (grounded(candidate) || !profile.groundOnly);

function queueHit(context: BattleTickContext, projectile: BattleAttackProjectile, target: Entity): void {
  // Carries the attacker's state taken at launch. The owner is passed by id without a lookup, so a
  // hit is queued even if that entity is gone.
  context.pendingDamage.push({
    sourceEntityId: projectile.ownerId,
    targetEntityId: target.id,
    sourceSnapshot: projectile.source,
    rangedBasicAttack: true,
    request: {
      sourceTag: BattleDamageSource.Attack,
      damageType: projectile.profile.damageType,
      skillMultiplierBasisPoints: projectile.profile.multiplierBasisPoints,
      canCritical: projectile.canCritical,
      canBlock: projectile.canBlock,
    },
  });
}
