/*
 * Checks that grant reports the goods of a new level in the same list as the experience that led
 * to it.
 */
import { expect, it } from 'vitest';
import { longToNumber } from '../src/base/longValue';
import { ResourceId } from '../src/core/config/constants';
import { grant } from './goods';
import { TABLES } from './tables';
import { newTestRole } from './testRole';

it('says together with experience what a new level brings', () => {
  // Exactly the cost of level 2, so one level is gained. The experience is still reported in full,
  // although the level uses it up.
  const { cost, reward } = TABLES.heroLevels.get(2)!;
  const experience = { id: ResourceId.PlayerExperience, num: cost };
  const won = grant(newTestRole(), [experience]).map(({ base_id, num }) => ({
    id: base_id,
    num: longToNumber(num),
  }));
  expect(won).toEqual([experience, ...reward]);
});
