import { settle } from '../../src/base/settle';
import { game } from '../../src/engine';

const context = () => (game.renderer as unknown as { gl: WebGL2RenderingContext }).gl;

/**
 * What counts is the script: all commands still go to the drawing process, but it fills no pixels. In software that
 * takes all cores, and most of the time.
 */
export function fillNothing(): void {
  const gl = context();
  gl.enable(gl.RASTERIZER_DISCARD);
  const make = gl.texImage2D.bind(gl) as (...values: unknown[]) => void;
  gl.texImage2D = (...values: unknown[]) => make(...values.slice(0, -1), null);
  game.renderer.canvas.style.display = 'none';
}

/** Lets the drawing process catch up, so that its queue does not hold up the next frame. */
export async function drawn(): Promise<void> {
  const gl = context();
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
  await settle();
}
