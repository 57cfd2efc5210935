/*
 * Runs whole small battles and checks on which ticks a hero swings, whom he strikes and for how
 * much. The fight helper builds a stage from a hero, enemy positions and rules, plays a number of
 * ticks and returns the recorded attack and damage events. Enemies are named after the place where
 * they spawn, so expected lists read as positions. The hero stands at 1000, so an enemy at 1050 is
 * 50 units ahead of him.
 */
import { describe, expect, test } from 'vitest';
import type { BuildContribution } from '../../rules/loadout/build';
import type { BattleConditionRule } from '../../rules/reactions/conditionRule';
import { StageRun, testActor, testAttributes, testDefinition } from '../../testStage';
import { type AttackProfile, DEFAULT_ATTACK_PROFILE } from '../attackProfile';
import type { StageActorConfig } from '../definition';

/**
 * No attack speed means that these enemies never swing, and without movement speed they do not
 * walk, so distances stay as given. The large health lets them outlast the hits.
 */
const IDLE = testAttributes({ AttackSpeed: 0, MovementSpeed: 0, Health: 1e6 });

/** A hero at 1000 and enemies that only stand there; tells what he does to whom. */
function fight(
  hero: Partial<StageActorConfig>,
  enemyXs: readonly number[],
  { ticks = 300, enemy = {} as Partial<StageActorConfig>, rules = [] as BattleConditionRule[] } = {},
) {
  const effects: BuildContribution[] = rules.map((rule) => ({ kind: 'conditional', rule }));
  // The rules reach the hero as conditional effects of a single build source; without rules its
  // list of effects is empty.
  const buildSources = [
    { source: { kind: 'hero', instanceId: '1', definitionId: 1, level: 1 }, effects } as const,
  ];
  // Both spreads come last, so a test can override any default, even the spawn point or the idle
  // attributes.
  const definition = testDefinition({
    player: testActor({ displayName: 'Hero', spawnX: 1000, buildSources, ...hero }),
    waves: [
      {
        enemies: enemyXs.map((spawnX) =>
          testActor({ displayName: `at ${spawnX}`, spawnX, attributes: IDLE, targetRank: 'elite', ...enemy }),
        ),
      },
    ],
  });
  const run = new StageRun(definition, { record: ['combat/attacked', 'combat/damaged'] });
  // Events carry only ids, so the names are collected from the first snapshot and looked up for
  // each event later.
  const names = new Map(run.snapshot.entities.map(({ id, displayName }) => [id, displayName]));
  run.run(ticks);
  const of = (type: string) =>
    run.log
      .filter((event) => event.type === type)
      .map(
        ({ tick, payload }) => ({ ...payload, tick, target: names.get(payload.targetId as number) }) as Hit,
      );
  return { run, swings: of('combat/attacked'), hits: of('combat/damaged') };
}

/**
 * Serves for both kinds of event, though neither fills it: a swing carries the animation and its
 * speed but no amount or source tag, which belong to the damage events.
 */
interface Hit {
  readonly tick: number;
  readonly target: string;
  readonly amount: number;
  readonly sourceTag: string;
  readonly animation: string;
  readonly animationSpeed: number;
}

/**
 * Without movement speed the hero cannot close in, so reach alone decides whether he hits.
 */
const speed = (AttackSpeed: number) => ({ attributes: testAttributes({ AttackSpeed, MovementSpeed: 0 }) });
const ranged = (profile: Partial<AttackProfile>, AttackRange = 400) => ({
  attributes: testAttributes({ AttackRange, MovementSpeed: 0 }),
  attackProfile: { ...DEFAULT_ATTACK_PROFILE, ...profile },
});
const ticksOf = (hits: readonly Hit[]) => hits.map(({ tick }) => tick);
const targetsOf = (hits: readonly Hit[]) => hits.map(({ target }) => target);

describe('swings', () => {
  test.each([
    [10000, [1, 31, 61, 91], [7, 37, 67, 97], 1],
    [30000, [1, 11, 21, 31, 41, 51, 61, 71, 81, 91], [6, 16, 26, 36, 46, 56, 66, 76, 86, 96], 1.2],
    // What goes beyond a full charge is lost, so it is not 42 and 43 in turn.
    [7000, [1, 44, 87], [7, 50, 93], 1],
  ])('at an attack speed of %d', (attackSpeed, starts, hits, animationSpeed) => {
    // A swing every 30 ticks at 10000 makes a full charge 300000. At 7000, 42 ticks give only
    // 294000, so the 43rd is needed and its surplus of 1000 is dropped. At 30000 swings are 10
    // ticks apart, too short for the clip's 12, so it plays at 1.2 and hits after 5 ticks instead
    // of 6.
    const result = fight(speed(attackSpeed), [1050], { ticks: 100 });
    expect(ticksOf(result.swings)).toEqual(starts);
    expect(ticksOf(result.hits)).toEqual(hits);
    expect(result.swings[0]!.animationSpeed).toBe(animationSpeed);
  });

  test('take the timelines in turn; a combo follows at once and counts as a turn', () => {
    const actions = ['A', 'B', 'C'].map((animation) => ({
      animation,
      durationMs: 200,
      hitTimesMs: [50, 100],
    }));
    const hero = { ...speed(10000), basicAttackActions: actions, weaponType: 'sword' } as const;
    const rules = [
      { kind: 'sword-combo', chance: 6000 } as const,
      { kind: 'sword-combo', chance: 6000 } as const,
    ];
    const plain = fight(hero, [1050], { ticks: 75 });
    expect(plain.swings.map(({ animation }) => animation)).toEqual(['A', 'B', 'C']);
    expect(plain.hits).toHaveLength(6);
    const combo = fight(hero, [1050], { ticks: 75, rules });
    // The follow-up to A is the second swing, so the next charged one takes index 2, which is C.
    // After that pair the count is 4, and 4 % 3 picks B.
    expect(combo.swings.map(({ animation }) => animation)).toEqual(['A', 'A', 'C', 'C', 'B', 'B']);
    // A clip of 200 ms lasts 6 ticks, so each follow-up starts 6 ticks after its swing. It costs
    // no charge, and the charged swings stay 30 ticks apart.
    expect(ticksOf(combo.swings)).toEqual([1, 7, 31, 37, 61, 67]);
    // A follow-up keeps only the first hit time: three pairs of 2 + 1 hits.
    expect(combo.hits).toHaveLength(9);
  });
});

