// Writes the game's two sounds: the music (bgm) and the tap on a button (button).
//   node compose.mjs             both, as .ogg and .mp3
//   node compose.mjs box,harp    only these instruments, as a draft; it prints where
// Needs Node 20 and ffmpeg. Every sound is calculated; there are no samples.

import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { fileURLToPath } from 'node:url';
import { SR, filter, hold, pluck, puff, reseed, ring, vault, wobble, writeWav } from './synth.mjs';

// ── 1. Score ────────────────────────────────────────────────────────────────
// A bar has eight units. Bars are parted by "|".

const BPM = 96; // beats of two units

// First and second note of the bass / the four notes shared by harp and pads.
const CHORDS = {
  'Dm':     'D3 A2   / A3 D4 F4 A4',
  'Dm/F':   'F2 A2   / A3 D4 F4 A4',
  'Eb':     'Eb3 Bb2 / G3 Bb3 D4 G4', // with its major seventh
  'F':      'F2 C3   / A3 C4 F4 A4',
  'F/A':    'A2 F2   / F3 A3 C4 F4',
  'G':      'G2 D3   / G3 B3 D4 G4',
  'G/B':    'B2 G2   / G3 B3 D4 G4',
  'Gm':     'G2 D3   / G3 Bb3 D4 G4',
  'Gm7':    'G2 D3   / G3 Bb3 D4 F4',
  'A':      'A2 E2   / A3 C#4 E4 A4',
  'Asus':   'A2 E2   / A3 D4 E4 A4',
  'Asus/E': 'E2 A2   / A3 D4 E4 A4',
  'Bb':     'Bb2 F2  / F3 Bb3 D4 F4',
  'C':      'C3 G2   / G3 C4 E4 G4',
  'C7':     'C3 G2   / G3 Bb3 E4 G4',
  'C9':     'C3 G2   / G3 D4 E4 G4',
  '-':      '/', // a rest
};

