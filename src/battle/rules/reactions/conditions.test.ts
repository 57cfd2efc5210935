/*
 * Checks what conditional fighter rules do to hits, attributes, buffs and healing, by staging a
 * small fight between one hero and one enemy. Most cases build a duel, then either push a hit into
 * the pending damage and run a tick, or ask only what the step before damage would return. The
 * fight keeps its state between calls, so the order of hits and ticks inside a case is part of
 * what it checks. The expected numbers rest on 30 ticks a second and on shares in basis points,
 * where 10000 is the whole.
 */
import { describe, expect, it } from 'vitest';
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId } from '../../sim/attributes';
import { BattleActorComponent, BattleHealthComponent } from '../../sim/components';
import type { DamageRequest } from '../../sim/damage/damageTypes';
import type { PendingDamage } from '../../sim/tickContext';
import { type FighterOptions, healthOf, Skirmish, SWING } from '../../testSkirmish';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import type { BuildContribution } from '../loadout/build';
import { BattleSkillsComponent } from '../skills/skillComponents';
import { BattleConditionsComponent } from './conditionComponents';
import type { BattleConditionRule } from './conditionRule';

const { MinimumAttack, Defense, Health, CriticalChance, CriticalDamage, BlockChance, LifeSteal } =
  CombatAttributeId;

/**
 * Wraps bare rules as the build effects of a fighter. The result is a plain options object, so a
 * case can spread it and add attributes, skills or a shield beside it.
 */
const rules = (...given: BattleConditionRule[]): FighterOptions => ({
  effects: given.map((rule): BuildContribution => ({ kind: 'conditional', rule })),
});

interface Sides {
  readonly hero?: FighterOptions;
  readonly enemy?: FighterOptions;
}

/**
 * Every call starts a fresh Skirmish, so stacks, windows and random state never leak from one duel
 * into the next. A side that is left out gets empty options.
 */
function duel({ hero = {}, enemy = {} }: Sides) {
  const fight = new Skirmish().record('combat/damaged', 'combat/healed');
  const sides = { hero: fight.hero(1000, hero), enemy: fight.enemy(1050, enemy) };
  // Only builds the entry and pushes nothing, which lets hit and suffer queue it while look merely
  // passes it on. The cast covers the fields of PendingDamage that the cases leave out.
  const queue = (source: Entity, target: Entity, request: DamageRequest, more: Partial<PendingDamage> = {}) =>
    ({ sourceEntityId: source.id, targetEntityId: target.id, request, ...more }) as PendingDamage;
  return {
    fight,
    ...sides,
    // Each call costs one tick, so the number of hits is also the clock: the second hit of a fresh
    // duel lands in tick 2. The target can be replaced to strike someone other than the duel's
    // enemy.
    hit(request: DamageRequest = SWING, more: Partial<PendingDamage> = {}, target = sides.enemy) {
      fight.context.pendingDamage.push(queue(sides.hero, target, request, more));
      fight.run();
    },
    suffer(request: DamageRequest = SWING) {
      fight.context.pendingDamage.push(queue(sides.enemy, sides.hero, request));
      fight.run();
    },
    /** What the damage formula would see of a hit by the hero. */
    look(request: DamageRequest = SWING, more: Partial<PendingDamage> = {}) {
      // This is the hero's live attribute record, not a copy. No tick runs and nothing is queued
      // here, so look can be called repeatedly between two states of the fight and compared.
      const attributes = sides.hero.need(BattleActorComponent).attributes;
      return fight.context.mechanisms.beforeDamage(
        fight.context,
        queue(sides.hero, sides.enemy, request, more),
        {
          level: 1,
          attributes,
          currentHealth: 1,
          currentShield: 0,
          invincible: false,
          healingDisabled: false,
        },
      );
    },
  };
}

const attributeOf = (entity: Entity, id: CombatAttributeId) =>
  entity.need(BattleActorComponent).attributes[id];
