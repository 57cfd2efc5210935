import { TextureSource } from 'pixi.js';
import { settle } from '../../base/settle';
import { shared } from '../../base/shared';
import { game } from '../core/game';
import type { PageEntry } from './bundleIndex';
import { download } from './download';

/**
 * Pixels that have arrived and are not in graphics memory yet. They go there one page a frame: all at once, or at
 * the moment in which they are first drawn, the game would stumble.
 */
const arrived = new Set<TextureSource>();

function uploadNext(): void {
  const [source] = arrived;
  if (!source) return;
  arrived.delete(source);
  game.renderer.texture.initSource(source);
}

game.events.on('after-draw', uploadNext);

/** For the end of a loading screen: sends what has arrived without waiting for frames, yet holds none up for long. */
export async function uploadPictures(): Promise<void> {
  while (arrived.size > 0) {
    uploadNext();
    await settle();
  }
}

let watched: Set<Page> | null = null;

/** Runs `build` and tells which pages its pictures still wait for. */
export function pagesWantedBy<T>(build: () => T): { result: T; pages: Page[] } {
  const outer = watched;
  const own = new Set<Page>();
  watched = own;
  try {
    return { result: build(), pages: [...own] };
  } finally {
    watched = outer;
    if (outer) for (const page of own) outer.add(page);
  }
}

/**
 * One picture file. Its texture exists from the beginning, empty, so that frames on it have their sizes at
 * once; the pixels follow.
 */
export class Page {
  readonly source: TextureSource;
  readonly url: string;
  /** Pixels of its entry for one design unit; those of the file may be fewer. */
  readonly scale: number;
  readonly #onUnused: () => void;
  #loaded = false;
  readonly #fetchOnce = shared(() => this.#fetch());
  #users = 0;

  constructor(url: string, entry: PageEntry, resolution: number, onUnused: () => void) {
    this.url = url;
    this.scale = entry.scale;
    this.#onUnused = onUnused;
    this.source = new TextureSource({
      label: url,
      width: entry.width / entry.scale,
      height: entry.height / entry.scale,
      resolution,
      autoGenerateMipmaps: entry.mipmaps ?? false,
      mipmapFilter: 'linear',
      // A part that is squeezed in one direction only stays sharp in the other.
      maxAnisotropy: entry.mipmaps ? 4 : 1,
      autoGarbageCollect: true,
    });
  }

  /** Fetches the pixels; after a failure the next call tries again. */
  load(): Promise<void> {
    return this.#loaded ? Promise.resolve() : this.#fetchOnce();
  }

  /** A frame on this page came into use before its pixels were there. */
  want(): void {
    if (this.#loaded) return;
    watched?.add(this);
    // Whoever waits for the page hears of a failure; the early start only saves time.
    this.load().catch(() => {});
  }

  addUser(): void {
    this.#users++;
  }

  /** Without users the page is forgotten. What still shows it keeps its pixels and brings them back. */
  removeUser(): void {
    this.#users--;
    if (this.#users > 0) return;
    arrived.delete(this.source);
    this.source.unload();
    this.#onUnused();
  }

  /** Keeps the page in use while its pixels are on the way, then makes something of it. */
  async loadFor<T>(make: () => T): Promise<T> {
    this.addUser();
    try {
      await this.load();
      return make();
    } finally {
      this.removeUser();
    }
  }

  async #fetch(): Promise<void> {
    const file = await download(this.url);
    const bitmap = await createImageBitmap(await file.blob());
    this.source.uploadMethodId = 'image';
    this.source.resource = bitmap;
    this.source.update();
    this.#loaded = true;
    if (this.#users > 0) arrived.add(this.source);
  }
}
