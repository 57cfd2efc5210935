/*
 * Checks in a running game what the battle view draws over and under its figures: popups, hit
 * sparks, reward drops and the foot shadow. One game and its assets are loaded once and shared,
 * while a fresh layer is made before each test. The views run on no clock here: a test calls their
 * show method, passes time by hand with `update` or `advance`, and then reads positions, scales,
 * opacities and colours from the nodes under `root`.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { Node } from '../../engine';
import { assets, type FontAsset, Prefab, SpriteAtlas, type SpriteFrame } from '../../engine/assets';
import { Skeleton, SkeletonData } from '../../engine/spine';
import { TestGame } from '../../engine/testing/testGame';
import { Label, rgba, Sprite } from '../../engine/ui';
import type { RewardItem } from '../sim/ports';
import { BattlePopupView } from './combatText';
import { footShadowWidth, SpinePreviewShadow } from './footShadow';
import { BattleHitEffectsView } from './hitSparks';
import { DROP_PREFAB } from './rewardDropItem';
import { BattleDropsView } from './rewardDrops';
import { HERO_SKELETON, loadPopupFont } from './testFight';

let game: TestGame;
let font: FontAsset;
let frames: readonly SpriteFrame[];
let drop: Prefab;
let hero: SkeletonData;
let root: Node;

beforeAll(async () => {
  game = await TestGame.start();
  font = await loadPopupFont();
  const bundle = await assets.loadBundle('battle');
  frames = (await bundle.load('effects/hit/shoujitexiao', SpriteAtlas)).frames;
  drop = await bundle.load(DROP_PREFAB, Prefab);
  hero = await bundle.load(HERO_SKELETON, SkeletonData);
});
// With random numbers fixed at 0.5, a scatter of the form 2 * random - 1 becomes 0, so positions
// can be compared exactly.
beforeEach(() => {
  for (const node of game.canvas.children) node.destroy();
  root = game.canvas.addChild(new Node('Layer'));
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
});
afterAll(() => {
  vi.restoreAllMocks();
  for (const node of game.canvas.children) node.destroy();
  game.frame();
  game.end();
});

/**
 * Views that reuse nodes leave them in the tree switched off, so only active children count as
 * visible.
 */
const shown = (parent = root) => parent.children.filter(({ active }) => active);

it('lets numbers pop, rise and fade, in the colours of what happened', () => {
  // Looked up anew at each call, because the view prepared last has its layer at the end of
  // `root`.
  const texts = () => shown(root.children.at(-1));
  const popups = new BattlePopupView(root);
  // Without a font a popup is dropped, not kept for later: not even a layer appears.
  popups.show(1, '-5', 'damage', 0, 0);
  expect(root.children).toHaveLength(0);
  popups.prepare(font);
  popups.show(1, '-128', 'critical', 10, 100, { targetSide: 'enemy' });
  const [node] = texts();
  const [value, badge] = node!.getComponentsInChildren(Label);
  expect([node!.name, node!.x, node!.y, value!.node.y]).toEqual(['Damage-1', 10, 150, 12]);
  expect([value!.color, badge!.text]).toEqual([rgba(255, 166, 32), '暴击!']);

  // Age in seconds, then the expected scale, rise and opacity. Fading has begun by 0.5 s, where
  // 212.5 is five sixths of 255.
  for (const [age, scale, rise, opacity] of [
    [0.0667, 1.864, 0.366, 255],
    [0.1667, 1, 0.914, 255],
    [0.4, 1, 33.46, 255],
    [0.5, 1, 58.77, 212.5],
  ] as const) {
    // A view of its own for each row makes the age one single step from zero.
    const fresh = new BattlePopupView(root);
    fresh.prepare(font);
    // An anchor at the origin leaves `y` equal to the rise alone; without one, the popup above
    // began 50 over the given height.
    fresh.show(2, '-1', 'damage', 0, 0, { anchor: { x: 0, y: 0 } });
    fresh.update(age);
    const one = texts().at(-1)!;
    expect(one.scaleX).toBeCloseTo(scale, 2);
    expect(one.y).toBeCloseTo(rise, 1);
    expect(one.opacity).toBeCloseTo(opacity, 0);
    fresh.clear();
  }
  popups.update(0.7);
  expect(popups.getActiveCount()).toBe(0);
  // One more than may be shown at once; the ids differ, so the limit of 40 holds across targets.
  for (let i = 0; i < 41; i++) popups.show(i, '-1', 'damage', 0, 0, { targetSide: 'player' });
  expect(popups.getActiveCount()).toBe(40);
  expect(texts().at(-1)!.getComponentInChildren(Label)!.color).toBe(rgba(255, 73, 73));
  popups.clear();
});

