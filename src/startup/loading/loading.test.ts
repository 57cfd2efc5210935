/*
 * Checks the loading model and its view model, from the text of the bar to the change to the login
 * screen. Bundle loading is mocked, so each test decides whether it succeeds, fails or hangs.
 * `Screens` notes in `opened` what is opened and, with a "-" in front, what is closed, while
 * `toasts` holds the messages shown. Each test begins with a new scope and empty records.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventTrigger, GameEvent } from '../../core/events';
import { beginApplicationScope } from '../../core/serviceContainer';
import { ScreensPort } from '../../core/servicePorts';
import { HeardToasts } from '../../core/testing/heardToasts';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { ViewKeys } from '../../ui/views/viewKeys';
import { LoadingModel } from './loadingModel';
import { LoadingViewModel } from './loadingViewModel';

/**
 * Vitest moves `vi.mock` above the imports, so its factory can only use mocks that `vi.hoisted`
 * has made by then.
 */
const { loadBundle, removeBundle } = vi.hoisted(() => ({ loadBundle: vi.fn(), removeBundle: vi.fn() }));
vi.mock('../../engine/assets', () => ({ assets: { loadBundle, removeBundle } }));
vi.mock('../../core/audioService', () => ({ AudioService: class {} }));

const opened: string[] = [];
let toasts: string[];

class Screens extends ScreensPort {
  async openUI({ path }: { path: string }) {
    opened.push(path);
    return {};
  }
  async closeUI({ path }: { path: string }) {
    opened.push(`-${path}`);
    return true;
  }
  async preloadUI() {}
}

beforeEach(() => {
  // Emptied in place, because `Screens` pushes into this same array.
  opened.length = 0;
  loadBundle.mockReset().mockResolvedValue({});
  const registry = beginApplicationScope();
  registry.register(new Screens());
  toasts = registry.register(new HeardToasts()).shown;
  silenceConsole();
});

afterEach(() => {
  beginApplicationScope();
  vi.restoreAllMocks();
});

// 0.995 is rounded down to 99, as 100% is kept for the very end; NaN counts as 0 and -3 is clamped
// to it.
test.each<[number, string]>([
  [0.995, '加载中...99%'],
  [1, '加载中...100%'],
  [Number.NaN, '加载中...0%'],
  [-3, '加载中...0%'],
])('progress %d reads %s', (value, label) => {
  const model = new LoadingModel();
  model.setProgress(value);
  expect(model.progressText.value).toBe(label);
});

test('an update has nine tenths of the bar and its own words, and never moves it back', async () => {
  const model = new LoadingModel();
  const labels: string[] = [];
  model.progressText.on((label) => labels.push(label));
  model.setUpdateProgress(0.5);
  model.setUpdateProgress(0.2);
  model.setUpdateProgress(1);
  await model.startLoading();
  // 0.5 gives 45; 0.2 would give 18, so 45 stays; 1 gives 90. Loading then starts at 90, its only
  // resource fills the rest to 100, and completion sets 100 once more.
  expect(labels).toEqual([45, 45, 90, 90, 100, 100].map((percent) => `更新中...${percent}%`));
});

test('bundles that were updated are read anew', () => {
  const loading = new LoadingViewModel();
  EventTrigger.dispatch(GameEvent.HotUpdateBundleComplete, { bundleName: 'audio' });
  expect(removeBundle.mock.calls).toEqual([['audio']]);
  loading.dispose();
});

test('the start leads to the login screen, also after a failure in the middle', async () => {
  const loading = new LoadingViewModel();
  const labels: string[] = [];
  loading.progressText.on((label) => labels.push(label.replace('加载中...', '')));
  // Only the first call fails, so the retry gets the default success.
  loadBundle.mockRejectedValueOnce(new Error('offline'));
  await loading.startLoading();
  expect(toasts).toEqual(['加载config Bundle失败: 网络异常，请重试']);
  expect(loading.retryVisible.value).toBe(true);

  labels.length = 0;
  loading.retry();
  // `retry` is not awaited here, so the test waits for both entries: login opened first, then
  // loading closed.
  await vi.waitFor(() => expect(opened).toHaveLength(2));
  expect(opened).toEqual([ViewKeys.LoginView.path, `-${ViewKeys.LoadingView.path}`]);
  expect([...new Set(labels)]).toEqual(['0%', '60%', '100%']);
  expect(loading.retryVisible.value).toBe(false);
});

test('a loading screen that was closed hears no more of what it began', async () => {
  let finish = () => {};
  // Stays pending until `finish` is called, which lets the screen be disposed of in the middle of
  // a load.
  loadBundle.mockReturnValue(new Promise<void>((resolve) => (finish = resolve)));
  const loading = new LoadingViewModel();
  const running = loading.startLoading();
  await vi.waitFor(() => expect(loadBundle).toHaveBeenCalled());
  loading.dispose();
  finish();
  await running;
  expect([opened, toasts]).toEqual([[], []]);
});
