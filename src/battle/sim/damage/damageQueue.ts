/*
 * Drains the tick's queue of pending hits and carries their results over to the entities'
 * components and the event stream. An entry is first checked against the attacker as it is now,
 * then resolved into numbers by the formula, then written to health and shield, and only after
 * that may it queue follow-up hits. Removal is left to a separate pass over actors at zero health,
 * so a fighter brought down by one hit can still be found by the entries behind it. The mechanisms
 * in the context get a call before and after the damage and before a death.
 */
import type { Entity } from '../../../engine/entities';
import { actionBlocked } from '../../rules/buffs/buffs';
import { combatantState, healingDisabled } from '../../rules/combatantState';
import { BattleBuildComponent } from '../../rules/loadout/build';
import { queueHammerSplash } from '../attack/weaponSpecials';
import { CombatAttributeId, type CombatAttributeRecord } from '../attributes';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattlePositionComponent,
} from '../components';
import { pointAt } from '../geometry';
import type { Point } from '../snapshot';
import type { BattleTickContext, PendingDamage } from '../tickContext';
import { BattleAction, BattleDamage, BattleDamageOutcome, BattleDamageSource } from '../vocabulary';
import { resolveDamage } from './damageFormula';
import type { CombatantState, DamageResolution } from './damageTypes';

const AVOIDED = new Set<BattleDamageOutcome>([
  BattleDamageOutcome.Invincible,
  BattleDamageOutcome.Immune,
  BattleDamageOutcome.Missed,
  BattleDamageOutcome.Blocked,
]);

/**
 * Targets must pass this before landing, because the code behind it fetches their health with need
 * and makes no check of its own.
 */
const isActor = (entity: Entity) => entity.has(BattleActorComponent) && entity.has(BattleHealthComponent);

/** Lands the hits that the tick has queued, and those that follow from them. */
export class DamageApplicationSystem {
  update(context: BattleTickContext): void {
    // Hits queued while another lands are taken by this same loop, so it ends only when a landing
    // leaves the queue empty. Ids are looked up at the moment of landing, and an entry whose
    // target has gone is dropped without an event.
    for (let entry = context.pendingDamage.takeFirst(); entry; entry = context.pendingDamage.takeFirst()) {
      const source = context.scene.findEntityById(entry.sourceEntityId);
      const target = context.scene.findEntityById(entry.targetEntityId);
      if (target && isActor(target) && canStillLand(entry, source)) this.land(context, entry, source, target);
    }
  }

  private land(
    context: BattleTickContext,
    entry: PendingDamage,
    source: Entity | undefined,
    target: Entity,
  ): void {
    // The source can be missing only when there is a snapshot: canStillLand turns away entries
    // that have neither, which is what the non-null assertion relies on.
    const attacker = entry.sourceSnapshot
      ? withPresentHealth(entry.sourceSnapshot, source)
      : combatantState(source!);
    // Has to come before the formula, which works on the value returned here and not on the queued
    // entry.
    const before = context.mechanisms.beforeDamage(context, entry, attacker);
    const resolution = resolveDamage(before, context.formulaPorts);
    this.applyResolution(
      context,
      entry,
      source?.get(BattleHealthComponent),
      target.need(BattleHealthComponent),
      resolution,
    );
    // Health and shield are already written at this point, so later steps that read the components
    // see this hit included. Avoided hits get here too, since the early return in applyResolution
    // leaves only that method; a block can therefore still throw damage back.
    queueReflection(context, entry, resolution);
    queueHammerSplash(context, entry, resolution, attacker);
    context.mechanisms.afterDamage(context, entry, resolution);
    context.afterDamage(entry, resolution, attacker);
  }

  applyResolution(
    context: BattleTickContext,
    entry: PendingDamage,
    sourceHealth: BattleHealthComponent | undefined,
    targetHealth: BattleHealthComponent,
    resolution: DamageResolution,
  ): void {
    const { sourceEntityId: sourceId, targetEntityId: targetId, skill } = entry;
    const { damageType, outcome } = resolution;
    const { sourceTag } = entry.request;
    if (AVOIDED.has(outcome)) {
      context.events.emit('combat/avoided', { sourceId, targetId, outcome, damageType, sourceTag });
      return;
    }
    // An outcome that is neither avoided nor applied changes nothing and is not announced.
    if (outcome !== BattleDamageOutcome.Applied) return;

    const stolen = sourceHealth ? stealHealth(sourceHealth, resolution) : 0;
    targetHealth.currentHealth = resolution.defenderHealthAfter;
    targetHealth.currentShield = resolution.defenderShieldAfter;
    // A hit fully absorbed by the shield leaves the earlier source in place. DeathSystem later
    // reports this id as the killer.
    if (resolution.healthDamage > 0) targetHealth.lastDamageSourceId = sourceId;
    // A target with neither health nor shield left gives an applied damage of 0, which is why
    // further hits on the fallen stay silent.
    if (resolution.appliedDamage > 0) {
      context.events.emit('combat/damaged', {
        sourceId,
        targetId,
        amount: resolution.appliedDamage,
        finalAmount: resolution.finalDamage,
        shieldAmount: resolution.shieldDamage,
        healthAmount: resolution.healthDamage,
        overkillAmount: resolution.overkillDamage,
        damageType,
        critical: resolution.critical,
        sourceTag,
        skillId: skill?.config.id,
        castId: skill && entry.castContext?.id,
      });
    }
    if (stolen > 0)
      context.events.emit('combat/healed', { entityId: sourceId, amount: stolen, source: 'life-steal' });
  }
}

