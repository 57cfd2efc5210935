/*
 * Checks how buffs are taken on, stacked, timed, refused and dispelled on a simulated actor, and
 * what they do to its attributes and health. Most cases build a scene, apply buffs through the
 * skirmish, sometimes let it run for some ticks, and then compare the held instances, the recorded
 * events or the actor's values. Some cases also compare the state of the random source, because
 * one draw too many or too few would shift the results of later draws.
 */
import { describe, expect, it } from 'vitest';
import { CombatAttributeId } from '../../sim/attributes';
import { BattleActorComponent, BattleHealthComponent, BattleMovementComponent } from '../../sim/components';
import { SeededBattleRandom } from '../../sim/random';
import { COMBAT, healthOf, Skirmish } from '../../testSkirmish';
import { combatantState } from '../combatantState';
import { BattleConditionsComponent } from '../reactions/conditionComponents';
import { rebuildBuffAttributes } from './buffAttributes';
import { type BattleBuffInstance, BattleBuffsComponent } from './buffComponents';
import { ARCANE_DOT_POLICY } from './buffPolicies';
import { actionBlocked, addBattleBuff, dispelBattleDebuffs } from './buffs';

const [BLEEDING, STUN, SLOW, VULNERABLE, NO_HEALING, HEALTH_BONUS, IMMUNE] = [
  1101, 1201, 1301, 1401, 1501, 2101, 2401,
];

const scene = (effects?: Parameters<Skirmish['hero']>[1]) => {
  const fight = new Skirmish().record('buff/applied', 'buff/removed', 'combat/damaged', 'combat/healed');
  const hero = fight.hero(500, effects);
  // A function and not a stored array, because each change puts a new array into the component and
  // a stored one would go stale.
  const held = () => hero.need(BattleBuffsComponent).instances;
  return { fight, hero, held };
};

/**
 * Periodic damage is queued only for a buff that carries a source snapshot, so the bleeding below
 * needs one.
 */
const SOURCE = combatantState(new Skirmish().hero(0));

/**
 * With these defaults damage falls due at ticks 30, 60, 90 and so on, up to and including the end
 * of the duration.
 */
const bleeding = (
  duration: number,
  given: Partial<BattleBuffInstance> = {},
): Partial<BattleBuffInstance> => ({
  expiresAt: duration,
  unroundedDurationTicks: duration,
  nextTick: 30,
  intervalTicks: 30,
  rawDamage: 10,
  damageType: 'physical',
  sourceSnapshot: SOURCE,
  ...given,
});

describe('stacking', () => {
  // The held control has strength 8 and ends at 30. Strength decides first: 5 is refused and 9
  // takes over with its own, earlier end at 20. Only at equal strength are the ends compared, and
  // the later one stays.
  it.each([
    ['a weaker control', 5, 20, [{ strength: 8, expiresAt: 30 }]],
    ['an equal one that ends earlier', 8, 20, [{ strength: 8, expiresAt: 30 }]],
    ['an equal one that ends later', 8, 40, [{ strength: 8, expiresAt: 40 }]],
    ['a stronger one', 9, 20, [{ strength: 9, expiresAt: 20 }]],
  ])('meets a held control with %s', (_, strength, expiresAt, left) => {
    const { fight, hero, held } = scene();
    fight.buff(hero, STUN, { strength: 8, expiresAt: 30 });
    fight.buff(hero, STUN, { strength, expiresAt });
    expect(held()).toMatchObject(left);
    // A buff that is replaced by its successor is reported as applied again, not as removed.
    expect(fight.log.some(({ type }) => type === 'buff/removed')).toBe(false);
  });

  it('lets every skill hit bleed for itself, but one arcane only once', () => {
    const { fight, hero, held } = scene();
    fight.buff(hero, BLEEDING, bleeding(90, { runtimeName: 'a' }));
    fight.buff(hero, BLEEDING, bleeding(90, { runtimeName: 'b' }));
    expect(held()).toHaveLength(2);
    // The policy given here overrides the one that belongs to the buff's behavior, and source and
    // node are the same for both hits.
    const arcane = { policy: ARCANE_DOT_POLICY, sourceId: 7, nodeId: 102 };
    fight.buff(hero, BLEEDING, bleeding(90, arcane));
    fight.buff(hero, BLEEDING, bleeding(120, arcane));
    // The second arcane hit would have ended at 120. It is refused outright, so it does not
    // lengthen the first one either.
    expect(held().map(({ expiresAt }) => expiresAt)).toEqual([90, 90, 90]);
  });

  it('holds 128 buffs, and then only takes what replaces one of them', () => {
    const { fight, hero, held } = scene();
    // Different runtime names keep the instances apart, so the last two of the 130 find the list
    // full.
    for (let index = 0; index < 130; index++)
      fight.buff(hero, BLEEDING, bleeding(90, { runtimeName: `${index}` }));
    // No held buff has this id, so there is nothing to replace in the full list and it is refused.
    fight.buff(hero, HEALTH_BONUS, { strength: 100 });
    expect(held()).toHaveLength(128);
    // Frees one place: the bonus of 100 fills it as number 128, and the bonus of 200 then gets in
    // by replacing it.
    hero.need(BattleBuffsComponent).instances = held().slice(1);
    fight.buff(hero, HEALTH_BONUS, { strength: 100 });
    fight.buff(hero, HEALTH_BONUS, { strength: 200 });
    expect(held()).toHaveLength(128);
    // A replacement goes to the end of the list, not to the place of the one it replaces.
    expect(held().at(-1)).toMatchObject({ strength: 200 });
  });
});

