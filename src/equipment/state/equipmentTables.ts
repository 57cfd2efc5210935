/*
 * Loads the configuration tables of equipment through one reader and hands them over as lookups by
 * id. The reads run in two groups, the second starting when the first has finished, and the result
 * is put together after both, so a failed read or a bad cost rejects the load instead of giving
 * half a result. Costs of bag expansions are checked in the loader itself, those of strengthening
 * inside the table that is built from its rows. That table then answers by quality and level with
 * the current row, the next one and the highest level together.
 */
import { isIntegerWithin, isNonNegativeInteger, isPositiveInteger } from '../../base/checks';
import type { ItemPresentation } from '../../core/items';
import { onceForTables } from '../../core/tableReader';
import { byId, type Goods } from '../../core/tableRows';
import {
  type EquipmentAppearanceResolver,
  loadEquipmentAppearanceResolver,
} from '../../shell/items/appearanceResolver';
import { type BagExpansion, readBagExpansions } from '../../shell/items/bagExpansion';
import { readItemCatalog } from '../../shell/items/itemPresentation';
import { readEquipmentAffixSchema } from './affixSchema';
import { EQUIPMENT_TABLES, type EquipmentAffixSchema, type EquipmentSlot } from './equipmentContracts';

/** The advertisement that raises the chance of a strengthening. */
export const STRENGTH_ADVERTISEMENT = 5;

interface NamedRow {
  readonly id: number;
  readonly name: string;
}

export interface EquipmentRow extends NamedRow {
  /**
   * Not read from the table: the loader adds it, taking the slot that EQUIPMENT_TABLES pairs with
   * the table the row came from.
   */
  readonly slot: EquipmentSlot;
  readonly lv?: number;
}

export interface AttributeRow extends NamedRow {
  /** 1 for shares in ten-thousandths. */
  readonly type: number;
  readonly show?: number;
  readonly sort?: number;
}

export interface AffixRow {
  readonly id: number;
  readonly effect_id?: number;
  readonly type: number;
  readonly args: readonly unknown[];
  readonly desc_override?: string;
}

export interface StrengthRow {
  readonly id: number;
  readonly quality: number;
  readonly strength_lv: number;
  /**
   * A whole number from 0 to 10000; a row outside that range stops the load.
   */
  readonly prob: number;
  readonly fail_lv: number;
  /**
   * A whole number from 0 to 10000000, the same ceiling that strengthenedAttribute accepts.
   */
  readonly rate: number;
  readonly advertisement_prob: number;
  readonly diamond_prob: number;
  readonly diamond_cost: number;
  readonly cost: readonly Goods[];
}

type ById<T> = ReadonlyMap<number, T>;

/** What the tables say about equipment, checked and ready to be looked up. */
export interface EquipmentTables {
  readonly equipment: ById<EquipmentRow>;
  readonly attributes: ById<AttributeRow>;
  readonly qualities: ById<NamedRow>;
  readonly affixes: ById<AffixRow>;
  /**
   * Keyed by the id of the affix effect, not of the affix. An effect that yields no schema is
   * absent, so a lookup can come back empty.
   */
  readonly schemas: ById<EquipmentAffixSchema>;
  readonly skills: ById<NamedRow>;
  readonly buffs: ById<NamedRow>;
  readonly catalog: ById<ItemPresentation>;
  readonly strength: StrengthTable;
  readonly expansions: readonly BagExpansion[];
  readonly appearance: EquipmentAppearanceResolver;
  readonly hasStrengthAdvertisement: boolean;
}

