/*
 * Checks walking by running small fights and reading where the actors end up. One test calls
 * consumeStep directly; the others place a hero and mostly enemies at given x in a Skirmish, run
 * some ticks and compare positions, facings or target ids. A fight makes 30 ticks a second, so the
 * speed 300 of walker comes to 10 units a tick, from which many of the expected places follow.
 */
import { describe, expect, test } from 'vitest';
import { type FighterOptions, Skirmish, xOf } from '../testSkirmish';
import { DEFAULT_ATTACK_PROFILE } from './attackProfile';
import { CombatAttributeId } from './attributes';
import {
  BattleMovementComponent,
  BattlePlayerControlComponent,
  BattlePositionComponent,
  BattleTargetComponent,
} from './components';
import { HorizontalMovementSystem } from './movement';

const { AttackRange, AttackSpeed, MovementSpeed } = CombatAttributeId;

const walker = (more: FighterOptions['attributes'] = {}): FighterOptions => ({
  attributes: { [MovementSpeed]: 300, ...more },
});
const bow = { ...DEFAULT_ATTACK_PROFILE, delivery: 'projectile' } as const;

test('a step carries its rest, so that speeds come out even', () => {
  const movement = new BattleMovementComponent(100);
  const steps = Array.from({ length: 30 }, () => new HorizontalMovementSystem().consumeStep(movement, 30));
  // 100 units a second are 100000 thousandths, or 3333 a tick with a rest of 10; the third tick
  // starts with 20 carried, so 100020 / 30 gives 3334 and no rest.
  expect(steps.slice(0, 3)).toEqual([3333, 3333, 3334]);
  expect(steps.reduce((sum, step) => sum + step)).toBe(100000);
});

describe('the target', () => {
  test('is the nearest hostile, then the one with the lower id, and stays', () => {
    const fight = new Skirmish();
    const hero = fight.hero(500);
    // 400 and 600 are equally far from the hero at 500, so only the id decides between left and
    // right.
    const [, left, right] = [900, 400, 600].map((x) => fight.enemy(x));
    const targetId = () => hero.need(BattleTargetComponent).targetEntityId;
    fight.run();
    expect(targetId()).toBe(left!.id);
    // Its distance of 0 beats the 100 of left, yet a target once chosen is kept until it is gone.
    const newcomer = fight.enemy(500);
    fight.run();
    expect(targetId()).toBe(left!.id);
    fight.scene.destroyEntity(left!);
    fight.run();
    expect(targetId()).toBe(newcomer.id);
    fight.scene.destroyEntity(newcomer);
    fight.run();
    expect(targetId()).toBe(right!.id);
  });
});

describe('an actor', () => {
  /** Where a hero from 500 comes to stand before an enemy at 1500. */
  const settle = (options: FighterOptions) => {
    const fight = new Skirmish();
    const hero = fight.hero(500, options);
    fight.enemy(1500);
    fight.run(100);
    return xOf(hero);
  };

  test('walks up until it touches its target, or its bow reaches it', () => {
    const fast = { [MovementSpeed]: 1050 };
    expect(settle(walker({ ...fast, [AttackRange]: 60 }))).toBe(1440);
    // At 35 units a tick the archer gets to 1095, still 405 away; its next step is cut to 15,
    // which leaves 390, 10 inside the range.
    expect(settle({ ...walker({ ...fast, [AttackRange]: 400 }), attackProfile: bow })).toBe(1110);
  });

  test('advances alone to the right, to the end of the world', () => {
    const fight = new Skirmish({ worldWidth: 1000 });
    const hero = fight.hero(900, walker());
    fight.run(5);
    expect(xOf(hero)).toBe(950);
    // Ten more ticks would lead to 1050; the edge holds the hero at 1000, and a tick that does not
    // change x leaves moving false.
    fight.run(10);
    expect(xOf(hero)).toBe(1000);
    expect(hero.need(BattleMovementComponent).moving).toBe(false);
  });

  test('follows the stick at full speed, whoever waits', () => {
    const fight = new Skirmish();
    const hero = fight.hero(500, walker());
    fight.enemy(1500);
    // Only the sign of the axis counts: -0.3 still gives 10 units a tick, here away from the
    // enemy.
    hero.need(BattlePlayerControlComponent).manualMoveAxis = -0.3;
    fight.run(2);
    expect([xOf(hero), hero.need(BattlePositionComponent).facing]).toEqual([480, -1]);
  });

  test('stands while it swings, the last tick included', () => {
    const fight = new Skirmish();
    const hero = fight.hero(500, walker({ [AttackSpeed]: 10000 }));
    const enemy = fight.enemy(550);
    fight.run(2);
    // The enemy is now out of reach, so that only the running swing keeps the hero from walking.
    enemy.need(BattlePositionComponent).xMilli = 900000;
    fight.run(11);
    expect(xOf(hero)).toBe(500);
    fight.run();
    expect(xOf(hero)).toBe(510);
  });

  test('that only turns keeps its place; one that kites backs off while it charges', () => {
    const guard = fightOf('stationary');
    guard.run(30);
    expect(xOf(guard.enemy)).toBe(1000);
    expect(guard.enemy.need(BattlePositionComponent).facing).toBe(-1);

    const archer = fightOf('kite');
    archer.run(1);
    const afterShot = xOf(archer.enemy);
    archer.run(28);
    expect(xOf(archer.enemy)).toBeGreaterThan(afterShot);
  });

  function fightOf(attackStrategy: 'stationary' | 'kite') {
    const fight = new Skirmish();
    fight.hero(900);
    const enemy = fight.enemy(1000, {
      ...walker({ [AttackSpeed]: 10000, [AttackRange]: 400 }),
      attackStrategy,
      attackProfile: bow,
    });
    return { enemy, run: (ticks: number) => fight.run(ticks) };
  }
});
