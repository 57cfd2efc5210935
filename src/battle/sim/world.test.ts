/*
 * Fights small made-up stages through StageRun and checks what SideScrollBattleWorld reports. The
 * usual stage pits a hero who kills with one blow against enemies that never strike back, so a
 * test changes just the trait it is about. Each test then reads the snapshot of the current tick,
 * the log of recorded events, or the result of the battle. The last test calls the world directly,
 * because it needs steps of odd lengths.
 */
import { describe, expect, test } from 'vitest';
import type { BuildContribution } from '../rules/loadout/build';
import { StageRun, testActor, testAttributes, testDefinition } from '../testStage';
import type { SideScrollStageConfig, StageActorConfig } from './definition';

/**
 * Wraps build effects in one hero source, to be passed to slayer or victim as overrides.
 */
const built = (...effects: BuildContribution[]): Partial<StageActorConfig> => ({
  buildSources: [{ source: { kind: 'hero', instanceId: '1', definitionId: 1, level: 1 }, effects }],
});

/** Kills with one blow and always stands next to its victim. */
const slayer = (more: Partial<StageActorConfig> = {}) =>
  testActor({
    displayName: 'Hero',
    spawnX: 1000,
    attributes: testAttributes({ MinimumAttack: 1000, MaximumAttack: 1000, AttackRange: 6000 }),
    ...more,
  });

/** Dies of one blow and never strikes. */
const victim = (more: Partial<StageActorConfig> = {}) =>
  testActor({ attributes: testAttributes({ AttackSpeed: 0, MovementSpeed: 0, Health: 800 }), ...more });

/**
 * The event types that reach run.log. Several tests compare the log or its length exactly, so a
 * type added here can break them.
 */
const RECORD = [
  'wave/started',
  'wave/completed',
  'battle/completed',
  'command/rejected',
  'control/auto-changed',
];

/**
 * The overrides replace whole keys: a test that passes waves loses the default wave, and one that
 * passes player loses the slayer.
 */
const begin = (stage: Partial<SideScrollStageConfig> = {}) =>
  new StageRun(testDefinition({ player: slayer(), waves: [{ enemies: [victim()] }], ...stage }), {
    record: RECORD,
  });

describe('the course of a battle', () => {
  test('begins with the first wave on the field', () => {
    // The second enemy is due 500 ms later, so at tick 0 it is neither among the entities nor
    // counted in remainingEnemies.
    const run = begin({ waves: [{ enemies: [victim(), victim({ spawnOffsetMs: 500 })] }] });
    const { entities, progress, result, tick } = run.snapshot;
    expect([tick, entities.map(({ team, facing }) => [team, facing]), result]).toEqual([
      0,
      [
        ['player', 1],
        ['enemy', -1],
      ],
      undefined,
    ]);
    expect(progress).toMatchObject({
      currentWave: 1,
      remainingEnemies: 1,
      completionRatio: 0,
      autoEnabled: true,
    });
    expect(run.log).toEqual([{ tick: 0, type: 'wave/started', payload: { wave: 1, totalWaves: 1 } }]);
  });

  test('ends in the tick in which the last enemy falls, and then only counts on', () => {
    const run = begin();
    const result = run.runToEnd();
    expect(result).toMatchObject({
      outcome: 'victory',
      playerHealth: { hp: 1000, maxHp: 1000 },
      payload: { stageId: 7, completedWave: 1 },
    });
    // The slice drops the wave/started entry of tick 0. Both remaining events carry the tick of
    // the result, which shows that wave and battle close in the same tick.
    expect(run.log.slice(1)).toEqual([
      { tick: result.tick, type: 'wave/completed', payload: { wave: 1, totalWaves: 1 } },
      { tick: result.tick, type: 'battle/completed', payload: result },
    ]);
    // An interact command is normally refused with an event. After the result the world drops
    // commands silently, so the log stays at three entries.
    run.command({ type: 'interact' });
    run.run(5);
    expect(run.snapshot).toMatchObject({ tick: result.tick + 5, result, progress: { completionRatio: 1 } });
    expect(run.log).toHaveLength(3);
  });

  test('opens the next wave after the delay, once the hero has come far enough', () => {
    // From x 1000 the hero has 2000 units to go. At 10 units a tick that is about 200 ticks, well
    // beyond the delay of 60, so here the distance decides.
    const waves = [{ enemies: [victim()] }, { enemies: [victim()], advanceToX: 3000 }];
    const run = begin({ waves, interWaveDelayTicks: 60 });
    const cleared = run.runUntil(() => run.snapshot.progress.state === 'waiting-next-wave');
    const opened = run.runUntil(() => run.snapshot.progress.currentWave === 2);
    // The world checks the distance before anyone moves in that tick, so the position that met the
    // condition is by now the previous one.
    expect(run.actor('Hero')!.previousPosition.x).toBeGreaterThanOrEqual(3000);
    expect(opened - cleared).toBeGreaterThan(60);

    // The same waves without advanceToX: now the delay alone decides, and the wave opens exactly
    // 60 ticks after the field was cleared.
    const near = begin({ waves: waves.map(({ enemies }) => ({ enemies })), interWaveDelayTicks: 60 });
    const nearCleared = near.runUntil(() => near.snapshot.progress.state === 'waiting-next-wave');
    expect(near.runUntil(() => near.snapshot.progress.currentWave === 2)).toBe(nearCleared + 60);
  });

  test('is lost when the hero falls together with the last enemy', () => {
    // A ratio of 20000 basis points returns twice the blow of 1000, more than the hero's 1000
    // health. Both die in one tick.
    const thorny = victim({ attributes: testAttributes({ AttackSpeed: 0, ReflectRatio: 20000 }) });
    const run = begin({ waves: [{ enemies: [thorny] }] });
    expect(run.runToEnd()).toMatchObject({ outcome: 'defeat', playerHealth: { hp: 0, maxHp: 1000 } });
    // Defeat takes precedence: no wave/completed appears although the wave's last enemy fell too.
    expect(run.log.map(({ type }) => type)).toEqual(['wave/started', 'battle/completed']);
    expect(run.snapshot.entities).toEqual([]);
  });

  test('heals the victor by what the build grants', () => {
    // 7000 basis points of the blow of 1000 cost the hero 700, which leaves 300. The victory
    // healing adds 2000 basis points of 1000, so 200, and the result shows 500.
    const thorny = victim({ attributes: testAttributes({ AttackSpeed: 0, ReflectRatio: 7000 }) });
    const player = slayer(built({ kind: 'victory-healing', basisPoints: 2000 }));
    const { playerHealth } = begin({ player, waves: [{ enemies: [thorny] }] }).runToEnd();
    expect(playerHealth).toEqual({ hp: 500, maxHp: 1000 });
  });

  test('counts earlier waves as done, but not what is still to come', () => {
    const late = (enemy: StageActorConfig) => ({ ...enemy, spawnOffsetMs: 1000 });
    // Three of five enemies are dead when the second wave opens, hence 0.6. Its two enemies are
    // still a second away, so none remain on the field, yet the state is active and not waiting.
    const run = begin({
      waves: [{ enemies: [victim(), victim(), victim()] }, { enemies: [late(victim()), late(victim())] }],
    });
    run.runUntil(() => run.snapshot.progress.currentWave === 2);
    expect(run.snapshot.progress).toMatchObject({
      completionRatio: 0.6,
      remainingEnemies: 0,
      state: 'active',
    });
  });
});

