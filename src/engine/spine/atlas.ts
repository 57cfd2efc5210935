import { Texture, type TextureSource } from 'pixi.js';
import type { Texture2D } from '../assets/texture2D';
import type { PicturePlace } from './attachment';

/** By file. Skeletons on one file share the object, so that they are drawn in one go. */
const wholes = new WeakMap<TextureSource, Texture>();

function wholeOf(source: TextureSource): Texture {
  let whole = wholes.get(source);
  if (!whole) {
    whole = new Texture({ source });
    wholes.set(source, whole);
  }
  return whole;
}

type Fields = ReadonlyMap<string, string>;

/**
 * Reads the text that leads from the names of pictures to places on pages. Pages are parted by blank lines; below
 * its own fields each lists its pictures with theirs.
 */
export function readAtlas(
  text: string,
  textures: ReadonlyMap<string, Texture2D>,
): ReadonlyMap<string, PicturePlace> {
  const places = new Map<string, PicturePlace>();
  for (const block of text.trim().split(/\n\s*\n/)) {
    const [page, ...pictures] = entriesOf(block);
    const found = textures.get(page!.name);
    if (!found) throw new Error(`the atlas page "${page!.name}" has no texture`);
    const size = numbers(page!.fields, 'size');
    for (const { name, fields } of pictures) {
      if ((fields.get('rotate') ?? 'false') !== 'false') throw new Error(`the picture "${name}" lies turned`);
      if (fields.has('orig') && fields.get('orig') !== fields.get('size'))
        throw new Error(`the picture "${name}" is trimmed`);
      places.set(name, placeOn(found, size, numbers(fields, 'xy'), numbers(fields, 'size')));
    }
  }
  return places;
}

/** A line without a colon is a name; the lines below it are its fields. */
function entriesOf(block: string): { name: string; fields: Fields }[] {
  const entries: { name: string; fields: Map<string, string> }[] = [];
  for (const line of block.split('\n')) {
    const colon = line.indexOf(':');
    if (colon < 0) entries.push({ name: line.trim(), fields: new Map() });
    else entries.at(-1)?.fields.set(line.slice(0, colon).trim(), line.slice(colon + 1).trim());
  }
  return entries;
}

type Pair = readonly [number, number];

function numbers(fields: Fields, name: string): Pair {
  const [first, second] = (fields.get(name) ?? '').split(',').map(Number);
  if (!Number.isFinite(first) || !Number.isFinite(second)) throw new Error(`the atlas lacks a "${name}"`);
  return [first!, second!];
}

/** The page may itself be a part of a larger picture, and drawn larger or smaller than the atlas was written for. */
function placeOn({ texture }: Texture2D, page: Pair, [x, y]: Pair, [width, height]: Pair): PicturePlace {
  const { frame, source } = texture;
  const u = (at: number) => (frame.x + (at * frame.width) / page[0]) / source.width;
  const v = (at: number) => (frame.y + (at * frame.height) / page[1]) / source.height;
  return { texture: wholeOf(source), u: u(x), v: v(y), u2: u(x + width), v2: v(y + height) };
}
