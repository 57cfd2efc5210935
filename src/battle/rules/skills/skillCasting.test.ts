/*
 * Runs small fights tick by tick and checks when skills are cast, when they hit and what becomes
 * of requests that cannot be met. The duel helper sets up one hero and one enemy, records four
 * kinds of event and hands out the hero's live skill state, so tests read both the log and the
 * component. Expected ticks count from 1 at 30 ticks a second, and most of them are sums of a
 * commit tick, a hit offset and a recovery.
 */
import { describe, expect, it } from 'vitest';
import { CombatAttributeId } from '../../sim/attributes';
import {
  BattleHealthComponent,
  BattlePlayerControlComponent,
  BattlePositionComponent,
} from '../../sim/components';
import { type FighterOptions, healthOf, Skirmish, xOf } from '../../testSkirmish';
import { skillHitOffsets } from './castStart';
import { BattleSkillsComponent } from './skillComponents';

const [CLEAVE, CHARGE, SPEAR, FLURRY, WAVE, CLONE] = [10100, 10300, 10400, 10600, 10700, 10800];

/**
 * The hit at 300 ms falls 9 ticks after the cast begins, so a cast on tick 1 strikes on tick 10.
 */
const swing = { animation: 'normalB', durationMs: 600, hitTimesMs: [300] };

function duel(skills: readonly number[], enemyX: number, options: FighterOptions = {}) {
  const fight = new Skirmish().record(
    'skill/cast',
    'combat/damaged',
    'command/rejected',
    'combat/action-cue',
  );
  // The options are spread last, so a test can replace the skills or the actions given here.
  const hero = fight.hero(1000, {
    skills: skills.map((id) => ({ id, level: 1 })),
    skillActions: Object.fromEntries(skills.map((id) => [id, swing])),
    ...options,
  });
  // The large health pool keeps the enemy alive through the long runs, and any damage shows as a
  // drop below 1000000.
  const enemy = fight.enemy(enemyX, { attributes: { [CombatAttributeId.Health]: 1000000 } });
  const ticksOf = (type: string) => fight.log.filter((event) => event.type === type).map(({ tick }) => tick);
  return { fight, hero, enemy, ticksOf, state: hero.need(BattleSkillsComponent) };
}

describe('timing', () => {
  // Two hit times 9 ticks apart carry on at that distance. After a lone hit time the gaps are 8, 7
  // and 8 ticks, so a fixed whole gap would fail the second row, while the rows without hit times
  // do expect even gaps.
  it.each([
    ['hit times, then their last distance', [300, 600], 1, [9, 18, 27, 36]],
    ['one hit time, then the usual distance', [300], 1, [9, 17, 24, 32]],
    ['no hit times', undefined, 1, [0, 8, 16, 24]],
    ['no hit times, slowed', undefined, 0.7, [0, 11, 22, 33]],
  ])('takes %s', (_, hitTimesMs, rate, offsets) => {
    expect(skillHitOffsets({ hitTimesMs }, 4, 30, rate)).toEqual(offsets);
  });

  it('strikes at the hit time, then recovers, then casts the next skill', () => {
    const { fight, ticksOf } = duel([CLEAVE, FLURRY], 1050);
    fight.run(60);
    // The flurry comes first and lasts until its third hit (24 ticks) has been recovered from (12).
    expect(ticksOf('skill/cast')).toEqual([1, 37]);
    // The flurry commits on tick 1 and hits at offsets 9, 17 and 24. The cleave commits on tick 37
    // and hits 9 ticks later.
    expect(ticksOf('combat/damaged')).toEqual([10, 18, 25, 46]);
  });

  it('counts the cooldown from the commit and waits with the animation for a pull', () => {
    const { fight, hero, enemy, ticksOf, state } = duel([FLURRY, 10610, 10611], 1300);
    fight.run(8);
    expect(ticksOf('skill/cast')).toEqual([8]);
    // The commit is on tick 1 although the cast event comes on tick 8, so the 12 seconds end on
    // tick 361 and not on 368.
    expect(state.cooldownUntil.get(FLURRY)).toBe(1 + 12 * 30);
    expect(xOf(enemy)).toBe(1150);
    expect(hero.need(BattlePositionComponent).facing).toBe(1);
  });

  it.each([200, 400])(
    'finds room for skills between swings without a gap that hit after %d of 400 ms',
    (hitTime) => {
      const { fight, ticksOf } = duel([CLEAVE], 1050, {
        attributes: { [CombatAttributeId.AttackSpeed]: 25000 },
        basicAttackActions: [{ animation: 'normalA', durationMs: 400, hitTimesMs: [hitTime] }],
        startSkillsOnCooldown: true,
      });
      fight.run(195);
      const [cast] = ticksOf('skill/cast');
      // The cleave's cooldown is 180 ticks, so its first chance after starting on cooldown is tick
      // 181.
      expect([cast, ticksOf('skill/cast').length]).toEqual([181, 1]);
      // One every twelve ticks up to the cast, whose own comes later.
      expect(ticksOf('combat/damaged').filter((tick) => tick <= cast!)).toHaveLength(15);
    },
  );
});

