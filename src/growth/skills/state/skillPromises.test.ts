/*
 * Fights simulated battles to check that each figure in a skill's parameters is what the skill
 * really does. `wayTo` gathers the skills to learn, `battle` sets up a hero and enemies, and an
 * entry of `MEASURES` reads one figure out of the result, in the unit of the parameter. The main
 * test compares these with the promised values at the first and the last level. Other tests hold
 * the written descriptions to the same figures and check claims in words, such as how many enemies
 * are struck. The hero's attack and health are 10000, so damage and healing read directly as basis
 * points.
 */
import { expect, it } from 'vitest';
import { CombatAttributeId } from '../../../battle/sim/attributes';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattleSummonComponent,
} from '../../../battle/sim/components';
import { type FighterOptions, Skirmish, xOf } from '../../../battle/testSkirmish';
import buffs from '../../../data/base_buff.json';
import skills from '../../../data/base_skill.json';
import type { Entity } from '../../../engine/entities';
import type { SkillTreeNode } from './skillContracts';
import { skillEffectText } from './skillEffectText';
import { buildSkillTree } from './skillTree';

// What the player reads about a skill is what the skill does in a battle.

const TREE = buildSkillTree(Object.values(skills), Object.values(buffs));
const nodeOf = (id: number) => TREE.find((node) => node.id === id)!;

interface Learned {
  readonly id: number;
  readonly level: number;
}

/** The skill with what has to be learned before it. */
function wayTo(node: SkillTreeNode, level: number): Learned[] {
  // Goes up to the root and lists it first. Whatever comes before is learned at level 1, so only
  // the skill itself varies: one two steps below its root, at level 5, gives levels 1, 1, 5.
  return [...(node.parentId ? wayTo(nodeOf(node.parentId), 1) : []), { id: node.id, level }];
}

const HERO_X = 1000;
/** Full shares of the hero's attack and health, so that amounts read as basis points. */
const FULL = 10000;
const { MinimumAttack, MaximumAttack, Health, AttackSpeed } = CombatAttributeId;

/**
 * Enough health to outlast every blow, so that no fight ends before it was measured.
 */
const STURDY: FighterOptions = { attributes: { [Health]: 1e8 } };
const WEAK: FighterOptions = { attributes: { [Health]: 1 } };

function battle(skills: readonly Learned[], enemyXs: readonly number[], given = STURDY, attackSpeed = 0) {
  const types = ['combat/damaged', 'combat/healed', 'skill/cast', 'buff/applied', 'buff/removed'];
  const fight = new Skirmish({ worldWidth: 8000 }).record(...types);
  // Equal minimum and maximum attack take the spread out of the damage: a blow of 150% is 15000.
  const hero = fight.hero(HERO_X, {
    skills,
    attributes: {
      [MinimumAttack]: FULL,
      [MaximumAttack]: FULL,
      [Health]: FULL,
      [AttackSpeed]: attackSpeed,
    },
  });
  const enemies = enemyXs.map((x) => fight.enemy(x, given));
  // Filters the log at the time of the call, so it has to be called after the fight has run.
  const eventsOf = (type: string) => fight.log.filter((event) => event.type === type);
  return {
    fight,
    hero,
    enemies,
    eventsOf,
    /** What the enemy lost, hit by hit. */
    blows: (target = enemies[0]!) =>
      eventsOf('combat/damaged').flatMap(({ payload }) =>
        payload.targetId === target.id ? [payload.amount as number] : [],
      ),
  };
}

type Measure = (node: SkillTreeNode, level: number) => number;

const CLONE = 10800;
/**
 * True for the clone skill and for whatever descends from it. Parent 0 ends the climb.
 */
const isClone = ({ id, parentId }: SkillTreeNode): boolean =>
  id === CLONE || (parentId !== 0 && isClone(nodeOf(parentId)));
/**
 * For skills with a parent only; a root has nothing before it, and the lookup would find no node.
 */
const before = ({ parentId }: SkillTreeNode) => wayTo(nodeOf(parentId), 1);
/**
 * The formula of the effect text, but without units or rounding.
 */
const promisedValue = ({ parameters }: SkillTreeNode, key: string, level: number) => {
  const { base, growth } = parameters.find((parameter) => parameter.key === key)!;
  return base + growth * (level - 1);
};

