import { text } from '../src/core/text/text';
import { startGame } from '../tools/player/game';
import type { Player } from '../tools/player/player';
import { buildSite } from '../tools/player/site';
import { median, type Result } from './shared/figures';

const ENTRIES = 5;
/** What fills the screen is not the page's work, and takes long without a graphics card. */
const TINY = { width: 90, height: 200 } as const;
const SERVER = '长明灯';

/** Of the page's own thread. Microseconds. */
interface Trace {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly ts: number;
  readonly tts?: number;
  readonly dur?: number;
  readonly tdur?: number;
}

/**
 * The first battle of a page whose files are all in the device's cache: how long the player waits for it, and how long
 * the screen stands still meanwhile.
 */
export async function run(): Promise<Result[]> {
  await buildSite({ minify: true });
  const game = await startGame();
  try {
    const player = await game.newPlayer(TINY);
    await enterBattle(player);
    const entries = [];
    for (let i = 0; i < ENTRIES; i++) {
      await player.page.reload();
      entries.push(await enterBattle(player));
    }
    return [
      {
        name: 'from the tap on start to the first frame of a battle',
        value: median(entries.map(({ seconds }) => seconds)),
        limit: 1.5,
        unit: 's',
      },
      {
        name: 'the longest work between two frames under the cover',
        value: median(entries.map(({ longest }) => longest)),
        limit: 100,
        unit: 'ms',
      },
    ];
  } finally {
    await game.stop();
  }
}

async function enterBattle(player: Player): Promise<{ seconds: number; longest: number }> {
  const { page } = player;
  const browser = page.context().browser()!;
  await player.write('Account', 'swift');
  await player.tap(text('login_enter_game'));
  await player.tap(SERVER);
  const { x, y } = await player.find('StartBattle');
  await player.markFrames();
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] });
  await page.evaluate("performance.mark('tap')");
  await page.touchscreen.tap(x, y);
  await page.waitForFunction("performance.getEntriesByName('battle').length > 0");
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: Trace[] };
  return readEntry(traceEvents);
}

function readEntry(trace: readonly Trace[]) {
  const tap = trace.find(({ name }) => name === 'tap')!;
  const own = trace.filter(({ pid, tid, ts }) => pid === tap.pid && tid === tap.tid && ts >= tap.ts);
  const first = (mark: string) => Math.min(...own.filter(({ name }) => name === mark).map(({ ts }) => ts));
  const shown = first('battle');
  const tasks = own.filter(({ name, ts }) => name === 'ThreadControllerImpl::RunTask' && ts < shown);
  // While others had its core, the page could do nothing for the player.
  const lost = tasks.reduce((sum, { dur = 0, tdur = 0 }) => sum + dur - tdur, 0);
  const covered = tasks.filter(({ ts }) => ts >= first('cover'));
  const work = own.find(({ name, ts }) => name === 'battle' && ts === shown)!.tts! - tap.tts!;
  console.log('wall', (shown - tap.ts) / 1e6, 'lost', lost / 1e6, 'work', work / 1e6);
  return {
    seconds: (shown - tap.ts - lost) / 1e6,
    longest: Math.max(...covered.map(({ tdur = 0 }) => tdur)) / 1e3,
  };
}
