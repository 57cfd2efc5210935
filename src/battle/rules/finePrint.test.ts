/*
 * Pins battle rules to exact numbers, in one table of cases at the end. A case holds a sentence, a
 * function that sets up a small fight and reads a value from it, and the value expected. Most
 * helpers start from caster, which pits one hero against one enemy, and then either run the fight
 * or call a single system directly. The cases pass functions, not results, so a fight is built
 * only when its own test runs.
 */
import { expect, it } from 'vitest';
import { CombatAttributeId } from '../sim/attributes';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleMotionComponent,
  BattleSummonComponent,
} from '../sim/components';
import type { FormulaDamageRequest } from '../sim/damage/damageTypes';
import { COMBAT, type FighterOptions, Skirmish, xOf } from '../testSkirmish';
import { BattleArcanesComponent } from './arcanes/arcaneComponents';
import type { BuildContribution } from './loadout/build';
import { BattleSkillsComponent } from './skills/skillComponents';
import { queueSpatialDamage, SpatialJobs } from './skills/spatialJobs';
import { BattleSpatialSkillSystem } from './skills/spatialSkills';

const [CLEAVE, LEAP, SPEAR, HAMMER, CLONE] = [10100, 10200, 10400, 10500, 10800];
const { Health, MinimumAttack, MaximumAttack, MovementSpeed } = CombatAttributeId;
const SLOW = 1301;

/**
 * Builds a new fight per call, so cases share no state. The options are spread last and may
 * replace the default skill list. The enemy stands 200 to the right of the hero.
 */
function caster(skillId: number, options: FighterOptions = {}, x = 1000) {
  const fight = new Skirmish();
  const hero = fight.hero(x, { skills: [{ id: skillId, level: 1 }], ...options });
  const enemy = fight.enemy(x + 200);
  const state = hero.need(BattleSkillsComponent);
  return { fight, hero, enemy, state, skill: state.skills[0]! };
}

/** What a hit of the skill asks for, against somebody in the air or on the ground. */
function hitOf(
  skillId: number,
  slot: 'primary' | 'impact',
  airborne: boolean,
  effects: BuildContribution[] = [],
) {
  const { fight, hero, enemy, skill } = caster(skillId, { effects });
  enemy.need(BattleBodyComponent).airborneHeightMilli = airborne ? 50_000 : 0;
  // The job is made by hand and the fight is not run, so the queue is read before any damage is
  // settled.
  const job = new SpatialJobs().create(fight.context, hero, skill, { id: 1, pulled: false });
  queueSpatialDamage(fight.context, job, enemy, slot);
  return fight.context.pendingDamage.takeFirst()!.request as FormulaDamageRequest;
}

const airHit = (aggregation: 'sum' | 'maximum', chanceBasisPoints: number): BuildContribution => ({
  kind: 'skill-mechanic',
  skillId: HAMMER,
  mechanic: { kind: 'air-hit', slot: 'impact', aggregation, chanceBasisPoints },
});
/**
 * The sums make 1000 + 2000 = 3000 and the greater maximum is 3000, together 6000, which leaves
 * the expected miss chance of 4000. Adding all four would make 8500 and leave 1500, so the case
 * tells the two aggregations apart.
 */
const AIR_HITS = [airHit('sum', 1000), airHit('sum', 2000), airHit('maximum', 3000), airHit('maximum', 2500)];

/**
 * Without reductions the cooldown is 180 ticks. Reductions of 2000 and 500 add up to 2500, and a
 * quarter off gives 135; taken one after the other they would leave 136.8. A full reduction still
 * leaves 1.
 */
const startCooldown = (...reductions: number[]) => {
  const effects = reductions.map((reductionBasisPoints) => ({
    kind: 'initial-cooldown' as const,
    reductionBasisPoints,
  }));
  return caster(CLEAVE, { effects, startSkillsOnCooldown: true }).state.cooldownUntil.get(CLEAVE);
};

/**
 * The clone exists only after the fight has run, so it is looked up in the scene by its summon
 * component.
 */
function clone(options: FighterOptions = {}, x?: number) {
  const { fight } = caster(CLONE, options, x);
  fight.run();
  const [first] = fight.scene.queryAll(BattleSummonComponent);
  return first!;
}

const ofClone = (attributeId: CombatAttributeId, value: number): FighterOptions => ({
  effects: [{ kind: 'summon-attribute', skillId: CLONE, attributeId, modifier: { operation: 'add', value } }],
});
/**
 * Gives both ends, since their bound shows only in the pair. A bonus of 50 lifts the maximum from
 * 40 to 90; the same bonus on the minimum would also make 90, but is held at the maximum of 40.
 */
const attacksOf = (options: FighterOptions) => {
  const { attributes } = clone(options).need(BattleActorComponent);
  return [attributes[MinimumAttack], attributes[MaximumAttack]];
};

/** Throws an enemy up by these casts, one after another; tells which of them began a new flight. */
function thrownAnewBy(...casts: number[]): boolean[] {
  const { fight, hero, enemy, skill } = caster(HAMMER);
  const spatial = new BattleSpatialSkillSystem();
  // Each throw gets a fresh cast object, so what links the two casts numbered 1 is their id. The
  // fight does not run in between, so the enemy is still in flight when the next cast comes.
  return casts.map((id) => {
    // A new flight is recognised by a new component object; an ignored throw leaves the old one in
    // place.
    const before = enemy.get(BattleMotionComponent);
    spatial.forceMove(fight.context, hero, enemy, skill, { id, pulled: false }, 'knock-up');
    return enemy.get(BattleMotionComponent) !== before;
  });
}