/** The first blow of the skill, or of the clone that it calls. */
function blowOf(skills: readonly Learned[], prepare: (enemy: Entity, fight: Skirmish) => void = () => {}) {
  if (!isClone(nodeOf(skills.at(-1)!.id))) {
    const { fight, enemies, blows } = battle(skills, [1050]);
    // The enemy is changed before the first tick, so the state is there when the blow lands.
    prepare(enemies[0]!, fight);
    fight.run(70);
    return blows()[0]!;
  }
  // The clone appears behind the hero, who looks at the nearer enemy.
  const { fight, enemies, hero, eventsOf } = battle(skills, [1050, 910], STURDY, FULL);
  // The second enemy, at 910, is the one that the clone strikes, so it is the one to prepare.
  prepare(enemies[1]!, fight);
  fight.run(80);
  // Leaves out blows of the hero, which would otherwise pass for the clone's.
  return eventsOf('combat/damaged').find(
    ({ payload }) => payload.targetId === enemies[1]!.id && payload.sourceId !== hero.id,
  )!.payload.amount as number;
}

/** The greatest whole distance at which it still happens. */
function reach(happensAt: (distance: number) => boolean): number {
  // Halves the gap between a distance where it happens and one where it does not. It takes for
  // granted that 1 works, that 2000 does not, and that there is one limit between them. For a
  // range of 400 it tries 1000, 500, 250, 375 and so on, until 400 and 401 are left.
  let [near, far] = [1, 2000];
  while (far - near > 1) {
    const middle = Math.floor((near + far) / 2);
    if (happensAt(middle)) near = middle;
    else far = middle;
  }
  return near;
}

/** How far the second of two enemies is pulled; the first one is near enough for the cast. */
function pulled(node: SkillTreeNode, level: number, distance: number): number {
  const { fight, enemies } = battle(wayTo(node, level), [1050, HERO_X + distance]);
  fight.run(40);
  // Positive when the enemy moved towards the hero: from 1380 to 1280 is a pull of 100.
  return HERO_X + distance - xOf(enemies[1]!);
}

const after = (node: SkillTreeNode, level: number, ticks: number, enemyXs = [1050], given = STURDY) => {
  const fought = battle(wayTo(node, level), enemyXs, given);
  fought.fight.run(ticks);
  return fought;
};
const clonesOf = ({ fight }: { fight: Skirmish }) => [...fight.scene.queryAll(BattleSummonComponent)];
/**
 * A ratio in basis points: 7500 of 15000 is 5000.
 */
const share = (part: number, whole: number) => Math.round((part * FULL) / whole);

