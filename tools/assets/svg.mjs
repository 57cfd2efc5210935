import { readFileSync } from 'node:fs';
import { Resvg } from '@resvg/resvg-js';

/** No drawing has text, and reading the machine's fonts takes longer than most drawings. */
const font = { loadSystemFonts: false };

/** What is wrong with a source, said with its file and line. */
class SourceError extends Error {
  constructor(file, line, reason) {
    super(`${file}:${line}: ${reason}`);
    this.name = 'SourceError';
  }
}

function lineAt(text, offset) {
  return text.slice(0, offset).split('\n').length;
}

export function readJson(file, name) {
  const text = readFileSync(file, 'utf8');
  try {
    return JSON.parse(text);
  } catch (error) {
    const offset = /position (\d+)/.exec(error.message);
    throw new SourceError(name, offset ? lineAt(text, Number(offset[1])) : lineAt(text), error.message);
  }
}

/** Reads a drawing, or says where it is broken. */
export function readSvg(file, name) {
  const text = readFileSync(file, 'utf8');
  try {
    new Resvg(text, { font });
  } catch (error) {
    const place = /(\d+):\d+/.exec(error.message);
    const reason = error.message.replace('SVG data parsing failed cause ', '').replace(/ at \d+:\d+/, '');
    throw new SourceError(name, place ? place[1] : 1, reason);
  }
  return text;
}

/** Width times height in the drawing's own units; 0 when it does not say. */
export function areaOf(text) {
  const head = /<svg[^>]*>/.exec(text)?.[0] ?? '';
  const read = (key) => Number(new RegExp(`\\s${key}="([\\d.]+)`).exec(head)?.[1] ?? 0);
  return read('width') * read('height');
}

/** Premultiplied pixels of a drawing at `scale` pixels a unit. */
export function render(text, scale) {
  const picture = new Resvg(text, { font, fitTo: { mode: 'zoom', value: scale } }).render();
  return { width: picture.width, height: picture.height, pixels: picture.pixels };
}

/**
 * The named groups of a sheet, each a drawing of its own around its origin: the sheet lays them out side by
 * side with `<g transform="translate(…)"><g id="…">`.
 */
export function groupsOf(text, name) {
  const defs = /<defs>[\s\S]*?<\/defs>/.exec(text)?.[0] ?? '';
  const groups = new Map();
  for (const start of text.matchAll(/<g transform="translate\([^)]*\)">\s*(?=<g id="([^"]+)")/g)) {
    const from = start.index + start[0].length;
    let depth = 0;
    for (const tag of text.slice(from).matchAll(/<g[\s>]|<\/g>/g)) {
      depth += tag[0] === '</g>' ? -1 : 1;
      if (depth === 0) {
        groups.set(start[1], defs + text.slice(from, from + tag.index + tag[0].length));
        break;
      }
    }
  }
  return {
    /** Draws a window around the group's origin. */
    draw(group, { x, y, width, height }, scale) {
      const body = groups.get(group);
      if (!body) throw new SourceError(name, 1, `there is no group "${group}"`);
      // Whole pixels, so that a unit has the same size in every picture.
      const wide = Math.ceil(width * scale);
      const high = Math.ceil(height * scale);
      const left = x - (wide / scale - width) / 2;
      const top = y - (high / scale - height) / 2;
      const box = `${left} ${top} ${wide / scale} ${high / scale}`;
      const head = `<svg xmlns="http://www.w3.org/2000/svg" width="${wide}" height="${high}" viewBox="${box}">`;
      return render(`${head}${body}</svg>`, 1);
    },
    names: [...groups.keys()],
  };
}

/** Replaces the colours of one element by those of another. */
export function recolour(text, from, to) {
  const before = [...from.shapes, ...from.light];
  const after = [...to.shapes, ...to.light];
  return text.replace(/#[0-9a-f]{6}\b/gi, (colour) => {
    const place = before.indexOf(colour.toLowerCase());
    return place < 0 ? colour : after[place];
  });
}
