import { expect, it } from 'vitest';
import { CombatAttributeId } from '../src/battle/sim/attributes';
import { BATTLE_MELEE_CONTACT_RANGE, isStrong } from '../src/battle/sim/vocabulary';
import { rankOf } from '../src/modes/admission/affixDefinition';
import { Lines } from './lines';
import { TABLES } from './tables';

it('lets the monsters of a side stand beside one another, and none out of sight', () => {
  const lines = new Lines();
  const sides: number[][] = [[], []];
  let count = 0;
  for (const row of TABLES.waves.values()) {
    for (let i = 0; i < row.count; i++) {
      // Who has no reach stands where it touches the hero.
      const place = lines.place(row).get(CombatAttributeId.AttackRange) || BATTLE_MELEE_CONTACT_RANGE;
      const side = sides[count++ % 2]!;
      expect(place, `row ${row.id} out of sight`).toBeLessThan(340);
      // The hero goes up to leaders.
      const near =
        !isStrong(rankOf(row.type)) && side.slice(-3).some((neighbour) => Math.abs(place - neighbour) < 40);
      expect(near, `row ${row.id} in another's place`).toBe(false);
      side.push(place);
    }
  }
});
