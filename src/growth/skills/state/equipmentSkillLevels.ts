import { isPositiveInteger } from '../../../base/checks';
import { isPositiveDecimal } from '../../../base/decimals';
import { longToDecimalString, longToNumber } from '../../../base/longValue';
import type { EquipmentInventory } from '../../../player/equipmentInventory';
import type { SkillTreeNode } from './skillContracts';

/**
 * The extra levels that worn equipment grants to the skills of the tree. `affixIds` are the affixes that
 * grant levels; each piece says of which skill and how many.
 */
export function equipmentSkillLevels(
  { ready, worn, list }: Pick<EquipmentInventory, 'ready' | 'worn' | 'list'>,
  affixIds: ReadonlySet<number>,
  definitions: readonly SkillTreeNode[],
): Readonly<Record<number, number>> {
  const totals: Record<number, number> = {};
  if (!ready) return totals;
  const maxLevels = new Map(definitions.map(({ id, maxLevel }) => [id, maxLevel]));
  const open = new Set(worn.map(({ id }) => longToDecimalString(id)).filter(isPositiveDecimal));
  for (const piece of list) {
    // A piece that is listed twice counts once.
    if (!open.delete(longToDecimalString(piece.id))) continue;
    for (const { base_id, args } of piece.affix_list) {
      if (!affixIds.has(base_id ?? 0) || args.length !== 2) continue;
      const [skill, levels] = args.map((value) => longToNumber(value)) as [number, number];
      const maxLevel = maxLevels.get(skill);
      const total = (totals[skill] ?? 0) + levels;
      if (maxLevel === undefined || !isPositiveInteger(levels) || !Number.isSafeInteger(total + maxLevel))
        continue;
      totals[skill] = total;
    }
  }
  return totals;
}
