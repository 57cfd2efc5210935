import type { BLEND_MODES } from 'pixi.js';
import type { Attachment } from './attachment';
import type { Clip } from './clip';

export interface Slot {
  readonly name: string;
  readonly blendMode: BLEND_MODES;
  /** What it shows at first. */
  readonly attachment: Attachment | null;
  /** All that it can show, by name. */
  readonly attachments: ReadonlyMap<string, Attachment>;
}

/** A skeleton as it is played: read once, shared by all figures that are made of it. */
export interface Rig {
  /** Names; parents come before their children. */
  readonly bones: readonly string[];
  /** By bone; -1 for one without. */
  readonly parents: Int16Array;
  readonly slots: readonly Slot[];
  /** Slots from back to front. */
  readonly order: Uint16Array;
  /** The channels of a pose as the file has them. */
  readonly setup: Float32Array;
  /** Where among them the colours of the slots begin. */
  readonly firstColor: number;
  readonly clips: readonly Clip[];
}
