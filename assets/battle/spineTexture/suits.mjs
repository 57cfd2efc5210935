// Draws the third and the fourth suit into suit03 and suit04:  node suits.mjs
// A drawing is a list of layers from back to front, drawn around its pivot. Nothing to install.
import { mkdirSync, writeFileSync } from 'node:fs';

// ---- the hand ----

const INK = '#14121c';
/**
 * Drawings of the far side are mixed with this colour at 24 percent in `write`; white becomes
 * #cbccd3.
 */
const FAR = '#262b48';
const n = (value) => String(Math.round(value * 10) / 10 + 0);
/**
 * `t` is the share of `b`: 0 gives `a` and 1 gives `b`. Both must be written as # and six hex
 * digits, since the channels are cut out at 1, 3 and 5.
 */
const mix = (a, b, t) => '#' + [1, 3, 5].map((i) => Math.round(parseInt(a.slice(i, i + 2), 16) * (1 - t) + parseInt(b.slice(i, i + 2), 16) * t).toString(16).padStart(2, '0')).join('');

/** Points "x y", soft unless marked as corner: "x y!". */
const points = (text) => [...text.matchAll(/(-?[\d.]+) (-?[\d.]+)(!?)/g)].map(([, x, y, corner]) => [+x, +y, corner === '!']);
/**
 * Returns new points and carries the corner mark along, so the shifted copy is traced with the
 * same bends as the shape itself.
 */
const moved = (list, dx, dy) => list.map(([x, y, corner]) => [x + dx, y + dy, corner]);
/** Adds the other half, mirrored at x = 0; the points run from top to bottom on the right. */
const both = (text) => { const half = points(text); return [...half, ...half.filter(([x]) => x !== 0).reverse().map(([x, y, corner]) => [-x, y, corner])]; };
/**
 * Eight soft points, clockwise from the top; y grows downwards, hence the minus before the cosine.
 * `trace` bends them into a near circle.
 */
const ring = (x, y, r) => Array.from({ length: 8 }, (_, i) => [x + r * Math.sin((i * Math.PI) / 4), y - r * Math.cos((i * Math.PI) / 4), false]);
/**
 * Outer radius `R` and inner radius `r` take turns, and all points are corners. `count` is the
 * number of tips and `turn` is in degrees: 4 tips give 8 points, 45 degrees apart, the first tip
 * straight up.
 */
const star = (x, y, R, r, count = 4, turn = 0) => Array.from({ length: count * 2 }, (_, i) => { const a = ((turn + (i * 180) / count) * Math.PI) / 180, l = i % 2 ? r : R; return [x + l * Math.sin(a), y - l * Math.cos(a), true]; });
const list = (shape) => (typeof shape === 'string' ? points(shape) : shape);

/**
 * Turns points into path data. A soft point gets a handle parallel to the line between its two
 * neighbours, so the curve passes through it without a kink; a corner gets none and may break the
 * direction.
 */
function trace(shape, closed = true) {
  const p = list(shape), at = (i) => p[(i + p.length) % p.length];
  // `sign` 1 gives the handle that leaves point i, -1 the one that arrives. At the ends of an open
  // line the point stands in for its missing neighbour. The `|| 1` avoids a division by zero when
  // both neighbours coincide.
  const along = (i, sign, length) => {
    const [x, y] = at(i), a = closed || i > 0 ? at(i - 1) : at(i), b = closed || i < p.length - 1 ? at(i + 1) : at(i), d = Math.hypot(b[0] - a[0], b[1] - a[1]) || 1;
    return [x + (sign * length * (b[0] - a[0])) / d, y + (sign * length * (b[1] - a[1])) / d];
  };
  let text = `M${n(p[0][0])} ${n(p[0][1])}`;
  // An open line has one segment fewer than points; a closed one also runs from the last point
  // back to the first.
  for (let i = 0; i < p.length - (closed ? 0 : 1); i++) {
    const a = at(i), b = at(i + 1), end = `${n(b[0])} ${n(b[1])}`;
    // This must come before the handles are worked out: past this line at least one end is soft,
    // and the two fallbacks below rely on that.
    if (a[2] && b[2]) { text += `L${end}`; continue; }
    // Handles grow with the segment, so short and long ones bend alike: 100 units between two
    // points give handles of 35.
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]) * 0.35;
    let c1 = a[2] ? null : along(i, 1, length), c2 = b[2] ? null : along((i + 1) % p.length, -1, length);
    // A corner has no direction of its own, so its handle is put halfway to the handle of the soft
    // end.
    c1 ??= [(a[0] + c2[0]) / 2, (a[1] + c2[1]) / 2];
    c2 ??= [(b[0] + c1[0]) / 2, (b[1] + c1[1]) / 2];
    text += `C${n(c1[0])} ${n(c1[1])} ${n(c2[0])} ${n(c2[1])} ${end}`;
  }
  return text + (closed ? 'Z' : '');
}

