import { longToDecimalString } from '../../core/longValue';
import type { EquipmentDisplayItem, EquipmentStrengthInfo } from '../../player/equipmentContracts';
import type { EquipmentInventory, OwnedEquipment } from '../../player/equipmentInventory';
import { describePiece } from './displayItems';
import type { EquipmentTables } from './equipmentTables';

/**
 * The bag in words. A piece about which nothing changed stays the same record, and so does the whole list, so
 * that screens see at a glance what they need not draw again.
 */
export class DisplayedBag {
  private tables: EquipmentTables | null = null;
  private described = new WeakMap<OwnedEquipment, EquipmentDisplayItem>();
  private shown = new Map<string, EquipmentDisplayItem>();
  private items: readonly EquipmentDisplayItem[] = [];

  /** `strengthOf` gives the same record for as long as nothing about it changed. */
  read(
    { list, worn, isNew }: Pick<EquipmentInventory, 'list' | 'worn'> & { isNew: (id: string) => boolean },
    tables: EquipmentTables | null,
    strengthOf: (quality: number, level: number) => EquipmentStrengthInfo | undefined,
  ): readonly EquipmentDisplayItem[] {
    if (tables !== this.tables) {
      this.tables = tables;
      this.described = new WeakMap();
      this.shown.clear();
    }
    const wornIds = new Set(worn.map(({ id }) => longToDecimalString(id)));
    const shown = new Map<string, EquipmentDisplayItem>();
    const items = list.map((piece) => {
      const plain = this.describe(piece);
      const { id } = plain;
      const state = {
        worn: wornIds.has(id),
        isNew: isNew(id),
        strength: strengthOf(plain.quality, plain.enhancement),
      };
      const before = this.shown.get(id);
      const same =
        before?.attributes === plain.attributes &&
        before.locked === plain.locked &&
        before.worn === state.worn &&
        before.isNew === state.isNew &&
        before.strength === state.strength;
      const item = same ? before : { ...plain, ...state };
      shown.set(id, item);
      return item;
    });
    this.shown = shown;
    if (items.length !== this.items.length || items.some((item, at) => item !== this.items[at]))
      this.items = items;
    return this.items;
  }

  private describe(piece: OwnedEquipment): EquipmentDisplayItem {
    let plain = this.described.get(piece);
    if (plain?.locked !== (piece.is_locked ?? false)) {
      plain = describePiece(piece, this.tables);
      this.described.set(piece, plain);
    }
    return plain!;
  }
}