const buffsOf = (entity: Entity) => entity.need(BattleBuffsComponent).instances;
const setHealth = (entity: Entity, health: number) => {
  entity.need(BattleHealthComponent).currentHealth = health;
};

it('counts a rule only for those who have learned its skill', () => {
  const bound = { key: 'a', rule: { kind: 'execute', chance: 1, requiredSkillId: 20100 } } as const;
  // Counts the states that survive construction. The bound rule stays the same and only the
  // loadout varies, so the result shows whether the required skill was found at level 1 or higher;
  // level 0 counts as not learned.
  const statesFor = (...loadout: { id: number; level: number }[]) =>
    new BattleConditionsComponent([bound], loadout).states.length;
  expect([statesFor(), statesFor({ id: 20100, level: 0 }), statesFor({ id: 20100, level: 1 })]).toEqual([
    0, 0, 1,
  ]);
});

describe('before a direct hit, the rules of the attacker', () => {
  // Each row pairs one rule with the part of the result it must bring about; other fields are
  // ignored by the match. The first row also shows that once a rule adds to the request, the lists
  // no rule has filled are present and empty. In the rank-attribute row a bonus of 12000 comes out
  // as 10000, because critical chance stops at certainty.
  it.each<[rule: BattleConditionRule, seen: object]>([
    [
      {
        kind: 'maximum-health-damage',
        healthBasisPoints: 5,
        baseDamageCapBasisPoints: 6,
        criticalOnly: true,
      },
      {
        request: {
          maximumHealthDamage: [{ healthBasisPoints: 5 }],
          extraDirectDamage: [],
          executionChances: [],
        },
      },
    ],
    [
      { kind: 'extra-direct-damage', chance: 7, basisPoints: 8 },
      { request: { extraDirectDamage: [{ chance: 7, basisPoints: 8 }] } },
    ],
    [{ kind: 'execute', chance: 9 }, { request: { executionChances: [9] } }],
    [{ kind: 'low-health-critical', threshold: 10000 }, { request: { forceCritical: true } }],
    [
      { kind: 'critical-tradeoff', criticalBonus: 300, nonCriticalReduction: 400 },
      {
        request: { nonCriticalReductionBasisPoints: 400 },
        attacker: { attributes: { [CriticalDamage]: 300 } },
      },
    ],
    [
      { kind: 'rank-attribute', attributes: [CriticalChance], value: 12000, ranks: ['normal'] },
      { attacker: { attributes: { [CriticalChance]: 10000 } } },
    ],
    [{ kind: 'conditional-damage', basisPoints: 100 }, { attacker: { outgoingDamageBonusBasisPoints: 100 } }],
  ])('%j shows', (rule, seen) => {
    expect(duel({ hero: rules(rule) }).look()).toMatchObject(seen);
  });

  it('never lift the minimum attack above the maximum', () => {
    const { look } = duel({
      hero: rules({ kind: 'rank-attribute', attributes: [MinimumAttack], value: 50, ranks: ['normal'] }),
    });
    // The rule asks for 50 more minimum attack, yet the value stays at 100.
    expect(look().attacker.attributes[MinimumAttack]).toBe(100);
  });

  it('look at the exact share of health', () => {
    const { look, enemy } = duel({
      hero: rules(
        { kind: 'conditional-damage', basisPoints: 1, below: 3000 },
        { kind: 'conditional-damage', basisPoints: 10, above: 7000 },
      ),
    });
    // The bonus is missing, not zero, when no rule applies, hence the fallback to 0.
    const bonusAt = (health: number) => {
      setHealth(enemy, health);
      return look().attacker.outgoingDamageBonusBasisPoints ?? 0;
    };
    // With 1000 maximum health, 300 is exactly 3000 basis points and 700 exactly 7000. Both limits
    // are strict, so neither rule applies on its own border and only 299 and 701 earn a bonus.
    expect([299, 300, 700, 701].map(bonusAt)).toEqual([1, 0, 0, 10]);
  });

  it('tell statuses and buffs that still last from those that have run out', () => {
    const { look, fight, enemy } = duel({
      hero: {
        ...rules(
          { kind: 'status-life-steal', targetStatus: 'bleeding', basisPoints: 5000 },
          { kind: 'conditional-damage', basisPoints: 1, targetBuffId: 1101 },
        ),
        attributes: { [LifeSteal]: 100 },
      },
    });
    // Reads both effects from a single look, so the pair describes the same moment: first the life
    // steal of the status rule, then the bonus tied to the buff id.
    const seen = () => {
      const { attributes, outgoingDamageBonusBasisPoints = 0 } = look().attacker;
      return [attributes[LifeSteal], outgoingDamageBonusBasisPoints];
    };
    expect(seen()).toEqual([100, 0]);
    // The fight still stands at tick 0, so a buff that expires at tick 1 counts now: life steal
    // grows by half, from 100 to 150, and the bonus of 1 appears. The run below reaches tick 1 and
    // both are gone, as a buff no longer counts in the tick at which it expires.
    fight.buff(enemy, 1101, { expiresAt: 1 });
    expect(seen()).toEqual([150, 1]);
    fight.run();
    expect(seen()).toEqual([100, 0]);
  });

  it('execute no bosses, and leave follow-up and periodic damage alone', () => {
    const hero = rules({ kind: 'execute', chance: 9 }, { kind: 'conditional-damage', basisPoints: 1 });
    const boss = duel({ hero, enemy: { targetRank: 'boss' } }).look();
    // An execution that does not apply leaves no empty list behind; the conditional-damage rule
    // changes the attacker and not the request.
    expect(boss.request).not.toHaveProperty('executionChances');
    const { look } = duel({ hero });
    const raw = { sourceTag: 'effect', damageType: 'fire', rawDamage: 5 } as const;
    // The first look is a follow-up because its procDepth is above 0, the second carries raw
    // damage from an effect. Either trait alone must be enough to keep both rules out.
    for (const { request, attacker } of [look(SWING, { procDepth: 1 }), look(raw)]) {
      expect(request).not.toHaveProperty('executionChances');
      expect(attacker).not.toHaveProperty('outgoingDamageBonusBasisPoints');
    }
  });
});