// A layer is a function that gets the pen of its drawing: tint(colour) and clip().
const flat = (shape, colour) => (pen) => `<path fill="${pen.tint(colour)}" d="${trace(shape)}"/>`;
/**
 * INK skips the tint, so outlines keep one colour on near and far parts. Lines are open unless
 * `closed` is set.
 */
const line = (shape, colour, width, closed = false) => (pen) => `<path fill="none" stroke="${colour === INK ? INK : pen.tint(colour)}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" d="${trace(shape, closed)}"/>`;
/**
 * Takes the colour as it is, without the tint for far parts, and writes its numbers unrounded. The
 * face is built with it.
 */
const oval = (x, y, rx, ry, colour) => () => `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${colour}"/>`;
/** Outlined shape in [shade, base, light]. `bright` and `dark`: how far the shape is moved to leave light and shade free at its edges. */
const plate = (shape, [shade, base, light], { bright = [8, 7], dark = [-9, -8], ink = 8, outline = shape, open = false } = {}, ...inside) => (pen) => {
  // `edge` paints a large square with the moved shape cut out as a hole. Clipped to the unmoved
  // shape, a strip is left: moved by [8, 7] it lies at the upper left, by [-9, -8] at the lower
  // right. A null shift or a null colour gives no strip. Shapes must stay within 400 units of the
  // pivot.
  const d = trace(shape), edge = (by, colour) => (by && colour ? `<path fill="${pen.tint(colour)}" fill-rule="evenodd" d="M-400-400H400V400H-400Z${trace(moved(list(shape), ...by))}"/>\n` : '');
  // Light comes first, shade over it, then the details in their order. `flat(9)` lets a detail be
  // a nested list, such as a seam. A detail may itself be a plate, which takes its clip number
  // from the same pen.
  const within = edge(bright, light) + edge(dark, shade) + inside.flat(9).map((layer) => layer(pen) + '\n').join('');
  // Without strips and details `within` is an empty string, and no clip number is used up.
  const id = within && pen.clip();
  // The outline comes last and outside the clip, so it keeps its full width and covers the cut
  // ends of the details. It can follow another path than the fill, closed or open, and `ink` 0
  // leaves it out.
  return `<path fill="${pen.tint(base)}" d="${d}"/>\n${within && `<clipPath id="${id}"><path d="${d}"/></clipPath>\n<g clip-path="url(#${id})">\n${within}</g>\n`}${ink ? `<path fill="none" stroke="${INK}" stroke-width="${ink}" stroke-linejoin="round" stroke-linecap="round" d="${trace(outline, !open)}"/>` : ''}`;
};
/**
 * Switches off both strips, for plates that get their shade from facets or flat layers instead.
 */
const bare = { bright: null, dark: null };

/** Width, height and pivot, and the slot if it is not called like the drawing. */
const CANVAS = {
  '1-hand_left2': [102, 94, 46, 16, 'hand_right'], '1-hand_right': [76, 80, 38, 18, 'hand_right'], hand_left: [76, 80, 38, 18],
  arm_left: [64, 112, 32, 29], arm_left_1: [88, 92, 44, 43], arm_left_2: [54, 82, 27, 19], arm_left_3: [62, 92, 31, 28],
  arm_right: [88, 126, 44, 43], arm_right_2: [62, 92, 31, 28],
  leg_left: [78, 130, 39, 37], leg_right: [78, 130, 39, 37], leg_left_2: [120, 132, 38, 29], leg_right_2: [120, 132, 38, 29],
  body: [212, 204, 135, 144], head: [268, 214, 142, 192], Shield: [174, 174, 87, 87],
  weapon: [106, 276, 53, 233], hammer: [230, 276, 115, 233], axe: [230, 276, 115, 233],
};

function write(suit, name, ...layers) {
  // Far is a name with "left" not directly followed by 2: `arm_left_2` and `leg_left_2` are far,
  // `1-hand_left2` is near. A name must have an entry in CANVAS, otherwise this line throws.
  const [width, height, x, y, slot = name] = CANVAS[name], far = /left(?!2)/.test(name);
  // The count starts again for each drawing; suit and name in the id keep clips apart when several
  // drawings stand in one document.
  let clips = 0;
  const pen = { tint: (colour) => (far ? mix(colour, FAR, 0.24) : colour), clip: () => `${suit}-${name}-${++clips}` };
  // Layers are called here and not earlier, so one list can serve a near and a far drawing and
  // take the tint of the one it is written for.
  const art = layers.flat(9).map((layer) => layer(pen)).join('\n');
  // The folder is found from the place of this module, not from the working directory. `recursive`
  // also lets the call pass when the folder exists; drawings of the same name are overwritten.
  mkdirSync(new URL(`${suit}/`, import.meta.url), { recursive: true });
  // The group is moved to the pivot, so 0 0 in the point lists is the joint or grip around which
  // the part turns. What lies outside the canvas is cut off.
  writeFileSync(new URL(`${suit}/${name}.svg`, import.meta.url), `<svg xmlns="http://www.w3.org/2000/svg" version="1.1" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">\n<g id="${slot}" transform="translate(${x} ${y})">\n${art}\n</g>\n</svg>\n`);
}

