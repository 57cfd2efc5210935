/*
 * Plays one recorded battle to its end and checks that it contains the listed happenings and still
 * matches the stored digests. The tests share that finished battle and only read it; those that
 * need another seed or a failure start a battle of their own and compare it with the shared one.
 */
import { describe, expect, test } from 'vitest';
import { RecordedBattle, sampleDigests, TEST_BATTLE } from './testBattle';

/** Ticks after which two battles have shown whether they go the same way. */
const SHORT = 400;

const ACTIVE_SKILLS = [10100, 10200, 10300, 10400, 10500, 10600, 10700, 10800];

const HAPPENINGS = [
  ...ACTIVE_SKILLS.map((id) => `skill/cast ${id}`),
  'entity/spawned Hero·分身',
  // Let loose by the death of a nest.
  'entity/spawned Bat',
  'arcane/acquired 105',
  'arcane/dropped 101',
  'arcane/cast 101',
  // From a skill, an arcane and a conditional rule.
  'buff/applied 1101',
  'buff/applied 2501',
  'buff/applied 1301',
  'combat/damaged normal-attack',
  'combat/damaged effect',
  'combat/damaged reflected',
  'combat/avoided blocked',
  'combat/healed life-steal',
];

describe('a whole battle', async () => {
  const battle = (await new RecordedBattle().start()).run();

  test('has everything in it that a battle can have', () => {
    expect(battle.last?.result).toMatchObject({ outcome: 'victory', payload: { completedWave: 3 } });
    // Comparing the missing names with an empty list makes a failure print exactly what did not
    // happen.
    expect(HAPPENINGS.filter((name) => !battle.counts.has(name))).toEqual([]);
  });

  test('goes as it always went', () => {
    expect(sampleDigests(battle)).toEqual(TEST_BATTLE.digests);
  });

  test('goes another way with another seed', async () => {
    const other = (await new RecordedBattle().start(TEST_BATTLE.seed + 1)).run(SHORT);
    // A run of 400 ticks ends level with index 399 of the full run.
    expect(other.digests.at(-1)).not.toBe(battle.digests[SHORT - 1]);
  });

  test('leaves nothing to the next one when it breaks off in the middle of a tick', async () => {
    const other = await new RecordedBattle().start(9);
    const undo = other.session.events.subscribe('skill/cast', () => {
      throw new Error('broken');
    });
    const reasons: unknown[] = [];
    other.session.events.subscribe<{ reason?: string }>('session/state-changed', ({ payload }) => {
      if (payload.reason) reasons.push(payload.reason);
    });
    other.run();
    expect([other.session.state, reasons]).toEqual(['stopped', ['runtime-error']]);
    // The throwing listener has to go first, or it could break the second run as well.
    undo();
    (await other.start()).run(SHORT);
    // The restart names no seed, just like the shared battle, so anything left over from the
    // broken run with seed 9 would show as a differing digest.
    expect(other.digests).toEqual(battle.digests.slice(0, SHORT));
  });
});
