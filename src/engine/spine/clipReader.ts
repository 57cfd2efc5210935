/*
 * Turns one animation of a skeleton file into a Clip. Its duration is worked out at once, but its
 * timelines are read by a callback that the clip runs at first use. Bones, colours and
 * deformations become rows of values for numbered channels, gathered in one ChannelGroups so that
 * rows with equal timing share a timeline. Attachments and draw order get timelines of their own.
 */
import { MeshAttachment } from './attachment';
import { AttachmentTimeline, ChannelTimeline, Clip, OrderTimeline, type Timeline } from './clip';
import { readColor } from './color';
import { BONE_CHANNELS, SLOT_CHANNELS } from './pose';
import { attachmentNamed, placeOf, readPartOf, refuseUnknown } from './reading';
import type { Rig } from './rig';
import type { JsonAnimation, JsonDeformKey, JsonKey } from './spineJson';
import { Timing } from './timing';

type Frame = Omit<Rig, 'clips'>;
type Numbers = readonly number[];

/** Puts channels together whose keys lie at the same times and follow the same curves, as most of a clip's do. */
class ChannelGroups {
  readonly #groups = new Map<string, { keys: readonly JsonKey[]; channels: number[]; values: Numbers[] }>();

  /** `values` are what the channel has at each key. */
  add(keys: readonly JsonKey[], channel: number, values: Numbers): void {
    // The values are no part of the id, so x and y of one translate list meet in one group. A
    // missing time counts as 0, like a written one.
    const ways = keys.map(({ time = 0, curve, c2, c3, c4 }) => [time, curve, c2, c3, c4].join());
    const id = ways.join(' ');
    const group = this.#groups.get(id) ?? { keys, channels: [], values: [] };
    this.#groups.set(id, group);
    group.channels.push(channel);
    group.values.push(values);
  }

  get timelines(): Timeline[] {
    return [...this.#groups.values()].map(({ keys, channels, values }) => {
      // ChannelTimeline wants all channels of the first key, then all of the second: rows [1, 2]
      // and [3, 4] become [1, 3, 2, 4].
      const byKey = keys.flatMap((_, key) => values.map((channel) => channel[key]!));
      return new ChannelTimeline(new Timing(keys), channels, byKey);
    });
  }
}

export const readClip = (skeleton: string, name: string, json: JsonAnimation, rig: Frame): Clip =>
  new Clip(name, lastTime(json), () => readPartOf(skeleton, () => readTimelines(name, json, rig)));

function readTimelines(name: string, json: JsonAnimation, rig: Frame): Timeline[] {
  refuseUnknown('clip', json, name);
  const groups = new ChannelGroups();
  readBones(json, rig, groups);
  readColors(json, rig, groups);
  readDeforms(json, rig, groups);
  return [...groups.timelines, ...readAttachments(json, rig), ...readOrder(json, rig)];
}

/** Of all the lists of keys inside. */
function lastTime(part: unknown): number {
  // Takes the last key for the latest, so lists must be sorted by time.
  if (Array.isArray(part)) return (part.at(-1) as JsonKey | undefined)?.time ?? 0;
  // The 0 keeps an empty object from giving -Infinity.
  return part instanceof Object ? Math.max(0, ...Object.values(part).map(lastTime)) : 0;
}

type BoneChannel = (typeof BONE_CHANNELS)[number];
type BoneTimelines = NonNullable<JsonAnimation['bones']>[string];

/** Which field of its keys moves which channel. */
const BONE_TIMELINES: readonly (readonly [keyof BoneTimelines, field: string, BoneChannel])[] = [
  ['rotate', 'angle', 'rotation'],
  ['translate', 'x', 'x'],
  ['translate', 'y', 'y'],
  ['scale', 'x', 'scaleX'],
  ['scale', 'y', 'scaleY'],
  ['shear', 'x', 'shearX'],
  ['shear', 'y', 'shearY'],
];

/** Keys say how far bones are from where the file puts them. */
function readBones(
  { bones = {} }: JsonAnimation,
  { bones: names, setup }: Frame,
  groups: ChannelGroups,
): void {
  for (const [name, timelines] of Object.entries(bones)) {
    refuseUnknown('timelines of a bone', timelines, name);
    const first = placeOf(name, names, 'bone') * BONE_CHANNELS.length;
    for (const [timeline, field, moved] of BONE_TIMELINES) {
      const keys: readonly JsonKey[] = timelines[timeline] ?? [];
      if (keys.length === 0) continue;
      // For scaleX of the bone at place 2 this is 2 * 7 + 3 = 17.
      const channel = first + BONE_CHANNELS.indexOf(moved);
      const rest = timeline === 'scale' ? 1 : 0;
      const values = keys.map((key) => (key as Record<string, number | undefined>)[field] ?? rest);
      const ways = timeline === 'rotate' ? unwound(values) : values;
      const still = setup[channel]!;
      // Scales multiply that of the setup, the rest is added to it: an angle of 190 on a bone set
      // at 30 reaches 220. ChannelTimeline can then write the results straight into the channels.
      const reached = ways.map((way) => (timeline === 'scale' ? still * way : still + way));
      groups.add(keys, channel, reached);
    }
  }
}

