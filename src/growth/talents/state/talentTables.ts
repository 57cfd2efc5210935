/*
 * Turns four configuration tables into the checked lists that the talent code works with.
 * loadTalentTables reads them together and hands them to readTalentTables, which also takes plain
 * rows, so it can run without a table reader. Each talent row passes through definition and each
 * price row through cost, and both throw instead of repairing a row. Attributes serve only to tell
 * percentages from plain numbers and do not appear in the result.
 */
import { isPositiveInteger } from '../../../base/checks';
import { ResourceId } from '../../../core/config/constants';
import { onceForTables } from '../../../core/tableReader';
import type { Goods } from '../../../core/tableRows';
import type { AdvancedTalent, TalentDefinition } from './talentContracts';

interface TalentRow {
  readonly id: number;
  readonly name: string;
  readonly icon: string;
  readonly attr_id: number;
  readonly max_lv: number;
  readonly value: number;
  readonly show_quality: readonly number[];
}

interface AttributeRow {
  readonly id: number;
  readonly type: number;
}

interface TalentCostRow {
  readonly id: number;
  readonly times: number;
  readonly cost: readonly Goods[];
}

interface AdvancedTalentRow {
  readonly id: number;
  readonly desc: string;
  readonly times: number;
  readonly draw_lv: number;
}

export interface TalentTables {
  readonly definitions: readonly TalentDefinition[];
  readonly costs: readonly number[];
  readonly advanced: readonly AdvancedTalent[];
}

const PERCENTAGE = 1;
const QUALITIES = 8;

export const loadTalentTables = onceForTables(async (tables) =>
  readTalentTables(
    ...(await Promise.all([
      tables.read<TalentRow>('base_talent_draw'),
      tables.read<TalentCostRow>('base_talent_draw_cost'),
      tables.read<AdvancedTalentRow>('base_talent_advanced'),
      tables.read<AttributeRow>('base_attr'),
    ])),
  ),
);

/** Throws at the first row that cannot be right. */
export function readTalentTables(
  talents: readonly TalentRow[],
  costs: readonly TalentCostRow[],
  advanced: readonly AdvancedTalentRow[],
  attributes: readonly AttributeRow[],
): TalentTables {
  // Attribute id to type. A talent whose attr_id is missing here is refused by definition.
  const types = new Map(attributes.map(({ id, type }) => [id, type]));
  // Prices are sorted on a copy, because sort works in place and the rows belong to the caller.
  // The sort must come before cost, which compares each row with its position. Afterwards costs[0]
  // is the price with times 1, costs[1] that with times 2, and so on.
  const tables: TalentTables = {
    definitions: talents.map((row) => definition(row, types)),
    costs: [...costs].sort((left, right) => left.times - right.times).map(cost),
    advanced: advanced.map(({ id, desc, times, draw_lv }) => ({
      id,
      description: desc,
      times,
      level: draw_lv,
    })),
  };
  // An empty list passes every check per row, since there is no row to fail, so it is caught here.
  if (Object.values(tables).some((list) => list.length === 0)) throw new Error('Empty talent configuration');
  return tables;
}

function definition(row: TalentRow, types: ReadonlyMap<number, number>): TalentDefinition {
  const { id, name, icon, attr_id, max_lv: maxLevel, value, show_quality: quality } = row;
  // Thresholds must be positive whole numbers, each above the one before: 1, 5, 5 fails at the
  // third. The first has no predecessor to be compared with.
  const rises = (level: number, index: number) =>
    isPositiveInteger(level) && (index === 0 || level > quality[index - 1]!);
  const sound =
    types.has(attr_id) &&
    isPositiveInteger(maxLevel) &&
    quality.length === QUALITIES &&
    quality.every(rises) &&
    quality.at(-1) === maxLevel;
  if (!sound) throw new Error('Invalid talent definition');
  return {
    id,
    name,
    icon,
    maxLevel,
    value,
    percent: types.get(attr_id) === PERCENTAGE,
    quality: [...quality],
  };
}

/**
 * Takes a row only if its times follow without a gap or a duplicate: sorted times 1, 2, 4 fail at
 * index 2, where 3 is due. The price must be a single entry of gold; a second entry lands in more
 * and fails.
 */
function cost({ times, cost: [price, ...more] }: TalentCostRow, index: number): number {
  const sound =
    times === index + 1 && price?.id === ResourceId.Gold && isPositiveInteger(price.num) && more.length === 0;
  if (!sound) throw new Error('Invalid talent cost');
  return price.num;
}
