/*
 * Drives the whole hot update against a local content server, on a device made of a temporary
 * folder and a storage map. Each start runs the app there once; what counts afterwards is the
 * version of each unit that the next start would find. The tests make the server fail, lie, fall
 * silent or publish midway, damage files on the device, or cut the app off at a chosen write. Many
 * then start again and expect every unit to be whole and up to date.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ContentServer } from '../../../devserver/content/contentServer';
import { packUnit } from '../../../tools/release.mjs';
import { wallTimers } from '../../base/wallTimers';
import { SeededBattleRandom } from '../../battle/sim/random';
import { EventTrigger, GameEvent } from '../../core/events';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { HotUpdateBundleMismatchError } from './bundleReferences';
import { HotUpdateService } from './hotUpdateService';
import { install, isInstalling } from './install';
import { type Device, NodeHost } from './testing/nodeHost';
import { STORAGE, startApp } from './testing/startApp';
import { UnitPaths } from './unitPaths';

/**
 * The order counts: versions() and the expected events follow it. In ['2', '1', '2', '2', '2',
 * '2'] the '1' is therefore audio.
 */
const UNITS = ['build-in', 'audio', 'battle', 'common', 'config', 'ui'];
const EVENTS = [
  GameEvent.HotUpdateCheckStart,
  GameEvent.HotUpdateNewVersionFound,
  GameEvent.HotUpdateAlreadyUpToDate,
  GameEvent.HotUpdateBundleComplete,
  GameEvent.HotUpdateAllComplete,
  GameEvent.HotUpdateFailed,
];

function memoized<Result>(make: (unit: string, version: string) => Result) {
  // The same unit and version give the same object each time, so tests must not change it. They
  // build altered contents as copies.
  const made = new Map<string, Result>();
  return (unit: string, version: string): Result => {
    const key = `${unit} ${version}`;
    if (!made.has(key)) made.set(key, make(unit, version));
    return made.get(key)!;
  };
}

/** The files of a unit: some as in every version, one that changes, one that only this version has. */
const filesOf = memoized((unit, version): Record<string, Uint8Array> => {
  const bundles = unit === 'build-in' ? ['main', 'resources'] : [unit];
  const files: Record<string, Uint8Array> = {};
  for (const bundle of bundles) {
    const home = `assets/${bundle}`;
    // The ui bundle takes an icon from common, by an id that holds the version. With ui at 2 and
    // common at 1 it looks for icon-2 where there is only icon-1, and the two do not fit. The
    // other bundles take nothing from one another.
    const index =
      bundle === 'ui'
        ? { uuids: ['window', `button-${version}`], deps: ['common'], redirect: [`icon-${version}`, 0] }
        : { uuids: [`icon-${version}`], deps: [], redirect: [] };
    files[`${home}/index.json`] = strToU8(JSON.stringify(index));
    files[`${home}/same.txt`] = strToU8(`${bundle} for ever`);
    // For audio in version 2 this is 8 characters repeated 10,000 times, 80,000 bytes, so a cut
    // after 300 falls well within the file.
    files[`${home}/picture.bin`] = strToU8(`${bundle} ${version} `.repeat(10_000));
    // Versions 1 and 3 agree here and 2 differs, so an update from 2 to 3 has to bring back what
    // the package held at first.
    files[`${home}/fixed-in-3.txt`] = strToU8(version === '2' ? 'a mistake' : 'right');
    files[`${home}/new-${version}.txt`] = strToU8(`${bundle} ${version}`);
  }
  return files;
});
const manifestOf = memoized(
  (unit, version) => packUnit(unit, filesOf(unit, version), version).get(`${unit}.project.manifest`)!,
);

let home: string;
let device: Device;
let server: ContentServer;
let events: string[];
let progress: number[];

function save(path: string, bytes: Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, bytes);
}

/** The app as it comes from the store, of version 1. */
function installApp({ withManifests = true } = {}): void {
  // Clears everything first, so a test can call this again to begin anew, with other options or in
  // each round of a loop.
  rmSync(home, { recursive: true, force: true });
  device = {
    packageRoot: join(home, 'package'),
    writablePath: `${join(home, 'writable')}/`,
    storage: new Map(),
  };
  // Lies beside the storage folder of the update, where expectNothingOutside looks for it
  // unchanged.
  save(join(device.writablePath, 'neighbour.txt'), strToU8('not ours'));
  for (const unit of UNITS) {
    for (const [path, bytes] of Object.entries(filesOf(unit, '1'))) {
      save(join(device.packageRoot, path), bytes);
    }
    const manifest = join(device.packageRoot, 'data', `${unit}.project.manifest`);
    // Without manifests the files are there but nothing says which version they are, and the
    // update has to fetch whole zips.
    if (withManifests) save(manifest, manifestOf(unit, '1'));
  }
}

