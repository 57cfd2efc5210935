// Feet that keep their place on the ground, and the limbs that follow.
import { add, deg, len, limit, near, spin, sub, wrap } from './geometry.mjs';
import { track } from './track.mjs';

const GROUND = 300 / 0.26 / 30; // how far it passes in a frame of the run

/** Where a foot is in a run: on the ground it goes back evenly with it, then forward through the air. */
export function stride([phase, share, reach, air], length) {
  const off = share * length, back = reach - GROUND * off;
  const swing = frame => {
    const u = (frame - off) / (length - off), along = -GROUND * (length - off) * 0.45;
    return [back + (reach - back) * u * u * (3 - 2 * u) + along * u * (1 - u) * (1 - 2 * u), air * Math.sin(Math.PI * u ** 0.8) ** 1.5, 0];
  };
  const path = typeof air === 'number' ? frame => frame <= off ? [reach - GROUND * frame, 0, 0] : swing(frame) : track([
    { frame: 0, way: 'ground', value: [reach, 0, 0] },
    { frame: off, way: 'ground', value: [back, 0, 0] },
    ...air.map(([time, x, ...pose]) => ({ frame: off + time * (length - off), way: 'flow', value: [back + (reach - back) * x, ...pose] })),
    { frame: length, way: 'flow', value: [reach, 0, 0] },
  ], true);
  return frame => path(wrap(frame - phase * length, length));
}

/** The same for a leg with a knee, whose way through the air is given in turns of thigh and shin. */
export function strideOnKnee(bones, tracks, leg, [phase, share, reach, air], length) {
  const [thigh, shin] = leg.bones.map(name => bones[name]), hip = bones[thigh.parent], off = share * length, ground = [];
  for (let i = 0; i <= 8; i++) {
    const frame = off * i / 8, now = wrap(frame + phase * length, length);
    const socket = add(add(hip.at, tracks[`${hip.name}_at`](now)), spin(sub(thigh.at, hip.at), tracks[hip.name](now)[0]));
    const step = standOn(bones, leg, socket, [reach - GROUND * frame, 0, 0], tracks.root_size?.(now), ground.at(-1));
    const knee = add(socket, spin(sub(shin.at, thigh.at), step.upper));
    ground.push({ ...step, frame, gives: spin(sub(step.joint, knee), -thigh.dir - step.upper) });
  }
  const loop = (stands, swings) => {
    const path = track([
      ...ground.map(key => ({ frame: key.frame, way: 'ground', value: stands(key) })),
      ...air.map(([time, ...turns]) => ({ frame: off + time * (length - off), way: 'flow', value: swings(turns) })),
      { frame: length, way: 'flow', value: stands(ground[0]) },
    ], true);
    return frame => path(wrap(frame - phase * length, length));
  };
  tracks[thigh.name] = loop(({ upper }) => [upper], ([turn]) => [turn]);
  tracks[shin.name] = loop(({ turn }) => [turn], ([, turn]) => [turn]);
  tracks[`${shin.name}_at`] = loop(({ gives }) => gives, () => [0, 0]);
}

/** How thigh and foot of a leg turn when its sole stands somewhere, and where the bone with the foot begins. */
export function standOn(bones, { bones: names, sole, give, stiff = 0.5 }, socket, [x, lift, tilt], [wide, high] = [1, 1], before) {
  const upper = bones[names[0]], lower = bones[names.at(-1)], bone = sub(lower.at, upper.at);
  const solve = turn => {
    const edge = [sole[turn > 0 ? 0 : 1], 0]; // tips over heel or toe
    const way = sub(sub([(edge[0] + x) / wide, lift / high], spin(sub(edge, lower.at), turn)), socket), miss = len(way) - len(bone);
    return { turn, way, miss, cost: miss ** 2 + stiff * (turn - tilt) ** 2 };
  };
  const [from, to] = before ? [before.turn - 5, before.turn + 5] : [-60, 60]; // no leaps from one bend of the knee to the other
  let best = solve(from);
  const better = turn => { const next = solve(turn); if (next.cost < best.cost) best = next; };
  for (let turn = from + 1; turn <= to; turn++) better(turn);
  for (let step = 0.5; step > 0.01; step /= 2) { better(best.turn - step); better(best.turn + step); }
  const length = len(bone) + limit(best.miss, give), far = len(best.way) || 1;
  const thigh = deg(Math.atan2(best.way[1], best.way[0]) - Math.atan2(bone[1], bone[0]));
  return {
    turn: best.turn, joint: add(socket, best.way.map(v => v / far * length)),
    upper: names.length === 1 ? best.turn : before ? near(thigh, before.upper) : thigh,
  };
}

/** The same for a single bone whose top may slide under the clothes before it has to tip. */
export function slideOn({ at: top }, { sole, slack }, joint, [x, lift, tilt]) {
  const place = turn => { const edge = sole[turn > 0 ? 0 : 1]; return add([edge + x, lift], spin([top[0] - edge, top[1]], turn)); };
  const off = top[0] + x - joint[0], beyond = Math.max(0, Math.abs(off) - slack);
  const slide = slack && Math.sign(off) * (Math.min(slack, Math.abs(off)) + 6 * (1 - Math.exp(-beyond / 6)));
  let low = -80, high = 80;
  for (let i = 0; i < 30; i++) { const turn = (low + high) / 2; if (place(turn)[0] - joint[0] > slide) low = turn; else high = turn; }
  return { turn: low + tilt, joint: place(low + tilt) };
}

/** Bends an arm so that its hand goes from one place to another, the elbow staying on its side. */
export function reach(upper, lower, hand, to) {
  const way = (a, b) => { const [x, y] = sub(b, a); return { far: len([x, y]), dir: deg(Math.atan2(y, x)) }; };
  const above = way(upper.at, lower.at), below = way(lower.at, hand), goal = way(upper.at, to), a = above.far, b = below.far;
  const c = Math.min(a + b - 0.5, Math.max(Math.abs(a - b) + 0.5, goal.far));
  const side = Math.sign(near(above.dir - way(upper.at, hand).dir, 0)) || 1, dir = goal.dir + side * deg(Math.acos((a * a + c * c - b * b) / (2 * a * c)));
  const elbow = add(upper.at, spin([a, 0], dir));
  upper.dir += near(dir - above.dir, 0);
  lower.dir += near(way(elbow, to).dir - below.dir, 0);
  lower.at = elbow;
}
