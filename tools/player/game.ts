import { type BrowserContext, chromium, type Page, type ViewportSize } from 'playwright';
import { startServers } from '../../devserver';
import { DRAWING, findBrowser } from '../findBrowser.mjs';
import { Player, WATCH } from './player';
import { GATEWAY, SITE } from './site';
import { serveSite } from './webServer';

/** Small, because the machine draws it without help. */
const SCREEN = { width: 240, height: 534 };

/** Many times faster than that, for long ways. */
export const TINY = { width: 90, height: 200 } as const;

/** May change a page before it loads. */
type PreparePage = (page: Page) => Promise<void>;

/** The real game in a browser, with servers of its own that misbehave on demand. */
export async function startGame() {
  const servers = await startServers({ port: 0 });
  const site = await serveSite(SITE);
  // One site serves all who play at the same time, each with servers of his own.
  const gateway = `MAP ${new URL(GATEWAY).host} ${new URL(servers.gatewayUrl).host}`;
  const args = [...DRAWING, `--host-resolver-rules=${gateway}`];
  const browser = await chromium.launch({ executablePath: findBrowser(), args });
  let device: BrowserContext | undefined;
  const requested = new Set<string>();

  const open = async (on: BrowserContext, prepared: PreparePage = async () => {}) => {
    const page = await on.newPage();
    await page.addInitScript(WATCH);
    const player = new Player(page);
    await prepared(page);
    await page.goto(site.url);
    return player;
  };

  return {
    servers,
    /** The files of the site that players have needed so far. */
    requested: requested as ReadonlySet<string>,

    /** A player who has just opened the game, on a device of his own. The one before goes. */
    async newPlayer(screen: ViewportSize = SCREEN, prepared?: PreparePage): Promise<Player> {
      await device?.close();
      device = await browser.newContext({ viewport: screen, hasTouch: true });
      device.on('request', (request) => {
        const { pathname } = new URL(request.url());
        requested.add(pathname === '/' ? '/index.html' : pathname);
      });
      return open(device, prepared);
    },

    /** The same player closes the game and opens it again. */
    async comeBack(prepared?: PreparePage): Promise<Player> {
      if (!device) throw new Error('Nobody has played yet.');
      for (const page of device.pages()) await page.close();
      return open(device, prepared);
    },

    async stop(): Promise<void> {
      await browser.close();
      await site.stop();
      await servers.stop();
    },
  };
}

export type RunningGame = Awaited<ReturnType<typeof startGame>>;
