import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { strToU8 } from 'fflate';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ContentServer } from '../../../devserver/content/contentServer';
import { bundleIndex, packUnit, type UnitFiles } from '../../../devserver/content/release';
import { EventTrigger, GameEvent } from '../../core/events';
import { HotUpdateService } from './hotUpdateService';
import { type Device, NodeHost } from './testing/nodeHost';

const UNITS = ['build-in', 'audio', 'battle', 'common', 'config', 'ui'];
const STORAGE = 'update-storage';
const EVENTS = [
  GameEvent.HotUpdateCheckStart,
  GameEvent.HotUpdateNewVersionFound,
  GameEvent.HotUpdateAlreadyUpToDate,
  GameEvent.HotUpdateBundleComplete,
  GameEvent.HotUpdateAllComplete,
  GameEvent.HotUpdateFailed,
];

/** The files of a unit: some as in every version, one that changes, one that only this version has. */
function filesOf(unit: string, version: string): UnitFiles {
  const bundles = unit === 'build-in' ? ['main', 'resources'] : [unit];
  const files: Record<string, Uint8Array> = {};
  for (const bundle of bundles) {
    const home = `assets/${bundle}`;
    files[`${home}/index.json`] = bundleIndex(
      bundle === 'ui'
        ? { uuids: ['window', `button-${version}`], deps: ['common'], redirect: [`icon-${version}`, 0] }
        : { uuids: [`icon-${version}`] },
    );
    files[`${home}/same.txt`] = strToU8(`${bundle} for ever`);
    files[`${home}/picture.bin`] = strToU8(`${bundle} ${version} `.repeat(20_000));
    files[`${home}/new-${version}.txt`] = strToU8(`${bundle} ${version}`);
  }
  return files;
}

let home: string;
let device: Device;
let server: ContentServer;
let events: string[];
let progress: number[];

/** The app as it comes from the store, of version 1. */
function installApp({ withManifests = true } = {}): void {
  rmSync(home, { recursive: true, force: true });
  device = {
    packageRoot: join(home, 'package'),
    writablePath: `${join(home, 'writable')}/`,
    storage: new Map(),
  };
  const save = (path: string, bytes: Uint8Array) => {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, bytes);
  };
  save(join(device.writablePath, 'neighbour.txt'), strToU8('not ours'));
  for (const unit of UNITS) {
    const packed = packUnit(unit, '1', filesOf(unit, '1'));
    for (const [path, bytes] of Object.entries(filesOf(unit, '1'))) {
      save(join(device.packageRoot, path), bytes);
    }
    const name = `${unit}.project.manifest`;
    if (withManifests) save(join(device.packageRoot, 'data', name), packed.get(name)!);
  }
}

function publish(version: string, units: readonly string[] = UNITS): void {
  for (const unit of units) server.publish(unit, version, filesOf(unit, version));
}

/** Starts the app and lets it update itself; with a number of writes, it is killed at the last of them. */
async function start(lastWrite?: number) {
  const host = new NodeHost(device, lastWrite);
  vi.stubGlobal('nativeHost', host);
  vi.stubGlobal('localStorage', host.localStorage);
  events = [];
  progress = [];
  server.requests.length = 0;
  const service = new HotUpdateService();
  let error: unknown;
  try {
    service.init({ packageUrl: server.packageUrl, storageDirectoryName: STORAGE, enableLog: false });
    const { needRestart } = await service.checkAndUpdate();
    if (needRestart) service.restartGame();
  } catch (thrown) {
    error = thrown;
  }
  service.dispose();
  return { host, error };
}

/** Which version of a unit the next start of the app finds; "mixed" when files of several lie together. */
function versionOf(unit: string, versions = ['1', '2', '3']): string {
  const host = new NodeHost(device);
  const isWhole = (version: string) =>
    Object.entries(filesOf(unit, version)).every(
      ([path, bytes]) => host.exists(path) && Buffer.from(host.readText(path)).equals(bytes),
    );
  return versions.filter(isWhole).join() || 'mixed';
}

const versions = () => UNITS.map((unit) => versionOf(unit));
const all = (version: string) => UNITS.map(() => version);
const requested = () => server.requests.map(({ path }) => path);

function expectNothingOutside(): void {
  expect(readdirSync(home).sort()).toEqual(['package', 'writable']);
  expect(readdirSync(device.writablePath).filter((name) => name !== STORAGE)).toEqual(['neighbour.txt']);
  expect(readFileSync(join(device.writablePath, 'neighbour.txt'), 'utf8')).toBe('not ours');
  for (const unit of UNITS) {
    for (const [path, bytes] of Object.entries(filesOf(unit, '1'))) {
      expect(readFileSync(join(device.packageRoot, path)).equals(bytes)).toBe(true);
    }
  }
}

beforeEach(async () => {
  for (const level of ['debug', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  home = mkdtempSync(join(tmpdir(), 'hot-update-'));
  server = new ContentServer();
  await server.start();
  for (const event of EVENTS) {
    EventTrigger.subscribe([event], (...args: unknown[]) => {
      const { bundleName = '' } = (args[0] ?? {}) as { bundleName?: string };
      events.push(`${GameEvent[event].replace('HotUpdate', '')} ${bundleName}`.trim());
    });
  }
  EventTrigger.subscribe([GameEvent.HotUpdateProgress], (info) => void progress.push(info.overallProgress));
  installApp();
});

afterEach(async () => {
  expectNothingOutside();
  EventTrigger.offAll();
  await server.stop();
  rmSync(home, { recursive: true, force: true });
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('an update of the native app', () => {
  it('asks for one small file a unit when all is up to date', async () => {
    publish('1');
    const { host, error } = await start();
    expect(error).toBeUndefined();
    expect(events).toEqual(['CheckStart', ...UNITS.map((unit) => `AlreadyUpToDate ${unit}`), 'AllComplete']);
    expect(requested()).toEqual(UNITS.map((unit) => `${unit}/${unit}.version.manifest`));
    expect([progress, host.restarted]).toEqual([[], false]);
  });

  it('fetches what has changed, and restarts for a new main package', async () => {
    publish('1');
    publish('2', ['audio']);
    expect((await start()).host.restarted).toBe(false);
    expect(
      requested()
        .filter((path) => path.startsWith('audio/'))
        .sort(),
    ).toEqual([
      'audio/assets/audio/index.json',
      'audio/assets/audio/new-2.txt',
      'audio/assets/audio/picture.bin',
      'audio/audio.project.manifest',
      'audio/audio.version.manifest',
    ]);
    publish('2');
    expect((await start()).host.restarted).toBe(true);
    expect(versions()).toEqual(all('2'));
    expect(progress.at(-1)).toBe(1);
    expect(progress).toEqual([...progress].sort((a, b) => a - b));
    await start();
    expect(events).toHaveLength(8);
  });

  it('fetches whole units when it does not know what it has', async () => {
    installApp({ withManifests: false });
    publish('2');
    expect((await start()).host.restarted).toBe(true);
    expect(requested().sort()).toEqual(
      UNITS.flatMap((unit) => [`${unit}/${unit}.version.manifest`, `${unit}/${unit}.zip`]).sort(),
    );
    expect(versions()).toEqual(all('2'));
    await start();
    expect(requested()).toHaveLength(6);
  });
});
