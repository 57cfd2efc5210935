/*
 * Fetches the prefab of a screen, from the bundle's cache when it is there, otherwise by loading
 * the bundle and then the prefab from it. Errors are rethrown with the bundle or the screen named.
 * After `dispose` no progress is reported and no new prefab load follows a bundle load, but a
 * prefab load already under way still resolves.
 */
import { messageOf } from '../../base/messageOf';
import type { LoggerService } from '../../core/logger';
import { preload } from '../../core/preload';
import { assets, type Bundle, Prefab } from '../../engine/assets';
import type { UIKey } from './viewTypes';

/** A screen in logs and errors. */
export const nameOf = (key: UIKey) => `${key.bundle}/${key.path}`;

/** Loads the prefabs of screens. They stay in their bundles' caches; loads under way are shared there as well. */
export class ViewPrefabs {
  private disposed = false;

  constructor(
    private readonly logger: LoggerService | null,
    /** Told the share of a load that is done. */
    private readonly onProgress: (ratio: number) => void,
  ) {}

  /**
   * Null when the bundle is not loaded or does not hold the prefab yet; starts no load.
   */
  cached(key: UIKey): Prefab | null {
    return assets.getBundle(key.bundle)?.get(key.path, Prefab) ?? null;
  }

  async load(key: UIKey): Promise<Prefab> {
    const cached = this.cached(key);
    if (cached) return cached;
    let bundle: Bundle;
    try {
      bundle = await assets.loadBundle(key.bundle);
    } catch (error) {
      throw new Error(`[ViewService] failed to load bundle: ${key.bundle}; ${messageOf(error)}`);
    }
    // `dispose` may have come while the bundle was loading.
    if (this.disposed) throw new Error('[ViewService] view loading cancelled');
    try {
      return await bundle.load(key.path, Prefab, (finished, total) => {
        // With a total of 0 the share would be no number.
        if (total > 0 && !this.disposed) this.onProgress(finished / total);
      });
    } catch (error) {
      throw new Error(`[ViewService] failed to load prefab: ${nameOf(key)}; ${messageOf(error)}`);
    }
  }

  preload(keys: readonly UIKey[], concurrency: number): Promise<void> {
    // Keyed by name, so two `UIKey` objects with the same bundle and path cause one load. Going
    // through `load`, preloading reports progress too.
    return preload(new Map(keys.map((key) => [nameOf(key), key])), (key) => this.load(key), {
      concurrency,
      tag: 'UIPerf',
      label: 'key',
      logger: this.logger,
      stopped: () => this.disposed,
    });
  }

  dispose(): void {
    this.disposed = true;
  }
}
