import type { BLEND_MODES, Matrix, Texture } from 'pixi.js';
import type { NodeView } from './nodeView';
import { Patch, type PatchHome } from './patch';

/**
 * What a sprite, a text or a skeleton shows in its node: a list of patches. They are written anew only when they
 * are about to be drawn after `redraw`, so what is hidden costs nothing.
 */
export class Picture implements PatchHome {
  /** Drawn without colours. */
  grey = false;

  readonly #write: (picture: Picture) => void;
  #view: NodeView | null = null;
  #visible = true;
  #patches: Patch[] = [];
  #count = 0;
  #listed = 0;
  #stale = true;

  constructor(write: (picture: Picture) => void) {
    this.#write = write;
  }

  get visible(): boolean {
    return this.#visible;
  }
  set visible(value: boolean) {
    if (this.#visible === value) return;
    this.#visible = value;
    this.redraw();
  }

  redraw(): void {
    this.#stale = true;
    this.#view?.changed();
  }

  /** For the view: where the picture lies now, or nothing once it has gone. */
  moveTo(view: NodeView | null): void {
    this.#view = view;
  }

  // ---- for the patches ----

  get placement(): Matrix {
    return this.#view!.groupTransform;
  }

  get opacity(): number {
    // The renderer fades all that a group draws, its own pictures included.
    return this.#view!.renderGroup ? 1 : this.#view!.groupAlpha;
  }

  get blendMode(): BLEND_MODES {
    return this.#view!.groupBlendMode;
  }

  /** For the writer: a patch for about so many quads, above those taken before it. */
  patch(texture: Texture, quads: number, blendMode?: BLEND_MODES): Patch {
    let patch = this.#patches[this.#count];
    if (!patch) {
      patch = new Patch(this);
      this.#patches.push(patch);
    }
    this.#count++;
    patch.begin(texture, quads, blendMode);
    return patch;
  }

  // ---- for the drawing ----

  /** The patches as they are now. */
  settle(): readonly Patch[] {
    if (!this.#stale) return this.#patches;
    this.#stale = false;
    this.#count = 0;
    if (this.#visible) this.#write(this);
    this.#patches.length = this.#count;
    return this.#patches;
  }

  /** The patches, to be listed as they are now. */
  handOver(): readonly Patch[] {
    const patches = this.settle();
    for (const patch of patches) patch.list();
    this.#listed = patches.length;
    return patches;
  }

  /** Whether the patches can be drawn from the places that they have. */
  get fits(): boolean {
    const patches = this.settle();
    if (patches.length !== this.#listed) return false;
    for (const patch of patches) {
      if (!patch.fits) return false;
    }
    return true;
  }
}
