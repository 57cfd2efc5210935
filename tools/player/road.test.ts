import { afterAll, beforeAll, expect, test } from 'vitest';
import stages from '../../src/data/base_main_stage.json';
import { type RunningGame, startGame, TINY } from './game';
import { Traveller } from './traveller';

// The whole road, as one player goes it: the longest of all tests, which runs only when it is asked for.

const DAY_MS = 86_400_000;
const HOURS_MS = 3 * 3_600_000;

let game: RunningGame;
beforeAll(async () => {
  game = await startGame();
}, 300_000);
afterAll(() => game?.stop(), 60_000);

test(
  'a new player reaches the end of the road, and the game never complains',
  async () => {
    const player = await game.newPlayer(TINY);
    await player.enterGame('traveller');
    const traveller = new Traveller(player, () => game.servers.switches.shiftClock(DAY_MS));
    await traveller.travelTo(stages[1030].name);
    expect(player.complaints).toEqual([]);
  },
  HOURS_MS,
);
