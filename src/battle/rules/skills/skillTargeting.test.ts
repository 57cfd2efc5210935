/*
 * Checks whom a skill picks, depending on distance, facing, phase, wanted target and height above
 * the ground. Each case sets up a small skirmish with the hero at x 1000 and reads the targets
 * back as positions in the list of enemies.
 */
import { expect, it } from 'vitest';
import { BattleBodyComponent, BattlePositionComponent, BattleTargetComponent } from '../../sim/components';
import { COMBAT, type FighterOptions, Skirmish } from '../../testSkirmish';
import { compileBattleSkills } from './skillPlans';
import { skillRequiresTarget, skillTargets } from './skillTargeting';

const planOf = (...ids: number[]) =>
  compileBattleSkills(
    COMBAT.skills,
    ids.map((id) => ({ id, level: 1 })),
  ).active[0]!;

/**
 * The enemies are given by their x, and strike answers with indexes into that list, so [1, 2]
 * means the second enemy first and then the third.
 */
function field(enemies: readonly number[], options?: FighterOptions) {
  const fight = new Skirmish();
  const hero = fight.hero(1000, options);
  const ids = enemies.map((x) => fight.enemy(x).id);
  const strike = (skill: number[], phase?: 'cast' | 'hit' | 'approach', explicit?: number) =>
    skillTargets(fight.scene, hero, planOf(...skill), explicit, phase).map(({ id }) => ids.indexOf(id));
  return { fight, hero, ids, strike };
}

it('reaches with a melee skill as far as bodies touch, and without a range nobody', () => {
  // 60 units between the centres is just within reach, 61 is one too many.
  expect(field([1060]).strike([10100])).toEqual([0]);
  expect(field([1061]).strike([10100])).toEqual([]);
  // On approach distance does not matter as long as the skill has a reach at all.
  expect(field([1061]).strike([10100], 'approach')).toEqual([0]);
  // The attack range of 0 no longer stands for melee, so the reach turns out negative and even the
  // approach finds nobody.
  expect(field([1010], { zeroRangeIsMelee: false }).strike([10100], 'approach')).toEqual([]);
});

it('sorts by distance, then id; takes the wanted target first, and no other for an explicit one', () => {
  const { hero, ids, strike } = field([1300, 1100, 900, 2500]);
  // The distances are 300, 100, 100 and 1500. The tie at 100 goes to the lower id, and two targets
  // are allowed.
  expect(strike([10400, 10410])).toEqual([1, 2]);
  hero.need(BattleTargetComponent).targetEntityId = ids[0]!;
  expect(strike([10400, 10410])).toEqual([0, 1]);
  hero.need(BattleTargetComponent).targetEntityId = ids[3]!;
  // The wanted enemy is out of range, so the nearest takes its place.
  expect(strike([10400])).toEqual([1]);
  // The same enemy asked for explicitly gets no substitute.
  expect(strike([10400], 'cast', ids[3])).toEqual([]);
});

it('strikes all around with many hits, but only ahead with one', () => {
  const { strike } = field([950, 1050]);
  expect(strike([10600], 'hit')).toEqual([0, 1]);
  // Both enemies are 50 away, so the lower id wins although it stands behind the hero; facing does
  // not count yet when casting.
  expect(strike([10100], 'cast')).toEqual([0]);
  expect(strike([10100], 'hit')).toEqual([1]);
});

it('passes over airborne enemies unless the skill reaches them', () => {
  const { fight, ids, strike } = field([1200]);
  const target = fight.scene.findEntityById(ids[0])!;
  // Height and position have to be raised together to keep the body consistent.
  target.need(BattleBodyComponent).airborneHeightMilli = 80000;
  target.need(BattlePositionComponent).yMilli += 80000;
  expect(strike([10200])).toEqual([]);
  // Without equipment the plan has no mechanics, so its chance against airborne targets is 0.
  expect(strike([10500])).toEqual([]);
  expect(strike([10400])).toEqual([0]);
});

it('lets only the player summon with nobody in range', () => {
  // The second argument says whether the player cast the skill.
  expect(skillRequiresTarget(planOf(10800), true)).toBe(false);
  expect(skillRequiresTarget(planOf(10800), false)).toBe(true);
  expect(skillRequiresTarget(planOf(10100), true)).toBe(true);
});
