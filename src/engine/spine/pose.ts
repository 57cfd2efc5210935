import type { Attachment } from './attachment';
import type { Rig } from './rig';

/**
 * All that clips move gradually lies in one row of numbers: first those of the bones, then the colours of the slots,
 * then how far the points of meshes are pushed.
 */
export const BONE_CHANNELS = ['x', 'y', 'rotation', 'scaleX', 'scaleY', 'shearX', 'shearY'] as const;
const BONE = BONE_CHANNELS.length;
const ROTATION = BONE_CHANNELS.indexOf('rotation');

/** Red, green, blue and opacity, 0 to 1. */
export const SLOT_CHANNELS = 4;

/** Numbers of a bone's matrix: x' = a·x + c·y + tx, y' = b·x + d·y + ty, in the order a, b, c, d, tx, ty. */
export const MATRIX = 6;

/** Sines for so many parts of a whole turn, and for a quarter more: there stand the cosines. */
const TURN = 4096;
const SINES = Float32Array.from({ length: TURN * 1.25 + 1 }, (_, i) => Math.sin((i / TURN) * 2 * Math.PI));

/** Between the known ones lie straight lines, which are exact to a millionth. */
function sine(turn: number, ahead: number): number {
  const part = Math.floor(turn);
  const at = (part & (TURN - 1)) + ahead;
  return SINES[at]! + (SINES[at + 1]! - SINES[at]!) * (turn - part);
}

/** How a skeleton stands at one moment. */
export class Pose {
  readonly channels: Float32Array;
  /** From each bone to the whole figure, y upwards. */
  readonly matrices: Float32Array;
  /** By slot. */
  readonly attachments: (Attachment | null)[];
  /** Slots from back to front. */
  order: Uint16Array;

  readonly #rig: Rig;
  /** What slots show as long as no clip says otherwise. */
  readonly #worn: (Attachment | null)[];

  constructor(rig: Rig) {
    this.#rig = rig;
    this.channels = rig.setup.slice();
    this.matrices = new Float32Array(rig.parents.length * MATRIX);
    this.#worn = rig.slots.map(({ attachment }) => attachment);
    this.attachments = [...this.#worn];
    this.order = rig.order;
  }

  /** Bones, slots and attachments as the file has them. */
  reset(): void {
    const { slots } = this.#rig;
    for (let i = 0; i < slots.length; i++) this.#worn[i] = slots[i]!.attachment;
    this.release();
  }

  /** Undoes what clips did. */
  release(): void {
    const { setup, order } = this.#rig;
    this.channels.set(setup);
    this.order = order;
    for (let i = 0; i < this.#worn.length; i++) {
      const worn = this.#worn[i]!;
      if (this.attachments[i] !== worn) this.attachments[i] = worn;
    }
  }

  wear(slot: number, attachment: Attachment | null): void {
    this.#worn[slot] = attachment;
    this.attachments[slot] = attachment;
  }

  /** Comes from another pose of the same skeleton: at 0 it is that one, at 1 this one. */
  blendFrom(before: Float32Array, share: number): void {
    const { channels } = this;
    const bones = this.#rig.parents.length * BONE;
    for (let i = 0; i < channels.length; i++) {
      let way = channels[i]! - before[i]!;
      if (i < bones && i % BONE === ROTATION) way -= Math.round(way / 360) * 360;
      channels[i] = before[i]! + way * share;
    }
  }

  /** Brings the matrices up to the channels. */
  updateMatrices(): void {
    const { channels, matrices } = this;
    const { parents } = this.#rig;
    for (let bone = 0, from = 0, to = 0; bone < parents.length; bone++, from += BONE, to += MATRIX) {
      const x = channels[from]!;
      const y = channels[from + 1]!;
      const rotation = channels[from + 2]!;
      const scaleX = channels[from + 3]!;
      const scaleY = channels[from + 4]!;
      const shearX = channels[from + 5]!;
      const shearY = channels[from + 6]!;
      const turnX = (rotation + shearX) * (TURN / 360);
      const cosX = sine(turnX, TURN / 4);
      const sinX = sine(turnX, 0);
      // The y axis stands upright on the x axis unless the bone is sheared.
      let cosY = -sinX;
      let sinY = cosX;
      if (shearX !== shearY) {
        const turnY = (rotation + 90 + shearY) * (TURN / 360);
        cosY = sine(turnY, TURN / 4);
        sinY = sine(turnY, 0);
      }
      const a = cosX * scaleX;
      const b = sinX * scaleX;
      const c = cosY * scaleY;
      const d = sinY * scaleY;
      const parent = parents[bone]! * MATRIX;
      if (parent < 0) {
        matrices[to] = a;
        matrices[to + 1] = b;
        matrices[to + 2] = c;
        matrices[to + 3] = d;
        matrices[to + 4] = x;
        matrices[to + 5] = y;
        continue;
      }
      const pa = matrices[parent]!;
      const pb = matrices[parent + 1]!;
      const pc = matrices[parent + 2]!;
      const pd = matrices[parent + 3]!;
      matrices[to] = pa * a + pc * b;
      matrices[to + 1] = pb * a + pd * b;
      matrices[to + 2] = pa * c + pc * d;
      matrices[to + 3] = pb * c + pd * d;
      matrices[to + 4] = pa * x + pc * y + matrices[parent + 4]!;
      matrices[to + 5] = pb * x + pd * y + matrices[parent + 5]!;
    }
  }
}
