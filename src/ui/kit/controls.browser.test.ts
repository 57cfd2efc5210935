/*
 * Taps an input on its bare frame, then on a button lying over it, and notes after each tap
 * whether the `EditBox` has focus.
 */
import { expect, it } from 'vitest';
import { assets, loadFonts } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { EditBox } from '../../engine/ui';
import { button, input, put } from '.';

it('a box takes what is written wherever its frame is touched, but for a button on it', async () => {
  const play = await TestGame.start();
  for (const bundle of ['resources', 'ui', 'common']) await assets.loadBundle(bundle);
  await loadFonts(assets.getBundle('resources')!);
  const node = play.canvas.addChild(input({ width: 400, endRoom: 124 }));
  const paste = put(node, button('small', { text: '粘贴' }), 276, 5);
  const box = node.getComponentInChildren(EditBox)!;
  // The field starts 28 in, so 8 hits only frame; it ends at 28 + (400 - 56 - 124) = 248, short of
  // the button at 276.
  const touched = [node.worldBox.x + 8, paste.worldPosition.x].map((x) => {
    play.tapAt(x, node.worldPosition.y);
    const { hasFocus } = box;
    // Otherwise focus from the first tap would still show after the second.
    box.blur();
    return hasFocus;
  });
  expect(touched).toEqual([true, false]);
  node.destroy();
  play.frame();
  play.end();
});
