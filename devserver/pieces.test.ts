import { expect, it } from 'vitest';
import { pieceOf, randomPiece } from './pieces';
import { TABLES } from './tables';
import { newTestRole } from './testRole';

const RING = 6;

it('has no weapon promise what only another kind of weapon can do', () => {
  const { game } = newTestRole();
  const swords = Array.from({ length: 300 }, () => pieceOf(game, 12081));
  const affixes = new Set(swords.flatMap((sword) => sword.affixes.map(({ baseId }) => baseId)));
  expect([12401, 12501, 12601].filter((id) => affixes.has(id))).toEqual([12401]);
});

it.each([0, 0.9999])(
  'gives a piece all its affixes, each of another effect, with a luck that stays at %d',
  (luck) => {
    const { game } = newTestRole();
    let draws = 0;
    game.random = () => {
      // No time limit ends a loop that never waits.
      if (++draws > 1000) throw new Error('The drawing does not end.');
      return luck;
    };
    const { affixes } = randomPiece(game, 8, RING);
    const effects = affixes.map(({ baseId }) => TABLES.affixes.get(baseId)!.effect_id);
    expect([effects.length, new Set(effects).size]).toEqual([4, 4]);
  },
);
