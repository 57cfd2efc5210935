import { startGame } from '../tools/player/game';
import type { Player } from '../tools/player/player';
import { buildSite } from '../tools/player/site';
import type { Result } from './shared/figures';

const ENTRIES = 5;
/** Filling pixels is not the page's work, and takes long without a graphics card. */
const TINY = { width: 90, height: 200 } as const;

/** Microseconds, on the clock and of the thread's own work. */
interface Trace {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly ts: number;
  readonly tts: number;
  readonly tdur?: number;
}

/**
 * The way into the first battle of a page whose files are all in the device's cache. A player may wait for a second and
 * a half, of which the fade of the cover, the files and the server need 300 ms.
 */
export async function run(): Promise<Result[]> {
  await buildSite({ minify: true });
  const game = await startGame();
  try {
    const player = await game.newPlayer(TINY);
    await enterBattle(player);
    const entries: Entry[] = [];
    for (let i = 0; i < ENTRIES; i++) {
      await player.page.reload();
      entries.push(await enterBattle(player));
    }
    // Whatever else the machine does can only add to it.
    const least = (figure: keyof Entry) => Math.min(...entries.map((entry) => entry[figure]));
    return [
      {
        name: 'work of the page from the tap on start to the first frame of a battle',
        value: least('work'),
        limit: 1200,
        unit: 'ms',
        note: `${least('clock').toFixed(0)} ms on the clock`,
      },
      {
        name: 'the longest work that holds up a frame under the cover',
        value: least('longest'),
        limit: 100,
        unit: 'ms',
      },
    ];
  } finally {
    await game.stop();
  }
}

/** Milliseconds. */
interface Entry {
  readonly work: number;
  readonly clock: number;
  readonly longest: number;
}

async function enterBattle(player: Player): Promise<Entry> {
  const { page } = player;
  const browser = page.context().browser()!;
  await player.enterGame('swift');
  const start = await player.find('StartBattle');
  await player.markFrames();
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] });
  await page.evaluate("performance.mark('tap')");
  await player.touch(start);
  await page.waitForFunction("performance.getEntriesByName('battle').length > 0");
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: Trace[] };
  return readEntry(traceEvents.sort((a, b) => a.ts - b.ts));
}

function readEntry(trace: readonly Trace[]): Entry {
  const tap = trace.find(({ name }) => name === 'tap')!;
  const own = trace.filter(({ pid, tid }) => pid === tap.pid && tid === tap.tid);
  const first = (mark: string) => own.find(({ name, ts }) => name === mark && ts > tap.ts)!;
  const [cover, battle] = [first('cover'), first('battle')];
  const tasks = own.filter(({ ts }) => ts > cover.ts && ts < battle.ts);
  return {
    work: (battle.tts - tap.tts) / 1000,
    clock: (battle.ts - tap.ts) / 1000,
    longest: Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000,
  };
}
