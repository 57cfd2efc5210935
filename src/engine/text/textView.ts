import { Matrix, type Texture } from 'pixi.js';
import { game } from '../core/game';
import { type Patch, packColor } from '../draw/patch';
import { Picture } from '../draw/picture';
import { type Glyph, glyphAtlas, type Strike } from './glyphAtlas';
import type { TextLayout, TextLine, TextStyle } from './textLayout';

/** A layout and where its upper left corner lies, y downwards. */
export interface PlacedText {
  readonly layout: TextLayout;
  readonly left: number;
  readonly top: number;
  /** Width in which the lines are aligned, and which share of what is left stands before them. */
  readonly width: number;
  readonly align: number;
  /** Length of the shadow below the outline. */
  readonly drop: number;
}

const inQuarters = (length: number) => Math.round(length * 4) / 4;
/** In pixels, for a size in design units. */
export const drawnSize = (size: number) => Math.max(1, inQuarters(size * game.pixelScale));
export const drawnOutline = (width: number, pixels: number) => inQuarters(width * pixels);

const LETTERS = 1;
/** White, as opaque as before. */
const withoutTint = (packed: number) => (packed | 0xffffff) >>> 0;

/** Draws text from the letters of the atlas. */
export class TextView extends Picture {
  #text: () => PlacedText | null;
  #patch: Patch | null = null;
  /** Those to which the layer that is being drawn may add, each with a page of letters of its own. */
  readonly #open: Patch[] = [];
  readonly #snapped = new Matrix();

  constructor(text: () => PlacedText | null) {
    super(() => this.#draw());
    this.#text = text;
  }

  /** Text that is neither turned nor scaled stands on whole pixels, where it is sharpest. */
  override get placement(): Matrix {
    const place = super.placement;
    if (place.b !== 0 || place.c !== 0 || Math.abs(place.a - 1) > 1e-3 || Math.abs(place.d - 1) > 1e-3) {
      return place;
    }
    const scale = game.pixelScale;
    const snapped = this.#snapped;
    snapped.a = place.a;
    snapped.d = place.d;
    snapped.tx = Math.round(place.tx * scale) / scale;
    snapped.ty = Math.round(place.ty * scale) / scale;
    return snapped;
  }

  #draw(): void {
    const text = this.#text();
    if (!text) return;
    this.#open.length = 0;
    // Shadows lie below all outlines, outlines below all letters, as if each were one piece.
    if (text.drop > 0) this.#stamp(text, 3, text.drop);
    this.#stamp(text, 2, 0);
    this.#stamp(text, LETTERS, 0);
  }

  /** `layers` are still to come: the last has the letters, those before it their outlines. */
  #stamp({ layout, left, top, width, align }: PlacedText, layers: number, lower: number): void {
    const pixels = game.pixelScale;
    // Only the uppermost patch lies above all of the layer before.
    if (this.#open.length > 1) this.#open.splice(0, this.#open.length - 1);
    this.#patch = this.#open[0] ?? null;
    for (const line of layout.lines) {
      const start = left + (width - line.width) * align;
      let ink: Ink | null = null;
      for (const { character, style, x } of line.glyphs) {
        if (ink?.style !== style) ink = inkFor(style, line, layers > LETTERS);
        const glyph = ink.strike?.glyph(character);
        if (!glyph) continue;
        const penX = Math.round((start + x) * pixels) / pixels;
        const penY = Math.ceil((top + line.middle + ink.baseline) * pixels - 0.501) / pixels + lower;
        this.#put(glyph, ink, penX, penY, layout.size * layers);
      }
    }
  }

  #put(glyph: Glyph, { color, scale }: Ink, penX: number, penY: number, expected: number): void {
    const { texture, colored, u0, v0, u1, v1 } = glyph;
    if (this.#patch?.texture !== texture) this.#patch = this.#patchFor(texture, expected);
    const i = this.#patch.add(colored ? withoutTint(color) : color);
    const { corners } = this.#patch;
    const x0 = penX + glyph.left * scale;
    const y0 = penY - glyph.top * scale;
    const x1 = x0 + glyph.width * scale;
    const y1 = y0 + glyph.height * scale;
    corners[i] = x0;
    corners[i + 1] = y0;
    corners[i + 2] = u0;
    corners[i + 3] = v0;
    corners[i + 4] = x1;
    corners[i + 5] = y0;
    corners[i + 6] = u1;
    corners[i + 7] = v0;
    corners[i + 8] = x1;
    corners[i + 9] = y1;
    corners[i + 10] = u1;
    corners[i + 11] = v1;
    corners[i + 12] = x0;
    corners[i + 13] = y1;
    corners[i + 14] = u0;
    corners[i + 15] = v1;
  }

  #patchFor(texture: Texture, expected: number): Patch {
    const open = this.#open.find((patch) => patch.texture === texture);
    if (open) return open;
    // Room for a few letters more, so that a number that grows takes no new room. Further pages have few letters.
    const patch = this.patch(texture, this.#open.length > 0 ? 0 : Math.ceil(expected / 4) * 4);
    this.#open.push(patch);
    return patch;
  }
}

/** How the letters of one style are drawn in one line. */
interface Ink {
  readonly style: TextStyle;
  /** Nothing where there is no outline to draw. */
  readonly strike: Strike | null;
  readonly color: number;
  /** From the pixels of the atlas to the text's units. */
  readonly scale: number;
  /** Below the middle of the line. */
  readonly baseline: number;
}

function inkFor(style: TextStyle, { fontSize }: TextLine, outlined: boolean): Ink {
  const { face, size, outlineWidth } = style;
  const pixels = drawnSize(size);
  const scale = size / pixels;
  const outline = outlined ? drawnOutline(outlineWidth, pixels / size) : 0;
  return {
    style,
    strike: outlined && !(outlineWidth > 0) ? null : glyphAtlas.strike(face, pixels, outline),
    color: packColor(outlined ? style.outlineColor : style.color),
    scale,
    // Whole ascents and descents, halves rounded up: a page of the browser sets its lines the same way.
    baseline: (Math.round(face.ascent * fontSize) - Math.round(face.descent * fontSize)) / 2,
  };
}