// ---- what every suit shares: the limbs under the armour, the hands, the face ----

const LIMB = {
  arm: '-17 0 0 -4 17 0 19 40 19 56 13 70 0 75 -13 70 -19 56 -19 40',
  forearm: '-15 -2 0 -15.4 15 -2 19 17 17 44 0 54 -17 44 -19 17', forearmSides: '19 0 19 17 17 44 0 54 -17 44 -19 17 -19 0',
  thigh: '-26 -16 0 -30 26 -16 31 10 29 44 25 62 17 79 0 86 -17 79 -25 62 -29 44 -31 10',
  fist: '-15 -6 -24 6 -30 24 -29 42 -21 50 -14 47 -6 54 0 49 8 54 14 47 22 50 29 42 30 24 24 6 15 -6',
  hand: '-14 -6 -22 8 -28 26 -38 46 -36 57 -26 55 -17 40 -18 63 -10 71 -2 63 -1 43 5 63 13 68 19 59 13 40 24 53 33 53 34 43 24 24 23 17 37 16 47 8 45 -3 34 -3 16 -4',
};
/**
 * The shade covers the top down to 34 at the sides and 43 in the middle, a little below the lower
 * edge of the pauldrons (32 and 41), which are laid over it.
 */
const arm = (tones) => plate(LIMB.arm, tones, bare, flat('-30 -40! 30 -40! 30 34! 0 43 -30 34!', tones[0]));
/**
 * The fill is rounded at the top, but the outline runs from 19 0 round the lower end to -19 0 and
 * stays open, so no ink line crosses the elbow.
 */
const forearm = (tones) => plate(LIMB.forearm, tones, { ...bare, outline: LIMB.forearmSides, open: true }, flat('25 6! 7 31 0 71! 39 71!', tones[0]));
const thigh = (tones) => plate(LIMB.thigh, tones, { bright: [9, 0], dark: [-11, 0] }, flat('-40 -40! 40 -40! 40 18! 0 26 -40 18!', tones[0]));
/**
 * Returns a list and not one layer; `write` flattens it. The finger lines lie over the plate and
 * are not clipped by it.
 */
const fist = (tones) => [plate(LIMB.fist, tones, { bright: [7, 5], dark: [-9, -6] }), ...['-14.5 47 -13.8 34', '0 47 0 34', '14.5 47 13.8 34'].map((finger) => line(finger, INK, 4))];
const hand = (tones) => plate(LIMB.hand, tones, { bright: [6, 5], dark: [-7, -6] });
/** `put` writes a drawing. Far and near limbs are drawn alike; the near arm has its armour in the same drawings. */
function limbs(put, cloth, metal, pauldron, bracer, greave) {
  // The armour lists are used twice: alone for the far arm, and over the cloth for the near one.
  // This works because both drawings of a pair share the distances around the joint, such as 44 43
  // in `arm_left_1` and `arm_right`.
  put('arm_left', arm(cloth));
  put('arm_left_1', pauldron);
  put('arm_left_2', forearm(cloth));
  put('arm_left_3', bracer);
  put('arm_right', arm(cloth), pauldron);
  put('arm_right_2', forearm(cloth), bracer);
  put('hand_left', fist(metal));
  put('1-hand_right', fist(metal));
  put('1-hand_left2', hand(metal));
  for (const side of ['left', 'right']) {
    // Both legs get the same layers; the darker left one comes from the tint in `write`.
    put(`leg_${side}`, thigh(cloth));
    put(`leg_${side}_2`, greave);
  }
}

/**
 * The null stands in the place of the light, so skin gets no light strip.
 */
const SKIN = ['#cc8a5e', '#f0b987', null], BROW = '#6f2c1b';
/**
 * `w` is half the width of the white. Dark and colour sit 3 and 4 units to the right of the
 * centre, which turns the gaze that way; the narrower eye, 11 against 14, is the one turned away.
 */
