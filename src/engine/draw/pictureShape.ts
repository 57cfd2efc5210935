import { clamp } from '../../base/clamp';
import type { SpriteFrame } from '../assets/spriteFrame';
import type { Color } from './color';
import { type Patch, packColor } from './patch';
import type { Picture } from './picture';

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
}

/** Writes quads of a picture: `u` and `v` are shares of the whole picture from its upper left corner. */
class Pen {
  readonly #patch: Patch;
  readonly #color: number;
  readonly #area: Area;
  readonly #frame: SpriteFrame;
  #next = 0;

  constructor(picture: Picture, quads: number, frame: SpriteFrame, area: Area, color: Color) {
    this.#patch = picture.patch(frame.texture, quads);
    this.#color = packColor(color);
    this.#frame = frame;
    this.#area = area;
  }

  /** Four points follow. */
  quad(): void {
    this.#next = this.#patch.add(this.#color);
  }

  /** A point at a share of the area that shows the picture at the same share. */
  point(u: number, v: number): void {
    this.place(this.#area.left + u * this.#area.width, this.#area.top + v * this.#area.height, u, v);
  }

  place(x: number, y: number, u: number, v: number): void {
    const { corners } = this.#patch;
    const { texture } = this.#frame;
    const { trim, orig } = texture;
    const s = trim ? (u * orig.width - trim.x) / trim.width : u;
    const t = trim ? (v * orig.height - trim.y) / trim.height : v;
    const { x0, y0, x1, y1, x3, y3 } = texture.uvs;
    const i = this.#next;
    this.#next += 4;
    corners[i] = x;
    corners[i + 1] = y;
    corners[i + 2] = x0 + s * (x1 - x0) + t * (x3 - x0);
    corners[i + 3] = y0 + s * (y1 - y0) + t * (y3 - y0);
  }

  /** A part of the picture where the whole has it. */
  box(u0: number, v0: number, u1: number, v1: number): void {
    this.quad();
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

export function drawWhole(picture: Picture, frame: SpriteFrame, area: Area, color: Color): void {
  const { u0, v0, u1, v1 } = kept(frame);
  new Pen(picture, 1, frame, area, color).box(u0, v0, u1, v1);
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

/** Corners keep their size, edges stretch along one way, the middle both ways. */
export function drawSliced(picture: Picture, frame: SpriteFrame, area: Area, color: Color): void {
  const { borders } = frame;
  if (!borders) {
    drawWhole(picture, frame, area, color);
    return;
  }
  const columns = divide(area.width, borders.left, borders.right, frame.width);
  const rows = divide(area.height, borders.top, borders.bottom, frame.height);
  const pen = new Pen(picture, 9, frame, area, color);
  const point = (column: number, row: number) =>
    pen.place(
      area.left + columns.at[column]!,
      area.top + rows.at[row]!,
      columns.share[column]!,
      rows.share[row]!,
    );
  for (let row = 0; row < 3; row++) {
    for (let column = 0; column < 3; column++) {
      pen.quad();
      point(column, row);
      point(column + 1, row);
      point(column + 1, row + 1);
      point(column, row + 1);
    }
  }
}

/** Repeats the picture at its own size from the lower left corner, cut at the area's edges. */
export function drawTiled(picture: Picture, frame: SpriteFrame, area: Area, color: Color): void {
  const columns = Math.ceil(area.width / frame.width - 1e-6);
  const rows = Math.ceil(area.height / frame.height - 1e-6);
  if (!(columns > 0 && rows > 0)) return;
  const pen = new Pen(picture, columns * rows, frame, area, color);
  const bottom = area.top + area.height;
  for (let row = 0; row < rows; row++) {
    const low = row * frame.height;
    const high = Math.min(area.height, low + frame.height);
    const v = 1 - (high - low) / frame.height;
    for (let column = 0; column < columns; column++) {
      const left = column * frame.width;
      const right = Math.min(area.width, left + frame.width);
      const u = (right - left) / frame.width;
      pen.quad();
      pen.place(area.left + left, bottom - high, 0, v);
      pen.place(area.left + right, bottom - high, u, v);
      pen.place(area.left + right, bottom - low, u, 1);
      pen.place(area.left + left, bottom - low, 0, 1);
    }
  }
}

export function drawFilled(
  picture: Picture,
  frame: SpriteFrame,
  area: Area,
  color: Color,
  filling: Filling,
): void {
  const range = clamp(filling.range, -1, 1);
  if (range === 0) return;
  if (filling.direction === 'radial') {
    drawRadial(picture, frame, area, color, { ...filling, range });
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
  new Pen(picture, 1, frame, area, color).box(u0, v0, u1, v1);
}

/** A fan around the picture's middle, its corners where the rays meet the picture's edge. */
function drawRadial(picture: Picture, frame: SpriteFrame, area: Area, color: Color, filling: Filling): void {
  const { u0, v0, u1, v1 } = kept(frame);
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
      angle: turn(Math.atan2((0.5 - v!) * area.height, (u! - 0.5) * area.width)),
    }))
    .filter((corner) => corner.angle > start && corner.angle < end)
    .sort((a, b) => a.angle - b.angle);
  const edge = (angle: number) => {
    const du = Math.cos(angle) / area.width;
    const dv = -Math.sin(angle) / area.height;
    const far = (delta: number, low: number, high: number) =>
      Math.abs(delta) < 1e-12 ? Number.POSITIVE_INFINITY : ((delta > 0 ? high : low) - 0.5) / delta;
    const reach = Math.min(far(du, u0, u1), far(dv, v0, v1));
    return { u: 0.5 + du * reach, v: 0.5 + dv * reach };
  };
  const rim = [edge(start), ...corners, edge(end)];
  // Three corners of the rim at a time; the last quad may have only two, the last of them twice.
  const pen = new Pen(picture, Math.ceil((rim.length - 1) / 2), frame, area, color);
  for (let i = 0; i < rim.length - 1; i += 2) {
    pen.quad();
    pen.point(0.5, 0.5);
    for (const next of [i, i + 1, i + 2]) {
      const { u, v } = rim[Math.min(next, rim.length - 1)]!;
      pen.point(u, v);
    }
  }
}
