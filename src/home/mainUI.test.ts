/*
 * Runs `MainUIViewModel` on an in-memory session with a three-row level table and a clock that
 * moves only when told, to check the header's texts and the rules for choosing tabs. Player data
 * stays in `session` from one `header` call to the next within a test, which is why the call
 * without a player has to come first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { numberToLong } from '../base/longValue';
import { FeatureId } from '../core/featureGates';
import { progression } from '../core/progression';
import { TableReaderService } from '../core/tableReader';
import { startTestSession, type TestSession } from '../net/testing/testSession';
import { MainUIViewModel } from './mainUIViewModel';

let session: TestSession;

class Levels {
  async read() {
    return { 1: { id: 1, cost: 0 }, 2: { id: 2, cost: 200 }, 3: { id: 3, cost: 500 } };
  }
}

beforeEach(() => {
  // In milliseconds, so 1000 seconds: the base to which `header` adds `staminaIn`.
  vi.useFakeTimers({ now: 1_000_000 });
  session = startTestSession();
  session.registry.register(
    new TableReaderService({ TableReaderClass: Levels, bundleName: 'config', pathPrefix: '' }),
  );
});

afterEach(() => {
  session.end();
  vi.useRealTimers();
});

async function header(player?: { lv: number; experience?: number; staminaIn?: number }) {
  const { lv = 1, experience = 0, staminaIn = 0 } = player ?? {};
  if (player) {
    // 0 stays 0, which means that no stamina is due; 65 becomes 1065.
    const stamina_timestamp = staminaIn ? 1000 + staminaIn : 0;
    session.store.initPlayerModel({ name: 'Ilse', lv, fight: numberToLong(42), stamina_timestamp });
    session.store.updateResources([{ id: 200, num: numberToLong(experience) }]);
  }
  const viewModel = new MainUIViewModel();
  viewModel.initialize();
  // Lets the promises of the table load finish without moving the clock, so the countdown stays
  // exact.
  await vi.advanceTimersByTimeAsync(0);
  const state = viewModel.state.value;
  viewModel.dispose();
  return state;
}

test('the header before and after the server has spoken', async () => {
  expect(await header()).toEqual({
    nickName: '冒险者',
    level: '1',
    power: '--',
    coins: '--',
    gems: '--',
    stamina: '--',
    experienceProgress: null,
    staminaRecovery: '',
    hasNewEquipment: false,
  });
  // Level 2 needs the cost in the row of level 3, so 125 of 500 gives 0.25.
  const known = await header({ lv: 2, experience: 125, staminaIn: 65 });
  expect(known).toMatchObject({ nickName: 'Ilse', power: '42', coins: '0', experienceProgress: 0.25 });
  expect(known.staminaRecovery).toBe('01:05后恢复');
  expect((await header({ lv: 1, staminaIn: 3725 })).staminaRecovery).toBe('01:02:05后恢复');
  // More than enough, the last level, and one that nobody knows.
  expect((await header({ lv: 1, experience: 900, staminaIn: -5 })).experienceProgress).toBe(1);
  // For the highest level the model answers 0, which counts as a full bar.
  expect((await header({ lv: 3 })).experienceProgress).toBe(1);
  expect((await header({ lv: 9 })).experienceProgress).toBe(null);
});

test('closed pages cannot be chosen, and one that closes is left', () => {
  const viewModel = new MainUIViewModel();
  viewModel.initialize();
  const { features } = progression()!;
  // Refused because the list of open features has not come yet; after `replace` the camp is
  // refused as closed, hence two different toasts.
  expect(viewModel.selectTab('Shop')).toBe(false);
  features.replace([FeatureId.Shop]);
  expect(viewModel.selectTab('Shop')).toBe(true);
  expect(viewModel.selectTab('Camp')).toBe(false);
  expect(session.toasts).toEqual(['功能状态同步中，请稍后重试', '功能未开启']);
  features.update([], [FeatureId.Shop]);
  expect(viewModel.selectedTab.value).toBe('Stage');
  viewModel.dispose();
});
