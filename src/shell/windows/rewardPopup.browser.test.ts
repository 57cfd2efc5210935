/*
 * Opens the preview popup in a running test game and checks that neither a tap inside the window
 * nor the timer closes it once a reward has been looked at.
 */
import { expect, it, vi } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { TestGame } from '../../engine/testing/testGame';
import { ViewService } from '../../ui/views/viewService';
import { ViewState } from '../../ui/views/viewTypes';
import { ItemCell } from '../items/itemCell';
import type { RewardPopupView } from './rewardPopupView';

it('explains what can be won, and then leaves the closing to the player', async () => {
  const test = await TestGame.start(360, 801);
  const items = [{ baseId: 102, name: '钻石', count: '30', quality: 4 }];
  const close = vi.fn(async () => true);
  const session = await openScreen('RewardPopup', { param: { mode: 'preview', items, close } });
  const { view, services } = session;
  await test.until(() => view.state === ViewState.READY);
  const { ground } = view as RewardPopupView;
  // 20 in from the window's corner, away from the single cell: still on the ground, which keeps
  // the touch from the mask behind it.
  const beside = ground.toWorld(ground.localBox.x + 20, ground.localBox.y + 20);
  test.tapAt(beside.x, beside.y);
  expect(close).not.toHaveBeenCalled();
  test.tap(view.node.getComponentInChildren(ItemCell)!.node);
  const views = services.require(ViewService);
  await test.until(() => views.getOpenViews().some(({ key }) => key.path === 'prefab/ItemDetail'));
  // 50 frames of 0.1 make 5 seconds, past the 4 after which a preview goes; the tap on the cell
  // has cancelled that.
  test.frame(0.1, 50);
  expect(close).not.toHaveBeenCalled();
  session.end();
  test.end();
});
