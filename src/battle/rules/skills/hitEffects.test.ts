/*
 * Runs small fights and checks what a skill hit leaves behind: burning, healing on a kill, and
 * bursts with their knockback. blow sets up the fight, run moves it on, and the assertions read
 * health, buffs, positions, effects and the recorded events.
 */
import { describe, expect, it } from 'vitest';
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId } from '../../sim/attributes';
import { BattleHealthComponent, BattleMotionComponent } from '../../sim/components';
import { type FighterOptions, healthOf, Skirmish, xOf } from '../../testSkirmish';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import type { SkillMechanic } from '../loadout/build';

const [CLEAVE, HAMMER] = [10100, 10500];

/**
 * Puts the hero at x 1000 with its nodes at level 1. The enemies come back in the order given, so
 * an index in a test matches its list.
 */
function blow(
  nodes: readonly number[],
  enemies: readonly [number, FighterOptions?][],
  options: FighterOptions = {},
) {
  const fight = new Skirmish().record('combat/healed', 'combat/damaged');
  const hero = fight.hero(1000, { skills: nodes.map((id) => ({ id, level: 1 })), ...options });
  return { fight, hero, enemies: enemies.map(([x, given]) => fight.enemy(x, given)) };
}

const buffsOf = (entity: Entity) => entity.need(BattleBuffsComponent).instances;

describe('buffs of a skill', () => {
  it('burn by the damage of the hit, not by the bonus it already had', () => {
    // The shield of 500 is larger than the hit of 240, which shows that burning needs no loss of
    // health.
    const { fight, enemies } = blow([CLEAVE, 10110, 10111], [[1050, { initialShield: 500 }]], {
      effects: [{ kind: 'outgoing-damage', basisPoints: 5000 }],
    });
    fight.run();
    expect(buffsOf(enemies[0]!)).toMatchObject([
      {
        runtimeName: expect.stringMatching(/^burning:65536:\d+$/),
        nodeId: 10111,
        nextTick: 31,
        intervalTicks: 30,
        expiresAt: 91,
        // 20 % of 100 × 160 % × 150 %, though a shield took it all.
        rawDamage: 48,
        damageType: 'fire',
        sourceSnapshot: { outgoingDamageBonusBasisPoints: 0 },
      },
    ]);
    fight.run(95);
    // The hit is 100 × 160 % × 150 % = 240. Burning ticks at 31, 61 and 91, so the tick on which
    // it expires still counts.
    expect(fight.log.map(({ payload }) => payload.amount)).toEqual([240, 48, 48, 48]);
  });

  it('stay away from the dead', () => {
    // With 1 health the enemy dies of the hit itself, before the buffs are handed out.
    const { fight, enemies } = blow(
      [CLEAVE, 10120, 10121],
      [[1050, { attributes: { [CombatAttributeId.Health]: 1 } }]],
    );
    fight.run();
    expect(buffsOf(enemies[0]!)).toEqual([]);
  });
});

it('gives health back for every enemy that a hammer kills', () => {
  const weak = { attributes: { [CombatAttributeId.Health]: 10 } };
  const { fight, hero } = blow([HAMMER, 10510, 10511], [[1300, weak], [1350, weak], [1400]]);
  // Lowered so that there is room for the healing to show.
  hero.need(BattleHealthComponent).currentHealth = 500;
  fight.run(10);
  // The third enemy has no lowered health and survives, so there are two heals and not three.
  expect(
    fight.log.filter(({ type }) => type === 'combat/healed').map(({ payload }) => payload.amount),
  ).toEqual([20, 20]);
});

describe('hit areas', () => {
  const burst = (basisPoints: number, width: number, knockbackDistance: number): SkillMechanic => ({
    kind: 'hit-area',
    area: 'freeze-burst',
    damageType: 'frost',
    basisPoints,
    width,
    height: 100,
    knockbackDistance,
  });
  const bursting = (...mechanics: SkillMechanic[]): FighterOptions => ({
    effects: mechanics.map((mechanic) => ({ kind: 'skill-mechanic', skillId: CLEAVE, mechanic })),
  });

  it('merge by kind, reach those around, and push them away', () => {
    // Together the bursts make 5000 basis points, 300 wide, with a push of 60.
    const { fight, enemies } = blow(
      [CLEAVE],
      [[1050], [1200], [1400]],
      bursting(burst(3000, 100, 60), burst(2000, 300, 0)),
    );
    fight.run();
    // Half of the 160 hit is 80. The first enemy takes both, the second only the burst, since 150
    // to each side of 1050 reaches 1200 but not 1400.
    expect(enemies.map(healthOf)).toEqual([1000 - 160 - 80, 920, 1000]);
    expect(fight.skills.effects()).toMatchObject([
      { kind: 'hit-area', x: 1050, y: 100, width: 300, height: 100 },
    ]);
    expect(enemies.map((enemy) => enemy.get(BattleMotionComponent)?.kind)).toEqual([
      'knockback',
      'knockback',
      undefined,
    ]);
    fight.run(20);
    // The two that were reached end 60 further on; the third has not moved.
    expect(enemies.map(xOf)).toEqual([1110, 1260, 1400]);
  });

  it('leave nothing when they come to nothing', () => {
    // 10 basis points of 160 are 0.16, which leaves no whole point of damage, so nothing is drawn
    // either.
    const { fight, enemies } = blow([CLEAVE], [[1050]], bursting(burst(10, 100, 0)));
    fight.run();
    expect([healthOf(enemies[0]!), fight.skills.effects()]).toEqual([840, []]);
  });
});
