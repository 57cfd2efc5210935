/*
 * Measures how long a player waits on the way from an empty page to the first battle, over an
 * emulated phone line. The way is played twice: first by a new player, part by part against the
 * limits, then by one who comes back, where only the total counts. For each part a trace runs
 * beside the clock, so that time in which the page was ready to work but had no core can be taken
 * off.
 */
import type { Page } from 'playwright';
import { text } from '../src/core/text/text';
import { startGame } from '../tools/player/game';
import { OPEN_SERVER, type Player } from '../tools/player/player';
import { buildSite } from '../tools/player/site';
import type { Result } from './shared/figures';
import { trace } from './shared/trace';

/**
 * Ten megabits per second, given as 1,250,000 bytes.
 */
const BYTES_PER_SECOND = 10e6 / 8;
/** A usual line of a phone. */
const LINE = {
  offline: false,
  latency: 40,
  downloadThroughput: BYTES_PER_SECOND,
  uploadThroughput: BYTES_PER_SECOND,
};
/**
 * Seconds. The keys are also the names of the results and must match what play returns; a third of
 * their sum, 11 / 3 or 3.7, limits the second way.
 */
const LIMITS = {
  'to the login': 4,
  'from there to the main screen': 3,
  'from there into the first battle': 4,
};
type Part = keyof typeof LIMITS;

const sum = (seconds: Record<Part, number>) => Object.values(seconds).reduce((all, part) => all + part);

/** Begins to count; the function that it gives tells the seconds, but for those in which others had the page's core. */
async function startWaiting(page: Page): Promise<() => Promise<number>> {
  const stop = await trace(page);
  const start = Date.now();
  return async () => {
    // The clock is read before the mark is set and the trace is fetched, so neither adds to the
    // wait.
    const seconds = (Date.now() - start) / 1000;
    await page.evaluate("performance.mark('there')");
    const events = await stop();
    const { pid, tid } = events.find(({ name }) => name === 'there')!;
    // A task's duration less its thread time is what it spent without a core: 30 ms with 12 ms of
    // work gives 18 ms lost. A task without a thread time loses nothing. Traces count in
    // microseconds.
    const lost = events
      .filter((task) => task.pid === pid && task.tid === tid && task.name === 'ThreadControllerImpl::RunTask')
      .reduce((sum, { dur = 0, tdur = dur }) => sum + dur - tdur, 0);
    return seconds - lost / 1e6;
  };
}

/** Seconds that a player waits in each part of the way, who touches at once what he sees. */
async function play(open: (prepared: (page: Page) => Promise<void>) => Promise<Player>) {
  // Replaced while the page is being prepared, so the first part includes the loading.
  let waited = async () => 0;
  const player = await open(async (page) => {
    const line = await page.context().newCDPSession(page);
    await line.send('Network.emulateNetworkConditions', LINE);
    waited = await startWaiting(page);
  });
  await player.find('Account');
  const login = await waited();

  // Typing the name comes before the next count begins and belongs to no part.
  await player.write('Account', 'light');
  waited = await startWaiting(player.page);
  await player.tap(text('login_enter_game'));
  await player.tap(OPEN_SERVER);
  await player.find('StartBattle');
  const main = await waited();

  waited = await startWaiting(player.page);
  await player.tap('StartBattle');
  // Nothing in a battle can be touched before its cover has gone.
  await player.find('Speed');
  return {
    'to the login': login,
    'from there to the main screen': main,
    'from there into the first battle': await waited(),
  } satisfies Record<Part, number>;
}

export async function run(): Promise<Result[]> {
  await buildSite({ minify: true });
  const game = await startGame();
  try {
    const first = await play((prepared) => game.newPlayer(undefined, prepared));
    const second = await play(game.comeBack);
    const parts = Object.entries(LIMITS) as [Part, number][];
    return [
      ...parts.map(([name, limit]) => ({ name, value: first[name], limit, unit: 's' })),
      {
        name: 'the whole way once more, with warm caches',
        value: sum(second),
        limit: Number((sum(LIMITS) / 3).toFixed(1)),
        unit: 's',
        note: parts.map(([name]) => `${second[name].toFixed(1)} s`).join(' + '),
      },
    ];
  } finally {
    await game.stop();
  }
}
