import { messageOf } from '../../base/messageOf';
import { takesSmallPictures } from '../core/screen';
import { type Asset, AssetError, type AssetType } from './asset';
import type { BundleIndex } from './bundleIndex';
import { codeAssetAt } from './codeAssets';
import { download } from './download';
import { Page } from './page';
import { makeFrame, readerOf } from './readers';
import { SpriteFrame } from './spriteFrame';

export type Progress = (finished: number, total: number) => void;

export interface AssetRequest {
  readonly bundle: string;
  readonly path: string;
  readonly kind: string;
}

/**
 * Asked before each load. What it returns holds the load back until it is settled; a rejection fails it. Tests
 * use it to complete loads in an order of their own.
 */
export type LoadGate = (request: AssetRequest) => Promise<void> | void;

interface Slot {
  asset: Asset | null;
  loading: Promise<Asset> | null;
  /** Those who wait and want to know how far it is. */
  readonly watchers: Set<Progress>;
}

/** Paths may begin with a slash, and name a picture's frame or texture as its child. */
function plain(path: string): string {
  return path.replace(/^\//, '').replace(/\/(spriteFrame|texture)$/, '');
}

/** Assets by path. Each is loaded once and shared; `get` and `load` answer with the same object. */
export class Bundle {
  static gate: LoadGate | null = null;

  readonly name: string;
  readonly #index: BundleIndex;
  readonly #root: string;
  readonly #slots = new Map<string, Slot>();
  readonly #pages = new Map<string, Page>();
  readonly #frames = new Map<string, SpriteFrame>();

  constructor(name: string, index: BundleIndex, root: string) {
    this.name = name;
    this.#index = index;
    this.#root = root;
  }

  /** Whether the path holds an asset of that type, loaded or not. */
  exists<T extends Asset>(path: string, type: AssetType<T>): boolean {
    const key = plain(path);
    if (codeAssetAt(this.name, key, type)) return true;
    const reader = readerOf(type);
    return reader !== undefined && this.#index.entries[key]?.[reader.from] !== undefined;
  }

  /** The asset if it is loaded already. */
  get<T extends Asset>(path: string, type: AssetType<T>): T | null {
    return (this.#slots.get(`${type.kind}:${plain(path)}`)?.asset as T | undefined) ?? null;
  }

  /** Rejects with an `AssetError`; the next call tries again. */
  async load<T extends Asset>(path: string, type: AssetType<T>, onProgress?: Progress): Promise<T> {
    const key = `${type.kind}:${plain(path)}`;
    let slot = this.#slots.get(key);
    if (!slot) {
      slot = { asset: null, loading: null, watchers: new Set() };
      this.#slots.set(key, slot);
    }
    if (slot.asset) {
      onProgress?.(1, 1);
      return slot.asset as T;
    }
    slot.loading ??= this.#loadInto(slot, key, plain(path), type);
    if (!onProgress) return (await slot.loading) as T;
    onProgress(0, 1);
    slot.watchers.add(onProgress);
    const asset = (await slot.loading.finally(() => slot.watchers.delete(onProgress))) as T;
    onProgress(1, 1);
    return asset;
  }

  /**
   * A picture at once, with its size, for code that builds a screen; the pixels follow. Loading a prefab waits
   * for all pictures that its tree asked for in this way.
   */
  frame(path: string): SpriteFrame {
    const key = plain(path);
    let frame = this.#frames.get(key);
    const entry = this.#index.entries[key]?.picture;
    if (!entry) throw new AssetError(this.name, key, 'no such picture');
    if (!frame) {
      frame = makeFrame(this, entry);
      frame.adopt(this.name, key, () => {
        this.#frames.delete(key);
        this.#slots.delete(`${SpriteFrame.kind}:${key}`);
      });
      this.#frames.set(key, frame);
    }
    this.page(entry.page).want();
    return frame;
  }

  /** Paths of a type below a folder, in the order of the index. */
  list(folder: string, type: AssetType<Asset>): string[] {
    const from = readerOf(type)?.from;
    if (!from) return [];
    const start = `${plain(folder)}/`;
    return Object.keys(this.#index.entries).filter(
      (path) => path.startsWith(start) && this.#index.entries[path]![from] !== undefined,
    );
  }

  // ---- for readers ----

  url(file: string): string {
    return `${this.#root}${file}`;
  }

  fetch(file: string): Promise<Response> {
    return download(this.url(file));
  }

  page(file: string): Page {
    const known = this.#pages.get(file);
    if (known) return known;
    const entry = this.#index.pages[file];
    if (!entry) throw new Error(`page ${file} is not in the index`);
    const small = takesSmallPictures() ? entry.small : undefined;
    const page: Page = new Page(this.url(small ?? file), entry, small ? 1 : entry.scale, () => {
      if (this.#pages.get(file) === page) this.#pages.delete(file);
    });
    this.#pages.set(file, page);
    return page;
  }

  async #loadInto<T extends Asset>(
    slot: Slot,
    key: string,
    path: string,
    type: AssetType<T>,
  ): Promise<Asset> {
    try {
      await Bundle.gate?.({ bundle: this.name, path, kind: type.kind });
      const asset = await this.#make(path, type, (finished, total) => {
        for (const watcher of [...slot.watchers]) watcher(finished, total);
      });
      // A frame was adopted when it was made.
      if (!asset.path) asset.adopt(this.name, path, () => this.#slots.delete(key));
      slot.asset = asset;
      return asset;
    } catch (error) {
      if (error instanceof AssetError && error.path === path) throw error;
      throw new AssetError(this.name, path, messageOf(error));
    } finally {
      slot.loading = null;
    }
  }

  async #make<T extends Asset>(path: string, type: AssetType<T>, report: Progress): Promise<Asset> {
    const made = codeAssetAt(this.name, path, type);
    if (made) return made(this, report);
    const reader = readerOf(type);
    const entry = reader && this.#index.entries[path]?.[reader.from];
    if (!entry) throw new Error(`no such ${type.kind}`);
    return reader.read(this, entry, path);
  }
}
