import { expect, it } from 'vitest';
import { pieceOf } from './pieces';
import { newTestRole } from './testRole';

it('has no weapon promise what only another kind of weapon can do', () => {
  const { game } = newTestRole();
  const swords = Array.from({ length: 300 }, () => pieceOf(game, 12081));
  const affixes = new Set(swords.flatMap((sword) => sword.affixes.map(({ baseId }) => baseId)));
  expect([12401, 12501, 12601].filter((id) => affixes.has(id))).toEqual([12401]);
});
