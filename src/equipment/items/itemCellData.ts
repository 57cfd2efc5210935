import type { ItemKind } from './itemPresentation';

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
