import { createHash } from 'node:crypto';
import {
  appendFileSync,
  cpSync,
  createReadStream,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  statSync,
} from 'node:fs';
import { extname, join, resolve, sep } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { noteReferences } from './tools/assets/references.mjs';
import { compressSite } from './tools/compressSite.mjs';

const built = resolve(import.meta.dirname, '.cache/assets');

/** Of modules below this folder, wherever it lies. */
const within = (path: RegExp) => (module: string) => path.test(module.slice(import.meta.dirname.length));

const LICENCES = 'licences.md';
/** Cut to the letters in use, they no longer hold their licence themselves. */
const FONTS = ['noto-sans-sc', 'zcool-qingke-huangyou'];

function fontLicence(name: string): string {
  const file = resolve(import.meta.dirname, 'node_modules/@fontsource', name, 'LICENSE');
  return `\n## ${name}\n\n${readFileSync(file, 'utf8').trim()}\n`;
}

const TYPES: Record<string, string> = {
  '.json': 'application/json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
};

/** What every start needs before the login. The script asks for all of it together, as soon as it is there itself. */
const AT_ONCE =
  /^(resources.(index|text-\d+(-1)?|title(-1)?|ui-kit(-1)?|ui-art|lamp-glow|logo|login)|config.(index|base_rule|base_func_open|base_guide)|ui.index)\./;

/**
 * What the index of each bundle is called in the finished site. With a name that stays, browsers would go on with those
 * of an older site, whose files are gone.
 */
function indexName(): string {
  const hash = createHash('sha256');
  for (const bundle of readdirSync(built).sort())
    hash.update(readFileSync(join(built, bundle, 'index.json')));
  return `index.${hash.digest('hex').slice(0, 8)}.json`;
}

/** Serves the built assets under /assets/ while developing and testing, and puts them into the finished site. */
function gameAssets(): Plugin {
  let forApp = false;
  return {
    name: 'game-assets',
    configResolved({ env }) {
      // Only builds for the native app have it.
      forApp = Boolean(env.VITE_GATEWAY_SALT);
    },
    configureServer(server) {
      server.middlewares.use('/assets/', (request, response, next) => {
        // A module that imports one of the sources, which have the same address.
        if (/[?&]import\b/.test(request.url ?? '')) return next();
        const path = decodeURIComponent((request.url ?? '').split('?')[0]!);
        const file = join(built, path);
        if (!file.startsWith(built + sep) || !existsSync(file) || !statSync(file).isFile()) {
          // The page's own fallback would answer a missing asset with HTML.
          response.statusCode = 404;
          response.end();
          return;
        }
        response.setHeader('Content-Type', TYPES[extname(file)] ?? 'application/octet-stream');
        response.setHeader('Cache-Control', 'no-cache');
        createReadStream(file).on('error', next).pipe(response);
      });
    },
    transformIndexHtml(_html, { server }) {
      // The app has its files at hand, and a page that named those of a bundle would be updated with it.
      if (server || forApp) return [];
      const files = readdirSync(built, { recursive: true, encoding: 'utf8' });
      const index = indexName();
      const address = (name: string) =>
        `./assets/${name.replaceAll(sep, '/').replace(/index\.json$/, index)}`;
      const links = files
        .filter((name) => AT_ONCE.test(name) && !name.includes('.small.'))
        .map((name) => {
          const small = files.find((other) => other.startsWith(name.replace(/[^.]*\.webp$/, 'small.')));
          return {
            tag: 'link',
            attrs: {
              rel: 'prefetch',
              as: name.endsWith('.woff2') ? 'font' : 'fetch',
              crossorigin: true,
              href: address(name),
              ...(small && { 'data-small': address(small) }),
            },
          };
        });
      const attrs = { id: 'at-once', 'data-index': index };
      return [{ tag: 'template', attrs, children: links, injectTo: 'body' as const }];
    },
    async writeBundle({ dir }, output) {
      const bundles = join(dir!, 'assets');
      cpSync(built, bundles, { recursive: true });
      appendFileSync(join(dir!, LICENCES), FONTS.map(fontLicence).join(''));
      if (forApp) {
        const scripts = Object.values(output).flatMap((part) => (part.type === 'chunk' ? [part.code] : []));
        noteReferences(bundles, scripts);
        return;
      }
      const index = indexName();
      for (const bundle of readdirSync(bundles))
        renameSync(join(bundles, bundle, 'index.json'), join(bundles, bundle, index));
      await compressSite(dir!);
    },
  };
}

export default defineConfig({
  base: './',
  plugins: [gameAssets()],
  build: {
    assetsDir: 'code',
    // Of the packages inside: all of them ask that it goes with every copy.
    license: { fileName: LICENCES },
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      output: {
        // It comes in the background, where browsers can translate all of it; else each screen would wait for that when
        // it first opens.
        postBanner: ({ name }) => (name === 'game' ? '//# allFunctionsCalledOnLoad' : ''),
        // A file for each screen would be dozens of them, each with its own wait.
        codeSplitting: {
          groups: [
            { name: 'start', test: within(/^\/src\/startup\//), priority: 1 },
            { name: 'game', test: within(/^\/src\/(?!main|engine\/testing)/) },
          ],
        },
      },
    },
  },
  publicDir: false,
  // Named beforehand, so that no package is found late and reloads the page in the middle of a test.
  optimizeDeps: {
    include: ['pixi.js', 'pixi.js/unsafe-eval', 'howler', 'js-md5'],
  },
});