// In A and A' the bass walks down a staircase, in B everything climbs, in A'' the horn takes over the staircase.
//   force                   how hard is played at the start and at the end of the section
//   chords                  "A:4" lasts four units; without a number a whole bar
//   box, lute, horn, bell   "D5:3" lasts three units, "-:2" is a rest; p, mp, mf and f set the loudness from there on
// The others repeat their bars in turn:
//   harp, glints            one sign a unit: notes of the chord counted upwards from 0 (4 = 0 an octave higher); the music box plays the glints
//   bass                    one sign a unit: 1 or 2 strikes that note of the chord, a dot lets it ring
//   drum, shaker            two signs a unit: D open skin, T rim, S shake; small letters are softer
const SECTIONS = [
  {
    name: 'A',
    force: [0.8, 0.86],
    chords: 'Dm | C9 | G/B | Bb | F/A | Gm7 | Dm/F | Asus/E:4 A:4',
    box: `D5:3 A5:3 F5:2 | G5:6 F5:1 E5:1 | D5:3 B5:3 A5:2 | F5:5 -:1 G5:1 A5:1 |
          C6:3 A5:3 F5:2 | Bb5:3 A5:1 G5:4 | A5:3 G5:1 F5:2 D5:2 | E5:6 -:2`,
    bell: 'D5:8',
    harp: '02312312 | 02312321',
    bass: '1.....2.',
    drum: 'D............... | D...........t... | D............... | D...........t.t.',
  },
  {
    name: "A'",
    force: [0.86, 0.95],
    chords: 'Dm | C | G/B | Bb | F/A | Gm | C7 | F',
    box: `D5:3 A5:2 G5:1 F5:2 | G5:5 A5:1 G5:1 E5:1 | D5:3 B5:3 C6:2 | D6:5 -:1 C6:1 Bb5:1 |
          A5:3 C6:3 F5:2 | Bb5:3 A5:1 G5:2 A5:1 Bb5:1 | C6:3 Bb5:1 G5:2 E5:2 | F5:6 -:2`,
    lute: `mf -:8 | -:3 G4:1 C5:1 E5:3 | -:8 | -:3 F4:1 Bb4:1 D5:3 |
           -:8 | -:8 | -:8 | mp -:2 F4:1 A4:1 C5:1 A4:1 Bb4:1 C5:1`,
    bell: 'A5:8',
    harp: '02312312 | 02341321',
    bass: '1..1..2.',
    drum: 'D.....t...d.t... | D.....t...d.t.t.',
    shaker: '..s...s...s...s.',
  },
  {
    name: 'B',
    force: [0.9, 1.05],
    chords: 'Bb | C | Dm | Eb | F | G | Asus | A',
    horn: `D5:5 C5:1 Bb4:2 | C5:6 Bb4:2 | A4:5 G4:1 F4:2 | G4:6 -:2 |
           F4:3 C5:3 A4:2 | G4:3 D5:3 B4:2 | A4:3 E5:3 D5:2 | C#5:6 -:2`,
    lute: `mf -:8 | -:8 | -:8 | -:8 |
           F4:3 C5:3 A4:2 | G4:3 D5:3 B4:2 | A4:3 E5:3 D5:2 | C#5:4 -:1 A4:1 B4:1 C#5:1`,
    bell: 'D5:8 | -:8 | -:8 | G5:8',
    glints: '-23-23-3 | -32-23-2',
    harp: '02412431 | 02412342',
    bass: '1..1..2.',
    drum: 'D.....D...t.T... | D.....D.t.t.T.t. | D.....D...t.T... | D.....D.t.T.tttT',
    shaker: 's.s.S.s.s.s.S.s.',
  },
  {
    name: "A''",
    force: [0.98, 0.8],
    chords: 'Dm | C | G | Bb | F | Gm | Bb | C:7 -:1',
    box: `D5:3 A5:3 F5:2 | G5:5 A5:.5 G5:.5 F5:1 E5:1 | D5:3 B5:2.5 C6:.5 A5:2 | F5:5 -:1 G5:1 A5:1 |
          C6:3 D6:1 C6:2 A5:2 | Bb5:3 A5:1 G5:4 | F5:3 G5:1 F5:2 D5:2 | E5:6 -:2`,
    lute: `mp D4:3 A4:3 F4:2 | G4:6 F4:1 E4:1 | D4:3 B4:3 A4:2 | F4:5 -:1 G4:1 A4:1 |
           C5:3 D5:1 C5:2 A4:2 | Bb4:3 A4:1 G4:4 | F4:3 G4:1 F4:2 D4:2 | E4:6 -:2`,
    horn: 'mp D5:8 | C5:8 | B4:8 | Bb4:8 | A4:8 | G4:8 | F4:8 | G4:6 -:2',
    bell: 'A5:8',
    harp: '03213231 | 03213412',
    bass: '1..1..2.',
    drum: `D.....t...d.t... | D.....t...d.t.t. | D.....t...d.t... | D.....t...d.t.t. |
           D.....t...d.t... | D.....t...d.t.t. | D...........t... | D...............`,
    shaker: `..s...s...s...s. | ..s...s...s...s. | ..s...s...s...s. | ..s...s...s...s. |
             ..s...s...s...s. | ..s...s...s...s. | ....s.......s... | ................`,
  },
];

const LOUDNESS = { p: 0.5, mp: 0.65, mf: 0.8, f: 1 };
const ACCENTS = [1, 0.6, 0.7, 0.85, 0.6, 0.7, 0.8, 0.65]; // of the harp: three, three and two units

// ── 2. Instruments ──────────────────────────────────────────────────────────
// Each gets a note and puts sounds into the mix: put(sound, force, place from -1 left to 1 right, units later).

const UNIT = 60 / BPM / 2; // seconds
const hertz = (pitch) => 440 * 2 ** ((pitch - 69) / 12);

// Two tines, strings or players a hair out of tune. The second is softer, so that they shimmer but never cancel out.
const PAIR = [{ tune: 1, level: 1, side: -1 }, { tune: 1.0009, level: 0.35, side: 1 }];

