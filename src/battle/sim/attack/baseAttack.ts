import { CombatAttributeId, type CombatAttributeRecord } from '../attributes';
import { scaleDown } from '../exactMath';
import type { SeededBattleRandom } from '../random';

const LARGEST_DRAW = 2 ** 32 - 1;

/** A roll between minimum and maximum attack. */
export function rollBaseAttack(random: SeededBattleRandom, attributes: CombatAttributeRecord): number {
  const minimum = attributes[CombatAttributeId.MinimumAttack];
  const maximum = attributes[CombatAttributeId.MaximumAttack];
  const spread = maximum - minimum;
  if (spread <= LARGEST_DRAW) return random.nextIntInclusive(minimum, maximum);
  // One draw has not that many values, so it is stretched over the range.
  return minimum + scaleDown(random.nextIntInclusive(0, LARGEST_DRAW), spread, LARGEST_DRAW);
}
