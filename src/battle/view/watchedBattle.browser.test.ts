/*
 * Runs battles through the application and the engine's view, and checks both what stands in the
 * scene and that being watched does not alter the fight. Each test calls `watch` first, which
 * builds a world and wraps the presentation so that its prepared definition, event bus and drawn
 * snapshots can be read. `start` then opens a battle, and `frame` moves application and engine on
 * together. `app` and `world` are shared and replaced by each `watch`; the cleanup after a test
 * relies on both being set.
 */
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { Node } from '../../engine';
import type { FontAsset } from '../../engine/assets';
import { Skeleton } from '../../engine/spine';
import { TestGame } from '../../engine/testing/testGame';
import { BattleApplication } from '../sim/application';
import type { BattleDefinition } from '../sim/definition';
import type { BattleEventBus } from '../sim/eventBus';
import type { BattleRuntimeFactory } from '../sim/ports';
import type { BattleSnapshot } from '../sim/snapshot';
import { StageRun, testAttributes } from '../testStage';
import { createEngineBattleRuntime } from './battleRuntime';
import { fightDefinition, HERO_SKELETON, loadPopupFont, testMonster } from './testFight';

/**
 * Shared by the watched battle and its unwatched repeat, whose snapshots could not be compared
 * under different seeds.
 */
const SEED = 11;
const SKILLS = [10100, 10300, 10500, 10700, 10800];
const SLASH = 'spine/effect/slash/skeleton';

let game: TestGame;
let font: FontAsset;
let world: Node;
let app: BattleApplication;

beforeAll(async () => {
  game = await TestGame.start();
  font = await loadPopupFont();
});
afterEach(() => {
  app.dispose();
  world.destroy();
  // Destroyed nodes go at the end of a frame, so one more is run before the next test builds its
  // world.
  game.frame();
  vi.restoreAllMocks();
});
afterAll(() => game.end());

interface Seen {
  /** What the presentation made of the definition. */
  prepared?: BattleDefinition;
  /** What it listens to. */
  events?: BattleEventBus;
  readonly drawn: BattleSnapshot[];
}

function watch(): Seen {
  world = game.canvas.addChild(new Node('World'));
  const seen: Seen = { drawn: [] };
  const runtime = createEngineBattleRuntime(world, font);
  const factory: BattleRuntimeFactory = {
    create(...start) {
      const made = runtime.create(...start);
      const { presentation } = made;
      // The originals are bound before the properties are replaced, so that the wrappers can call
      // them with the right `this` and do not call themselves.
      const prepare = presentation.prepareDefinition!.bind(presentation);
      const attach = presentation.attach.bind(presentation);
      const render = presentation.render.bind(presentation);
      presentation.prepareDefinition = (definition) => {
        seen.prepared = prepare(definition);
        return seen.prepared;
      };
      presentation.attach = (events) => {
        seen.events = events;
        attach(events);
      };
      presentation.render = (snapshot, info) => {
        // A snapshot can be rendered in several frames; it is recorded once, as long as it is the
        // same object.
        if (seen.drawn.at(-1) !== snapshot) seen.drawn.push(snapshot);
        render(snapshot, info);
      };
      return made;
    },
  };
  app = new BattleApplication(factory);
  return seen;
}

const start = (definition: BattleDefinition) =>
  app.open({
    config: { load: async () => definition },
    request: { battleId: '1', stageId: 7, seed: SEED, localPlayerId: 1 },
  });

const frame = (seconds: number) => {
  // The application goes first, so that the engine's frame already works with the state of this
  // step.
  app.update(seconds);
  game.frame(seconds);
};

const skirmish = () =>
  fightDefinition({
    waves: [
      { enemies: [testMonster('2001'), testMonster('2003'), testMonster('2008')] },
      { enemies: [testMonster('2009', { targetRank: 'boss' })] },
    ],
    skillIds: SKILLS,
    arcanes: [101, 102],
  });

it.each([1, 3])('draws at speed %i what happens unwatched as well, whatever the frames', async (speed) => {
  const seen = watch();
  expect(await start(skirmish())).toBe(true);
  app.setPlayback({ speed });
  // Very uneven frames, taken in turn, so that agreement below cannot depend on a steady rate.
  const lengths = [0.016, 0.05, 0.001, 0.033, 0.12, 0.3];
  for (let i = 0; i < 3000 && !app.state.value.victoryPresentationComplete; i++)
    frame(lengths[i % lengths.length]!);
  expect(app.state.value.snapshot!.result!.outcome).toBe('victory');
  expect(app.state.value.victoryPresentationComplete).toBe(true);

  // Repeats the fight from the definition that the presentation returned, since that is what the
  // watched battle ran on, not necessarily the one passed in.
  const unwatched = new StageRun(seen.prepared!, { seed: SEED });
  for (const snapshot of seen.drawn) {
    // One long frame can cover several ticks, so the drawn snapshots may have gaps; the repeat
    // runs on until it reaches the tick of the next one.
    while (unwatched.snapshot.tick < snapshot.tick) unwatched.run();
    // Only the battle's id is blanked. The rest is compared as text, so even the order of keys has
    // to agree.
    expect(JSON.stringify({ ...unwatched.snapshot, battleId: '' })).toBe(
      JSON.stringify({ ...snapshot, battleId: '' }),
    );
  }
});

