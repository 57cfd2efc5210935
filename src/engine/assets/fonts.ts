import type { Bundle } from './bundle';
import { FontAsset } from './plainAssets';

/**
 * Loads the fonts of a bundle, which texts need before they are drawn. Those below "late" follow by themselves:
 * they hold rare characters, and texts are drawn again when they arrive.
 */
export async function loadFonts(bundle: Bundle): Promise<void> {
  const load = (folder: string) =>
    Promise.all(bundle.list(folder, FontAsset).map((path) => bundle.load(path, FontAsset)));
  await load('font');
  load('late/font').catch(() => {
    // The system's own font draws those characters meanwhile; the next start tries again.
  });
}
