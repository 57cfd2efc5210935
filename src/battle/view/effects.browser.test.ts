/*
 * Runs the two effect views against really loaded battle art in a test game. The prefabs are read
 * once into `records`, and before each test the canvas is emptied and a new spine view is made
 * that looks its art up there. Tests then feed it effects, actors and cues and look at the nodes
 * under `root`: which are active, where they stand and how far their clips have run. The last
 * cases spoil a prefab and expect the reader to refuse it.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { Node } from '../../engine';
import { assets, Prefab } from '../../engine/assets';
import { Skeleton } from '../../engine/spine';
import { TestGame } from '../../engine/testing/testGame';
import type { BattleEffectSnapshot, BattleEntitySnapshot } from '../sim/snapshot';
import type { ActionCue } from './battleEvents';
import './effectArt';
import { BattleEffectPrefab, readBattleEffectPrefab, type SpineEffectRecord } from './effectPrefabs';
import { BattleSpineEffectsView } from './spineEffects';
import { BattleSkillEffectsView } from './vectorEffects';

/**
 * Only these skills have art here. The tests rely on others, such as 10700, being absent.
 */
const NAMES = ['skill_10200', 'skill_10210', 'skill_10300', 'skill_10400', 'skill_10500', 'skill_10600'];
const BUFF = 'buff_1102';

let game: TestGame;
/**
 * After loading, this holds the last prefab of the loop, the buff's, which the refusal cases
 * instantiate and spoil.
 */
let prefab: Prefab;
const records = new Map<string, SpineEffectRecord>();
let root: Node;
let view: BattleSpineEffectsView;

beforeAll(async () => {
  game = await TestGame.start();
  const bundle = await assets.loadBundle('battle');
  for (const name of [...NAMES, BUFF]) {
    prefab = (await bundle.load(`prefab/effects/${name}`, Prefab)).addRef();
    records.set(`spine/effect/${name}/skeleton`, readBattleEffectPrefab(prefab));
  }
});
beforeEach(() => {
  for (const node of game.canvas.children) node.destroy();
  root = game.canvas.addChild(new Node('Effects'));
  // The height of 234 is twice the 117 for which art without a reference figure is sized, so a
  // mark on an actor is expected at scale 2.
  view = new BattleSpineEffectsView(
    root,
    (key) => records.get(key),
    () => ({ height: 234, width: 100, offsetY: 0 }),
  );
});
afterAll(() => {
  for (const node of game.canvas.children) node.destroy();
  game.frame();
  game.end();
});

const effect = (kind: string, more: Partial<BattleEffectSnapshot> = {}): BattleEffectSnapshot =>
  ({ id: 1, kind, x: 400, y: 300, width: 60, height: 16, facing: 1, damageType: 'fire', ...more }) as never;

const actor = (more: Partial<BattleEntitySnapshot> = {}): BattleEntitySnapshot =>
  ({ id: 7, position: { x: 400, y: 560 }, facing: 1, hp: 10, shield: 0, ...more }) as never;

/**
 * The source is the same id 7 that `actor` has, so a cue and an actor's action can belong
 * together. The tick says when the cue arose; a render at a later tick finds it late.
 */
const cue = (sequence: number, payload: Partial<ActionCue>, tick = 1) => ({
  sequence,
  tick,
  type: 'combat/action-cue',
  payload: { sourceId: 7, x: 400, y: 560, facing: 1, ...payload },
});

const shown = () => root.children.filter(({ active }) => active).map(({ name }) => name);

// The columns are the effect, the names of the art shown, and whether the effect is handed back
// for plain shapes. Node 1 has no art, so the spear falls back to that of skill 10400. Skill 10200
// has art, but not for a crack, so its fissure is left to the shapes. Effects that wait for a cue
// appear in neither place: nothing is shown, and nothing is handed back.
it.each([
  ['a spear with art', effect('spear', { skillId: 10400 }), ['skill_10400'], false],
  [
    'a spear of a branch without art',
    effect('spear', { skillId: 10400, nodeIds: [10400, 1] }),
    ['skill_10400'],
    false,
  ],
  ['a wave without art', effect('wave', { skillId: 10700 }), [], true],
  [
    'an attack whose art is missing',
    effect('axe', { skillId: 10400, effectKey: 'prefab/effects/x' }),
    [],
    true,
  ],
  ['an area', effect('hit-area', { skillId: 10400 }), [], true],
  ['a crack with art, which waits for its cue', effect('fissure', { skillId: 10210 }), [], false],
  ['a crack without art', effect('fissure', { skillId: 10200 }), [], true],
  ['an impact with art, which waits for its cue', effect('impact', { skillId: 10500 }), [], false],
])('leaves to plain shapes what has no art: %s', (_what, one, art, plain) => {
  const list = [one];
  const left = view.render(list, 1, []);
  expect(shown()).toEqual(art);
  expect(left).toEqual(plain ? list : []);
  // Rendering the same list at the same tick again has to return the identical array, not just an
  // equal one.
  expect(view.render(list, 1, [])).toBe(left);
  view.render([], 2, []);
  expect(shown()).toEqual([]);
});

