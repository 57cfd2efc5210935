/** What labels use when nothing else is said. `fallback` draws characters that the label's own font lacks. */
export const textDefaults = {
  font: 'Noto Sans SC',
  fallback: '"Noto Sans SC", "Noto Sans SC Whole", Arial, sans-serif',
};

const MEASURED = 200;

let context: CanvasRenderingContext2D | null = null;
let measuredFont = '';

function measuring(font: string): CanvasRenderingContext2D {
  context ??= document.createElement('canvas').getContext('2d')!;
  // To set it takes as long as to measure.
  if (font !== measuredFont) context.font = font;
  measuredFont = font;
  return context;
}

const LATIN = /^[!-~]$/;

/** One weight and slant of a font family. Widths are shares of the font size. */
export class Face {
  readonly ascent: number;
  readonly descent: number;
  readonly #measured: string;
  readonly #advances = new Map<string, number>();
  /** By first and second letter. */
  readonly #kerning = new Map<string, Map<string, number>>();

  constructor(
    readonly family: string,
    readonly weight: number,
    readonly italic: boolean,
  ) {
    this.#measured = this.css(MEASURED);
    // Firefox before version 116 does not tell them: then those of Noto Sans SC do.
    const { fontBoundingBoxAscent = 1.16 * MEASURED, fontBoundingBoxDescent = 0.29 * MEASURED } =
      this.#measure('x');
    this.ascent = fontBoundingBoxAscent / MEASURED;
    this.descent = fontBoundingBoxDescent / MEASURED;
  }

  /** As canvases and style sheets take it. */
  css(size: number): string {
    return `${this.italic ? 'italic ' : ''}${this.weight} ${size}px "${this.family}", ${textDefaults.fallback}`;
  }

  advance(character: string): number {
    let width = this.#advances.get(character);
    if (width === undefined) {
      width = this.#measure(character).width / MEASURED;
      this.#advances.set(character, width);
    }
    return width;
  }

  /** How much closer two letters stand than their widths say. */
  kerning(first: string, second: string): number {
    let after = this.#kerning.get(first);
    if (!after) {
      after = new Map();
      this.#kerning.set(first, after);
    }
    let closer = after.get(second);
    if (closer === undefined) {
      const latin = LATIN.test(first) && LATIN.test(second);
      const together = latin ? this.#measure(first + second).width / MEASURED : 0;
      closer = latin ? together - this.advance(first) - this.advance(second) : 0;
      after.set(second, closer);
    }
    return closer;
  }

  #measure(text: string): TextMetrics {
    return measuring(this.#measured).measureText(text);
  }
}

const faces = new Map<string, Face>();
let knownFonts = -1;
let changes = 0;

// A font may also arrive while texts wait for it.
globalThis.document?.fonts?.addEventListener('loadingdone', () => {
  knownFonts = -1;
  checked = false;
});

/** Until the present task ends. The page brings all of its styles up to date before it tells how many fonts it has. */
let checked = false;

/** Grows whenever fonts came to the page or left it: what was measured before may be wrong. */
export function fontChanges(): number {
  if (checked) return changes;
  checked = true;
  queueMicrotask(() => {
    checked = false;
  });
  // Fonts that were loaded by hand cause no event of the page when they are added.
  const { size } = document.fonts;
  if (size !== knownFonts) {
    knownFonts = size;
    changes++;
    faces.clear();
    measuredFont = '';
  }
  return changes;
}

export function faceOf(family: string, weight: number, italic: boolean): Face {
  fontChanges();
  const key = `${family}|${weight}|${italic}`;
  let face = faces.get(key);
  if (!face) {
    face = new Face(family, weight, italic);
    faces.set(key, face);
  }
  return face;
}
