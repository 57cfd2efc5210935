/*
 * Dresses a real hero skeleton in a running test game and checks what is shown, what the promises
 * resolve to and whether references are given back. The hero's data is loaded once and shared,
 * while nodes and components are made anew for each test. Texture loads are made to fail through
 * `Bundle.gate`, which is why it is reset between tests.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import attachmentRows from '../../data/base_equip_appearance_attachment.json';
import { Node } from '../../engine';
import { assets, Bundle, Texture2D } from '../../engine/assets';
import { Skeleton, SkeletonData } from '../../engine/spine';
import { TestGame } from '../../engine/testing/testGame';
import type { CharacterAppearance } from '../sim/ports';
import { SpineAppearance } from './spineAppearance';
import { HERO_SKELETON } from './testFight';

let game: TestGame;
let hero: SkeletonData;
let skeleton: Skeleton;
let look: SpineAppearance;

beforeAll(async () => {
  game = await TestGame.start();
  // The suite holds a reference of its own, so the count cannot fall to zero as looks come and go.
  hero = (await (await assets.loadBundle('battle')).load(HERO_SKELETON, SkeletonData)).addRef();
});
beforeEach(() => {
  for (const node of game.canvas.children) node.destroy();
  game.frame();
  Bundle.gate = null;
  skeleton = game.canvas.addChild(new Node('Hero')).addComponent(Skeleton);
  skeleton.skeletonData = hero;
  look = game.canvas.addChild(new Node('Look')).addComponent(SpineAppearance, { skeleton });
});
afterAll(() => {
  for (const node of game.canvas.children) node.destroy();
  game.frame();
  game.end();
});

/**
 * `apply` tells looks apart by `key`, here the joined ids, so the same ids in another order would
 * count as another look.
 */
const wearing = (...ids: (keyof typeof attachmentRows)[]): CharacterAppearance => ({
  modelId: 'juese001',
  skeletonKey: HERO_SKELETON,
  key: ids.join(),
  hiddenSlots: [],
  attachments: ids.map((id) => {
    const { slot_name, attachment_name, texture_path, texture_name } = attachmentRows[id];
    const texturePath = `spineTexture/${texture_path}/${texture_name}/texture`;
    return { slotName: slot_name, attachmentName: attachment_name, bundle: 'battle', texturePath };
  }),
});

it('dresses a figure that goes on moving', async () => {
  skeleton.setAnimation(0, 'idle', true)!.trackTime = 0.4;
  expect(await look.apply(wearing())).toBe(true);
  // With nothing to wear and no slot to hide, the base itself is used and not a copy.
  expect(skeleton.skeletonData).toBe(hero);
  const dressed = look.apply(wearing('300201', '300401'));
  // The key is the one already requested, so the pending promise comes back and nothing is loaded
  // twice.
  expect(look.apply(wearing('300201', '300401'))).toBe(dressed);
  expect(await dressed).toBe(true);
  expect(skeleton.skeletonData!.name).toBe('juese001-equipment');
  const { animation, trackTime, loop } = skeleton.getCurrent()!;
  expect([animation.name, trackTime, loop]).toEqual(['idle', 0.4, true]);
});

it('shows only the newest wish, and keeps the old look when one fails', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const [first, second] = [look.apply(wearing('200201')), look.apply(wearing('200202'))];
  // The second call makes the first one stale while it waits for its bundle. The first then ends
  // as cancelled, which gives false.
  expect(await Promise.all([first, second])).toEqual([false, true]);
  const kept = skeleton.skeletonData;
  Bundle.gate = ({ kind }) => (kind === Texture2D.kind ? Promise.reject(new Error('offline')) : undefined);
  expect(await look.apply(wearing('300203'))).toBe(false);
  expect(skeleton.skeletonData).toBe(kept);
  expect(errors).toHaveBeenCalledWith('[Appearance] keeping previous appearance', expect.any(Error));
  Bundle.gate = null;
  // The failure cleared the requested key; otherwise this call would get the old promise with its
  // false.
  expect(await look.apply(wearing('300203'))).toBe(true);
});

it('gives back all that it took, also when it ends while loading', async () => {
  // From the first `apply` on, the component holds one reference to the base and each look,
  // loading or loaded, one more.
  const before = hero.refCount;
  await look.apply(wearing('200201'));
  // Still loading when the node goes: the request finds itself stale and releases what it had
  // taken.
  const late = look.apply(wearing('300201'));
  look.node.destroy();
  game.frame();
  expect(await late).toBe(false);
  expect(hero.refCount).toBe(before);
});
