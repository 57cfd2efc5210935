/*
 * Plays short skirmishes and checks, by tick and place, what skills do that take several ticks.
 * `cast` sets up a hero at 1000 and enemies at given places, with a log that `hits` reads back as
 * pairs of tick and enemy index. A test then runs some ticks, sometimes interferes with a stun or
 * a shifted target, and compares positions, heights, hits and remaining effects. The expected
 * ticks count from the first one, in which the hero already casts, so a change of timing in a
 * skill shows up here as shifted numbers.
 */
import { describe, expect, it, vi } from 'vitest';
import { CombatAttributeId } from '../../sim/attributes';
import { BattleHealthComponent, BattleMotionComponent, BattlePositionComponent } from '../../sim/components';
import { type FighterOptions, heightOf, Skirmish, xOf } from '../../testSkirmish';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import type { BuildContribution, SkillMechanic } from '../loadout/build';
import { BattleSkillsComponent } from './skillComponents';
import { BattleSpatialSkillSystem } from './spatialSkills';

/**
 * A longer id next to one of these in a node list, such as 10310 beside 10300, changes how that
 * skill behaves in the test.
 */
const [LEAP, CHARGE, SPEAR, HAMMER, WAVE] = [10200, 10300, 10400, 10500, 10700];
/**
 * Enough health to outlast repeated blows, since a test that counts hits needs its enemies
 * standing.
 */
const TOUGH: FighterOptions = { attributes: { [CombatAttributeId.Health]: 100000 } };

/**
 * Gives a mechanic straight to one skill through `effects`, with no need for a node that brings
 * it.
 */
const mechanic = (skillId: number, given: SkillMechanic): BuildContribution => ({
  kind: 'skill-mechanic',
  skillId,
  mechanic: given,
});

/**
 * Nodes are learned at level 1. `options` is spread last, so a `skills` entry in it would replace
 * them.
 */
function cast(nodes: readonly number[], enemyXs: readonly number[], options: FighterOptions = {}) {
  const fight = new Skirmish().record(
    'combat/damaged',
    'combat/avoided',
    'combat/action-cue',
    'combat/healed',
  );
  const hero = fight.hero(1000, { skills: nodes.map((id) => ({ id, level: 1 })), ...options });
  const enemies = enemyXs.map((x) => fight.enemy(x, TOUGH));
  // Evaluated anew at each call, so it covers what was logged up to then. A target that was not
  // among `enemyXs` would appear as -1.
  const hits = () =>
    fight.log
      .filter(({ type }) => type === 'combat/damaged')
      .map(({ tick, payload }) => [tick, enemies.findIndex(({ id }) => id === payload.targetId)]);
  return { fight, hero, enemies, hits, skills: hero.need(BattleSkillsComponent) };
}

describe('charge', () => {
  // The charge covers 600, from 1000 to 1600. It meets the enemy at 1300 on tick 9 and the one at
  // 1500 on tick 16, while the one at 600 stands behind the hero and stays untouched.
  it('runs its whole way, throwing up whoever stands in it', () => {
    const { fight, hero, enemies, hits, skills } = cast([CHARGE], [1300, 1500, 600]);
    // Tick 12 lies between the two hits, so just the first enemy is in the air.
    fight.run(12);
    expect(enemies.map((enemy) => enemy.get(BattleMotionComponent)?.kind)).toEqual([
      'knock-up',
      undefined,
      undefined,
    ]);
    fight.run(9);
    // The end of the run clears both the motion and the cast; one left behind would keep the hero
    // busy.
    expect([xOf(hero), hero.has(BattleMotionComponent), skills.cast]).toEqual([1600, false, null]);
    expect(hits()).toEqual([
      [9, 0],
      [16, 1],
    ]);
    // 21 ticks have passed, and the hero stays locked for at least 12 more after arriving.
    expect(skills.lockedUntil).toBeGreaterThanOrEqual(21 + 12);
    fight.run(20);
    // Whoever was thrown up has to be back on the ground, not left hanging when the motion ends.
    expect(enemies.map(heightOf)).toEqual([0, 0, 0]);
  });

  it('comes back for another pass and strikes again, also those it holds in the air', () => {
    // 10310 adds the way back. The same enemy is struck once in each direction, so the record of
    // who was hit must not carry over from the first pass to the second.
    const { fight, hero, hits } = cast([CHARGE, 10310], [1500]);
    fight.run(41);
    expect(xOf(hero)).toBe(1000);
    expect(hits().map(([, enemy]) => enemy)).toEqual([0, 0]);
  });

  it('stops where it is stunned, and cannot leave the world', () => {
    const { fight, hero, skills } = cast([CHARGE], [1300]);
    fight.run(5);
    const x = xOf(hero);
    // Blocking the `skill` action is what breaks off the charge. The buff outlasts the three ticks
    // that follow, so the hero cannot set off again before the check.
    fight.buff(hero, 1201, { expiresAt: 30, blockedActions: ['skill'] });
    fight.run(3);
    expect([xOf(hero), skills.cast, skills.action]).toEqual([x, null, null]);

    // In a world 1100 wide, a run from 1000 that would end at 1600 has to stop at the edge.
    const edge = new Skirmish({ worldWidth: 1100 });
    const runner = edge.hero(1000, { skills: [{ id: CHARGE, level: 1 }] });
    edge.enemy(1090);
    edge.run(30);
    expect(xOf(runner)).toBe(1100);
  });

  it('damages but does not lift whoever is immune', () => {
    const fight = new Skirmish().record('combat/damaged');
    fight.hero(1000, { skills: [{ id: CHARGE, level: 1 }] });
    // Immunity concerns the lift alone: one damage event is still logged, but no motion is put on
    // the enemy.
    const enemy = fight.enemy(1200, { ...TOUGH, immuneKnockUp: true });
    fight.run(15);
    expect([fight.log.length, enemy.has(BattleMotionComponent)]).toEqual([1, false]);
  });
});

