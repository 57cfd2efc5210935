// Draws one part in the style of the cast: base colour, shade at the lower right, light edge at the upper left, one outline.
import { add, curve, ellipse, on } from './geometry.mjs';

export const LINE = '#14121c';
export const WEIGHT = 9; // outline of the whole cast

/** materials: b base, s shade, l light edge */
export const M = {
  bone: { b: '#e6d8b8', s: '#b9a582', l: '#fff4d8' },
  boneFar: { b: '#b3a384', s: '#8c7c62', l: '#c9b996' },
  iron: { b: '#7d869e', s: '#565f78', l: '#b4bccd' },
  brass: { b: '#c58a35', s: '#8a5a22', l: '#f0c060' },
  wood: { b: '#7a4f33', s: '#573524', l: '#9c6b46' },
};
/** the same material on the far side of the figure: `k` = how much of the colour is left */
export const darker = (m, k = 0.72) => Object.fromEntries(Object.entries(m).map(([tone, colour]) => [tone, blend(colour, '#1b1a2b', 1 - k)]));
const blend = (a, b, t) => '#' + [1, 3, 5].map(i => {
  const x = parseInt(a.slice(i, i + 2), 16), y = parseInt(b.slice(i, i + 2), 16);
  return Math.round(x + (y - x) * t).toString(16).padStart(2, '0');
}).join('');

const num = v => String(Math.round(v * 10) / 10 + 0); // one decimal, no minus zero
const xy = ([x, y]) => `${num(x)} ${num(-y)}`; // the one place where y is turned: up in the rig, down in SVG
const path = c => 'M' + xy(c.segs[0][0]) + c.segs.map(s => (s.length === 2 ? 'L' : 'C') + s.slice(1).map(xy).join(' ')).join('') + (c.closed ? 'Z' : '');
const moved = (c, by) => ({ closed: c.closed, segs: c.segs.map(s => s.map(p => add(p, by))) });
// a rectangle that holds the whole shape; a larger one would take long to render
const around = c => {
  const points = c.segs.flat(), side = (i, pick, by) => Math.round(pick(...points.map(p => p[i])) + by);
  const left = side(0, Math.min, -12), right = side(0, Math.max, 12), low = side(1, Math.min, -12), high = side(1, Math.max, 12);
  return 'M' + [[left, low], [right, low], [right, high], [left, high]].map(xy).join('L') + 'Z';
};

export class Pen {
  constructor(id) {
    this.id = id; this.out = []; this.defs = 0; this.inside = false;
    this.box = [1e9, 1e9, -1e9, -1e9]; // what the picture must hold
    this.edge = []; // points of the outlines, without light
  }

  #mark(c, pad) {
    if (this.inside) return;
    for (const s of c.segs) for (let i = 0; i <= 10; i++) {
      const p = on(s, i / 10);
      if (pad) this.edge.push(p);
      this.box = [Math.min(this.box[0], p[0] - pad), Math.min(this.box[1], p[1] - pad), Math.max(this.box[2], p[0] + pad), Math.max(this.box[3], p[1] + pad)];
    }
  }

  /** flat colour without outline; `c` is a curve or a list of points, here and below */
  fill(c, colour) {
    if (Array.isArray(c)) c = curve(c);
    this.#mark(c, 0);
    this.out.push(`<path d="${path(c)}" fill="${colour}"/>`);
    return this;
  }

  line(c, colour = LINE, width = WEIGHT) {
    if (Array.isArray(c)) c = curve(c, false);
    this.#mark(c, width / 2);
    this.out.push(`<path d="${path(c)}" fill="none" stroke="${colour}" stroke-width="${num(width)}" stroke-linecap="round" stroke-linejoin="round"/>`);
    return this;
  }

  /** a body of material `m`: `s` and `l` are the widths of shade and light, `w` the outline, `in` draws details that end at its edge */
  shape(c, m, { s = 13, l = 8, w = WEIGHT, in: details } = {}) {
    const { fill, tone, lines } = c.tone ? c : (c = Array.isArray(c) ? curve(c) : c, { fill: c, tone: c, lines: [c] });
    this.#mark(fill, w / 2);
    const crescent = (by, colour) => `<path d="${around(fill)}${path(moved(tone, by))}" fill="${colour}" fill-rule="evenodd"/>`;
    const inner = [];
    if (s) inner.push(crescent([-0.9 * s, 0.75 * s], m.s));
    if (l) inner.push(crescent([0.75 * l, -0.8 * l], m.l));
    if (details) {
      const outer = this.out;
      this.out = inner; this.inside = true;
      details(this);
      this.out = outer; this.inside = false;
    }
    this.out.push(`<path d="${path(fill)}" fill="${m.b}"/>`);
    if (inner.length) {
      const id = `${this.id}-${++this.defs}`;
      this.out.push(`<clipPath id="${id}"><path d="${path(fill)}"/></clipPath><g clip-path="url(#${id})">${inner.join('')}</g>`);
    }
    for (const q of lines) this.out.push(`<path d="${path(q)}" fill="none" stroke="${LINE}" stroke-width="${num(w)}" stroke-linecap="round" stroke-linejoin="round"/>`);
    return this;
  }

  /** soft light, the only gradient */
  glow(x, y, r, colour, strength) {
    this.#mark(ellipse(x, y, r), 0);
    const id = `${this.id}-${++this.defs}`, stop = (at, o) => `<stop offset="${at}" stop-color="${colour}" stop-opacity="${num(o)}"/>`;
    this.out.push(`<radialGradient id="${id}">${stop(0, strength)}${stop(0.5, strength * 0.35)}${stop(1, 0)}</radialGradient><circle cx="${num(x)}" cy="${num(-y)}" r="${num(r)}" fill="url(#${id})"/>`);
    return this;
  }
}
