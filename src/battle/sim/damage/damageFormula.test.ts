/*
 * Pins the exact numbers of resolveDamage with hits small enough to work out by hand. A case
 * builds two combatant states, lays its own fields over a shared physical hit and sends them
 * through the local resolve, which seeds a fresh generator and counts the draws, so the use of
 * random numbers is checked along with the damage. Other tests cover the level correction policy
 * and the messages that invalid input raises.
 */
import { describe, expect, test } from 'vitest';
import { createCombatAttributes } from '../attributes';
import { SeededBattleRandom } from '../random';
import { resolveDamage } from './damageFormula';
import { createDefaultCombatFormulaPorts, RatioLevelCorrectionPolicy } from './damagePolicies';
import type { CombatantState, DamageRequest } from './damageTypes';

type Values = Record<number, number>;

/**
 * Equal values for attributes 1 and 2, the bounds of the base attack, fix it at 100 whatever is
 * drawn. Attribute 9 is the maximum health, so 500 is half of it. Values given by a case replace
 * these defaults. Object.entries turns the keys into strings, hence the Number.
 */
const side = (values: Values, more: Partial<CombatantState> = {}): CombatantState => ({
  level: 10,
  attributes: createCombatAttributes(
    Object.entries({ 1: 100, 2: 100, 9: 1000, ...values }).map(([id, value]) => ({ id: Number(id), value })),
  ),
  currentHealth: 500,
  currentShield: 0,
  invincible: false,
  healingDisabled: false,
  ...more,
});

/**
 * Against the defender below, 1000 in attribute 25 meets 2000 in attribute 26, which makes a
 * channel multiplier of 10000 + 1000 - 2000 = 9000. Attribute 38 adds its 2000 because the target
 * is an elite.
 */
const attacker = side({ 25: 1000, 38: 2000 }, { outgoingDamageBonusBasisPoints: 1000 });
const defender = side({ 7: 5000, 26: 2000 }, { targetRank: 'elite' });
const hit: DamageRequest = { sourceTag: 'skill', damageType: 'physical', skillMultiplierBasisPoints: 15000 };

/** Also tells how many draws the hit took. */
function resolve(request: object = {}, from: CombatantState = attacker, to: CombatantState = defender) {
  const random = new SeededBattleRandom(1);
  let draws = 0;
  // The bound original goes on producing the numbers; the wrapper set on the instance counts the
  // calls that the generator's other methods make.
  const nextUint32 = random.nextUint32.bind(random);
  random.nextUint32 = () => {
    draws++;
    return nextUint32();
  };
  const given = { ...hit, ...request } as DamageRequest;
  const result = resolveDamage(
    { attacker: from, defender: to, request: given },
    createDefaultCombatFormulaPorts(random),
  );
  return { ...result, draws };
}

/**
 * The undefined has to be spelled out: spread over the shared hit, it wipes out the multiplier
 * that would otherwise stay in the request.
 */
const raw = { sourceTag: 'effect', rawDamage: 150, skillMultiplierBasisPoints: undefined };
const reflected = { sourceTag: 'reflected', directDamage: 50, skillMultiplierBasisPoints: undefined };
const with_ = (state: CombatantState, more: Partial<CombatantState>): CombatantState => ({
  ...state,
  ...more,
});

