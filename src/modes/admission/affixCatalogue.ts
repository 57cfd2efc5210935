/*
 * Merges the three groups of affixes into one catalogue and derives two frozen lookups from it,
 * from name to id and from id to definition.
 */
import type { EquipmentAffixDefinition } from './affixDefinition';
import { ARCANE_AFFIXES } from './arcaneAffixes';
import { COMBAT_AFFIXES } from './combatAffixes';
import { SKILL_AFFIXES } from './skillAffixes';

/**
 * Names must differ between the groups and ids between all entries: of two alike, the later
 * silently replaces the earlier.
 */
const CATALOGUE = { ...SKILL_AFFIXES, ...COMBAT_AFFIXES, ...ARCANE_AFFIXES };
type EffectName = keyof typeof CATALOGUE;

/** Ids of all affix effects that a battle knows. */
export const EquipmentAffixEffect = Object.freeze(
  Object.fromEntries(Object.entries(CATALOGUE).map(([name, { id }]) => [name, id])),
) as Readonly<Record<EffectName, number>>;

export const EQUIPMENT_AFFIX_DEFINITIONS: Readonly<Record<number, EquipmentAffixDefinition | undefined>> =
  Object.freeze(
    Object.fromEntries(Object.values(CATALOGUE).map((definition) => [definition.id, definition])),
  );

/**
 * Throws for an id outside the catalogue, so callers never have to handle undefined.
 */
export function getEquipmentAffixDefinition(effectId: number): EquipmentAffixDefinition {
  const definition = EQUIPMENT_AFFIX_DEFINITIONS[effectId];
  if (!definition) throw new Error(`装备效果 ${effectId} 尚未接入战斗`);
  return definition;
}
