import { createHash } from 'node:crypto';
import { strToU8, type Zippable, zipSync } from 'fflate';

/** The files of an update unit by their paths, which are the same on the server and on the device. */
export type UnitFiles = Readonly<Record<string, Uint8Array>>;

/** What the client reads of a bundle's index to see whether bundles fit together. */
export interface BundleReferences {
  /** Assets that the bundle holds. */
  readonly uuids?: readonly string[];
  /** Bundles that it takes assets from. */
  readonly deps?: readonly string[];
  /** Pairs: an asset, then the place in `deps` of the bundle that holds it. */
  readonly redirect?: readonly (string | number)[];
}

export function bundleIndex({ uuids = [], deps = [], redirect = [] }: BundleReferences): Uint8Array {
  return json({ uuids, deps, redirect });
}

/** Everything that the content server offers of one version of a unit, by its address below the unit's root. */
export function packUnit(unit: string, version: string, files: UnitFiles): Map<string, Uint8Array> {
  const assets = Object.fromEntries(
    Object.entries(files).map(([path, bytes]) => [path, { size: bytes.length, md5: md5(bytes) }]),
  );
  const manifest = json({ version, assets });
  // Under this name the client learns from the zip which version it has unpacked.
  const contents: Zippable = { ...files, [`${unit}.project.manifest.zr`]: manifest };
  const zip = zipSync(contents);
  const unpacked = Object.values(files).reduce((sum, { length }) => sum + length, manifest.length);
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

const json = (value: unknown): Uint8Array => strToU8(JSON.stringify(value));
const md5 = (bytes: Uint8Array): string => createHash('md5').update(bytes).digest('hex');
