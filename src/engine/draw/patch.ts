import type { Batch, BatchableElement, Batcher, BLEND_MODES, Matrix, Texture } from 'pixi.js';
import { type Color, channels } from './color';

/** Where patches lie. All of it may change while they stay as they are. */
export interface PatchHome {
  readonly placement: Matrix;
  /** Of the node and all above it, 0 to 1. */
  readonly opacity: number;
  readonly blendMode: BLEND_MODES;
  /** Drawn without colours. */
  readonly grey: boolean;
}

/** So many quads more do not take new room. */
const SPARE = 8;

/**
 * Quads of one picture, each in a colour of its own, drawn together with those of other nodes in few calls. They
 * may come and go: as long as the room suffices, the renderer lists nothing anew.
 */
export class Patch implements BatchableElement {
  readonly batcherName = 'default';
  readonly packAsQuad = false;
  readonly topology = 'triangle-list';
  readonly indexOffset = 0;
  readonly attributeOffset = 0;
  texture!: Texture;
  /** Place, and place in the picture, of each corner: x, y, u, v. The corners of a quad go around it. */
  corners = new Float32Array(0);
  /** Of each quad, as `packColor` gives them. */
  colors = new Uint32Array(0);
  quads = 0;

  // The room that is taken in the batch.
  indices = new Uint32Array(0);
  indexSize = 0;
  attributeSize = 0;

  // The places that the batcher gives it.
  _textureId = 0;
  _attributeStart = 0;
  _indexStart = 0;
  _batcher!: Batcher;
  _batch!: Batch;

  readonly home: PatchHome;
  #blendMode: BLEND_MODES | null = null;
  #expected = 0;
  // As it was when it got its places.
  #listedTexture: Texture | null = null;
  #listedSize = 0;
  #listedBlendMode: BLEND_MODES = 'normal';

  constructor(home: PatchHome) {
    this.home = home;
  }

  /** The node's own unless the patch has another. */
  get blendMode(): BLEND_MODES {
    return this.#blendMode ?? this.home.blendMode;
  }

  /** Begins anew, with room for as many quads as are expected. */
  begin(texture: Texture, expected: number, blendMode: BLEND_MODES | null = null): void {
    this.texture = texture;
    this.#blendMode = blendMode;
    this.quads = 0;
    this.#expected = expected;
    if (expected * 4 > this.attributeSize) this.#takeRoom(expected);
  }

  /** Adds a quad; returns where it begins in `corners`. */
  add(color: number): number {
    const place = this.quads++;
    if (this.quads * 4 > this.attributeSize) this.#resize(this.quads + SPARE);
    this.colors[place] = color;
    return place * 16;
  }

  #resize(quads: number): void {
    const { corners, colors } = this;
    this.#takeRoom(quads);
    this.corners.set(corners.subarray(0, quads * 16));
    this.colors.set(colors.subarray(0, quads));
  }

  #takeRoom(quads: number): void {
    this.corners = new Float32Array(quads * 16);
    this.colors = new Uint32Array(quads);
    this.indices = quadIndices(quads);
    this.indexSize = quads * 6;
    this.attributeSize = quads * 4;
  }

  /** The batcher is about to give it places. */
  list(): void {
    // A long text that became short gives its room back.
    const needed = Math.max(this.quads, this.#expected, 4 * SPARE);
    if (this.attributeSize > needed * 16) this.#resize(needed);
    this.#listedTexture = this.texture;
    this.#listedSize = this.attributeSize;
    this.#listedBlendMode = this.blendMode;
  }

  /** Whether it can be drawn from the places that it has. */
  get fits(): boolean {
    return (
      this.#listedSize === this.attributeSize &&
      this.#listedBlendMode === this.blendMode &&
      this.#findsTexture()
    );
  }

  /** Another picture will do when something else that is drawn in the same call has it as well. */
  #findsTexture(): boolean {
    if (this.#listedTexture === this.texture) return true;
    if (!this._batcher.checkAndUpdateTexture(this, this.texture)) return false;
    this.#listedTexture = this.texture;
    return true;
  }
}

/** Channels from 0 to 255 in the order in which graphics memory keeps them. */
export function packChannels(r: number, g: number, b: number, a: number): number {
  return ((a << 24) | (b << 16) | (g << 8) | r) >>> 0;
}

export function packColor(color: Color): number {
  const { r, g, b, a } = channels(color);
  return packChannels(r, g, b, a);
}

let indices = new Uint32Array(0);

/** Two triangles for each quad. */
function quadIndices(quads: number): Uint32Array<ArrayBuffer> {
  if (indices.length < quads * 6) {
    const room = Math.max(64, 2 ** Math.ceil(Math.log2(quads)));
    indices = new Uint32Array(room * 6);
    for (let i = 0; i < room; i++)
      indices.set(
        [0, 1, 2, 0, 2, 3].map((corner) => corner + i * 4),
        i * 6,
      );
  }
  return indices;
}
