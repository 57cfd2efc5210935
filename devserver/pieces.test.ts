import { expect, it } from 'vitest';
import { seededRandom } from '../src/net/testing/fakeTime';
import { heroAttributes } from './heroAttributes';
import { createRole } from './newRole';
import { addPiece, type Piece, pieceOf } from './pieces';

const game = { now: () => 0, random: seededRandom(7), newId: () => 1 };
const HEALTH = 9;

it('has no weapon promise what only another kind of weapon can do', () => {
  const swords = Array.from({ length: 300 }, () => pieceOf(game, 12081));
  const affixes = new Set(swords.flatMap((sword) => sword.affixes.map(({ baseId }) => baseId)));
  expect([12401, 12501, 12601].filter((id) => affixes.has(id))).toEqual([12401]);
});

it('raises the health of all that is worn, whichever piece says so', () => {
  const role = createRole(game, 'Ilse', 1001);
  const wear = (baseId: number, affixes: Piece['affixes'] = []) => {
    const piece = { ...pieceOf(game, baseId), id: baseId, affixes };
    role.equipment.worn = [...role.equipment.worn, addPiece(role, piece).id];
    return piece;
  };
  const armour = wear(11021);
  const before = heroAttributes(role).get(HEALTH)!;
  wear(16021, [{ baseId: 5101, args: [HEALTH, 500] }]);
  const own = armour.attributes.find(({ id }) => id === HEALTH)!.val;
  expect(heroAttributes(role).get(HEALTH)! - before).toBe(Math.floor(own * 0.05));
});