const eye = (x, w) => [oval(x, -48, w, 18.5, '#fffdf6'), oval(x + 3, -46, w * 0.66, 14.8, INK), oval(x + 4, -40.5, w * 0.36, 5.2, '#4aa39f'), oval(x + (w > 12 ? 1 : 0), -53, 3.6, 4.6, '#ffffff')];
const face = [
  plate('-44 -54 -40 -26 -18 -2 16 9 48 6 72 -14 80 -40 78 -58 82 -80 78 -112 40 -138 -14 -136 -44 -100', SKIN, { bright: null, dark: [-7, -8] }, flat('-50 -40! -20 -60 0 -78 40 -86 90 -76! 90 -150! -50 -150!', SKIN[0])),
  oval(-8, -20, 11, 6.5, '#e58f62'), oval(66, -20, 5, 6, '#e58f62'), eye(13, 14), eye(57, 11),
  line('-4 -53 2 -66 15 -70 29 -62', INK, 6), line('43 -62 55 -70 66 -66 70 -56', INK, 6),
  flat('-10 -78! 8 -90 33 -80! 32 -71! 12 -79', BROW), flat('42 -80! 60 -90 77 -82! 62 -80 43 -71!', BROW),
  line('33 -32 40 -27 47 -33', SKIN[0], 5.5), line('23 -13 38 -11 53 -19', INK, 5.5),
];

/** Cut stone: a diamond of four facets. */
const gem = (x, y, r, [shade, base, light, glint], ink = 6) => {
  // The stone is a quarter higher than wide: r = 11 around 0 -46 reaches from -11 to 11 across and
  // from -59.75 to -32.25 down. The "!" keeps the four tips sharp.
  const at = (dx, dy) => `${x + dx * r} ${y + dy * r * 1.25}! `, rim = at(0, -1) + at(1, 0) + at(0, 1) + at(-1, 0);
  // Three facets are painted and the upper right one is left in the base colour. The brightest
  // tone goes to the upper left, in keeping with the light on the plates.
  return plate(rim, [null, base, null], { ink, bright: null, dark: null }, flat(at(0, -1) + at(0, 0) + at(-1, 0), glint), flat(at(0, 0) + at(0, 1) + at(-1, 0), light), flat(at(0, 0) + at(1, 0) + at(0, 1), shade));
};

