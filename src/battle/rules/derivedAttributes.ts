import {
  COMBAT_ATTRIBUTE_DEFINITIONS,
  CombatAttributeId,
  type CombatAttributeRecord,
  createCombatAttributes,
} from '../sim/attributes';
import { COMBAT_PERCENT_SCALE } from '../sim/vocabulary';

const CHANCES: ReadonlySet<CombatAttributeId> = new Set([
  CombatAttributeId.CriticalChance,
  CombatAttributeId.CriticalAvoidance,
  CombatAttributeId.BlockChance,
  CombatAttributeId.BlockAvoidance,
]);

/**
 * A changed attribute record of a running battle. What effects add up to is brought within the bounds
 * of a valid record: chances to 100 %, the minimum attack to the maximum attack, everything to 0.
 */
export function deriveCombatAttributes(derive: (id: CombatAttributeId) => number): CombatAttributeRecord {
  const bounded = (id: CombatAttributeId) =>
    Math.max(0, CHANCES.has(id) ? Math.min(COMBAT_PERCENT_SCALE, derive(id)) : derive(id));
  const maximumAttack = bounded(CombatAttributeId.MaximumAttack);
  return createCombatAttributes(
    COMBAT_ATTRIBUTE_DEFINITIONS.map(({ id }) => {
      const value = bounded(id);
      return { id, value: id === CombatAttributeId.MinimumAttack ? Math.min(value, maximumAttack) : value };
    }),
  );
}
