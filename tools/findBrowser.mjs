import { accessSync, constants } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';

/** Software drawing: the same picture on machines with and without a graphics card. */
export const DRAWING = ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'];

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
  'chrome.exe',
];

function runs(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * The browser for tests and benchmarks: the one that CHROME_PATH names, else the first on PATH, else the one that
 * Playwright keeps.
 */
export function findBrowser() {
  if (process.env.CHROME_PATH) return runs(process.env.CHROME_PATH) ? process.env.CHROME_PATH : undefined;
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of NAMES) {
      if (runs(join(folder, name))) return join(folder, name);
    }
  }
  // Only now: commands read this file before they install the packages.
  const own = createRequire(import.meta.url)('playwright').chromium.executablePath();
  return runs(own) ? own : undefined;
}
