import { type Attribute, TABLES } from './tables';

/** What one point of an attribute is worth; percentages count by the basis point. */
const POWER: Readonly<Record<number, number>> = {
  1: 4,
  2: 4,
  3: 3,
  4: 3,
  5: 3,
  6: 3,
  7: 3,
  9: 0.3,
  11: 0.2,
  13: 0.5,
  21: 3,
};
const POWER_OF_PERCENTAGES = 0.06;

const powerOf = (id: number) =>
  POWER[id] ?? (TABLES.attributes.get(id)?.type === 1 ? POWER_OF_PERCENTAGES : 0);

export const attributePower = (attributes: readonly Attribute[]): number =>
  Math.floor(attributes.reduce((sum, { id, val }) => sum + val * powerOf(id), 0));
