import {
  AnimationState,
  AnimationStateData,
  type Attachment,
  BlendMode,
  type Color,
  MeshAttachment,
  Physics,
  RegionAttachment,
  Skeleton,
  type SkeletonData,
  type Slot,
} from '@esotericsoftware/spine-pixi-v8';
import type { BLEND_MODES, Texture } from 'pixi.js';
import { type Patch, packChannels } from '../draw/patch';
import { Picture } from '../draw/picture';
import type { PageTexture } from './skeletonAtlas';

const BLEND_MODE: Readonly<Record<BlendMode, BLEND_MODES>> = {
  [BlendMode.Normal]: 'normal',
  [BlendMode.Additive]: 'add',
  [BlendMode.Multiply]: 'multiply',
  [BlendMode.Screen]: 'screen',
};

/** Attachments of this file version have one picture each. */
const ONLY = 0;

/** What a slot shows, as far as no clip changes it. */
interface Face {
  readonly attachment: RegionAttachment | MeshAttachment;
  readonly texture: Texture;
  readonly blendMode: BLEND_MODES;
  readonly uvs: Float32Array;
  /** As the batcher packs it. */
  readonly color: number;
}

/** The points of a mesh, before they are written as quads. */
let points = new Float32Array(256);

/**
 * A skeleton in its pose and the clips that run on it. Neighbouring slots with the same picture are drawn in one
 * piece, whatever they show: a clip may swap attachments without the renderer listing all figures again.
 */
export class FigureView extends Picture {
  readonly skeleton: Skeleton;
  readonly state: AnimationState;
  /** By slot. */
  #faces: (Face | undefined)[] = [];

  constructor(data: SkeletonData) {
    super(() => this.#draw());
    this.skeleton = new Skeleton(data);
    this.state = new AnimationState(new AnimationStateData(data));
  }

  /** Multiplies all colours; shares from 0 to 1. */
  tint(r: number, g: number, b: number, a: number): void {
    this.skeleton.color.set(r, g, b, a);
    this.#faces = [];
    this.redraw();
  }

  /** Poses the figure as its clips stand after `seconds` more. */
  pose(seconds: number): void {
    const { skeleton, state } = this;
    state.update(seconds);
    state.apply(skeleton);
    skeleton.updateWorldTransform(Physics.none);
    this.redraw();
  }

  #draw(): void {
    let patch: Patch | null = null;
    for (const slot of this.skeleton.drawOrder.appliedPose) {
      const { attachment, color: own } = slot.appliedPose;
      if (!attachment) continue;
      let face = this.#faces[slot.data.index];
      if (face?.attachment !== attachment) {
        face = this.#faceOf(slot, attachment);
        if (!face) continue;
        this.#faces[slot.data.index] = face;
      }
      const color = shade(face.color, own);
      if (color >>> 24 === 0) continue;
      const { texture, blendMode } = face;
      if (patch?.texture !== texture || patch.blendMode !== blendMode)
        patch = this.patch(texture, 0, blendMode);
      if (face.attachment instanceof MeshAttachment)
        this.#drawMesh(patch, slot, face.attachment, face.uvs, color);
      else drawRegion(patch, slot, face.attachment, face.uvs, color);
    }
  }

  /** Nothing for what is there only to be looked up, such as a point. */
  #faceOf(slot: Slot, attachment: Attachment): Face | undefined {
    if (!(attachment instanceof RegionAttachment || attachment instanceof MeshAttachment)) return undefined;
    const { sequence, color } = attachment;
    const whole = this.skeleton.color;
    return {
      attachment,
      texture: (sequence.regions[ONLY]!.texture as PageTexture).texture,
      blendMode: BLEND_MODE[slot.data.blendMode],
      uvs: sequence.getUVs(ONLY),
      color: packChannels(
        Math.round(whole.r * color.r * 255),
        Math.round(whole.g * color.g * 255),
        Math.round(whole.b * color.b * 255),
        Math.round(whole.a * color.a * 255),
      ),
    };
  }

  /** A triangle is a quad whose last two corners lie in one place. */
  #drawMesh(patch: Patch, slot: Slot, mesh: MeshAttachment, uvs: Float32Array, color: number): void {
    const size = mesh.worldVerticesLength;
    if (points.length < size) points = new Float32Array(size);
    mesh.computeWorldVertices(this.skeleton, slot, 0, size, points, 0, 2);
    const { triangles } = mesh;
    for (let i = 0; i < triangles.length; i += 3) {
      const at = patch.add(color);
      for (let corner = 0; corner < 4; corner++) {
        const from = triangles[i + Math.min(corner, 2)]! * 2;
        const to = at + corner * 4;
        patch.corners[to] = points[from]!;
        patch.corners[to + 1] = points[from + 1]!;
        patch.corners[to + 2] = uvs[from]!;
        patch.corners[to + 3] = uvs[from + 1]!;
      }
    }
  }
}

function drawRegion(
  patch: Patch,
  slot: Slot,
  region: RegionAttachment,
  uvs: Float32Array,
  color: number,
): void {
  const at = patch.add(color);
  const { corners } = patch;
  region.computeWorldVertices(slot, region.sequence.offsets![ONLY]!, corners, at, 4);
  for (let from = 0, to = at + 2; from < 8; from += 2, to += 4) {
    corners[to] = uvs[from]!;
    corners[to + 1] = uvs[from + 1]!;
  }
}

/** A packed colour under that of a slot. */
function shade(color: number, { r, g, b, a }: Color): number {
  if (r === 1 && g === 1 && b === 1 && a === 1) return color;
  return packChannels(
    Math.round((color & 255) * r),
    Math.round(((color >> 8) & 255) * g),
    Math.round(((color >> 16) & 255) * b),
    Math.round((color >>> 24) * a),
  );
}
