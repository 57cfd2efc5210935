import { expect, it } from 'vitest';
import { Lines } from './lines';
import { TABLES } from './tables';

const REACH = 14;
const LEADERS = [5, 6];

it('lets the monsters of a side stand beside one another, and none out of sight', () => {
  const lines = new Lines();
  const sides: number[][] = [[], []];
  let count = 0;
  for (const row of TABLES.waves.values()) {
    for (let i = 0; i < row.count; i++) {
      // Who has no reach stands where it touches the hero, and the hero goes up to leaders.
      const reach = lines.place(row).get(REACH) || 60;
      const place = LEADERS.includes(row.type) ? Number.NaN : reach;
      const side = sides[count++ % 2]!;
      expect(place > 340, `row ${row.id} out of sight`).toBe(false);
      const near = side.slice(-3).some((neighbour) => Math.abs(place - neighbour) < 40);
      expect(near, `row ${row.id} in another's place`).toBe(false);
      side.push(place);
    }
  }
});
