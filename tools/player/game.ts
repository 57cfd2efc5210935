import { join } from 'node:path';
import { type BrowserContext, chromium } from 'playwright';
import { build, preview } from 'vite';
import { startServers } from '../../devserver';
import { DRAWING, findBrowser } from '../findBrowser.mjs';
import { Player, WATCH_INTERVALS } from './player';

const ROOT = join(import.meta.dirname, '../..');
const SITE = join(ROOT, '.cache/player');
/** Small, because the machine draws it without help. */
const SCREEN = { width: 240, height: 534 };

/** The finished site, with one module more: the player's eyes, which see the state of all others. */
async function buildSite(): Promise<void> {
  await build({
    root: ROOT,
    configFile: join(ROOT, 'vite.config.ts'),
    logLevel: 'error',
    build: {
      outDir: SITE,
      emptyOutDir: true,
      minify: false,
      rolldownOptions: {
        input: { index: join(ROOT, 'index.html'), sight: join(import.meta.dirname, 'sight.ts') },
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'code/[name].js' },
      },
    },
  });
}

/** The real game in a browser, with servers of its own that misbehave on demand. */
export async function startGame() {
  const servers = await startServers({ port: 0 });
  process.env.VITE_DEV_GATEWAY_URL = servers.gatewayUrl;
  await buildSite();
  const site = await preview({
    root: ROOT,
    configFile: false,
    build: { outDir: SITE },
    preview: { host: '127.0.0.1', port: 0 },
  });
  const browser = await chromium.launch({ executablePath: findBrowser(), args: DRAWING });
  let device: BrowserContext | undefined;

  return {
    servers,

    /** A player who has just opened the game, on a device of his own. The one before goes. */
    async newPlayer(): Promise<Player> {
      await device?.close();
      device = await browser.newContext({ viewport: SCREEN, hasTouch: true });
      const page = await device.newPage();
      await page.addInitScript(WATCH_INTERVALS);
      await page.goto(site.resolvedUrls!.local[0]!);
      return new Player(page);
    },

    async stop(): Promise<void> {
      await browser.close();
      await site.close();
      await servers.stop();
    },
  };
}

export type RunningGame = Awaited<ReturnType<typeof startGame>>;
