/*
 * Drives the settlement view model with a stubbed advertisement and an observable summary, and
 * checks the button state, the toasts and the two callbacks. Each `setUp` builds a fresh view
 * model, while the toasts gather in one list per test, so their expected order is the order of the
 * refusals. No view takes part.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Observable } from '../../core/observable';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { HeardToasts } from '../../core/testing/heardToasts';
import { text } from '../../core/text/text';
import { BagCapacityError } from '../../shell/items/bagCapacity';
import type { RewardItem } from '../sim/ports';
import type { BattleSettlementSummary } from './hudState';
import { BattleSettlementViewModel } from './settlementViewModel';

const GOLD: RewardItem = { baseId: 101, name: '金币', count: '5', quality: 1, level: 0 };
const WON = { canExit: true, victory: true, settled: true } as BattleSettlementSummary;

let toasts: string[];
beforeEach(() => {
  // `shown` is kept by reference, so toasts raised later in the test appear in it.
  toasts = beginApplicationScope().register(new HeardToasts()).shown;
});
afterEach(() => void Context.beginSceneScope());

/**
 * The casts widen the defaults, so that a test may pass null for either the count or the claim's
 * result.
 */
function setUp({ left = 3 as number | null, claim = async (): Promise<RewardItem[] | null> => [GOLD] } = {}) {
  const state = new Observable<BattleSettlementSummary | null>(WON);
  const advertisement = {
    remaining: () => left,
    load: async () => {},
    subscribe: () => () => {},
    claim,
    dispose() {},
  };
  const showRewards = vi.fn();
  const exit = vi.fn();
  const viewModel = new BattleSettlementViewModel();
  viewModel.initialize({ state, advertisement, showRewards, exit });
  // `button` is a function because the state has to be read anew after each step.
  return { state, viewModel, showRewards, exit, button: () => viewModel.advertisement.value };
}

test('the rewards are given once more, and only once', async () => {
  const { viewModel, showRewards, exit, button } = setUp();
  expect(button()).toMatchObject({ visible: true, enabled: true, remaining: '今日剩余：3次' });
  // Not awaited yet: the busy state can only be seen while the claim is pending.
  const claiming = viewModel.claimAdvertisement();
  expect(button()).toMatchObject({ busy: true, enabled: false });
  // Leaving is refused during the claim and raises the first of the two toasts; the second comes
  // from claiming again afterwards.
  viewModel.exit();
  expect(exit).not.toHaveBeenCalled();
  await claiming;
  expect(showRewards).toHaveBeenCalledExactlyOnceWith([GOLD]);
  expect(button()).toMatchObject({ busy: false, enabled: false, title: text('battle_extra_claimed') });
  await viewModel.claimAdvertisement();
  expect(toasts).toEqual([text('stage_request_waiting'), text('battle_ad_claimed')]);
  viewModel.exit();
  expect(exit).toHaveBeenCalledOnce();
});

test('a refusal says why, and a failure leaves the button as it was', async () => {
  const { state, viewModel, button } = setUp({
    claim: () => Promise.reject(new BagCapacityError(100, 100)),
  });
  await viewModel.claimAdvertisement();
  expect(button()).toMatchObject({ enabled: true, title: text('battle_extra_rewards') });
  // A new object is assigned instead of changing `WON`, which all tests share. Won but not
  // settled, the claim is answered with `battle_ad_unavailable`.
  state.value = { ...WON, settled: false };
  await viewModel.claimAdvertisement();
  state.value = { ...WON, victory: false };
  expect(button().visible).toBe(false);
  // None left (0) and a count not known (null) are told apart: the first gives
  // `battle_ad_exhausted`, the second `equipment_not_ready`.
  for (const left of [0, null]) await setUp({ left }).viewModel.claimAdvertisement();
  expect(toasts).toEqual([
    text('inventory_capacity_message', { size: 100, capacity: 100 }),
    text('battle_ad_unavailable'),
    text('battle_ad_exhausted'),
    text('equipment_not_ready'),
  ]);
});

test('an advertisement that was not watched to its end gives nothing', async () => {
  // A claim that resolves to null is no error: no rewards are shown, and the button can be used
  // again.
  const { viewModel, showRewards, button } = setUp({ claim: async () => null });
  await viewModel.claimAdvertisement();
  expect(showRewards).not.toHaveBeenCalled();
  expect(button().enabled).toBe(true);
});
