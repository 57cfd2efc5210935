import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { assets, loadFonts } from '../src/engine/assets';
import { TestGame } from '../src/engine/testing/testGame';
import { Label } from '../src/engine/ui';
import { screenNames } from '../src/startup/screens';
import { ViewService } from '../src/ui/views/viewService';
import { ViewState } from '../src/ui/views/viewTypes';
import { kitPage } from './kitPage';
import { openScreen } from './openScreen';
import { STATES } from './states';

let test: TestGame;
/** Ends what a test opened, also when it failed half-way. */
let endSession: () => void;

beforeEach(async () => {
  endSession = () => {};
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level);
  // Small, because the machine draws it without help.
  test = await TestGame.start(360, 801);
  for (const bundle of ['resources', 'ui', 'common']) await assets.loadBundle(bundle);
  await loadFonts(assets.getBundle('resources')!);
});

afterEach(async () => {
  endSession();
  // Windows that were still on their way have to notice that nobody waits for them.
  for (let i = 0; i < 20; i++) {
    test.frame();
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  const complaints = [...vi.mocked(console.warn).mock.calls, ...vi.mocked(console.error).mock.calls];
  vi.restoreAllMocks();
  test.end();
  expect(complaints).toEqual([]);
});

/** Letters that nobody can read on a phone. */
const tooSmall = () =>
  test.canvas
    .getComponentsInChildren(Label)
    .filter((label) => label.text && label.node.activeInHierarchy && label.shownSize < 20)
    .map((label) => `${label.text} ${label.shownSize}`);

it('shows the pieces of the kit', () => {
  const page = test.canvas.addChild(kitPage());
  test.frame();
  expect(tooSmall()).toEqual([]);
  page.destroy();
  test.frame();
});

/**
 * Every screen as its states have it, and once as it opens for a new player when it has none. The loading screen
 * would start the game.
 */
const shown = [
  ...Object.entries(STATES).filter(([, { isBattle }]) => !isBattle),
  ...screenNames
    .filter((screen) => screen !== 'LoadingView')
    .filter(
      (screen) => !Object.values(STATES).some((state) => state.screen === screen || state.shows === screen),
    )
    .map((screen) => [screen, { screen }] as const),
];

it.each(shown)('opens and closes "%s"', async (_name, { screen, ...state }) => {
  // What a state does after the opening may take its time on the screen.
  const { view, services, end } = await test.during(openScreen(screen, state));
  endSession = end;
  const { node: loading } = services.require(ViewService).getViewLoadingUI();
  await test.until(() => view.state === ViewState.READY && !loading.active);
  expect(tooSmall()).toEqual([]);
  const closed = view.close();
  await test.until(() => !view.isValid);
  expect(await closed).toBe(true);
});