const INSTRUMENTS = {
  // Music box: one clear tone, a short glint far above it, and a knock on the wooden case.
  box({ pitch, force, length }, put) {
    const hz = hertz(pitch);
    const dying = 3.2 * (587 / hz) ** 0.6;
    const glint = 0.5 + 0.5 * force;
    for (const { tune, level, side } of PAIR) {
      const waves = [
        [1, 1, dying], [2.002, 0.3 * glint, dying * 0.35], [3.006, 0.2 * glint, dying * 0.2], [4.01, 0.12 * glint, dying * 0.12],
        [6.27, 0.2 * glint * force, 0.2], [9.4, 0.06 * glint * force, 0.08],
      ];
      put(ring(waves.map(([n, ...rest]) => [hz * tune * n, ...rest]), length * UNIT + 0.55, 0.0015, 0.5), force * level, side * 0.2);
    }
    put(ring([[233, 0.3, 0.06], [415, 0.25, 0.05], [740, 0.15, 0.03]], 0.08), force, 0);
    // The far wall answers.
    if (length > 1) put(ring([[hz, 1, dying * 0.5], [hz * 2, 0.12, dying * 0.2]], 2 * UNIT, 0.006, UNIT), force * 0.2, 0.7, 3);
  },

  // Harp with gut strings.
  harp({ pitch, force, length }, put) {
    const string = { seconds: length * UNIT, dying: 2.6, point: 0.29 + wobble() * 0.03, bright: 2500 + 4000 * force, attack: 0.002, release: 0.3 };
    put(pluck(hertz(pitch), string), force, pitch < 62 ? -0.5 : -0.25);
    put(puff(0.025, 250, 1600, 0.002), force * 0.25, -0.35);
  },

  // Small lute with pairs of brass strings.
  lute({ pitch, force, length }, put) {
    for (const { tune, level, side } of PAIR) {
      const string = { seconds: length * UNIT, dying: 3, point: 0.14 + wobble() * 0.02, bright: 4000 + 4000 * force, attack: 0.001, release: 0.4 };
      put(pluck(hertz(pitch) * tune, string), force * level, 0.5 + side * 0.1);
    }
    put(puff(0.015, 600, 3000, 0.001), force * 0.25, 0.45);
  },

  bass({ pitch, force, length }, put) {
    put(pluck(hertz(pitch), { seconds: length * UNIT - 0.05, dying: 3, point: 0.24, bright: 1300, attack: 0.004, release: 0.12 }), force, 0);
  },

  // Five soft strings to a note, spread out in tune and place.
  pad({ pitch, force, length }, put) {
    for (const [cents, place] of [[-6, -0.9], [4, -0.4], [-1, 0.1], [7, 0.5], [-3, 0.9]]) {
      put(hold(hertz(pitch) * 2 ** (cents / 1200), { seconds: length * UNIT, bright: 850, attack: 0.3, release: 0.45 }), force, place);
    }
  },

  horn({ pitch, force, length }, put) {
    for (const { tune, level, side } of PAIR) {
      const breath = { seconds: length * UNIT - 0.04, bright: 1150 * force, attack: 0.09, release: 0.16, vibrato: 7, scoop: 18, swell: 0.18 };
      put(hold(hertz(pitch) * tune, breath), force * level, 0.05 - side * 0.15);
    }
  },

  // Brass hand bell, far away.
  bell({ pitch, force }, put) {
    const waves = [[0.5, 0.25, 3.5], [1, 1, 3], [1.003, 0.5, 3], [2.01, 0.35, 1.8], [2.99, 0.2, 1], [4.2, 0.08, 0.5]];
    put(ring(waves.map(([n, ...rest]) => [hertz(pitch) * n, ...rest]), 3, 0.006, 1), force, 0.55);
  },

  // Frame drum, played with the fingers.
  drum({ pitch, force }, put) {
    if (pitch === 'D') {
      const skin = [[98, 1, 0.26], [156, 0.7, 0.2], [209, 0.55, 0.16], [225, 0.4, 0.14], [260, 0.35, 0.12], [343, 0.35, 0.1], [430, 0.3, 0.08], [560, 0.25, 0.06]];
      put(ring(skin, 0.32, 0.004, 0.1), force, -0.1);
      put(puff(0.07, 300, 1500, 0.003), force * 2.5, -0.1);
    } else {
      const rim = [[322, 0.6, 0.11], [513, 0.6, 0.09], [688, 0.5, 0.08], [854, 0.4, 0.06], [1130, 0.25, 0.05]];
      put(ring(rim, 0.15, 0.002, 0.05), force * 0.9, 0.15);
      put(puff(0.05, 700, 2600, 0.002), force * 3.5, 0.15);
    }
  },

  shaker({ force }, put) {
    put(puff(0.1, 3500, 6000, 0.025), force, -0.4);
  },
};

/** The button: a knuckle on oak with a little brass in it. On A and D, which fit nearly every chord of the music. */
function tap() {
  reseed(3);
  const seconds = 0.104; // above 4607 samples the MP3 would grow by 26 ms
  const wood = ring([[440, 1, 0.075], [587, 0.45, 0.06], [1130, 0.3, 0.04], [1890, 0.12, 0.025]], seconds, 0.0015, 0.04);
  const brass = ring([[1175, 0.2, 0.2], [1762, 0.11, 0.16], [2353, 0.04, 0.1]], seconds, 0.004, 0.05);
  const finger = puff(0.012, 300, 1800, 0.001);
  const sound = wood.map((v, i) => 0.36 * (v + brass[i] + 0.5 * (finger[i] ?? 0)));
  return [sound, sound];
}

