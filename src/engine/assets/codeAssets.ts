import type { Node } from '../core/node';
import type { Asset, AssetType } from './asset';
import type { Bundle, Progress } from './bundle';
import { pagesWantedBy } from './page';
import { Prefab } from './prefab';

/** Makes an asset and reports each part that has arrived. */
export type CodeAsset<T extends Asset> = (bundle: Bundle, report: Progress) => T | Promise<T>;

const made = new Map<string, CodeAsset<Asset>>();
const keyOf = (bundle: string, path: string, kind: string) => `${bundle}:${kind}:${path}`;

/** How a module makes the asset at a path, if one does instead of a file. */
export function codeAssetAt<T extends Asset>(
  bundle: string,
  path: string,
  type: AssetType<T>,
): CodeAsset<T> | undefined {
  return made.get(keyOf(bundle, path, type.kind)) as CodeAsset<T> | undefined;
}

/** Puts an asset made by code at a path of a bundle. */
export function registerAsset<T extends Asset>(
  bundle: string,
  path: string,
  type: AssetType<T>,
  make: CodeAsset<T>,
): void {
  made.set(keyOf(bundle, path, type.kind), make);
}

/**
 * Puts a prefab at a path of a bundle. `build` makes the node tree anew for each instance and takes pictures by
 * `frame`. What must be loaded before that (skeletons, other prefabs, a module fetched on demand) comes from
 * `prepare`.
 */
export function registerPrefab(bundle: string, path: string, build: () => Node): void;
export function registerPrefab<P>(
  bundle: string,
  path: string,
  build: (parts: P) => Node,
  prepare: (bundle: Bundle) => Promise<P>,
): void;
export function registerPrefab<P>(
  bundle: string,
  path: string,
  build: (parts: P) => Node,
  prepare?: (bundle: Bundle) => Promise<P>,
): void {
  registerAsset(bundle, path, Prefab, async (home, report) => {
    const parts = (await prepare?.(home)) as P;
    const make = () => build(parts);
    const { result, pages } = pagesWantedBy(make);
    const prefab = new Prefab(make, '', result);
    let arrived = prepare ? 1 : 0;
    const total = arrived + pages.length;
    if (arrived < total) report(arrived, total);
    try {
      await Promise.all(pages.map((page) => page.load().then(() => report(++arrived, total))));
    } catch (error) {
      prefab.release();
      throw error;
    }
    return prefab;
  });
}
