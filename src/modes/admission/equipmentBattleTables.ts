/*
 * Picks the table rows that worn equipment refers to, checks them and indexes them by id.
 * Selection walks the pieces and their affixes, gathers the rows in sets and passes them to the
 * function that validates them and builds the maps. The weapon lookup then works on the finished
 * maps. Checks made here throw an error that carries the path of the faulty field, and no partly
 * built tables are returned.
 */
import { isPositiveInteger } from '../../base/checks';
import { GameError } from '../../base/gameError';
import { CombatTableIndex } from '../../battle/rules/config/combatConfigSelection';
import { MAGIC_ATTRIBUTE_DEFINITIONS } from '../../battle/rules/config/magicAttributes';
import { BattleWeapon } from '../../battle/sim/vocabulary';
import { text } from '../../core/text/text';
import { getEquipmentAffixDefinition } from './affixCatalogue';
import { exactNumber, type ProtocolNumber } from './protocolNumbers';

/** A worn piece as the server admits it to a battle. */
export interface AdmittedEquipment {
  readonly id?: ProtocolNumber;
  readonly base_id?: number;
  readonly affix_list?: readonly AdmittedAffix[];
}
export interface AdmittedAffix {
  readonly base_id?: number;
  readonly args?: readonly ProtocolNumber[];
}

/** Rows of "base_equip_affix", "base_attr" and "base_equip_2". */
export interface EquipmentTableRows {
  readonly affixes: readonly { readonly id: number; readonly effect_id: number }[];
  /**
   * target_ids is compared only for attributes that combat registers with more than one target;
   * for others it may be missing.
   */
  readonly attributes: readonly { readonly id: number; readonly target_ids?: readonly number[] }[];
  readonly weapons: readonly { readonly id: number; readonly type: number }[];
}

export interface EquipmentBattleTables {
  readonly affixes: ReadonlyMap<number, { readonly id: number; readonly effect_id: number }>;
  readonly attributes: ReadonlyMap<number, { readonly id: number }>;
  readonly weapons: ReadonlyMap<number, BattleWeapon>;
}

/** Tables or an admission that do not fit together: a sentence for the player, the place for the log. */
export class EquipmentBattleConfigError extends GameError {
  constructor(
    readonly fieldPath: string,
    readonly detail: string,
  ) {
    super(text('stage_config_mismatch'));
    this.name = 'EquipmentBattleConfigError';
  }
}

/**
 * Besides checking, this narrows an unknown value to a number, so callers can use the result
 * without a cast.
 */
export function requirePositiveId(value: unknown, path: string): number {
  if (!isPositiveInteger(value)) throw new EquipmentBattleConfigError(path, '应为正安全整数');
  return value;
}

export function affixArgument(value: ProtocolNumber | undefined, path: string): number {
  // A number beyond the safe range may already have been rounded: 9007199254740993 arrives as
  // 9007199254740992. Text keeps its digits, so the same value as text gets past this line and is
  // refused below as too large.
  if (value === undefined || value === null || (typeof value === 'number' && !Number.isSafeInteger(value)))
    throw new EquipmentBattleConfigError(path, '参数缺失或整数精度丢失');
  const argument = exactNumber(value);
  // Also catches text that is no whole number, since exactNumber returns NaN for it. Zero and
  // negative values pass.
  if (!Number.isSafeInteger(argument)) throw new EquipmentBattleConfigError(path, '超出战斗安全整数范围');
  return argument;
}

export const equipmentPath = (index: number) => `player.equip_list[${index}]`;
export const affixPath = (equipment: number, affix: number) =>
  `${equipmentPath(equipment)}.affix_list[${affix}]`;

/**
 * The row's type is the index, so the order of this list is part of the table format. Slot 0 is
 * undefined so that type 0 is refused just like 4.
 */
const WEAPON_TYPES: readonly (BattleWeapon | undefined)[] = [
  undefined,
  BattleWeapon.Sword,
  BattleWeapon.Hammer,
  BattleWeapon.Axe,
];

