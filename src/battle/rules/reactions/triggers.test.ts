/*
 * Exercises reactive rules by putting damage straight into the queue of a small two-fighter battle
 * and running ticks, so that no attack timing or targeting gets in the way. `rule` and `having`
 * turn one effect into a fighter's options, and `Duel` queues the hits and reads back the recorded
 * events. The figures rest on a plain swing of 100 damage, fighters with 1000 health and 30 ticks
 * a second. Several cases also compare the state of the random generator, because a rule that
 * draws a number needlessly would shift the later rolls of a battle.
 */
import { describe, expect, it } from 'vitest';
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId } from '../../sim/attributes';
import {
  BattleActorComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattleWaveMemberComponent,
} from '../../sim/components';
import type { DamageRequest } from '../../sim/damage/damageTypes';
import type { PendingDamage } from '../../sim/tickContext';
import { COMBAT, type FighterOptions, healthOf, Skirmish, SWING, xOf } from '../../testSkirmish';
import { testActor } from '../../testStage';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import {
  BattleBuildComponent,
  type BattleRule,
  BattleShieldsComponent,
  type TriggerEffect,
} from '../loadout/build';
import { compileBattleSkills } from '../skills/skillPlans';

/**
 * Without overrides the rule is certain to fire and has no cooldown. `more` is spread last, so it
 * can replace any field, and a second rule on the same fighter is given its own id that way.
 */
const rule = (
  event: BattleRule['event'],
  effect: TriggerEffect,
  more: Partial<BattleRule> = {},
): BattleRule => ({
  id: 'a',
  event,
  chanceBasisPoints: 10000,
  cooldownMs: 0,
  effects: [effect],
  ...more,
});
const having = (...rules: BattleRule[]): FighterOptions => ({
  effects: rules.map((given) => ({ kind: 'trigger', rule: given })),
});

/**
 * 100 basis points of 1000 health, so each firing heals 10.
 */
const HEAL = { kind: 'heal', maxHealthBasisPoints: 100, target: 'self' } as const;

class Duel extends Skirmish {
  readonly one: Entity;
  readonly other: Entity;

  constructor(hero: FighterOptions, enemy: FighterOptions = {}, options = {}) {
    super(options);
    this.record('combat/damaged', 'combat/healed', 'combat/teleported');
    this.one = this.hero(500, hero);
    this.other = this.enemy(550, enemy);
  }

  /**
   * Nothing is resolved until `run` is called, so several hits can be queued for one tick.
   */
  queue(request: DamageRequest = SWING, more: Partial<PendingDamage> = {}, from = this.one, to = this.other) {
    this.context.pendingDamage.push({ sourceEntityId: from.id, targetEntityId: to.id, request, ...more });
  }
  /**
   * The enemy strikes the hero for a chosen amount, and one tick passes.
   */
  suffer(damage: number) {
    this.queue({ ...SWING, fixedBaseAttack: damage }, {}, this.other, this.one);
    this.run();
  }
  told(type: string) {
    return this.log.filter((entry) => entry.type === type).map(({ payload }) => payload);
  }
}

const shieldOf = (entity: Entity) => entity.need(BattleHealthComponent).currentShield;
const wound = (entity: Entity, health: number) => {
  entity.need(BattleHealthComponent).currentHealth = health;
};

