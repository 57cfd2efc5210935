import { execFile } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { DRAWING } from './findBrowser.mjs';
import { fail, prepare, requireBrowser, root } from './setup.mjs';

/** Benchmarks that need no page; all others run in a browser. */
const IN_NODE = new Set(['battle', 'protocol']);
/** Those that play the finished game with its servers. */
const WITH_GAME = new Set(['entry', 'loading', 'opening', 'weight']);

// Exact times need a page that is isolated from all others.
const headers = {
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Embedder-Policy': 'require-corp',
};

await prepare();
const { chromium } = await import('playwright');
const { build, createServer } = await import('vite');
const wanted = process.argv.slice(2);
const names = readdirSync(join(root, 'bench'))
  .filter((file) => file.endsWith('.ts'))
  .map((file) => basename(file, '.ts'))
  .filter((name) => wanted.length === 0 || wanted.includes(name));
for (const name of wanted) if (!names.includes(name)) fail(`No benchmark is called "${name}".`);

const server = await createServer({
  root,
  clearScreen: false,
  logLevel: 'error',
  server: { host: '127.0.0.1', port: 0, headers, hmr: false, watch: null },
});

/**
 * Tells the page for how long its thread has worked, at each of its marks. Times from a clock would count as well for
 * how long others had its core.
 */
async function lendStopwatch(browser, page) {
  await page.exposeFunction('startStopwatch', () =>
    browser.startTracing(page, { categories: ['blink.user_timing'] }),
  );
  await page.exposeFunction('readStopwatch', async (mark) => {
    const { traceEvents } = JSON.parse(await browser.stopTracing());
    const marks = traceEvents.filter(({ name }) => name === mark);
    return marks.sort((a, b) => a.ts - b.ts).map(({ tts }) => tts / 1000);
  });
}

/** Lets the page be as slow as that of a phone. */
async function lendBrake(page) {
  const devtools = await page.context().newCDPSession(page);
  await page.exposeFunction('slowDown', (rate) => devtools.send('Emulation.setCPUThrottlingRate', { rate }));
}

async function runInBrowser(name) {
  if (!server.httpServer.listening) await server.listen();
  const { port } = server.httpServer.address();
  const browser = await chromium.launch({
    executablePath: requireBrowser(),
    args: [...DRAWING, '--enable-precise-memory-info', '--js-flags=--expose-gc'],
  });
  try {
    const page = await browser.newPage({ viewport: { width: 720, height: 1602 } });
    page.on('pageerror', (error) => console.error(`${name}: ${error.message}`));
    const address = `http://127.0.0.1:${port}/bench-page`;
    await page.route(address, (route) =>
      route.fulfill({ contentType: 'text/html', headers, body: '<!doctype html><body style="margin:0">' }),
    );
    await lendStopwatch(browser, page);
    await lendBrake(page);
    await page.goto(address);
    return await page.evaluate((file) => import(file).then((module) => module.run()), `/bench/${name}.ts`);
  } finally {
    await browser.close();
  }
}

/**
 * Bundled, as the game is: modules loaded one by one run a good deal slower. In a process of its own, so
 * that garbage collection meets only what the benchmark holds, and on one core like everything else.
 */
async function runInNode(name) {
  const outDir = await mkdtemp(join(tmpdir(), 'bench-'));
  try {
    await build({
      root,
      configFile: false,
      publicDir: false,
      logLevel: 'error',
      ssr: { noExternal: true },
      build: {
        ssr: `bench/${name}.ts`,
        outDir,
        rollupOptions: { output: { entryFileNames: '[name].mjs' } },
      },
    });
    const bundle = pathToFileURL(join(outDir, `${name}.mjs`)).href;
    const script = `console.log(JSON.stringify(await (await import(${JSON.stringify(bundle)})).run()))`;
    const flags = ['--single-threaded-gc', '--input-type=module'];
    const { stdout } = await promisify(execFile)(process.execPath, [...flags, '--eval', script]);
    return JSON.parse(stdout);
  } finally {
    await rm(outDir, { recursive: true });
  }
}

async function play(name) {
  const { run } = await server.ssrLoadModule(`/bench/${name}.ts`);
  return run();
}

function measure(name) {
  if (WITH_GAME.has(name)) return play(name);
  return IN_NODE.has(name) ? runInNode(name) : runInBrowser(name);
}

const rows = [];
let failed = false;
for (const name of names) {
  try {
    const results = await measure(name);
    for (const { name: what, value, limit, unit, note } of results) {
      const ok = value <= limit;
      failed ||= !ok;
      const figure = `${Number(value.toFixed(2))} ${unit}`;
      rows.push({
        benchmark: name,
        what,
        value: figure,
        limit: `${limit} ${unit}`,
        ok: ok ? 'yes' : 'NO',
        note,
      });
    }
  } catch (error) {
    failed = true;
    console.error(`${name} could not be run: ${error?.message ?? error}`);
  }
}
await server.close();

const columns = ['benchmark', 'what', 'value', 'limit', 'ok', 'note'];
const table = [Object.fromEntries(columns.map((column) => [column, column])), ...rows];
const widths = columns.map((column) => Math.max(...table.map((row) => String(row[column] ?? '').length)));
for (const row of table) {
  console.log(
    columns
      .map((column, i) => String(row[column] ?? '').padEnd(widths[i]))
      .join('  ')
      .trimEnd(),
  );
}
process.exit(failed ? 1 : 0);
