/*
 * Pins how slows and action rates change the timing of swings and skill actions, in exact ticks.
 * The slow tests share one fight that is stopped in the middle of a swing, add buffs and then step
 * tick by tick. The others call the clock's functions directly with a known rate.
 */
import { describe, expect, test } from 'vitest';
import { BattleSkillsComponent } from '../../rules/skills/skillComponents';
import { Skirmish } from '../../testSkirmish';
import { CombatAttributeId } from '../attributes';
import { BattleActionRateComponent, BattleBasicAttackComponent } from '../components';
import { battleAnimationEventTicks, replayBattleSkillAction, startBattleSkillAction } from './actionClock';

const SLOW = 1301;

function swinging() {
  const fight = new Skirmish();
  const hero = fight.hero(500, { attributes: { [CombatAttributeId.AttackSpeed]: 10000 } });
  fight.enemy(550);
  // The swing of 12 ticks begins on the first.
  fight.run(7);
  // Seven ticks are played and the swing runs from 1 to 13, so its hit on tick 7 is past and six
  // ticks remain.
  return { fight, hero, attack: hero.need(BattleBasicAttackComponent) };
}

describe('a slow', () => {
  test('stretches what is left of a swing, and its end draws it together again', () => {
    const { fight, hero, attack } = swinging();
    expect(attack.active).toMatchObject({ startedAt: 1, endsAt: 13, hitTicks: [7], animationSpeed: 1 });
    fight.buff(hero, SLOW, { strength: 3000, expiresAt: 9 });
    fight.buff(hero, SLOW, { strength: 5000, expiresAt: 9, runtimeName: 'stronger', sourceId: 5 });
    fight.run();
    // Six ticks were left after the seventh; of the two slows only the stronger counts.
    expect(hero.get(BattleActionRateComponent)?.basisPoints).toBe(5000);
    // Tick 8 stretches around pivot 7 by a factor of 2: the six ticks left become twelve, giving
    // 19, and the six played move the start to 7 - 12 = -5.
    expect(attack.active).toMatchObject({ startedAt: -5, endsAt: 19, animationSpeed: 0.5 });
    fight.run();
    expect(hero.get(BattleActionRateComponent)?.basisPoints).toBe(10000);
    // The slows are gone on tick 9, so the pivot is 8: the eleven ticks left halve to 5.5, are
    // rounded up to 6 and end on 14.
    expect(attack.active).toMatchObject({ endsAt: 14, animationSpeed: 1 });
  });

  test('never stops an actor altogether, and one that never met any has no rate', () => {
    const { fight, hero } = swinging();
    expect(hero.has(BattleActionRateComponent)).toBe(false);
    fight.buff(hero, SLOW, { strength: 10000 });
    fight.run();
    expect(hero.get(BattleActionRateComponent)?.basisPoints).toBe(1);
  });
});

test('a skill action plays at the rate of its actor, clip by clip', () => {
  const fight = new Skirmish();
  const hero = fight.hero(500);
  const skills = hero.need(BattleSkillsComponent);
  const clips = [
    { animation: 'rise', startMs: 0, durationMs: 200 },
    { animation: 'fall', startMs: 200, durationMs: 300 },
  ];
  const timeline = { animation: 'leap', durationMs: 500, clips };
  startBattleSkillAction(fight.context, hero, timeline, 3);
  expect(skills.action).toMatchObject({ startedAt: 0, endsAt: 15, animationSpeed: 1, segmentOffset: 0 });
  expect(skills.lockedUntil).toBe(15);

  hero.add(new BattleActionRateComponent()).basisPoints = 5000;
  replayBattleSkillAction(fight.context, hero);
  // At half rate 500 ms take 30 ticks instead of 15, and the two clips already played move the
  // segment offset to 2.
  expect(skills.action).toMatchObject({ id: 3, endsAt: 30, animationSpeed: 0.5, segmentOffset: 2 });
});

test('animation events fall on the tick that they belong to, never on the first', () => {
  // At 30 ticks per second 200 ms are exactly 6 ticks, 201 ms already need a seventh, and 0 ms is
  // lifted to 1.
  expect([0, 200, 201].map((ms) => battleAnimationEventTicks(ms, 30))).toEqual([1, 6, 7]);
  expect(battleAnimationEventTicks(200, 30, 0.5)).toBe(12);
});