describe('refusals', () => {
  const negativeImmunity = (chance: number) => ({ arcaneLinkedEffects: { negativeImmunityChance: chance } });

  it('wards off by status, by immunity and by chance, drawing only for a real chance', () => {
    const { fight, hero, held } = scene({
      effects: [{ kind: 'immunity', category: 'status', value: 'stunned' }],
    });
    const { random } = fight.context.formulaPorts;
    const before = random.state;
    fight.buff(hero, STUN, { expiresAt: 30 });
    expect(held()).toHaveLength(0);
    // A chance of 10000 is certain, so the slow after it is refused without a draw.
    fight.buff(hero, HEALTH_BONUS, negativeImmunity(10000));
    fight.buff(hero, SLOW, { strength: 100, expiresAt: 30 });
    expect(held()).toHaveLength(1);
    expect(random.state).toBe(before);
    // The bonus with 5000 has to replace the one with 10000. If both were held, the higher chance
    // would count and nothing would be drawn.
    fight.buff(hero, HEALTH_BONUS, negativeImmunity(5000));
    fight.buff(hero, SLOW, { strength: 100, expiresAt: 30 });
    expect(random.state).not.toBe(before);
    // Borrows the remaining fields of a held instance, so that the buff can be handed over
    // directly and without a random source.
    const slow = { ...held()[0]!, config: COMBAT.buffs[SLOW]! };
    expect(() => addBattleBuff(hero, slow, fight.events)).toThrow('概率负面免疫需要战斗随机源');
    fight.buff(hero, IMMUNE);
    // Drops the bonus with its chance, and the slow in case the roll let it in. What refuses the
    // next slow is then the immunity buff alone.
    hero.need(BattleBuffsComponent).instances = held().filter(({ config }) => config.id === IMMUNE);
    fight.buff(hero, SLOW, { strength: 100, expiresAt: 30 });
    expect(held()).toHaveLength(1);
  });

  // A reduction of 10000 leaves 0 of the 30 ticks, so the first stun is refused. The second has no
  // end to shorten and is taken whole.
  it('leaves nothing of a buff whose whole duration is taken away, unless it is permanent', () => {
    const { fight, hero, held } = scene({
      effects: [
        {
          kind: 'received-buff-duration',
          reduction: { selector: 'benefit-type', value: 1, reductionBasisPoints: 10000 },
        },
      ],
    });
    fight.buff(hero, STUN, { expiresAt: 30 });
    expect(held()).toHaveLength(0);
    fight.buff(hero, STUN);
    expect(held()).toHaveLength(1);
  });
});

describe('damage over time', () => {
  // Without a reduction the damage at 90 still lands, because damage is queued before the expiry
  // of the same tick. With 56 the duration is 90 * 9944 / 10000 = 89.496, so 90 is too late for
  // damage but is the expiry tick. With 2000 it is 72.
  it.each([
    [0, [30, 60, 90], 90],
    // The end lies just before the last tick, and is rounded up only for the expiry.
    [56, [30, 60], 90],
    [2000, [30, 60], 72],
  ])('with a duration shortened by %i basis points', (reductionBasisPoints, damaged, removed) => {
    const { fight, hero } = scene({
      effects: [
        {
          kind: 'received-buff-duration',
          reduction: { selector: 'buff-id', value: BLEEDING, reductionBasisPoints },
        },
      ],
    });
    fight.buff(hero, BLEEDING, bleeding(90));
    fight.run(100);
    const ticksOf = (type: string) =>
      fight.log.filter((event) => event.type === type).map(({ tick }) => tick);
    expect(ticksOf('combat/damaged')).toEqual(damaged);
    expect(ticksOf('buff/removed')).toEqual([removed]);
    expect(healthOf(hero)).toBe(1000 - 10 * damaged.length);
  });
});

