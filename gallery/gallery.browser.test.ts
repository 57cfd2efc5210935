import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { game, type Node } from '../src/engine';
import { assets, loadFonts } from '../src/engine/assets';
import { TestGame } from '../src/engine/testing/testGame';
import { Button, EditBox, Label } from '../src/engine/ui';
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

/** Design units: 36 points on a small phone. */
const SMALLEST_TOUCH = 72;
const STEP = 4;

/** How far to both sides of its middle a finger finds a control. */
function reach(control: Node, stepX: number, stepY: number): number {
  const { x, y, width, height } = control.worldBox;
  const finds = (steps: number) => {
    const at = game.input.nodeAt(x + width / 2 + steps * stepX, y + height / 2 + steps * stepY);
    return control.contains(at);
  };
  let length = 0;
  for (const side of [-0.5, 0.5])
    for (let steps = side; length < SMALLEST_TOUCH && finds(steps); steps += 2 * side) length += STEP;
  return length;
}

const isCut = (control: Node): boolean => {
  const { x, y, width, height } = control.worldBox;
  for (let node = control.parent; node; node = node.parent) {
    if (!node.clipsTouches) continue;
    if (!node.holdsWorld(x + 1, y + 1) || !node.holdsWorld(x + width - 1, y + height - 1)) return true;
  }
  return false;
};

/** Small controls in full sight that have no room around them for a finger. */
const hardToTouch = () =>
  [...test.canvas.getComponentsInChildren(Button), ...test.canvas.getComponentsInChildren(EditBox)]
    .filter(({ node: { width, height } }) => Math.min(width, height) < SMALLEST_TOUCH)
    .map(({ node }) => ({ node, width: reach(node, STEP, 0), height: reach(node, 0, STEP) }))
    // What cannot be touched at all lies under something else.
    .filter(({ width, height }) => width > 0 && Math.min(width, height) < SMALLEST_TOUCH)
    .filter(({ node }) => !isCut(node))
    .map(({ node, width, height }) => `${node.parent!.name}/${node.name} ${width} × ${height}`);

it('shows the pieces of the kit', () => {
  const page = test.canvas.addChild(kitPage());
  test.frame();
  expect(tooSmall()).toEqual([]);
  expect(hardToTouch()).toEqual([]);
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
  expect(hardToTouch()).toEqual([]);
  const closed = view.close();
  await test.until(() => !view.isValid);
  expect(await closed).toBe(true);
});