describe('what fires a rule', () => {
  const arcane = { ...compileBattleSkills(COMBAT.skills, [{ id: 10100, level: 1 }]).active[0]! };
  // Both spreads make copies, so marking the skill as arcane does not reach the shared
  // configuration.
  arcane.config = { ...arcane.config, nodeType: 'arcane' };
  const poison = { sourceTag: 'effect', damageType: 'poison', rawDamage: 5 } as const;
  const asSkill = { ...SWING, sourceTag: 'skill' } as const;

  // The hero stands at 500 of 1000 health, exactly 5000 basis points. The comparison is strict, so
  // a limit of 5000 does not fire and 5001 does. Depth 4 is likewise the first that is refused.
  it.each<
    [fires: number, what: string, more: Partial<BattleRule>, request: DamageRequest, Partial<PendingDamage>]
  >([
    [1, 'a basic attack', {}, SWING, {}],
    [1, 'a skill', {}, asSkill, {}],
    [0, 'a skill for a rule of basic attacks', { sources: ['normal-attack'] }, asSkill, {}],
    [0, 'periodic damage', {}, poison, {}],
    [0, 'an arcane', {}, asSkill, { skill: arcane }],
    [1, 'an arcane where allowed', { allowArcane: true }, asSkill, { skill: arcane }],
    [1, 'the third follow-up', {}, SWING, { procDepth: 3 }],
    [0, 'the fourth follow-up', {}, SWING, { procDepth: 4 }],
    [0, 'full health for a rule of the wounded', { selfHealthBelowBasisPoints: 5000 }, SWING, {}],
    [1, 'low health', { selfHealthBelowBasisPoints: 5001 }, SWING, {}],
    [0, 'a target without the status', { targetStatus: 'stunned' }, SWING, {}],
    [0, 'no chance', { chanceBasisPoints: 0 }, SWING, {}],
  ])('%i: %s', (fires, _what, more, request, hit) => {
    const duel = new Duel(having(rule('hit', HEAL, more)));
    wound(duel.one, 500);
    const { state } = duel.context.formulaPorts.random;
    duel.queue(request, hit);
    duel.run();
    expect(duel.told('combat/healed')).toHaveLength(fires);
    // A chance of 0 and a chance of 10000 are both settled without a draw, so the generator stands
    // still whether or not the rule fires.
    expect(duel.context.formulaPorts.random.state).toBe(state);
  });

  // At 495 both rules qualify. The first heals 10, and at 505 the second no longer does; were both
  // judged beforehand, the result would be 515.
  it('is looked at after the effects of the rule before', () => {
    const below = { selfHealthBelowBasisPoints: 5000 };
    const duel = new Duel(having(rule('hit', HEAL, below), rule('hit', HEAL, { ...below, id: 'b' })));
    wound(duel.one, 495);
    duel.queue();
    duel.run();
    expect(healthOf(duel.one)).toBe(505);
  });

  it('waits for the cooldown, and for the next tick after 128 firings', () => {
    // Four ticks of 130 hits deal 52000 damage, which this target survives, so hits keep landing
    // to the end.
    const target = { attributes: { [CombatAttributeId.Health]: 100000 } };
    // One point per firing takes the hero from 1 to 513 after 512 heals, well short of full
    // health.
    const tireless = new Duel(having(rule('hit', { ...HEAL, maxHealthBasisPoints: 10 })), target);
    wound(tireless.one, 1);
    // 100 ms are 3 ticks, so a rule that fired at tick 1 is ready again at tick 4.
    const resting = new Duel(having(rule('hit', HEAL, { cooldownMs: 100 })), target);
    wound(resting.one, 1);
    for (const duel of [tireless, resting])
      for (let tick = 0; tick < 4; tick++) {
        // Two hits more than the 128 firings a tick allows. The surplus hits still land but fire
        // nothing, and the allowance is full again in the next tick.
        for (let count = 0; count < 130; count++) duel.queue();
        duel.run();
      }
    expect(tireless.told('combat/healed')).toHaveLength(4 * 128);
    expect(resting.log.filter(({ type }) => type === 'combat/healed').map(({ tick }) => tick)).toEqual([
      1, 4,
    ]);
  });
});