describe('attributes', () => {
  it('adds up percentages, counts the strongest slow, and never heals by raising the maximum', () => {
    const { fight, hero } = scene({ attributes: { [CombatAttributeId.MovementSpeed]: 333 } });
    const health = hero.need(BattleHealthComponent);
    fight.buff(hero, HEALTH_BONUS, { strength: 1000, expiresAt: 10 });
    expect([health.currentHealth, health.maxHealth]).toEqual([1000, 1100]);
    // Lies between the plain maximum of 1000 and the raised one of 1100, so that the end of the
    // bonus has something to cut off.
    health.currentHealth = 1050;
    fight.buff(hero, SLOW, { strength: 3000, expiresAt: 5, runtimeName: 'a' });
    // A slow of 3000 leaves 70 % of 333, which is 233.1 and becomes 233.
    expect(hero.need(BattleMovementComponent).speedUnitsPerSecond).toBe(233);
    fight.run(10);
    expect([health.currentHealth, health.maxHealth]).toEqual([1000, 1000]);
    expect(hero.need(BattleMovementComponent).speedUnitsPerSecond).toBe(333);
  });

  it('keeps a raised minimum attack at the maximum and chances at 100 %', () => {
    const { hero } = scene();
    // Sets the attributes of the conditions directly, so the rebuild has to be called by hand. It
    // also shows that the rebuild reads conditions as well as buffs.
    hero.add(new BattleConditionsComponent([], [])).attributes = [
      { attributeId: CombatAttributeId.MinimumAttack, mode: 'percent', value: 5000 },
      { attributeId: CombatAttributeId.BlockChance, mode: 'flat', value: 12000 },
    ];
    rebuildBuffAttributes(hero);
    const { attributes } = hero.need(BattleActorComponent);
    expect(attributes[CombatAttributeId.MinimumAttack]).toBe(100);
    expect(attributes[CombatAttributeId.BlockChance]).toBe(10000);
  });
});

it('regenerates once a second, unless healing is prohibited', () => {
  const { fight, hero } = scene({ attributes: { [CombatAttributeId.HealthRegenPerSecond]: 7 } });
  hero.need(BattleHealthComponent).currentHealth = 500;
  // A second has 30 ticks here, so 60 ticks restore 2 * 7 and health ends at 514. The later 60
  // ticks add nothing, as the prohibition lasts until 200.
  fight.run(60);
  expect(fight.log.map(({ tick, payload }) => [tick, payload.amount])).toEqual([
    [30, 7],
    [60, 7],
  ]);
  fight.buff(hero, NO_HEALING, { expiresAt: 200 });
  fight.run(60);
  expect(healthOf(hero)).toBe(514);
});

it('counts the worst vulnerability and blocks what a control names', () => {
  const { fight, hero } = scene();
  fight.buff(hero, VULNERABLE, { strength: 1500, expiresAt: 30 });
  fight.buff(hero, STUN, {
    expiresAt: 30,
    blockedActions: ['skill'],
    arcaneLinkedEffects: { incomingDamageBonus: 900 },
  });
  // The buff's 1500 and the 900 linked to the stun do not add up to 2400; the larger one counts.
  expect(combatantState(hero).incomingDamageBonusBasisPoints).toBe(1500);
  expect([actionBlocked(hero, 'skill'), actionBlocked(hero, 'movement')]).toEqual([true, false]);
});

it('dispels negative buffs only, drawing for all of them', () => {
  const { fight, hero, held } = scene();
  for (const id of [STUN, SLOW, VULNERABLE]) fight.buff(hero, id, { expiresAt: 30 });
  fight.buff(hero, HEALTH_BONUS, { strength: 100 });
  const random = new SeededBattleRandom(5);
  const twin = new SeededBattleRandom(5);
  expect(dispelBattleDebuffs(hero, 9, random, fight.events)).toBe(3);
  expect(held().map(({ config }) => config.id)).toEqual([HEALTH_BONUS]);
  // The three negative buffs take two draws, over 0 to 2 and over 0 to 1. The health bonus is left
  // out before the shuffle, otherwise a third draw would be needed.
  twin.nextIntInclusive(0, 2);
  twin.nextIntInclusive(0, 1);
  expect(random.state).toBe(twin.state);
});
