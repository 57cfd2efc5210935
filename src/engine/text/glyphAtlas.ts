import { ExtensionType, extensions, type GlTexture, type Renderer, Texture, TextureSource } from 'pixi.js';
import type { Face } from './face';

/** A letter drawn once in white, tinted wherever it is used. Lengths are pixels of the atlas. */
export interface Glyph {
  readonly texture: Texture;
  /** Such as an emoji, which keeps its own colours. */
  readonly colored: boolean;
  /** Its place in the texture, as shares of it. */
  readonly u0: number;
  readonly v0: number;
  readonly u1: number;
  readonly v1: number;
  readonly width: number;
  readonly height: number;
  /** From the pen to the picture's left edge, and from the baseline up to its top. */
  readonly left: number;
  readonly top: number;
}

const PAGE = 1024;
const LEAST_ROOM = 8;
const EMOJI = /\p{Emoji_Presentation}|\ufe0f/u;

/** A row of pictures of about the same height, filled from the left. */
interface Shelf {
  readonly y: number;
  readonly height: number;
  /** Where the next picture begins. */
  x: number;
  /** Up to where it lies in graphics memory. */
  sent: number;
}

class GlyphPage {
  readonly texture: Texture;
  readonly context: CanvasRenderingContext2D;
  readonly #source: TextureSource<HTMLCanvasElement>;
  #shelves: Shelf[] = [];
  #bottom = 0;
  #grown = false;

