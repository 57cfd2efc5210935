import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { fontJobs } from './fonts.mjs';
import { plan } from './plan.mjs';
import { runAll } from './pool.mjs';

const BUNDLES = ['audio', 'battle', 'common', 'config', 'resources', 'ui'];

const digest = (...parts) => {
  const hash = createHash('sha256');
  for (const part of parts) hash.update(part);
  return hash.digest('hex').slice(0, 16);
};

/** Whoever reads the folder meanwhile sees the old file or the new one, never a half. */
function writeWhole(file, content) {
  mkdirSync(dirname(file), { recursive: true });
  const draft = `${file}.${process.pid}`;
  writeFileSync(draft, content);
  renameSync(draft, file);
}

/** Design tables are assets of the bundle "config". */
function tableJobs(root) {
  const folder = join(root, 'src', 'data');
  if (!existsSync(folder)) return [];
  return readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => ({
      assets: folder,
      bundle: 'config',
      kind: 'json',
      path: name.slice(0, -'.json'.length),
      sources: [name],
      options: {},
    }));
}

/** Gives each file a name that changes with its content, so that nothing outdated is ever shown. */
function store(out, bundle, { files, pages, entries }) {
  const names = {};
  for (const [name, content] of Object.entries(files)) {
    const [, stem, ending] = /^(.*)(\.\w+)$/.exec(name);
    names[name] = `${stem}.${digest(content).slice(0, 8)}${ending}`;
    const file = join(out, bundle, names[name]);
    if (!existsSync(file)) writeWhole(file, content);
  }
  const renamed = (value) =>
    JSON.parse(
      JSON.stringify(value, (_, part) => (typeof part === 'string' && names[part] ? names[part] : part)),
    );
  return {
    files: Object.values(names),
    pages: Object.fromEntries(Object.entries(renamed(pages)).map(([name, page]) => [names[name], page])),
    entries: renamed(entries),
  };
}

/** What decides how a job's files look, besides its sources and options. */
const TOOLS = ['jobs.mjs', 'pack.mjs', 'svg.mjs', 'webp.mjs'];

/** Splits jobs into those whose results of the last time still hold and those to be done. */
function sortOut(jobs, known, out) {
  const version = digest(...TOOLS.map((name) => readFileSync(join(import.meta.dirname, name))));
  const built = {};
  const stale = [];
  for (const job of jobs) {
    const { assets, bundle, kind, path, sources, options } = job;
    const contents = sources.map((source) => readFileSync(join(assets, source)));
    const key = digest(version, JSON.stringify([kind, path, sources, options]), ...contents);
    const id = `${bundle}/${kind}/${path}/${sources[0]}`;
    const before = known[id];
    if (before?.key === key && before.files.every((file) => existsSync(join(out, bundle, file)))) {
      built[id] = before;
    } else {
      built[id] = null;
      stale.push({ ...job, id, key, size: contents.reduce((sum, { length }) => sum + length, 0) });
    }
  }
  return { built, stale };
}

/** Files that are new and unknown may belong to a build that runs beside this one. */
function isOutdated(file, former) {
  return former.has(basename(file)) || Date.now() - statSync(file).mtimeMs > 3_600_000;
}

/** Writes what leads to the files of a bundle, and removes those that nothing leads to any more. */
function finishBundle(folder, parts, former) {
  const pages = {};
  const entries = {};
  for (const part of parts) {
    Object.assign(pages, part.pages);
    for (const [path, entry] of Object.entries(part.entries)) entries[path] = { ...entries[path], ...entry };
  }
  writeWhole(join(folder, 'index.json'), JSON.stringify({ pages, entries }));
  const kept = new Set(['index.json', ...parts.flatMap((part) => part.files)]);
  for (const name of readdirSync(folder)) {
    const file = join(folder, name);
    if (!kept.has(name) && isOutdated(file, former)) rmSync(file, { force: true });
  }
}

/**
 * Builds the sources below `root` into `out`, a folder with one bundle in each of its folders: the files and an
 * `index.json` that leads to them. Only what changed since the last time is built. A source that cannot be built
 * rejects with its file and line.
 *
 * @param {{ root: string, out: string, log?: (line: string) => void }} options
 */
export async function buildAssets({ root, out, log = () => {} }) {
  const started = performance.now();
  const assets = join(root, 'assets');
  const drawn = existsSync(assets) ? plan(assets).map((job) => ({ ...job, assets })) : [];
  const stray = drawn.find(({ bundle }) => !BUNDLES.includes(bundle));
  if (stray) throw new Error(`assets/${stray.bundle} is none of the bundles: ${BUNDLES.join(', ')}.`);
  const jobs = [...drawn, ...tableJobs(root), ...fontJobs(root)];
  const record = `${out}.json`;
  const known = existsSync(record) ? JSON.parse(readFileSync(record, 'utf8')) : {};
  const { built, stale } = sortOut(jobs, known, out);
  const complete = BUNDLES.every((name) => existsSync(join(out, name, 'index.json')));
  if (complete && stale.length === 0 && Object.keys(known).every((id) => id in built)) return;

  if (stale.length > 0) {
    log(`Building ${stale.length} of ${jobs.length} assets…`);
    // The longest first, so that no core ends up alone with one.
    stale.sort((a, b) => b.size - a.size);
    await runAll(stale, ({ id, key, bundle }, result) => {
      built[id] = { key, bundle, ...store(out, bundle, result) };
    });
  }
  const former = new Set(Object.values(known).flatMap((part) => part.files));
  for (const bundle of BUNDLES) {
    const parts = Object.values(built).filter((part) => part.bundle === bundle);
    finishBundle(join(out, bundle), parts, former);
  }
  writeWhole(record, JSON.stringify(built));
  log(`Assets are built (${((performance.now() - started) / 1000).toFixed(1)} s).`);
}
