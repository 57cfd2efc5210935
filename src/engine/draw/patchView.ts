import {
  ExtensionType,
  extensions,
  type InstructionSet,
  type Matrix,
  type Renderer,
  type RenderPipe,
  type Texture,
  ViewContainer,
} from 'pixi.js';
import type { Color } from './color';
import './greyBatcher';
import { Patch } from './patch';

/**
 * What sprites and texts put into their node: a list of patches. They are written anew only when the view is
 * about to be drawn after `redraw`, so what is hidden costs nothing.
 */
export class PatchView extends ViewContainer {
  override readonly renderPipeId = 'patches';
  readonly batched = true;
  /** Drawn without colours. */
  grey = false;

  readonly #write: (view: PatchView) => void;
  #patches: Patch[] = [];
  #count = 0;
  #stale = true;
  #restructured = false;

  constructor(write: (view: PatchView) => void) {
    super({});
    this.#write = write;
  }

  redraw(): void {
    if (this.destroyed) return;
    this.#stale = true;
    this.onViewUpdate();
  }

  /** Where the patches stand in the drawing. */
  get placement(): Matrix {
    return this.groupTransform;
  }

  /** For the writer: the next patch, with room for its points. */
  add(texture: Texture, color: Color, points: number, indices: Uint16Array, indexSize: number): Patch {
    let patch = this.#patches[this.#count];
    if (!patch) {
      patch = new Patch(this);
      this.#patches.push(patch);
    }
    const batcherName = this.grey ? 'grey' : 'default';
    if (
      patch.attributeSize !== points ||
      patch.indexSize !== indexSize ||
      patch.indices !== indices ||
      patch.batcherName !== batcherName
    ) {
      this.#restructured = true;
    }
    this.#count++;
    patch.reserve(points);
    patch.texture = texture;
    patch.tint = color;
    patch.indices = indices;
    patch.indexSize = indexSize;
    patch.batcherName = batcherName;
    return patch;
  }

  /** The patches as they are now. */
  settle(): readonly Patch[] {
    if (!this.#stale) return this.#patches;
    const before = this.#count;
    this.#stale = false;
    this.#count = 0;
    this.#write(this);
    if (this.#count !== before) this.#restructured = true;
    this.#patches.length = this.#count;
    return this.#patches;
  }

  /** For the drawing: whether the sizes of the patches changed since they were last handed over. */
  get restructured(): boolean {
    return this.#restructured;
  }

  handOver(): readonly Patch[] {
    const patches = this.settle();
    this.#restructured = false;
    return patches;
  }

  protected override updateBounds(): void {
    const bounds = this._bounds;
    bounds.clear();
    for (const { positions, attributeSize } of this.settle()) {
      for (let i = 0; i < attributeSize * 2; i += 2) {
        const x = positions[i]!;
        const y = positions[i + 1]!;
        bounds.addFrame(x, y, x, y);
      }
    }
  }
}

/** Hands the patches to the batcher that draws plain pictures as well. */
class PatchPipe implements RenderPipe<PatchView> {
  static readonly extension = {
    type: [ExtensionType.WebGLPipes, ExtensionType.WebGPUPipes, ExtensionType.CanvasPipes],
    name: 'patches',
  } as const;

  readonly #renderer: Renderer;

  constructor(renderer: Renderer) {
    this.#renderer = renderer;
  }

  addRenderable(view: PatchView, instructions: InstructionSet): void {
    const { batch } = this.#renderer.renderPipes;
    for (const patch of view.handOver()) batch.addToBatch(patch, instructions);
  }

  /** Whether the whole list of what is drawn must be made again. */
  validateRenderable(view: PatchView): boolean {
    if (view.globalDisplayStatus < 7) return false;
    const patches = view.settle();
    return (
      view.restructured ||
      patches.some((patch) => !patch._batcher.checkAndUpdateTexture(patch, patch.texture))
    );
  }

  updateRenderable(view: PatchView): void {
    for (const patch of view.settle()) patch._batcher.updateElement(patch);
  }

  destroy(): void {}
}

extensions.add(PatchPipe);