/** Each figure as a battle shows it, in the unit of the parameter. */
const MEASURES: Readonly<Record<string, Measure>> = {
  // An active skill is measured by its first blow. For an upgrade the second blow carries the
  // figure.
  damageMultiplierBasisPoints: (node, level) =>
    after(node, level, 70).blows()[node.kind === 'active' ? 0 : 1]!,
  perHitMultiplierBasisPoints: (node, level) => after(node, level, 70).blows()[0]!,
  hitCount: (node, level) => after(node, level, 70).blows().length,
  replacementHitCount: (node, level) => after(node, level, 70).blows().length,
  // An active skill needs a single tick to show whether it is cast at that distance. For others
  // the pull of a second enemy is the sign, and distances under 200 count as reached without a
  // fight, so that the search has a lower end that holds.
  castRange: (node, level) =>
    node.kind === 'active'
      ? reach((distance) => after(node, level, 1, [HERO_X + distance]).eventsOf('skill/cast').length > 0)
      : reach((distance) => distance < 200 || pulled(node, level, distance) > 0),
  movementDistance: (node, level) => xOf(after(node, level, 70).hero) - HERO_X,
  airborneTargetBonusBasisPoints: (node, level) =>
    blowOf(wayTo(node, level), (enemy) => {
      // Lifts the enemy by hand, so the difference between the two blows is the bonus against
      // airborne targets alone.
      enemy.need(BattleBodyComponent).airborneHeightMilli = 50000;
    }) - blowOf(wayTo(node, level)),
  conversionBasisPoints: (node, level) => share(blowOf(wayTo(node, level)), blowOf(before(node))),
  skillMultiplierBonusBasisPoints: (node, level) => blowOf(wayTo(node, level)) - blowOf(before(node)),
  conditionalBonusBasisPoints: (node, level) => {
    const plain = blowOf(wayTo(node, level));
    // The bonus depends on a status of the enemy, and 10811 asks for another one than the rest.
    // The gain is measured against the plain blow: 25000 after 20000 is 2500.
    const status = node.id === 10811 ? 1102 : 1103;
    return share(blowOf(wayTo(node, level), (enemy, fight) => fight.buff(enemy, status)) - plain, plain);
  },
  dotRatioBasisPoints: (node, level) => {
    const [blow, next] = after(node, level, 70).blows();
    return share(next!, blow!);
  },
  durationMs: (node, level) => {
    // The clone has no buff to follow, so the ticks are counted until it is gone. At 30 ticks a
    // second, 90 ticks are 3000 ms.
    if (node.id === CLONE) {
      const fought = after(node, level, 1);
      let ticks = 0;
      for (; clonesOf(fought).length > 0; ticks++) fought.fight.run();
      return (ticks * 1000) / 30;
    }
    // Long enough, at over 13 seconds, for the first removal to fall within the fight.
    const { eventsOf } = after(node, level, 400);
    const end = eventsOf('buff/removed')[0]!.tick;
    // Several hits in a row prolong it.
    const begin = eventsOf('buff/applied').findLast(({ tick }) => tick < end)!.tick;
    return ((end - begin) * 1000) / 30;
  },
  damageTakenBonusBasisPoints: (node, level) => {
    // Full attack speed brings a second blow within the 60 ticks. The first one leaves the enemy
    // vulnerable, so what the second has above 10000 is the bonus: 12000 gives 2000.
    const { fight, blows } = battle(wayTo(node, level), [1050], STURDY, FULL);
    fight.run(60);
    return blows()[1]! - FULL;
  },
  slowBasisPoints: (node, level) => {
    // The enemy starts at 10000 attack speed, so the loss reads as basis points: 7000 left means
    // slowed by 3000.
    const quick = { attributes: { ...STURDY.attributes, [AttackSpeed]: FULL } };
    const [enemy] = after(node, level, 5, [1050], quick).enemies;
    return FULL - enemy!.need(BattleActorComponent).attributes[AttackSpeed];
  },
  extraHitCount: (node, level) => after(node, level, 200).blows().length - 1,
  extraHitMultiplierBasisPoints: (node, level) => after(node, level, 200).blows()[1]!,
  extraTargetCount: (node, level) => {
    // Five enemies in a row, so up to four extra targets can show. The main target is taken off
    // the count.
    const { enemies, blows } = after(node, level, 60, [1050, 1150, 1250, 1350, 1450]);
    return enemies.filter((enemy) => blows(enemy).length > 0).length - 1;
  },
  fissureWidthBonusBasisPoints: (node, level) => {
    const width = (skills: readonly Learned[]) => {
      const { fight } = battle(skills, [1050]);
      // Runs tick by tick until the fissure appears, because its width can be read only while the
      // effect exists. This relies on the skill making one.
      for (;;) {
        fight.run();
        const fissure = fight.skills.effects().find(({ kind }) => kind === 'fissure');
        if (fissure) return fissure.width!;
      }
    };
    return share(width(wayTo(node, level)), width(before(node))) - FULL;
  },
  movementSpeedBonusBasisPoints: (node, level) => {
    // The hero runs out and back. `first` counts the ticks to the right and `second` those to the
    // left, where the bonus holds.
    const { fight, hero } = battle(wayTo(node, level), [1050]);
    let [first, second] = [0, 0];
    for (let x = HERO_X, tick = 0; tick < 100; tick++) {
      fight.run();
      if (xOf(hero) > x) first++;
      if (xOf(hero) < x) second++;
      x = xOf(hero);
    }
    const promised = promisedValue(node, 'movementSpeedBonusBasisPoints', level);
    // A pass takes whole ticks.
    return second === Math.ceil((first * FULL) / (FULL + promised)) ? promised : share(first, second) - FULL;
  },
  healthRestoreBasisPointsPerKill: (node, level) => {
    const { fight, hero, eventsOf } = battle(wayTo(node, level), [1050], WEAK);
    // Almost no health left, so the healing is not cut short by a full bar. The weak enemy dies of
    // the first blow, which sets the healing off.
    hero.need(BattleHealthComponent).currentHealth = 1;
    fight.run(20);
    return eventsOf('combat/healed')[0]!.payload.amount as number;
  },
  inheritedAttributeBasisPoints: (node, level) =>
    clonesOf(after(node, level, 1))[0]!.need(BattleActorComponent).attributes[Health],
  extraSummonCount: (node, level) => clonesOf(after(node, level, 1)).length - 1,
  // The distance seen is the base times the multiplier, and each of these two entries divides by
  // the promise of the other. Together they check the product, not each factor by itself.
  basePullDistance: (node, level) =>
    (pulled(node, level, 380) * FULL) / promisedValue(node, 'pullDistanceMultiplierBasisPoints', level),
  pullDistanceMultiplierBasisPoints: (node, level) =>
    share(pulled(node, level, 380), promisedValue(node, 'basePullDistance', level)),
  reverseWaveMultiplierBasisPoints: (node, level) => {
    // The second enemy stands at 600, behind the hero, where only the wave that runs backwards
    // strikes it.
    const { enemies, blows } = after(node, level, 60, [1050, 600]);
    return blows(enemies[1]!)[0]!;
  },
};

