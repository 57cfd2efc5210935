/*
 * Folds arcane pickups, conditional rules and buff instances into one change per attribute, then
 * derives the attributes in use from the unbuffed ones. The result goes to the actor, its health,
 * its movement and its basic attack. Because baseAttributes is read and not written, a second call
 * with the same input gives the same result instead of stacking bonuses. Call it after its inputs
 * change; nothing here watches for that.
 */
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId, type CombatAttributeRecord, deriveCombatAttributes } from '../../sim/attributes';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleHealthComponent,
  BattleMovementComponent,
} from '../../sim/components';
import { shareOf } from '../../sim/exactMath';
import { BattleAttributeMode, BattleBuffBehavior, COMBAT_PERCENT_SCALE } from '../../sim/vocabulary';
import { BattleArcanesComponent } from '../arcanes/arcaneComponents';
import { BattleConditionsComponent } from '../reactions/conditionComponents';
import { type BattleBuffInstance, BattleBuffsComponent } from './buffComponents';

/** All that changes one attribute. Of several slows the strongest counts. */
interface AttributeChange {
  /**
   * Sum of the bonuses, in parts of COMBAT_PERCENT_SCALE, added up before the base is multiplied
   * once.
   */
  percent: number;
  flat: number;
  slow: number;
}

function collectChanges(entity: Entity, instances: readonly BattleBuffInstance[]) {
  const changes = new Map<CombatAttributeId, AttributeChange>();
  const changeOf = (id: CombatAttributeId): AttributeChange => {
    let change = changes.get(id);
    if (!change) {
      change = { percent: 0, flat: 0, slow: 0 };
      changes.set(id, change);
    }
    return change;
  };
  const add = (id: CombatAttributeId, mode: BattleAttributeMode, value: number) => {
    changeOf(id)[mode === BattleAttributeMode.Percent ? 'percent' : 'flat'] += value;
  };

  const arcanes = entity.get(BattleArcanesComponent);
  if (arcanes?.build && arcanes.pickupCount > 0) {
    // Object.entries turns the ids into strings; Number restores the form by which the map is
    // keyed.
    for (const [id, bonus] of Object.entries(arcanes.build.arcanePickupAttributes))
      add(Number(id), BattleAttributeMode.Flat, (bonus ?? 0) * arcanes.pickupCount);
  }
  for (const { attributeId, mode, value } of entity.get(BattleConditionsComponent)?.attributes ?? [])
    add(attributeId, mode, value);
  for (const { config, strength } of instances) {
    if (config.behavior === BattleBuffBehavior.Slow) {
      // A slow ignores the modifier's mode and reads its strength as a share. Slows of 20% and 35%
      // leave 35%, not 55%.
      for (const { attributeId } of config.attributeModifiers) {
        const change = changeOf(attributeId);
        change.slow = Math.max(change.slow, strength);
      }
    } else if (config.behavior === BattleBuffBehavior.Attribute) {
      for (const { attributeId, modifierMode } of config.attributeModifiers)
        add(attributeId, modifierMode, strength);
    }
  }
  return changes;
}

function changedAttributes(
  baseAttributes: CombatAttributeRecord,
  changes: ReadonlyMap<CombatAttributeId, AttributeChange>,
): CombatAttributeRecord {
  // Hands back the base record itself, not a copy, so the actor then shares it: writing into
  // actor.attributes in place would alter the base.
  if (changes.size === 0) return baseAttributes;
  return deriveCombatAttributes((id) => {
    const base = baseAttributes[id];
    const change = changes.get(id);
    if (!change) return base;
    // Flat amounts join after the percentages, so these do not raise them, but the slow cuts both.
    // Base 200 with +10%, +20%, flat 40 and a 50% slow: 260, then 300, then 150.
    const raised = shareOf(base, COMBAT_PERCENT_SCALE + change.percent) + change.flat;
    return shareOf(raised, COMBAT_PERCENT_SCALE - change.slow);
  });
}

/** Works out an actor's attributes anew from its buffs, conditional rules and arcane pickups. */
export function rebuildBuffAttributes(entity: Entity): void {
  const buffs = entity.get(BattleBuffsComponent);
  const actor = entity.get(BattleActorComponent);
  const health = entity.get(BattleHealthComponent);
  if (!buffs || !actor || !health) return;

  const attributes = changedAttributes(buffs.baseAttributes, collectChanges(entity, buffs.instances));
  actor.attributes = attributes;
  health.maxHealth = attributes[CombatAttributeId.Health];
  // A higher maximum does not heal, while a lower one cuts: at 1100 of 1200, losing a bonus of 200
  // leaves 1000 of 1000.
  health.currentHealth = Math.min(health.currentHealth, health.maxHealth);
  const movement = entity.get(BattleMovementComponent);
  if (movement) movement.speedUnitsPerSecond = attributes[CombatAttributeId.MovementSpeed];
  entity.get(BattleBasicAttackComponent)?.setAttributeRange(attributes[CombatAttributeId.AttackRange]);
}
