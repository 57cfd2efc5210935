import type { Bundle } from './bundle';
import { FontAsset } from './plainAssets';

/** Loads the fonts of a bundle, which texts need before they are drawn. */
export async function loadFonts(bundle: Bundle): Promise<void> {
  await Promise.all(bundle.list('font', FontAsset).map((path) => bundle.load(path, FontAsset)));
}
