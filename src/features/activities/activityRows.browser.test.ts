/*
 * Checks in a running test game that a single card row can be shown again with other data. Lists
 * reuse their rows while scrolling, so cells left from a fuller day must not stay visible on a day
 * with fewer rewards.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { assets } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { ActivityStatus } from '../../player/activityInventory';
import { activityCardRow } from './activityRows';
import type { ActivityButtonState, ActivityCardRow } from './activityWindowState';

let test: TestGame;
beforeEach(async () => {
  test = await TestGame.start(180, 400);
  await assets.loadBundle('resources');
});
afterEach(() => test.end());

const button: ActivityButtonState = {
  action: 'sign',
  title: '领取',
  enabled: true,
  status: ActivityStatus.Claimable,
  advertisement: false,
};
/**
 * The extra column stays empty, so a change in the count comes from the first column alone.
 */
const day = (id: number, rewards: number): ActivityCardRow => ({
  id,
  title: `第${id}天`,
  rewards: Array.from({ length: rewards }, () => ({ baseId: 101, count: '5' })),
  extraRewards: [],
  primary: button,
  extra: button,
  hint: '',
  current: false,
});

it('shows days with fewer and with more rewards in one row, as lists do when they scroll', () => {
  const { node, show } = activityCardRow(() => {});
  test.canvas.addChild(node);
  // Both directions matter: from one to two needs another cell, from two back to one must hide it.
  // Hidden cells may remain as children, hence the filter on active.
  const shown = [1, 2, 1, 2].map((rewards, at) => {
    show(day(at, rewards));
    return node.child('Rewards')!.children.filter(({ active }) => active).length;
  });
  expect(shown).toEqual([1, 2, 1, 2]);
});
