// Items as every screen shows them: rewards, prices, drops and pieces in the bag.

export type ItemKind = 'resource' | 'item' | 'equipment';

/** What the tables say of an item id. */
export interface ItemPresentation {
  readonly baseId: number;
  readonly name: string;
  readonly quality: number;
  readonly level?: number;
  readonly kind: ItemKind;
  readonly desc?: string;
  /** Path in the "common" bundle, "" without an icon. */
  readonly icon: string;
  readonly args?: unknown;
}

/** What a screen hands to an item cell. An `ItemPresentation` will do. */
export interface ItemCellData {
  readonly baseId: number;
  readonly kind?: ItemKind | 'gem';
  readonly name?: string;
  readonly quality?: number;
  readonly level?: number;
  /** Decimal text. */
  readonly count?: string;
  readonly icon?: string;
  readonly equipped?: boolean;
  readonly desc?: string;
}
