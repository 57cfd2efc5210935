/*
 * Checks how queued hits land within a tick, through a small staged battle rather than by calling
 * the damage systems directly. Two fighters are set up, hits are pushed into the context's queue,
 * one run lands them, and the recorded events and the fighters' components are compared with what
 * is expected. The hits used here do 100 damage when nothing changes them, which is where the
 * expected numbers come from.
 */
import { describe, expect, test } from 'vitest';
import type { Entity } from '../../../engine/entities';
import { combatantState } from '../../rules/combatantState';
import { healthOf, LANE_Y, Skirmish } from '../../testSkirmish';
import { CombatAttributeId } from '../attributes';
import {
  BattleBodyComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattlePositionComponent,
} from '../components';
import type { PendingDamage } from '../tickContext';
import { PendingDamageQueue } from './pendingDamageQueue';

const { Health, LifeSteal, ReflectRatio, BlockChance } = CombatAttributeId;
const EVENTS = ['combat/damaged', 'combat/avoided', 'combat/healed', 'combat/died', 'entity/despawned'];

/**
 * Carries neither a skill nor a snapshot unless the caller adds them, so by default the attacker's
 * present state decides whether the hit may land.
 */
const hit = (source: Entity, target: Entity, more: Partial<PendingDamage> = {}): PendingDamage => ({
  sourceEntityId: source.id,
  targetEntityId: target.id,
  request: { sourceTag: 'skill', damageType: 'physical', skillMultiplierBasisPoints: 10000 },
  ...more,
});
const basicHit: PendingDamage['request'] = {
  sourceTag: 'normal-attack',
  damageType: 'physical',
  skillMultiplierBasisPoints: 10000,
};

/**
 * Places the hero before the enemy, so the hero is the one created first. Attributes left out keep
 * whatever the staging gives by default.
 */
function fight(heroAttributes = {}, enemyAttributes = {}) {
  const skirmish = new Skirmish().record(...EVENTS);
  const hero = skirmish.hero(500, { attributes: heroAttributes });
  const enemy = skirmish.enemy(800, { attributes: enemyAttributes });
  return {
    skirmish,
    hero,
    enemy,
    /** Lands these hits in one tick and tells what was heard. */
    land(...entries: PendingDamage[]) {
      for (const entry of entries) skirmish.context.pendingDamage.push(entry);
      skirmish.run();
      // Emptying the log here means a second call to land returns only its own events. The part
      // before the slash is dropped, so 'combat/damaged' is compared as 'damaged'.
      return skirmish.log.splice(0).map(({ type, payload }) => ({ type: type.split('/')[1], ...payload }));
    },
  };
}

test('the queue lets reflections cut in and keeps the order of the rest', () => {
  const queue = new PendingDamageQueue();
  const [a, b, c] = [1, 2, 3].map((id) => ({ sourceEntityId: id }) as PendingDamage);
  // Starts with pushFront on an empty queue, then uses it again after an entry has been taken, so
  // both positions of the head are covered. The final undefined is what ends the loop that drains
  // the queue.
  queue.pushFront(b!);
  queue.push(c!);
  expect(queue.takeFirst()).toBe(b);
  queue.pushFront(a!);
  expect([queue.takeFirst(), queue.takeFirst(), queue.takeFirst()]).toEqual([a, c, undefined]);
});

