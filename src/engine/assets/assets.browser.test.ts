/*
 * Drives the shared `assets` object and its bundles through loading, sharing, failing and giving
 * back, partly with assets made by code in a bundle called `test`, partly with real bundles of the
 * game. Where the order of arrival matters, a test holds loads at the gate and completes them by
 * name. A maker registered for a path outlives the test, so each test registers under paths of its
 * own.
 */
import { afterEach, expect, it } from 'vitest';
import { Node } from '../core/node';
import { heldLoads } from '../testing/heldLoads';
import { TestGame } from '../testing/testGame';
import { Sprite } from '../ui';
import { assets, frame } from './assets';
import { Bundle } from './bundle';
import { registerAsset, registerPrefab } from './codeAssets';
import { uploadPictures } from './page';
import { JsonAsset } from './plainAssets';
import { Prefab } from './prefab';
import { SpriteAtlas } from './spriteAtlas';
import { SpriteFrame } from './spriteFrame';
import { Texture2D } from './texture2D';

// The gate is static and `assets` keeps bundles by name, so both would reach into the next test.
afterEach(() => {
  Bundle.gate = null;
  assets.removeBundle('test');
});

it('loads each asset once, in the order that the test chooses', async () => {
  const held = heldLoads();
  registerAsset('test', 'a', JsonAsset, () => new JsonAsset('a'));
  registerAsset('test', 'b', JsonAsset, () => new JsonAsset('b'));
  const bundle = assets.addBundle('test');
  const order: string[] = [];
  // `push` returns the new length, at least 1, so the promise still resolves with the asset.
  const load = (path: string) => bundle.load(path, JsonAsset).then((asset) => order.push(path) && asset);
  // `/a` loses its slash and falls into the slot of `a`, so three calls make two loads.
  const first = [load('a'), load('b'), load('/a')];
  expect(bundle.exists('a', JsonAsset)).toBe(true);
  expect(bundle.exists('a', Prefab)).toBe(false);
  // The slot exists since the call to `load`, but its asset stays null until the load is through.
  expect(bundle.get('a', JsonAsset)).toBeNull();
  await held.complete('b');
  await held.complete('a');
  const [a, , again] = await Promise.all(first);
  expect(order).toEqual(['b', 'a', '/a']);
  expect(again).toBe(a);
  expect(bundle.get('a', JsonAsset)).toBe(a);
});

it('says what is missing and why, and tries again', async () => {
  const held = heldLoads();
  const bundle = assets.addBundle('test');
  let made = 0;
  registerAsset('test', 'c', JsonAsset, () => new JsonAsset(++made));
  const broken = bundle.load('c', JsonAsset);
  await held.fail('c', 'no network');
  await expect(broken).rejects.toMatchObject({ bundle: 'test', path: 'c', reason: 'no network' });
  held.release();
  // The gate rejected before the maker ran, so this is its first run and yields 1. A failure also
  // clears `slot.loading`; otherwise this call would get the old rejected promise.
  expect((await bundle.load('c', JsonAsset)).json).toBe(1);
  await expect(bundle.load('nothing', SpriteFrame)).rejects.toThrow(
    'Asset "nothing" of bundle "test" could not be loaded: no such frame',
  );
  await expect(assets.loadBundle('nowhere')).rejects.toThrow('"nowhere"');
  const { root } = assets;
  // Whatever is appended lands behind the `?`, and HTML comes back instead of an index. `#load`
  // wraps the failure in an `AssetError` whose path is the index file.
  assets.root = `data:text/html,<html>?`;
  await expect(assets.loadBundle('page')).rejects.toMatchObject({ bundle: 'page', path: 'index.json' });
  assets.root = root;
});