export const loadEquipmentTables = onceForTables(async (reader): Promise<EquipmentTables> => {
  // The position in this array ties rows to their slot: Promise.all keeps the order of its input,
  // so the rows at index 1 belong to slots[1]. Reading and tagging must use the same array.
  const slots = Object.entries(EQUIPMENT_TABLES);
  const [equipment, attributes, qualities, expansions, catalog, affixes, skills, buffs, effects, appearance] =
    await Promise.all([
      Promise.all(slots.map(([table]) => reader.read<Omit<EquipmentRow, 'slot'>>(table))),
      reader.read<AttributeRow>('base_attr'),
      reader.read<NamedRow>('base_quality'),
      readBagExpansions(reader),
      readItemCatalog(),
      reader.read<AffixRow>('base_equip_affix'),
      reader.read<NamedRow>('base_skill'),
      reader.read<NamedRow>('base_buff'),
      reader.read<{ readonly id: number }>('base_equip_affix_effect'),
      loadEquipmentAppearanceResolver(reader),
    ]);
  const [strength, advertisements] = await Promise.all([
    reader.read<StrengthRow>('base_equip_strength'),
    reader.read<{ readonly id: number }>('base_advertisement'),
  ]);
  // A bad expansion cost throws here, before any lookup is built.
  for (const { cost } of expansions) checkCosts(cost);
  const schemas = new Map<number, EquipmentAffixSchema>();
  for (const row of effects) {
    const schema = readEquipmentAffixSchema(row);
    if (schema) schemas.set(row.id, schema);
  }
  return {
    equipment: byId(equipment.flatMap((rows, at) => rows.map((row) => ({ ...row, slot: slots[at]![1] })))),
    attributes: byId(attributes),
    qualities: byId(qualities),
    affixes: byId(affixes),
    schemas,
    skills: byId(skills),
    buffs: byId(buffs),
    catalog,
    strength: new StrengthTable(strength),
    expansions,
    appearance,
    hasStrengthAdvertisement: advertisements.some(({ id }) => id === STRENGTH_ADVERTISEMENT),
  };
});

/**
 * Finds strengthening rows by quality and level. The constructor throws at the first bad or
 * repeated row, so an instance holds checked rows with one row for each pair.
 */
class StrengthTable {
  /** All that a strengthening may cost. */
  readonly resources = new Set<number>();
  /**
   * Keyed by quality and level together, as in "3:7" for quality 3 at level 7.
   */
  private readonly rows = new Map<string, StrengthRow>();
  /**
   * The highest level found for each quality, which tells the end of the table from a gap in it.
   */
  private readonly maxLevels = new Map<number, number>();

  constructor(rows: readonly StrengthRow[]) {
    for (const row of rows) {
      // Has to come before the costs are walked, because it also proves that cost is an array.
      if (!isStrengthRow(row)) throw new Error(`Invalid base_equip_strength row: ${row.id}`);
      checkCosts(row.cost);
      for (const { id } of row.cost) this.resources.add(id);
      const { quality, strength_lv } = row;
      const key = `${quality}:${strength_lv}`;
      // Without this the later of two rows for the same level would silently replace the earlier
      // one.
      if (this.rows.has(key)) throw new Error(`Duplicate base_equip_strength level: ${key}`);
      this.rows.set(key, row);
      // Rows may come in any order: levels 0, 2 and 1 leave 2 here.
      this.maxLevels.set(quality, Math.max(strength_lv, this.maxLevels.get(quality) ?? 0));
    }
  }

  /** Nothing where the table has a gap. */
  at(
    quality: number,
    level: number,
  ): { row: StrengthRow; next: StrengthRow | null; maxLevel: number } | null {
    const row = this.rows.get(`${quality}:${level}`);
    const maxLevel = this.maxLevels.get(quality);
    if (!row || maxLevel === undefined) return null;
    const next = this.rows.get(`${quality}:${level + 1}`) ?? null;
    // With levels 0, 1 and 3 for a quality, level 0 gives row 1 as next, level 1 gives null
    // because 2 is missing below the maximum of 3, and level 3 gives a null next since nothing is
    // above it.
    return next || level >= maxLevel ? { row, next, maxLevel } : null;
  }
}

/**
 * Quality starts at 1, while levels, amounts and both probabilities from boosts may be 0. What
 * stands inside cost is left to checkCosts.
 */
function isStrengthRow(row: StrengthRow): boolean {
  const { quality, strength_lv, fail_lv, prob, rate, cost } = row;
  const amounts = [strength_lv, fail_lv, row.advertisement_prob, row.diamond_prob, row.diamond_cost];
  return (
    isPositiveInteger(quality) &&
    amounts.every(isNonNegativeInteger) &&
    isIntegerWithin(prob, 0, 10000) &&
    isIntegerWithin(rate, 0, 10000000) &&
    Array.isArray(cost)
  );
}

function checkCosts(costs: readonly Goods[]): void {
  // An empty list passes, and so does an amount of 0. A null entry fails the check through the
  // optional access instead of raising a TypeError.
  const sound =
    Array.isArray(costs) &&
    costs.every((cost) => isPositiveInteger(cost?.id) && isNonNegativeInteger(cost.num));
  if (!sound) throw new Error('Invalid base_expand_capacity cost');
}
