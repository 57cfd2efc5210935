/*
 * Works out which pictures the hero's skeleton shows for a set of worn equipment. The loader reads
 * the tables and joins them into three indexes: equipment leads to an appearance, and an
 * appearance to its attachments. `resolve` follows that path for each piece, gathers attachments
 * and the slots to hide, and keeps the last result for the next equal question. Table data that
 * does not fit together throws instead of giving a half-dressed hero.
 */
import {
  CHARACTER_MODEL_ID,
  CHARACTER_SKELETON_KEY,
  DEFAULT_CHARACTER_APPEARANCE,
} from '../../battle/sim/heroAppearance';
import type { AppearanceAttachment, CharacterAppearance } from '../../battle/sim/ports';
import type { TableReaderService } from '../../core/tableReader';

export type AppearancePart = 'body' | 'weapon' | 'shield' | 'head' | 'shoes' | 'wings';

/** The slots of the skeleton that each part dresses. */
export const APPEARANCE_SLOTS: Readonly<Record<AppearancePart, readonly string[]>> = Object.freeze({
  body: Object.freeze([
    'body',
    'arm_right',
    'arm_right_2',
    'arm_left',
    'arm_left_1',
    'arm_left_2',
    'arm_left_3',
    'hand_left',
    'hand_right',
    'leg_left',
    'leg_right',
  ]),
  weapon: Object.freeze(['weapon']),
  shield: Object.freeze(['Shield']),
  head: Object.freeze(['head']),
  shoes: Object.freeze(['leg_left_2', 'leg_right_2']),
  wings: Object.freeze([]),
});

export interface AppearanceEquipmentEntry {
  /**
   * Unique across all seven equipment tables, since their rows end up in one index.
   */
  readonly id: number;
  /** `null` for equipment that nobody sees. */
  readonly part: AppearancePart | null;
  /** 0 leaves the part as the skeleton draws it. */
  readonly appearanceId: number;
}

export interface AppearanceEntry {
  readonly id: number;
  readonly modelId: string;
  readonly part: AppearancePart;
  readonly bundle: string;
  /**
   * Ids of `AppearanceAttachmentEntry`, looked up when a piece is dressed.
   */
  readonly attachmentIds: readonly number[];
}

export interface AppearanceAttachmentEntry {
  readonly id: number;
  readonly slotName: string;
  readonly attachmentName: string;
  readonly texturePath: string;
}

/** What each of the seven equipment tables dresses. */
const TABLE_PARTS: readonly (AppearancePart | null)[] = [
  'body',
  'weapon',
  'shield',
  'head',
  'shoes',
  null,
  null,
];

interface EquipmentRow {
  readonly id: number;
  readonly appearance_id?: number;
}

interface AppearanceRow {
  readonly id: number;
  readonly model_id: string;
  readonly part: AppearancePart;
  readonly bundle: string;
  readonly attachment_ids: readonly number[];
}

/**
 * `texture_path` is just a folder name here; with `texture_name` it becomes the full path of the
 * entry.
 */
interface AttachmentRow {
  readonly id: number;
  readonly slot_name: string;
  readonly attachment_name: string;
  readonly texture_path: string;
  readonly texture_name: string;
}

export async function loadEquipmentAppearanceResolver(
  tables: Pick<TableReaderService, 'read'>,
): Promise<EquipmentAppearanceResolver> {
  // The position in `TABLE_PARTS` picks both table and part: index 0 reads `base_equip_1` as body,
  // index 5 reads `base_equip_6` as unseen. One failed read rejects the whole load.
  const [equipment, appearances, attachments] = await Promise.all([
    Promise.all(TABLE_PARTS.map((_, i) => tables.read<EquipmentRow>(`base_equip_${i + 1}`))),
    tables.read<AppearanceRow>('base_equip_appearance'),
    tables.read<AttachmentRow>('base_equip_appearance_attachment'),
  ]);
  return new EquipmentAppearanceResolver(
    equipment.flatMap((rows, i) =>
      rows.map(({ id, appearance_id = 0 }) => ({ id, part: TABLE_PARTS[i]!, appearanceId: appearance_id })),
    ),
    appearances.map(({ id, model_id, part, bundle, attachment_ids }) => ({
      id,
      modelId: model_id,
      part,
      bundle,
      attachmentIds: [...attachment_ids],
    })),
    attachments.map(({ id, slot_name, attachment_name, texture_path, texture_name }) => ({
      id,
      slotName: slot_name,
      attachmentName: attachment_name,
      texturePath: resolveEquipmentAppearanceTexturePath(texture_path, texture_name),
    })),
  );
}

/** Both are plain names: a picture never lies outside of its folder. */
export function resolveEquipmentAppearanceTexturePath(directory: string, name: string): string {
  for (const part of [directory, name]) {
    if (!isPlainName(part))
      throw new Error(`装备散图目录和图片名必须分别填写非空名称，不能包含路径：${part}`);
  }
  // Folder `sword` and name `blade` give `spineTexture/sword/blade/texture`.
  return `spineTexture/${directory}/${name}/texture`;
}

/**
 * Takes `unknown` because the declared row types are not checked at run time. Spaces at either end
 * are refused, spaces inside are allowed.
 */
const isPlainName = (value: unknown): boolean =>
  typeof value === 'string' &&
  value !== '' &&
  value === value.trim() &&
  value !== '.' &&
  value !== '..' &&
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is refused
  !/[\\/:\u0000-\u001f]/.test(value);

/** Turns what the hero wears into what the hero looks like. */
export class EquipmentAppearanceResolver {
  private readonly equipment: ReadonlyMap<number, AppearanceEquipmentEntry>;
  private readonly appearances: ReadonlyMap<number, AppearanceEntry>;
  private readonly attachments: ReadonlyMap<number, AppearanceAttachmentEntry>;
  private cached = { input: '', result: DEFAULT_CHARACTER_APPEARANCE };

