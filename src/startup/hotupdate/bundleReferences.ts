import { isRecord } from '../../base/checks';
import { BundleName } from '../../core/config/constants';

/** The bundles of the main package, then those that are updated one by one. */
const BUNDLES = [
  'main',
  BundleName.Resources,
  BundleName.Audio,
  BundleName.Battle,
  BundleName.Common,
  BundleName.Config,
  BundleName.UI,
];

/** What a bundle holds, and what it takes from others. */
interface BundleContents {
  readonly uuids: readonly unknown[];
  readonly deps: readonly unknown[];
  /** Pairs: an asset, then the place in `deps` of the bundle that holds it. */
  readonly redirect: readonly unknown[];
}

/** The bundles on the device do not fit together: one was updated and another, which it needs, was not. */
export class HotUpdateBundleMismatchError extends Error {
  constructor(bundle: string, dependency?: string) {
    super(
      dependency === undefined
        ? `Invalid bundle index: ${bundle}`
        : `Broken bundle reference: ${bundle} -> ${dependency}`,
    );
    this.name = 'HotUpdateBundleMismatchError';
  }
}

/** Throws unless every asset that a bundle takes from another is there. Each index is read once. */
export function checkBundleReferences(readIndex: (bundle: string) => string): void {
  const known = new Map<string, BundleContents>();
  const contentsOf = (bundle: string): BundleContents => {
    const contents = known.get(bundle) ?? parseIndex(bundle, readIndex);
    known.set(bundle, contents);
    return contents;
  };
  for (const bundle of BUNDLES) {
    const { uuids, deps, redirect } = contentsOf(bundle);
    for (let i = 0; i < redirect.length; i += 2) {
      const asset = resolveAsset(redirect[i], uuids);
      const dependency = deps[redirect[i + 1] as number];
      const found =
        asset !== '' && typeof dependency === 'string' && contentsOf(dependency).uuids.includes(asset);
      if (!found) throw new HotUpdateBundleMismatchError(bundle, String(dependency));
    }
  }
}

function parseIndex(bundle: string, readIndex: (bundle: string) => string): BundleContents {
  try {
    const index: unknown = JSON.parse(readIndex(bundle));
    if (isRecord(index) && [index.uuids, index.deps, index.redirect].every(Array.isArray)) {
      return index as unknown as BundleContents;
    }
  } catch {
    // Missing or broken, which is the same here.
  }
  throw new HotUpdateBundleMismatchError(bundle);
}

/** A place in the list of the bundle's own assets, or an asset by its id. */
function resolveAsset(reference: unknown, uuids: readonly unknown[]): string {
  const isPlace = typeof reference === 'number' || (typeof reference === 'string' && /^\d+$/.test(reference));
  const asset = isPlace ? uuids[Number(reference)] : reference;
  return typeof asset === 'string' ? asset : '';
}
