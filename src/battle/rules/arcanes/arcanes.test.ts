/*
 * Plays short fights to check how arcanes are drawn, dropped, learned and cast. The shared helper
 * sets up a hero at 1000 and records the events that the cases compare. Time is counted in ticks,
 * 30 to a second, so a delay of 500 ms shows up as 15 ticks. Chances and shares are in basis
 * points, where 10000 makes an outcome certain and the cases independent of luck.
 */
import { describe, expect, it } from 'vitest';
import { CombatAttributeId } from '../../sim/attributes';
import { BattleActorComponent, BattleHealthComponent, BattlePositionComponent } from '../../sim/components';
import { SeededBattleRandom } from '../../sim/random';
import { type FighterOptions, healthOf, Skirmish, xOf } from '../../testSkirmish';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import type { BuildContribution } from '../loadout/build';
import {
  type ArcaneDropContext,
  BattleArcaneDropComponent,
  BattleArcanesComponent,
} from './arcaneComponents';
import { takePool } from './arcaneDrops';

const [ARROW, BURN, FREEZE, WARD, HEAL, ICE, THUNDER, POISON] = [101, 102, 103, 104, 105, 106, 107, 108];
/**
 * Enough health for an enemy to outlast every hit, so that no target dies in the middle of a
 * count.
 */
const TOUGH: FighterOptions = { attributes: { [CombatAttributeId.Health]: 100000 } };

function bearer(
  arcaneLoadout: readonly number[],
  effects: readonly BuildContribution[] = [],
  given: FighterOptions = {},
) {
  // Only the event types named here reach the log, and the cases rely on that when they count
  // entries or take the first one.
  const fight = new Skirmish().record(
    'arcane/acquired',
    'arcane/dropped',
    'arcane/cast',
    'combat/damaged',
    'combat/healed',
  );
  const hero = fight.hero(1000, { arcaneLoadout, effects, ...given });
  const ground: ArcaneDropContext = {
    scene: fight.scene,
    distanceAhead: 120,
    collectDelayMs: 500,
    worldWidth: 4000,
    infiniteHorizontal: false,
  };
  // With a context the arcane falls to the ground and is collected later; without one it is
  // learned within the call.
  const grant = (wave: number, context?: ArcaneDropContext) =>
    fight.arcanes.grantWave(hero, fight.tick, fight.events, wave, context);
  const logged = (type: string) => fight.log.filter((event) => event.type === type);
  return { fight, hero, ground, grant, logged, arcanes: hero.need(BattleArcanesComponent) };
}

/**
 * Arcanes known from the start at level 1, which spares a case the draw and the flight.
 */
const starting = (...ids: number[]): BuildContribution[] =>
  ids.map((skillId) => ({ kind: 'arcane-start', skillId, level: 1 }));

describe('pool', () => {
  it('refuses what cannot be carried', () => {
    const { hero, fight } = bearer([]);
    // A repeated id is refused outright instead of being counted as two draws.
    expect(() => fight.arcanes.configureActor(hero, [ARROW, ARROW])).toThrow('奥术携带列表不能重复');
    expect(() => fight.arcanes.configureActor(hero, [10100])).toThrow('携带的 10100 不是奥术');
  });

  it('gives one a wave until it is empty', () => {
    // The carried arcane gives one draw and the build adds two of another, three in all.
    const { grant, arcanes, logged } = bearer([ICE], [{ kind: 'arcane-pool', skillId: ARROW, count: 2 }]);
    // The repeated wave 1 is turned away and wave 4 finds the pool empty, so five calls bring
    // three arcanes.
    for (const wave of [1, 1, 2, 3, 4]) grant(wave);
    expect(
      logged('arcane/acquired')
        .map(({ payload }) => payload.skillId)
        .sort(),
    ).toEqual([ARROW, ARROW, ICE]);
    // Wave 4 is missing because a wave is noted only once a draw has succeeded.
    expect([...arcanes.grantedWaves]).toEqual([1, 2, 3]);
    // Both draws of the arrow were used, so it stands at level 2 whatever the order of the draws.
    expect(arcanes.learned.get(ARROW)?.level).toBe(2);
  });

  it('draws by the number of draws left', () => {
    let ices = 0;
    for (let seed = 1; seed <= 300; seed++) {
      const component = new BattleArcanesComponent([
        { skillId: ARROW, count: 1 },
        { skillId: ICE, count: 2 },
      ]);
      if (takePool(component, new SeededBattleRandom(seed * 7919)) === ICE) ices++;
    }
    // Two draws in three belong to this arcane, so the share should lie near 0.67. The seeds are
    // fixed, so the outcome is the same on every run.
    expect(ices / 300).toBeGreaterThan(0.58);
    expect(ices / 300).toBeLessThan(0.75);
  });
});

