// Values over time.

const WAYS = { // from one key to the next, as curves of CSS; how each moves stands in README.md
  line: [0, 0, 1, 1],
  soft: [0.333, 0, 0.667, 1],
  snap: [0.333, 0.067, 0.667, 0.2],
  strike: [0.5, 0, 0.9, 0.6],
  out: [0.333, 0.933, 0.667, 1],
  recoil: [0.1, 0.5, 0.4, 1],
  over: [0.333, 1.5, 0.667, 1.533],
};
const HEIGHTS = { rise: [0.333, 0.667, 0.667, 1], drop: [0.333, 0, 0.667, 0.333] };

function bezier([x1, y1, x2, y2], x) {
  const at = (a, b, t) => 3 * a * t * (1 - t) ** 2 + 3 * b * t * t * (1 - t) + t ** 3;
  let low = 0, high = 1;
  for (let i = 0; i < 24; i++) { const t = (low + high) / 2; if (at(x1, x2, t) < x) low = t; else high = t; }
  return at(y1, y2, (low + high) / 2);
}

/**
 * A function of the frame. Keys are { frame, way, value }: the way is the one on which a key is reached, and a value is
 * a list of numbers. Besides the WAYS there are "flow", and "ground" for what moves with it.
 */
export function track(keys, loop) {
  const last = keys.length - 1;
  const part = i => ({ way: keys[i].way, span: keys[i].frame - keys[i - 1].frame, from: keys[i - 1].value, to: keys[i].value });
  const slope = (i, k) => { // what flows goes evenly through a key, and rests where it turns round
    const before = i > 0 ? i : loop ? last : 0, after = i < last ? i + 1 : loop ? 1 : 0;
    if (!before || !after) return 0;
    const parts = [part(before), part(after)], [a, b] = parts.map(({ span, from, to }) => (to[k] - from[k]) / span);
    const ground = parts.findIndex(({ way }) => way === 'ground');
    if (ground >= 0) return [a, b][ground];
    if (parts.some(({ way }) => way !== 'flow') || a * b <= 0) return 0;
    const [one, two] = parts.map(({ span }) => span);
    return 3 * (one + two) / ((2 * two + one) / a + (two + 2 * one) / b);
  };
  return frame => {
    const i = Math.max(0, keys.findLastIndex(key => key.frame <= frame + 1e-6));
    if (i === last) return keys[i].value;
    const { way, span, from, to } = part(i + 1), u = Math.max(0, frame - keys[i].frame) / span;
    return from.map((start, k) => {
      const by = to[k] - start;
      if (way !== 'flow') return start + by * bezier(k === 1 && HEIGHTS[way] || WAYS[way] || WAYS.line, u);
      return start + by * u * u * (3 - 2 * u) + span * u * (1 - u) * (slope(i, k) * (1 - u) - slope(i + 1, k) * u);
    });
  };
}
