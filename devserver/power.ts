import { type Attribute, TABLES } from './tables';

/** What one point of an attribute is worth in a fight; percentages count by the basis point. */
const POWER: Readonly<Record<number, number>> = {
  1: 5,
  2: 5,
  3: 1,
  4: 1,
  5: 1,
  6: 1,
  7: 0.7,
  9: 0.25,
  11: 0.5,
  13: 1,
  15: 0.3,
  17: 0.07,
  19: 0.4,
  21: 15,
  23: 2.5,
  25: 0.4,
  26: 0.2,
};
const POWER_OF_PERCENTAGES = 0.1;

const powerOf = (id: number) =>
  POWER[id] ?? (TABLES.attributes.get(id)?.type === 1 ? POWER_OF_PERCENTAGES : 0);

export const attributePower = (attributes: readonly Attribute[]): number =>
  Math.floor(attributes.reduce((sum, { id, val }) => sum + val * powerOf(id), 0));