// The defence and the certain block are both ignored and the bonus adds a quarter: 100 becomes
// 125, leaving 875 of 1000.
it('changes a hit before it lands, and only that hit', () => {
  const duel = new Duel(
    having(
      rule('before-damage', { kind: 'ignore-defense' }),
      rule('before-damage', { kind: 'ignore-block' }, { id: 'b' }),
      rule('before-damage', { kind: 'damage-bonus', basisPoints: 2500 }, { id: 'c' }),
    ),
    { attributes: { [CombatAttributeId.Defense]: 5000, [CombatAttributeId.BlockChance]: 10000 } },
  );
  duel.queue({ ...SWING, canBlock: true });
  duel.run();
  expect(healthOf(duel.other)).toBe(875);
  // The rules must work on a copy of the request, since the same object serves many hits.
  expect(SWING).not.toHaveProperty('ignoresDefense');
});

// Half of 100 is 50, once from the hero's hit rule and once from the enemy's hurt rule. Both carry
// the source tag 'effect', which rules do not accept by default, so the chain ends there.
it('damage of a rule lands in the same tick and fires nothing itself', () => {
  const blast = { kind: 'damage', damageType: 'physical', multiplierBasisPoints: 5000 } as const;
  const duel = new Duel(having(rule('hit', blast)), having(rule('hurt', blast)));
  duel.queue();
  duel.run();
  expect(duel.told('combat/damaged').map(({ amount, sourceTag }) => [amount, sourceTag])).toEqual([
    [100, 'normal-attack'],
    [50, 'effect'],
    [50, 'effect'],
  ]);
});

// Applied at tick 1, the burn first hurts at 1 + 30 = 31 and expires at 1 + 60 = 61. The damage
// type is not in the effect but comes with the buff.
it('buffs the opponent unless told otherwise, with the channel of the buff', () => {
  const burn = { kind: 'buff', buffId: 1102, durationMs: 2000, strength: 0, dotDamage: 7 } as const;
  const duel = new Duel(having(rule('hit', burn)));
  duel.queue();
  duel.run();
  expect(duel.other.need(BattleBuffsComponent).instances).toMatchObject([
    {
      damageType: 'fire',
      rawDamage: 7,
      nextTick: 31,
      expiresAt: 61,
      sourceKey: '["hero","test"]:a',
      nodeId: 1,
    },
  ]);
  // This reaches tick 61. The second 7 falls due on the very tick of expiry and still counts.
  duel.run(60);
  expect(duel.told('combat/damaged').map(({ amount }) => amount)).toEqual([100, 7, 7]);
});

describe('shields of rules', () => {
  const shield = (more: Partial<BattleRule> = {}) =>
    having(rule('hurt', { kind: 'shield', amount: 100, durationMs: 1000 }, more));

  // The initial 20 points swallow the first hit, and being hurt grants 100. The second hit takes
  // 30 of these, then the rule fires again and puts a fresh 100 in place of the 70, not on top of
  // them. Granted at tick 2 for 30 ticks, the shield still stands at tick 31 and is gone at 32.
  it('take their part of the damage, replace themselves and run out', () => {
    const duel = new Duel({ ...shield(), initialShield: 20 });
    duel.suffer(20);
    expect(shieldOf(duel.one)).toBe(100);
    duel.suffer(30);
    expect([shieldOf(duel.one), duel.one.need(BattleShieldsComponent).instances.length]).toEqual([100, 1]);
    duel.run(29);
    expect(shieldOf(duel.one)).toBe(100);
    duel.run();
    expect([shieldOf(duel.one), duel.one.need(BattleShieldsComponent).instances.length]).toEqual([0, 0]);
    expect(healthOf(duel.one)).toBe(1000);
  });

  // The long cooldown allows a single grant. 200 - 50 + 100 = 250, and the next hit of 30 leaves
  // 220. That hit was charged to the granted shield, so its expiry removes the remaining 70 and
  // 150 stay.
  it('leave what the actor had before', () => {
    const duel = new Duel({ ...shield({ cooldownMs: 60000 }), initialShield: 200 });
    duel.suffer(50);
    duel.suffer(30);
    expect(shieldOf(duel.one)).toBe(220);
    duel.run(30);
    expect(shieldOf(duel.one)).toBe(150);
  });
});

