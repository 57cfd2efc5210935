/*
 * Checks how clips become action timelines and which effect keys a battle lists. Most tests make
 * up clips, have them resolved for a player with two skills, and compare the payload that comes
 * back. The skeleton key decides which rules apply: the hero's has a plan of its own, while 'bat'
 * falls back to the usual clip names. The last test needs no clips and works on a definition
 * alone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DEFAULT_ATTACK_PROFILE } from '../sim/attackProfile';
import { combatConfigFor } from '../testBattle';
import { testActor, testDefinition } from '../testStage';
import { resolveSpineBattleActions, type SpineClipInfo } from './actionTimelines';
import { spineBattleEffectCandidates, spineEffectPrefabKey } from './effectKeys';

const HERO = 'spine/role/juese001/skeleton';
const [LEAP, WHIRL] = [10200, 10600];

/**
 * Without times the clip has no events, so its hit falls in the middle. An undefined time makes an
 * event that lacks one.
 */
const clip = (name: string, duration: number, ...times: (number | undefined)[]): SpineClipInfo => ({
  name,
  duration,
  events: times.map((time) => ({ name: 'event1', time })),
});

function resolve(clips: readonly SpineClipInfo[], prefabKey = HERO) {
  const skills = [LEAP, WHIRL].map((id) => ({ id, level: 1 }));
  const player = testActor({ prefabKey, skills });
  const definition = testDefinition({ player }, { combatConfig: combatConfigFor([LEAP, WHIRL]) });
  // Resolving must build a new definition; comparing the text before and after catches a change
  // made in place.
  const before = JSON.stringify(definition);
  const resolved = resolveSpineBattleActions(definition, (key) =>
    key === prefabKey ? clips : [clip('normalA', 0.75)],
  );
  expect(JSON.stringify(definition)).toBe(before);
  return resolved.payload;
}

afterEach(() => vi.restoreAllMocks());

// The hero's attack expects [200, 500]: both spellings count, the doubled event gives one hit, and
// the times are sorted. The 'step' at 9 seconds lies beyond the clip but does no harm, because its
// name is no hit event.
test('attacks and skills last as long as their clips', () => {
  const { player, waves } = resolve([
    {
      ...clip('normalA', 0.8, 0.5, 0.2),
      events: [
        { name: 'even1', time: 0.5 },
        { name: 'event1', time: 0.2 },
        { name: 'event1', time: 0.2 },
        { name: 'step', time: 9 },
      ],
    },
    clip('skill1', 0.4, 0.1),
    clip('skill2', 0.3, 0.05),
    clip('skill6', 0.8, 0.4, 0.6),
  ]);
  expect(player.basicAttackActions).toEqual([
    { animation: 'normalA', durationMs: 800, hitTimesMs: [200, 500] },
  ]);
  // The enemy's clip lasts 0.75 seconds and has no events, so it hits halfway, at 375 ms.
  expect(waves[0]!.enemies[0]!.basicAttackActions![0]!.hitTimesMs).toEqual([375]);
  expect(player.skillActions![LEAP]).toEqual({
    animation: 'skill1',
    durationMs: 400,
    hitTimesMs: [100],
    landingAction: { animation: 'skill2', durationMs: 300, hitTimesMs: [50] },
  });
  // One play for each hit.
  const { durationMs, hitTimesMs, clips } = player.skillActions![WHIRL]!;
  const plays = clips!.length;
  // With a single play the checks below would hold even if nothing were repeated.
  expect(plays).toBeGreaterThan(1);
  expect(durationMs).toBe(800 * plays);
  // Of the hits at 400 and 600 ms only the first counts in each play, so they fall at 400, 1200
  // and so on.
  expect(hitTimesMs).toEqual(clips!.map(({ startMs }) => startMs + 400));
});

test('a skill without its clip is left out; without an attack there is no battle', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { player } = resolve([clip('normalA', 0.8), clip('skill6', 0.8)]);
  expect(player.skills!.map(({ id }) => id)).toEqual([WHIRL]);
  expect(warn).toHaveBeenCalledOnce();

  // Both skills find their clips here, which leaves the basic attack as the only thing that can
  // fail.
  const skills = [clip('skill1', 0.4), clip('skill2', 0.4)];
  expect(() => resolve(skills, 'bat')).toThrow('Missing basic attack animation: bat');
  expect(() => resolve([clip('normalA', 0), ...skills], 'bat')).toThrow(
    'Invalid basic attack animation: bat/normalA',
  );
  // No time, a time before the start, and one past the end of 0.8 seconds by more than the
  // tolerance.
  for (const time of [undefined, -1, 0.9])
    expect(() => resolve([clip('normalA', 0.8, time), ...skills], 'bat')).toThrow(
      'Invalid event1 time: normalA',
    );
});

test('another figure spins with its second skill clip when it has one', () => {
  const clips = [clip('normalA', 0.8), clip('skill1', 0.4)];
  expect(resolve(clips, 'bat').player.skillActions![WHIRL]!.animation).toBe('skill1');
  // Only the skill with several hits moves to 'skill2'; the leap stays with 'skill1'.
  const { skillActions } = resolve([...clips, clip('skill2', 0.4)], 'bat').player;
  expect([LEAP, WHIRL].map((id) => skillActions![id]!.animation)).toEqual(['skill1', 'skill2']);
});

test('every effect that a battle may show is named once', () => {
  const attackProfile = { ...DEFAULT_ATTACK_PROFILE, effectKey: 'prefab/effects/bite' };
  const skills = [
    { id: LEAP, level: 1 },
    { id: 10210, level: 0 },
  ];
  // Two enemies share one effect key, so the check for duplicates has something to find.
  const enemies = [testActor({ attackProfile }), testActor({ attackProfile })];
  const definition = testDefinition(
    { player: testActor({ skills }), waves: [{ enemies }] },
    { combatConfig: combatConfigFor([LEAP]) },
  );
  const keys = spineBattleEffectCandidates(definition);
  expect(keys.slice(0, 2)).toEqual(['spine/effect/skill_atk/skeleton', 'spine/effect/buff_9998/skeleton']);
  expect(keys.slice(-3)).toEqual([
    'spine/effect/skill_10200/skeleton',
    'spine/effect/skill_10200_xuli/skeleton',
    'prefab/effects/bite',
  ]);
  expect(new Set(keys).size).toBe(keys.length);
  expect(keys.slice(-2).map(spineEffectPrefabKey)).toEqual([
    'prefab/effects/skill_10200_xuli',
    'prefab/effects/bite',
  ]);
});
