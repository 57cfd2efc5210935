/*
 * Decides whom a basic attack can strike. One check measures the distance to a single target, and
 * the choice of targets builds on it: most deliveries test the given target alone, while a melee
 * area filters the hostile entities by facing and then by that same check. Nothing is changed
 * here, so the answer holds for the positions of the moment.
 */
import type { Entity, EntityScene } from '../../../engine/entities';
import { type AttackProfile, DEFAULT_ATTACK_PROFILE, isProjectileDelivery } from '../attackProfile';
import {
  BattleActorComponent,
  type BattleBasicAttackComponent,
  BattleBodyComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../components';
import { attackReachMilli, grounded, groundMeleeHit, hostiles } from '../geometry';
import { BattleDelivery } from '../vocabulary';

/** Whoever has no body counts as a point here. */
const halfWidthOf = (entity: Entity) => entity.get(BattleBodyComponent)?.halfWidthMilli ?? 0;

/** Whether a basic attack reaches the target. */
export function basicAttackInRange(
  attacker: Entity,
  target: Entity,
  { profile = DEFAULT_ATTACK_PROFILE, rangeMilli }: BattleBasicAttackComponent,
): boolean {
  if (profile.groundOnly && !grounded(target)) return false;
  if (profile.groundOnly && profile.delivery === BattleDelivery.Melee)
    return groundMeleeHit(attacker, target, attackReachMilli(rangeMilli));
  // A projectile's reach is the bare range from the attacker's centre; other attacks add half the
  // attacker's own body. The target's half width is added below in both cases.
  const reach = isProjectileDelivery(profile)
    ? rangeMilli
    : attackReachMilli(rangeMilli) + halfWidthOf(attacker);
  const from = attacker.need(BattlePositionComponent);
  const to = target.need(BattlePositionComponent);
  return (
    Math.abs(from.xMilli - to.xMilli) <= reach + halfWidthOf(target) &&
    Math.abs(from.yMilli - to.yMilli) <= profile.height * COMBAT_POSITION_SCALE
  );
}

/** Whom one hit strikes: the target, or for an area everybody in reach and in front. */
export function basicAttackTargets(
  { scene }: { readonly scene: EntityScene },
  attacker: Entity,
  target: Entity | undefined,
  attack: BattleBasicAttackComponent,
): Entity[] {
  const { profile } = attack;
  if (profile?.delivery !== BattleDelivery.MeleeArea)
    return target && basicAttackInRange(attacker, target, attack) ? [target] : [];
  // The given target plays no part for an area, so a hit can still strike others once that target
  // is gone.
  return hostiles(scene, attacker.need(BattleActorComponent).team).filter(
    (hostile) => inFront(attacker, hostile, profile) && basicAttackInRange(attacker, hostile, attack),
  );
}

function inFront(attacker: Entity, target: Entity, { width }: AttackProfile): boolean {
  const { xMilli, facing } = attacker.need(BattlePositionComponent);
  // Multiplying by the facing makes the distance positive on the side the attacker looks to.
  const ahead = (target.need(BattlePositionComponent).xMilli - xMilli) * facing;
  // Half the width also counts behind the attacker: with a width of 200, a target 90 units behind
  // is struck and one 120 behind is not.
  return ahead >= (-width * COMBAT_POSITION_SCALE) / 2;
}
