import { Matrix, RenderTexture as PixiRenderTexture } from 'pixi.js';
import { Component } from './component';
import { game } from './game';
import type { Node } from './node';

/** A picture that cameras draw into instead of the screen. */
export class RenderTexture {
  readonly width: number;
  readonly height: number;
  readonly texture: PixiRenderTexture;

  /** In whole pixels, one for a design unit. */
  constructor(width: number, height: number) {
    this.width = Math.round(width);
    this.height = Math.round(height);
    this.texture = PixiRenderTexture.create({
      width: this.width,
      height: this.height,
      resolution: 1,
      antialias: true,
    });
  }

  /** Draws a node and all below it, wherever it lies: its own origin comes into the lower left corner. */
  draw({ view }: Node): void {
    const transform = new Matrix().translate(0, this.height);
    game.renderer.render({ container: view, target: this.texture, transform });
  }

  /** Red, green, blue and opacity of each pixel; the lowest row comes first. None once it is destroyed. */
  readPixels(): Uint8Array | null {
    if (this.texture.destroyed) return null;
    const { pixels } = game.renderer.extract.pixels(this.texture);
    const row = this.width * 4;
    const turned = new Uint8Array(pixels.length);
    for (let y = 0; y < this.height; y++) {
      turned.set(pixels.subarray(y * row, (y + 1) * row), (this.height - 1 - y) * row);
    }
    return turned;
  }

  destroy(): void {
    if (!this.texture.destroyed) this.texture.destroy(true);
  }
}

/** Shows the scene, or only clears the frame. A scene without a camera is drawn to the screen all the same. */
export class Camera extends Component {
  /** Switched off, the camera draws no layer. */
  draws = true;
  /** Fills the whole frame before anything is drawn. */
  clearColor: string | null = null;
  targetTexture: RenderTexture | null = null;

  override onEnable(): void {
    game.cameras.add(this);
  }

  override onDisable(): void {
    game.cameras.delete(this);
  }
}