/** A rule may raise the attacker's maximum for one hit, but not what it can keep. */
function stealHealth(health: BattleHealthComponent, { lifeStealHealing }: DamageResolution): number {
  // Limited by the component's own maximum, not the one the formula used: at 980 of 1000, a heal
  // of 50 adds 20, and 20 is the amount announced.
  const stolen = Math.min(lifeStealHealing, health.maxHealth - health.currentHealth);
  health.currentHealth += stolen;
  return stolen;
}

/** A hit made from the attacker's present state needs an attacker who could still make it. */
function canStillLand(entry: PendingDamage, source: Entity | undefined): boolean {
  const { sourceTag } = entry.request;
  // Checked ahead of the snapshot, so a snapshot can't carry a basic attack past a block on
  // attacking. An attacker that no longer exists skips this test.
  if (source && sourceTag === BattleDamageSource.Attack && actionBlocked(source, BattleAction.Attack))
    return false;
  if (entry.sourceSnapshot) return true;
  if (!source || !isActor(source)) return false;
  // Reflections are exempt, so a defender brought to zero health or pushed about by the very hit
  // it reflects still throws the damage back.
  if (sourceTag !== BattleDamageSource.Reflected) {
    if (source.need(BattleHealthComponent).currentHealth <= 0) return false;
    if (source.get(BattleMotionComponent)?.isForced) return false;
  }
  return !entry.skill || !actionBlocked(source, BattleAction.Skill);
}

/** The attacker fights as it did when it made the hit, but heals as the one it is now. */
function withPresentHealth(snapshot: CombatantState, source: Entity | undefined): CombatantState {
  const health = source?.get(BattleHealthComponent);
  if (!source || !health) {
    // With no health and healing disabled, stealLife returns before it works out a heal for
    // someone who is gone.
    return {
      ...snapshot,
      currentHealth: 0,
      currentShield: 0,
      healingDisabled: true,
      healingReceivedBonusBasisPoints: 0,
    };
  }
  return {
    ...snapshot,
    attributes: withMaximumHealth(snapshot.attributes, health.maxHealth),
    currentHealth: health.currentHealth,
    currentShield: health.currentShield,
    healingDisabled: healingDisabled(source),
    healingReceivedBonusBasisPoints:
      source.get(BattleBuildComponent)?.compiled.healingReceivedBonusBasisPoints ?? 0,
  };
}

/**
 * Life steal measures its room to heal against this attribute, so it has to match the present
 * maximum. A differing value goes into a copy, which leaves the snapshot's record untouched.
 */
const withMaximumHealth = (attributes: CombatAttributeRecord, maximum: number): CombatAttributeRecord =>
  attributes[CombatAttributeId.Health] === maximum
    ? attributes
    : { ...attributes, [CombatAttributeId.Health]: maximum };

/** Damage thrown back lands before anything else that waits. */
function queueReflection(
  context: BattleTickContext,
  entry: PendingDamage,
  resolution: DamageResolution,
): void {
  // The roles swap: the struck one becomes the source. No snapshot is attached, so the reflecting
  // entity must still exist as an actor when the entry is taken.
  const back = { sourceEntityId: entry.targetEntityId, targetEntityId: entry.sourceEntityId };
  const { reflectedDamage, arcaneReflectedDamage, damageType } = resolution;
  const sourceTag = BattleDamageSource.Reflected;
  if (reflectedDamage > 0) {
    context.pendingDamage.pushFront({
      ...back,
      request: { damageType, directDamage: reflectedDamage, sourceTag },
    });
  }
  // Pushed to the front after the ordinary reflection, so when both are present this one lands
  // first.
  if (arcaneReflectedDamage > 0) {
    context.pendingDamage.pushFront({
      ...back,
      request: {
        damageType: BattleDamage.Physical,
        directDamage: arcaneReflectedDamage,
        sourceTag,
        arcaneImmunityReflection: true,
      },
    });
  }
}

/** Turns actors without health into deaths, in ascending id, and then removes them. */
export class DeathSystem {
  update(context: BattleTickContext): number[] {
    // Nothing is sorted here; the order of deaths is the order in which queryAll returns the
    // entities.
    const fallen = context.scene.queryAll(BattleActorComponent, BattleHealthComponent).filter((entity) => {
      const health = entity.need(BattleHealthComponent);
      return !health.dead && health.currentHealth <= 0;
    });
    for (const entity of fallen) {
      const health = entity.need(BattleHealthComponent);
      // Set before the mechanisms are called, so a nested or later pass won't pick the same entity
      // again. The death is announced whatever health the entity has after that call.
      health.dead = true;
      context.mechanisms.beforeDeath(context, entity);
      context.events.emit('combat/died', {
        entityId: entity.id,
        killerId: health.lastDamageSourceId,
        externalId: entity.need(BattleActorComponent).externalId,
        position: deathPosition(entity),
      });
      context.events.emit('entity/despawned', { entityId: entity.id });
    }
    // A second loop, so that during the announcements above the others who fell are still in the
    // scene.
    for (const entity of fallen) context.scene.destroyEntity(entity);
    return fallen.map(({ id }) => id);
  }
}

/** On the ground, also for those who die in the air. */
function deathPosition(entity: Entity): Point {
  const { xMilli, yMilli } = entity.need(BattlePositionComponent);
  // An entity without a body has no known ground, so its own height is used.
  const groundY = entity.get(BattleBodyComponent)?.groundYMilli ?? yMilli;
  return pointAt(xMilli, groundY);
}
