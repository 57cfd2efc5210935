/*
 * Turns a screen's key into its prefab, or fetches many ahead of use. A request looks in the
 * bundle's cache first, then loads the bundle and the prefab in it, telling the share done on the
 * way. Preloading sends several workers down the same path and logs a failure instead of passing
 * it on. Disposal stops further steps but unloads nothing.
 */
import type { LoggerService } from '../core/logger';
import { assets, type Bundle, Prefab } from '../engine/assets';
import type { UIKey } from './viewTypes';

/** A screen in logs and errors. */
export const nameOf = (key: UIKey) => `${key.bundle}/${key.path}`;
const messageOf = (error: unknown) => (error instanceof Error ? error.message : error);

/** Loads the prefabs of screens. They stay in their bundles' caches; loads under way are shared there as well. */
export class ViewPrefabs {
  private disposed = false;

  constructor(
    private readonly logger: LoggerService | null,
    /** Told the share of a load that is done. */
    private readonly onProgress: (ratio: number) => void,
  ) {}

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
    // Disposal may come while the bundle loads; without this check the prefab would still be
    // requested afterwards.
    if (this.disposed) throw new Error('[ViewService] view loading cancelled');
    try {
      return await bundle.load(key.path, Prefab, (finished, total) => {
        if (total > 0 && !this.disposed) this.onProgress(finished / total);
      });
    } catch (error) {
      throw new Error(`[ViewService] failed to load prefab: ${nameOf(key)}; ${messageOf(error)}`);
    }
  }

  async preload(keys: readonly UIKey[], concurrency: number): Promise<void> {
    // The name decides what is a duplicate: keys a, b, a give two loads, in the order a, b.
    const wanted = [...new Map(keys.map((key) => [nameOf(key), key])).values()];
    if (this.disposed || wanted.length === 0) return;
    const startedAt = Date.now();
    let next = 0;
    let loaded = 0;
    const work = async () => {
      while (next < wanted.length && !this.disposed) {
        // No await lies between the test of `next` and its increment, so two workers cannot take
        // the same key.
        const key = wanted[next++]!;
        try {
          await this.load(key);
          loaded++;
        } catch (error) {
          this.logger?.warn('UIPerf', 'preload failed', { key: nameOf(key) }, error);
        }
      }
    };
    // A concurrency of 0 or NaN becomes 1, 2.7 becomes 2, and 8 for three screens becomes 3.
    const workers = Math.max(1, Math.min(Math.trunc(concurrency) || 1, wanted.length));
    await Promise.all(Array.from({ length: workers }, work));
    const elapsedMs = Date.now() - startedAt;
    this.logger?.info('UIPerf', 'preload complete', { loaded, total: wanted.length, elapsedMs });
  }

  dispose(): void {
    this.disposed = true;
  }
}
