// From key poses to bones. What poses say stands in README.md.
import { reach, slideOn, standOn, stride, strideOnKnee } from './feet.mjs';
import { add, deg, limit, mix, near, spin, sub, wrap } from './geometry.mjs';
import { track } from './track.mjs';

const FPS = 30;
export const SUB = 4; // samples a frame
const ORIGIN = { at: [0, 0], dir: 0 };
const smooth = u => { const t = Math.min(1, Math.max(0, u)); return t * t * (3 - 2 * t); };

/**
 * A rig with what `moves` of its figure says. `bones` are as they are drawn: where each begins, which way it points and,
 * seen from there, the middle of its picture.
 */
export function prepare({ bones: list, slots }, motion) {
  const bones = {};
  // A parent has to come before its children in the list; otherwise the child is measured from the
  // origin.
  for (const bone of list) {
    const up = bones[bone.parent] ?? ORIGIN, slot = slots.find(({ bone: name }) => name === bone.name);
    bones[bone.name] = { ...bone, at: add(up.at, spin([bone.x, bone.y], up.dir)), dir: near(up.dir + bone.rotation, 0), middle: slot ? [slot.x, slot.y] : [0, 0] };
  }
  const { limbs = {}, aims = [] } = motion;
  // The defaults come before `motion`, so a figure can replace them. Bones of limbs count as aims,
  // which makes their pose values directions in space. `home` stays null until the first clip is
  // sampled.
  return { stand: {}, feet: {}, rides: [], holds: {}, loose: {}, ...motion, limbs, bones, aims: [...Object.values(limbs).flat(), ...aims], home: null };
}

/** The tracks of a clip, by the names that its poses use. */
function tracksOf({ bones, limbs, aims, feet, stand, home }, clip) {
  const single = pose => { // near_arm: [a, b] -> arm_near_up: a, arm_near_low: b
    const out = { ...pose };
    for (const [limb, chain] of Object.entries(limbs)) if (limb in out) { chain.forEach((bone, i) => { out[bone] = pose[limb][i]; }); delete out[limb]; }
    return out;
  };
  const read = (name, value) => {
    const ground = name in feet && Array.isArray(value);
    // 'here' leaves the value open until the part comes loose. A list given for a foot is place,
    // lift and tilt, so [40] becomes [40, 0, 0]; a bare number means the foot is free.
    return { ground, value: value === 'here' ? null : ground ? [...value, 0, 0].slice(0, 3) : [value].flat() };
  };
  const drawn = name => name in feet ? [0] : name.endsWith('_size') ? [1, 1] : name.endsWith('_at') ? [0, 0] : aims.includes(name) ? bones[name].dir : 0;
  const first = single(stand), keys = clip.keys.map(key => ({ frame: key[0], way: key.length > 2 ? key[1] : 'flow', pose: single(key.at(-1)) }));
  const out = {};
  for (const name of new Set([...aims, ...Object.keys(feet), ...[first, ...keys.map(({ pose }) => pose)].flatMap(Object.keys)])) {
    const own = keys.filter(({ pose }) => name in pose).map(({ frame, way, pose }) => ({ frame, way, ...read(name, pose[name]) }));
    if (name.endsWith('_lies')) { out[name] = Object.assign(track(own), { from: own[0] }); continue; }
    // What the first clip left in `home` goes before the figure's stand, and the stand before the
    // drawn pose.
    const rest = { way: 'flow', ...home?.[name] ?? read(name, first[name] ?? drawn(name)) };
    if (own[0]?.frame !== 0) own.unshift({ ...rest, frame: 0 });
    const end = own.at(-1), turns = name in bones && !rest.ground && !end.ground;
    // A loop closes on its own first key, so its ends meet. Other clips return to rest unless they
    // stay, and a bone does so by the shorter turn.
    if (clip.loop) own.push({ ...own[0], way: 'flow', frame: clip.length });
    else if (!clip.stays) own.push({ ...rest, frame: clip.length, value: turns ? [near(rest.value[0], end.value[0])] : rest.value });
    out[name] = name in feet ? footTrack(own, clip.loop) : track(own, clip.loop);
  }
  return out;
}

/** A foot may stand at some keys and be free at others; `share` says how much it stands. */
function footTrack(keys, loop) {
  // Keys of one kind that are only some of the foot's keys do not span the whole round, so their
  // track is not closed into a loop.
  const part = some => some.length ? track(some, loop && some.length === keys.length) : null;
  const free = part(keys.filter(({ ground }) => !ground)), ground = part(keys.filter(key => key.ground));
  const share = free && ground ? track(keys.map(key => ({ ...key, value: [key.ground ? 1 : 0] })), loop) : () => [ground ? 1 : 0];
  return Object.assign(frame => free?.(frame) ?? [0], { ground, share });
}

/** A pendulum on a spring, which stays behind when its joint moves or turns. Gives how far it is off. */
function swinging(swing, [beats, damping, weight = 1, jerk = Infinity], length, dir, at) {
  const time = 1 / FPS / SUB, pull = 2 * Math.PI * beats, turn = swing.dir + swing.off;
  const pace = sub(at, swing.at).map(v => v / time), gain = sub(pace, swing.pace).map(v => v / time), across = spin([0, 1], turn);
  const push = limit(deg((gain[0] * across[0] + gain[1] * across[1]) / length) * weight, 1000 * jerk);
  // With 2 beats, 10 degrees off pull back at about 1579 degrees per second squared, which adds
  // some 13 to the speed in one step of 1/120 second. The new speed then moves the part, so the
  // order matters.
  const speed = swing.speed + (pull * pull * (dir - turn) - 2 * damping * pull * swing.speed - push) * time;
  return Object.assign(swing, { dir, at, off: turn + speed * time - dir, speed, pace }).off;
}

