import { Container, ExtensionType, extensions, type RenderPipe } from 'pixi.js';
import './patchBatcher';
import type { Picture } from './picture';

/** The drawing container of a node. It shows its pictures itself: containers of their own would double the scene. */
export class NodeView extends Container {
  /** None as long as there is nothing to draw. */
  override renderPipeId = '';
  /** The first lies at the back; all of them lie below the children. */
  readonly pictures: Picture[] = [];

  addPicture(picture: Picture): void {
    this.pictures.push(picture);
    picture.moveTo(this);
    this.renderPipeId = 'pictures';
    this.#restructured();
  }

  removePicture(picture: Picture): void {
    const index = this.pictures.indexOf(picture);
    if (index < 0) return;
    this.pictures.splice(index, 1);
    picture.moveTo(null);
    this.#restructured();
  }

  /** A picture is to be drawn anew. */
  changed(): void {
    if (this.didViewUpdate || this.destroyed) return;
    this.didViewUpdate = true;
    if (this.renderGroup) this.#restructured();
    else this.parentRenderGroup?.onChildViewUpdate(this);
  }

  override collectRenderablesSimple(...scope: Parameters<Container['collectRenderablesSimple']>): void {
    const [instructions, { renderPipes }] = scope;
    for (const picture of this.pictures) {
      for (const patch of picture.handOver()) renderPipes.batch.addToBatch(patch, instructions);
    }
    this.didViewUpdate = false;
    super.collectRenderablesSimple(...scope);
  }

  #restructured(): void {
    const group = this.renderGroup ?? this.parentRenderGroup;
    if (group) group.structureDidChange = true;
  }
}

/** Keeps the pictures of a view up to date in the places that the batcher gave them. */
class PicturePipe implements RenderPipe<NodeView> {
  static readonly extension = {
    type: [ExtensionType.WebGLPipes, ExtensionType.WebGPUPipes, ExtensionType.CanvasPipes],
    name: 'pictures',
  } as const;

  /** The view lists its pictures itself. */
  addRenderable(): void {}

  /** Whether the whole list of what is drawn must be made again. */
  validateRenderable({ globalDisplayStatus, pictures }: NodeView): boolean {
    // Below 7 it is hidden or out of sight.
    if (globalDisplayStatus < 7) return false;
    for (const picture of pictures) {
      if (!picture.fits) return true;
    }
    return false;
  }

  updateRenderable({ pictures }: NodeView): void {
    for (const picture of pictures) {
      for (const patch of picture.settle()) patch._batcher.updateElement(patch);
    }
  }

  destroy(): void {}
}

extensions.add(PicturePipe);