it('reads the index of a bundle again that was replaced meanwhile', async () => {
  const { root } = assets;
  // The `#` turns the appended `test/index.json` into a fragment, so the inline index is all that
  // is read.
  const indexOf = (page: string) => `data:application/json,{"pages":{"${page}":{}},"entries":{}}#`;
  assets.root = indexOf('old');
  const held = heldLoads();
  const loading = assets.loadBundle('test');
  // The load waiting at the gate noted its generation before this removal. `isNewest()` is
  // therefore false when the old index arrives, and `#load` starts over with the root of that
  // moment.
  assets.removeBundle('test');
  await held.complete('test');
  assets.root = indexOf('new');
  held.release();
  // `page` throws for a name that the index lacks, so `new` can only come from the second reading.
  expect((await loading).page('new').url).toContain('new');
  expect(assets.getBundle('test')).toBe(await loading);
  assets.root = root;
});

it('keeps an asset until its last holder gives it back', async () => {
  registerAsset('test', 'd', JsonAsset, () => new JsonAsset('d'));
  const bundle = assets.addBundle('test');
  const asset = await bundle.load('d', JsonAsset);
  // At a count of 0 `decRef` returns at once, so an asset that nobody took stays cached.
  asset.decRef();
  expect(bundle.get('d', JsonAsset)).toBe(asset);
  // The count goes from 0 to 2, then 1, then 0; only the last step runs the callback that deletes
  // the slot.
  asset.addRef().addRef();
  asset.decRef();
  expect(bundle.get('d', JsonAsset)).toBe(asset);
  asset.decRef();
  expect(bundle.get('d', JsonAsset)).toBeNull();
  expect(asset.isValid).toBe(false);
  expect(await bundle.load('d', JsonAsset)).not.toBe(asset);
});

it('sends no picture to graphics memory that was given back before its turn', async () => {
  const test = await TestGame.start();
  const battle = await assets.loadBundle('battle');
  const texture = await battle.load('spine/enemy/crypt_rat/crypt_rat', Texture2D);
  texture.addRef().decRef();
  await uploadPictures();
  expect(texture.texture.source._gpuData).toEqual({});
  test.end();
});

it('finds pictures, films and textures of the game', async () => {
  const battle = await assets.loadBundle('battle');
  const film = await battle.load('effects/hit/shoujitexiao', SpriteAtlas);
  expect(film.frames).toHaveLength(6);
  expect(film.frame('shoujitexiao_00003')).toBe(film.frames[3]);
  expect(film.frames[3]!.width).toBe(200);
  const texture = await battle.load('spineTexture/suit01/head/texture', Texture2D);
  expect([texture.width, texture.height]).toEqual([268, 214]);
  const { source } = texture.texture;
  // The count goes to 1 and back to 0, which empties the slot. The next load makes a new source,
  // while the old one keeps its pixels for whatever still shows it.
  texture.addRef().decRef();
  const again = await battle.load('spineTexture/suit01/head/texture', Texture2D);
  expect(again.texture.source).not.toBe(source);
  expect(source.resource).toBeTruthy();
  const common = await assets.loadBundle('common');
  // `plain` cuts off `/spriteFrame`, and `exists` answers without loading the picture.
  expect(common.exists('icon/skill/skill_10100/spriteFrame', SpriteFrame)).toBe(true);
});

it('waits for the pictures of a prefab and makes it any number of times', async () => {
  const game = await TestGame.start();
  await assets.loadBundle('resources');
  registerPrefab('test', 'window', () => {
    const node = new Node('Window');
    // The row is inactive, yet its picture is waited for: the call to `frame` asks for the page,
    // not the showing of the node.
    const row = node.addChild(new Node('Row', { active: false }));
    row.addComponent(Sprite, { frame: frame('resources', 'ui/kit/panel-window') });
    const { width, height } = frame('resources', 'ui/kit/panel-window');
    return node.set({ width, height });
  });
  const prefab = await assets.addBundle('test').load('window', Prefab);
  const panel = frame('resources', 'ui/kit/panel-window');
  expect(panel.texture.source.resource).toBeTruthy();
  expect(panel.borders).toEqual({ top: 64, right: 64, bottom: 64, left: 64 });
  const uploaded = () => Object.keys(panel.texture.source._gpuData).length;
  // Loading waits for the pixels only; they reach graphics memory with `uploadPictures`.
  expect(uploaded()).toBe(0);
  await uploadPictures();
  expect(uploaded()).toBe(1);
  const [one, two] = [prefab.instantiate(), prefab.instantiate()];
  expect(one).not.toBe(two);
  expect(one.width).toBe(220);
  // The tree that someone reads never becomes an instance.
  const { root } = prefab;
  const three = prefab.instantiate();
  expect([three === root, prefab.root === root]).toEqual([false, true]);
  for (const node of [one, two, three]) game.canvas.addChild(node).destroy();
  game.frame();
  game.end();
});

