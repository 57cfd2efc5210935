import { isFilledText, isNonNegativeInteger, isRecord } from '../../base/checks';
import type { NativeFiles } from './updateHost';

/** What the content server offers of a unit. Versions are only ever compared for equality. */
export interface HotUpdateVersionManifest {
  readonly version: string;
  readonly zip_file_bytes: number;
  readonly zip_uncompressed_bytes: number;
}

export enum ProjectManifestAssetUpdateState {
  /** Still to be fetched. */
  Idle,
  /** Fetched and found whole. */
  Suc,
}

export interface ManifestAsset {
  readonly size: number;
  readonly md5: string;
  /** Only in the copy that the client keeps of an update; an asset without it has not changed. */
  state?: ProjectManifestAssetUpdateState;
}

/** The files of one version of a unit, by their paths below its folder. */
export interface HotUpdateProjectManifest {
  readonly version: string;
  readonly assets: Readonly<Record<string, ManifestAsset>>;
}

/** Whether a path that came from outside stays below the folder it is joined to. */
export function staysInside(path: string): boolean {
  return !path.includes('\\') && path.split('/').every((part) => !['', '.', '..'].includes(part));
}

export function parseVersionManifest(text: string): HotUpdateVersionManifest {
  const { version, zip_file_bytes, zip_uncompressed_bytes } = parseObject(text);
  return {
    version: typeof version === 'string' ? version : '',
    zip_file_bytes: isNonNegativeInteger(zip_file_bytes) ? zip_file_bytes : 0,
    zip_uncompressed_bytes: isNonNegativeInteger(zip_uncompressed_bytes) ? zip_uncompressed_bytes : 0,
  };
}

/** What decides over versions is never one of a version's files: all units lie in one folder. */
const CONTROL_FILE = /\.(project|version)\.manifest/i;

/** Throws as well when a file would lie where it must not: such a manifest is refused whole. */
export function parseProjectManifest(text: string): HotUpdateProjectManifest {
  const { version, assets } = parseObject(text);
  if (!isRecord(assets)) throw new Error('no assets');
  for (const [key, asset] of Object.entries(assets)) {
    if (!staysInside(key) || CONTROL_FILE.test(key)) throw new Error(`unsafe path "${key}"`);
    if (!isRecord(asset) || !isNonNegativeInteger(asset.size) || !isFilledText(asset.md5)) {
      throw new Error(`no size or md5 for "${key}"`);
    }
  }
  return { version: typeof version === 'string' ? version : '', assets } as HotUpdateProjectManifest;
}

export function assetOf(manifest: HotUpdateProjectManifest, key: string): ManifestAsset | undefined {
  return Object.hasOwn(manifest.assets, key) ? manifest.assets[key] : undefined;
}

/** The paths whose files are new in a manifest, or other than in the one before. */
export function changedPaths(next: HotUpdateProjectManifest, before: HotUpdateProjectManifest): string[] {
  return Object.entries(next.assets)
    .filter(([key, { size, md5 }]) => {
      const known = assetOf(before, key);
      return known?.size !== size || known.md5 !== md5;
    })
    .map(([key]) => key);
}

/** Whether two manifests list the same files, whatever a device has noted about them. */
export function isSameList(one: HotUpdateProjectManifest, other: HotUpdateProjectManifest): boolean {
  return changedPaths(one, other).length === 0 && changedPaths(other, one).length === 0;
}

/** Whether the file at a path is the one that a manifest describes. */
export async function isWhole(
  files: NativeFiles,
  path: string,
  { size, md5 }: ManifestAsset,
): Promise<boolean> {
  return files.exists(path) && files.size(path) === size && (await files.md5(path)) === md5.toLowerCase();
}

function parseObject(text: string): Record<string, unknown> {
  const value: unknown = JSON.parse(text);
  if (!isRecord(value)) throw new Error('not an object');
  return value;
}
