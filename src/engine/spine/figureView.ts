import type { BLEND_MODES } from 'pixi.js';
import { type Patch, packChannels } from '../draw/patch';
import { Picture } from '../draw/picture';
import { type Color, WHITE } from './color';
import { Playback } from './playback';
import { SLOT_CHANNELS } from './pose';
import type { Rig } from './rig';

const PACKED_WHITE = packChannels(255, 255, 255, 255);

/**
 * Draws a skeleton as it stands. Neighbouring slots with the same picture are drawn in one piece, whatever they show:
 * a clip may swap attachments without the renderer listing all figures again.
 */
export class FigureView extends Picture {
  readonly playback: Playback;
  /** Multiplies all colours; shares from 0 to 1. */
  #tint: Color = WHITE;
  #glows = false;

  constructor(rig: Rig) {
    super(() => this.#draw());
    this.playback = new Playback(rig);
  }

  set tint(tint: Color) {
    this.#tint = tint.every((share) => share === 1) ? WHITE : tint;
    this.redraw();
  }

  /** Whether the whole figure shines in its colours. */
  set glows(glows: boolean) {
    this.#glows = glows;
    this.redraw();
  }

  #draw(): void {
    this.#drawSlots();
    if (this.#glows) this.#drawSlots('add');
  }

  /** As each slot wants to be drawn, unless told how. */
  #drawSlots(how?: BLEND_MODES): void {
    const { rig, pose } = this.playback;
    const { order, attachments } = pose;
    let patch: Patch | null = null;
    for (let i = 0; i < order.length; i++) {
      const slot = order[i]!;
      const attachment = attachments[slot];
      if (!attachment) continue;
      const color = this.#colorOf(slot, attachment.color);
      if (color >>> 24 === 0) continue;
      const blendMode = how ?? rig.slots[slot]!.blendMode;
      const { texture } = attachment;
      if (patch?.texture !== texture || patch.blendMode !== blendMode)
        // Most figures are one piece, with a quad for each slot.
        patch = this.patch(texture, patch ? 0 : order.length, blendMode);
      attachment.draw(patch, pose, color);
    }
  }

  /** Packed: that of the attachment under those of the slot and of the whole. */
  #colorOf(slot: number, color: Color): number {
    const { rig, pose } = this.playback;
    const { channels } = pose;
    const tint = this.#tint;
    const at = rig.firstColor + slot * SLOT_CHANNELS;
    const r = channels[at]!;
    const g = channels[at + 1]!;
    const b = channels[at + 2]!;
    const a = channels[at + 3]!;
    if (r === 1 && g === 1 && b === 1 && a === 1 && tint === WHITE && color === WHITE) return PACKED_WHITE;
    return packChannels(
      byte(r * tint[0] * color[0]),
      byte(g * tint[1] * color[1]),
      byte(b * tint[2] * color[2]),
      byte(a * tint[3] * color[3]),
    );
  }
}

/** Curves may lead beyond both ends. */
const byte = (share: number) => (share <= 0 ? 0 : share >= 1 ? 255 : (share * 255 + 0.5) | 0);
