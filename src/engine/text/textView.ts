import { Matrix, type Texture } from 'pixi.js';
import { game } from '../core/game';
import type { Color } from '../draw/color';
import { quadIndices } from '../draw/patch';
import { PatchView } from '../draw/patchView';
import { type Glyph, glyphAtlas } from './glyphAtlas';
import type { TextLayout } from './textLayout';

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

interface Stamp {
  readonly glyph: Glyph;
  readonly x: number;
  readonly y: number;
  readonly scale: number;
}

interface Layer {
  readonly texture: Texture;
  readonly color: Color;
  readonly stamps: Stamp[];
}

/** Draws text from the letters of the atlas. */
export class TextView extends PatchView {
  #text: () => PlacedText | null;
  readonly #snapped = new Matrix();

  constructor(text: () => PlacedText | null) {
    super(() => this.#draw());
    this.#text = text;
  }

  /** Text that is neither turned nor scaled stands on whole pixels, where it is sharpest. */
  override get placement(): Matrix {
    const place = this.groupTransform;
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
    const pixels = game.pixelScale;
    const { layout, left, top, width, align, drop } = text;
    // Shadows lie below all outlines, outlines below all letters, as if each were one piece.
    const shadows: Layer[] = [];
    const outlines: Layer[] = [];
    const letters: Layer[] = [];
    for (const line of layout.lines) {
      const start = left + (width - line.width) * align;
      const middle = top + line.middle;
      for (const { character, style, x } of line.glyphs) {
        const { face, size, outlineWidth } = style;
        // Whole ascents and descents, halves rounded up: a page of the browser sets its lines the same way.
        const baseline =
          middle + (Math.round(face.ascent * line.fontSize) - Math.round(face.descent * line.fontSize)) / 2;
        const drawnSize = Math.max(1, Math.round(size * pixels * 4) / 4);
        const scale = size / drawnSize;
        const penX = Math.round((start + x) * pixels) / pixels;
        const penY = Math.ceil(baseline * pixels - 0.501) / pixels;
        if (outlineWidth > 0) {
          const outline = Math.round((outlineWidth / scale) * 4) / 4;
          const glyph = glyphAtlas.glyph(face, character, drawnSize, outline);
          if (glyph) {
            put(outlines, glyph, style.outlineColor, penX, penY, scale);
            if (drop > 0) put(shadows, glyph, style.outlineColor, penX, penY + drop, scale);
          }
        }
        const glyph = glyphAtlas.glyph(face, character, drawnSize, 0);
        if (glyph) put(letters, glyph, style.color, penX, penY, scale);
      }
    }
    for (const layers of [shadows, outlines, letters]) {
      for (const layer of layers) this.#stamp(layer);
    }
    glyphAtlas.flush();
  }

  #stamp({ texture, color, stamps }: Layer): void {
    // Room for a few letters more, so that a number that grows does not rebuild the whole drawing.
    const room = Math.ceil(stamps.length / 4) * 4;
    const patch = this.add(texture, color, room * 4, quadIndices(room), room * 6);
    const { positions, uvs } = patch;
    const { width: pageWidth, height: pageHeight } = texture.source;
    let i = 0;
    for (const { glyph, x, y, scale } of stamps) {
      const x0 = x + glyph.left * scale;
      const y0 = y - glyph.top * scale;
      const x1 = x0 + glyph.width * scale;
      const y1 = y0 + glyph.height * scale;
      const u0 = glyph.x / pageWidth;
      const v0 = glyph.y / pageHeight;
      const u1 = (glyph.x + glyph.width) / pageWidth;
      const v1 = (glyph.y + glyph.height) / pageHeight;
      positions[i] = x0;
      positions[i + 1] = y0;
      positions[i + 2] = x1;
      positions[i + 3] = y0;
      positions[i + 4] = x1;
      positions[i + 5] = y1;
      positions[i + 6] = x0;
      positions[i + 7] = y1;
      uvs[i] = u0;
      uvs[i + 1] = v0;
      uvs[i + 2] = u1;
      uvs[i + 3] = v0;
      uvs[i + 4] = u1;
      uvs[i + 5] = v1;
      uvs[i + 6] = u0;
      uvs[i + 7] = v1;
      i += 8;
    }
    positions.fill(positions[0] ?? 0, i, room * 8);
  }
}

function put(layers: Layer[], glyph: Glyph, color: Color, x: number, y: number, scale: number): void {
  let layer = layers.find((one) => one.texture === glyph.texture && one.color === color);
  if (!layer) {
    layer = { texture: glyph.texture, color, stamps: [] };
    layers.push(layer);
  }
  layer.stamps.push({ glyph, x, y, scale });
}
