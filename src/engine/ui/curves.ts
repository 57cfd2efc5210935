import { Texture } from 'pixi.js';
import type { Point } from '../core/affine';
import type { Node } from '../core/node';
import { type Channels, type Color, channels } from '../draw/color';
import { Drawing } from '../draw/drawing';
import { packChannels } from '../draw/patch';
import { Picture } from '../draw/picture';

export interface Curve {
  /** The start, and for each stretch the two points that it leans to and its end; y upwards. Stretches run on smoothly. */
  readonly points: readonly Point[];
  /** Lines laid over one another, the first below. */
  readonly strokes: readonly { readonly width: number; readonly color: Color }[];
}

/** A bent stretch is drawn in so many straight pieces. */
const PIECES = 12;

/** A place on the way, and how far to the left of it the edge of a line lies that is two units wide. */
interface Step extends Point {
  readonly left: Point;
}

/** Draws many long curves with few quads: `Graphics` rounds each of their joints, and lays every stroke out anew. */
export class Curves extends Drawing {
  #curves: readonly Curve[] = [];
  #color: Color = '#ffffff';

  constructor(node: Node) {
    super(node, new Picture((picture) => this.#write(picture)));
  }

  get curves(): readonly Curve[] {
    return this.#curves;
  }
  /** Each is finished before the next one. */
  set curves(value: readonly Curve[]) {
    this.#curves = value;
    this.view.redraw();
  }

  get color(): Color {
    return this.#color;
  }
  set color(value: Color) {
    this.#color = value;
    this.view.redraw();
  }

  #write(picture: Picture): void {
    const ways = this.#curves.map(({ points }) => stepsAlong(points));
    const quads = this.#curves.reduce(
      (sum, { strokes }, i) => sum + strokes.length * Math.max(0, ways[i]!.length - 1),
      0,
    );
    if (quads === 0) return;
    const patch = picture.patch(Texture.WHITE, quads);
    const tint = channels(this.#color);
    for (const [i, { strokes }] of this.#curves.entries()) {
      for (const { width, color } of strokes) {
        const ink = tinted(channels(color), tint);
        let from: Step | null = null;
        for (const to of ways[i]!) {
          if (from) {
            const at = patch.add(ink);
            const half = width / 2;
            corner(patch.corners, at, from, half);
            corner(patch.corners, at + 4, to, half);
            corner(patch.corners, at + 8, to, -half);
            corner(patch.corners, at + 12, from, -half);
          }
          from = to;
        }
      }
    }
  }
}

function corner(corners: Float32Array, at: number, { x, y, left }: Step, distance: number): void {
  corners[at] = x + left.x * distance;
  // Drawings count downwards.
  corners[at + 1] = -(y + left.y * distance);
  corners[at + 2] = 0.5;
  corners[at + 3] = 0.5;
}

const tinted = (color: Channels, tint: Channels) =>
  packChannels(
    (color.r * tint.r) / 255,
    (color.g * tint.g) / 255,
    (color.b * tint.b) / 255,
    (color.a * tint.a) / 255,
  );

function stepsAlong(points: readonly Point[]): Step[] {
  const places: Point[] = [];
  const go = (to: Point) => {
    const last = places.at(-1);
    if (!last || Math.hypot(to.x - last.x, to.y - last.y) > 1e-3) places.push(to);
  };
  let [from] = points;
  if (from) go(from);
  for (let i = 1; from && i + 2 < points.length; i += 3) {
    const [first, second, to] = [points[i]!, points[i + 1]!, points[i + 2]!];
    const pieces = same(first, from) && same(second, to) ? 1 : PIECES;
    for (let piece = 1; piece <= pieces; piece++) go(between(from, first, second, to, piece / pieces));
    from = to;
  }
  return places.map((place, i) => ({
    ...place,
    left: leftOf(places[i - 1] ?? place, place, places[i + 1] ?? place),
  }));
}

const same = (one: Point, other: Point) => one.x === other.x && one.y === other.y;

function between(from: Point, first: Point, second: Point, to: Point, t: number): Point {
  const rest = 1 - t;
  const shares = [rest ** 3, 3 * rest * rest * t, 3 * rest * t * t, t ** 3] as const;
  return {
    x: shares[0] * from.x + shares[1] * first.x + shares[2] * second.x + shares[3] * to.x,
    y: shares[0] * from.y + shares[1] * first.y + shares[2] * second.y + shares[3] * to.y,
  };
}

/** Square to the way through the place, and longer in a bend, so that the line stays as wide. */
function leftOf(before: Point, place: Point, after: Point): Point {
  const one = direction(before, place);
  const other = direction(place, after);
  const x = one.x + other.x;
  const y = one.y + other.y;
  const square = x * x + y * y;
  if (square < 1e-6) return { x: 0, y: 0 };
  const ends = before === place || place === after;
  const length = ends ? 1 : 2 / square;
  return { x: -y * length, y: x * length };
}

function direction(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y);
  return length === 0 ? { x: 0, y: 0 } : { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
}
