// node tools/screenshot.mjs NAME [width height]: a picture of a screen or state of the gallery.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';
import { DRAWING } from './findBrowser.mjs';
import { fail, prepare, requireBrowser, root } from './setup.mjs';

const [name, width = '720', height = '1602'] = process.argv.slice(2);
if (!name) fail('Name a screen or a state of the gallery, such as "reward".');

await prepare();
const executablePath = requireBrowser();
const server = await createServer({ root, logLevel: 'warn', server: { host: '127.0.0.1', port: 0 } });
await server.listen();
const { port } = server.httpServer.address();
const browser = await chromium.launch({ executablePath, args: DRAWING });
try {
  const page = await browser.newPage({ viewport: { width: Number(width), height: Number(height) } });
  page.on('console', (line) => {
    if (line.type() === 'error' || line.type() === 'warning') console.log(`${line.type()}: ${line.text()}`);
  });
  page.on('pageerror', (error) => console.log(`error: ${error.stack ?? error}`));
  await page.goto(`http://127.0.0.1:${port}/gallery.html#${name}`);
  await page.waitForSelector(`body[data-shown="${name}"]`, { state: 'attached', timeout: 30000 });
  // Pictures that were asked for last, and motions that follow the opening.
  await page.waitForTimeout(700);
  const folder = join(root, '.cache', 'screenshots');
  mkdirSync(folder, { recursive: true });
  const file = join(folder, `${name}-${width}x${height}.png`);
  await page.screenshot({ path: file });
  console.log(file);
} finally {
  await browser.close();
  await server.close();
}