it('reports each part of a prefab that has arrived to all who wait for it', async () => {
  const pages = ['a', 'b', 'c'];
  const entries = pages.map((page, index) => [
    `picture${index}`,
    { picture: { page, frame: [0, 0, 1, 1] as const } },
  ]);
  const { root } = assets;
  // The page names fall behind the `#`, so all three pages load this one blank picture.
  assets.root = `${document.createElement('canvas').toDataURL()}#`;
  registerPrefab('test', 'album', () => {
    const node = new Node('Album');
    for (const index of pages.keys())
      node.addChild(new Node('Picture')).addComponent(Sprite, { frame: frame('test', `picture${index}`) });
    return node;
  });
  const size = { width: 1, height: 1, scale: 1 };
  const bundle = assets.addBundle('test', {
    pages: Object.fromEntries(pages.map((page) => [page, size])),
    entries: Object.fromEntries(entries),
  });
  // The bundle copied the root into its own address when it was made, so its pages still come from
  // the canvas.
  assets.root = root;
  const heard: number[][] = [[], []];
  // Both calls are made before the shared load gets past its first `await`, so both are watching
  // when the maker first reports.
  await Promise.all(
    heard.map((list) =>
      bundle.load('album', Prefab, (finished, total) => list.push(Math.round((100 * finished) / total))),
    ),
  );
  // The first 0 comes from `load` itself, the second from the maker's 0 of 3. Then 1, 2 and 3 of 3
  // pages round to 33, 67 and 100, and `load` closes with 1 of 1, again 100.
  expect(heard).toEqual([
    [0, 0, 33, 67, 100, 100],
    [0, 0, 33, 67, 100, 100],
  ]);
});

it('leaves nothing behind of a prefab whose pictures do not come', async () => {
  const game = await TestGame.start();
  registerPrefab('test', 'bare', () => {
    const node = new Node('Bare');
    node.addComponent(Sprite, { frame: frame('test', 'picture') });
    return node;
  });
  const bundle = assets.addBundle('test', {
    pages: { gone: { width: 1, height: 1, scale: 1 } },
    entries: { picture: { picture: { page: 'gone', frame: [0, 0, 1, 1] } } },
  });
  // The build has already run to find the pages it wants, so a tree exists when the page fails;
  // the maker calls `prefab.release()` before passing the error on.
  await expect(bundle.load('bare', Prefab)).rejects.toThrow('gone');
  game.frame();
  game.end();
});

it('leaves nothing behind when a screen arrives after its place has gone', async () => {
  const game = await TestGame.start();
  await assets.loadBundle('resources');
  registerPrefab('test', 'late', () => {
    const node = new Node('Late');
    node
      .addChild(new Node('Panel'))
      .addComponent(Sprite, { frame: frame('resources', 'ui/kit/panel-window') });
    return node;
  });
  const held = heldLoads();
  const bundle = assets.addBundle('test');
  const place = game.canvas.addChild(new Node('Place'));
  const arrival = bundle.load('late', Prefab).then((prefab) => place.addChild(prefab.instantiate()));
  // The load still waits at the gate, so the callback above will add its new tree to a destroyed
  // node.
  place.destroy();
  game.frame();
  await held.complete('late');
  expect((await arrival).isValid).toBe(false);
  game.frame();
  game.end();
});
