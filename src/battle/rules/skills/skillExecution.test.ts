/*
 * Checks how skillExecution turns a compiled plan into numbers: modified values, damage requests
 * and the various counts and chances. Plans come from compiling the COMBAT skill table at level 1,
 * and where a case needs operations or mechanics that the table does not supply, they are put into
 * a copy of such a plan. The expected figures are in basis points, 10000 being the whole.
 */
import { describe, expect, it } from 'vitest';
import { COMBAT } from '../../testSkirmish';
import type { SkillMechanic } from '../loadout/build';
import {
  modifiedValue,
  skillAirHitChance,
  skillDamageRequest,
  skillHammerCount,
  skillHitCount,
  skillPierceTargetCount,
} from './skillExecution';
import { compileBattleSkills, type SkillPlan } from './skillPlans';

/**
 * The ids must belong to one active skill and include its root, since the first plan is taken;
 * with two roots that would be the one with the higher id.
 */
const planOf = (...ids: number[]): SkillPlan =>
  compileBattleSkills(
    COMBAT.skills,
    ids.map((id) => ({ id, level: 1 })),
  ).active[0]!;

/**
 * Replaces the whole mechanics list, so the results depend on the given mechanics alone.
 */
const withMechanics = (...mechanics: SkillMechanic[]): SkillPlan => ({ ...planOf(10500), mechanics });

it('lets each modifier work on what the last one left', () => {
  const plan = planOf(10200);
  const ratio = {
    nodeId: 1,
    operation: {
      stage: 'build-cast' as const,
      type: 'modify-cast',
      args: { field: 'castRange', slot: 'a', operation: 'add-ratio', parameter: 5000 },
    },
    values: {},
  };
  // The same ratio twice shows compounding: 300 × 1.5 = 450, then 450 × 1.5 = 675, where adding up
  // the ratios would give 600.
  const twice = { ...plan, operations: [...plan.operations, ratio, ratio] };
  expect(modifiedValue(twice, 'castRange', 300)).toBe(675);
  // Both ratios carry slot a, so asking for slot b skips them and the base comes back.
  expect(modifiedValue(twice, 'castRange', 300, 'b')).toBe(300);
});

describe('damage request', () => {
  it('converts and strengthens the skill, but not what was added to it', () => {
    const leap = planOf(10200, 10210, 10220);
    const fissure = leap.operations.find(({ operation }) => operation.type === 'add-area-damage');
    expect(skillDamageRequest(leap)).toMatchObject({
      damageType: 'lightning',
      skillMultiplierBasisPoints: 18000,
      elementConversionBasisPoints: 10000,
    });
    // As an explicit operation the fissure keeps its own 8000 and stays physical, although the
    // same tree converts the leap to lightning.
    expect(skillDamageRequest(leap, fissure)).toMatchObject({
      damageType: 'physical',
      skillMultiplierBasisPoints: 8000,
      elementConversionBasisPoints: 0,
    });
  });

  it('reads bonuses, ignored defences and airborne targets from the tree', () => {
    expect(skillDamageRequest(planOf(10100, 10150)).skillMultiplierBasisPoints).toBe(18000);
    // The third argument marks the target as airborne, which adds the bonus held by the skill's
    // main damage operation.
    expect(skillDamageRequest(planOf(10400), undefined, true).skillMultiplierBasisPoints).toBe(20000);
    expect(skillDamageRequest(planOf(10700, 10710, 10711))).toMatchObject({
      ignoresDefense: true,
      ignoresBlock: true,
    });
    expect(skillDamageRequest(planOf(10800))).toMatchObject({
      damageType: 'physical',
      skillMultiplierBasisPoints: 10000,
    });
  });
});

it('counts hits, hammers, pierced targets and chances against airborne ones', () => {
  expect([skillHitCount(planOf(10100)), skillHitCount(planOf(10600))]).toEqual([1, 3]);
  // A hit count modifier replaces the count, so 4 is the new total and not an addition to 3.
  expect(skillHitCount(planOf(10600, 10610))).toBe(4);
  const volley = { kind: 'hammer-volley', extraCount: 2, stunDurationMs: 1, buffId: 1201 } as const;
  // One hammer of the skill itself plus 2 from each volley.
  expect(skillHammerCount(withMechanics(volley, volley))).toBe(5);
  const pierce = (extraTargets: number) => ({ kind: 'pierce', extraTargets }) as const;
  // Pierce mechanics do not add up: one target plus the larger extra, 3.
  expect(skillPierceTargetCount(withMechanics(pierce(1), pierce(3)))).toBe(4);
  const airHit = (aggregation: 'sum' | 'maximum', chanceBasisPoints: number) =>
    ({ kind: 'air-hit', slot: 'impact', aggregation, chanceBasisPoints }) as const;
  const chances = [airHit('sum', 1000), airHit('sum', 2000), airHit('maximum', 500), airHit('maximum', 4000)];
  // The sum entries give 1000 + 2000 and the maximum entries give 4000, together 7000.
  expect(skillAirHitChance(withMechanics(...chances), 'impact')).toBe(7000);
  expect(skillAirHitChance(withMechanics(...chances), 'fissure')).toBe(0);
  expect(skillAirHitChance(withMechanics({ kind: 'hammer-air-reach', distance: 9 }), 'impact')).toBe(10000);
});