const FIGHTING = TREE.filter(({ kind }) => kind !== 'passive');
/**
 * The set keeps a skill with a single level from being tested twice.
 */
const FIRST_AND_LAST = FIGHTING.flatMap((node) =>
  [...new Set([1, node.maxLevel])].map((level) => [node.name, level, node] as const),
);

it.each(FIRST_AND_LAST)('%s keeps its word at level %d', (_, level, node) => {
  const promised = node.parameters.map(({ key }) => [key, promisedValue(node, key, level)]);
  // A parameter key without an entry in `MEASURES` fails here, so a new kind of parameter needs a
  // measure of its own.
  const kept = node.parameters.map(({ key }) => [key, Math.round(MEASURES[key]!(node, level))]);
  expect(kept).toEqual(promised);
});

it('says in the description what the first level does', () => {
  for (const node of TREE) {
    // The figures follow a fixed heading for level one. A skill without parameters must not have
    // that part, so both sides are undefined then.
    const [words, figures] = node.description.split('\n一级：');
    expect(words).not.toMatch(/\d/);
    const effect = node.parameters.length > 0 ? skillEffectText(node, 1) : undefined;
    // Descriptions separate the figures by a Chinese comma, the effect text by a slash.
    expect(figures?.replaceAll('，', '  /  ')).toBe(effect);
  }
});

it.each([
  ['一名敌人', 10100, 1],
  ['落点附近', 10200, 3],
  ['沿途所有敌人', 10300, 4],
  ['长矛', 10400, 1],
  ['目标附近', 10500, 3],
  ['附近的敌人', 10600, 3],
  ['沿途所有敌人', 10700, 4],
])('strikes as many as the words "%s" say', (words, id, struck) => {
  // The first three enemies stand within 100 of the hero and the last one 550 away. A single
  // target gives 1, an area 3, and a line through everyone 4.
  const { enemies, blows } = after(nodeOf(id), 1, 70, [1050, 1080, 1100, 1550]);
  expect(nodeOf(id).description).toContain(words);
  expect(enemies.filter((enemy) => blows(enemy).length > 0)).toHaveLength(struck);
});

it('ignores defence and blocks, and keeps clones free of harm, where it says so', () => {
  const { Defense, BlockChance } = CombatAttributeId;
  // Defence and a full chance to block would both lessen a blow, so exactly 15000 shows that 10711
  // ignores them, while 10710 must stay below it.
  const guarded = { attributes: { ...STURDY.attributes, [Defense]: 5000, [BlockChance]: FULL } };
  const [wave, breaking] = [10710, 10711].map(
    (id) => after(nodeOf(id), 1, 60, [1050], guarded).blows()[0] ?? 0,
  );
  expect(breaking).toBe(15000);
  expect(wave).toBeLessThan(15000);

  const fought = after(nodeOf(10831), 1, 1);
  const [clone] = clonesOf(fought);
  fought.fight.buff(clone!, 1201);
  // The buff is put on the clone directly; that no event was logged for it shows that it was
  // turned away.
  expect(fought.eventsOf('buff/applied').filter(({ payload }) => payload.buffId === 1201)).toEqual([]);
});
