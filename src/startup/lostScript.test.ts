import { beforeEach, expect, it, vi } from 'vitest';
import { reloadingWhenLost } from './lostScript';

/**
 * The message must contain an address, because the code under test reads from it what to fetch.
 */
const LOST = new TypeError('error loading dynamically imported module: http://site/code/game.js');

let isServed: boolean;
let stored: Map<string, string>;

beforeEach(() => {
  isServed = true;
  stored = new Map();
  vi.stubGlobal('fetch', async () => new Response(null, { status: isServed ? 200 : 503 }));
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  });
  return () => vi.unstubAllGlobals();
});

/** How often a page is loaded anew in which the script comes, or is lost, at one try after the other. */
async function reloadsOf(...tries: ('comes' | 'is lost')[]): Promise<number> {
  const reload = vi.fn();
  vi.stubGlobal('location', { reload });
  const load = vi.fn();
  const open = reloadingWhenLost(load);
  for (const outcome of tries) {
    if (outcome === 'comes') load.mockResolvedValueOnce('script');
    else load.mockRejectedValueOnce(LOST);
    // The loader's own error has to come through, even when a reload was asked for.
    await open().catch((error) => expect(error).toBe(LOST));
  }
  return reload.mock.calls.length;
}

it('loads the page anew when a script is lost for the second time, and once until it has come', async () => {
  expect(await reloadsOf('is lost', 'comes')).toBe(0);
  expect(await reloadsOf('is lost', 'is lost')).toBe(1);
  // The mark of the call before is still stored and forbids another reload. The script that comes
  // in the next call removes it, so the last one may reload again.
  expect(await reloadsOf('is lost', 'is lost', 'is lost')).toBe(0);
  expect(await reloadsOf('comes')).toBe(0);
  expect(await reloadsOf('is lost', 'is lost')).toBe(1);
});

it('leaves the page as it is while the server has no script either, or where nothing can be stored', async () => {
  isServed = false;
  expect(await reloadsOf('is lost', 'is lost')).toBe(0);
  isServed = true;
  // The mark cannot be read back now, so the reload is given up although the server answers.
  vi.stubGlobal('localStorage', undefined);
  expect(await reloadsOf('is lost', 'is lost')).toBe(0);
});
