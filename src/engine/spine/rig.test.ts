/*
 * Reads skeleton files into rigs and plays them without a screen, comparing the numbers of the
 * pose with stored poses or with single expected values. Control runs from readRig to Playback,
 * where advance(0) poses the skeleton at whatever trackTime the test has written. Clips are read
 * late, so a bad clip shows up only once its timelines are touched or it is played, while a bad
 * bone, slot or skin already stops readRig.
 */
import { describe, expect, it } from 'vitest';
import type { PicturePlace } from './attachment';
import golden from './goldenPoses.json';
import { Playback } from './playback';
import { BONE_CHANNELS, SLOT_CHANNELS } from './pose';
import { readRig } from './rigReader';
import type { SpineJson } from './spineJson';

const picture = { u: 0, v: 0, u2: 1, v2: 1 } as PicturePlace;
/**
 * One path only, so that an attachment with any other path is refused, as the "missing" case below
 * needs.
 */
const pictures = new Map([['picture', picture]]);

/** Clips are read when they are first played. */
function readWhole(...file: Parameters<typeof readRig>): void {
  // Asking for the timelines is what makes a clip be read; without it, errors inside clips would
  // go unnoticed here.
  for (const clip of readRig(...file).clips) expect(clip.timelines).toBeDefined();
}

/** What is shown from back to front: colours from 0 to 255, corners with y upwards. */
function quadsOf({ rig, pose }: Playback) {
  const { order, attachments, channels } = pose;
  const quads: { name: string; color: number[]; corners: number[] }[] = [];
  for (const slot of order) {
    const attachment = attachments[slot];
    if (!attachment) continue;
    // Slot colours lie behind the channels of all bones, SLOT_CHANNELS numbers for each slot.
    const at = rig.firstColor + slot * SLOT_CHANNELS;
    const color = attachment.color.map((share, i) => Math.round(255 * share * channels[at + i]!));
    // Room for four quads of 16 numbers, which is as much as an attachment may draw here.
    const corners = new Float32Array(64);
    let count = 0;
    // Stands in for the drawing batch: add hands out the offset of the next quad, so 0, 16, 32 and
    // 48.
    attachment.draw({ corners, add: () => 16 * count++ }, pose, 0);
    for (let quad = 0; quad < count; quad++) {
      // Each corner takes four numbers and the first two are its place: quad 1 has its corners at
      // 16, 20, 24 and 28. The y is negated because drawing has it downwards.
      const places = [0, 4, 8, 12].map((corner) => quad * 16 + corner);
      quads.push({
        name: attachment.name,
        color,
        corners: places.flatMap((place) => [corners[place]!, -corners[place + 1]!]),
      });
    }
  }
  return quads;
}

describe('a skeleton file', () => {
  it('gives the poses that its editor shows', () => {
    const rig = readRig(golden.skeleton as SpineJson, pictures);
    const [clip] = rig.clips;
    expect(clip!.duration).toBe(1.2);
    const playback = new Playback(rig);
    const entry = playback.play(0, clip!, false, 0);
    for (const { time, quads } of golden.poses) {
      entry.trackTime = time;
      playback.advance(0);
      // One decimal means that a value may be off by less than 0.05.
      const near = (value: number) => expect.closeTo(value, 1);
      expect(quadsOf(playback), `at ${time} s`).toEqual(
        quads.map(({ name, color, corners }) => ({
          name,
          color: color.map(near),
          corners: corners.map(near),
        })),
      );
    }
  });

  it('of the game can be played', () => {
    const files = import.meta.glob<SpineJson>('/assets/**/*.json', { eager: true, import: 'default' });
    const skeletons = Object.entries(files).filter(([, json]) => json.skeleton && json.skins);
    expect(skeletons.length).toBeGreaterThan(30);
    for (const [path, json] of skeletons) {
      // Answers for every path, so the game's files are tested for what they contain and not for
      // their atlases.
      const anyPicture = { get: () => picture } as unknown as typeof pictures;
      expect(() => readWhole(json, anyPicture), path).not.toThrow();
    }
  });

  it('lets later tracks change what earlier ones did, from their first keys on', () => {
    const turn = (time: number, angle: number) => ({ bones: { arm: { rotate: [{ time, angle }] } } });
    const json = { ...golden.skeleton, animations: { low: turn(0, 10), high: turn(1, 50) } } as SpineJson;
    const rig = readRig(json, pictures);
    const playback = new Playback(rig);
    playback.play(0, rig.clips[0]!, true, 0);
    const upper = playback.play(1, rig.clips[1]!, false, 0);
    // Reads the rotation of the bone at place 2. Both results below fit a setup rotation of 170:
    // the low clip adds 10, and the high one puts 50 in its stead instead of adding to it, which
    // would give 230.
    const rotation = () => {
      playback.advance(0);
      return playback.pose.channels[2 * BONE_CHANNELS.length + BONE_CHANNELS.indexOf('rotation')];
    };
    expect(rotation()).toBe(180);
    // Until now the upper track stood at 0, before its first key at 1, and left the lower track's
    // value alone.
    upper.trackTime = 1;
    expect(rotation()).toBe(220);
  });

  it.each<[refused: string, file: object]>([
    ['ik', { ik: [{ name: 'leg' }] }],
    ['noScale', { bones: [{ name: 'root', transform: 'noScale' }] }],
    ['dark', { slots: [{ name: 'body', bone: 'root', dark: '000000' }] }],
    ['clipping', { skins: [{ name: 'default', attachments: { body: { mask: { type: 'clipping' } } } }] }],
    ['winter', { skins: [{ name: 'default' }, { name: 'winter' }] }],
    ['twoColor', { animations: { idle: { slots: { body: { twoColor: [{}] } } } } }],
    ['paths', { animations: { idle: { paths: { tail: {} } } } }],
    ['tail', { animations: { idle: { bones: { tail: {} } } } }],
    ['1', { animations: { idle: { drawOrder: [{ time: 2 }, { time: 1 }] } } }],
    ['missing', { skins: [{ name: 'default', attachments: { body: { missing: {} } } }] }],
  ])('is refused for "%s", which cannot be played', (refused, file) => {
    // Read by itself first, so that a refusal afterwards can only come from what the case put in.
    // A case replaces whole top-level parts, not single entries.
    const plain = { skeleton: {}, bones: [{ name: 'root' }], slots: [{ name: 'body', bone: 'root' }] };
    expect(() => readWhole(plain, pictures)).not.toThrow();
    expect(() => readWhole({ ...plain, ...file } as SpineJson, pictures)).toThrow(`"${refused}"`);
  });

  it('is named once for a clip that cannot be played, and stands still from then on', () => {
    const json = {
      ...golden.skeleton,
      animations: { idle: { paths: { tail: {} } } },
    } as unknown as SpineJson;
    const rig = readRig(json, pictures, 'wolf');
    const playback = new Playback(rig);
    playback.play(0, rig.clips[0]!, true, 0);
    expect(() => playback.advance(0.1)).toThrow('Skeleton "wolf"');
    // The error comes once and not with every frame.
    expect(() => playback.advance(0.1)).not.toThrow();
  });
});
