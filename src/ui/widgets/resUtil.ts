import { type Asset, type AssetType, assets } from '../../engine/assets';

/** An asset of any bundle, which is loaded first if need be. Who keeps the asset takes a reference of its own. */
export async function loadBundleRes<T extends Asset>(
  bundleName: string,
  path: string,
  type: AssetType<T>,
): Promise<T> {
  const bundle = await assets.loadBundle(bundleName);
  return bundle.load(path, type);
}

export function loadResource<T extends Asset>(path: string, type: AssetType<T>): Promise<T> {
  return loadBundleRes('resources', path, type);
}