// ---- suit03: blackened steel, deep red, embers in the seams ----
{
  // Tones stand in the order that `plate` takes apart: shade, base, light. `coal` has a fourth,
  // the brightest facet of a gem.
  const steel = ['#322d3a', '#575060', '#a69cab'], red = ['#6d1722', '#b02a2e', '#ea6248'];
  const [deep, hot, core] = ['#d8431f', '#ff9a2e', '#ffe08a'], coal = [deep, hot, core, '#fff6d2'];
  // Three lines on the same path, each narrower than the one below: width 6 gives 10, 6 and 2.4.
  // Used inside a plate, the points may lie beyond its edge, where the clip cuts the ends.
  const seam = (shape, width = 6) => [line(shape, deep, width + 4), line(shape, hot, width), line(shape, core, width * 0.4)];
  const put = (name, ...layers) => write('suit03', name, ...layers);

  // The red plate lies behind and shows below the steel one, whose lower edge ends at 24 while the
  // red reaches 41.
  const pauldron = [
    plate('-29 8! 0 16 30 8! 28 32! 0 41 -28 32!', red, { bright: [8, 0], dark: [-12, -3] }),
    plate('-36 14! -33 -6 -36 -35! -14 -27 4 -35 26 -28 35 -8 36 14! 0 24', steel, { bright: [9, 8], dark: [-12, -6] }, seam('-44 5 0 14 44 5')),
  ];
  const bracer = [
    plate('-24 12! 0 17 24 12! 20 30 24 50! 0 57 -24 50! -20 30', steel, { bright: [8, 0], dark: [-10, 0] }, seam('-30 42 0 48 30 42', 5)),
    plate('0 -23! 14 -14 21 2 12 17 0 21 -12 17 -21 2 -14 -14', steel, { bright: [6, 6], dark: [-7, -7] }),
  ];
  // Shin and foot are one plate, and two ink lines divide it. They start and end outside the
  // shape, so the clip lets them run right up to the outline. The knee plate covers the upper
  // edge.
  const greave = [
    plate('-23 10! 23 10! 25 36 21 60 46 66 76 92! 74 95! -28 95! -30 78 -24 60 -26 36', steel, { bright: [8, 3], dark: [-8, -7] },
      line('-40 62 0 66 26 58', INK, 6), line('36 62 31 80 34 100', INK, 6), seam('-3 34 -2 52', 5)),
    plate('0 -23! 18 -14 24 2 14 18 0 30! -14 18 -24 2 -18 -14', red, { bright: [7, 7], dark: [-8, -8] }),
    gem(0, 1, 9, coal, 4),
  ];

  // Fills all limb drawings of the suit; the order of the arguments decides what is cloth and what
  // is metal.
  limbs(put, red, steel, pauldron, bracer, greave);
  // The red and the steel chest plates share their upper contour, but the steel ends higher, so
  // red shows as a skirt below it. The three seams start at 18 -62, where the gem hides their
  // junction.
  put('body',
    plate('-10 -118! -52 -126 -80 -110 -94 -72 -112 -34! -94 -34 -88 -4! -74 -22 -56 -14! -50 -60', red, { bright: [6, 6], dark: [-8, -12] }, line('-66 -104 -78 -66 -86 -36', red[0], 5)),
    plate('24 -8! 64 -8! 71 12 62 34! 40 26 26 18', steel, { bright: [7, 0], dark: [-8, -8] }),
    plate('-66 -8! -22 -8! -18 14 -36 38! -62 26 -70 10', steel, { bright: [7, 0], dark: [-8, -8] }),
    plate('-12 -8! 48 -8! 50 34! 34 28 20 54! 4 28 -12 36!', red, { bright: [7, 0], dark: [-9, 0] }),
    plate('-26 -116 -52 -104 -64 -72 -56 -34 -56 -8! 0 -2 56 -8! 56 -34 66 -70 52 -104 28 -116', red, { bright: null, dark: [-13, -4] }),
    plate('-26 -116 -52 -104 -66 -72 -58 -40! -20 -34 18 -24! 50 -34 60 -42! 67 -70 52 -104 28 -116', steel, { bright: [9, 3], dark: [-13, -4] },
      seam('18 -62 -14 -82 -50 -86', 7), seam('18 -62 44 -82 70 -86', 7), seam('18 -62 18 -10', 7)),
    gem(18, -62, 16, coal),
    plate('-58 -18! 0 -11 59 -18! 59 -1! 0 7 -59 -1!', steel, { bright: [0, 6], dark: null }),
    gem(18, -4, 11, coal),
    plate('-50 -104! -46 -126 0 -137 46 -126 54 -106! 6 -86', steel, { bright: null, dark: [-4, -11] }),
  );

  // Parsed once here, because the two inner flames are worked out from the same points.
  const flames = points('62 -120! 54 -150 26 -168 -14 -187! 0 -170 -12 -162 -40 -166 -86 -186! -70 -164 -78 -150 -98 -146 -137 -152! -112 -132 -104 -116 -114 -98 -137 -72! -110 -76 -90 -62 -60 -66!');
  // Shrinks the flames towards -6 -92, corner marks included. At 0.74 the point 62 -120 moves to
  // 44.3 -112.7, which leaves a rim of the darker colour around it.
  const inner = (scale) => flames.map(([x, y, corner]) => [-6 + (x + 6) * scale, -92 + (y + 92) * scale, corner]);
  // The flames come first, so that face and helmet cover their middle and the tips stick out
  // behind. The helmet plates follow the face, whose shaded forehead they cover.
  put('head',
    plate(flames, [null, deep, null], bare, flat(inner(0.87), hot), flat(inner(0.74), core)),
    face,
    plate('-72 -60! -30 -60! -20 -6! -60 6 -100 -4! -86 -30', red, { bright: [8, 2], dark: [-4, -10] }, line('-100 -34 -60 -26 -20 -34', INK, 6)),
    plate('-48 -98! -6 -98! -15 -62 -6 -36 14 -24! 10 -8 24 12! -8 12 -38 -10 -52 -48', steel, { bright: [8, 4], dark: [-6, -8] }, seam('-32 -60 -26 -34 -10 -14', 5)),
    plate('92 -84! 88 -118 60 -144 12 -150 -40 -142 -72 -114 -78 -78 -74 -52! -44 -66 -8 -74! 4 -90 34 -97 62 -96', steel, { bright: null, dark: [-10, -10] },
      flat('-64 -74! -62 -106 -40 -124 -20 -130! -38 -114 -48 -96 -50 -80!', steel[2]), seam('70 -124 30 -138 -20 -136 -54 -112', 6)),
    plate('40 -70! 28 -88 0 -90 -22 -72! -38 -90 -70 -112! -38 -115 0 -112 28 -110! 40 -122! 52 -111! 76 -114 108 -134! 104 -106 92 -86! 70 -96 50 -90', red, { bright: [3, 8], dark: [-3, -6] }),
    gem(40, -104, 10, coal),
  );

  // `both` needs the right half from top to bottom, with the first and last point on x = 0. Those
  // two are not doubled: the 7 points of the rim become 12.
  put('Shield',
    plate(both('0 -64 30 -64 62 -76! 68 -30 60 20 36 56 0 82!'), steel, { bright: [7, 7], dark: [-7, -7] }),
    plate(both('0 -47 26 -47 48 -53! 51 -22 45 14 28 40 0 60!'), red, { bright: null, dark: [-9, -9] }),
    flat('4 46 -26 36 -34 8 -25 -12! -17 2 -10 -2! -16 -24 2 -52! 3 -30 25 -14 31 12 23 36', deep),
    flat('4 40 -15 32 -20 12! -8 16 -2 4 4 -18! 10 0 21 8 19 30', hot),
    flat('4 38 -5 30 0 17! 6 9! 13 22 11 33', core),
  );

  // The hand holds the weapon at 0 0. The tip at -227 plus half the outline stays inside the 233
  // units above the pivot. The guard is drawn after blade and grip to cover the place where they
  // meet.
  put('weapon',
    plate('12 -24! 18 -60 34 -92! 22 -96 22 -136 42 -170! 25 -172 22 -198 4 -227! -6 -206 -20 -186 -38 -180! -24 -160 -22 -124 -36 -104! -20 -92 -14 -60 -12 -24!', steel, { bright: [10, 5], dark: [-8, -6] },
      seam('0 -24 -4 -70 4 -110 -4 -150 4 -192', 9)),
    plate('-8 -22! 8 -22! 8 20! -8 20!', red, { bright: [6, 0], dark: [-7, 0] }),
    plate(ring(0, 24, 12), steel, { bright: [5, 5], dark: [-5, -5] }),
    plate(both('0 -36 24 -36 46 -54! 42 -24 20 -12 0 -10!'), steel, { bright: [4, 6], dark: [-4, -7] }),
    gem(0, -46, 11, coal),
  );
  // The lines run along x = 108, just past the head's edge at 107, so the clip leaves about their
  // inner halves: the widest begins at 82, the next at 91, the core at 101. `side` is -1 or 1.
  const glow = (side) => { const x = side * 108, edge = `${x} -220! ${x} -74!`; return [line(edge, deep, 52), line(edge, hot, 34), line(edge, core, 14)]; };
  put('hammer',
    plate('-9 -100! 9 -100! 9 20! -9 20!', red, { bright: [6, 0], dark: [-7, 0] }),
    plate(ring(0, 26, 12), steel, { bright: [5, 5], dark: [-5, -5] }),
    plate(both('0 -198! 64 -190! 84 -206! 107 -182! 107 -110! 84 -86! 64 -102! 0 -94!'), steel, { bright: [9, 9], dark: [-9, -11] }, glow(-1), glow(1), line('-64 -196! -64 -96!', INK, 7), line('64 -196! 64 -96!', INK, 7)),
    plate('-38 -178! 38 -178! 38 -114! -38 -114!', [deep, hot, core], { bright: null, dark: [0, -20], ink: 7 }, flat('-26 -114! -12 -152! 4 -114!', core), flat('6 -114! 20 -146! 32 -114!', core), line('-13 -178! -13 -114!', INK, 7), line('13 -178! 13 -114!', INK, 7)),
  );
  // The glowing edge works as on the hammer: wide lines follow the rim of the right blade and lose
  // their outer half to the clip. The gem goes last, over the place where both blades meet the
  // shaft.
  put('axe',
    plate('-9 -176! 9 -176! 9 20! -9 20!', red, { bright: [6, 0], dark: [-7, 0] }),
    plate(ring(0, 26, 12), steel, { bright: [5, 5], dark: [-5, -5] }),
    plate('0 -172! 40 -180 82 -216! 108 -140 82 -56! 58 -94 40 -108 0 -112!', steel, { bright: [6, 8], dark: null },
      line('82 -216 108 -140 82 -56', deep, 46), line('82 -216 108 -140 82 -56', hot, 30), line('82 -216 108 -140 82 -56', core, 12)),
    plate('0 -170! -34 -174 -78 -200! -60 -166 -86 -132! -34 -128 0 -114!', steel, { bright: [6, 7], dark: [-5, -6] }),
    gem(0, -142, 17, coal, 7),
  );
}

