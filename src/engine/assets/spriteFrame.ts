import { BufferImageSource, Rectangle, Texture } from 'pixi.js';
import { Asset } from './asset';
import type { Page } from './page';

/** Widths of the edges that keep their size when a picture is stretched, in design units. */
export interface Borders {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** A picture, or a part of one, as sprites show it. Sizes are design units, known before the pixels arrive. */
export class SpriteFrame extends Asset {
  static readonly kind = 'frame';

  readonly texture: Texture;
  readonly borders: Borders | null;
  /** The picture was made for this frame alone and ends with it. */
  readonly #ownsSource: boolean;
  #page: Page | null = null;

  constructor(texture: Texture, borders: Borders | null = null, ownsSource = false) {
    super();
    this.texture = texture;
    this.borders = borders;
    this.#ownsSource = ownsSource;
  }

  /** For bundles: a frame whose pixels come and go with a page. */
  static onPage(page: Page, texture: Texture, borders: Borders | null): SpriteFrame {
    const frame = new SpriteFrame(texture, borders);
    frame.#page = page;
    page.addUser();
    return frame;
  }

  /** A frame over a picture made of bytes: red, green, blue and opacity of each pixel, rows from the top. */
  static fromPixels(width: number, height: number, pixels: Uint8Array | readonly number[]): SpriteFrame {
    const source = new BufferImageSource({
      resource: pixels instanceof Uint8Array ? pixels : Uint8Array.from(pixels),
      width,
      height,
      alphaMode: 'premultiply-alpha-on-upload',
    });
    return new SpriteFrame(new Texture({ source }), null, true);
  }

  get width(): number {
    return this.texture.orig.width;
  }

  get height(): number {
    return this.texture.orig.height;
  }

  override get isValid(): boolean {
    return super.isValid && !this.texture.destroyed;
  }

  /** A part of this picture, counted from its upper left corner. */
  cut(x: number, y: number, width: number, height: number, borders: Borders | null = null): SpriteFrame {
    const { frame, source } = this.texture;
    const part = new Rectangle(frame.x + x, frame.y + y, width, height);
    return new SpriteFrame(new Texture({ source, frame: part }), borders);
  }

  /** Ends a frame that was made at run time; the picture itself stays for the others that show it. */
  destroy(): void {
    if (!this.texture.destroyed) this.texture.destroy(this.#ownsSource);
  }

  protected override release(): void {
    this.#page?.removeUser();
  }
}