it('keeps words over one head clear of one another, however long they are', () => {
  const popups = new BattlePopupView(root);
  popups.prepare(font);
  const half = (node: Node) => node.getComponentInChildren(Label)!.textWidth / 2;
  // Two words collide only if they overlap in both directions; 20 stands for the height of a line.
  const hides = (a: Node, b: Node) => Math.abs(a.x - b.x) < half(a) + half(b) && Math.abs(a.y - b.y) < 20;
  let hidden = 0;
  for (let round = 0; round < 50; round++) {
    for (const words of ['-42', '吸血 +18', '恢复 +28']) popups.show(1, words, 'custom', 0, 0);
    const [hurt, stolen, healed] = shown(root.children.at(-1)) as [Node, Node, Node];
    if (hides(hurt, stolen) || hides(hurt, healed) || hides(stolen, healed)) hidden++;
    // A second lets the words run out, since the next round takes the first three visible nodes as
    // its own.
    popups.update(1);
  }
  expect(hidden).toBeLessThan(5);
  popups.clear();
});

it('hides neither names nor numbers that rise past later ones', () => {
  const popups = new BattlePopupView(root);
  popups.prepare(font);
  // `half` and `tall` are both measured from the centre, so `covers` can compare distances with
  // plain sums.
  const name = { x: 0, y: 40, half: 60, tall: 18 };
  let hidden = 0;
  for (let round = 0; round < 50; round++) {
    for (let frame = 0; frame < 45; frame++) {
      // Frames 0, 8, 16, 24 and 32 each add a number, so up to five are rising together.
      if (frame < 40 && frame % 8 === 0) popups.show(1, '-42', 'damage', 0, 0, { clearOf: [name] });
      popups.update(1 / 60);
      const boxes = shown(root.children.at(-1)).map(({ x, y, scaleX }) => {
        return { x, y, half: 20 * scaleX, tall: 9 * scaleX };
      });
      const covers = (a: typeof name, b: typeof name) =>
        Math.abs(a.x - b.x) < a.half + b.half && Math.abs(a.y - b.y) < a.tall + b.tall;
      // Compares each box with the name and with later boxes only, so no pair is tested twice. A
      // frame counts once however many overlap, and 400 of the 2250 frames is the limit.
      if (boxes.some((a, i) => [name, ...boxes.slice(i + 1)].some((b) => covers(a, b)))) hidden++;
    }
    popups.update(1);
  }
  expect(hidden).toBeLessThan(400);
  popups.clear();
});

it('marks each target with one spark at a time', () => {
  const sparks = new BattleHitEffectsView(root, () => frames);
  const hit = (more = {}) =>
    sparks.show({ amount: 5, sourceTag: 'skill', targetId: 1, critical: false, ...more }, 100, 60, -1, false);
  // Neither damage from an effect nor a hit for nothing leaves a spark.
  hit({ sourceTag: 'effect' });
  hit({ amount: 0 });
  expect(shown()).toHaveLength(0);
  hit();
  // At 0.05 s the spark is younger than the 0.06 s gap, so the critical hit is swallowed and the
  // scale stays at 0.58.
  sparks.update(0.05, 1);
  hit({ critical: true });
  expect(shown().map(({ x, scaleX }) => [x, scaleX])).toEqual([[100, -0.58]]);
  // Now 0.07 s old, the spark gives way to a new one, and the critical factor of 1.25 shows.
  sparks.update(0.02, 1);
  hit({ critical: true });
  expect(shown().map(({ scaleX }) => scaleX)).toEqual([-0.58 * 1.25]);
  for (let id = 2; id < 40; id++) hit({ targetId: id });
  // Counts hidden nodes too, which proves that old slots are reused rather than added to.
  expect(root.children).toHaveLength(24);
  // The rate of 3 is capped at 1.5, so the sparks age by 0.21 s and reach frame index 6, past the
  // end of the film.
  sparks.update(0.14, 3);
  expect(shown()).toHaveLength(0);
});

