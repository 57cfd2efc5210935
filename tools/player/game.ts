import { type BrowserContext, chromium, type ViewportSize } from 'playwright';
import { preview } from 'vite';
import { startServers } from '../../devserver';
import { DRAWING, findBrowser } from '../findBrowser.mjs';
import { Player, WATCH } from './player';
import { GATEWAY, ROOT, SITE } from './site';

/** Small, because the machine draws it without help. */
const SCREEN = { width: 240, height: 534 };

/** Many times faster than that, for long ways. */
export const TINY = { width: 90, height: 200 } as const;

/** The real game in a browser, with servers of its own that misbehave on demand. */
export async function startGame() {
  const servers = await startServers({ port: 0 });
  const site = await preview({
    root: ROOT,
    configFile: false,
    build: { outDir: SITE },
    preview: { host: '127.0.0.1', port: 0 },
  });
  const browser = await chromium.launch({ executablePath: findBrowser(), args: DRAWING });
  let device: BrowserContext | undefined;
  const requested = new Set<string>();

  return {
    servers,
    /** The files of the site that players have needed so far. */
    requested: requested as ReadonlySet<string>,

    /** A player who has just opened the game, on a device of his own. The one before goes. */
    async newPlayer(screen: ViewportSize = SCREEN): Promise<Player> {
      await device?.close();
      device = await browser.newContext({ viewport: screen, hasTouch: true });
      // One site serves all who play at the same time, each with servers of his own.
      await device.route(GATEWAY, (route) => route.continue({ url: servers.gatewayUrl }));
      device.on('request', (request) => {
        const { pathname } = new URL(request.url());
        requested.add(pathname === '/' ? '/index.html' : pathname);
      });
      const page = await device.newPage();
      await page.addInitScript(WATCH);
      const player = new Player(page);
      await page.goto(site.resolvedUrls!.local[0]!);
      return player;
    },

    async stop(): Promise<void> {
      await browser.close();
      await site.close();
      await servers.stop();
    },
  };
}

export type RunningGame = Awaited<ReturnType<typeof startGame>>;
