/*
 * Condenses the components of one battle entity into the flat record that the damage formula
 * reads. Actor and health are required, while build, buffs, skills and damage status are optional
 * and fall back to neutral values. A single pass over the buff instances gathers the bonuses, and
 * small helpers answer the yes-or-no questions from several components at once. Nothing is written
 * back, so a result describes the entity at the moment of the call.
 */
import type { Entity } from '../../engine/entities';
import { BattleActorComponent, BattleDamageStatusComponent, BattleHealthComponent } from '../sim/components';
import type { CombatantState } from '../sim/damage/damageTypes';
import { BattleBuffBehavior, BattleSkillMechanic } from '../sim/vocabulary';
import { BattleBuffsComponent } from './buffs/buffComponents';
import { BattleBuildComponent } from './loadout/build';
import { BattleSkillsComponent } from './skills/skillComponents';

/**
 * An entity without the buff component counts as having no buff at all.
 */
const hasBuff = (entity: Entity, behavior: BattleBuffBehavior): boolean =>
  entity.get(BattleBuffsComponent)?.instances.some(({ config }) => config.behavior === behavior) ?? false;

export const healingDisabled = (entity: Entity): boolean =>
  entity.get(BattleDamageStatusComponent)?.healingDisabled === true ||
  hasBuff(entity, BattleBuffBehavior.HealingProhibition);

/**
 * One source is enough: the status flag, the current action, a cast in progress or a buff.
 */
function isInvincible(entity: Entity): boolean {
  if (entity.get(BattleDamageStatusComponent)?.invincible) return true;
  const skills = entity.get(BattleSkillsComponent);
  if (skills?.action?.invincible) return true;
  // A cast with this mechanic protects from the start of its animation, not from the moment the
  // cast exists.
  if (
    skills?.cast?.animationStarted &&
    skills.cast.skill.mechanics.some(({ kind }) => kind === BattleSkillMechanic.CastingInvincibility)
  )
    return true;
  return hasBuff(entity, BattleBuffBehavior.Invincible);
}

/**
 * What the damage formula reads of an actor, as it is now. The attribute record is never changed, so the
 * state may be kept as a snapshot.
 */
export function combatantState(entity: Entity): CombatantState {
  const actor = entity.need(BattleActorComponent);
  const health = entity.need(BattleHealthComponent);
  const build = entity.get(BattleBuildComponent)?.compiled;
  const buffs = entity.get(BattleBuffsComponent);
  let outgoing = build?.outgoingDamageBonusBasisPoints ?? 0;
  let incoming = 0;
  let reflection = 0;
  // With a build bonus of 200, matching weapon buffs of 500 and 300 give 1000 outgoing, while
  // vulnerabilities of 300 and 800 give 800 incoming.
  for (const { config, strength, weaponType, arcaneLinkedEffects } of buffs?.instances ?? []) {
    // Bonuses of the wielded weapon add up; of everything that makes the actor vulnerable the worst counts.
    if (config.behavior === BattleBuffBehavior.Weapon && weaponType === buffs?.weaponType)
      outgoing += strength;
    if (config.behavior === BattleBuffBehavior.Vulnerability) incoming = Math.max(incoming, strength);
    // Linked effects count whatever the behaviour of their buff, and compete with plain
    // vulnerability for the same maximum.
    incoming = Math.max(incoming, arcaneLinkedEffects?.incomingDamageBonus ?? 0);
    reflection = Math.max(reflection, arcaneLinkedEffects?.immunityReflection ?? 0);
  }
  return {
    level: actor.level,
    attributes: actor.attributes,
    targetRank: actor.targetRank,
    currentHealth: health.currentHealth,
    currentShield: health.currentShield,
    basicConversion: build?.basicConversion,
    invincible: isInvincible(entity),
    healingDisabled: healingDisabled(entity),
    healingReceivedBonusBasisPoints: build?.healingReceivedBonusBasisPoints ?? 0,
    immuneDamageTypes: entity.get(BattleDamageStatusComponent)?.immuneDamageTypes,
    outgoingDamageBonusBasisPoints: outgoing,
    incomingDamageBonusBasisPoints: incoming,
    arcaneImmunityReflectionBasisPoints: reflection,
  };
}
