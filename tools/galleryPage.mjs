import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DRAWING } from './findBrowser.mjs';
import { prepare, requireBrowser, root } from './setup.mjs';

const LONGEST_WAIT = 300000;
const pause = (page) => page.waitForTimeout(50);

/**
 * Opens a screen or state of the gallery in a browser of its own for as long as `look` takes. `prepared` may change the
 * page before it loads, and `wait` is done again and again until the screen is there.
 */
export async function withGalleryPage(name, viewport, look, { prepared, wait = pause } = {}) {
  await prepare();
  const { chromium } = await import('playwright');
  const { createServer } = await import('vite');
  const executablePath = requireBrowser();
  const server = await createServer({
    root,
    logLevel: 'warn',
    server: { host: '127.0.0.1', port: 0, hmr: false, watch: null },
  });
  await server.listen();
  const { port } = server.httpServer.address();
  const browser = await chromium.launch({ executablePath, args: DRAWING });
  try {
    const page = await browser.newPage({ viewport });
    page.on('console', (line) => {
      if (line.type() === 'error' || line.type() === 'warning') console.log(`${line.type()}: ${line.text()}`);
    });
    let broken;
    page.on('pageerror', (error) => {
      broken ??= error;
    });
    await prepared?.(page);
    await page.goto(`http://127.0.0.1:${port}/gallery.html#${name}`);
    const isShown = () => page.evaluate((shown) => document.body?.dataset.shown === shown, name);
    for (const end = Date.now() + LONGEST_WAIT; !(await isShown()); await wait(page)) {
      if (broken) throw broken;
      if (Date.now() > end) throw new Error(`"${name}" did not open.`);
    }
    await look(page);
  } finally {
    await browser.close();
    await server.close();
  }
}

/** Where pictures of the gallery go. */
export function pictureFile(name) {
  const folder = join(root, '.cache', 'screenshots');
  mkdirSync(folder, { recursive: true });
  return join(folder, `${name}.png`);
}
