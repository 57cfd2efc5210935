import { text } from '../../core/text/text';
import { hasComposeGroup } from '../state/commandRules';
import {
  canComposeEquipmentQuality,
  type EquipmentDisplayItem,
  type EquipmentSlot,
  type EquipmentSnapshot,
} from '../state/equipmentContracts';
import { enhancementText, itemTitle } from './names';
import type { EquipmentCellState } from './pageState';

/** Of pieces that are equally fine, the ones that matter most in battle come first. */
const BAG_ORDER: readonly EquipmentSlot[] = [
  'weapon',
  'clothes',
  'shield',
  'helmet',
  'shoes',
  'ring',
  'necklace',
];

const rankOf = ({ slot }: EquipmentDisplayItem) => (slot ? BAG_ORDER.indexOf(slot) : BAG_ORDER.length);

function inBagOrder(a: EquipmentDisplayItem, b: EquipmentDisplayItem): number {
  const difference =
    b.quality - a.quality ||
    rankOf(a) - rankOf(b) ||
    a.baseId - b.baseId ||
    // Decimal texts: the shorter one is the smaller number.
    a.id.length - b.id.length;
  return difference || (a.id < b.id ? -1 : 1);
}

export function cellOf(item: EquipmentDisplayItem | null, emptyTitle = ''): EquipmentCellState {
  if (!item) return { item, title: emptyTitle, count: '', enhancement: '' };
  const count = item.count === '1' ? '' : item.count;
  return { item, title: itemTitle(item), count, enhancement: enhancementText(item.enhancement) };
}

/** What lies in the bag, sorted; made anew only when something in it changed. */
export class BagList {
  cells: readonly EquipmentCellState[] = [];
  /** Five pieces of some quality can be composed. */
  hasComposeGroup = false;
  private key: readonly unknown[] = [];
  private readonly known = new Map<EquipmentDisplayItem, EquipmentCellState>();

  update(snapshot: EquipmentSnapshot): void {
    const { items, qualities } = snapshot;
    // The last one changes with the language.
    const key = [items, qualities?.length, text('equipment_item_name', { id: 0 })];
    if (key.every((part, at) => part === this.key[at])) return;
    if (key[2] !== this.key[2]) this.known.clear();
    this.key = key;
    const before = new Map(this.known);
    this.known.clear();
    this.cells = items
      .filter(({ worn }) => !worn)
      .sort(inBagOrder)
      .map((item) => {
        const cell = before.get(item) ?? cellOf(item);
        this.known.set(item, cell);
        return cell;
      });
    this.hasComposeGroup = hasComposeGroup(items, snapshot);
  }

  /** What can be composed, in the order of the bag. */
  materials(snapshot: EquipmentSnapshot): EquipmentDisplayItem[] {
    return this.cells
      .map(({ item }) => item!)
      .filter(({ locked, quality }) => !locked && canComposeEquipmentQuality(snapshot, quality));
  }
}
