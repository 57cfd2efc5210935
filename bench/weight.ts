import { existsSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { text } from '../src/core/text/text';
import { startGame } from '../tools/player/game';
import { OPEN_SERVER } from '../tools/player/player';
import { buildSite, SITE } from '../tools/player/site';
import type { Result } from './shared/figures';

const MEGABYTE = 1e6;
const LARGEST = 4;

/** What a new player's device fetches on the way to the login, to the main screen and into the first battle. */
export async function run(): Promise<Result[]> {
  await buildSite({ minify: true });
  const game = await startGame();
  const results: Result[] = [];
  const weigh = (name: string, limit: number, from: number, to = game.requested.size) => {
    const files = [...game.requested].slice(from, to);
    const parts = files.map((path) => ({ path, bytes: wireBytes(path) }));
    const value = parts.reduce((sum, { bytes }) => sum + bytes, 0) / MEGABYTE;
    const largest = parts.sort((a, b) => b.bytes - a.bytes).slice(0, LARGEST);
    const note = largest.map(({ path, bytes }) => `${basename(path)} ${Math.round(bytes / 1000)} kB`);
    results.push({ name, value, limit, unit: 'MB', note: note.join(', ') });
  };
  try {
    const player = await game.newPlayer();
    await player.write('Account', 'light');
    // The music begins when the login is on the screen; what follows is for later ones.
    const shown = [...game.requested].findIndex((path) => path.startsWith('/assets/audio/BGM'));
    weigh('to the login', 2, 0, shown);
    await player.tap(text('login_enter_game'));
    await player.tap(OPEN_SERVER);
    await player.read(/^守灯人/);
    weigh('from there to the main screen', 2, shown);
    const main = game.requested.size;
    await player.tap('StartBattle');
    await player.read(text('stage_online_battle_hint'));
    weigh('from there into the first battle', 4, main);
    weigh('to the first battle', 6, 0);
  } finally {
    await game.stop();
  }
  return results;
}

/** Web servers send the packed form of a file where there is one. */
function wireBytes(path: string): number {
  const file = join(SITE, path);
  const packed = `${file}.br`;
  return [packed, file].filter(existsSync).map((name) => statSync(name).size)[0] ?? 0;
}
