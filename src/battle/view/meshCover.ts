import { clamp } from '../../base/clamp';
/** A place in a picture; both go from 0 to 1. */
export interface Uv {
  readonly u: number;
  readonly v: number;
}

type Quad = readonly [Uv, Uv, Uv, Uv];

/** Differences and areas below this are none. */
export const TINY = 1e-9;

/** v at a given u. */
type Line = (u: number) => number;

const TOP: Line = () => 0;
const BOTTOM: Line = () => 1;

/**
 * What a mesh leaves uncovered of its picture. The first `hull` points are its outline; between two
 * neighbouring corners the outline is straight lines, so upright strips divide the rest into quadrilaterals.
 */
export function uncoveredQuads(points: readonly Uv[], hull: number): Quad[] {
  if (!(hull >= 3 && hull <= points.length)) throw new Error('Appearance mesh requires an outer contour');
  const contour = points.slice(0, hull);
  const edges = contour.map((from, i) => ({ from, to: contour[(i + 1) % hull]! }));
  const breaks = breakPositions(edges);
  return breaks.slice(1).flatMap((right, i) => strip(breaks[i]!, right, edges));
}

interface Edge {
  readonly from: Uv;
  readonly to: Uv;
}

const lineOf =
  ({ from, to }: Edge): Line =>
  (u) =>
    from.v + ((u - from.u) * (to.v - from.v)) / (to.u - from.u);

/** Whether the two lie strictly on either side. */
const straddles = (a: number, b: number, line: number) => (a < line && b > line) || (a > line && b < line);

function breakPositions(edges: readonly Edge[]): number[] {
  const crossings = edges.flatMap(({ from, to }) =>
    [0, 1]
      .filter((v) => straddles(from.v, to.v, v))
      .map((v) => from.u + ((v - from.v) * (to.u - from.u)) / (to.v - from.v)),
  );
  const all = [0, 1, ...edges.map(({ from }) => from.u), ...crossings].filter((u) => u >= 0 && u <= 1);
  return [...new Set(all)].sort((a, b) => a - b);
}

function strip(left: number, right: number, edges: readonly Edge[]): Quad[] {
  if (right - left < TINY) return [];
  const middle = (left + right) / 2;
  const crossed = edges
    .filter(({ from, to }) => straddles(from.u, to.u, middle))
    .map(lineOf)
    .sort((a, b) => a(middle) - b(middle));
  if (crossed.length % 2 === 1) throw new Error('Invalid appearance mesh contour');
  const bounds = [TOP, ...crossed, BOTTOM];
  const quads: Quad[] = [];
  for (let i = 0; i < bounds.length; i += 2) {
    const corner = (line: Line, u: number): Uv => ({ u, v: clamp(line(u), 0, 1) });
    const [lower, upper] = [bounds[i]!, bounds[i + 1]!];
    const quad: Quad = [corner(lower, left), corner(lower, right), corner(upper, right), corner(upper, left)];
    if (areaOf(quad) > TINY) quads.push(quad);
  }
  return quads;
}

const areaOf = (quad: Quad) =>
  Math.abs(
    quad.reduce((sum, { u, v }, i) => {
      const next = quad[(i + 1) % quad.length]!;
      return sum + u * next.v - next.u * v;
    }, 0),
  ) / 2;