it.each([
  ['has no skeleton', 'spine/enemy/nobody/skeleton', 'Failed to load spine/enemy/nobody/skeleton: '],
  ['cannot attack', SLASH, `Missing basic attack animation: ${SLASH}`],
])('refuses a battle whose monster %s', async (_what, prefabKey, text) => {
  watch();
  // Keeps the expected error off the console and records it for the check of its text below.
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const enemies = [testMonster('2001', { prefabKey })];
  expect(await start(fightDefinition({ waves: [{ enemies }] }))).toBe(false);
  expect(app.state.value.phase).toBe('error');
  expect(String(errors.mock.calls[0]!.at(-1))).toContain(text);
});

it('leaves out a skill that has no clip, with a warning', async () => {
  watch();
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Gives the hero the skeleton of a monster, which has no clip for the skill asked for. The
  // battle must still open, with the skill dropped.
  const hero = { prefabKey: testMonster('2002').prefabKey };
  const enemies = [testMonster('2001')];
  expect(await start(fightDefinition({ waves: [{ enemies }], skillIds: [10100], hero }))).toBe(true);
  expect(app.state.value.snapshot!.entities[0]!.skills ?? []).toEqual([]);
  expect(String(warnings.mock.calls[0]![0])).toContain('[BattleSkillAction] skipped skill');
});

it('shows each actor with shadow, name and health, stops while paused and takes the hero away in time', async () => {
  watch();
  // Replaces all the hero's attributes, not only Health, and so makes sure of the defeat that the
  // second half needs.
  const weak = { attributes: testAttributes({ Health: 1 }) };
  await start(fightDefinition({ waves: [{ enemies: [testMonster('2002')] }], hero: weak }));
  const hero = app.state.value.snapshot!.entities[0]!;
  expect(hero.prefabKey).toBe(HERO_SKELETON);
  frame(0.016);
  const root = world.find(`Characters/BattleActor-${hero.id}`)!;
  expect(world.find(`Shadows/ActorShadow-${hero.id}`)!.opacity).toBe(255);
  expect(world.find(`Text/ActorText-${hero.id}/HealthText`)).not.toBeNull();

  app.setPlayback({ paused: true });
  const { tick } = app.state.value.snapshot!;
  frame(1);
  expect(app.state.value.snapshot!.tick).toBe(tick);
  // The fight has to run on after this call although `paused` is not named, or the loop below
  // would never see a result.
  app.setPlayback({ speed: 3 });
  for (let i = 0; i < 600 && !app.state.value.snapshot!.result; i++) frame(0.1);
  expect(app.state.value.snapshot!.result!.outcome).toBe('defeat');
  expect(app.state.value.victoryPresentationComplete).toBe(false);
  // 28 frames of 0.1 make 2.8 seconds, after which the dead hero must still be there. The 4 frames
  // further down make it 3.2, and by then it must be gone.
  for (let i = 0; i < 28; i++) frame(0.1);
  expect(root.isValid).toBe(true);
  const monster = world.find('Monsters')!.getComponentInChildren(Skeleton)!;
  expect(monster.getCurrent()!.animation.name).toBe('idle');
  for (let i = 0; i < 4; i++) frame(0.1);
  expect(root.isValid).toBe(false);
});

it('keeps a crowd still in single frames with many hits, and in none after the end', async () => {
  watch();
  const enemies = Array.from({ length: 40 }, () =>
    testMonster('2001', { attributes: testAttributes({ Health: 9000 }) }),
  );
  await start(fightDefinition({ waves: [{ enemies }], skillIds: [10100, 10500] }));
  const skeletons = () => world.find('Monsters')!.getComponentsInChildren(Skeleton);
  let frames = '';
  for (let i = 0; i < 6000 && !app.state.value.snapshot!.result; i++) {
    frame(1 / 60);
    // One word for each frame, so that two held frames in a row read 'still still'. 'moving still
    // moving' passes, 'moving still still' does not.
    frames += skeletons().some(({ held }) => held) ? 'still ' : 'moving ';
  }
  expect(frames).toContain('still');
  expect(frames).not.toContain('still still');
  frame(1 / 60);
  expect(skeletons().length).toBeGreaterThan(0);
  expect(skeletons().some(({ held }) => held)).toBe(false);
});

it('lets a corpse fade before it is gone', async () => {
  watch();
  const enemies = [testMonster('2001', { attributes: testAttributes({ Health: 1 }) })];
  await start(fightDefinition({ waves: [{ enemies }] }));
  frame(0.016);
  const [monster] = world.find('Monsters')!.children;
  const seen: number[] = [];
  for (let i = 0; i < 1000 && monster!.isValid; i++) {
    // Read before the frame runs, so the last entry is the opacity just before the node was gone.
    // A value below 80 of 255 shows that it faded and did not simply vanish.
    seen.push(monster!.opacity);
    frame(0.033);
  }
  expect(seen[0]).toBe(255);
  expect(seen.at(-1)).toBeLessThan(80);
});