describe('resolveDamage', () => {
  // The defence halves 150 to 75, times 0.9 gives 67.5 and so 67, times 1.2 gives 80.4 and so 80,
  // times 1.1 gives 88. Rounding only at the end would give 89. The shield takes 30 and health the
  // other 58, which leaves 442 of 500.
  test('works through defence, resistance, rank and bonuses, each rounded down', () => {
    expect(resolve({}, attacker, with_(defender, { currentShield: 30 }))).toMatchObject({
      outcome: 'applied',
      baseAttack: 100,
      damageAfterSkill: 150,
      damageAfterDefense: 75,
      channelMultiplierBasisPoints: 9000,
      damageAfterChannelModifiers: 67,
      targetRankMultiplierBasisPoints: 12000,
      finalDamage: 88,
      shieldDamage: 30,
      healthDamage: 58,
      appliedDamage: 88,
      defenderHealthAfter: 442,
      defenderShieldAfter: 0,
    });
  });

  // A tenth of 100 would heal 10, but only 5 are missing to the full 1000.
  const stealing = side({ 23: 1000 }, { currentHealth: 995 });
  // A hit of 88 goes back at a fifth, 17.6 rounded down to 17, the part taken by the shield
  // included.
  const thorny = side({ 12: 2000 }, { currentShield: 30 });
  const blocking = side({ 19: 10000 }, { blockReflectionBasisPoints: 5000 });
  const resistant = with_(defender, { incomingDamageReductionBasisPoints: 10000 });
  // The hit would have dealt 88, and 3000 basis points of that are 26.4, so 26.
  const guarded = with_(defender, { invincible: true, arcaneImmunityReflectionBasisPoints: 3000 });

  // The draw counts show which rolls cost a random number: the base attack takes one, while a
  // fixed base attack and chances of 0 or 10000 take none. The fire case adds 30 % of the base of
  // 100 to the attribute of 40. In the maximum health case a tenth of 1000 would be 100, but half
  // of the base attack caps it at 50. The execution takes the 412 that a hit of 88 left of 500.
  test.each<[string, object, CombatantState, CombatantState, object]>([
    [
      'critical damage',
      { forceCritical: true },
      side({ 17: 5000, 25: 1000, 38: 2000 }, { outgoingDamageBonusBasisPoints: 1000 }),
      defender,
      { critical: true, damageAfterCritical: 100, finalDamage: 132, draws: 1 },
    ],
    [
      'fire past defence, with the element of the attacker',
      {
        damageType: 'fire',
        fixedBaseAttack: 100,
        skillMultiplierBasisPoints: 10000,
        elementConversionBasisPoints: 3000,
      },
      side({ 3: 40 }),
      defender,
      { damageBeforeChannelModifiers: 70, damageAfterDefense: 70, draws: 0 },
    ],
    ['a raw amount without a draw', raw, attacker, defender, { baseAttack: 0, finalDamage: 88, draws: 0 }],
    ['a raw amount of 0', { ...raw, rawDamage: 0 }, attacker, defender, { outcome: 'no-damage' }],
    ['nothing through a full reduction', {}, attacker, resistant, { outcome: 'applied', finalDamage: 0 }],
    [
      'a dead target',
      {},
      attacker,
      with_(defender, { currentHealth: 0 }),
      { outcome: 'target-dead', draws: 0 },
    ],
    [
      'a certain miss without a draw',
      { missChanceBasisPoints: 10000 },
      attacker,
      defender,
      { outcome: 'missed', draws: 0 },
    ],
    [
      'an immune target',
      {},
      attacker,
      with_(defender, { immuneDamageTypes: ['physical'] }),
      { outcome: 'immune' },
    ],
    [
      'an invincible target that throws back what it would have taken',
      {},
      attacker,
      guarded,
      { outcome: 'invincible', finalDamage: 0, arcaneReflectedDamage: 26, draws: 1 },
    ],
    [
      'a block, after the critical roll',
      { canCritical: true, canBlock: true },
      side({ 15: 10000 }),
      blocking,
      { outcome: 'blocked', critical: false, finalDamage: 0, reflectedDamage: 50, defenderHealthAfter: 500 },
    ],
    [
      'an execution',
      { executionChances: [0, 10000] },
      attacker,
      defender,
      {
        executed: true,
        executionDamage: 412,
        healthDamage: 500,
        finalDamage: 500,
        defenderHealthAfter: 0,
        draws: 1,
      },
    ],
    [
      'extra damage from the maximum health',
      {
        skillMultiplierBasisPoints: 10000,
        maximumHealthDamage: [
          { healthBasisPoints: 1000, baseDamageCapBasisPoints: 5000, criticalOnly: false },
        ],
      },
      side({}),
      side({}),
      { maximumHealthExtraDamage: 50, finalDamage: 150 },
    ],
    [
      'extra damage by chance',
      { skillMultiplierBasisPoints: 10000, extraDirectDamage: [{ chance: 10000, basisPoints: 2500 }] },
      side({}),
      side({}),
      { extraDirectDamage: 25, finalDamage: 125, draws: 1 },
    ],
    [
      'life stolen up to full health',
      { sourceTag: 'normal-attack', skillMultiplierBasisPoints: 10000 },
      stealing,
      side({}),
      { lifeStealBaseDamage: 100, lifeStealHealing: 5, attackerHealthAfter: 1000 },
    ],
    [
      'thorns',
      { skillMultiplierBasisPoints: 8800 },
      side({}),
      thorny,
      { shieldDamage: 30, reflectedDamage: 17 },
    ],
    [
      'reflected damage, reduced and not reflected again',
      reflected,
      attacker,
      with_(thorny, { incomingDamageReductionBasisPoints: 2000 }),
      { finalDamage: 40, shieldDamage: 30, healthDamage: 10, reflectedDamage: 0, draws: 0 },
    ],
    [
      'arcane reflection past shield and immunity',
      { ...reflected, directDamage: 700, arcaneImmunityReflection: true },
      attacker,
      with_(thorny, { immuneDamageTypes: ['physical'] }),
      { outcome: 'applied', healthDamage: 500, overkillDamage: 200, defenderShieldAfter: 30 },
    ],
  ])('%s', (_, request, from, to, expected) => {
    expect(resolve(request, from, to)).toMatchObject(expected);
  });

  test('a converted normal attack takes the element', () => {
    // Half of the 100 plus the 10 of attribute 4 makes the 60 expected below.
    const frosty = side({ 4: 10 }, { basicConversion: { damageType: 'frost', basisPoints: 5000 } });
    const request = { sourceTag: 'normal-attack', skillMultiplierBasisPoints: 10000 };
    expect(resolve(request, frosty)).toMatchObject({ damageType: 'frost', damageBeforeChannelModifiers: 60 });
    // The shared hit is a skill, so the conversion leaves its type alone.
    expect(resolve({}, frosty)).toMatchObject({ damageType: 'physical' });
    const physical = with_(frosty, { basicConversion: { damageType: 'physical', basisPoints: 5000 } });
    expect(() => resolve(request, physical)).toThrow('basicConversion requires an elemental channel');
  });

  test('an attack may vary by more than one draw can tell', () => {
    // The bounds lie further apart than the 2^32 values of one draw, yet the roll must not take a
    // second one.
    const giant = side({ 1: 1e9, 2: 9e12 });
    const { baseAttack, draws } = resolve({}, giant);
    expect(draws).toBe(1);
    expect(baseAttack).toBeGreaterThanOrEqual(1e9);
    expect(baseAttack).toBeLessThanOrEqual(9e12);
  });

  test('a level above the attacker lowers the damage, rounded towards zero', () => {
    // The policy gives the level difference over the sum of both: 20 of 40 is 5000, and -1 of 21
    // is -476.19, which becomes -476 where rounding down would give -477.
    const correct = (attackerLevel: number, defenderLevel: number) =>
      new RatioLevelCorrectionPolicy().resolveBasisPoints({ attackerLevel, defenderLevel });
    expect([correct(10, 30), correct(30, 10), correct(11, 10)]).toEqual([5000, -5000, -476]);
  });

  // The states and the hit are valid before the changes of a row, so the error can come only from
  // the one rule that the row breaks.
  test.each<[string, object, Partial<CombatantState>, Partial<CombatantState>]>([
    ['attacker.level must be positive', {}, { level: 0 }, {}],
    ['defender.targetRank is invalid', {}, {}, { targetRank: 'king' as never }],
    ['attacker.currentShield must be a non-negative safe integer', {}, { currentShield: -1 }, {}],
    ['defender.currentHealth exceeds health attribute', {}, {}, { currentHealth: 1001 }],
    ['directDamage must be a non-negative safe integer', { ...reflected, directDamage: 0.5 }, {}, {}],
    ['Pre-channel damage must be an effect', { ...raw, sourceTag: 'skill' }, {}, {}],
    ['request.sourceTag is invalid', { sourceTag: 'magic' }, {}, {}],
    [
      'skillMultiplierBasisPoints must be a non-negative safe integer',
      { skillMultiplierBasisPoints: -1 },
      {},
      {},
    ],
    ['extra damage chance exceeds 100%', { extraDirectDamage: [{ chance: 10001, basisPoints: 0 }] }, {}, {}],
    ['execution chance exceeds 100%', { executionChances: [10001] }, {}, {}],
    ['skill life steal chance exceeds 100%', { skillLifeStealChanceBasisPoints: 10001 }, {}, {}],
    ['missChanceBasisPoints must be a safe integer', { missChanceBasisPoints: 0.5 }, {}, {}],
    ['triggersLifeSteal must be a boolean', { triggersLifeSteal: 1 }, {}, {}],
    ['forceCritical must be boolean', { forceCritical: 1 }, {}, {}],
  ])('%s', (text, request, from, to) => {
    expect(() => resolve(request, with_(attacker, from), with_(defender, to))).toThrow(text);
  });
});