function publish(version: string, units: readonly string[] = UNITS): void {
  // Units that are not named keep what was published for them before.
  for (const unit of units) server.publish(unit, version, filesOf(unit, version));
}

function start(lastWrite?: number) {
  // Emptied before each start, so that what a test reads afterwards belongs to the latest run
  // alone.
  events = [];
  progress = [];
  server.requests.length = 0;
  return startApp(device, server.packageUrl, lastWrite);
}

/** Which version of a unit the next start of the app finds; "mixed" when files of several lie together. */
function versionOf(unit: string, versions = ['1', '2', '3']): string {
  // A new host sees only what the device has kept, as the next launch would, and nothing of the
  // state of the last run.
  const host = new NodeHost(device);
  // A version counts when each of its files is found with the same bytes. Left-over files of
  // another version do not matter, but picture.bin holds the version, so two versions cannot both
  // match.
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
  // A path that climbed out of the package or the writable folder would leave a third name here.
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
  silenceConsole();
  home = mkdtempSync(join(tmpdir(), 'hot-update-'));
  server = new ContentServer();
  await server.start();
  for (const event of EVENTS) {
    EventTrigger.subscribe([event], (...args: unknown[]) => {
      // Some events come without a bundle: a check that starts is noted as "CheckStart", a failure
      // of audio as "Failed audio".
      const { bundleName = '' } = (args[0] ?? {}) as { bundleName?: string };
      events.push(`${GameEvent[event].replace('HotUpdate', '')} ${bundleName}`.trim());
    });
  }
  EventTrigger.subscribe([GameEvent.HotUpdateProgress], (info) => void progress.push(info.overallProgress));
  installApp();
});

