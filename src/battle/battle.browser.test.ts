/*
 * Replays the recorded battle in a browser and compares its sampled digests with the stored ones.
 */
import { expect, test } from 'vitest';
import { RecordedBattle, sampleDigests, TEST_BATTLE } from './testBattle';

test('a battle goes the same way in the browser, tick by tick', async () => {
  const battle = (await new RecordedBattle().start()).run();
  expect(sampleDigests(battle)).toEqual(TEST_BATTLE.digests);
});