// ---- suit04: pale silver, crystal, star light ----
{
  // `ice` adds white to the crystal tones, because `gem` needs a fourth colour.
  const silver = ['#8499c0', '#cfdbec', '#ffffff'], night = ['#1c4a70', '#2b7099', '#5fb4d6'], crystal = ['#3c9cc6', '#7fdaf3', '#dcf8ff'], ice = [...crystal, '#ffffff'];
  const put = (name, ...layers) => write('suit04', name, ...layers);
  const sparkle = (x, y, r) => flat(star(x, y, r, r * 0.28), '#ffffff');
  // The strips grow with the star, so small and large ones look alike: r = 40 gives a light shift
  // of 6.4 and 8.
  const glint = (x, y, r, ink = 6) => plate(star(x, y, r, r * 0.42), [crystal[0], crystal[1], '#ffffff'], { bright: [r * 0.16, r * 0.2], dark: [-r * 0.14, -r * 0.18], ink });
  const pauldron = [
    plate('-29 8! 0 16 29 8! 28 32! 0 41 -28 32!', crystal, { bright: [8, 0], dark: [-12, -3] }),
    plate('-35 12! -35 -12 -18 -31 0 -35 18 -31 35 -12 35 12! 0 23', silver, { bright: [9, 8], dark: [-12, -6] }, line('-44 4 0 14 44 4', crystal[1], 6)),
  ];
  const bracer = [
    plate('-24 12! 0 17 24 12! 20 30 24 50! 0 57 -24 50! -20 30', silver, { bright: [8, 0], dark: [-10, 0] }, line('-30 43 0 49 30 43', crystal[1], 6)),
    plate(ring(0, 0, 21), silver, { bright: [6, 6], dark: [-7, -7] }),
  ];
  // The crystal on the shin is a whole diamond in the dark tone with its left half painted over in
  // the light one, so the order of the two matters.
  const greave = [
    plate('-23 10! 23 10! 25 36 21 62 46 68 74 90 74 95! -28 95! -30 78 -24 60 -26 36', silver, { bright: [8, 3], dark: [-8, -7] },
      line('-40 62 0 66 26 58', INK, 6), line('34 62 30 80 32 100', INK, 6), flat('-2 22! 9 36! -1 58! -11 36!', crystal[0]), flat('-2 22! -2 36! -1 58! -11 36!', crystal[2])),
    plate(ring(0, 0, 23), silver, { bright: [7, 7], dark: [-8, -8] }),
    gem(0, 0, 10, ice, 4),
  ];

  limbs(put, night, silver, pauldron, bracer, greave);
  put('body',
    plate('-10 -118! -52 -126 -80 -110 -92 -72 -112 -36! -98 -28 -86 -4! -74 -24 -56 -14! -50 -60', night, { bright: [6, 6], dark: [-8, -12] }, sparkle(-78, -82, 8), sparkle(-90, -48, 7), sparkle(-70, -42, 6)),
    plate('26 -8! 64 -8! 70 10 58 34! 40 26 26 16', silver, { bright: [7, 0], dark: [-8, -8] }),
    plate('-66 -8! -22 -8! -18 12 -42 36! -62 24 -70 10', silver, { bright: [7, 0], dark: [-8, -8] }),
    plate('-14 -8! 50 -8! 48 20 18 52! -12 20', crystal, { bright: [7, 0], dark: [-9, 0] }),
    plate('-26 -116 -52 -104 -64 -72 -56 -34 -56 -8! 0 -2 56 -8! 56 -34 66 -70 52 -104 28 -116', silver, { bright: [9, 3], dark: [-13, -4] },
      line('-70 -44 -20 -38 18 -22 50 -38 70 -42', INK, 6)),
    glint(18, -64, 32),
    plate('-58 -18! 0 -11 59 -18! 59 -1! 0 7 -59 -1!', night, { bright: [0, 6], dark: null }),
    gem(18, -4, 11, ice),
    plate('-50 -104! -46 -126 0 -137 46 -126 54 -106! 6 -86', silver, { bright: null, dark: [-4, -11] }),
  );

  // The crystal plate inside the helmet is a detail of the silver one and is therefore clipped by
  // it, although it has an outline and a clip of its own.
  put('head',
    plate('66 -116! 78 -150 116 -186! 114 -168 104 -156! 121 -154! 116 -138 104 -130! 116 -122! 104 -102 84 -96!', silver, { bright: [3, 7], dark: [-5, -4] }),
    face,
    plate('-72 -60! -30 -60! -20 -6! -60 4 -98 -6! -86 -30', night, { bright: [8, 2], dark: [-4, -10] }),
    plate('-46 -96! -8 -96! -12 -50 2 -18 24 11! -14 10 -40 -14 -52 -48', silver, { bright: [8, 4], dark: [-6, -8] }),
    plate('92 -84! 88 -122 60 -150 10 -158 -42 -148 -74 -118 -80 -78 -76 -54! -44 -66 -8 -75! 4 -90 34 -97 62 -96', silver, { bright: null, dark: [-10, -10] },
      flat('-66 -74! -66 -112 -38 -136 -8 -148! -34 -126 -48 -104 -52 -80!', silver[2]),
      plate('52 -110! 46 -136 26 -164! -8 -168! 20 -140 30 -110!', crystal, { bright: [7, 4], dark: [-6, 0], ink: 6 })),
    plate('-14 -72! -16 -94! 30 -114 98 -104! 96 -84! 62 -97 34 -98 4 -88', crystal, { bright: [2, 7], dark: null }),
    glint(42, -110, 28),
    plate('-14 -84! -30 -124 -62 -160 -112 -187! -108 -164 -96 -150! -128 -150! -116 -130 -98 -122! -122 -112! -96 -92 -60 -84 -34 -76', silver, { bright: [5, 8], dark: [-5, -9] }, line('-96 -150 -70 -130 -48 -112', silver[0], 5), line('-98 -122 -74 -110 -52 -98', silver[0], 5)),
    plate(ring(-26, -92, 13), crystal, { bright: [5, 5], dark: [-4, -4], ink: 7 }),
  );

  // Sixteen points, 22.5 degrees apart. Odd ones are the notches at 60; of the even ones, those at
  // top, right, bottom and left reach 82 and the diagonal ones 74. With the outline, 82 just stays
  // inside the 87 units around the pivot.
  const sun = Array.from({ length: 16 }, (_, i) => { const a = (i * Math.PI) / 8, r = i % 2 ? 60 : i % 4 ? 74 : 82; return [r * Math.sin(a), -r * Math.cos(a), true]; });
  // The large star is turned by 45 degrees and its tips at 70 are cut off by the ring of 49, so
  // its rays fall between those of the small upright star.
  put('Shield',
    plate(sun, silver, { bright: [7, 7], dark: [-7, -7] }),
    plate(ring(0, 0, 49), crystal, { bright: null, dark: [-9, -9] }, flat(star(0, 0, 70, 24, 4, 45), crystal[0])),
    plate(star(0, 0, 44, 16), ['#b8eefb', '#ffffff', '#ffffff'], { bright: null, dark: [-6, -6], ink: 5 }),
  );

  // The blade is cut along x = 0 and y = -92 into four facets. Three are painted; the upper right
  // one is the base colour of the plate.
  put('weapon',
    plate('0 -227! 27 -92! 12 -24! -12 -24! -27 -92!', [null, crystal[1], null], bare,
      flat('0 -227! 0 -92! -27 -92!', '#ffffff'), flat('-27 -92! 0 -92! 0 -24! -12 -24!', crystal[2]), flat('27 -92! 0 -92! 0 -24! 12 -24!', crystal[0]), line('0 -224! 0 -24!', '#ffffff', 5)),
    plate('-8 -22! 8 -22! 8 20! -8 20!', night, { bright: [6, 0], dark: [-7, 0] }),
    gem(0, 22, 12, ice, 7),
    plate(both('0 -40! 14 -32 28 -38 47 -60! 45 -38 34 -22 0 -10!'), silver, { bright: [4, 6], dark: [-4, -7] }),
    gem(0, -46, 11, ice),
  );
  // One end of the hammer head, mirrored by multiplying x with `side`. The tone of the outer facet
  // is not mirrored: the left end gets the light one, because the light comes from the left in
  // both.
  const block = (side) => {
    const at = (...xy) => xy.map(([x, y]) => `${x * side} ${y}!`).join(' '), outer = crystal[side < 0 ? 2 : 1];
    return plate(at([30, -190], [78, -208], [108, -176], [108, -116], [78, -84], [30, -102]), [null, crystal[1], null], bare,
      flat(at([30, -190], [78, -208], [76, -166], [30, -166]), '#ffffff'), flat(at([78, -208], [108, -176], [108, -116], [76, -126], [76, -166]), outer), flat(at([30, -126], [76, -126], [108, -116], [78, -84], [30, -102]), crystal[0]));
  };
  // The middle plate reaches from -40 to 40 and must follow the two ends, whose inner edges at 30
  // it covers.
  put('hammer',
    plate('-9 -100! 9 -100! 9 20! -9 20!', night, { bright: [6, 0], dark: [-7, 0] }),
    gem(0, 23, 12, ice, 7), block(-1), block(1),
    plate('-40 -198! 40 -198! 40 -94! -40 -94!', silver, { bright: [8, 8], dark: [-8, -10] }),
    glint(0, -146, 40, 7),
  );
  // The crystal blade is painted in a light upper and a dark lower half that meet at y = -142, the
  // height of the star, which is drawn last and covers the joint of both blades.
  put('axe',
    plate('-9 -176! 9 -176! 9 20! -9 20!', night, { bright: [6, 0], dark: [-7, 0] }),
    gem(0, 23, 12, ice, 7),
    plate('0 -172! 34 -178 70 -218! 109 -140 70 -62! 44 -106 0 -112!', crystal, bare,
      flat('0 -172! 34 -178 70 -218! 74 -180 40 -142! 0 -142!', crystal[2]), flat('0 -112! 44 -106 70 -62! 74 -100 40 -142! 0 -142!', crystal[0]), line('70 -218 109 -140 70 -62', '#ffffff', 32)),
    plate('0 -170! -30 -174 -74 -206! -62 -168 -86 -142! -62 -116 -74 -78! -30 -110 0 -114!', silver, { bright: [6, 7], dark: [-5, -6] }),
    glint(0, -142, 38, 7),
  );
}
