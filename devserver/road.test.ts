/*
 * Sends two test players through the stages in table order, growing after each battle, and bounds
 * the outcome: victories, more than 35 and less than 100 seconds, and a share of health that falls
 * but stays above a floor.
 */
import { expect, it } from 'vitest';
import { TABLES } from './tables';
import { TestPlayer } from './testPlayer';

it('leads a hero who grows on the way through all thirty stages, in good time and ever harder', () => {
  const players = [new TestPlayer(1), new TestPlayer(2)];
  const health: number[] = [];
  for (const stage of TABLES.stages.keys()) {
    const battles = players.map((player) => {
      const battle = player.fight(stage);
      player.grow();
      return battle;
    });
    for (const { won, seconds } of battles) {
      expect({ stage, won }).toEqual({ stage, won: true });
      expect(seconds, `seconds in stage ${stage}`).toBeGreaterThan(35);
      expect(seconds, `seconds in stage ${stage}`).toBeLessThan(100);
    }
    health.push(battles.reduce((sum, { healthShare }) => sum + healthShare, 0) / battles.length);
  }
  const average = (shares: readonly number[]) =>
    shares.reduce((sum, share) => sum + share, 0) / shares.length;
  const thirds = [health.slice(0, 10), health.slice(10, 20), health.slice(20)].map(average);
  // Holds if no third averages above the one before: [0.9, 0.8, 0.6] sorts to [0.6, 0.8, 0.9],
  // which reversed is the same again.
  expect(thirds).toEqual(thirds.toSorted().reverse());
  expect(health[0]).toBeGreaterThan(0.8);
  expect(thirds[2]).toBeGreaterThan(0.5);
});