/** When somebody who is thrown out of a cast may act again, in ticks from then. */
function lockAfterThrow(): number {
  const { fight, hero, enemy, state, skill } = caster(SPEAR);
  fight.run(2);
  // Makes sure that the cast really holds the hero for longer, as otherwise the 0 expected at the
  // end would prove nothing.
  expect(state.lockedUntil).toBeGreaterThan(10);
  const cast = { id: 1, pulled: false };
  // The roles are swapped here: the enemy does the throwing and the hero is the one moved.
  new BattleSpatialSkillSystem().forceMove(fight.context, enemy, hero, skill, cast, 'knockback');
  return state.lockedUntil - fight.tick;
}

/** A clip of 750 ms takes 23 ticks, and so plays a little slower than its times say. */
function takeoffTick(): number {
  // The hit at 300 of 750 ms lies two fifths into the clip, which is 9.2 of its 23 ticks, so it
  // falls after the ninth tick of play. The case expects the leap at fight tick 11.
  const rise = { animation: 'rise', durationMs: 750, hitTimesMs: [300] };
  const { fight, hero } = caster(LEAP, { skillActions: { [LEAP]: rise } });
  while (!hero.has(BattleMotionComponent)) fight.run();
  return fight.tick;
}

function toggledRequest() {
  const { fight, hero, enemy, state } = caster(CLEAVE, {}, 3000);
  // The payload names a target on purpose: the case expects a pending request with the skill id
  // alone.
  const payload = { type: 'toggle-pending-skill', skillId: CLEAVE, targetId: enemy.id } as const;
  fight.skills.enqueue({ sequence: 1, tick: 1, actorId: hero.id, source: 'local', payload });
  fight.run();
  return state.pending;
}

/** 105 raised by 10 % and 7, then slowed by 10 %: each step drops its fraction. */
function changedSpeed(): number {
  // 105 and 10 % make 115.5, cut to 115; 7 more make 122; less 10 % that is 109.8, cut to 109.
  // Rounding once at the end would give 110.
  const { fight, hero } = caster(CLEAVE, { attributes: { [MovementSpeed]: 105 } });
  const raise = (modifierMode: 'percent' | 'flat', strength: number) =>
    fight.buff(hero, 2101, {
      config: {
        ...COMBAT.buffs[2101]!,
        attributeModifiers: [{ attributeId: MovementSpeed, magicAttributeId: 13, modifierMode }],
      },
      sourceKey: modifierMode,
      strength,
    });
  // The buffs are applied in the reverse of the order in which they count, so the result cannot
  // depend on the order of arrival.
  fight.buff(hero, SLOW, { strength: 1000 });
  raise('flat', 7);
  raise('percent', 1000);
  return hero.need(BattleActorComponent).attributes[MovementSpeed];
}

/**
 * The ids arrive as 106 and 101 from the loadout and 103 from an effect. The order of the keys is
 * compared, so a pool left in order of arrival fails.
 */
function poolOrder(): number[] {
  const effects: BuildContribution[] = [{ kind: 'arcane-pool', skillId: 103 }];
  const { hero } = caster(CLEAVE, { arcaneLoadout: [106, 101], effects });
  return [...hero.need(BattleArcanesComponent).remainingPool.keys()];
}

// Rules that show only in numbers: whoever breaks one sees no difference in a battle.
it.each<[rule: string, seen: () => unknown, expected: unknown]>([
  ['a hammer misses the airborne', () => hitOf(HAMMER, 'impact', true).missChanceBasisPoints, 10000],
  [
    'as far as its chances leave it',
    () => hitOf(HAMMER, 'impact', true, AIR_HITS).missChanceBasisPoints,
    4000,
  ],
  ['nobody on the ground', () => hitOf(HAMMER, 'impact', false).missChanceBasisPoints, undefined],
  ['a spear hits the ground plainly', () => hitOf(SPEAR, 'primary', false).skillMultiplierBasisPoints, 17000],
  ['and the airborne harder', () => hitOf(SPEAR, 'primary', true).skillMultiplierBasisPoints, 20000],
  ['skills may begin on cooldown', () => startCooldown(), 180],
  ['which reductions shorten together', () => startCooldown(2000, 500), 135],
  ['but never take away whole', () => startCooldown(10000), 1],
  ['a clone gets its bonus in full', () => attacksOf(ofClone(MaximumAttack, 50)), [40, 90]],
  ['its least attack is not above its greatest', () => attacksOf(ofClone(MinimumAttack, 50)), [40, 40]],
  ['it lives', () => clone({ attributes: { [Health]: 2 } }).need(BattleActorComponent).attributes[Health], 1],
  ['it stands inside the world', () => xOf(clone({}, 50)), 0],
  ['one cast throws up once', () => thrownAnewBy(1, 1, 2), [true, false, true]],
  ['whoever is thrown may act at once', lockAfterThrow, 0],
  ['a leap takes off as its clip plays', takeoffTick, 11],
  ['a toggled request has no target', toggledRequest, [{ skillId: CLEAVE }]],
  ['attributes are rounded at every step', changedSpeed, 109],
  ['the arcane pool is drawn from in ascending id', poolOrder, [101, 103, 106]],
])('%s', (_, seen, expected) => {
  // toEqual compares arrays and objects by content, and passes over properties that are undefined.
  expect(seen()).toEqual(expected);
});
