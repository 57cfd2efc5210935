/*
 * Adapts the general item cell to equipment. equipmentCell creates the node once and returns it
 * with a `show` that can be called again for another piece or for none, turning the item id into
 * click and long-press handlers. fillRows pads a list of cells to full rows.
 */
import { text } from '../../core/text/text';
import { ItemCell, type ItemCellOptions, itemCell } from '../../shell/items/itemCell';
import { icon } from '../../ui/kit';
import type { EquipmentSlot } from '../state/equipmentContracts';
import type { EquipmentCellState } from './pageState';

type Actions = Partial<Record<'onClick' | 'onLongPress', (id: string) => void>>;
type Marks = Pick<ItemCellOptions, 'selected' | 'dimmed' | 'isNew' | 'tag'>;

/** For windows about the piece itself, which say these things elsewhere. */
export const UNMARKED: Marks = { isNew: false, tag: undefined };

/** A cell for a piece of equipment; without one it shows what belongs there. */
export function equipmentCell(size: number, actions: Actions = {}, name = 'EquipmentCell') {
  const node = itemCell(size, { name });
  const cell = node.getComponent(ItemCell)!;
  // Gives undefined when there is no action, so the cell receives no handler in place of one that
  // does nothing.
  const call = (action: ((id: string) => void) | undefined, id: string) => action && (() => action(id));
  return {
    node,
    // Passing undefined as `slot` also selects the item's own slot, which lets a caller give marks
    // without naming one.
    show(
      { item, title, count, enhancement }: EquipmentCellState,
      slot = item?.slot,
      marks: Marks = {},
    ): void {
      const fallback = slot && slotPicture(slot);
      if (!item) {
        void cell.render(null, { frame: 'empty', fallback, ...marks });
        return;
      }
      const { id, baseId, quality, locked, isNew } = item;
      // `marks` is spread last and overrides the values taken from the item. UNMARKED relies on
      // this: its `tag` key is present with undefined and so removes the locked tag.
      void cell.render(
        { baseId, kind: 'equipment', name: title, quality, icon: item.icon },
        {
          bindingKey: id,
          countText: enhancement || count,
          fallback,
          isNew,
          tag: locked ? text('equipment_locked') : undefined,
          onClick: call(actions.onClick, id),
          onLongPress: call(actions.onLongPress, id),
          ...marks,
        },
      );
    },
  };
}

export const slotPicture = (slot: EquipmentSlot) => icon(`slot-${slot}`);

export const EMPTY_CELL: EquipmentCellState = { item: null, title: '', count: '', enhancement: '' };

/** Full rows of cells, as many as are in sight at least. */
export function fillRows<T>(
  cells: readonly T[],
  columns: number,
  visibleRows: number,
  empty: T,
): readonly T[] {
  // 7 cells in 5 columns need 2 rows; with 3 visible rows the result has 15 entries, 8 of them
  // empty.
  const rows = Math.max(Math.ceil(cells.length / columns), visibleRows);
  // The fillers are one shared `empty` value, not copies.
  return [...cells, ...Array.from({ length: rows * columns - cells.length }, () => empty)];
}