describe('requests', () => {
  it('keeps one a skill, toggles it and refuses what cannot be', () => {
    const { fight, hero, enemy, state } = duel([CLEAVE], 3000);
    // With automatic casting off, only the requests made below can act.
    hero.need(BattlePlayerControlComponent).autoSkillEnabled = false;
    const command = (
      type: 'toggle-pending-skill' | 'cancel-pending-skill',
      skillId: number,
      actorId = hero.id,
    ) => fight.skills.enqueue({ sequence: 5, tick: 1, actorId, source: 'local', payload: { type, skillId } });
    fight.order(hero, CLEAVE, enemy.id);
    // A second order for a skill that is already pending is ignored, so the first target stays.
    fight.order(hero, CLEAVE, 99);
    fight.run();
    expect(state.pending).toEqual([{ skillId: CLEAVE, targetId: enemy.id }]);
    command('toggle-pending-skill', CLEAVE);
    fight.run();
    expect(state.pending).toEqual([]);
    // Cancelling a skill that is not pending does nothing and is not rejected, so it leaves no
    // entry in the log.
    command('cancel-pending-skill', CLEAVE);
    command('toggle-pending-skill', WAVE);
    command('toggle-pending-skill', CLEAVE, 5);
    fight.run();
    expect(fight.log.map(({ payload }) => payload.reason)).toEqual(['skill-not-learned', 'actor-missing']);
  });

  it('walks to a target that is out of reach and forgets one that has died', () => {
    const { fight, hero, enemy, state } = duel([CLEAVE], 1500, {
      attributes: { [CombatAttributeId.MovementSpeed]: 300 },
    });
    hero.need(BattlePlayerControlComponent).autoSkillEnabled = false;
    fight.order(hero, CLEAVE, enemy.id);
    fight.run();
    expect(state.approach).toEqual({ targetId: enemy.id, metric: 'body-gap', maximumMilli: 0 });
    enemy.need(BattleHealthComponent).currentHealth = 0;
    fight.run();
    expect(state.pending).toEqual([]);
  });

  it('gets there and casts', () => {
    const { fight, hero, enemy, ticksOf } = duel([CLEAVE], 1500, {
      attributes: { [CombatAttributeId.MovementSpeed]: 300 },
    });
    fight.run(60);
    expect(ticksOf('skill/cast')).toHaveLength(1);
    // The hero stops 60 short of the enemy's centre, where the gap between the bodies is 0.
    expect(xOf(hero)).toBe(1440);
    expect(healthOf(enemy)).toBeLessThan(1000000);
  });
});

it('repeats a cast on cooldown, once', () => {
  const { fight, ticksOf } = duel([CLEAVE], 1050, {
    effects: [
      {
        kind: 'skill-mechanic',
        skillId: CLEAVE,
        mechanic: { kind: 'repeat-cast', chanceBasisPoints: 10000 },
      },
    ],
  });
  fight.run(190);
  // The first cast hits on tick 10 and recovers for 12 ticks, which makes room for the repeat on
  // 22. The repeat neither earns another nor renews the cooldown, so the next cast comes at 1 +
  // 180.
  expect(ticksOf('skill/cast')).toEqual([1, 22, 181]);
});

it('sends delayed waves from where the first one started', () => {
  const { fight, hero } = duel([WAVE], 1500, {
    effects: [
      {
        kind: 'skill-mechanic',
        skillId: WAVE,
        mechanic: { kind: 'delayed-wave', chanceBasisPoints: 10000, delayMs: 500 },
      },
    ],
  });
  fight.run(12);
  // The delay is 15 ticks, so the second wave cannot have left by tick 12. Moving the hero now
  // shows that it starts from the stored place, 1000, and not from 2500.
  hero.need(BattlePositionComponent).xMilli = 2500000;
  fight.run(4);
  expect(fight.skills.effects().map(({ kind, x }) => [kind, x])).toEqual([
    ['wave', 1120],
    ['wave', 1000],
  ]);
});

it('loses the hits that a stun forestalls, but leaves requests alone', () => {
  const { fight, hero, enemy, state } = duel([CLEAVE], 1050);
  fight.run(5);
  fight.buff(hero, 1201, { expiresAt: 60, blockedActions: ['skill', 'movement', 'normal-attack'] });
  // The stun comes before the hit due on tick 10 and outlasts the run, so this order must wait.
  fight.order(hero, CLEAVE);
  fight.run(20);
  expect(state).toMatchObject({ cast: null, action: null, pending: [{ skillId: CLEAVE }] });
  expect(healthOf(enemy)).toBe(1000000);
});

it('misses a target that has left, and still shows the blow', () => {
  const { fight, enemy, ticksOf } = duel([CLEAVE], 1050);
  fight.run(5);
  // The enemy now stands 60 away on the hero's other side, before the hit due on tick 10.
  enemy.need(BattlePositionComponent).xMilli = 940000;
  fight.run(10);
  expect(ticksOf('combat/action-cue')).toEqual([10]);
  expect(ticksOf('combat/damaged')).toEqual([]);
});

it('casts by itself only for the hero, the highest skill first', () => {
  const { fight } = duel([SPEAR, CHARGE], 1300);
  fight.enemy(1200, { skills: [{ id: CLONE, level: 1 }] });
  fight.run(30);
  expect(fight.log.filter(({ type }) => type === 'skill/cast').map(({ payload }) => payload.skillId)).toEqual(
    [SPEAR, CHARGE],
  );
});