  constructor(
    equipment: readonly AppearanceEquipmentEntry[],
    appearances: readonly AppearanceEntry[],
    attachments: readonly AppearanceAttachmentEntry[],
  ) {
    // The first comparison in a page loads the rules of its language, which takes long.
    'a'.localeCompare('b');
    this.equipment = indexById('equipment', equipment);
    this.appearances = indexById('appearance', appearances);
    this.attachments = indexById('appearance attachment', attachments);
  }

  /** Of base ids. */
  resolve(equipmentIds: readonly number[]): CharacterAppearance {
    // Sorts a copy by number, so [20, 3] and [3, 20] both become `3,20` and share one result. The
    // caller's list keeps its order.
    const input = [...equipmentIds].sort((a, b) => a - b).join(',');
    // If `dress` throws, the assignment does not happen and the former result stays cached. An
    // unchanged outfit returns the very same object.
    if (input !== this.cached.input) this.cached = { input, result: this.dress(equipmentIds) };
    return this.cached.result;
  }

  private dress(equipmentIds: readonly number[]): CharacterAppearance {
    const dressedParts = new Set<AppearancePart>();
    const attachments: AppearanceAttachment[] = [];
    const hiddenSlots: string[] = [];
    for (const id of equipmentIds) {
      const entry = this.equipment.get(id);
      if (!entry) throw new Error(`Unknown appearance equipment ${id}`);
      const { part, appearanceId } = entry;
      // Skipped before the check for doubles, so several unseen pieces may be worn together.
      if (part === null) continue;
      if (dressedParts.has(part)) throw new Error(`Multiple equipment for appearance part ${part}`);
      // The part is taken even when the appearance turns out to be 0, so a second piece for it
      // throws either way.
      dressedParts.add(part);
      if (!Number.isSafeInteger(appearanceId) || appearanceId < 0)
        throw new Error(`Invalid appearance ID on ${id}`);
      if (appearanceId === 0) continue;
      // Shoes whose appearance draws just `leg_left_2` add that attachment and hide `leg_right_2`.
      const worn = this.attachmentsOf(entry, part);
      attachments.push(...worn);
      // The equipment covers what it does not draw itself.
      hiddenSlots.push(
        ...APPEARANCE_SLOTS[part].filter((slot) => !worn.some(({ slotName }) => slotName === slot)),
      );
    }
    // Reached with both lists empty when no worn piece has an appearance of its own; the hero then
    // keeps the default look.
    if (attachments.length === 0 && hiddenSlots.length === 0) return DEFAULT_CHARACTER_APPEARANCE;
    // Both lists are sorted before the key is built from them, so the order in which pieces were
    // worn does not change the key.
    attachments.sort(
      (a, b) => a.slotName.localeCompare(b.slotName) || a.attachmentName.localeCompare(b.attachmentName),
    );
    hiddenSlots.sort();
    return Object.freeze({
      modelId: CHARACTER_MODEL_ID,
      skeletonKey: CHARACTER_SKELETON_KEY,
      key: JSON.stringify([CHARACTER_MODEL_ID, attachments, hiddenSlots]),
      attachments: Object.freeze(attachments),
      hiddenSlots: Object.freeze(hiddenSlots),
    });
  }

  /**
   * Gives the attachments of one piece, after checking that its appearance is made for this model
   * and part. One bad attachment fails the whole piece.
   */
  private attachmentsOf(
    { id, appearanceId }: AppearanceEquipmentEntry,
    part: AppearancePart,
  ): AppearanceAttachment[] {
    const appearance = this.appearances.get(appearanceId);
    // Wings never fit, as their list of slots is empty and nothing could be attached.
    const fits = appearance?.modelId === CHARACTER_MODEL_ID && appearance.part === part && part !== 'wings';
    if (!appearance || !fits) throw new Error(`Appearance ${appearanceId} does not match ${id}`);
    const { bundle, attachmentIds } = appearance;
    if (!bundle) throw new Error(`Missing appearance bundle ${appearance.id}`);
    // A slot may come twice with different attachment names, but the same pair may not. JSON keeps
    // the two names apart, whatever characters they contain.
    const pairs = new Set<string>();
    return attachmentIds.map((attachmentId) => {
      const entry = this.attachments.get(attachmentId);
      if (!entry?.attachmentName || !entry.texturePath)
        throw new Error(`Invalid appearance attachment ${attachmentId}`);
      const { slotName, attachmentName, texturePath } = entry;
      // No slot belongs to two parts, so this check also keeps one piece from dressing the slot of
      // another.
      if (!APPEARANCE_SLOTS[part].includes(slotName)) throw new Error(`Foreign appearance slot ${slotName}`);
      const pair = JSON.stringify([slotName, attachmentName]);
      if (pairs.has(pair)) throw new Error(`Duplicate appearance attachment ${pair}`);
      pairs.add(pair);
      return Object.freeze({ slotName, attachmentName, bundle, texturePath });
    });
  }
}

/**
 * Refuses id 0 along with negative, fractional and repeated ones; 0 is what equipment uses for
 * having no appearance.
 */
function indexById<T extends { readonly id: number }>(list: string, entries: readonly T[]): Map<number, T> {
  const index = new Map<number, T>();
  for (const entry of entries) {
    const { id } = entry;
    if (!Number.isSafeInteger(id) || id <= 0 || index.has(id))
      throw new Error(`${list}: invalid/duplicate ID ${id}`);
    index.set(id, entry);
  }
  return index;
}
