import type { ItemCellData, ItemPresentation } from '../../core/items';
import { Component } from '../../engine';

/** How any cell can be told to show its item; the real one knows more. */
export interface ItemCellBasics {
  showBackground?: boolean;
  /** In the place of the item's count. */
  countText?: string;
  /** In the place of the item's detail. */
  onClick?: () => void;
}

/** The item cell as the framework knows it; the real one extends this class and is found by it. */
export abstract class ItemCellPort extends Component {
  /** Settled when the icon has arrived, or will not. Nothing clears the cell. */
  abstract render(data: ItemCellData | null, options?: ItemCellBasics): Promise<void>;
}

/** Nothing when no table has the item. */
export type ReadItemPresentation = (baseId: number) => Promise<ItemPresentation | null | undefined>;
