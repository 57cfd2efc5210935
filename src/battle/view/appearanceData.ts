/*
 * Dresses a Spine skeleton by pointing chosen attachments at whole equipment pictures, each on an
 * atlas page of its own. The JSON is copied first, and the later steps edit that copy in place:
 * attachments are dressed, covered slots are hidden, and pages are appended to the atlas text.
 * Dressing comes before hiding because the set of dressed slots is what tells whether a slot may
 * be hidden. Input that does not fit throws, and the caller's JSON stays unchanged.
 */
import type { JsonAttachment, JsonDeformKey, SpineJson } from '../../engine/spine/spineJson';
import { copyData } from '../rules/config/configData';
import type { AppearanceAttachment, CharacterAppearance } from '../sim/ports';
import { extendAppearanceMesh } from './meshExtension';

/** An equipment picture and the names that it has in the skeleton's atlas. */
export interface AppearanceTexture {
  readonly bundle: string;
  readonly path: string;
  /** File name of its atlas page. */
  readonly page: string;
  readonly region: string;
  readonly width: number;
  readonly height: number;
}

/**
 * By slot name, then by attachment name.
 */
type SlotAttachments = Record<string, Record<string, JsonAttachment>>;
type Parts = Required<Pick<SpineJson, 'skeleton' | 'skins' | 'slots'>> & SpineJson;

/**
 * In Spine JSON an attachment without a type is a region.
 */
const DRESSABLE_TYPES: readonly (string | undefined)[] = [undefined, 'mesh', 'region'];

/** A copy of the skeleton in which the dressed attachments draw whole equipment pictures. */
export function buildSpineAppearanceData(
  json: SpineJson,
  atlasText: string,
  appearance: CharacterAppearance,
  textures: readonly AppearanceTexture[],
  hash: string,
): { json: SpineJson; atlas: string } {
  if (!isComplete(json)) throw new Error('Appearance requires JSON Spine data');
  const copy = copyOf(json);
  const skin = copy.skins.find(({ name }) => name === 'default');
  if (!skin) throw new Error('Appearance requires a default skin');
  const worn = skin.attachments ?? {};
  // `worn` belongs to the copy, so the edits made to its attachments end up in the result.
  const dressed = dress(copy, worn, appearance.attachments, textures);
  // A slot both dressed and hidden is a contradiction: hiding would delete the attachments just
  // dressed.
  for (const slot of appearance.hiddenSlots) {
    if (dressed.has(slot) || !copy.slots.some(({ name }) => name === slot))
      throw new Error(`Invalid hidden appearance slot ${slot}`);
    hideSlot(copy, slot);
  }
  copy.skeleton.hash = hash;
  // A blank line separates atlas pages, hence the trimming: stray line ends of the base text would
  // shift that boundary.
  return { json: copy, atlas: `${[atlasText.trim(), ...textures.map(atlasPage)].join('\n\n')}\n` };
}

/** How bones move is nearly all of it, and the same in all clothes: that is shared. */
function copyOf({ animations = {}, ...figure }: Parts): Parts {
  // Bone timelines are taken out before the deep copy and put back by reference. Nothing may write
  // to them, or the source skeleton would change too.
  const clips = Object.entries(animations).map(([name, { bones, ...others }]) => [
    name,
    { ...copyData(others), bones },
  ]);
  return { ...copyData(figure), animations: Object.fromEntries(clips) };
}

const isComplete = (json: unknown): json is Parts => {
  const { skeleton, skins, slots } = (json ?? {}) as Partial<SpineJson>;
  return !!skeleton && Array.isArray(skins) && Array.isArray(slots);
};

/** Returns the dressed slots. */
function dress(
  json: Parts,
  worn: SlotAttachments,
  overrides: readonly AppearanceAttachment[],
  textures: readonly AppearanceTexture[],
): ReadonlySet<string> {
  const dressed = new Map<string, Set<string>>();
  for (const { slotName, attachmentName, bundle, texturePath } of overrides) {
    const attachment = worn[slotName]?.[attachmentName];
    const texture = textures.find((entry) => entry.bundle === bundle && entry.path === texturePath);
    // Target, picture and slot must all exist; otherwise the attachment would keep its old art
    // unnoticed.
    if (!attachment || !texture || !json.slots.some(({ name }) => name === slotName))
      throw new Error(`Missing appearance target/image ${slotName}/${attachmentName}`);
    if (!DRESSABLE_TYPES.includes(attachment.type)) throw new Error('Unsupported appearance attachment type');
    const names = dressed.get(slotName) ?? new Set();
    if (names.has(attachmentName)) throw new Error('Duplicate appearance attachment');
    dressed.set(slotName, names.add(attachmentName));
    // The deform keys are the live ones of the copy. A mesh that gains vertices needs its keys
    // changed along with it, or they would no longer match.
    extendAppearanceMesh(attachment, json.bones ?? [], deformKeys(json, slotName, attachmentName));
    // The path, not the attachment's name, selects the atlas region, so animations can go on using
    // the old name.
    attachment.path = texture.region;
    attachment.width = texture.width;
    attachment.height = texture.height;
  }
  // Animations may switch between a slot's attachments; one left out would show the old art.
  for (const [slot, names] of dressed) {
    const missing = Object.keys(worn[slot]!).find((name) => !names.has(name));
    if (missing !== undefined) throw new Error(`Appearance omits animated attachment ${slot}/${missing}`);
  }
  return new Set(dressed.keys());
}

/**
 * Looks only at the default skin, the one being dressed; clips that do not deform the attachment
 * add nothing.
 */
const deformKeys = ({ animations }: SpineJson, slot: string, attachment: string): JsonDeformKey[] =>
  Object.values(animations ?? {}).flatMap(({ deform }) => deform?.default?.[slot]?.[attachment] ?? []);

/**
 * Clears the slot everywhere it is mentioned: setup pose, skins, attachment keys and deforms. A
 * key left with its name would ask for an attachment that is gone; with null it shows nothing.
 */
function hideSlot({ slots, skins, animations }: Parts, slot: string): void {
  for (const entry of slots) if (entry.name === slot) delete entry.attachment;
  for (const { attachments } of skins) delete attachments?.[slot];
  for (const animation of Object.values(animations ?? {})) {
    for (const key of animation.slots?.[slot]?.attachment ?? []) key.name = null;
    for (const skin of Object.values(animation.deform ?? {})) delete skin[slot];
  }
}

function atlasPage({ page, region, width, height }: AppearanceTexture): string {
  // Put this way round, the test refuses NaN as well as zero and negative sizes.
  if (!(width > 0 && height > 0)) throw new Error('Empty appearance texture');
  // The region fills its page: a 100 by 80 picture gives page, size and original size of 100 by
  // 80, with no rotation or offset.
  return `${page}
size: ${width},${height}
format: RGBA8888
filter: Linear,Linear
repeat: none
${region}
  rotate: false
  xy: 0, 0
  size: ${width}, ${height}
  orig: ${width}, ${height}
  offset: 0, 0
  index: -1`;
}
