import type { Batch, Batcher, DefaultBatchableMeshElement, Matrix, Texture } from 'pixi.js';
import { type Color, channels } from './color';
import type { PatchView } from './patchView';

/** Triangles of one picture and one colour, drawn together with those of other nodes in few calls. */
export class Patch implements DefaultBatchableMeshElement {
  readonly packAsQuad = false;
  readonly topology = 'triangle-list';
  readonly roundPixels = 0;
  readonly indexOffset = 0;
  readonly attributeOffset = 0;
  batcherName = 'default';
  texture!: Texture;
  positions = new Float32Array(0);
  uvs = new Float32Array(0);
  indices: Uint16Array = new Uint16Array(0);
  indexSize = 0;
  attributeSize = 0;

  // The places that the batcher gives it.
  _textureId = 0;
  _attributeStart = 0;
  _indexStart = 0;
  _batcher!: Batcher;
  _batch!: Batch;

  readonly #view: PatchView;
  #bgr = 0xffffff;
  #alpha = 1;

  constructor(view: PatchView) {
    this.#view = view;
  }

  /** Takes room for a number of points; their places and picture places are written by the caller. */
  reserve(points: number): void {
    this.attributeSize = points;
    if (this.positions.length >= points * 2) return;
    this.positions = new Float32Array(points * 2);
    this.uvs = new Float32Array(points * 2);
  }

  set tint(color: Color) {
    const { r, g, b, a } = channels(color);
    this.#bgr = (b << 16) | (g << 8) | r;
    this.#alpha = a / 255;
  }

  /** Own colour and the node's opacity, as the batcher packs them. */
  get color(): number {
    return (this.#bgr | (Math.round(this.#alpha * this.#view.groupAlpha * 255) << 24)) >>> 0;
  }

  get transform(): Matrix {
    return this.#view.placement;
  }

  get blendMode() {
    return this.#view.groupBlendMode;
  }
}

let quads = new Uint16Array(0);

/** Triangles for rows of four points each: upper left, upper right, lower right, lower left. */
export function quadIndices(count: number): Uint16Array {
  if (quads.length < count * 6) {
    const room = Math.max(64, 2 ** Math.ceil(Math.log2(count)));
    quads = new Uint16Array(room * 6);
    for (let i = 0; i < room; i++)
      quads.set(
        [0, 1, 2, 0, 2, 3].map((corner) => corner + i * 4),
        i * 6,
      );
  }
  return quads;
}