describe('drops', () => {
  it('fall ahead, fly to their owner and strengthen it', () => {
    const { FirePenetration } = CombatAttributeId;
    const { fight, hero, ground, grant, logged } = bearer(
      [HEAL],
      [
        { kind: 'arcane-pickup-attribute', attributeId: FirePenetration, basisPoints: 150 },
        { kind: 'arcane-pickup-healing', basisPoints: 1000 },
      ],
    );
    // Lowered so that the healing from the pickup and from the arcane itself can both be seen.
    hero.need(BattleHealthComponent).currentHealth = 500;
    fight.run(3);
    grant(1, ground);
    const [drop] = fight.scene.queryAll(BattleArcaneDropComponent);
    // The hero stands at 1000 and the drop falls 120 ahead.
    expect(xOf(drop!)).toBe(1120);
    expect(fight.arcanes.effects(fight.scene)).toMatchObject([
      { id: -drop!.id - 1, kind: 'arcane-drop', x: 1120, y: 128, width: 28 },
    ]);
    // One tick short of the 15 that the flight takes: the drop is close to the hero but nothing
    // has been learned.
    fight.run(14);
    expect(xOf(drop!)).toBeGreaterThan(1000);
    expect(logged('arcane/acquired')).toEqual([]);
    fight.run();
    // The drop fell at tick 3 and is collected 15 ticks later.
    expect(logged('arcane/acquired')).toMatchObject([{ tick: 18, payload: { level: 1, previousLevel: 0 } }]);
    expect(hero.need(BattleActorComponent).attributes[FirePenetration]).toBe(150);
    // A tenth from the pickup, then a twentieth from the arcane, which is ready at once.
    expect(healthOf(hero)).toBe(650);
    // The full cooldown remains because the arcane was cast in the very tick in which it was
    // collected.
    expect(fight.arcanes.snapshot(hero, fight.tick)).toMatchObject([
      { id: HEAL, level: 1, cooldownTicks: 450, totalCooldownTicks: 450, armed: false },
    ]);
  });

  it('may bring one more, and are lost with their owner', () => {
    const { fight, hero, ground, grant, arcanes, logged } = bearer(
      [ARROW, ICE, BURN],
      [{ kind: 'arcane-extra-drop', basisPoints: 10000 }],
    );
    // The first drop falls within this call, at tick 0.
    grant(1, ground);
    fight.run(5);
    // The extra drop is due after 150 ms, or 4.5 ticks, which comes out as 5. It brings no further
    // one.
    expect(logged('arcane/dropped').map(({ tick }) => tick)).toEqual([0, 5]);
    // Three arcanes with one draw each, less the find and its extra drop.
    expect(arcanes.remainingPool.size).toBe(1);
    // Neither drop has reached the hero by now, so both must vanish without teaching anything.
    hero.need(BattleHealthComponent).currentHealth = 0;
    fight.run();
    expect(fight.scene.queryAll(BattleArcaneDropComponent)).toEqual([]);
    expect(logged('arcane/acquired')).toEqual([]);
  });

  it('come weakened at the start, until a sound one is found', () => {
    // Half of the damage multiplier is taken away.
    const weakening = { kind: 'damage', basisPoints: 5000 } as const;
    const { fight, grant, arcanes } = bearer(
      [ARROW],
      [{ kind: 'arcane-starting-drop', skillId: ARROW, weakening }],
    );
    const multiplier = () => arcanes.learned.get(ARROW)?.operations[0]?.values.damageMultiplierBasisPoints;
    fight.run(30);
    // The drop falls at tick 15 and has been collected by tick 30, and the multiplier shows the
    // weakened 4000.
    expect([fight.log[0]?.tick, multiplier()]).toEqual([15, 4000]);
    // The starting drop took nothing from the pool, so the arrow's own draw is still there. This
    // find raises the level and lifts the weakening at once.
    grant(1);
    expect(multiplier()).toBe(8800);
  });
});

