import type { Color } from '../draw/color';
import { characters, mayBreak } from './characters';
import type { Face } from './face';

export interface TextStyle {
  readonly face: Face;
  readonly size: number;
  readonly color: Color;
  readonly outlineColor: Color;
  /** How far the outline reaches beyond the letters. */
  readonly outlineWidth: number;
}

export interface TextRun {
  readonly text: string;
  readonly style: TextStyle;
}

export interface PlacedGlyph {
  readonly character: string;
  readonly style: TextStyle;
  /** Pen position from the beginning of the line. */
  x: number;
}

export interface TextLine {
  readonly glyphs: PlacedGlyph[];
  width: number;
  /** From the top of the text to the middle of the line. */
  middle: number;
  /** Of its largest letters; the others stand on the same baseline. */
  fontSize: number;
}

export interface TextLayout {
  readonly lines: readonly TextLine[];
  /** How many letters there are. */
  readonly size: number;
  readonly width: number;
  readonly height: number;
}

/**
 * Sets text in lines of at most `maxWidth`; "\n" always begins a new one. A line with letters larger than
 * `fontSize` is higher by as much.
 */
export function layoutText(
  runs: readonly TextRun[],
  fontSize: number,
  lineHeight: number,
  maxWidth = Number.POSITIVE_INFINITY,
): TextLayout {
  const lines: TextLine[] = [];
  let line: TextLine = { glyphs: [], width: 0, middle: 0, fontSize };
  let pen = 0;
  let height = 0;
  const finish = () => {
    let last = line.glyphs.length - 1;
    while (last >= 0 && line.glyphs[last]!.character === ' ') last--;
    const end = line.glyphs[last];
    line.width = end ? end.x + end.style.face.advance(end.character) * end.style.size : 0;
    const largest = line.glyphs.reduce((most, { style }) => Math.max(most, style.size), fontSize);
    const ownHeight = (lineHeight * largest) / fontSize;
    line.fontSize = largest;
    line.middle = height + ownHeight / 2;
    height += ownHeight;
    lines.push(line);
  };
  const wrap = () => {
    const { glyphs } = line;
    let cut = glyphs.length - 1;
    while (cut > 0 && !mayBreak(glyphs[cut - 1]!.character, glyphs[cut]!.character)) cut--;
    // A word that is longer than the line is cut where the line ends.
    if (cut === 0) cut = glyphs.length - 1;
    const rest = glyphs.splice(cut);
    finish();
    const shift = rest[0]!.x;
    for (const glyph of rest) glyph.x -= shift;
    line = { glyphs: rest, width: 0, middle: 0, fontSize };
    pen -= shift;
  };

  for (const { text, style } of runs) {
    const { face, size } = style;
    for (const character of characters(text)) {
      if (character === '\n' || character === '\r') {
        if (character === '\r') continue;
        finish();
        line = { glyphs: [], width: 0, middle: 0, fontSize };
        pen = 0;
        continue;
      }
      const before = line.glyphs.at(-1);
      if (before?.style === style) pen += face.kerning(before.character, character) * size;
      line.glyphs.push({ character, style, x: pen });
      pen += face.advance(character) * size;
      if (pen > maxWidth + 0.01 && line.glyphs.length > 1 && character !== ' ') wrap();
    }
  }
  finish();
  const width = lines.reduce((widest, { width }) => Math.max(widest, width), 0);
  const size = lines.reduce((sum, { glyphs }) => sum + glyphs.length, 0);
  return { lines, size, width, height };
}
