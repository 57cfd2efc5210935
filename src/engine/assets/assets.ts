import { Generation } from '../../base/generation';
import { messageOf } from '../../base/messageOf';
import { AssetError } from './asset';
import { Bundle } from './bundle';
import type { BundleIndex } from './bundleIndex';
import { download } from './download';
import type { SpriteFrame } from './spriteFrame';

const EMPTY: BundleIndex = { pages: {}, entries: {} };

/** The bundles of the game. */
class Assets {
  /** Folder or address in which each bundle has a folder of its own. */
  root = `${import.meta.env?.BASE_URL ?? '/'}assets/`;
  /** File that leads to all others of a bundle. */
  index = 'index.json';
  readonly #bundles = new Map<string, Bundle>();
  readonly #loading = new Map<string, Promise<Bundle>>();
  readonly #removals = new Generation();

  /** The bundle if it is loaded already. */
  getBundle(name: string): Bundle | null {
    return this.#bundles.get(name) ?? null;
  }

  /** Calls that come while it is under way share one load; after a failure the next call tries again. */
  async loadBundle(name: string): Promise<Bundle> {
    const known = this.#bundles.get(name);
    if (known) return known;
    let loading = this.#loading.get(name);
    if (!loading) {
      loading = this.#load(name).finally(() => this.#loading.delete(name));
      this.#loading.set(name, loading);
    }
    return loading;
  }

  /** A bundle without files, or one whose index is at hand; its prefabs come from `registerPrefab`. */
  addBundle(name: string, index: BundleIndex = EMPTY): Bundle {
    const bundle = new Bundle(name, index, `${this.root}${name}/`);
    this.#bundles.set(name, bundle);
    return bundle;
  }

  /** Its files have changed: the next request reads the index anew. What was loaded before stays as it is. */
  removeBundle(name: string): void {
    this.#bundles.delete(name);
    this.#removals.next();
  }

  async #load(name: string): Promise<Bundle> {
    const isNewest = this.#removals.current();
    try {
      await Bundle.gate?.({ bundle: name, path: '', kind: 'bundle' });
      const file = await download(`${this.root}${name}/${this.index}`);
      const index = (await file.json()) as BundleIndex;
      return isNewest() ? this.addBundle(name, index) : await this.#load(name);
    } catch (error) {
      throw new AssetError(name, this.index, messageOf(error));
    }
  }
}

export const assets = new Assets();

/** A picture of a loaded bundle, at once, for code that builds a screen. See `Bundle.frame`. */
export function frame(bundle: string, path: string): SpriteFrame {
  const home = assets.getBundle(bundle);
  if (!home) throw new AssetError(bundle, path, 'the bundle is not loaded');
  return home.frame(path);
}
