import { Graphics, type Renderer, WebGLRenderer } from 'pixi.js';
// Mini-game hosts and strict pages forbid code that is made from text at run time; without this the renderer does so.
import 'pixi.js/unsafe-eval';
import { screenResolution } from './screen';

export interface RendererOptions {
  /** Pixels drawn for one page pixel; the device's own, at most 2, unless given. */
  resolution?: number;
  /** Smooth edges of shapes and turned pictures; on unless switched off. */
  antialias?: boolean;
}

export const GROUND = '#0b0e17';

/**
 * So long, in milliseconds, pictures stay in graphics memory that are in use but not in sight, as those of screens that
 * are closed. To send them anew takes longer than a frame.
 */
const KEPT = 180_000;

/**
 * The renderer asks for this limit with every picture that goes to graphics memory. Each answer waits until all
 * pictures before it have arrived there, so it is asked only once.
 */
function rememberLimits(renderer: Renderer): void {
  if (!('gl' in renderer)) return;
  const { gl } = renderer;
  const limit = gl.getExtension('EXT_texture_filter_anisotropic')?.MAX_TEXTURE_MAX_ANISOTROPY_EXT;
  if (limit === undefined) return;
  const known = gl.getParameter(limit);
  const ask = gl.getParameter.bind(gl);
  gl.getParameter = (name: number) => (name === limit ? known : ask(name));
}

/**
 * The program that draws everything is compiled with the first picture, for longer than many frames: better now, while
 * the files of the first screen are on their way.
 */
function compile(renderer: Renderer): void {
  const dot = new Graphics().rect(0, 0, 1, 1).fill(GROUND);
  renderer.render({ container: dot, clearColor: GROUND });
  dot.destroy();
}

export async function createRenderer({ resolution, antialias = true }: RendererOptions): Promise<Renderer> {
  const renderer = new WebGLRenderer();
  await renderer.init({
    // The renderer's own touches, filters and hidden page elements: nothing here uses them.
    skipExtensionImports: true,
    background: GROUND,
    antialias,
    gcMaxUnusedTime: KEPT,
    resolution: resolution ?? screenResolution(),
  });
  rememberLimits(renderer);
  compile(renderer);
  return renderer;
}