it('lets rewards hop out one after the other, rest, and fly to the hero', () => {
  const drops = new BattleDropsView(root, () => drop);
  const reward = (baseId: number, quality = 1): RewardItem =>
    ({ baseId, quality, name: '', count: '1', level: 0 }) as const;
  drops.setTarget(500, 100);
  // The reward with id 0 is left out, so two of the three appear.
  drops.show({ position: { x: 360, y: 560 }, rewards: [reward(101), reward(0), reward(102, 9)] });
  const [first, second] = shown();
  // The second is already in place but invisible until its turn comes.
  expect([first!.opacity, second!.opacity]).toEqual([255, 0]);
  expect(second!.child('QualityEffect')!.getComponent(Sprite)!.color).toBe('#a8f2ff');
  // Halfway through the first hop: `x` has covered 20 of the 40 to its resting place, while `y` is
  // up in the arc.
  drops.advance(0.225);
  expect([first!.x, first!.y]).toEqual([-20, 40]);
  drops.advance(0.5);
  expect([first!.x, second!.x, first!.y]).toEqual([-40, 40, -80]);
  drops.advance(1.1);
  expect(first!.x).toBeGreaterThan(300);
  expect(first!.opacity).toBeLessThan(200);
  // After `finish` the view accepts no more rewards.
  drops.finish();
  drops.show({ position: { x: 0, y: 0 }, rewards: [reward(101)] });
  expect(shown()).toHaveLength(0);
});

it('knows the picture of a reward that dropped before', async () => {
  const drops = new BattleDropsView(root, () => drop);
  const gold = { baseId: 101, quality: 1, name: '', count: '1', level: 0, icon: 'icon/res/icon_jinbi' };
  const show = () => {
    drops.show({ position: { x: 360, y: 560 }, rewards: [gold] });
    const icon = shown()[0]!.child('Icon')!.getComponent(Sprite)!;
    // Remembers the frame the sprite has before its picture arrives, to tell later whether it was
    // replaced.
    return { icon, unknown: icon.frame };
  };
  const first = show();
  await vi.waitFor(() => expect(first.icon.frame).not.toBe(first.unknown));
  // Two seconds take the first drop off the screen, so that `shown()[0]` is the second one.
  drops.advance(2);
  game.frame();
  const second = show();
  // One turn of the event loop is all the second drop gets, where the first could wait for
  // loading.
  await new Promise((resolve) => setTimeout(resolve));
  expect(second.icon.frame).not.toBe(second.unknown);
  drops.clear();
});

it('casts a shadow as wide as the figure', () => {
  // At the usual scale, 500 gives 500 * 0.26 * 0.65 = 84.5, while 1000 and 200 hit the limits of
  // 140 and 72. An unknown width counts as 96, doubled by a scale of 0.52, whichever way the
  // figure faces.
  const widths = [500, 1000, 200].map((width) => footShadowWidth(width, 0.26));
  expect(widths.map((width) => Math.round(width * 10) / 10)).toEqual([84.5, 140, 72]);
  expect([footShadowWidth(Number.NaN, 0.52), footShadowWidth(0, -0.52)]).toEqual([192, 192]);

  const figure = root
    .addChild(new Node('Figure', { x: 5, scaleX: 0.5, scaleY: 0.25 }))
    .addComponent(Skeleton);
  const shadow = new SpinePreviewShadow(figure, 'Shadow');
  // The shadow took the figure's index and so comes first; it stays hidden as long as there is no
  // skeleton data.
  const [node] = root.children;
  expect([node!.name, node!.active]).toEqual(['Shadow', false]);
  figure.skeletonData = hero;
  shadow.sync();
  // The width is the lower limit at this scale, 72 * 0.5 / 0.26. The vertical scale is 0.25 / 0.5,
  // because the width already contains the horizontal one.
  expect([node!.active, node!.x, node!.scaleY, node!.width]).toEqual([true, 5, 0.5, 138.46153846153845]);
  figure.enabled = false;
  shadow.sync();
  expect(node!.active).toBe(false);
  shadow.dispose();
  // A late `sync` after `dispose` must do nothing rather than throw.
  shadow.sync();
});