describe('teleports', () => {
  const away = rule('hurt', { kind: 'teleport', distance: 800, visualHeight: 60 });

  it('go either way, but not out of the world', () => {
    // Twenty seeds are enough to see both directions. From 500 a jump of 800 ends at 1300 or at
    // -300, which is held at the edge, 0.
    const places = Array.from({ length: 20 }, (_, seed) => {
      const duel = new Duel(having(away), {}, { seed: seed + 1 });
      duel.suffer(1);
      expect(duel.told('combat/teleported')).toEqual([
        { entityId: duel.one.id, x: xOf(duel.one), visualHeight: 60 },
      ]);
      return xOf(duel.one);
    });
    expect(new Set(places)).toEqual(new Set([0, 1300]));
  });

  // The direction is random, so immunity and a running motion have to be checked before it is
  // drawn.
  it('are not for the immune or for those in a motion, who draw no number', () => {
    const immune = new Duel({
      effects: [...having(away).effects!, { kind: 'immunity', category: 'displacement', value: 'teleport' }],
    });
    const pulled = new Duel(having(away));
    pulled.one.add(new BattleMotionComponent('pull'));
    for (const duel of [immune, pulled]) {
      const { state } = duel.context.formulaPorts.random;
      duel.suffer(1);
      expect([xOf(duel.one), duel.context.formulaPorts.random.state]).toEqual([500, state]);
    }
  });
});

describe('summons', () => {
  const brood = (count: number) => having(rule('death', { kind: 'summon', monsterId: 3, count }));
  /** The enemy dies of the hero's hit. */
  const kill = (hero: FighterOptions, enemy: FighterOptions, monster = testActor()) => {
    const duel = new Duel(hero, { ...enemy, attributes: { [CombatAttributeId.Health]: 1 } });
    Object.assign(duel.context.mechanisms.monsters, { 3: monster });
    duel.queue();
    duel.run();
    return duel;
  };
  const enemiesOf = (duel: Duel) =>
    duel.scene.queryAll(BattleActorComponent).filter((entity) => entity !== duel.one);

  // Neighbours stand 40 apart, centred on the owner at 550: three take 510, 550 and 590, two take
  // 530 and 570.
  it.each([
    [3, [510, 550, 590]],
    [2, [530, 570]],
  ])('of %i stand side by side around their owner, in its wave', (count, places) => {
    // `sort` without a comparer orders numbers as text, which is right here because the places all
    // have three digits.
    const summoned = enemiesOf(kill({}, brood(count)));
    expect(summoned.map(xOf).sort()).toEqual(places);
    for (const entity of summoned) {
      expect(entity.need(BattleWaveMemberComponent).waveNumber).toBe(1);
      expect(entity.need(BattleBuildComponent).summonGeneration).toBe(1);
    }
  });

  // The summoned monster carries the same death rule as the first enemy, so each death would bring
  // another without end. The loop kills whichever enemy is left until none follows; the third
  // generation leaves nobody.
  it('end with the third generation', () => {
    const buildSources = [
      {
        source: { kind: 'monster', instanceId: '3', definitionId: 3, level: 1 } as const,
        effects: brood(1).effects!,
      },
    ];
    const duel = kill({}, brood(1), testActor({ buildSources }));
    const generations: number[] = [];
    for (let [entity] = enemiesOf(duel); entity; [entity] = enemiesOf(duel)) {
      generations.push(entity.need(BattleBuildComponent).summonGeneration);
      wound(entity, 0);
      duel.run();
    }
    expect(generations).toEqual([1, 2, 3]);
  });

  it('can be kept from coming by whoever kills their owner', () => {
    const hero: FighterOptions = {
      effects: [{ kind: 'conditional', rule: { kind: 'suppress-death-summons', chance: 10000 } }],
    };
    expect(enemiesOf(kill(hero, brood(1)))).toEqual([]);
  });

  it('stop the battle when their monster is missing', () => {
    const duel = new Duel({}, brood(1));
    wound(duel.other, 0);
    expect(() => duel.run()).toThrow('召唤模板 3 不存在');
  });
});