it('lets whoever teleported sink to the ground, from the very frame on in which it arrives', async () => {
  const seen = watch();
  await start(fightDefinition({ waves: [{ enemies: [testMonster('2001')] }] }));
  const { id } = app.state.value.snapshot!.entities[0]!;
  frame(0.05);
  // Sent straight to the bus that the view listens to, so the fight needs no skill that teleports.
  seen.events!.emit('combat/teleported', { entityId: id, visualHeight: 200 });
  const figure = world.find(`Characters/BattleActor-${id}/Spine`)!;
  // Read with no frame since the event, hence 200 at once. Steps of 0.1 seconds then give 100 and
  // 0, and the third shows that the figure stops at the ground.
  const heights = [figure.y];
  for (let i = 0; i < 3; i++) {
    frame(0.1);
    heights.push(Math.round(figure.y));
  }
  expect(heights).toEqual([200, 100, 0, 0]);
});

it('lets a clone burst that strikes as it vanishes, and only then', async () => {
  const seen = watch();
  const enemies = [testMonster('2001', { attributes: testAttributes({ Health: 99999 }) })];
  await start(fightDefinition({ waves: [{ enemies }], skillIds: [10800] }));
  // The clone is told from the other entities by its `ownerId`, and is undefined until the skill
  // has made one.
  const clone = () => app.state.value.snapshot!.entities.find(({ ownerId }) => ownerId !== undefined);
  // A burst is recognised by its vertical scale of 2; inactive children do not count.
  const bursts = () => world.find('Effects')!.children.filter(({ active, scaleY }) => active && scaleY === 2);
  for (let i = 0; i < 2000 && !clone(); i++) frame(1 / 30);
  const { id: sourceId } = clone()!;
  const targetId = app.state.value.snapshot!.entities.find(({ team }) => team === 'enemy')!.id;
  const blast = { sourceId, targetId, amount: 9, shieldAmount: 0, healthAmount: 9, critical: false };
  // The blow alone, followed by a frame in which the clone stays, must not burst.
  seen.events!.emit('combat/damaged', { ...blast, sourceTag: 'effect' });
  frame(1 / 30);
  expect(bursts()).toHaveLength(0);
  seen.events!.emit('combat/damaged', { ...blast, sourceTag: 'effect' });
  // This time the despawn follows the blow with no frame between them, and the burst has to stand
  // there at once.
  seen.events!.emit('entity/despawned', { entityId: sourceId });
  expect(bursts()).toHaveLength(1);
});

it('goes on with the clip of a leap in every frame', async () => {
  watch();
  await start(fightDefinition({ waves: [{ enemies: [testMonster('2001')] }], skillIds: [10200] }));
  const hero = () => app.state.value.snapshot!.entities[0]!;
  const figure = world.find(`Characters/BattleActor-${hero().id}/Spine`)!.getComponent(Skeleton)!;
  const times: number[] = [];
  for (let i = 0; i < 2000 && times.length < 12; i++) {
    frame(1 / 60);
    // Only frames with the hero above its ground belong to the leap. Rounding to milliseconds
    // makes equal positions in the clip count as one.
    if (hero().position.y > hero().groundY) times.push(Math.round(1000 * figure.getCurrent()!.trackTime));
  }
  // The check below asks for at least 10 different times among these 12, so two repeats are let
  // through.
  expect(times).toHaveLength(12);
  // Ticks do not fall on every second frame exactly.
  expect(new Set(times).size).toBeGreaterThan(9);
});

it('shows how the opponent of the hero fares, however many stand about it', async () => {
  watch();
  const enemies = ['2001', '2002', '2005', '2001', '2002'] as const;
  await start(fightDefinition({ waves: [{ enemies: enemies.map((id) => testMonster(id)) }] }));
  let unnamed = 0;
  for (let i = 0; i < 400 && !app.state.value.snapshot!.result; i++) {
    frame(1 / 20);
    const { entities } = app.state.value.snapshot!;
    const opponent = entities.find(({ id }) => id === entities[0]!.targetId);
    // While the hero has no target among the entities, there is nothing to check in this frame.
    if (!opponent) continue;
    expect(world.find('Monsters')!.children.at(-1)!.name).toBe(`BattleActor-${opponent.id}`);
    const annotation = world.find(`Text/ActorText-${opponent.id}`)!;
    expect(annotation.active).toBe(true);
    // A name may be hidden while the rest of the annotation stays. At least one such frame is
    // required at the end, or the fight would never have been crowded enough to test that.
    if (!annotation.child('Name')!.active) unnamed++;
  }
  expect(unnamed).toBeGreaterThan(0);
});
