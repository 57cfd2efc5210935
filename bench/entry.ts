import { startGame } from '../tools/player/game';
import type { Player } from '../tools/player/player';
import { buildSite } from '../tools/player/site';
import type { Result } from './shared/figures';
import { type TraceEvent, trace } from './shared/trace';

const ENTRIES = 5;
/** Filling pixels is not the page's work, and takes long without a graphics card. */
const TINY = { width: 90, height: 200 } as const;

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
  await player.enterGame('swift');
  const start = await player.find('StartBattle');
  await player.markFrames();
  const stop = await trace(page);
  await page.evaluate("performance.mark('tap')");
  await player.touch(start);
  await page.waitForFunction("performance.getEntriesByName('battle').length > 0");
  return readEntry((await stop()).toSorted((a, b) => a.ts - b.ts));
}

function readEntry(events: readonly TraceEvent[]): Entry {
  const tap = events.find(({ name }) => name === 'tap')!;
  const own = events.filter(({ pid, tid }) => pid === tap.pid && tid === tap.tid);
  const first = (mark: string) => own.find(({ name, ts }) => name === mark && ts > tap.ts)!;
  const [cover, battle] = [first('cover'), first('battle')];
  const tasks = own.filter(({ ts }) => ts > cover.ts && ts < battle.ts);
  return {
    work: (battle.tts - tap.tts) / 1000,
    clock: (battle.ts - tap.ts) / 1000,
    longest: Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000,
  };
}
