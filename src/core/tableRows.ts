import { isPositiveInteger } from '../base/checks';

/** So much of a resource or an item, as tables name it. */
export interface Goods {
  readonly id: number;
  readonly num: number;
}

/** What a table's list gives; what is none is left out. */
export const goodsOf = (list: unknown): readonly Goods[] =>
  Array.isArray(list)
    ? list.filter((entry) => isPositiveInteger(entry?.id) && isPositiveInteger(entry.num))
    : [];

export const byId = <R extends { readonly id: number }>(rows: readonly R[]): ReadonlyMap<number, R> =>
  new Map(rows.map((row) => [row.id, row]));
