import { startSession } from '../gallery/openScreen';
import { type NamedState, STATES } from '../gallery/states';
import { settle } from '../src/base/settle';
import { game, type ManualClock } from '../src/engine';
import { glyphAtlas } from '../src/engine/text/glyphAtlas';
import { drawLettersAhead } from '../src/engine/ui';
import LETTERS from '../src/home/letters.json';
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

/** What stands before the main screen has drawn the letters of all others. */
const FIRST: readonly ScreenName[] = [
  'LoginView',
  'SeletServerView',
  'CreateRoleView',
  'AnnouncementView',
  'MainUI',
  'FightUI',
];

/** Between the frames of this clock the browser is always idle, and what it does then would count as theirs. */
const { requestIdleCallback: whenIdle } = window;
const never = () => 0;

/** As the main screen does it while the player looks at it. */
async function drawAhead(): Promise<void> {
  const count = () => glyphAtlas.strikes.reduce((sum, { characters }) => sum + characters.length, 0);
  window.requestIdleCallback = whenIdle;
  drawLettersAhead(LETTERS);
  for (let before = -1; before < count(); ) {
    before = count();
    await new Promise((resolve) => setTimeout(resolve, 500));
  }
  window.requestIdleCallback = never;
}

/** As the gallery shows it with a server that answers; some windows open only from the page that they belong to. */
const stateOf = (name: ScreenName): Partial<NamedState> =>
  Object.values(STATES).find(
    ({ screen, shows = screen, isBattle, answers }) => shows === name && !isBattle && !answers,
  ) ?? {};

async function openOnce(clock: ManualClock, name: ScreenName): Promise<number[]> {
  newCanvas();
  const { screen = name, role, param, open, opened } = stateOf(name);
  const session = await startSession(role);
  const views = session.services.require(ViewService);
  const key = typeof screen === 'string' ? ViewKeys[screen] : screen;
  // As the main screen does while the player looks at it; what remains is to fill and show the screen.
  window.requestIdleCallback = whenIdle;
  for (const one of [key, ViewKeys[name]]) await views.makeReady(one);
  window.requestIdleCallback = never;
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
  window.requestIdleCallback = never;
  // With the browser's tools attached, each line would cost more than what it tells of.
  for (const level of ['debug', 'log', 'info'] as const) console[level] = () => {};
  const slowest: { name: string; time: number }[] = [];
  const result = await onPhone('the opening of a screen', async () => {
    const all: number[] = [];
    const measure = async (names: readonly ScreenName[]) => {
      for (const name of names) {
        const times = await openOnce(clock, name);
        slowest.push({ name, time: Math.max(...times) });
        all.push(...times);
      }
    };
    await measure(FIRST);
    await drawAhead();
    // The loading screen would start the game.
    await measure(screenNames.filter((name) => name !== 'LoadingView' && !FIRST.includes(name)));
    return all;
  });
  game.stop();
  const worst = slowest.sort((a, b) => b.time - a.time).slice(0, 3);
  const note = worst.map(({ name, time }) => `${name} ${Math.round(time)} ms`).join(', ');
  return [{ ...result, note: `${result.note}; ${note}` }];
}