it('lets the target defend itself against every hit', () => {
  const { look, enemy } = duel({
    enemy: rules(
      { kind: 'casting-reduction', basisPoints: 1000 },
      { kind: 'block-reflection', basisPoints: 2000 },
      { kind: 'ranged-evasion', chance: 3000 },
    ),
  });
  // Compares by identity: when no rule changes the request, the very same object comes back and no
  // copy is made.
  expect(look().request).toBe(SWING);
  expect(look().defender).not.toHaveProperty('incomingDamageReductionBasisPoints');
  const skills = new BattleSkillsComponent([]);
  // The enemy counts as casting as soon as its skill component holds an action, so a bare stub
  // will do to switch on casting-reduction.
  skills.action = { id: 1 } as never;
  enemy.add(skills);
  // The hit is a follow-up on purpose: unlike the attacker's rules above, the target's rules still
  // answer at procDepth 1. The ranged flag is what brings in the evasion as a miss chance.
  expect(look(SWING, { rangedBasicAttack: true, procDepth: 1 })).toMatchObject({
    request: { missChanceBasisPoints: 3000 },
    defender: { incomingDamageReductionBasisPoints: 1000, blockReflectionBasisPoints: 2000 },
  });
});

describe('attributes', () => {
  it('follow low health ten times a second', () => {
    const { fight, hero } = duel({
      hero: {
        ...rules({ kind: 'low-health-attribute', attributes: [Defense], basisPoints: 5000, threshold: 2000 }),
        attributes: { [Defense]: 100 },
      },
    });
    setHealth(hero, 200);
    // The tick runs before the new health is set, so each value given here is first seen by the
    // following tick.
    const defenceAfterTick = (health: number) => {
      fight.run();
      setHealth(hero, health);
      return attributeOf(hero, Defense);
    };
    // Tick 1 finds 200 of 1000, exactly the threshold of 2000, and raises defence by half to 150.
    // Tick 2 lies at about 67 ms, before the next check at 100 ms, so 201 health goes unnoticed.
    // Tick 3 falls on 100 ms and takes the bonus away.
    expect([201, 201, 201].map(defenceAfterTick)).toEqual([150, 150, 100]);
  });

  it('grow with every physical wound, up to the maximum', () => {
    const { hero, suffer } = duel({
      hero: {
        ...rules({
          kind: 'stack-attribute',
          event: 'physical-hurt',
          attributeId: Defense,
          mode: 'percent',
          perStack: 1000,
          maximum: 2,
        }),
        attributes: { [Defense]: 100 },
        initialShield: 50,
      },
    });
    const wound = (request: DamageRequest) => {
      suffer(request);
      return attributeOf(hero, Defense);
    };
    const small = { ...SWING, fixedBaseAttack: 10 };
    const fire = { ...small, damageType: 'fire' } as const;
    // Fire adds no stack. Each physical hit adds 1000 basis points, a tenth of 100, until the
    // second stack reaches the maximum and the last hit changes nothing. The stacks follow applied
    // damage and not lost health, so starting with a shield does not hinder them.
    expect([fire, small, small, small].map(wound)).toEqual([100, 110, 120, 120]);
  });
});

