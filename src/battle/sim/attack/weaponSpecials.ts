/*
 * Applies the special rules that conditions attach to swords, axes and hammers. Configuration runs
 * over an actor's condition states and writes the outcome into its basic attack component, where
 * combo chance, profile and range are then held. The hammer works at another moment: once a basic
 * hit has been resolved, its result is used to queue further damage for hostiles in front. Both
 * paths take the weapon type from the entity's buffs component, and a rule for a different weapon
 * has no effect.
 */
import type { Entity } from '../../../engine/entities';
import { BattleBuffsComponent } from '../../rules/buffs/buffComponents';
import { BattleConditionsComponent } from '../../rules/reactions/conditionComponents';
import { DEFAULT_ATTACK_PROFILE } from '../attackProfile';
import { applyBasisPointMultiplier, CombatAttributeId } from '../attributes';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../components';
import type { CombatantState, DamageResolution } from '../damage/damageTypes';
import { areaHit, hostiles } from '../geometry';
import type { BattleTickContext, PendingDamage } from '../tickContext';
import {
  BattleCondition,
  BattleDamageSource,
  BattleDelivery,
  BattleWeapon,
  COMBAT_PERCENT_SCALE,
} from '../vocabulary';

/** How far ahead of the attacker a hammer's splash begins, in world units. */
const SPLASH_DISTANCE = 100;

/**
 * Undefined for an entity without buffs, which then matches none of the weapon checks.
 */
const weaponOf = (entity: Entity) => entity.get(BattleBuffsComponent)?.weaponType;

/** Turns the rules of an actor's weapon into what its basic attack does. */
export function configureBattleWeapon(entity: Entity): void {
  const attack = entity.get(BattleBasicAttackComponent);
  if (!attack) return;
  const weapon = weaponOf(entity);
  let comboChance = 0;
  let axeBasisPoints = 0;
  let axeExtraRange = 0;
  // Combo chances add up, while axe rules do not stack: the best multiplier and the best extra
  // range are taken separately. Axe rules of 12000 with range 50 and 9000 with range 80 give 12000
  // and 80.
  for (const { bound } of entity.get(BattleConditionsComponent)?.states ?? []) {
    const { rule } = bound;
    if (rule.kind === BattleCondition.SwordCombo && weapon === BattleWeapon.Sword) comboChance += rule.chance;
    if (rule.kind === BattleCondition.AxeAttack && weapon === BattleWeapon.Axe) {
      axeBasisPoints = Math.max(axeBasisPoints, rule.basisPoints);
      axeExtraRange = Math.max(axeExtraRange, rule.extraRange);
    }
  }
  // Written on every call, so it becomes 0 when no sword rule applies; chances of 6000 and 7000
  // end at 10000.
  attack.comboChance = Math.min(COMBAT_PERCENT_SCALE, comboChance);
  if (axeBasisPoints === 0) return;
  // Builds a new object because the default profile is frozen and shared. Damage type, size and
  // speed carry over from the profile before.
  attack.profile = {
    ...(attack.profile ?? DEFAULT_ATTACK_PROFILE),
    delivery: BattleDelivery.Projectile,
    multiplierBasisPoints: axeBasisPoints,
  };
  attack.extraRange = axeExtraRange;
  attack.setAttributeRange(entity.need(BattleActorComponent).attributes[CombatAttributeId.AttackRange]);
}

/** A hammer's basic hit also strikes whoever else stands in front. */
export function queueHammerSplash(
  context: BattleTickContext,
  entry: PendingDamage,
  resolution: DamageResolution,
  attacker: CombatantState,
): void {
  const { request } = entry;
  if (request.sourceTag !== BattleDamageSource.Attack || request.skillMultiplierBasisPoints === undefined)
    return;
  // Splash entries are queued with procDepth 1 and the Effect tag, so they stop at these checks
  // and cannot cause another splash. A hit that dealt no damage causes none either.
  if (entry.skill || entry.procDepth || resolution.appliedDamage <= 0) return;
  // Weapon, position and conditions are read from the entity as it is now, so an attacker that has
  // left the scene makes no splash.
  const source = context.scene.findEntityById(entry.sourceEntityId);
  if (!source || weaponOf(source) !== BattleWeapon.Hammer) return;

  const { xMilli, yMilli, facing } = source.need(BattlePositionComponent);
  for (const { bound } of source.get(BattleConditionsComponent)?.states ?? []) {
    const { rule } = bound;
    if (rule.kind !== BattleCondition.HammerSplash || rule.basisPoints === 0) continue;
    // The centre lies half a width beyond the start of the splash, so the near edge stays put
    // however wide the rule is. With width 200 it is 200 world units ahead, on the side the
    // attacker faces.
    const centerX = xMilli + facing * (SPLASH_DISTANCE + rule.width / 2) * COMBAT_POSITION_SCALE;
    const width = rule.width * COMBAT_POSITION_SCALE;
    const height = rule.height * COMBAT_POSITION_SCALE;
    for (const hostile of hostiles(context.scene, source.need(BattleActorComponent).team)) {
      // The main target has already taken the hit itself.
      if (hostile.id === entry.targetEntityId) continue;
      if (!areaHit(hostile, centerX, yMilli, width, height, false)) continue;
      // The base is a share of the main hit after its skill multiplier: 800 at 5000 basis points
      // gives 400. The multiplier of this request is therefore a plain 100 %, or the damage would
      // be scaled twice.
      context.pendingDamage.push({
        sourceEntityId: source.id,
        targetEntityId: hostile.id,
        sourceSnapshot: attacker,
        procDepth: 1,
        request: {
          sourceTag: BattleDamageSource.Effect,
          damageType: resolution.damageType,
          fixedBaseAttack: applyBasisPointMultiplier(resolution.damageAfterSkill, rule.basisPoints),
          skillMultiplierBasisPoints: COMBAT_PERCENT_SCALE,
          elementConversionBasisPoints:
            attacker.basicConversion?.basisPoints ?? request.elementConversionBasisPoints,
          elementalAttackMultiplierBasisPoints: request.elementalAttackMultiplierBasisPoints,
          canCritical: false,
          canBlock: request.canBlock,
          triggersLifeSteal: false,
        },
      });
    }
  }
}
