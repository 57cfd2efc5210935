import type { Texture } from 'pixi.js';
import { Asset } from './asset';
import type { Page } from './page';

/** A picture as skeletons take it: one of its pixels is one unit of the skeleton. */
export class Texture2D extends Asset {
  static readonly kind = 'texture';

  readonly texture: Texture;
  readonly #page: Page | null;

  constructor(texture: Texture, name = '', page: Page | null = null) {
    super(name);
    this.texture = texture;
    this.#page = page;
    page?.addUser();
  }

  get width(): number {
    return this.texture.orig.width;
  }

  get height(): number {
    return this.texture.orig.height;
  }

  protected override release(): void {
    this.#page?.removeUser();
  }
}