describe('after a hit', () => {
  it('enough hits without a critical one open a window of certain ones', () => {
    const { fight, hit } = duel({
      hero: rules({ kind: 'critical-streak', count: 2, durationMs: 100 }),
      enemy: { attributes: { [Health]: 100000 } },
    });
    // The window lasts 100 ms, or 3 ticks. Opened in tick 2 it expires at tick 5, so ticks 3 and 4
    // are critical and tick 5 counts as the first ordinary hit again. The hits must be able to be
    // critical, since others are left out of the count.
    for (let count = 0; count < 8; count++) hit({ ...SWING, canCritical: true });
    // The second hit opens the window for two more ticks; critical hits start the count anew.
    expect(fight.log.map(({ payload }) => payload.critical)).toEqual([
      false,
      false,
      true,
      true,
      false,
      false,
      true,
      true,
    ]);
  });

  it('kills of any kind strengthen the killer', () => {
    const { fight, hit, look } = duel({ hero: rules({ kind: 'kill-damage', maximum: 1, perStack: 200 }) });
    const weak = { attributes: { [Health]: 10 } };
    const poison = { sourceTag: 'effect', damageType: 'poison', rawDamage: 50 } as const;
    // Poison from an effect is no direct hit, yet the kill counts. Two victims against a maximum
    // of 1 show the cap: the bonus is 200 and not 400.
    hit(poison, {}, fight.enemy(1100, weak));
    hit(poison, {}, fight.enemy(1100, weak));
    expect(look().attacker.outgoingDamageBonusBasisPoints).toBe(200);
  });

  it('a certain buff of basic attacks takes no draw and spares skill hits', () => {
    const { fight, hit, enemy } = duel({
      hero: rules({
        kind: 'hit-buff',
        normalAttackOnly: true,
        buffId: 1201,
        chance: 10000,
        durationMs: 1000,
      }),
    });
    // Taken before either hit, so that a draw made anywhere along the way would show as a changed
    // state at the end.
    const { state } = fight.context.formulaPorts.random;
    hit({ ...SWING, sourceTag: 'skill' });
    expect(buffsOf(enemy)).toEqual([]);
    hit();
    expect(buffsOf(enemy)).toMatchObject([
      { blockedActions: ['movement', 'normal-attack', 'skill'], appliedTick: 2, expiresAt: 32, nodeId: 0 },
    ]);
    expect(fight.context.formulaPorts.random.state).toBe(state);
  });

  it('rules for the same bleed join into one, which runs once', () => {
    const { hit, enemy } = duel({
      hero: rules(
        { kind: 'unique-hit-dot', buffId: 1101, dotBasisPoints: 3000, durationMs: 3000 },
        { kind: 'unique-hit-dot', buffId: 1101, dotBasisPoints: 2000, durationMs: 5000 },
      ),
    });
    hit();
    hit();
    // The shares add up to 5000 basis points, which gives 50 damage, and the longer duration of
    // 5000 ms, 150 ticks, wins. The second hit lands in tick 2 but leaves appliedTick at 1, so a
    // running bleed is neither renewed nor doubled.
    expect(buffsOf(enemy)).toMatchObject([
      { rawDamage: 50, damageType: 'physical', appliedTick: 1, expiresAt: 151, nextTick: 31 },
    ]);
  });

  it('a critical one gives its buff to the hero or to the target', () => {
    const { hit, hero, enemy } = duel({
      hero: rules(
        { kind: 'critical-buff', buffId: 2104, self: true, strength: 2000, durationMs: 1000 },
        { kind: 'critical-buff', buffId: 1501, self: false, strength: 0, durationMs: 1000 },
      ),
    });
    hit();
    expect([buffsOf(hero), buffsOf(enemy)]).toEqual([[], []]);
    hit({ ...SWING, forceCritical: true });
    expect([buffsOf(hero)[0]!.config.id, buffsOf(enemy)[0]!.config.id]).toEqual([2104, 1501]);
  });

  it('a skill makes its caster block for a while, though it missed', () => {
    const { fight, hero, enemy } = duel({
      hero: {
        ...rules({ kind: 'after-skill-block', hitSkillId: 10100, durationMs: 1000 }),
        skills: [{ id: 10100, level: 1 }],
        startSkillsOnCooldown: true,
      },
    });
    // Looks from the other side, with the enemy striking the hero. The attacker's state may be
    // empty because only the defender is read.
    const blockChance = () =>
      fight.context.mechanisms.beforeDamage(
        fight.context,
        { sourceEntityId: enemy.id, targetEntityId: hero.id, request: SWING },
        {} as never,
      ).defender.attributes[BlockChance];
    expect(blockChance()).toBe(0);
    const [skill] = hero.need(BattleSkillsComponent).skills;
    const request = { ...SWING, sourceTag: 'skill', missChanceBasisPoints: 10000 } as const;
    // The entry carries the skill itself, since the rule compares its hitSkillId with that and
    // opens no window for a hit without a skill.
    fight.context.pendingDamage.push({ sourceEntityId: hero.id, targetEntityId: enemy.id, request, skill });
    fight.run();
    expect(healthOf(enemy)).toBe(1000);
    expect(blockChance()).toBe(10000);
    // The window opened in tick 1 for 1000 ms, 30 ticks, and so expires at tick 31, which this run
    // just reaches.
    fight.run(30);
    expect(blockChance()).toBe(0);
  });
});

it('heals for every hammer that a skill lets fall', () => {
  const { fight, hero } = duel({
    hero: {
      effects: [
        ...rules({ kind: 'release-healing', hitSkillId: 10500, basisPoints: 100 }).effects!,
        {
          kind: 'skill-mechanic',
          skillId: 10500,
          mechanic: { kind: 'hammer-volley', extraCount: 2, stunDurationMs: 100, buffId: 1201 },
        },
      ],
      skills: [{ id: 10500, level: 1 }],
    },
  });
  // Leaves room below the maximum so that no healing is cut off. One hammer plus two extra ones
  // make three releases, each healing 100 basis points of 1000, which is 10.
  setHealth(hero, 500);
  fight.run(60);
  expect(
    fight.log.filter(({ type }) => type === 'combat/healed').map(({ payload }) => payload.amount),
  ).toEqual([10, 10, 10]);
});
