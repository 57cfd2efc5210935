import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { strToU8, zipSync } from 'fflate';

/** Each is updated by itself. Everything else is the main package. */
const BUNDLES = ['audio', 'battle', 'common', 'config', 'ui'];
const MAIN = 'build-in';

const json = (value) => strToU8(JSON.stringify(value));
const md5 = (bytes) => createHash('md5').update(bytes).digest('hex');

/**
 * Everything that the content server offers of one version of a unit, by its address below the unit's root. `files`
 * have the same paths on the server and on the device. The version follows from the files unless it is given, so a
 * unit in which nothing has changed is not fetched again.
 *
 * @param {string} unit
 * @param {Readonly<Record<string, Uint8Array>>} files
 * @param {string} [version]
 */
export function packUnit(unit, files, version) {
  const assets = Object.fromEntries(
    Object.entries(files).map(([path, bytes]) => [path, { size: bytes.length, md5: md5(bytes) }]),
  );
  version ??= md5(json(assets));
  const manifest = json({ version, assets });
  // Under this name the client learns from the zip which version it has unpacked.
  const contents = { ...files, [`${unit}.project.manifest.zr`]: manifest };
  // The same files make the same zip, whenever it is packed: devices go on with half of one.
  const zip = zipSync(contents, { mtime: new Date(1980, 0, 1) });
  const unpacked = Object.values(contents).reduce((sum, { length }) => sum + length, 0);
  return new Map([
    ...Object.entries(files),
    [`${unit}.project.manifest`, manifest],
    [
      `${unit}.version.manifest`,
      json({ version, zip_file_bytes: zip.length, zip_uncompressed_bytes: unpacked }),
    ],
    [`${unit}.zip`, zip],
  ]);
}

/** Packs the built site for the native app: a folder for each unit, as the content server offers it. */
export function packRelease(site, out) {
  const units = new Map([MAIN, ...BUNDLES].map((unit) => [unit, {}]));
  for (const name of readdirSync(site, { recursive: true, encoding: 'utf8' }).sort()) {
    const file = join(site, name);
    if (statSync(file).isDirectory() || /\.(br|gz)$/.test(name)) continue;
    const path = name.replaceAll(sep, '/');
    const bundle = /^assets\/([^/]+)\//.exec(path)?.[1];
    units.get(BUNDLES.includes(bundle) ? bundle : MAIN)[path] = readFileSync(file);
  }
  rmSync(out, { recursive: true, force: true });
  for (const [unit, files] of units) {
    for (const [path, bytes] of packUnit(unit, files)) {
      const file = join(out, unit, path);
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, bytes);
    }
  }
}