  constructor(readonly colored: boolean) {
    const canvas = document.createElement('canvas');
    canvas.width = PAGE;
    canvas.height = PAGE;
    // Parts of it are read for each upload, which is slow from graphics memory.
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
    this.context.fillStyle = '#ffffff';
    this.context.strokeStyle = '#ffffff';
    this.context.lineJoin = 'round';
    this.#source = new TextureSource({ resource: canvas, label: 'glyphs', autoGarbageCollect: false });
    this.#source.uploadMethodId = 'glyphs';
    pagesBySource.set(this.#source, this);
    this.texture = new Texture({ source: this.#source });
  }

  reserve(width: number, height: number): { x: number; y: number } | null {
    let shelf = this.#shelves.find(
      (one) => one.height >= height && one.height <= height * 1.3 + 2 && one.x + width <= PAGE,
    );
    if (!shelf) {
      const room = Math.ceil(height / 4) * 4;
      if (this.#bottom + room > PAGE || width > PAGE) return null;
      shelf = { y: this.#bottom, height: room, x: 0, sent: 0 };
      this.#bottom += room;
      this.#shelves.push(shelf);
    }
    const place = { x: shelf.x, y: shelf.y };
    shelf.x += width;
    this.#grown = true;
    return place;
  }

  /** Less than a quarter is left. */
  get scarce(): boolean {
    return this.#bottom > PAGE * 0.75;
  }

  flush(): void {
    if (this.#grown) this.#source.update();
  }

  send(renderer: Renderer): void {
    if (this.#grown) renderer.texture.initSource(this.#source);
    this.flush();
  }

  /** What came since the last time, row by row: new letters lie far apart, and what is between them is known. */
  *takeNew(): Generator<{ x: number; y: number; pixels: ImageData }> {
    this.#grown = false;
    for (const shelf of this.#shelves) {
      const { x, y, height, sent } = shelf;
      if (sent === x) continue;
      shelf.sent = x;
      yield { x: sent, y, pixels: this.context.getImageData(sent, y, x - sent, height) };
    }
  }

  /** Graphics memory has nothing of the page yet, or lost it. */
  forgetSent(): void {
    for (const shelf of this.#shelves) shelf.sent = 0;
  }

  destroy(): void {
    this.texture.destroy(true);
  }
}

const pagesBySource = new WeakMap<TextureSource, GlyphPage>();

/** Sends only the letters that are new to the graphics memory. */
const uploader = {
  id: 'glyphs',
  upload(source: TextureSource, texture: GlTexture, gl: WebGL2RenderingContext): void {
    const page = pagesBySource.get(source)!;
    const { target, type } = texture;
    // White letters need one shade and their opacity: half as much memory as four channels.
    const format = page.colored ? gl.RGBA : gl.LUMINANCE_ALPHA;
    if (texture.width !== PAGE) {
      page.forgetSent();
      gl.texImage2D(target, 0, format, PAGE, PAGE, 0, format, type, null);
      texture.width = PAGE;
      texture.height = PAGE;
    }
    for (const { x, y, pixels } of page.takeNew()) {
      gl.texSubImage2D(target, 0, x, y, format, type, pixels);
    }
  },
};

extensions.add({ type: ExtensionType.TextureUploaderWebGL, name: 'glyphs', ref: uploader });

/** The letters of one face in one size, with an outline or without. */
export class Strike {
  readonly #glyphs = new Map<string, Glyph | null>();

  constructor(
    readonly face: Face,
    readonly size: number,
    readonly outline: number,
    private readonly draw: (character: string) => Glyph | null,
  ) {}

  get characters(): string {
    return [...this.#glyphs.keys()].join('');
  }

  /** A letter without a picture, such as a space, gives none. */
  glyph(character: string): Glyph | null {
    let glyph = this.#glyphs.get(character);
    if (glyph === undefined) {
      glyph = this.draw(character);
      this.#glyphs.set(character, glyph);
    }
    return glyph;
  }
}

/** All letters on the screen, in the sizes in which they are shown. */
class GlyphAtlas {
  /** Grows when everything drawn so far has become useless. */
  epoch = 0;
  #room = LEAST_ROOM;
  #pages: GlyphPage[] = [];
  #strikes = new Map<Face, Map<number, Strike>>();

  /** `size` and `outline` in pixels, in steps of a quarter. */
  strike(face: Face, size: number, outline: number): Strike {
    let ofFace = this.#strikes.get(face);
    if (!ofFace) {
      ofFace = new Map();
      this.#strikes.set(face, ofFace);
    }
    const key = size * 4096 + outline * 4;
    let strike = ofFace.get(key);
    if (!strike) {
      strike = new Strike(face, size, outline, (character) => this.#draw(face, character, size, outline));
      ofFace.set(key, strike);
    }
    return strike;
  }

  /** Brings new letters to graphics memory before any picture needs them. */
  send(renderer: Renderer): void {
    for (const page of this.#pages) page.send(renderer);
  }

  /** Everything that was drawn so far. */
  get strikes(): readonly Strike[] {
    return [...this.#strikes.values()].flatMap((ofFace) => [...ofFace.values()]);
  }

  flush(): void {
    for (const page of this.#pages) page.flush();
  }

  /** The first letter on a new page takes longer than a frame: where the last one is nearly full, it comes ahead. */
  keepRoom(): void {
    if (!this.#newestPage(false)?.scarce) return;
    const { context } = this.#addPage(false);
    context.fillText('.', -PAGE, 0);
    context.strokeText('.', -PAGE, 0);
  }

  /** So many letters in so many sizes that it is better to begin again with those in use. */
  get full(): boolean {
    return this.#pages.length > this.#room;
  }

  /** For a moment when the atlas holds nothing but what is in use. */
  makeRoom(): void {
    this.#room = Math.max(LEAST_ROOM, this.#pages.length * 2);
  }

  clear(): void {
    this.epoch++;
    this.#strikes.clear();
    for (const page of this.#pages) page.destroy();
    this.#pages = [];
  }

  #draw(face: Face, character: string, size: number, outline: number): Glyph | null {
    // Outlines have one colour, whatever they are around.
    const colored = outline === 0 && EMOJI.test(character);
    const first = this.#newestPage(colored) ?? this.#addPage(colored);
    first.context.font = face.css(size);
    const box = first.context.measureText(character);
    if (box.actualBoundingBoxRight + box.actualBoundingBoxLeft <= 0) return null;
    // One more pixel on each side keeps neighbours out when the letter is drawn between pixels.
    const edge = outline + 1;
    const left = Math.floor(-box.actualBoundingBoxLeft - edge);
    const top = Math.ceil(box.actualBoundingBoxAscent + edge);
    const width = Math.ceil(box.actualBoundingBoxRight + edge) - left + 1;
    const height = Math.ceil(box.actualBoundingBoxDescent + edge) + top + 1;
    let page = first;
    let place = page.reserve(width, height);
    if (!place) {
      page = this.#addPage(colored);
      place = page.reserve(width, height);
      if (!place) return null;
    }
    const { context } = page;
    context.font = face.css(size);
    if (outline > 0) {
      context.lineWidth = outline * 2;
      context.strokeText(character, place.x - left, place.y + top);
    }
    context.fillText(character, place.x - left, place.y + top);
    return {
      texture: page.texture,
      colored,
      u0: place.x / PAGE,
      v0: place.y / PAGE,
      u1: (place.x + width) / PAGE,
      v1: (place.y + height) / PAGE,
      width,
      height,
      left,
      top,
    };
  }

  #newestPage(colored: boolean): GlyphPage | undefined {
    return this.#pages.findLast((page) => page.colored === colored);
  }

  #addPage(colored: boolean): GlyphPage {
    const page = new GlyphPage(colored);
    this.#pages.push(page);
    return page;
  }
}

export const glyphAtlas = new GlyphAtlas();
