/** One figure. More than the limit fails. */
export interface Result {
  name: string;
  value: number;
  limit: number;
  unit: string;
  note?: string;
}

export const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[values.length >> 1]!;
