/*
 * Builds the app once, packs it as two releases that differ in one config table, and lets a
 * simulated device update from the first to the second. The first release must be packed before
 * the table changes, because the change is made in the built site itself. The tests share the
 * content server, which offers the second release, and `device`, which `installApp` has to set
 * before anything is started or compared.
 */
import {
  cpSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ContentServer } from '../devserver/content/contentServer';
import { silenceConsole } from '../src/core/testing/silenceConsole';
import { type Device, NodeHost } from '../src/startup/hotupdate/testing/nodeHost';
import { startApp } from '../src/startup/hotupdate/testing/startApp';
import { packRelease } from './release.mjs';

const UNITS = ['audio', 'battle', 'build-in', 'common', 'config', 'ui'];
/**
 * Files that describe or bundle a unit; they are left out when a device is compared with a
 * release.
 */
const CONTROL = /\.(manifest|zip)$/;

const home = mkdtempSync(join(tmpdir(), 'release-'));
const [first, second] = [join(home, 'first'), join(home, 'second')] as const;
const server = new ContentServer();
let device: Device;

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    statSync(join(folder, name)).isFile(),
  );

/** What the next build does when a table has changed: it has another name, wherever it is named. */
function changeTable(site: string): void {
  const folder = join(site, 'assets/config');
  const old = readdirSync(folder).find((name) => name.startsWith('base_rule.'))!;
  const next = 'base_rule.0badcafe.json';
  const table = readFileSync(join(folder, old), 'utf8');
  renameSync(join(folder, old), join(folder, next));
  // Only the first brace is replaced, so `{"1":…}` becomes `{"0":{"id":0},"1":…}`. An empty table
  // would end up with a trailing comma and no longer parse.
  writeFileSync(join(folder, next), table.replace('{', '{"0":{"id":0},'));
  for (const name of filesIn(site).filter((file) => /\.(html|js|json)$/.test(file))) {
    const text = readFileSync(join(site, name), 'utf8');
    if (text.includes(old)) writeFileSync(join(site, name), text.replaceAll(old, next));
  }
}

beforeAll(async () => {
  // Vite reads `VITE_` variables from the environment while it builds, so this has to come first.
  vi.stubEnv('VITE_GATEWAY_SALT', 'of-the-app');
  const root = join(import.meta.dirname, '..');
  const site = join(home, 'site');
  await build({ root, logLevel: 'error', build: { outDir: site } });
  packRelease(site, first);
  changeTable(site);
  packRelease(site, second);
  await server.start();
  server.publishFolder(second);
});

afterAll(async () => {
  vi.unstubAllEnvs();
  await server.stop();
  rmSync(home, { recursive: true });
});

beforeEach(() => {
  silenceConsole();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** The app as a store would bring it: the files of the first release. */
function installApp(kind: string): void {
  const packageRoot = join(home, kind);
  device = { packageRoot, writablePath: `${join(home, 'writable')}/`, storage: new Map() };
  rmSync(device.writablePath, { recursive: true, force: true });
  // The package is copied once per kind and used again, while the writable folder and the storage
  // start empty on each call.
  if (existsSync(packageRoot)) return;
  for (const unit of UNITS) cpSync(join(first, unit), packageRoot, { recursive: true });
  // An app that does not know what it has takes the whole bundle.
  if (kind === 'zip') rmSync(join(packageRoot, 'config.project.manifest'));
}

/** Whether the next start finds exactly the files of a release. */
function runs(release: string, units = UNITS): boolean {
  const host = new NodeHost(device);
  return units.every((unit) =>
    filesIn(join(release, unit))
      .filter((name) => !CONTROL.test(name))
      .every(
        (name) => host.exists(name) && host.readBytes(name).equals(readFileSync(join(release, unit, name))),
      ),
  );
}

// This also holds the build to naming the table only inside its own bundle: `changeTable` rewrites
// each file that mentions it, and a rewritten file gives its unit another version.
it('gives a new version to the bundle that has changed, and to no other', () => {
  const versionIn = (release: string, unit: string) =>
    JSON.parse(readFileSync(join(release, unit, `${unit}.version.manifest`), 'utf8')).version;
  expect(UNITS.filter((unit) => versionIn(first, unit) !== versionIn(second, unit))).toEqual(['config']);
});

it.each(['files', 'zip'])(
  'brings a device from one release to the next by %s, wherever it is cut off',
  async (kind) => {
    installApp(kind);
    expect([runs(first), runs(second)]).toEqual([true, false]);
    // Forgets the requests of earlier starts, so that the check for the zip sees this update
    // alone.
    server.requests.length = 0;
    const { host, error } = await startApp(device, server.packageUrl);
    expect([error, runs(second)]).toEqual([undefined, true]);
    expect(server.requests.some(({ path }) => path === 'config/config.zip')).toBe(kind === 'zip');

    // From the last step back to the first, in which the device notes that it installs.
    let cutAt = host.writes;
    for (let installing = true; installing; cutAt--) {
      // Each cut starts from a fresh install, so no round profits from what an earlier one had
      // written.
      installApp(kind);
      await startApp(device, server.packageUrl, cutAt);
      // An entry in the storage is the device's note that it installs. With it the second release
      // must already be found whole, without it still the first; the round without it is the last.
      installing = device.storage.size > 0;
      expect(runs(installing ? second : first, ['config']), `cut off at ${cutAt}`).toBe(true);
      await startApp(device, server.packageUrl);
      expect(runs(second, ['config']), `after it was cut off at ${cutAt}`).toBe(true);
    }
    // The difference is the number of rounds, as `cutAt` drops once more after the last. With 12
    // writes and the last cut at 4, it ends at 3, and 9 rounds were run. The bound keeps the loop
    // from passing after a mere few.
    expect(host.writes - cutAt).toBeGreaterThan(5);
  },
);
