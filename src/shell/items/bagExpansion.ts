import type { TableReaderService } from '../../core/tableReader';
import type { Goods } from '../../core/tableRows';
import type { EquipmentInventory } from '../../player/equipmentInventory';

/** One step in which the equipment bag grows, as its table has it. */
export interface BagExpansion {
  readonly type: number;
  /** How often the bag will have been enlarged. */
  readonly times: number;
  readonly capacity: number;
  readonly cost: readonly Goods[];
}

/** The kind of rows that enlarge the equipment bag. */
const BAG = 1;

export async function readBagExpansions(reader: TableReaderService): Promise<readonly BagExpansion[]> {
  const rows = await reader.read<BagExpansion>('base_expand_capacity');
  return rows.filter(({ type }) => type === BAG);
}

/** The next step; null at the last one, and as long as the server has not told of the bag. */
export function nextBagExpansion(
  expansions: readonly BagExpansion[],
  { ready, times, capacity }: Pick<EquipmentInventory, 'ready' | 'times' | 'capacity'>,
): { readonly times: number; readonly slots: number; readonly cost: readonly Goods[] } | null {
  const step = expansions.find((row) => row.times === times + 1);
  if (!ready || !step || step.capacity <= capacity) return null;
  return { times: step.times, slots: step.capacity - capacity, cost: step.cost };
}
