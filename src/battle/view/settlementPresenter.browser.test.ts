/*
 * Checks that a settlement window whose opening fails is opened again after a pause, and that the
 * retry opens nothing once the summary is null or the presenter is disposed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { silenceConsole } from '../../core/testing/silenceConsole';
import type { ViewService } from '../../ui/views/viewService';
import type { BattleSettlementSummary } from './hudState';
import { BattleSettlementPresenter, RETRY_MS } from './settlementPresenter';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each<[string, (presenter: BattleSettlementPresenter) => void, number]>([
  ['it has come', () => {}, 3],
  ['it is no longer wanted', (presenter) => presenter.sync(null), 2],
  ['the battle screen is closed', (presenter) => presenter.dispose(), 2],
])('a window that failed to load is tried again after a pause, until %s', async (_, meanwhile, attempts) => {
  vi.useFakeTimers();
  silenceConsole();
  const openUI = vi.fn().mockRejectedValue(new Error('offline'));
  const views = { openUI, closeUI: async () => true } as unknown as ViewService;
  const presenter = new BattleSettlementPresenter(views, () => {});
  presenter.sync({ victory: true } as BattleSettlementSummary);
  // The first attempt fails at once and the second at 1 × RETRY_MS, so two have been made by now
  // and the third is due at 2 ×.
  await vi.advanceTimersByTimeAsync(1.5 * RETRY_MS);
  expect(openUI).toHaveBeenCalledTimes(2);

  openUI.mockResolvedValue({});
  meanwhile(presenter);
  // Runs on to 6.5 × RETRY_MS; a third attempt succeeds and so sets no further timer.
  await vi.advanceTimersByTimeAsync(5 * RETRY_MS);
  expect(openUI).toHaveBeenCalledTimes(attempts);
});
