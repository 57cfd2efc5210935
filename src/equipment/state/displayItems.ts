/*
 * Turns server records and table rows into the records that the screens show: pieces, attributes,
 * affixes and the next strengthening. `DisplayedPiece` copies the plain fields at once and works
 * out attributes and affixes through the functions below when they are read. A missing row, or no
 * tables at all, gives empty names, zeros or undefined and not an error, so pieces can be shown
 * before the tables are loaded.
 */
import { type Long, longToDecimalString } from '../../base/longValue';
import type { t_equip } from '../../net/schema/common';
import { readEquipmentAffixArguments, readEquipmentAffixMaximum } from './affixSchema';
import type {
  AffixParameter,
  AttributeEntry,
  EquipmentAffixDisplay,
  EquipmentDisplayItem,
  EquipmentSlot,
  EquipmentStrengthInfo,
  ResourceCost,
} from './equipmentContracts';
import type { AttributeRow, EquipmentTables } from './equipmentTables';

/** The type of affixes that come from a suit. */
const SET_AFFIX = 3;

/** What is going on with a piece beside what it is. */
export type PieceState = Pick<EquipmentDisplayItem, 'worn' | 'isNew' | 'strength'>;

/** One piece as the server sent it, in words. Those that only its details need are found when they are asked for. */
export class DisplayedPiece implements EquipmentDisplayItem {
  readonly count = '1';
  readonly id: string;
  readonly baseId: number;
  readonly name: string;
  readonly quality: number;
  readonly qualityName: string;
  readonly level: number;
  readonly icon?: string;
  readonly slot?: EquipmentSlot;
  readonly fight: string;
  readonly locked: boolean;
  readonly enhancement: number;
  readonly extraStrengthProbability: number;
  readonly worn: boolean;
  readonly isNew?: boolean;
  readonly strength?: EquipmentStrengthInfo;
  /**
   * The server's record itself and not a copy, because `shows` recognises a piece by its identity.
   */
  readonly #piece: t_equip;
  readonly #tables: EquipmentTables | null;
  /**
   * Filled on first reading and then kept. The tables are fixed for each instance, so
   * `DisplayedBag` makes new ones when the tables change.
   */
  #attributes?: readonly AttributeEntry[];
  #affixes?: readonly EquipmentAffixDisplay[];

  constructor(piece: t_equip, tables: EquipmentTables | null, state: PieceState) {
    const { base_id = 0, quality = 0 } = piece;
    const row = tables?.equipment.get(base_id);
    this.#piece = piece;
    this.#tables = tables;
    // Server ids are 64-bit, so they become decimal text; a number would lose digits beyond 2^53.
    this.id = longToDecimalString(piece.id);
    this.baseId = base_id;
    this.name = row?.name ?? '';
    this.quality = quality;
    this.qualityName = tables?.qualities.get(quality)?.name ?? '';
    this.level = row?.lv ?? 0;
    this.icon = tables?.catalog.get(base_id)?.icon;
    this.slot = row?.slot;
    this.fight = longToDecimalString(piece.fight);
    this.locked = piece.is_locked ?? false;
    this.enhancement = piece.strength_lv ?? 0;
    this.extraStrengthProbability = piece.extra_prob ?? 0;
    this.worn = state.worn;
    this.isNew = state.isNew;
    this.strength = state.strength;
  }

  get attributes(): readonly AttributeEntry[] {
    this.#attributes ??= describeAttributes(this.#piece.main_attr ?? [], this.#tables);
    return this.#attributes;
  }

  /**
   * Not kept, so each reading gives a new array, unlike `attributes` and `affixes`.
   */
  get fixedAttributes(): readonly AttributeEntry[] {
    return describeAttributes(this.#piece.fixed_attr ?? [], this.#tables);
  }

  get affixes(): readonly EquipmentAffixDisplay[] {
    this.#affixes ??= (this.#piece.affix_list ?? []).map((affix) => describeAffix(affix, this.#tables));
    return this.#affixes;
  }

  /** Whether it is still all that can be said of the piece. */
  shows(piece: t_equip, { worn, isNew, strength }: PieceState): boolean {
    // The lock is compared by value although the record is the same object, so a lock flag changed
    // in place still leads to a new display record. `strength` is compared by identity, which
    // works because equal infos come from the cache of the data source.
    return (
      piece === this.#piece &&
      this.locked === (piece.is_locked ?? false) &&
      this.worn === worn &&
      this.isNew === isNew &&
      this.strength === strength
    );
  }
}

export function describeAttributes(
  attributes: readonly { readonly id?: number; readonly val?: Long | string }[],
  tables: EquipmentTables | null,
): AttributeEntry[] {
  // Only a row with `show` 0 hides an attribute; one without a row stays, with an empty name and
  // its id as sort key. So id 5 with sort 20 comes after an unknown id 12.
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
  // When the arguments cannot be read by the schema, the references stay empty, but the raw texts
  // are still passed on in `args`.
  const byName = readEquipmentAffixArguments(schema, texts);
  const references: Record<string, { names: string[]; percent?: boolean }> = {};
  for (const parameter of byName ? schema!.parameters : []) {
    // Parameters that are plain amounts give null here and get no entry.
    const reference = tables && referenceOf(parameter, byName!.get(parameter.name)!, tables);
    if (reference) references[parameter.name] = reference;
  }
  // An override of the affix's own row goes before the schema's template; one of blanks only is
  // trimmed to nothing and falls through to it.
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
  // Used by the lookups by id only. For an enum code that is not a number this is NaN, which those
  // cases do not read.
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
      // An unknown code gives "" so that names keep the positions of their codes: "1" and "9" with
      // only 1 known give one name and one "". `hasOwn` keeps inherited keys such as "toString"
      // from matching.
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
  // `next` can be missing, and `nextRate` is then null and not 0, so that no further level can be
  // told from a rate of zero.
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
