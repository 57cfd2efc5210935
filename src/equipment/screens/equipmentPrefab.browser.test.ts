import { afterAll, beforeAll, expect, it } from 'vitest';
import { CHARACTER_SKELETON_KEY } from '../../battle/sim/heroAppearance';
import { SpineAppearance } from '../../battle/view/spineAppearance';
import { BundleName } from '../../core/config/constants';
import { assets } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import equipment, { prepare } from './equipmentPrefab';

let game: TestGame;
beforeAll(async () => {
  game = await TestGame.start();
  for (const bundle of Object.values(BundleName)) await assets.loadBundle(bundle);
});
afterAll(() => game.end());

it('shows the hero on the first page and on all later ones', async () => {
  const skeleton = await prepare();
  const naked = { modelId: '', skeletonKey: CHARACTER_SKELETON_KEY, attachments: [], hiddenSlots: [] };
  for (const key of ['first', 'second']) {
    const page = equipment(skeleton);
    const hero = game.canvas.addChild(page.find('Stage/Avatar')!);
    expect(await hero.getComponent(SpineAppearance)!.apply({ ...naked, key })).toBe(true);
    for (const node of [hero, page]) node.destroy();
    game.frame();
  }
});
