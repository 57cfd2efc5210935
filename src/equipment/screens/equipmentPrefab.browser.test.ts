/*
 * Runs the equipment page in a real test game, with fonts and bundles loaded once for both tests.
 * One test builds two pages in turn from a single loaded skeleton, and the other measures where
 * the labels of a summary row end up.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { CHARACTER_SKELETON_KEY } from '../../battle/sim/heroAppearance';
import { SpineAppearance } from '../../battle/view/spineAppearance';
import { BundleName } from '../../core/config/constants';
import { assets, loadFonts } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { setText } from '../../ui/kit';
import equipment, { prepare } from './equipmentPrefab';

let game: TestGame;
beforeAll(async () => {
  game = await TestGame.start();
  for (const bundle of Object.values(BundleName)) await assets.loadBundle(bundle);
  await loadFonts(assets.getBundle('resources')!);
});
afterAll(() => game.end());

it('shows the hero on the first page and on all later ones', async () => {
  const skeleton = await prepare();
  const naked = { modelId: '', skeletonKey: CHARACTER_SKELETON_KEY, attachments: [], hiddenSlots: [] };
  for (const key of ['first', 'second']) {
    const page = equipment(skeleton);
    // The hero is hung on the canvas by himself, because his stage starts at opacity 0. He no
    // longer belongs to the page, so both are destroyed below.
    const hero = game.canvas.addChild(page.find('Stage/Avatar')!);
    expect(await hero.getComponent(SpineAppearance)!.apply({ ...naked, key })).toBe(true);
    for (const node of [hero, page]) node.destroy();
    game.frame();
  }
});

it('keeps the attributes of a strong hero in their places', async () => {
  const page = game.canvas.addChild(equipment(await prepare()));
  const row = page.find('Lower/Attributes/Attribute0')!;
  const [name, value] = [row.child('Name')!, row.child('Value')!];
  // Long enough to fill the row: the pair is shrunk until the value ends exactly at the row's
  // right edge.
  setText(name, '最小攻击力/最大攻击力：');
  setText(value, '32444846~75751522');
  const right = ({ worldBox }: typeof row) => worldBox.x + worldBox.width;
  expect(right(name)).toBeCloseTo(value.worldBox.x);
  expect(right(value)).toBeCloseTo(right(row));
  page.destroy();
});
