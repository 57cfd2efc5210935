// A rig and its clips as Spine 3.8 has them.
import { prepare, sample, SUB } from './clips.mjs';
import { sub } from './geometry.mjs';

const FPS = 30;
const DULL = 'b2b6c4ff', DARK = '8a8fa2ff'; // the colours of the dead
const KINDS = { // `fine` is how far keys may be off the samples
  rotate: { fields: ['angle'], fine: 0.35, digits: 1, rest: 0 },
  translate: { fields: ['x', 'y'], fine: 0.5, digits: 1, rest: 0 },
  scale: { fields: ['x', 'y'], fine: 0.004, digits: 3, rest: 1 },
};

const round = (value, digits) => Number(value.toFixed(digits)) || 0;
/**
 * Cuts to four decimals instead of rounding: frame 2 gives 0.0666, where 0.0667 would lie after
 * it. The 1e-6 keeps float error from pushing a whole result down by one.
 */
const time = frame => Math.floor(frame / FPS * 1e4 + 1e-6) / 1e4; // never after the frame it is meant for

/** One curve through samples i to j, or null when it would miss them. */
function fit(samples, i, j, fine) {
  const a = samples[i], d = sub(samples[j], a), size = d.reduce((sum, v) => sum + v * v, 0);
  // Spine turns a bone the shorter way between two keys, so a span near half a turn is refused.
  // The test reads the first field, so it limits x as well.
  if (Math.abs(d[0]) > 170) return null;
  // The handles stand at a third and two thirds of the time, so time runs evenly along the curve
  // and sample n can be compared at u directly. One pair of heights serves x and y together.
  const misses = (c2, c4) => {
    for (let n = i + 1; n < j; n++) {
      const u = (n - i) / (j - i), at = 3 * u * (1 - u) ** 2 * c2 + 3 * u * u * (1 - u) * c4 + u ** 3;
      if (samples[n].some((v, k) => Math.abs(a[k] + d[k] * at - v) > fine)) return true;
    }
    return false;
  };
  if (!misses(1 / 3, 2 / 3)) return {};
  // With almost no change from end to end, a curve scaled by that change cannot follow what
  // happens between, and the division by `size` below would blow up.
  if (size < fine * fine) return null;
  let pp = 0, pq = 0, qq = 0, yp = 0, yq = 0; // least squares
  for (let n = i + 1; n < j; n++) {
    const u = (n - i) / (j - i), p = 3 * u * (1 - u) ** 2, q = 3 * u * u * (1 - u), y = samples[n].reduce((sum, v, k) => sum + (v - a[k] - d[k] * u ** 3) * d[k], 0) / size;
    pp += p * p; pq += p * q; qq += q * q; yp += p * y; yq += q * y;
  }
  const det = pp * qq - pq * pq, c2 = (yp * qq - yq * pq) / det, c4 = (yq * pp - yp * pq) / det;
  // A single sample between the ends gives p = q = 0.375 and det = 0, so a span of two samples can
  // be straight but not curved.
  return det > 1e-9 && Math.max(Math.abs(c2), Math.abs(c4)) < 3 && !misses(c2, c4) ? { curve: 0.333, c2: round(c2, 3), c3: 0.667, c4: round(c4, 3) } : null;
}

/** As few keys as give the samples again; none for what stays as it is drawn. */
function timeline(samples, { fields, fine, digits, rest }) {
  const still = samples.every(value => value.every((v, k) => Math.abs(v - samples[0][k]) < fine / 2)), last = still ? 0 : samples.length - 1, keys = [];
  for (let i = 0; i <= last;) {
    const key = { time: time(i / SUB), ...Object.fromEntries(fields.map((field, k) => [field, round(samples[i][k], digits)])) };
    let next = i + 1, curve = {};
    // A longer span may fit after a shorter one failed, so the search ends after six failures in a
    // row. Without a fit the next sample gets the next key.
    for (let j = i + 2, failed = 0; j <= last && failed < 6; j++) {
      const found = fit(samples, i, j, fine);
      if (found) { next = j; curve = found; failed = 0; } else failed++;
    }
    keys.push({ ...key, ...curve });
    i = next;
  }
  // A still line is dropped when its one key equals the rest value; a bone held at another value
  // keeps that key.
  return still && fields.every(field => keys[0][field] === rest) ? null : keys;
}

function bonesOf(figure, clip) {
  const samples = sample(figure, clip), out = {};
  for (const [name, moved] of Object.entries(samples)) {
    for (const [kind, form] of Object.entries(KINDS)) {
      const values = moved[kind], keys = timeline(clip.loop ? [...values.slice(0, -1), values[0]] : values, form);
      if (keys) (out[name] ??= {})[kind] = keys;
    }
  }
  return out;
}

function slotsOf({ hidden = [] }, { fade = {}, tint = {}, shows = {} }, slots) {
  const fades = (span, color) => span && [[span[0], 'ffffffff'], [span[1], color]], out = {};
  for (const { name } of slots) {
    const there = !hidden.includes(name), lines = {};
    // The first that exists wins: own tint, own fade to DARK, tint for all, fade for all to DULL.
    const colours = tint[name] ?? fades(fade[name], DARK) ?? tint.all ?? fades(fade.all, DULL);
    if (colours && (there || shows[name])) lines.color = [...(colours[0][0] ? [[0, 'ffffffff']] : []), ...colours].map(([frame, color]) => ({ time: time(frame), color }));
    // The frames in `shows` toggle the slot: with [5, 9] a drawn slot is there from 0, gone at 5
    // and back at 9.
    if (shows[name]) lines.attachment = [0, ...shows[name]].map((frame, i) => ({ time: time(frame), name: there === (i % 2 === 0) ? name : null }));
    if (Object.keys(lines).length) out[name] = lines;
  }
  return out;
}

export function skeleton(rig, motion) {
  // Draw order keys count in places of `order`: a slot at 2 that takes the place of one at 5 gets
  // the offset +3.
  const { name, bounds, bones, slots } = rig, figure = prepare(rig, motion), order = slots.map(slot => slot.name);
  const animation = clip => {
    const moved = slotsOf(motion, clip, slots);
    return {
      ...(Object.keys(moved).length && { slots: moved }),
      bones: bonesOf(figure, clip),
      ...(clip.over && { drawOrder: [{ time: 0 }, ...clip.over.map(([frame, slot, other]) => ({ time: time(frame), offsets: [{ slot, offset: order.indexOf(other) - order.indexOf(slot) }] }))] }),
      ...(clip.hit && { events: [{ time: time(clip.hit), name: 'event1' }] }),
    };
  };
  return {
    skeleton: { hash: name, spine: '3.8.99', ...bounds },
    bones: bones.map(bone => Object.fromEntries(['name', 'parent', 'length', 'rotation', 'x', 'y'].filter(field => bone[field]).map(field => [field, bone[field]]))),
    slots: slots.map(slot => ({ name: slot.name, bone: slot.bone, ...(!motion.hidden?.includes(slot.name) && { attachment: slot.name }) })),
    skins: [{ name: 'default', attachments: Object.fromEntries(slots.map(({ name: slot, x, y, rotation, width, height }) => [slot, { [slot]: { x, y, rotation, width, height } }])) }],
    events: { event1: {} },
    animations: Object.fromEntries(Object.entries(motion.clips).map(([title, clip]) => [title, animation(clip)])),
  };
}
