import { longToDecimalString } from '../../core/longValue';
import type { t_attr, t_equip } from '../../net/schema/common';
import type {
  AffixParameter,
  AttributeEntry,
  EquipmentAffixDisplay,
  EquipmentDisplayItem,
  EquipmentStrengthInfo,
  ResourceCost,
} from '../../player/equipmentContracts';
import { readEquipmentAffixArguments, readEquipmentAffixMaximum } from './affixSchema';
import type { AttributeRow, EquipmentTables } from './equipmentTables';

/** The type of affixes that come from a suit. */
const SET_AFFIX = 3;

/** One piece as the server sent it, in words. What else is going on with it is added by the caller. */
export function describePiece(piece: t_equip, tables: EquipmentTables | null): EquipmentDisplayItem {
  const baseId = piece.base_id ?? 0;
  const quality = piece.quality ?? 0;
  const row = tables?.equipment.get(baseId);
  return {
    id: longToDecimalString(piece.id),
    baseId,
    count: '1',
    name: row?.name ?? '',
    quality,
    qualityName: tables?.qualities.get(quality)?.name ?? '',
    level: row?.lv ?? 0,
    icon: tables?.catalog.get(baseId)?.icon,
    slot: row?.slot,
    fight: longToDecimalString(piece.fight),
    locked: piece.is_locked ?? false,
    worn: false,
    enhancement: piece.strength_lv ?? 0,
    extraStrengthProbability: piece.extra_prob ?? 0,
    attributes: describeAttributes(piece.main_attr ?? [], tables),
    fixedAttributes: describeAttributes(piece.fixed_attr ?? [], tables),
    affixes: (piece.affix_list ?? []).map((affix) => describeAffix(affix, tables)),
  };
}

export function describeAttributes(
  attributes: readonly t_attr[],
  tables: EquipmentTables | null,
): AttributeEntry[] {
  return attributes
    .map(({ id = 0, val }) => ({ id, value: longToDecimalString(val), row: tables?.attributes.get(id) }))
    .filter(({ row }) => row?.show !== 0)
    .map(({ id, value, row }) => ({
      id,
      value,
      name: row?.name ?? '',
      percent: isShare(row),
      sort: row?.sort ?? id,
    }))
    .sort((a, b) => a.sort - b.sort);
}

const isShare = (row: AttributeRow | undefined): boolean => row?.type === 1;

function describeAffix(
  { base_id = 0, args = [] }: NonNullable<t_equip['affix_list']>[number],
  tables: EquipmentTables | null,
): EquipmentAffixDisplay {
  const row = tables?.affixes.get(base_id);
  const effectId = row?.effect_id ?? 0;
  const schema = tables?.schemas.get(effectId);
  const texts = args.map((value) => longToDecimalString(value));
  const byName = readEquipmentAffixArguments(schema, texts);
  const references: Record<string, { names: string[]; percent?: boolean }> = {};
  for (const parameter of byName ? schema!.parameters : []) {
    const reference = tables && referenceOf(parameter, byName!.get(parameter.name)!, tables);
    if (reference) references[parameter.name] = reference;
  }
  return {
    baseId: base_id,
    effectId,
    template: row?.desc_override?.trim() || schema?.template || '',
    args: texts,
    isSet: row?.type === SET_AFFIX,
    schema,
    references,
    gradeMaximum: readEquipmentAffixMaximum(row?.args, schema),
  };
}

function referenceOf({ type, values }: AffixParameter, args: readonly string[], tables: EquipmentTables) {
  const id = Number(args[0]);
  switch (type) {
    case 'attribute': {
      const row = tables.attributes.get(id);
      return { names: [row?.name ?? ''], percent: row && isShare(row) };
    }
    case 'skill':
      return { names: [tables.skills.get(id)?.name ?? ''] };
    case 'buff':
      return { names: [tables.buffs.get(id)?.name ?? ''] };
    case 'enum':
    case 'enum_list':
      return { names: args.map((code) => (values && Object.hasOwn(values, code) ? values[code]! : '')) };
    default:
      return null;
  }
}

/** What the next strengthening of a piece would take and bring; nothing when the tables do not say. */
export function describeStrength(
  quality: number,
  level: number,
  tables: EquipmentTables,
  costOf: (resource: number, amount: number) => ResourceCost,
  diamond: number,
): EquipmentStrengthInfo | undefined {
  const entry = tables.strength.at(quality, level);
  if (!entry) return;
  const { row, next, maxLevel } = entry;
  return {
    level,
    maxLevel,
    rate: row.rate,
    nextRate: next?.rate ?? null,
    probability: row.prob,
    failLevel: row.fail_lv,
    adIncrease: row.advertisement_prob,
    diamondIncrease: row.diamond_prob,
    costs: row.cost.map(({ id, num }) => costOf(id, num)),
    diamond: costOf(diamond, row.diamond_cost),
  };
}
