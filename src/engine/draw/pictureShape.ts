import { clamp } from '../../base/clamp';
import type { SpriteFrame } from '../assets/spriteFrame';
import type { Color } from './color';
import { type Patch, quadIndices } from './patch';
import type { PatchView } from './patchView';

/** Where a picture is drawn: the node's rectangle, y downwards as the drawing counts. */
export interface Area {
  left: number;
  top: number;
  width: number;
  height: number;
}

export type FillDirection = 'horizontal' | 'vertical' | 'radial';

export interface Filling {
  direction: FillDirection;
  /** Where the filled part begins, 0 to 1: from the left, from below, or counter-clockwise from the right. */
  start: number;
  /** How much is shown, -1 to 1; below 0 it runs the other way. */
  range: number;
  /** The middle of a radial filling, as shares of width and height from the lower left corner. */
  centerX: number;
  centerY: number;
}

/** Writes points of a picture: `u` and `v` are shares of the whole picture from its upper left corner. */
class Pen {
  readonly #patch: Patch;
  readonly #area: Area;
  readonly #frame: SpriteFrame;
  #next = 0;

  constructor(patch: Patch, frame: SpriteFrame, area: Area) {
    this.#patch = patch;
    this.#frame = frame;
    this.#area = area;
  }

  /** A point at a share of the area that shows the picture at the same share. */
  point(u: number, v: number): void {
    this.place(this.#area.left + u * this.#area.width, this.#area.top + v * this.#area.height, u, v);
  }

  place(x: number, y: number, u: number, v: number): void {
    const { positions, uvs } = this.#patch;
    const { texture } = this.#frame;
    const { trim, orig } = texture;
    const s = trim ? (u * orig.width - trim.x) / trim.width : u;
    const t = trim ? (v * orig.height - trim.y) / trim.height : v;
    const { x0, y0, x1, y1, x3, y3 } = texture.uvs;
    const i = this.#next;
    this.#next += 2;
    positions[i] = x;
    positions[i + 1] = y;
    uvs[i] = x0 + s * (x1 - x0) + t * (x3 - x0);
    uvs[i + 1] = y0 + s * (y1 - y0) + t * (y3 - y0);
  }

  box(u0: number, v0: number, u1: number, v1: number): void {
    this.point(u0, v0);
    this.point(u1, v0);
    this.point(u1, v1);
    this.point(u0, v1);
  }
}

/** The part of the picture that packing has left, in shares. */
function kept({ texture: { trim, orig } }: SpriteFrame) {
  if (!trim) return { u0: 0, v0: 0, u1: 1, v1: 1 };
  return {
    u0: trim.x / orig.width,
    v0: trim.y / orig.height,
    u1: (trim.x + trim.width) / orig.width,
    v1: (trim.y + trim.height) / orig.height,
  };
}

export function drawWhole(view: PatchView, frame: SpriteFrame, area: Area, color: Color): void {
  const { u0, v0, u1, v1 } = kept(frame);
  const patch = view.add(frame.texture, color, 4, quadIndices(1), 6);
  new Pen(patch, frame, area).box(u0, v0, u1, v1);
}

/** Lines that divide a length into a fixed beginning, a stretched middle and a fixed end. */
function divide(length: number, first: number, last: number, whole: number) {
  // Borders too wide for the area shrink together, so that they never overlap.
  const scale = Math.min(1, length / Math.max(1e-6, first + last));
  return {
    at: [0, first * scale, length - last * scale, length],
    share: [0, first / whole, 1 - last / whole, 1],
  };
}

const SLICED = new Uint16Array(
  [0, 1, 2, 4, 5, 6, 8, 9, 10].flatMap((corner) => [
    corner,
    corner + 1,
    corner + 5,
    corner,
    corner + 5,
    corner + 4,
  ]),
);

/** Corners keep their size, edges stretch along one way, the middle both ways. */
export function drawSliced(view: PatchView, frame: SpriteFrame, area: Area, color: Color): void {
  const { borders } = frame;
  if (!borders) {
    drawWhole(view, frame, area, color);
    return;
  }
  const columns = divide(area.width, borders.left, borders.right, frame.width);
  const rows = divide(area.height, borders.top, borders.bottom, frame.height);
  const pen = new Pen(view.add(frame.texture, color, 16, SLICED, 54), frame, area);
  for (let row = 0; row < 4; row++) {
    for (let column = 0; column < 4; column++) {
      pen.place(
        area.left + columns.at[column]!,
        area.top + rows.at[row]!,
        columns.share[column]!,
        rows.share[row]!,
      );
    }
  }
}

/** Repeats the picture at its own size from the lower left corner, cut at the area's edges. */
export function drawTiled(view: PatchView, frame: SpriteFrame, area: Area, color: Color): void {
  const columns = Math.ceil(area.width / frame.width - 1e-6);
  const rows = Math.ceil(area.height / frame.height - 1e-6);
  if (!(columns > 0 && rows > 0)) return;
  const count = columns * rows;
  const pen = new Pen(view.add(frame.texture, color, count * 4, quadIndices(count), count * 6), frame, area);
  const bottom = area.top + area.height;
  for (let row = 0; row < rows; row++) {
    const low = row * frame.height;
    const high = Math.min(area.height, low + frame.height);
    const v = 1 - (high - low) / frame.height;
    for (let column = 0; column < columns; column++) {
      const left = column * frame.width;
      const right = Math.min(area.width, left + frame.width);
      const u = (right - left) / frame.width;
      pen.place(area.left + left, bottom - high, 0, v);
      pen.place(area.left + right, bottom - high, u, v);
      pen.place(area.left + right, bottom - low, u, 1);
      pen.place(area.left + left, bottom - low, 0, 1);
    }
  }
}

export function drawFilled(
  view: PatchView,
  frame: SpriteFrame,
  area: Area,
  color: Color,
  filling: Filling,
): void {
  const range = clamp(filling.range, -1, 1);
  if (range === 0) return;
  if (filling.direction === 'radial') {
    drawRadial(view, frame, area, color, { ...filling, range });
    return;
  }
  const from = clamp(Math.min(filling.start, filling.start + range), 0, 1);
  const to = clamp(Math.max(filling.start, filling.start + range), 0, 1);
  let { u0, v0, u1, v1 } = kept(frame);
  if (filling.direction === 'horizontal') {
    u0 = Math.max(u0, from);
    u1 = Math.min(u1, to);
  } else {
    v0 = Math.max(v0, 1 - to);
    v1 = Math.min(v1, 1 - from);
  }
  if (u0 >= u1 || v0 >= v1) return;
  new Pen(view.add(frame.texture, color, 4, quadIndices(1), 6), frame, area).box(u0, v0, u1, v1);
}

const FAN = new Uint16Array(Array.from({ length: 8 }, (_, i) => [0, i + 1, i + 2]).flat());

/** A fan of triangles around the middle, its corners where the rays meet the picture's edge. */
function drawRadial(view: PatchView, frame: SpriteFrame, area: Area, color: Color, filling: Filling): void {
  const { u0, v0, u1, v1 } = kept(frame);
  const cx = filling.centerX;
  const cy = 1 - filling.centerY;
  const start = Math.min(filling.start, filling.start + filling.range) * 2 * Math.PI;
  const end = start + Math.abs(filling.range) * 2 * Math.PI;
  const turn = (angle: number) => {
    const rest = (angle - start) % (2 * Math.PI);
    return start + (rest < 0 ? rest + 2 * Math.PI : rest);
  };
  const corners = [
    [u1, v0],
    [u0, v0],
    [u0, v1],
    [u1, v1],
  ]
    .map(([u, v]) => ({
      u: u!,
      v: v!,
      angle: turn(Math.atan2((cy - v!) * area.height, (u! - cx) * area.width)),
    }))
    .filter((corner) => corner.angle > start && corner.angle < end)
    .sort((a, b) => a.angle - b.angle);
  const edge = (angle: number) => {
    const du = Math.cos(angle) / area.width;
    const dv = -Math.sin(angle) / area.height;
    const far = (delta: number, low: number, high: number, at: number) =>
      Math.abs(delta) < 1e-12 ? Number.POSITIVE_INFINITY : ((delta > 0 ? high : low) - at) / delta;
    const reach = Math.min(far(du, u0, u1, cx), far(dv, v0, v1, cy));
    return { u: cx + du * reach, v: cy + dv * reach };
  };
  const rim = [edge(start), ...corners, edge(end)];
  const pen = new Pen(view.add(frame.texture, color, rim.length + 1, FAN, (rim.length - 1) * 3), frame, area);
  pen.point(cx, cy);
  for (const { u, v } of rim) pen.point(u, v);
}
