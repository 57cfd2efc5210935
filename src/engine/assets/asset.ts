/** A class of assets, as bundles take it: `bundle.load(path, SpriteFrame)`. */
export interface AssetType<T extends Asset> {
  readonly prototype: T;
  /** Tells assets of one path apart: a picture may be taken as a frame and as a texture. */
  readonly kind: string;
}

/**
 * Something that bundles load and share. Whoever holds one takes a reference and gives it back; when the last
 * one is given back the asset leaves its bundle's cache. One that nobody ever took stays there.
 */
export abstract class Asset {
  /** Last part of the path, or whatever the maker of an asset without a path chose. */
  name: string;
  /** Bundle and path it was loaded from; empty for one made at run time. */
  bundle = '';
  path = '';

  #references = 0;
  #released = false;
  #onUnused: (() => void) | null = null;

  constructor(name = '') {
    this.name = name;
  }

  get refCount(): number {
    return this.#references;
  }

  /** False once the last reference was given back. */
  get isValid(): boolean {
    return !this.#released;
  }

  addRef(): this {
    this.#references++;
    return this;
  }

  decRef(): void {
    if (this.#references === 0) return;
    this.#references--;
    if (this.#references > 0 || this.#released) return;
    this.#released = true;
    this.#onUnused?.();
    this.release();
  }

  /** For bundles: where the asset lives, and what to do when its last reference is gone. */
  adopt(bundle: string, path: string, onUnused: () => void): void {
    this.bundle = bundle;
    this.path = path;
    this.name ||= path.slice(path.lastIndexOf('/') + 1);
    this.#onUnused = onUnused;
  }

  /** Frees what the asset holds. What still shows it must go on working. */
  protected release(): void {}
}

const atHand = new Map<string, readonly Asset[]>();

/** Holds assets that will most likely be shown soon, in place of those that were held for the same purpose before. */
export function keepAtHand(purpose: string, assets: readonly Asset[]): void {
  const former = atHand.get(purpose) ?? [];
  atHand.set(
    purpose,
    assets.map((asset) => asset.addRef()),
  );
  for (const asset of former) asset.decRef();
}

export class AssetError extends Error {
  constructor(
    readonly bundle: string,
    readonly path: string,
    readonly reason: string,
  ) {
    super(`Asset "${path}" of bundle "${bundle}" could not be loaded: ${reason}`);
    this.name = 'AssetError';
  }
}