test('obeys the hero alone, and says what it refuses', () => {
  const run = begin();
  const hero = run.actor('Hero')!.id;
  const ghoul = run.actor('Ghoul')!.id;
  run.command({ type: 'set-auto', enabled: false });
  // Refused because a ghoul sends it. Had it worked, autoEnabled would be true again at the end.
  run.command({ type: 'set-auto', enabled: true }, ghoul);
  run.command({ type: 'interact' });
  run.command({ type: 'cast-skill', skillId: 5 });
  run.command({ type: 'move', axis: -5 });
  run.run();
  const reject = (sequence: number, actorId: number, reason: string) => ({ sequence, actorId, reason });
  // Commands are numbered from 1 in the order they were given. The first and the fifth are obeyed,
  // so the refusals carry 2, 3 and 4.
  expect(run.log.slice(1).map(({ payload }) => payload)).toEqual([
    { entityId: hero, enabled: false },
    reject(2, ghoul, 'actor-is-not-the-local-player'),
    reject(3, hero, 'interaction-is-not-supported-in-battle'),
    reject(4, hero, 'skills-are-not-enabled-in-the-minimum-chain'),
  ]);
  expect(run.snapshot.progress.autoEnabled).toBe(false);
  // 300 units a second, however hard the stick is pushed.
  expect(run.actor('Hero')).toMatchObject({ position: { x: 990 }, facing: -1, moving: true });
});

test('refuses a stage that could not be fought before anything spawns', () => {
  const brood: BuildContribution = {
    kind: 'trigger',
    rule: {
      id: 'brood',
      event: 'death',
      chanceBasisPoints: 10000,
      cooldownMs: 0,
      effects: [{ kind: 'summon', monsterId: 9, count: 1 }],
    },
  };
  // Each stage breaks one rule: no waves, a summon of a monster that has no template, skills
  // without a combat config, and an attack without width. The third shows that templates are
  // checked even if no wave uses them, and that an empty skill list counts as having skills.
  const cases: [string, Partial<SideScrollStageConfig>][] = [
    ['At least one wave is required', { waves: [] }],
    ['召唤模板 9 不存在', { waves: [{ enemies: [victim(built(brood))] }] }],
    ['Learned skills require combatConfig', { monsters: { 3: victim({ skills: [] }) } }],
    ['普攻倍率、尺寸、速度必须为正安全整数', { player: slayer({ attackProfile: { ...PROFILE, width: 0 } }) }],
  ];
  for (const [text, stage] of cases) expect(() => begin(stage)).toThrow(text);
});

/**
 * A valid profile, of which the case above spoils the width alone. It may stand below its use
 * because test bodies run after the module has been evaluated.
 */
const PROFILE = {
  delivery: 'melee',
  damageType: 'physical',
  multiplierBasisPoints: 10000,
  width: 60,
  height: 160,
  projectileSpeed: 900,
  groundOnly: true,
} as const;

test('ticks at one whole rate, between beginning and end only', () => {
  const { world } = begin();
  const tick = (deltaSeconds: number) => world.fixedUpdate({ tick: 1, deltaSeconds, elapsedSeconds: 0 });
  expect(() => tick(0)).toThrow('Battle deltaSeconds must be positive');
  // One second divided by 0.3 gives 3.33 steps, too far from a whole number.
  expect(() => tick(0.3)).toThrow('requires a fixed step that divides one second evenly');
  // The first accepted step fixes the rate at 30 a second, which is why the valid step of 1/60 is
  // refused next.
  tick(1 / 30);
  expect(() => tick(1 / 60)).toThrow('Battle fixed-step rate changed during the session');
  world.shutdown('player-exit');
  expect(() => tick(1 / 30)).toThrow('SideScrollBattleWorld is not initialized');
  expect(() => world.snapshot()).toThrow('SideScrollBattleWorld is not initialized');
});
