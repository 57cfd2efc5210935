/*
 * Measures how battles are shown: a crowded fight against bare sprites, the steadiness of its
 * frames, its speed on a phone, and what battles leave in memory. All of them use one application,
 * which moves from fight to fight by opening the next. A frame advances first the simulation and
 * then the engine's clock by the same time, so both stay in step. The crowded fight has to run
 * first, because its opening fight supplies the figure for steadiness and then goes on as the one
 * to compare.
 */
import { BattleApplication } from '../src/battle/sim/application';
import type { BattleDefinition } from '../src/battle/sim/definition';
import { createEngineBattleRuntime } from '../src/battle/view/battleRuntime';
import { fightDefinition, loadPopupFont, testMonster } from '../src/battle/view/testFight';
import { game, type ManualClock, Node } from '../src/engine';
import { Skeleton } from '../src/engine/spine';
import { countLeaks } from '../src/engine/testing/leaks';
import { BareSprites } from './shared/bareSprites';
import { compare } from './shared/compare';
import { crowd, ENEMIES, MODELS } from './shared/crowd';
import { drawn, fillNothing } from './shared/drawing';
import { median, type Result } from './shared/figures';
import { onPhone } from './shared/onPhone';
import { newCanvas, startGame } from './shared/startGame';
import { workTimes } from './shared/workTimes';

/** Frames of a fight, without those of its first second. */
const FRAMES = 3000;
const PHONE_FRAMES = 1200;
const FIRST_SECOND = 60;
const STEP = 1 / 60;
/** As long as a frame may be, where nothing is measured. */
const LONG_STEP = 0.25;
const BATTLES = 10;

let clock: ManualClock;

/**
 * A single wave with each model once, so that even the first battle brings in all of them.
 */
const skirmish = (): BattleDefinition =>
  fightDefinition({
    waves: [{ enemies: MODELS.map((id) => testMonster(id)) }],
    skillIds: [10100, 10500, 10800],
  });

async function open(app: BattleApplication, definition: BattleDefinition): Promise<void> {
  // The same seed and ids for all fights, so that they start alike and their figures can be
  // compared.
  const request = { battleId: '1', stageId: 1, seed: 3, localPlayerId: 1 };
  const running = await app.open({ config: { load: async () => definition }, request });
  if (!running) throw new Error('The battle did not start.');
}

function advance(app: BattleApplication, seconds: number): void {
  app.update(seconds);
  clock.step(seconds);
}

/** Plays a fight from its beginning; returns the script times of its frames after the first second. */
async function play(app: BattleApplication, frames = FRAMES): Promise<number[]> {
  await open(app, crowd());
  for (let i = 0; i < FIRST_SECOND; i++) {
    advance(app, STEP);
    await drawn();
  }
  const times = await workTimes(frames, () => advance(app, STEP));
  const { entities } = app.state.value.snapshot!;
  // There must be more entities than enemies, as others are counted among them. Without this check
  // a fight that lacked its crowd would pass with flattering times.
  if (entities.length <= ENEMIES) throw new Error('Not all enemies came.');
  return times;
}

/** How far the slowest of a hundred frames is from the usual one. */
function steadiness(times: readonly number[]): Result {
  const usual = median(times);
  // Of 3000 sorted times this takes the one at index 2970, which leaves 29 slower ones. The copy
  // keeps the caller's order.
  const slow = [...times].sort((a, b) => a - b)[Math.floor(times.length * 0.99)]!;
  return {
    name: '99 of 100 frames after the first second, against the median',
    value: slow / usual,
    limit: 3,
    unit: 'times',
    note: `${slow.toFixed(2)} ms against ${usual.toFixed(2)} ms`,
  };
}

async function crowdedFight(app: BattleApplication, world: Node): Promise<Result[]> {
  // The first fight of the page is the least steady one: the browser still translates the script.
  const steady = steadiness(await play(app));
  const bare = new BareSprites();
  // Only skeletons that are really shown count, so the bare sprites do not stand for hidden ones.
  const shown = () => world.getComponentsInChildren(Skeleton).filter((one) => one.enabledInHierarchy);
  const against = await compare(
    `a fight with ${ENEMIES} enemies, against as many bare sprites as its skeletons have pictures`,
    3,
    () => advance(app, STEP),
    () => bare.frame(),
    () => bare.follow(shown()),
  );
  bare.stage.destroy({ children: true });
  // The bare stage is gone by now, and the fight for the phone is opened afresh.
  return [against, steady, await onPhone('a crowded fight', () => play(app, PHONE_FRAMES))];
}

/** Nodes, listeners and textures, of which none may be left by a battle. */
function counts(): Record<string, number> {
  // Reaches for a list that the types of PixiJS do not offer; empty places in it are not counted.
  const { managedTextures } = game.renderer.texture as unknown as { managedTextures: readonly unknown[] };
  return { ...countLeaks(), textures: managedTextures.filter(Boolean).length };
}

async function tenBattles(app: BattleApplication): Promise<Result> {
  const definition = skirmish();
  let first: Record<string, number> = {};
  for (let battle = 0; battle < BATTLES; battle++) {
    await open(app, definition);
    // At most 400 steps of 0.25 s, or 100 seconds of battle, unless a result comes earlier.
    for (let i = 0; i < 400 && !app.state.value.snapshot?.result; i++) advance(app, LONG_STEP);
    // Counted after the first battle, not before it, so that what is loaded once and kept is no
    // growth. Both counts are taken with the latest battle still open, which makes them alike.
    if (battle === 0) first = counts();
  }
  const last = counts();
  // Only kinds that grew are added up, so a loss in one cannot hide a gain in another: nodes from
  // 40 to 43 and textures from 9 to 8 give 3.
  const grown = Object.keys(last).filter((name) => last[name]! > first[name]!);
  return {
    name: `what ${BATTLES} battles leave behind, against the first`,
    value: grown.reduce((sum, name) => sum + last[name]! - first[name]!, 0),
    limit: 0,
    unit: 'more',
    note: grown.map((name) => `${name}: ${first[name]} → ${last[name]}`).join(', '),
  };
}

export async function run(): Promise<Result[]> {
  clock = await startGame();
  fillNothing();
  const canvas = newCanvas();
  const world = canvas.addChild(new Node('World'));
  const app = new BattleApplication(createEngineBattleRuntime(world, await loadPopupFont()));
  const results = [...(await crowdedFight(app, world)), await tenBattles(app)];
  // The application goes only after both measurements, which share it.
  app.dispose();
  return results;
}
