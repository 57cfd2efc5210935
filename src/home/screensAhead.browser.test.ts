/*
 * Browser tests for screens that are built before they are wanted. The first plays through the
 * main screen and waits for one page to become ready twice; the second cuts off the one-by-one
 * building and waits for the guided screens' assets alone.
 */
import { expect, it } from 'vitest';
import { openScreen, startSession } from '../../gallery/openScreen';
import { Component } from '../engine';
import { assets, Prefab } from '../engine/assets';
import { TestGame } from '../engine/testing/testGame';
import { ViewKeys } from '../ui/views/viewKeys';
import { ViewService } from '../ui/views/viewService';
import { keepScreensReady } from './screensAhead';

it('has a page ready before the player opens it, and again after that', async () => {
  const test = await TestGame.start(90, 200);
  const session = await openScreen('MainUI');
  const views = session.services.require(ViewService);
  const page = ViewKeys.EquipmentUI;
  // Asking also moves the game on by a frame of 0.1 seconds, without which its timers would stand
  // still during the wait.
  const isReady = () => {
    // The player looks at the main screen for a while.
    test.frame(0.1);
    return views.isReady(page);
  };
  await test.until(isReady);

  const opened = views.openUI(page);
  // Looked at before the opening is awaited, while a page that still had to load could show the
  // loading view.
  expect(views.getViewLoadingUI().node.active).toBe(false);
  await test.during(opened);
  // Opening has used up the prepared page, so the next wait can only end with a second one.
  expect(views.isReady(page)).toBe(false);
  await test.until(isReady);
  session.end();
  test.end();
});

it('loads the equipment without an idle moment: the guide leads there straight from the first battle', async () => {
  const test = await TestGame.start(90, 200);
  const session = await startSession();
  const owner = test.canvas.addComponent(class extends Component {});
  // Never free, so nothing is built one by one and only the timed preload can bring the assets.
  keepScreensReady(owner, session.services.require(ViewService), () => false);
  const equipment = [ViewKeys.EquipmentUI, ViewKeys.EquipmentInventoryUI, ViewKeys.EquipmentDetailUI];
  await test.until(() => equipment.every(({ bundle, path }) => assets.getBundle(bundle)?.get(path, Prefab)));
  session.end();
  test.end();
});
