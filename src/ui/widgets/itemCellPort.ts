import { Component } from '../../engine';

/** What a cell shows of an item. */
export interface ItemCellData {
  baseId: number;
  name?: string;
  icon?: string;
  kind?: string;
  count?: string;
  quality?: number;
  level?: number;
  equipped?: boolean;
}

export interface ItemCellOptions {
  showBackground?: boolean;
  /** In the place of the count. */
  countText?: string;
  onClick?: () => void;
}

/** The item cell as the framework knows it; the real one extends this class and is found by it. */
export abstract class ItemCellPort extends Component {
  /** Settled when the icon has arrived, or will not. Nothing clears the cell. */
  abstract render(data: ItemCellData | null, options?: ItemCellOptions): Promise<void>;
}

export interface ItemPresentation {
  readonly name: string;
  readonly icon: string;
  readonly kind: string;
  readonly quality: number;
}

/** Name, icon and quality of an item's table row; nothing when no table has it. */
export type ReadItemPresentation = (baseId: number) => Promise<ItemPresentation | null | undefined>;