it('moves nobody who is still dropping in', () => {
  const { fight, hero, skills } = cast([CHARGE], []);
  // The enemy joins in the middle of its descent, and no tick is run, so its height can change
  // through `forceMove` alone.
  const enemy = fight.enemy(1100, { entry: { kind: 'descend', side: 1, ranged: false } });
  const height = heightOf(enemy);
  // A fresh system will do, because a forced move needs no earlier `update`. The refusal is
  // reported as false and must leave no motion behind that would compete with the entry.
  const thrown = new BattleSpatialSkillSystem().forceMove(
    fight.context,
    hero,
    enemy,
    skills.skills[0]!,
    { id: 1, pulled: false },
    'knockback',
  );
  expect([thrown, enemy.has(BattleMotionComponent), heightOf(enemy)]).toEqual([false, false, height]);
});

describe('leap', () => {
  // At 30 ticks a second, 400 ms are 12 ticks and the hit time of 100 ms is 3.
  const up = { animation: 'skill1', durationMs: 400, hitTimesMs: [100] };
  const timing = {
    [LEAP]: { ...up, landingAction: { animation: 'skill2', durationMs: 500, hitTimesMs: [200] } },
  };

  it('rises with the cast, comes down short of the target and strikes where that stood', () => {
    const { fight, hero, hits, skills } = cast([LEAP, 10210], [1300, 1550], { skillActions: timing });
    // Cast on tick 1, the hero leaves the ground 3 ticks later, so on tick 4 it still stands at
    // its old place.
    fight.run(4);
    expect([xOf(hero), heightOf(hero)]).toEqual([1000, 0]);
    const heights: number[] = [];
    // Collects a height per tick from tick 5 until the cast is over.
    while (skills.cast) {
      fight.run();
      heights.push(heightOf(hero));
    }
    const top = Math.max(...heights);
    expect(top).toBeGreaterThan(100);
    // Index 8 is tick 13, the end of the 12 ticks of casting: the hero climbs until then and comes
    // down afterwards. The landing point, 1200, is 100 short of the target at 1300.
    expect(heights.indexOf(top)).toBe(8);
    // Cast 12 ticks from the first, then 6 of the descent.
    expect([fight.tick, xOf(hero), heightOf(hero)]).toEqual([19, 1200, 0]);
    // The landing, then the cracks, which reach further.
    expect(hits()).toEqual([
      [19, 0],
      [19, 0],
      [19, 1],
    ]);
    expect(fight.skills.effects().map(({ kind, x, width }) => [kind, x, width])).toEqual([
      ['fissure', 1300, 600],
    ]);
    expect(skills.action?.holdAtEnd).toBe(false);
  });

  it('drops to the ground without a blow when stunned in the air', () => {
    const { fight, hero, hits, skills } = cast([LEAP], [1300], { skillActions: timing });
    // Tick 15 falls into the descent, which lasts from 13 to 19.
    fight.run(15);
    expect(heightOf(hero)).toBeGreaterThan(0);
    // The stun runs out at tick 17, but the lock has to reach at least 22, so it cannot come from
    // the buff alone.
    fight.buff(hero, 1201, { expiresAt: 17, blockedActions: ['skill'] });
    fight.run();
    expect([heightOf(hero), skills.cast, skills.lockedUntil >= 16 + 6]).toEqual([0, null, true]);
    fight.run(20);
    // Going on well past the planned landing at tick 19 shows that the blow was dropped and not
    // merely delayed.
    expect(hits()).toEqual([]);
  });
});

