import { join } from 'node:path';
import { build } from 'vite';

const ROOT = join(import.meta.dirname, '../..');
export const SITE = join(ROOT, '.cache/player');
/** Where the built game looks for the login gateway; whoever plays it sends these requests to his own. */
export const GATEWAY = 'http://127.0.0.1:7999/cli_api';

/** For the tests, once before all of them. */
export const setup = () => buildSite();

/**
 * The finished site, with one module more: the player's eyes, which see the state of all others. Its script stays
 * legible for whoever follows an error, unless it is to be as small as what players get.
 */
export async function buildSite({ minify = false } = {}): Promise<void> {
  process.env.VITE_DEV_GATEWAY_URL = GATEWAY;
  await build({
    root: ROOT,
    configFile: join(ROOT, 'vite.config.ts'),
    logLevel: 'error',
    build: {
      outDir: SITE,
      emptyOutDir: true,
      minify,
      rolldownOptions: {
        input: { index: join(ROOT, 'index.html'), sight: join(import.meta.dirname, 'sight.ts') },
        preserveEntrySignatures: 'allow-extension',
        output: {
          // The player asks for his eyes by their name.
          entryFileNames: ({ name }) => (name === 'sight' ? 'code/sight.js' : 'code/[name]-[hash].js'),
        },
      },
    },
  });
}