// ── 3. Mix ──────────────────────────────────────────────────────────────────

const MIX = { // level in dB, share that goes to the echo of the vault
  box:    { level: -16.5, echo: 0.28 },
  lute:   { level: -22,   echo: 0.2 },
  harp:   { level: -18,   echo: 0.16 },
  bass:   { level: -14,   echo: 0.03 },
  pad:    { level: -42,   echo: 0.25 },
  horn:   { level: -24.5, echo: 0.3 },
  bell:   { level: -30,   echo: 0.5 },
  drum:   { level: -12,   echo: 0.12 },
  shaker: { level: -1,    echo: 0.1 },
};
const RANGE = [45, 9500]; // hertz
const TARGET = -18; // LUFS
const BREATH = 0.03; // seconds before the first beat, where it is quiet enough to cut the loop

const gain = (dB) => 10 ** (dB / 20);

/** Rounds off the tips of the waves above half of full scale; nothing gets past 0.8. */
const soften = (v) => (Math.abs(v) < 0.5 ? v : Math.sign(v) * (0.5 + 0.3 * Math.tanh((Math.abs(v) - 0.5) / 0.3)));

/** Plays the score into a loop: what rings on past its end is folded into its start. */
export function render(parts = Object.keys(MIX)) {
  const { notes, units } = readScore();
  const length = Math.round(units * UNIT * SR);
  const [left, right, far] = [1, 2, 3].map(() => new Float32Array(length));
  for (const part of parts) {
    reseed(part.length * 1000 + part.charCodeAt(0)); // each plays the same, whoever else does
    for (const note of notes.filter((n) => n.part === part)) {
      const start = BREATH + note.at * UNIT + wobble() * 0.006;
      const force = note.force * (1 + wobble() * 0.08);
      INSTRUMENTS[part]({ ...note, force }, (sound, loud, place, later = 0) => {
        const level = loud * gain(MIX[part].level);
        const toLeft = level * Math.cos(((place + 1) * Math.PI) / 4);
        const toRight = level * Math.sin(((place + 1) * Math.PI) / 4);
        const from = Math.round((start + later * UNIT) * SR);
        for (let i = 0; i < sound.length; i++) {
          const at = (from + i) % length;
          left[at] += toLeft * sound[i];
          right[at] += toRight * sound[i];
          far[at] += level * MIX[part].echo * sound[i];
        }
      });
    }
  }
  const echo = vault(far);
  const mix = [left, right].map((side, ear) => side.map((v, i) => v + echo[ear][i]));
  for (const side of mix) {
    filter(side, 'high', RANGE[0]);
    filter(side, 'low', RANGE[1]);
  }
  // Begin where both waves are nearest to standing still at zero.
  const unrest = (i) => Math.hypot(...mix.flatMap((side) => [side[i], 4 * (side[i + 1] - side[i])]));
  let cut = 0;
  for (let i = 0; i < (BREATH - 0.01) * SR; i++) if (unrest(i) < unrest(cut)) cut = i;
  return mix.map((side) => side.map((_, i) => side[(i + cut) % length]));
}

// ── 4. From the score to notes ──────────────────────────────────────────────