describe('casting', () => {
  it('tries the highest id first and shoots at the current target, then the nearest', () => {
    const { fight, logged } = bearer(
      [],
      [
        ...starting(ARROW, THUNDER),
        {
          kind: 'skill-parameter',
          skillId: ARROW,
          parameter: 'projectileCount',
          modifier: { operation: 'add', value: 2 },
        },
      ],
    );
    // The far enemy is placed first, so the order of creation cannot pass for the order of
    // distance.
    const far = fight.enemy(1400, TOUGH);
    const near = fight.enemy(1200, TOUGH);
    fight.run();
    expect(logged('arcane/cast').map(({ payload }) => payload.skillId)).toEqual([THUNDER, ARROW]);
    // The lightning strikes in the tick of its cast, while the arrows still have to fly.
    expect(logged('combat/damaged')).toMatchObject([{ tick: 1, payload: { damageType: 'lightning' } }]);
    fight.run(15);
    // The first entry is the lightning. Of the three arrows two go to the near enemy and one to
    // the far one, whose hit comes last because of the longer flight.
    const arrows = logged('combat/damaged').slice(1);
    expect(arrows.map(({ payload }) => payload.targetId)).toEqual([near.id, near.id, far.id]);
  });

  it('pierces on a straight way', () => {
    const { fight, logged } = bearer(
      [],
      [...starting(ARROW), { kind: 'arcane-pierce', skillId: ARROW, count: 1 }],
    );
    // Three enemies in one line, with one extra target allowed: the arrow ends after the second
    // and the third is left alone.
    const ids = [1200, 1400, 1600].map((x) => fight.enemy(x, TOUGH).id);
    fight.run(30);
    expect(logged('combat/damaged').map(({ payload }) => ids.indexOf(payload.targetId as number))).toEqual([
      0, 1,
    ]);
  });

  it('arms for the next hit that does damage', () => {
    const { fight, hero, logged } = bearer([], starting(BURN, POISON), {
      attributes: { [CombatAttributeId.AttackSpeed]: 10000, [CombatAttributeId.FireAttack]: 50 },
    });
    // Without an enemy in the fight both arcanes can arm but have no hit to be spent on.
    fight.run(2);
    expect(fight.arcanes.snapshot(hero, 2).map(({ armed }) => armed)).toEqual([true, true]);
    const enemy = fight.enemy(1050, TOUGH);
    fight.run(8);
    // A single hit within these ticks, so both effects below must come from it.
    expect(logged('combat/damaged')).toHaveLength(1);
    expect(enemy.need(BattleBuffsComponent).instances).toMatchObject([
      { rawDamage: 20, damageType: 'poison' },
      // 60 % of the fire attack, and half of 60 % of the attack.
      { runtimeName: `arcane:1102:${hero.id}:102`, rawDamage: 30 + 30, damageType: 'fire' },
    ]);
    // The same hit used up both charges.
    expect(fight.arcanes.snapshot(hero, 2).map(({ armed }) => armed)).toEqual([false, false]);
  });

  it('heals when there is something to heal or to dispel', () => {
    const { fight, hero, logged } = bearer(
      [],
      [...starting(HEAL), { kind: 'arcane-heal-dispel', chance: 10000, count: 1 }],
    );
    fight.run(5);
    // At full health and without a debuff the arcane holds its cast back, although it is ready.
    expect(logged('arcane/cast')).toEqual([]);
    // The buff alone gives it a reason, with no health lost, and is gone after the cast.
    fight.buff(hero, 1401, { strength: 100, expiresAt: 500 });
    fight.run();
    expect(logged('arcane/cast')).toHaveLength(1);
    expect(hero.need(BattleBuffsComponent).instances).toEqual([]);
  });

  it('freezes only the current target, and wards only in need', () => {
    const { fight, hero, logged } = bearer(
      [],
      [...starting(FREEZE, WARD), { kind: 'arcane-freeze-vulnerability', basisPoints: 700 }],
    );
    fight.run(3);
    // With no enemy there is neither a target to freeze nor a need for the ward.
    expect(logged('arcane/cast')).toEqual([]);
    const enemy = fight.enemy(1400, TOUGH);
    fight.run();
    // An enemy 400 away is frozen, but does not yet call for the ward.
    expect(logged('arcane/cast').map(({ payload }) => payload.skillId)).toEqual([FREEZE]);
    expect(enemy.need(BattleBuffsComponent).instances[0]).toMatchObject({
      blockedActions: ['movement', 'normal-attack', 'skill'],
      arcaneLinkedEffects: { incomingDamageBonus: 700 },
    });
    // Now 200 from the hero, which is near enough for the ward.
    enemy.need(BattlePositionComponent).xMilli = 1200000;
    fight.run();
    expect(logged('arcane/cast').at(-1)?.payload).toMatchObject({ entityId: hero.id, skillId: WARD });
  });
});

it('answers lost health once for each threshold reached', () => {
  const { fight, hero, logged } = bearer(
    [],
    [{ kind: 'arcane-health-cast', skillId: HEAL, level: 1, threshold: 1000 }],
  );
  const health = hero.need(BattleHealthComponent);
  const castsAt = (current: number) => {
    health.currentHealth = current;
    const before = logged('arcane/cast').length;
    fight.run(3);
    return logged('arcane/cast').length - before;
  };
  // A threshold of 1000 is a tenth of the 1000 health. At 750 two steps are lost, yet one cast
  // answers them; 650 reaches the third. Going up to 900 and back to 650 reaches no new step, and
  // 500 reaches the fifth.
  expect([750, 650, 900, 650, 500].map(castsAt)).toEqual([1, 1, 0, 0, 1]);
});

it('lets basic attacks set off arcanes', () => {
  const { fight, logged } = bearer(
    [],
    [{ kind: 'arcane-attack-cast', skillId: THUNDER, level: 1, chance: 10000 }],
    {
      attributes: { [CombatAttributeId.AttackSpeed]: 10000 },
    },
  );
  // Close enough for basic attacks, which have to land before the arcane can answer.
  fight.enemy(1050, TOUGH);
  fight.run(8);
  expect(logged('arcane/cast')).toHaveLength(1);
  // The order shows that the lightning follows from the attack and not the other way round.
  expect(logged('combat/damaged').map(({ payload }) => payload.damageType)).toEqual([
    'physical',
    'lightning',
  ]);
});
