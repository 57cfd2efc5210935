import { longToDecimalString } from '../../base/longValue';
import type { EquipmentInventory, OwnedEquipment } from '../../player/equipmentInventory';
import { DisplayedPiece } from './displayItems';
import type { EquipmentDisplayItem, EquipmentStrengthInfo } from './equipmentContracts';
import type { EquipmentTables } from './equipmentTables';

/**
 * The bag in words. A piece about which nothing changed stays the same record, and so does the whole list, so
 * that screens see at a glance what they need not draw again.
 */
export class DisplayedBag {
  private tables: EquipmentTables | null = null;
  private shown = new Map<OwnedEquipment, DisplayedPiece>();
  private items: readonly EquipmentDisplayItem[] = [];

  /** `strengthOf` gives the same record for as long as nothing about it changed. */
  read(
    inventory: Pick<EquipmentInventory, 'list' | 'worn' | 'isNew'>,
    tables: EquipmentTables | null,
    strengthOf: (quality: number, level: number) => EquipmentStrengthInfo | undefined,
  ): readonly EquipmentDisplayItem[] {
    const before = tables === this.tables ? this.shown : new Map<OwnedEquipment, DisplayedPiece>();
    const wornIds = new Set(inventory.worn.map(({ id }) => longToDecimalString(id)));
    this.tables = tables;
    this.shown = new Map();
    const items = inventory.list.map((piece) => {
      const id = longToDecimalString(piece.id);
      const state = {
        worn: wornIds.has(id),
        isNew: inventory.isNew(id),
        strength: strengthOf(piece.quality ?? 0, piece.strength_lv),
      };
      const present = before.get(piece);
      const item = present?.shows(piece, state) ? present : new DisplayedPiece(piece, tables, state);
      this.shown.set(piece, item);
      return item;
    });
    const same = items.length === this.items.length && items.every((item, at) => item === this.items[at]);
    if (!same) this.items = items;
    return this.items;
  }
}