afterEach(async () => {
  // Has to come before the home folder is removed, since it reads the files there.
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
    // Only audio is new, and the main package that is running stays as it was, so no restart is
    // due.
    expect((await start()).host.restarted).toBe(false);
    // Sorted, because downloads run side by side and their order is not fixed. same.txt is absent
    // from the list: its bytes are those of version 1.
    expect(
      requested()
        .filter((path) => path.startsWith('audio/'))
        .sort(),
    ).toEqual([
      'audio/assets/audio/fixed-in-3.txt',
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
    // Equal to its own sorted copy, so the overall progress did not go back at any point.
    expect(progress).toEqual([...progress].sort((a, b) => a - b));
    await start();
    // One CheckStart, six AlreadyUpToDate and one AllComplete make 8, so the restarted app finds
    // nothing more to do.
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
    // One version manifest for each of the six units: after the zips the app knows what it has.
    expect(requested()).toHaveLength(6);
  });

  it.each([true, false])('goes on where the connection broke (known version: %s)', async (withManifests) => {
    installApp({ withManifests });
    publish('2');
    // A known version is updated file by file and an unknown one by zip, so the cut is set on the
    // path that the run will take.
    const path = withManifests ? 'audio/assets/audio/picture.bin' : 'audio/audio.zip';
    server.faults.set(path, { cutAfter: 300 });
    const { error } = await start();
    expect(events).toContain('Failed audio');
    // A unit that fails does not fail the start. Audio stays whole in version 1, and no other
    // bundle here depends on it.
    expect([error, versionOf('audio')]).toEqual([undefined, '1']);
    server.faults.clear();
    await start();
    expect(versions()).toEqual(all('2'));
    // The first request, left out by slice(1), is for the version manifest. The one other request
    // goes on at byte 300, so neither the manifest nor the finished files are fetched again.
    expect(server.requests.filter((request) => request.path.startsWith('audio/')).slice(1)).toEqual([
      { path, from: 300 },
    ]);
  });

  it.each([true, false])(
    'continues nothing of an older version (known version: %s)',
    async (withManifests) => {
      installApp({ withManifests });
      publish('2');
      // Both faults are set, and each case meets the one on its own path.
      server.faults.set('audio/assets/audio/picture.bin', { cutAfter: 300 });
      server.faults.set('audio/audio.zip', { cutAfter: 300 });
      await start();
      server.faults.clear();
      // The 300 bytes of version 2 are still on the device. Joined to the rest of version 3 they
      // would give a file of neither.
      publish('3');
      await start();
      expect(versions()).toEqual(all('3'));
    },
  );

  it('keeps the old files when the server sends wrong ones', async () => {
    publish('2');
    const right = filesOf('audio', '2')['assets/audio/picture.bin']!;
    // Flips the lowest bit of each byte: the length stays right, so only a look at the content can
    // tell.
    server.faults.set('audio/assets/audio/picture.bin', { body: right.map((byte) => byte ^ 1) });
    await start();
    expect(versions()).toEqual(['2', '1', '2', '2', '2', '2']);
    server.faults.clear();
    await start();
    expect(versionOf('audio')).toBe('2');
  });

  it.each<[string, string, Record<string, Uint8Array>]>([
    ['other files than it says', '2', { 'assets/audio/same.txt': strToU8('exchanged') }],
    ['another version than announced', '3', {}],
    ['a file that leads out of it', '2', { '../../../neighbour.txt': strToU8('taken over') }],
  ])('refuses a zip that holds %s', async (_what, version, exchanged) => {
    installApp({ withManifests: false });
    publish('2');
    // Later entries win, so the exchanged ones replace or join the files of the true unit.
    const body = zipSync({
      ...filesOf('audio', version),
      'audio.project.manifest.zr': manifestOf('audio', version),
      ...exchanged,
    });
    server.faults.set('audio/audio.zip', { body });
    // The announced size is that of the forged zip, so a comparison of sizes cannot give it away.
    const announced = { version: '2', zip_file_bytes: body.length };
    server.faults.set('audio/audio.version.manifest', { body: strToU8(JSON.stringify(announced)) });
    await start();
    expect(versions()).toEqual(['2', '1', '2', '2', '2', '2']);
    server.faults.clear();
    await start();
    expect(versionOf('audio')).toBe('2');
  });

  it('stops unpacking a zip that holds more than was announced, and removes what it brought', async () => {
    installApp({ withManifests: false });
    publish('2');
    // 50 parts of 100,000 zeros unpack to 5,000,000 bytes, 5000 times the 1000 that are announced
    // below, yet they pack into a small zip.
    const parts = Array.from({ length: 50 }, (_, part) => [`part-${part}`, new Uint8Array(100_000)]);
    const body = zipSync({ ...Object.fromEntries(parts), 'audio.project.manifest.zr': strToU8('{}') });
    server.faults.set('audio/audio.zip', { body });
    const announced = { version: '2', zip_file_bytes: body.length, zip_uncompressed_bytes: 1000 };
    server.faults.set('audio/audio.version.manifest', { body: strToU8(JSON.stringify(announced)) });
    const unpacked: number[] = [];
    EventTrigger.subscribe([GameEvent.HotUpdateProgress], ({ bundleName, extractDoneBytes }) => {
      if (bundleName === 'audio') unpacked.push(extractDoneBytes);
    });
    await start();
    expect(Math.max(...unpacked)).toBeLessThanOrEqual(1000);
    expect(readdirSync(join(device.writablePath, STORAGE, 'files-temp'))).toEqual([]);
    expect([events.includes('Failed audio'), versionOf('audio')]).toEqual([true, '1']);
  });

  // Among these are paths that climb out, an absolute and an empty one, other spellings of a plain
  // path, and names that belong to the manifests themselves.
  it.each([
    '../x',
    'a/../../x',
    '/x',
    '',
    './x',
    'a\\..\\x',
    'audio.project.manifest',
    'ui.version.manifest.tmp',
  ])('refuses a manifest with the path "%s"', async (key) => {
    publish('1');
    const files = { ...filesOf('audio', '2'), [key]: strToU8('x') };
    const body = packUnit('audio', files, '2').get('audio.project.manifest')!;
    publish('2', ['audio']);
    // Set after the publishing: the server announces version 2 as usual, and only the list of
    // files is the altered one.
    server.faults.set('audio/audio.project.manifest', { body });
    await start();
    // The version manifest and the project manifest, and no more: the refusal comes before any
    // file is asked for.
    expect(requested().filter((path) => path.startsWith('audio/'))).toHaveLength(2);
    expect([events.includes('Failed audio'), versionOf('audio')]).toEqual([true, '1']);
  });

  it.each([true, false])('never mixes two new versions (known version: %s)', async (withManifests) => {
    installApp({ withManifests });
    publish('2');
    const path = withManifests ? 'audio/assets/audio/picture.bin' : 'audio/audio.zip';
    // Version 3 appears just as a file of version 2 is asked for, so the manifest and the bytes
    // that follow come from different versions.
    server.onRequest = (asked) => {
      if (asked === path) publish('3');
    };
    await start();
    // The other units may have been reached before or after the switch, so any one version will
    // do, but "mixed" will not.
    for (const unit of UNITS) expect(['1', '2', '3']).toContain(versionOf(unit));
    expect(versionOf('audio')).toBe('1');
    await start();
    expect(versions()).toEqual(all('3'));
  });

  // Each damage leaves readable JSON: four characters of a sum become "beef", a name leads to a
  // file that does not exist, or the key `state` turns into `stale` and the mark is lost.
  it.each<[string, (journal: string) => string]>([
    ['a sum', (journal) => journal.replace(/("assets\/audio\/new-2.txt":{"size":\d+,"md5":").{4}/, '$1beef')],
    ['a path', (journal) => journal.replace('new-2.txt', 'new-Z.txt')],
    ['a mark', (journal) => journal.replace(/(new-2.txt":{[^}]*"sta)te/, '$1le')],
  ])('gets over a journal in which %s is damaged', async (_what, damage) => {
    publish('2');
    // One file that fails keeps the unit unfinished, so its journal is still in the folder when
    // the test comes to damage it.
    server.faults.set('audio/assets/audio/new-2.txt', { status: 500 });
    await start();
    server.faults.clear();
    const journal = join(device.writablePath, STORAGE, 'files-temp/audio/audio.project.manifest.zr');
    const damaged = damage(readFileSync(journal, 'utf8'));
    // If the pattern found nothing to replace, the journal would be intact and the test would
    // prove nothing.
    expect(damaged).not.toBe(readFileSync(journal, 'utf8'));
    writeFileSync(journal, damaged);
    await start();
    expect(versions()).toEqual(all('2'));
  });

  // An empty string leaves an empty file, null removes the file altogether.
  it.each<[string, string | null, string]>([
    ['files/audio.project.manifest', '', '3'],
    ['files/audio.project.manifest', null, '3'],
    ['files/assets/audio/index.json', '', '2'],
    ['files-temp/build-in/assets/main/picture.bin', '', '2'],
  ])('gets over damage on the device: %s is %j (next: %s)', async (path, content, next) => {
    publish('2');
    // The new main package waits for a restart when the app is closed before.
    const closed = vi.spyOn(HotUpdateService.prototype, 'restartGame').mockReturnValue();
    await start();
    closed.mockRestore();
    const damaged = join(device.writablePath, STORAGE, path);
    expect(existsSync(damaged)).toBe(true);
    rmSync(damaged);
    if (content !== null) writeFileSync(damaged, content);
    publish(next);
    await start();
    // What does not show before the end of one update is mended by the next.
    await start();
    expect(versions()).toEqual(all(next));
  });

  it.each([
    ['2', undefined],
    ['3', undefined],
    ['2', '/somewhere/../else/'],
  ])(
    'takes for its version what runs when search paths were lost (next: %s, for %s)',
    async (next, wrong) => {
      publish('2');
      await start();
      const paths = wrong && [wrong, `${device.packageRoot}/`];
      if (paths) device.storage.set('ZRHotUpdateSearchPaths', JSON.stringify(paths));
      else device.storage.clear();
      // The files of version 2 are still in storage, but without the right search paths the app
      // runs those of the package.
      expect(versions()).toEqual(all('1'));
      publish(next);
      await start();
      expect(versions()).toEqual(all(next));
    },
  );

  it('installs nothing while the device does not keep the search paths', async () => {
    publish('2');
    // The write seems to succeed and keeps nothing, so it can be noticed only by reading the value
    // back.
    const full = vi.spyOn(device.storage, 'set').mockReturnValue(device.storage);
    const { host } = await start();
    expect([host.restarted, events.filter((event) => event.startsWith('Failed'))]).toEqual([
      false,
      UNITS.map((unit) => `Failed ${unit}`),
    ]);
    expect(versions()).toEqual(all('1'));
    full.mockRestore();
    await start();
    // Six version manifests and no files: the downloads of the first start were kept and only had
    // to be installed.
    expect(requested()).toHaveLength(6);
    expect(versions()).toEqual(all('2'));
  });

  it('installs a file where a folder was, and the reverse, wherever it is cut off', () => {
    const paths = new UnitPaths('audio', '', `${device.writablePath}${STORAGE}/files`);
    const contentOf = (path: string) => new NodeHost(device).readText(path);
    const installOn = (host: NodeHost) => {
      vi.stubGlobal('localStorage', host.localStorage);
      install(host, paths);
    };
    let complete = false;
    // Cuts the installation off at the first write, then at the second, and so on until one run
    // gets through. The limit of 50 ends the loop if none does, and `complete` then fails the
    // test.
    for (let cutAt = 1; !complete && cutAt < 50; cutAt++) {
      rmSync(join(device.writablePath, STORAGE), { recursive: true, force: true });
      // `one` goes from file to folder and `two` from folder to file, so in neither case can the
      // new simply be written over the old.
      for (const path of ['one', 'two/deep/file']) save(join(paths.searchRoot, path), strToU8('old'));
      for (const path of ['one/deep/file', 'two']) save(join(paths.downloadRoot, path), strToU8('new'));
      device.storage.set('ZRHotUpdateSearchPaths', JSON.stringify([`${paths.searchRoot}/`]));
      try {
        installOn(new NodeHost(device, cutAt));
        complete = true;
      } catch {
        const next = new NodeHost(device);
        // Tells on which side of the decisive step the cut fell. Before it, the old files must
        // still be found whole. After it, the new contents must already be readable, and a second
        // install has to finish the work.
        if (!isInstalling(next, paths)) {
          expect([contentOf('one'), contentOf('two/deep/file')]).toEqual(['old', 'old']);
          continue;
        }
        expect([contentOf('one/deep/file'), contentOf('two')]).toEqual(['new', 'new']);
        installOn(next);
      }
      expect([contentOf('one/deep/file'), contentOf('two')], `cut off at ${cutAt}`).toEqual(['new', 'new']);
    }
    expect(complete).toBe(true);
  });

  it('fails a request that gets no answer, and soon those that follow', async () => {
    publish('2');
    for (const unit of UNITS) server.faults.set(`${unit}/${unit}.version.manifest`, { silent: true });
    // Taken out before the spy is set; a call through wallTimers inside the mock would reach the
    // mock again.
    const { every } = wallTimers;
    let seconds = 0;
    // Each tick comes after 2 ms whatever interval was asked for, and is counted as one second.
    vi.spyOn(wallTimers, 'every').mockImplementation((_, action) =>
      every(2, () => {
        seconds++;
        action();
      }),
    );
    expect((await start()).error).toBeUndefined();
    expect(events.filter((event) => event.startsWith('Failed'))).toHaveLength(6);
    // The first silent request is given 30 seconds, the five after it 5 each: 30 + 25 = 55 ticks
    // for all six units.
    expect([versions(), seconds]).toEqual([all('1'), 30 + 5 * 5]);
    server.faults.clear();
    server.faults.set('audio/assets/audio/picture.bin', { silent: true });
    await start();
    expect(versions()).toEqual(['2', '1', '2', '2', '2', '2']);
  });

  it('does not let the game begin with bundles that do not fit together, and gets over it', async () => {
    publish('2');
    server.faults.set('common/common.version.manifest', { status: 500 });
    // ui has reached version 2 and takes icon-2 from common, which stayed at version 1 and holds
    // only icon-1.
    expect((await start()).error).toEqual(new HotUpdateBundleMismatchError('ui', 'common'));
    expect(events).not.toContain('AllComplete');
    server.faults.clear();
    const { host, error } = await start();
    expect([error, host.restarted]).toEqual([undefined, true]);
    // The main package was already fetched by the start that failed, so only its version manifest
    // is asked for; the restart comes now.
    expect(requested().filter((path) => path.startsWith('build-in/'))).toHaveLength(1);
    expect(versions()).toEqual(all('2'));
  });

  it.each([true, false])(
    'leaves each unit in one version, wherever the app is killed (known version: %s)',
    async (withManifests) => {
      installApp({ withManifests });
      publish('2');
      // An undisturbed run counts its writes, which gives the range from which the places to kill
      // the app are drawn.
      const { writes } = (await start()).host;
      // Fixed seeds draw the same places in each run, so a failure can be repeated.
      const random = new SeededBattleRandom(withManifests ? 1 : 2);
      for (let round = 0; round < 25; round++) {
        const place = random.nextIntInclusive(1, writes);
        installApp({ withManifests });
        publish('2');
        await start(place);
        const left = versions();
        // Whatever is left after the kill must be wholly old or wholly new; "mixed" would be kept
        // by the filter and fail here.
        expect(
          left.filter((version) => version !== '1' && version !== '2'),
          `killed at ${place}`,
        ).toEqual([]);
        expectNothingOutside();
        // Even rounds go on with the version that was cut off, odd ones with a newer one, so
        // half-done work has to be continued in one case and given up in the other.
        const next = round % 2 === 0 ? '2' : '3';
        publish(next);
        const { error } = await start();
        expect([error, versions()], `killed at ${place}`).toEqual([undefined, all(next)]);
      }
    },
  );
});
