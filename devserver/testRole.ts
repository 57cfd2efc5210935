import { seededRandom } from '../src/net/testing/fakeTime';
import { createRole } from './newRole';
import type { Role } from './role';

/** A player as he begins. His luck is the same for the same seed. */
export function newTestRole(seed = 1): Role {
  let lastId = 0;
  return createRole({ now: () => 1e12, random: seededRandom(seed), newId: () => ++lastId }, '1', 1001);
}
