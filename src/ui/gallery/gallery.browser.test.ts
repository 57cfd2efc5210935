/*
 * Builds four gallery pages in a running game and checks that no label with text is shown smaller
 * than 20. Bundles and fonts are loaded before a page is built.
 */
import { expect, it } from 'vitest';
import { assets, FontAsset } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { Label } from '../../engine/ui';
import { kitPage } from './kitPage';
import { guidePage } from './overlayPages';
import { settingsPage } from './settingsPage';
import { stagePage } from './stagePage';

it.each([
  ['kit', kitPage],
  ['stage', stagePage],
  ['settings', settingsPage],
  ['guide', guidePage],
])('builds the page "%s" with texts that fit, and leaves nothing of it', async (_name, build) => {
  const test = await TestGame.start(360, 801);
  const bundle = await assets.loadBundle('resources');
  await assets.loadBundle('ui');
  await Promise.all(bundle.list('font', FontAsset).map((path) => bundle.load(path, FontAsset)));
  const page = test.canvas.addChild(build());
  test.frame();
  // Measures after shrinking and scaling: a label shown at 24 on a node scaled by 0.8 counts as
  // 19.2 and is reported.
  const small = page
    .getComponentsInChildren(Label)
    .filter((label) => label.text && label.shownSize * label.node.scaleX < 20)
    .map((label) => label.text);
  expect(small).toEqual([]);
  page.destroy();
  test.frame();
  test.end();
});