/** Rotation, shift and size of every bone, sample by sample. The first clip says where the others begin and end. */
export function sample(figure, clip) {
  const { bones, aims, rides, feet, holds, home } = figure, { length, loop, stays, late = {}, gait = {} } = clip;
  const tracks = tracksOf(figure, clip), loose = { ...figure.loose, ...clip.loose }, legs = {}, stood = {}, swings = {};
  for (const [foot, leg] of Object.entries(feet)) {
    if (gait[foot] && leg.bones?.length > 1) strideOnKnee(bones, tracks, leg, gait[foot], length);
    else if (gait[foot]) tracks[foot].ground = stride(gait[foot], length);
    // This has to follow the gait: strideOnKnee writes tracks for thigh and shin, and bones with a
    // track of their own are not handed to standOn.
    for (const bone of leg.bones ?? []) if (!(bone in tracks) || `${bone}_lies` in tracks) legs[bone] = foot;
  }
  const out = Object.fromEntries(Object.keys(bones).map(name => [name, { rotate: [], translate: [], scale: [] }]));
  for (let step = loop ? -4 * length * SUB : 0; step <= length * SUB; step++) { // loose parts of a loop need a few rounds to find their swing
    const frame = step / SUB, now = {};
    for (const bone of Object.values(bones)) {
      const { name } = bone, up = now[bone.parent] ?? ORIGIN, lag = late[name] ?? 0;
      // A late bone catches up over the last four frames, so that all end together. With length 30
      // and a lag of 2, frame 26 reads 24, frame 28 reads 27 and frame 30 reads 30.
      const f = loop ? wrap(frame - lag, length) : Math.max(0, frame - lag * smooth((length - frame) / 4));
      const turn = tracks[name]?.(f)[0], lies = tracks[`${name}_lies`], torn = lies && frame >= lies.from.frame;
      let at = add(up.at, spin(add([bone.x, bone.y], tracks[`${name}_at`]?.(f) ?? [0, 0]), up.dir));
      // Without a track the bone keeps its drawn angle to its parent. An aim is a direction in
      // space, a ride turns along with its parent, and the rest turn from their drawn direction
      // whatever the parent does.
      let dir = turn === undefined ? up.dir + bone.rotation : aims.includes(name) ? turn : turn + (rides.includes(name) ? up.dir + bone.rotation : bone.dir);

      const foot = legs[name], leg = feet[foot ?? name], ground = tracks[foot ?? name]?.ground?.(f);
      if (foot && !torn) {
        const isFoot = name === leg.bones.at(-1);
        // Solved once a sample, at the top bone; the others of the leg read the result, so they
        // must come later in the list.
        if (name === leg.bones[0]) stood[foot] = standOn(bones, leg, at, ground, tracks.root_size?.(frame), stood[foot]);
        dir = bone.dir + stood[foot][isFoot ? 'turn' : 'upper'];
        if (isFoot) at = stood[foot].joint;
      } else if (!foot && ground) {
        const place = slideOn(bone, leg, at, ground), [share] = tracks[name].share(f), hand = at;
        dir += (bone.dir + place.turn - dir) * share;
        at = mix(at, place.joint, share);
        if (holds[name]) reach(...holds[name].map(arm => now[arm]), hand, at); // the hand keeps its hold of a staff
      }
      if (loose[name]) {
        const rest = home?.[name]?.off ?? 0, off = swinging(swings[name] ??= { dir, at, off: rest, speed: 0, pace: [0, 0] }, loose[name], bone.length, dir, at);
        // Outside loops the swing fades into its rest: from 60% of the clip to its end, or, if it
        // stays, from 11 to 5 frames before the end.
        dir += off + (rest - off) * (loop ? 0 : smooth(stays ? 1 - (length - 5 - frame) / 6 : frame / length / 0.4 - 1.5));
      }
      if (torn) {
        lies.from.value ??= [...add(at, spin(bone.middle, dir)), dir];
        const [x, y, turned] = lies(frame);
        dir = turned;
        // Keys of a torn part place the middle of its picture, so the joint is worked back from
        // there.
        at = sub([x, y], spin(bone.middle, dir));
      }
      now[name] = { at, dir, f };
    }
    // Written only once the whole skeleton is set, because reach still changes arms that were
    // placed earlier in the sample.
    if (step >= 0) for (const { name, parent, x, y, rotation } of Object.values(bones)) {
      const { at, dir, f } = now[name], up = now[parent] ?? ORIGIN, { rotate, translate, scale } = out[name];
      rotate.push([near(dir - up.dir - rotation, rotate.at(-1)?.[0] ?? 0)]);
      translate.push(sub(spin(sub(at, up.at), -up.dir), [x, y]));
      scale.push(tracks[`${name}_size`]?.(f) ?? [1, 1]);
    }
  }
  figure.home ??= Object.fromEntries(Object.entries(tracks).map(([name, of]) => {
    const lag = late[name.replace(/_(at|size)$/, '')] ?? 0;
    // A late bone shows at frame 0 of a loop what its track says `lag` frames before the end: with
    // length 40 and a lag of 3, frame 37.
    return [name, { ground: Boolean(of.ground), value: (of.ground ?? of)(lag && length - lag), off: swings[name]?.off }];
  }));
  return out;
}
