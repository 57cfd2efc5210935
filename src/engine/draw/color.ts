import { Color as PixiColor } from 'pixi.js';
import { clamp } from '../../base/clamp';

/** Any colour as style sheets write it: '#efe2c4', '#efe2c480', 'rgba(9,10,18,0.8)'. */
export type Color = string;

export interface Channels {
  r: number;
  g: number;
  b: number;
  /** 0 to 255, like the others. */
  a: number;
}

const PLAIN = /^#[0-9a-f]{6}([0-9a-f]{2})?$/i;

function read(color: Color): Readonly<Channels> {
  if (PLAIN.test(color)) {
    const [r, g, b, a] = [1, 3, 5, 7].map((at) => Number.parseInt(color.slice(at, at + 2) || 'ff', 16));
    return { r: r!, g: g!, b: b!, a: a! };
  }
  const read = new PixiColor(color);
  const [r, g, b] = read.toUint8RgbArray() as [number, number, number];
  return { r, g, b, a: Math.round(read.alpha * 255) };
}

const known = new Map<Color, Readonly<Channels>>();

/** The four channels, each 0 to 255. */
export function channels(color: Color): Readonly<Channels> {
  let found = known.get(color);
  if (!found) {
    found = read(color);
    if (known.size > 4096) known.clear();
    known.set(color, found);
  }
  return found;
}

const hex = (value: number) => clamp(Math.round(value), 0, 255).toString(16).padStart(2, '0');

export function rgba(r: number, g: number, b: number, a = 255): Color {
  return `#${hex(r)}${hex(g)}${hex(b)}${a >= 255 ? '' : hex(a)}`;
}

/** As the renderer takes it: red, green and blue in one number, the opacity from 0 to 1. */
export function inkOf(color: Color): { color: number; alpha: number } {
  const { r, g, b, a } = channels(color);
  return { color: (r << 16) | (g << 8) | b, alpha: a / 255 };
}
