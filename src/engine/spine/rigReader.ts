/*
 * Turns a parsed skeleton file into a Rig, refusing what the engine cannot play. One growing list
 * of numbers, setup, runs through the whole reading: first the channels of the bones, then the
 * colours of the slots, then room for each mesh as its attachment is read. Places in that list are
 * handed out on the way, so the order of these steps is fixed, and the list is frozen into a typed
 * array only after the last slot. Clips come last because they are given the finished rest of the
 * rig.
 */
import type { BLEND_MODES } from 'pixi.js';
import { type Attachment, MeshAttachment, type PicturePlace, RegionAttachment } from './attachment';
import { readClip } from './clipReader';
import { readColor } from './color';
import { BONE_CHANNELS } from './pose';
import { attachmentNamed, placeOf, refuseUnknown } from './reading';
import type { Rig, Slot } from './rig';
import type { JsonAttachment, JsonBone, JsonSkin, JsonSlot, SpineJson } from './spineJson';

const BLEND_MODE: Readonly<Record<string, BLEND_MODES>> = {
  normal: 'normal',
  additive: 'add',
  multiply: 'multiply',
  screen: 'screen',
};

/** Where pictures lie, by their paths. */
export type PicturePlaces = ReadonlyMap<string, PicturePlace>;

/**
 * Throws for whatever cannot be played, and names it: a figure without it would look wrong. Clips are read later; their
 * errors say whose they are by `name`.
 */
export function readRig(json: SpineJson, pictures: PicturePlaces, name = ''): Rig {
  refuseUnknown('file', json);
  const { bones = [], slots = [], skins = [], animations = {} } = json;
  const names = bones.map(({ name }) => name);
  // firstColor below counts on this order and on channelsOfBone giving BONE_CHANNELS.length
  // numbers. With its seven, three bones fill places 0 to 20 and the first slot's colour begins at
  // 21.
  const setup = [...bones.flatMap(channelsOfBone), ...slots.flatMap(({ color }) => readColor(color))];
  const worn = defaultSkin(skins);
  // A parent is looked up only among the names before its bone, so a bone that names itself or a
  // later one is refused. That lets a pose be worked out in one pass from front to back.
  const rig = {
    bones: names,
    parents: Int16Array.from(bones, ({ parent }, i) =>
      parent === undefined ? -1 : placeOf(parent, names.slice(0, i), 'earlier bone'),
    ),
    slots: slots.map((slot) => {
      const attachments = new Map<string, Attachment>();
      // A slot that the skin does not mention gets an empty map and can show nothing.
      for (const [key, entry] of Object.entries(worn[slot.name] ?? {}))
        attachments.set(key, readAttachment(key, entry, placeOf(slot.bone, names, 'bone'), pictures, setup));
      return readSlot(slot, attachments);
    }),
    order: Uint16Array.from(slots.keys()),
    // Only now, since meshes have added their channels.
    setup: Float32Array.from(setup),
    firstColor: bones.length * BONE_CHANNELS.length,
  };
  return { ...rig, clips: Object.entries(animations).map(([clip, json]) => readClip(name, clip, json, rig)) };
}

function channelsOfBone(bone: JsonBone): number[] {
  refuseUnknown('bone', bone, bone.name);
  const { name, transform = 'normal', x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1 } = bone;
  if (transform !== 'normal') throw new Error(`"${transform}" is not supported (bone "${name}")`);
  // The order has to be that of BONE_CHANNELS, by which others find a channel.
  return [x, y, rotation, scaleX, scaleY, bone.shearX ?? 0, bone.shearY ?? 0];
}

function defaultSkin(skins: readonly JsonSkin[]): NonNullable<JsonSkin['attachments']> {
  for (const skin of skins) {
    refuseUnknown('skin', skin, skin.name);
    if (skin.name !== 'default') throw new Error(`the skin "${skin.name}" is not supported`);
  }
  // A file without skins is allowed; its slots just have no attachments.
  return skins[0]?.attachments ?? {};
}

function readSlot(slot: JsonSlot, attachments: ReadonlyMap<string, Attachment>): Slot {
  refuseUnknown('slot', slot, slot.name);
  const { name, attachment = null, blend = 'normal' } = slot;
  const blendMode = BLEND_MODE[blend];
  // Unknown blend names are missing from the table and end here, not as a wrong look.
  if (!blendMode) throw new Error(`"${blend}" is not supported (slot "${name}")`);
  return { name, blendMode, attachments, attachment: attachmentNamed(attachment, { name, attachments }) };
}

function readAttachment(
  key: string,
  json: JsonAttachment,
  bone: number,
  pictures: PicturePlaces,
  setup: number[],
): Attachment {
  // The key is the last resort for both: under key "a", a bare entry looks for picture "a", and
  // one with the name "b" for picture "b". Slots and clips still find it by its key.
  const { type = 'region', name = key, path = name, color } = json;
  if (type !== 'region' && type !== 'mesh')
    throw new Error(`"${type}" is not supported (attachment "${key}")`);
  // Only after the type is known to be one of the two, since it picks the list of allowed fields.
  refuseUnknown(type, json, key);
  const place = pictures.get(path);
  if (!place) throw new Error(`there is no picture "${path}"`);
  const source = { name, json, place, color: readColor(color), bone };
  if (type === 'region') return new RegionAttachment(source);
  // The mesh takes the present end of the list as its first channel and then reserves its own. If
  // the list has 30 numbers and the mesh needs 8, it owns 30 to 37 and the next mesh starts at 38.
  const mesh = new MeshAttachment(source, setup.length);
  for (let i = 0; i < mesh.channelCount; i++) setup.push(0);
  return mesh;
}