const bars = (text = '') => text.split('|').map((bar) => bar.trim()).filter(Boolean);
const midi = (name) => {
  const [, letter, sign, octave] = name.match(/^([A-G])([#b]?)(\d)$/);
  return 12 * (Number(octave) + 1) + { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 }[letter] + { '': 0, '#': 1, b: -1 }[sign];
};
const chordNotes = (name) => CHORDS[name].split('/').map((half) => half.split(' ').filter(Boolean).map(midi));

/** All notes as { part, at, length, pitch, force }, times in units. Hits of the drum have a letter for a pitch. */
export function readScore() {
  const notes = [];
  let start = 0;
  for (const section of SECTIONS) {
    const end = start + 8 * bars(section.chords).length;
    const [first, last] = section.force;
    const play = (part, at, length, pitch, force) =>
      notes.push({ part, at, length, pitch, force: force * (first + ((last - first) * (at - start)) / (end - start)) });
    for (const part of ['box', 'lute', 'horn', 'bell']) readMelody(part, section[part], start, play);
    bars(section.chords).forEach((chords, bar) => readPatterns(section, chords, bar, start + 8 * bar, play));
    start = end;
  }
  return { notes: joinPads(notes), units: start };
}

function readMelody(part, text, start, play) {
  let at = start;
  let loudness = 1;
  bars(text).forEach((bar, b) => {
    for (const word of bar.split(/\s+/)) {
      if (word in LOUDNESS) {
        loudness = LOUDNESS[word];
        continue;
      }
      const [name, length] = word.split(':');
      const accent = at % 8 === 0 ? 1 : length > 1 ? 0.9 : 0.75;
      if (name !== '-') play(part, at, Number(length), midi(name), loudness * accent);
      at += Number(length);
    }
    if (at !== start + 8 * (b + 1)) throw new Error(`This bar of the ${part} does not last 8 units: ${bar}`);
  });
}

function readPatterns(section, chords, bar, at, play) {
  const names = chords.split(' ').flatMap((chord) => {
    const [name, length = 8] = chord.split(':');
    return Array(Number(length)).fill(name);
  });
  const pattern = (part) => {
    const all = bars(section[part]);
    return all.length ? all[bar % all.length] : '';
  };
  const units = [0, 1, 2, 3, 4, 5, 6, 7];
  const changes = units.filter((u) => names[u] !== names[u - 1]);
  const strikes = units.filter((u) => changes.includes(u) || pattern('bass')[u] !== '.');
  const until = (list, u) => (list.find((next) => next > u) ?? 8) - u;

  for (const u of units) {
    const [bass, upper] = chordNotes(names[u]);
    if (!upper.length) continue;
    const note = (sign) => upper[sign % 4] + 12 * Math.floor(sign / 4);
    const harp = pattern('harp')[u];
    const glint = pattern('glints')[u] ?? '-';
    if (changes.includes(u)) for (const pitch of upper) play('pad', at + u, until(changes, u), pitch, 1);
    if (strikes.includes(u)) play('bass', at + u, until(strikes, u), bass[!changes.includes(u) && pattern('bass')[u] === '2' ? 1 : 0], u === 0 ? 1 : 0.8);
    if (harp !== '-') play('harp', at + u, Math.min(3, until(changes, u)), note(harp), ACCENTS[u]);
    if (glint !== '-') play('box', at + u, Math.min(2, until(changes, u)), note(glint) + 12, 0.36);
  }
  for (const part of ['drum', 'shaker']) {
    [...pattern(part)].forEach((sign, i) => sign !== '.' && play(part, at + i / 2, 0.5, sign.toUpperCase(), sign < 'a' ? 1 : 0.55));
  }
}

/** Pads hold the notes that neighbouring chords share. */
function joinPads(notes) {
  const joined = [];
  for (const note of notes) {
    const before = note.part === 'pad' && joined.find((n) => n.part === 'pad' && n.pitch === note.pitch && n.at + n.length === note.at);
    if (before) before.length += note.length;
    else joined.push(note);
  }
  return joined;
}

// ── 5. Files ────────────────────────────────────────────────────────────────

const folder = fileURLToPath(new URL('.', import.meta.url));
const build = `${mkdtempSync(`${tmpdir()}/sound-`)}/`;

/** Loudness in LUFS and true peak in dBFS. */
export function measure(file) {
  const { stderr } = spawnSync('ffmpeg', ['-nostdin', '-i', file, '-af', 'ebur128=peak=true', '-f', 'null', '-'], { cwd: folder, encoding: 'utf8' });
  const summary = stderr.slice(stderr.lastIndexOf('Summary:'));
  return { loudness: Number(summary.match(/I:\s+(\S+)/)[1]), peak: Number(summary.match(/Peak:\s+(\S+)/)[1]) };
}

function encode(name, ogg, mp3) {
  const kinds = {
    ogg: ['-c:a', 'libvorbis', '-q:a', ogg, '-fflags', '+bitexact', '-flags:a', '+bitexact'], // the same file on every run
    mp3: ['-c:a', 'libmp3lame', '-b:a', mp3],
  };
  for (const [kind, options] of Object.entries(kinds)) {
    const file = `${name}.${kind}`;
    execFileSync('ffmpeg', ['-nostdin', '-loglevel', 'error', '-y', '-i', `${build}${name.split('/')[1]}.wav`, ...options, file], { cwd: folder });
    console.log(file, measure(file));
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  if (process.argv[2]) {
    writeWav(`${build}draft.wav`, render(process.argv[2].split(',')));
    console.log(`${build}draft.wav`);
  } else {
    const music = render();
    writeWav(`${build}BGM.wav`, music);
    const level = gain(TARGET - measure(`${build}BGM.wav`).loudness);
    writeWav(`${build}BGM.wav`, music.map((side) => side.map((v) => soften(v * level))));
    writeWav(`${build}button.wav`, tap());
    encode('BGM/BGM', '3', '112k');
    encode('SFX/button', '6', '128k');
  }
}