describe('a tick of hits', () => {
  test('lands thrown-back damage before what still waits', () => {
    const { hero, enemy, land } = fight({}, { [ReflectRatio]: 5000 });
    const heard = land(hit(hero, enemy), hit(hero, enemy));
    expect(heard.map((event) => ('sourceTag' in event ? event.sourceTag : ''))).toEqual([
      'skill',
      'reflected',
      'skill',
      'reflected',
    ]);
    // Two hits take 100 each from the enemy's 1000, and each throws back 5000 basis points of
    // that, 50, so the hero loses 100 in total.
    expect([healthOf(hero), healthOf(enemy)]).toEqual([900, 800]);
  });

  test('tells nothing of hits on the dead, and buries them in ascending id', () => {
    const { skirmish, hero, enemy, land } = fight({}, { [Health]: 100 });
    // Created after the first enemy but struck before it, so the expected deaths show that id
    // order wins over the order of the hits.
    const other = skirmish.enemy(900, { attributes: { [Health]: 100 }, externalId: '42' });
    const body = other.need(BattleBodyComponent);
    // The height and the position are raised by the same amount, so the ground below stays at the
    // lane, where the death must be reported.
    body.airborneHeightMilli = 50000;
    other.need(BattlePositionComponent).yMilli += 50000;
    const heard = land(hit(hero, other), hit(hero, enemy), hit(hero, enemy));
    expect(heard).toMatchObject([
      { type: 'damaged', targetId: other.id },
      { type: 'damaged', targetId: enemy.id },
      { type: 'died', entityId: enemy.id, killerId: hero.id, externalId: undefined },
      { type: 'despawned', entityId: enemy.id },
      { type: 'died', entityId: other.id, externalId: '42', position: { x: 900, y: LANE_Y } },
      { type: 'despawned', entityId: other.id },
    ]);
    expect(skirmish.scene.findEntityById(other.id)).toBeUndefined();
  });

  test('names as killer only who took health', () => {
    const { hero, enemy, land } = fight();
    // The shield swallows the whole first hit, so no health is lost and no source is noted. The
    // next hit finds the shield used up and does take health.
    enemy.need(BattleHealthComponent).currentShield = 100;
    expect(land(hit(hero, enemy))).toMatchObject([{ amount: 100, shieldAmount: 100, healthAmount: 0 }]);
    expect(enemy.need(BattleHealthComponent).lastDamageSourceId).toBeUndefined();
    land(hit(hero, enemy));
    expect(enemy.need(BattleHealthComponent).lastDamageSourceId).toBe(hero.id);
  });

  test('heals who steals life and says what was avoided', () => {
    const { hero, enemy, land } = fight({ [LifeSteal]: 5000 }, { [BlockChance]: 10000 });
    // Leaves room to heal; at full health the stolen amount would be cut to zero and no healing
    // would be told.
    hero.need(BattleHealthComponent).currentHealth = 500;
    expect(land(hit(hero, enemy, { request: basicHit }))).toMatchObject([
      { type: 'damaged' },
      { type: 'healed', entityId: hero.id, amount: 50, source: 'life-steal' },
    ]);
    // The block chance is already certain in the first hit, yet that one lands because its request
    // doesn't allow blocking. This flag is the sole difference, and the blocked hit heals nobody.
    const blockable = { ...basicHit, canBlock: true } as PendingDamage['request'];
    expect(land(hit(hero, enemy, { request: blockable }))).toMatchObject([
      { type: 'avoided', outcome: 'blocked' },
    ]);
  });
});

test('a rule that raises the maximum against some targets leaves nobody with more health than he has', () => {
  const skirmish = new Skirmish();
  const hero = skirmish.hero(500, {
    attributes: { [LifeSteal]: 10000 },
    effects: [
      {
        kind: 'conditional',
        rule: { kind: 'rank-attribute', attributes: [Health], value: 5000, ranks: ['normal'] },
      },
    ],
  });
  const enemy = skirmish.enemy(800);
  skirmish.context.pendingDamage.push(hit(hero, enemy, { request: basicHit }));
  skirmish.context.pendingDamage.push(hit(enemy, hero));
  skirmish.run();
  // The hero strikes first while at full health, so nothing may be added; the enemy's 100 then
  // leaves 900. Health kept above the real maximum of 1000 would show up here as a higher number.
  expect(healthOf(hero)).toBe(900);
});

describe('a hit whose attacker', () => {
  // The three numbers count the hits that land: one judged by the attacker's present state, one
  // with a snapshot, and a basic attack with a snapshot. The stunned attacker's live hit counts
  // although skills are blocked, because that entry names no skill.
  const outcomes: [
    string,
    (attacker: Entity, skirmish: Skirmish) => void,
    live: number,
    snapshot: number,
    basic: number,
  ][] = [
    ['is gone lands only from its snapshot', (attacker, { scene }) => scene.destroyEntity(attacker), 0, 1, 1],
    [
      'has no health left does too',
      (attacker) => {
        attacker.need(BattleHealthComponent).currentHealth = 0;
      },
      0,
      1,
      1,
    ],
    ['is knocked back does too', (attacker) => attacker.add(new BattleMotionComponent('knockback')), 0, 1, 1],
    [
      'is stunned lands no basic attack at all',
      (attacker, skirmish) =>
        skirmish.buff(attacker, 1201, { blockedActions: ['normal-attack', 'movement', 'skill'] }),
      1,
      1,
      0,
    ],
  ];
  test.each(outcomes)('%s', (_, change, live, snapshot, basic) => {
    const { skirmish, hero, enemy, land } = fight();
    // Must be taken before the change, so that it holds the attacker as it was when able to
    // strike.
    const sourceSnapshot = combatantState(enemy);
    change(enemy, skirmish);
    const struck = (...entries: PendingDamage[]) =>
      land(...entries).filter(({ type }) => type === 'damaged').length;
    expect(struck(hit(enemy, hero), hit(enemy, hero, { sourceSnapshot }))).toBe(live + snapshot);
    expect(struck(hit(enemy, hero, { sourceSnapshot, request: basicHit }))).toBe(basic);
  });
});