export function createEquipmentBattleTables(
  affixRows: EquipmentTableRows['affixes'],
  attributeRows: EquipmentTableRows['attributes'],
  weaponRows: EquipmentTableRows['weapons'] = [],
): EquipmentBattleTables {
  const affixes = new Map<number, { id: number; effect_id: number }>();
  for (const row of affixRows) {
    // Refuses a repeated id before the map is written; otherwise the later row would silently
    // replace the earlier one.
    const id = newId(affixes, row.id, 'base_equip_affix');
    affixes.set(id, { id, effect_id: requirePositiveId(row.effect_id, `base_equip_affix[${id}].effect_id`) });
  }

  const attributes = new Map<number, { id: number }>();
  for (const row of attributeRows) {
    const id = newId(attributes, row.id, 'base_attr');
    const registered = MAGIC_ATTRIBUTE_DEFINITIONS[id]?.combatAttributeIds ?? [];
    // The comparison goes by position: with [1, 2] registered, a row with [2, 1] fails, as does
    // one without target_ids. Attributes with one registered target or none pass unchecked.
    if (registered.length > 1 && !sameIds(row.target_ids, registered))
      throw new EquipmentBattleConfigError(`base_attr[${id}].target_ids`, '组合属性与战斗注册不一致');
    attributes.set(id, { id });
  }

  const weapons = new Map<number, BattleWeapon>();
  for (const row of weaponRows) {
    const id = newId(weapons, row.id, 'base_equip_2', '武器配置 ID 重复');
    const weapon = WEAPON_TYPES[row.type];
    // Relies on weapon values being truthy; a member with the value 0 would be refused as an
    // unknown type.
    if (!weapon)
      throw new EquipmentBattleConfigError(`base_equip_2[${id}].type`, '武器类型必须为 1 剑 / 2 锤 / 3 斧');
    weapons.set(id, weapon);
  }
  return { affixes, attributes, weapons };
}

function newId(
  known: ReadonlyMap<number, unknown>,
  value: unknown,
  table: string,
  repeated = '配置 ID 重复',
) {
  const id = requirePositiveId(value, `${table}.id`);
  if (known.has(id)) throw new EquipmentBattleConfigError(`${table}[${id}]`, repeated);
  return id;
}

const sameIds = (given: unknown, wanted: readonly number[]) =>
  Array.isArray(given) && given.length === wanted.length && wanted.every((id, index) => given[index] === id);

/** Only the rows that these pieces refer to: a fault elsewhere in the tables does not keep anybody from a battle. */
export function selectEquipmentBattleTables(
  equipList: readonly AdmittedEquipment[],
  rows: EquipmentTableRows,
  includeWeapons = true,
): EquipmentBattleTables {
  const affixIndex = new CombatTableIndex(rows.affixes, '装备词条表');
  const attributeIndex = new CombatTableIndex(rows.attributes, '属性表');
  const weaponIndex = new CombatTableIndex(rows.weapons, '武器表');
  // The sets hold rows, not ids. Two affixes that lead to the same row object add it once, whereas
  // a repeated row would be refused as a duplicate id later on.
  const affixes = new Set<unknown>();
  const attributes = new Set<unknown>();
  const weapons = new Set<unknown>();
  equipList.forEach((equipment, i) => {
    const baseId = requirePositiveId(equipment.base_id, `${equipmentPath(i)}.base_id`);
    const weapon = includeWeapons && weaponIndex.get(baseId, true);
    // A piece without a weapon row is no error here and simply adds nothing.
    if (weapon) weapons.add(weapon);
    equipment.affix_list?.forEach((affix, j) => {
      const path = affixPath(i, j);
      const row = affixIndex.get(requirePositiveId(affix.base_id, `${path}.base_id`));
      affixes.add(row);
      // Parameter kinds and arguments match by position. For 'attribute ratio', argument 0 is
      // looked up in the attribute table and argument 1 is not touched here.
      getEquipmentAffixDefinition(row.effect_id as number).parameters.forEach((kind, k) => {
        if (kind === 'attribute')
          attributes.add(attributeIndex.get(affixArgument(affix.args?.[k], `${path}.args[${k}]`)));
      });
    });
  });
  // The casts check nothing; the called function verifies ids, effect ids and weapon types at run
  // time.
  return createEquipmentBattleTables(
    [...affixes] as EquipmentTableRows['affixes'],
    [...attributes] as EquipmentTableRows['attributes'],
    [...weapons] as EquipmentTableRows['weapons'],
  );
}

export function equipmentBattleWeapon(
  equipList: readonly AdmittedEquipment[],
  { weapons }: EquipmentBattleTables,
): BattleWeapon {
  // A missing base_id becomes 0, which cannot be a key because ids are positive. Pieces without a
  // weapon yield an empty array, which flatMap drops.
  const worn = equipList.flatMap(({ base_id = 0 }) => weapons.get(base_id) ?? []);
  if (worn.length > 1) throw new EquipmentBattleConfigError('player.equip_list', '本次入场存在多件武器');
  return worn[0] ?? BattleWeapon.None;
}
