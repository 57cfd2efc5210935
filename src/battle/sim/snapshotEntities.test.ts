/*
 * Checks the entity records against scenes set up by hand. The clock is passed in apart from the
 * scene, so one scene can be read at whatever tick a test picks without running the battle up to
 * it.
 */
import { expect, test } from 'vitest';
import { EntityScene } from '../../engine/entities';
import { LANE_Y, Skirmish } from '../testSkirmish';
import { testAttributes } from '../testStage';
import { startBattleSkillAction } from './attack/actionClock';
import {
  BattleActorComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattlePositionComponent,
} from './components';
import { snapshotEntities } from './snapshotEntities';

/**
 * At 30 ticks a second, 12 ticks are 400 ms and 24 ticks are 800 ms.
 */
const at = (tick: number) => ({ tick, ticksPerSecond: 30, stepSeconds: 1 / 30 });

test('tells the clip of a skill action and where in it the actor is', () => {
  const fight = new Skirmish();
  const hero = fight.hero(500);
  const clips = [
    { animation: 'rise', startMs: 0, durationMs: 300 },
    { animation: 'fall', startMs: 300, durationMs: 500 },
  ];
  // The last argument is the segment offset, which makes the second clip segment 2 + 1 = 3 below.
  startBattleSkillAction(fight.context, hero, { animation: 'leap', durationMs: 800, clips }, 3, 1, false, 2);
  const action = (tick: number) => snapshotEntities(fight.scene, at(tick))[0]!.skillAction;
  expect(action(12)).toMatchObject({
    animation: 'fall',
    durationSeconds: 0.5,
    segmentIndex: 3,
    phaseIndex: 1,
  });
  // 400 ms into the action is 100 ms into the clip that starts at 300 ms.
  expect(action(12)!.elapsedSeconds).toBeCloseTo(0.1);
  // The action ends at tick 24, and the end tick itself no longer counts as part of it.
  expect(action(24)).toBeUndefined();
});

test('tells how long buffs, cooldowns and what was asked for still have', () => {
  const fight = new Skirmish();
  const hero = fight.hero(500, {
    skills: [10100, 10400].map((id) => ({ id, level: 1 })),
    startSkillsOnCooldown: true,
  });
  // Read at tick 30, this leaves 45 - 30 = 15 ticks.
  fight.buff(hero, 1301, { expiresAt: 45 });
  // With no expiry the buff is permanent and has no remaining ticks.
  fight.buff(hero, 2102);
  fight.order(hero, 10100);
  fight.run();
  const { buffs, skills } = snapshotEntities(fight.scene, at(30))[0]!;
  expect(buffs).toMatchObject([
    { id: 1301, negative: true, elapsedSeconds: 1, remainingTicks: 15 },
    { id: 2102, negative: false, remainingTicks: undefined },
  ]);
  // The cooldowns end at ticks 210 and 180, so at tick 30 they have 180 and 150 left.
  expect(skills).toMatchObject([
    { id: 10400, cooldownTicks: 180, totalCooldownTicks: 210, pendingOrder: undefined },
    { id: 10100, cooldownTicks: 150, totalCooldownTicks: 180, pendingOrder: 1 },
  ]);
});

test('shows whoever is thrown through the air, and those who have hardly any components', () => {
  const fight = new Skirmish();
  const enemy = fight.enemy(700, { moveKind: 'ground' });
  enemy.add(new BattleMotionComponent('knock-up'));
  // A height other than 0 is what adds the 'airborne' tag; the reported position stays on the
  // lane.
  enemy.need(BattleBodyComponent).airborneHeightMilli = 20000;
  expect(snapshotEntities(fight.scene, at(0))[0]).toMatchObject({
    position: { x: 700, y: LANE_Y },
    motionKind: 'knock-up',
    tags: ['enemy', 'normal', 'ground', 'airborne'],
    ownerId: undefined,
  });

  // Only the three components that the query demands, so the remaining fields show their defaults.
  const scene = new EntityScene('bare');
  const bare = scene.createEntity('bare');
  bare.add(new BattleActorComponent('enemy', 'Bare', 'bare', 1, testAttributes()));
  // Without a body, groundY falls back to this height: 2500 thousandths become 2.5.
  bare.add(new BattlePositionComponent(1500, 2500, -1));
  bare.add(new BattleHealthComponent(5, 10, 3));
  expect(snapshotEntities(scene, at(0))).toMatchObject([
    {
      groundY: 2.5,
      moving: false,
      movementSpeed: 0,
      actionRateBasisPoints: 10000,
      hp: 5,
      maxHp: 10,
      shield: 3,
    },
  ]);
});
