/*
 * Pins the distance, hit and leap rules to worked numbers. Bodies come from bodyAt, which turns
 * world units into the thousandths that the components hold, and most tests put two of them at a
 * touching distance and then one unit further. The leap plan and the step clamp are given plain
 * numbers instead, without that conversion.
 */
import { describe, expect, test } from 'vitest';
import { EntityScene } from '../../engine/entities';
import { BattleBodyComponent, BattlePositionComponent, type Facing } from './components';
import {
  areaHit,
  attackReachMilli,
  bodyGapMilli,
  clampBattleStep,
  clearLeapLandingX,
  groundMeleeHit,
  leapLandingPlan,
  sweptHitFraction,
} from './geometry';

const scene = new EntityScene('test');

/** A body of 60 × 100 units; lengths here are world units. */
function bodyAt(x: number, { height = 0, facing = 1 as Facing, previousX = x } = {}) {
  const entity = scene.createEntity('body');
  entity.add(new BattlePositionComponent(x * 1000, height * 1000, facing));
  const body = entity.add(new BattleBodyComponent(0));
  body.airborneHeightMilli = height * 1000;
  // Equal to x unless a test says otherwise, so a body counts as standing still during the sweep.
  body.previousXMilli = previousX * 1000;
  body.previousYMilli = height * 1000;
  return entity;
}

describe('reach', () => {
  test('counts from body to body', () => {
    expect(bodyGapMilli(bodyAt(0), bodyAt(50))).toBe(0);
    // Half of each 60-unit body comes off the distance: 100 - 30 - 30 = 40 units.
    expect(bodyGapMilli(bodyAt(100), bodyAt(0))).toBe(40000);
    // The reach is what is left after one body width of 60 units; a range of 0 gives -1.
    expect([60000, 100000, 0].map(attackReachMilli)).toEqual([0, 40000, -1]);
  });

  test('a melee hit needs both on the ground and the target in front', () => {
    const attacker = bodyAt(0);
    expect(groundMeleeHit(attacker, bodyAt(60), 0)).toBe(true);
    expect(groundMeleeHit(attacker, bodyAt(61), 0)).toBe(false);
    expect(groundMeleeHit(attacker, bodyAt(-60), 0)).toBe(false);
    expect(groundMeleeHit(attacker, bodyAt(-60), 0, false)).toBe(true);
    expect(groundMeleeHit(attacker, bodyAt(60, { height: 10 }), 0)).toBe(false);
    // The bodies touch, but a gap of 0 is still more than a reach of -1.
    expect(groundMeleeHit(attacker, bodyAt(60), attackReachMilli(0))).toBe(false);
  });

  test('an area strikes whoever touches it, the airborne only when asked', () => {
    const flying = bodyAt(130, { height: 50 });
    // The area spans 200 units around 0 and ends at 100, just where the body at 130 begins. At 131
    // one unit is missing.
    expect(areaHit(bodyAt(130), 0, 0, 200000, 100000)).toBe(true);
    expect(areaHit(bodyAt(131), 0, 0, 200000, 100000)).toBe(false);
    expect(areaHit(flying, 0, 0, 200000, 100000)).toBe(false);
    expect(areaHit(flying, 0, 0, 200000, 100000, false)).toBe(true);
  });
});

describe('sweptHitFraction', () => {
  const sweep = (target: ReturnType<typeof bodyAt>, from: number, to: number) =>
    sweptHitFraction(target, from * 1000, 50000, to * 1000, 50000, 20000, 20000);

  test('finds where a moving box first meets a body', () => {
    // The body's near edge is at 140 - 30 = 110. The box, 10 units to each side, touches it with
    // its centre at 100, half of the way to 200.
    expect(sweep(bodyAt(140), 0, 200)).toBe(0.5);
    expect(sweep(bodyAt(20), 0, 200)).toBe(0);
    expect(sweep(bodyAt(300), 0, 200)).toBeUndefined();
    expect(sweep(bodyAt(100), 0, 0)).toBeUndefined();
  });

  test('reckons with the way of the body itself', () => {
    // The box rests with its edge at 110. The body comes from 200 and touches at 140, after 60 of
    // its 200 units.
    expect(sweep(bodyAt(0, { previousX: 200 }), 100, 100)).toBeCloseTo(0.3);
  });
});

describe('leaps', () => {
  test('land short of the target, never behind the caster', () => {
    const plan = (targetX: number, facing: Facing) =>
      leapLandingPlan(0, targetX, 30, 30, 40, 500, facing, true);
    // 300 less two half bodies of 30 and a gap of 40 is 200. The facing turns towards the target.
    expect(plan(300, -1)).toEqual({ xMilli: 200, impactXMilli: 300, facing: 1 });
    // 80 - 100 would lie behind the caster, so the landing stays at 0.
    expect(plan(80, 1).xMilli).toBe(0);
    expect(plan(0, -1)).toMatchObject({ facing: -1 });
  });

  test('find a spot between caster and target that nobody stands on', () => {
    const land = (others: number[]) =>
      clearLeapLandingX(
        bodyAt(0),
        others.map((x) => bodyAt(x)),
        400000,
        0,
        40000,
        1000000,
        1,
      );
    expect(land([])).toBe(400000);
    expect(land([400])).toBe(300000);
    // Each blocker pushes the landing back by a body and a gap, 100 units: 400 gives 300, which is
    // too near 320, and that gives 220.
    expect(land([400, 320])).toBe(220000);
    // With gaps there is no room, without them there is.
    expect(land([360, 240, 150, 60])).toBe(300000);
    // Bodies stand shoulder to shoulder down to 30, so the caster's own spot is what remains.
    expect(land([390, 330, 270, 210, 150, 90, 30])).toBe(0);
  });
});

test('a step from outside the world leads in, never further out', () => {
  // The result may still lie outside the world, as long as it is nearer than the start.
  expect(clampBattleStep(-50, -20, 100, false)).toBe(-20);
  expect(clampBattleStep(-50, -80, 100, false)).toBe(-50);
  expect(clampBattleStep(90, 120, 100, false)).toBe(100);
  expect(clampBattleStep(90, 120, 100, true)).toBe(120);
});