it('places art with its direction, and shows a hammer at the share of its fall', () => {
  view.render([effect('spear', { skillId: 10400, facing: -1, travelAngleDegrees: 150 })], 1, []);
  const [spear] = root.children;
  // Battle coordinates become view coordinates by taking off 360 and 640: 400 gives 40, and 300
  // gives -340. Art that faces left is mirrored first, so it already points to 180 degrees, and a
  // turn of -30 brings it to the 150 that was asked for.
  expect([spear!.x, spear!.y, spear!.scaleX, spear!.angle]).toEqual([40, -340, -1, -30]);
  // With its progress past 1, the hammer has to lie at `groundY`, 560 - 640 = -80, and not at its
  // own height of 900, which would be 260.
  const hammer = effect('hammer', { id: 2, skillId: 10500, y: 900, groundY: 560, travelProgress: 1.4 });
  view.render([hammer], 2, []);
  const fallen = root.children.find(({ name }) => name === 'skill_10500')!;
  expect(fallen.y).toBe(-80);
  expect(fallen.getComponent(Skeleton)!.getCurrent()!.trackTime).toBe(0.45);
});

it('follows actions and marks as long as they last', () => {
  const action = { id: 3, skillId: 10600, nodeIds: [10600], totalElapsedSeconds: 0.5 } as never;
  const buffs = [1, 2].map((id) => ({ id, effect: BUFF, elapsedSeconds: 0 })) as never;
  view.enqueue(cue(1, { skillId: 10600 }));
  view.render([], 1, [actor({ skillAction: action, buffs })]);
  // The cue and the running action concern the same skill, yet its art appears once. The two buffs
  // share one effect and likewise give a single mark.
  expect(shown()).toEqual(['skill_10600', BUFF]);
  expect(root.child(BUFF)!.scaleX).toBe(2);
  // With no health left the actor loses both, although its action and buffs are still in the
  // snapshot.
  view.render([], 2, [actor({ hp: 0, skillAction: action, buffs })]);
  expect(shown()).toEqual([]);
});

it('plays once what a cue asks for, as late as the cue is', () => {
  // The repeated sequence 5 plays once, the null effect key plays nothing, and the cue from tick
  // -60 is too old by tick 4 to be shown.
  view.enqueue(cue(5, { skillId: 10200 }));
  view.enqueue(cue(5, { skillId: 10200 }));
  view.enqueue(cue(6, { skillId: 10210, effectKind: 'fissure' }));
  view.enqueue(cue(7, { attackEffectKey: null }));
  view.enqueue(cue(8, { skillId: 10200 }, -60));
  view.render([], 4, []);
  expect(shown()).toEqual(['skill_10200', 'skill_10210']);
  const burst = root.child('skill_10200')!.getComponent(Skeleton)!;
  // The cue is from tick 1 and is first drawn at tick 4, so the clip does not start from its
  // beginning but 0.1 seconds in.
  expect(burst.getCurrent()!.trackTime).toBeCloseTo(0.1);
  view.advance(0.4);
  expect(shown()).toEqual(['skill_10210']);
  view.clear();
  game.frame();
  expect(root.children).toHaveLength(0);
});

it('draws plain shapes anew only when they change, and hides what is too high', () => {
  const plain = new BattleSkillEffectsView(root);
  plain.render([effect('wave', { facing: -1 }), effect('axe', { id: 2, y: 881 })]);
  const [wave, axe] = root.children;
  expect([wave!.name, wave!.x, wave!.scaleX, axe!.active]).toEqual(['wave-1', 40, -1, false]);
  // The wave is no longer listed and is hidden; the axe, now at the default height of 300, shows
  // again on the same node.
  plain.render([effect('axe', { id: 2 })]);
  expect([wave!.active, axe!.active]).toEqual([false, true]);
  plain.clear();
});

it.each<[string, (settings: BattleEffectPrefab) => void, string]>([
  [
    'lies too deep',
    ({ visual, facingRoot }) => facingRoot!.addChild(new Node()).addChild(visual!.node),
    'Visual must be a direct child of Facing',
  ],
  ['has no size', ({ visual }) => visual!.node.setScale(0, 1), 'Invalid battle effect placement/animation'],
  ['has no such clip', (settings) => Object.assign(settings, { animation: 'x' }), 'placement/animation'],
  [
    'ends before its impact',
    (settings) => Object.assign(settings, { impactTime: 99 }),
    'placement/animation',
  ],
])('refuses an effect that %s', (_what, spoil, text) => {
  // Each case alters a new instance, so the shared prefab stays usable for the next one. A missing
  // clip counts as a duration of 0, and an impact at 99 seconds lies past the end of the art.
  const spoilt = new Prefab(() => {
    const node = prefab.instantiate();
    spoil(node.getComponent(BattleEffectPrefab)!);
    return node;
  }, 'spoilt');
  expect(() => readBattleEffectPrefab(spoilt)).toThrow(text);
  // Taking a reference and dropping it again leaves the spoilt prefab with no holder.
  spoilt.addRef().decRef();
});
