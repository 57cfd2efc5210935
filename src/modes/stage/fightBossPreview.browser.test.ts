/*
 * Renders a boss in a running test game while his skeleton cannot be loaded, then renders the same
 * boss again once it can. The second call must start a new load, although the boss has not
 * changed.
 */
import { expect, test, vi } from 'vitest';
import { Node } from '../../engine';
import { Bundle } from '../../engine/assets';
import { Skeleton, SkeletonData } from '../../engine/spine';
import { TestGame } from '../../engine/testing/testGame';
import { FightBossPreview } from './fightBossPreview';

test('a boss whose picture was lost on its way comes with the next look at the page', async () => {
  const play = await TestGame.start();
  const warnings = vi.spyOn(console, 'warn').mockReturnValue();
  const page = play.canvas.addChild(new Node('Page'));
  const skeleton = page.addChild(new Node('Boss')).addComponent(Skeleton);
  const preview = new FightBossPreview(page, skeleton);
  const boss = { model: 'hooded_cultist' };

  // Only skeleton data is refused; other kinds of assets load as usual.
  Bundle.gate = ({ kind }) => (kind === SkeletonData.kind ? Promise.reject(new Error('offline')) : undefined);
  preview.render(boss, false);
  // The warning is logged at the end of the failed load, so by then the preview is ready for
  // another try.
  await play.until(() => warnings.mock.calls.length > 0);
  expect(skeleton.enabled).toBe(false);
  Bundle.gate = null;
  preview.render(boss, false);
  await play.until(() => skeleton.enabled);

  // The preview goes before the page, while its node and skeleton are still there to be cleared.
  preview.dispose();
  page.destroy();
  play.frame();
  play.end();
  vi.restoreAllMocks();
});