describe('what a swing strikes', () => {
  // A width of 200 reaches 100 units behind the hero: the enemy at 910 is struck, the one at 880
  // is not. Ahead, 1300 lies beyond the range.
  const area = ranged({ delivery: 'melee-area', width: 200 }, 160);

  test.each<[string, Partial<StageActorConfig>, number[], string[]]>([
    ['one target', speed(10000), [1040, 1050], ['at 1040']],
    [
      'all in front and a little behind',
      area,
      [1040, 1120, 1150, 1300, 910, 880],
      ['at 1040', 'at 1120', 'at 1150', 'at 910'],
    ],
  ])('%s', (_, hero, enemies, struck) => {
    expect(targetsOf(fight(hero, enemies, { ticks: 20 }).hits)).toEqual(struck);
  });

  test('nobody in the air, unless the attack reaches there', () => {
    const enemy = { entry: { kind: 'fly', side: 1, ranged: false } } as const;
    // The huge range rules out distance as the reason for a miss, which leaves the ground rule and
    // the height.
    const ground = fight({ ...ranged({}, 9999) }, [1100], { ticks: 80, enemy });
    const air = fight({ ...ranged({ groundOnly: false, height: 2000 }, 9999) }, [1100], { ticks: 80, enemy });
    expect([ground.hits.length, air.hits.length > 0]).toEqual([0, true]);
  });

  test('for a projectile only its target, which it must reach', () => {
    // The enemy at 1350 is within the range of 400 too, yet the projectile is not aimed at it.
    const { hits, run } = fight(ranged({ delivery: 'projectile' }), [1200, 1350], { ticks: 30 });
    // Launched at the hit of the swing on tick 7, 30 units a tick.
    expect(hits).toMatchObject([{ tick: 11, target: 'at 1200', amount: 100 }]);
    expect(run.snapshot.effects).toEqual([]);
    const flying = fight(ranged({ delivery: 'projectile', effectKey: 'axe' }), [1200], { ticks: 8 }).run
      .snapshot;
    // After tick 8 it is 60 units out, two steps of 30. By tick 11 it is at 1150, still 50 short
    // of the target's centre, so the widths must count for contact.
    expect(flying.effects).toMatchObject([{ kind: 'axe', x: 1060, width: 60, facing: 1, effectKey: 'axe' }]);
  });

  test('for a piercing one everybody on its way, once', () => {
    const { hits } = fight(ranged({ delivery: 'piercing' }), [1100, 1250, 1390, 1600, 900], { ticks: 30 });
    // The one at 1600 is beyond the range of 400 and the one at 900 is behind the hero.
    expect(targetsOf(hits)).toEqual(['at 1100', 'at 1250', 'at 1390']);
  });
});

describe('weapons', () => {
  test('an axe is thrown, and further', () => {
    const rules = [{ kind: 'axe-attack', basisPoints: 15000, extraRange: 300 } as const];
    const hero = { ...speed(10000), weaponType: 'axe', zeroRangeIsMelee: true } as const;
    // 15000 basis points of the usual 100 make 150. With a sword the same rule gives neither the
    // extra range nor the damage, so nothing is hit.
    expect(fight(hero, [1380], { rules, ticks: 40 }).hits).toMatchObject([
      { target: 'at 1380', amount: 150 },
    ]);
    expect(fight({ ...hero, weaponType: 'sword' }, [1380], { rules, ticks: 40 }).hits).toEqual([]);
  });

  test('a hammer also hurts those behind its victim, in the air too', () => {
    const rules = [{ kind: 'hammer-splash', basisPoints: 5000, width: 200, height: 100 } as const];
    const { hits } = fight({ ...speed(10000), weaponType: 'hammer' }, [1050, 1110, 1320, 1340], {
      rules,
      ticks: 20,
    });
    // The splash deals 5000 basis points of 100 and carries its own source tag. Its area ends
    // somewhere between 1320 and 1340.
    expect(hits.map(({ target, amount, sourceTag }) => [target, amount, sourceTag])).toEqual([
      ['at 1050', 100, 'normal-attack'],
      ['at 1110', 50, 'effect'],
      ['at 1320', 50, 'effect'],
    ]);
  });
});
