import { startSession } from '../gallery/openScreen';
import { type NamedState, STATES } from '../gallery/states';
import { settle } from '../src/base/settle';
import { game, type ManualClock } from '../src/engine';
import { type ScreenName, screenNames } from '../src/startup/screens';
import { ViewKeys } from '../src/ui/views/viewKeys';
import { ViewService } from '../src/ui/views/viewService';
import { fillNothing } from './shared/drawing';
import type { Result } from './shared/figures';
import { onPhone } from './shared/onPhone';
import { newCanvas, startGame } from './shared/startGame';
import { pageTimes } from './shared/workTimes';

const STEP = 1 / 60;
/** Until everything has come and stands still. */
const FRAMES = 90;

/** As the gallery shows it; some windows open only from the page that they belong to. */
const stateOf = (name: ScreenName): Partial<NamedState> =>
  Object.values(STATES).find(({ screen, shows = screen, isBattle }) => shows === name && !isBattle) ?? {};

async function openOnce(clock: ManualClock, name: ScreenName): Promise<number[]> {
  newCanvas();
  const { screen = name, role, param, open, opened } = stateOf(name);
  const session = await startSession(role);
  const views = session.services.require(ViewService);
  const key = typeof screen === 'string' ? ViewKeys[screen] : screen;
  // The files are there, as after the loading in the background; what remains is to build and show the screen.
  await views.preloadUI([key, ViewKeys[name]]);
  clock.step(STEP);
  await settle();
  const opening = (async () => {
    const view = await (open?.(views) ?? views.openUI(key, param));
    if (!view) throw new Error(`${name} did not open.`);
    await opened?.(view);
  })();
  const times = await pageTimes(() => clock.step(STEP), opening, FRAMES);
  await opening;
  session.end();
  return times;
}

export async function run(): Promise<Result[]> {
  const clock = await startGame();
  fillNothing();
  const slowest: { name: string; time: number }[] = [];
  const result = await onPhone('the opening of a screen', async () => {
    const all: number[] = [];
    // The loading screen would start the game.
    for (const name of screenNames.filter((one) => one !== 'LoadingView')) {
      const times = await openOnce(clock, name);
      slowest.push({ name, time: Math.max(...times) });
      all.push(...times);
    }
    return all;
  });
  game.stop();
  const worst = slowest.sort((a, b) => b.time - a.time).slice(0, 3);
  const note = worst.map(({ name, time }) => `${name} ${Math.round(time)} ms`).join(', ');
  return [{ ...result, note: `${result.note}; ${note}` }];
}
