/*
 * Checks the purchase counts of ShopInventory and the life of a claim in ActivityInventory. The
 * claim table runs each case with the reply last and with the reply first, because a claim may end
 * only when both the reply and a matching change have come.
 */
import { describe, expect, test } from 'vitest';
import { type ActivityAction, ActivityInventory } from './activityInventory';
import { ShopInventory } from './shopInventory';

test('shop counts are merged, and known only once they came in full', () => {
  const shop = new ShopInventory();
  shop.applyShop([{ base_id: 1, buy_times: 4 }, { buy_times: 9 }], false);
  expect([shop.purchases.ready, shop.purchases.get(1)]).toEqual([false, 4]);
  // A full list replaces the counts: 1 is gone and reads as 0, and the -3 is held as 0.
  shop.applyShop([{ base_id: 2, buy_times: -3 }], true);
  expect([shop.purchases.ready, shop.purchases.get(1), shop.purchases.values]).toEqual([
    true,
    0,
    new Map([[2, 0]]),
  ]);
  expect(shop.finish([])).toBeNull();
});

describe('a claim', () => {
  const inventory = () => {
    const activities = new ActivityInventory();
    activities.applySign({ list: [{ base_id: 1, status: 2, ad_status: 2 }] });
    activities.applyPass({ period: 1, reward_list: [{ base_id: 3, base_status: 2, more_status: 2 }] });
    return activities;
  };

  // The last column tells whether the claim has ended. Sign-ad on day 1 stays pending because
  // ad_status is still 2, though status is 3; a reward change for level 4 does not end a claim on
  // level 3. Period 1 is the current one and leaves a base claim open, while period 2 starts a new
  // season and completes it.
  test.each<[ActivityAction, number, (activities: ActivityInventory) => void, boolean]>([
    ['sign', 1, (state) => state.updateSign([{ base_id: 1, status: 3 }]), true],
    ['sign-ad', 1, (state) => state.updateSign([{ base_id: 1, status: 3, ad_status: 2 }]), false],
    ['base', 3, (state) => state.updateRewards([{ base_id: 3, base_status: 2, more_status: 3 }]), false],
    ['more', 3, (state) => state.updateRewards([{ base_id: 3, base_status: 2, more_status: 3 }]), true],
    ['base', 3, (state) => state.updateRewards([{ base_id: 4, base_status: 3 }]), false],
    ['task', 9, (state) => state.updateTasks([{ base_id: 9, status: 3 }]), true],
    ['task', 9, (state) => state.applyPass({}), true],
    ['level-ad', 0, (state) => state.updateProgress({ period: 1 }), true],
    ['base', 3, (state) => state.updateProgress({ period: 1 }), false],
    ['base', 3, (state) => state.updateProgress({ period: 2 }), true],
  ])('"%s" of %i', (action, id, update, done) => {
    const early = inventory();
    early.begin(action, id);
    update(early);
    early.settle(false);
    const late = inventory();
    late.begin(action, id);
    late.settle(false);
    update(late);
    expect([early.pending === null, late.pending === null]).toEqual([done, done]);
  });

  test('changes of unknown rows and before the first state are ignored', () => {
    const activities = new ActivityInventory();
    // No full state has come, so the change is dropped and does not create a row.
    activities.updateSign([{ base_id: 1, status: 3 }]);
    expect(activities.sign.list).toEqual([]);
    const known = inventory();
    known.updateSign([{ base_id: 2, status: 3 }]);
    expect(known.sign.list).toEqual([{ base_id: 1, status: 2, ad_status: 2 }]);
  });
});