/** Bones turn the shorter way round from key to key. */
function unwound(angles: Numbers): number[] {
  const [first = 0, ...rest] = angles;
  const turned = [first];
  for (const angle of rest) {
    const before = turned.at(-1)!;
    const way = angle - before;
    // After 170, an angle of -170 is a way of -340; a whole turn more makes it 20, so the key
    // becomes 190. Ways run from -180 up to but not including 180, so an exact half turn goes
    // down.
    turned.push(before + way - Math.floor(way / 360 + 0.5) * 360);
  }
  return turned;
}

const slotNames = ({ slots }: Frame) => slots.map(({ name }) => name);

function readColors({ slots = {} }: JsonAnimation, rig: Frame, groups: ChannelGroups): void {
  for (const [name, timelines] of Object.entries(slots)) {
    refuseUnknown('timelines of a slot', timelines, name);
    const slot = placeOf(name, slotNames(rig), 'slot');
    const { color: keys = [] } = timelines;
    const colors = keys.map(({ color }) => readColor(color));
    // Without colour keys nothing may be added, or a group without keys would arise.
    for (let i = 0; i < SLOT_CHANNELS && keys.length > 0; i++) {
      const values = colors.map((color) => color[i]!);
      // Colours replace those of the setup, unlike the keys of bones.
      groups.add(keys, rig.firstColor + slot * SLOT_CHANNELS + i, values);
    }
  }
}

function readDeforms({ deform = {} }: JsonAnimation, rig: Frame, groups: ChannelGroups): void {
  for (const [slot, attachments] of Object.entries(deform.default ?? {})) {
    for (const [name, keys] of Object.entries(attachments)) {
      const mesh = rig.slots[placeOf(slot, slotNames(rig), 'slot')]!.attachments.get(name);
      if (!(mesh instanceof MeshAttachment)) throw new Error(`there is no mesh "${name}" (slot "${slot}")`);
      for (let i = 0; i < mesh.channelCount && keys.length > 0; i++) {
        // With an offset of 2 and vertices [5, 0], channel 2 gets 5, while channel 0 looks at
        // index -2 and gets 0.
        const values = keys.map((key) => pushOf(key, i));
        groups.add(keys, mesh.firstChannel + i, values);
      }
    }
  }
}

/** Keys leave out the points at the beginning and at the end that stay where they are. */
const pushOf = ({ offset = 0, vertices = [] }: JsonDeformKey, channel: number) =>
  vertices[channel - offset] ?? 0;

/**
 * Unknown timelines are not looked for here: readColors has already gone over the same slots.
 */
function readAttachments({ slots = {} }: JsonAnimation, rig: Frame): Timeline[] {
  return Object.entries(slots).flatMap(([name, { attachment: keys = [] }]) => {
    if (keys.length === 0) return [];
    const slot = placeOf(name, slotNames(rig), 'slot');
    const shown = keys.map((key) => attachmentNamed(key.name, rig.slots[slot]!));
    return new AttachmentTimeline(new Timing(keys), slot, shown);
  });
}

function readOrder({ drawOrder: keys = [] }: JsonAnimation, rig: Frame): Timeline[] {
  if (keys.length === 0) return [];
  const orders = keys.map(({ offsets = [] }) => {
    const order = rig.slots.map((): number | undefined => undefined);
    const moved = offsets.map(({ slot, offset }) => ({
      slot: placeOf(slot, slotNames(rig), 'slot'),
      offset,
    }));
    // Offsets count from the slot's place in the rig's list, not from where an earlier key put it.
    for (const { slot, offset } of moved) order[slot + offset] = slot;
    // The others keep their order in the places that are left.
    const others = [...rig.order].filter((slot) => !moved.some((one) => one.slot === slot));
    // With slot 0 of four moved by 2, the others fill the gaps from the left: 1, 2, 0, 3. Slot 0
    // is a valid entry, hence ?? and not ||.
    return Uint16Array.from(order, (slot) => slot ?? others.shift()!);
  });
  return [new OrderTimeline(new Timing(keys), orders)];
}