describe('spear', () => {
  it('follows its target over an arc and bends to where that has gone', () => {
    const { fight, enemies, hits } = cast([SPEAR], [1300]);
    fight.run(5);
    const [spear] = fight.skills.effects();
    expect(spear).toMatchObject({ kind: 'spear', facing: 1, damageType: 'physical' });
    expect(spear!.y).toBeGreaterThan(250);
    // Positions are stored in thousandths, so this puts the target at 1400. The flight time was
    // fixed at the throw from a distance of 300, and the spear makes up for the shift by bending
    // its line.
    enemies[0]!.need(BattlePositionComponent).xMilli = 1400000;
    fight.run(10);
    expect(hits()).toEqual([[10, 0]]);
    expect(fight.skills.effects()).toEqual([]);
  });

  it('vanishes when its target dies before it', () => {
    const { fight, enemies, hits } = cast([SPEAR], [1300, 1400]);
    fight.run(3);
    // Health is set directly, without a blow, so the log stays free of hits from elsewhere. The
    // spear does not turn to the living enemy at 1400 instead.
    enemies[0]!.need(BattleHealthComponent).currentHealth = 0;
    fight.run(20);
    expect(hits()).toEqual([]);
  });

  it('keeps its last hit for its target', () => {
    const { fight, hero, enemies, hits } = cast([SPEAR], [1050, 1380, 1400], {
      effects: [mechanic(SPEAR, { kind: 'pierce', extraTargets: 1 })],
    });
    // Queues a cast at the farthest enemy. With two hits allowed, the one at 1050 takes the first;
    // the one at 1380 is passed over because the last is reserved, and the target at 1400 gets it.
    hero.need(BattleSkillsComponent).pending.push({ skillId: SPEAR, targetId: enemies[2]!.id });
    fight.run(20);
    expect(hits().map(([, enemy]) => enemy)).toEqual([0, 2]);
  });
});

describe('hammer', () => {
  // The two volley mechanics add up: one hammer plus 2 and 1 extra make four. Each strikes the
  // enemies at 1300 and 1400, giving eight hits on tick 9, and the one at 1800 is out of reach.
  it('falls for eight ticks on where the target stood; every one of a volley strikes', () => {
    const fight = cast([HAMMER], [1300, 1400, 1800], {
      effects: [
        mechanic(HAMMER, { kind: 'hammer-volley', extraCount: 2, stunDurationMs: 300, buffId: 1201 }),
        mechanic(HAMMER, { kind: 'hammer-volley', extraCount: 1, stunDurationMs: 900, buffId: 1201 }),
      ],
    });
    // The spy lets the real method run, so it counts releases without changing the fight.
    const released = vi.spyOn(fight.fight.context.mechanisms, 'onSkillObjectReleased');
    fight.fight.run(9);
    expect(released).toHaveBeenCalledTimes(4);
    expect(fight.hits()).toEqual([0, 1, 0, 1, 0, 1, 0, 1].map((enemy) => [9, enemy]));
    const { instances } = fight.enemies[0]!.need(BattleBuffsComponent);
    // One stun remains, not one per hammer. It ends 27 ticks after the hit, which is 900 ms, the
    // longer of the two durations.
    expect(instances).toMatchObject([{ runtimeName: 'hammer-volley:1201', expiresAt: 9 + 27 }]);
  });
});

describe('wave', () => {
  it('rolls both ways with an added one, and strikes everybody once', () => {
    const { fight, hits } = cast([WAVE, 10720], [1050, 1500, 600]);
    fight.run(30);
    // Order follows distance from the hero: 50, then 400 behind, then 500 ahead. The enemy at 1050
    // is not struck a second time, although two waves set out.
    expect(hits().map(([, enemy]) => enemy)).toEqual([0, 2, 1]);
    // Both waves have come equally far, 580 to either side of 1000.
    expect(fight.skills.effects().map(({ facing, x, y }) => [facing, x, y])).toEqual([
      [1, 1580, 100],
      [-1, 420, 100],
    ]);
    fight.run(122);
    expect(fight.skills.effects()).toEqual([]);
  });
});
