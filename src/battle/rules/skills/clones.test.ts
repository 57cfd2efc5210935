/*
 * Checks summoned clones in a small simulated fight: where they stand, what they inherit, how they
 * end, when their attack gains a bonus and which buffs they hold. summoning sets a hero at 1000
 * and an enemy at 1250 and runs the fight once, so a test starts with the clones already there.
 * The tests then read the scene and the recorded events, some after changing health, buffs or
 * time.
 */
import { describe, expect, it } from 'vitest';
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId } from '../../sim/attributes';
import { BattleActorComponent, BattleHealthComponent, BattleSummonComponent } from '../../sim/components';
import { COMBAT, type FighterOptions, healthOf, Skirmish, xOf } from '../../testSkirmish';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import { BattleSummonSystem, summonAttackRequest } from './clones';

const CLONE = 10800;
const { Health, AttackSpeed, MovementSpeed, MinimumAttack, BlockChance } = CombatAttributeId;

/** The clones appear in the first tick and last for eight seconds. */
function summoning(nodes: readonly number[] = [], options: FighterOptions = {}) {
  // 'combat/died' is recorded so that the expiry test can show that none occurred.
  const fight = new Skirmish().record(
    'combat/damaged',
    'entity/despawned',
    'combat/died',
    'combat/action-cue',
  );
  // options are spread last, so a test that passed skills of its own would replace this list, the
  // clone skill included.
  const hero = fight.hero(1000, { skills: [CLONE, ...nodes].map((id) => ({ id, level: 1 })), ...options });
  const enemy = fight.enemy(1250);
  // A function rather than a list, because clones are replaced and removed while a test runs.
  const clones = () => [...fight.scene.queryAll(BattleSummonComponent)];
  const eventsOf = (type: string) => fight.log.filter((event) => event.type === type);
  fight.run();
  return { fight, hero, enemy, clones, eventsOf };
}

const attributesOf = (entity: Entity) => entity.need(BattleActorComponent).attributes;

it('stands behind its owner, with a share of its attributes and its full speed', () => {
  const { clones, eventsOf } = summoning([10830], {
    attributes: { [Health]: 1001, [AttackSpeed]: 12345, [MovementSpeed]: 222 },
  });
  // Node 10830 makes it two clones, 100 and 200 behind the hero at 1000.
  expect(clones().map(xOf)).toEqual([900, 800]);
  expect(eventsOf('combat/action-cue').map(({ payload }) => payload.x)).toEqual([900, 800]);
  const [clone] = clones();
  // Health shows the share: 40 per cent of 1001 is 400.4, kept as 400.
  expect(attributesOf(clone!)).toMatchObject({ [Health]: 400, [AttackSpeed]: 12345, [MovementSpeed]: 222 });
  expect([clone!.need(BattleActorComponent).displayName, healthOf(clone!)]).toEqual(['hero·分身', 400]);
});

it('keeps overgrown attributes within their bounds', () => {
  const modifier = { operation: 'add', value: 99999 } as const;
  const { clones } = summoning([], {
    effects: [
      { kind: 'summon-attribute', skillId: CLONE, attributeId: BlockChance, modifier },
      { kind: 'summon-attribute', skillId: CLONE, attributeId: MinimumAttack, modifier },
      {
        kind: 'skill-parameter',
        skillId: CLONE,
        parameter: 'inheritedAttributeBasisPoints',
        modifier: { operation: 'override', value: 30000 },
      },
    ],
    attributes: { [BlockChance]: 9000 },
  });
  // A block chance of 9000 at 300 per cent would be 27000 even before the added 99999, and is held
  // at 10000. Health of 3000 shows that the share itself may exceed 100 per cent.
  expect(attributesOf(clones()[0]!)).toMatchObject({
    [BlockChance]: 10000,
    [MinimumAttack]: 300,
    [Health]: 3000,
  });
});

describe('end of a clone', () => {
  // 5000 basis points are half of the clone's health. The clone at 900 is 350 away from the enemy,
  // and the blast is wide enough to reach it.
  const explosion: FighterOptions = {
    effects: [
      {
        kind: 'skill-mechanic',
        skillId: CLONE,
        mechanic: { kind: 'expiry-explosion', basisPoints: 5000, width: 800, height: 100 },
      },
    ],
  };

  it('bursts with half its health at the start of its last tick, and leaves without dying', () => {
    const { fight, clones, enemy, eventsOf } = summoning([], explosion);
    // Lowered so that the result depends on current health: half of 300 is 150, which takes the
    // enemy from 1000 to 850.
    clones()[0]!.need(BattleHealthComponent).currentHealth = 300;
    // The clones appeared in the tick that summoning ran, so 239 more end one tick before the
    // expiry. The enemy is still unhurt then, and the later loss is the blast alone.
    fight.run(239);
    expect([clones().length, healthOf(enemy)]).toEqual([1, 1000]);
    fight.run();
    expect([clones().length, healthOf(enemy)]).toEqual([0, 850]);
    expect([eventsOf('entity/despawned').length, eventsOf('combat/died').length]).toEqual([1, 0]);
  });

  it('goes quietly when it is replaced or its owner falls', () => {
    const { fight, hero, clones, enemy } = summoning([], explosion);
    const [first] = clones();
    const { skill } = first!.need(BattleSummonComponent);
    // Spawning again for the same owner and skill removes the first clone as replaced.
    new BattleSummonSystem(COMBAT).spawn(fight.context, hero, skill);
    expect(clones()).toHaveLength(1);
    expect(clones()[0]).not.toBe(first);
    // From here on the loss of the owner is tested. The enemy's full health at the end covers both
    // removals.
    hero.need(BattleHealthComponent).currentHealth = 0;
    fight.run();
    expect([clones().length, healthOf(enemy)]).toEqual([0, 1000]);
  });
});

it('strikes harder at what burns, as long as it strikes with fire', () => {
  const damageAgainstBurning = (...nodes: number[]) => {
    const { fight, clones, enemy } = summoning(nodes);
    // Taken before the buff is applied, so that the pair of values shows what burning alone adds.
    const before = summonAttackRequest(clones()[0]!, enemy)!.skillMultiplierBasisPoints;
    fight.buff(enemy, 1102, { expiresAt: 100 });
    const { sourceTag, damageType, skillMultiplierBasisPoints } = summonAttackRequest(clones()[0]!, enemy)!;
    return [sourceTag, damageType, before, skillMultiplierBasisPoints];
  };
  // The fire clone gains 2000 basis points; the poison clone gains none, although its target burns
  // just the same.
  expect(damageAgainstBurning(10810, 10811)).toEqual(['normal-attack', 'fire', 10000, 12000]);
  expect(damageAgainstBurning(10820, 10821)).toEqual(['normal-attack', 'poison', 10000, 10000]);
});

it('gives clones the immunity that their skill names', () => {
  const { fight, clones } = summoning([10830, 10831]);
  for (const clone of clones()) fight.buff(clone, 1201, { expiresAt: 50 });
  const held = clones().map((clone) =>
    clone.need(BattleBuffsComponent).instances.map(({ config }) => config.id),
  );
  // Buff 1201 has taken hold on neither clone; 2401 is the sole buff that each of them has.
  expect(held).toEqual([[2401], [2401]]);
});
