import { autoDetectRenderer, type Renderer } from 'pixi.js';
// Mini-game hosts and strict pages forbid code that is made from text at run time; without this the renderer does so.
import 'pixi.js/unsafe-eval';

export interface RendererOptions {
  /** Pixels drawn for one page pixel; the device's own, at most 2, unless given. */
  resolution?: number;
  /** Smooth edges of shapes and turned pictures; on unless switched off. */
  antialias?: boolean;
}

export const GROUND = '#0b0e17';

export const createRenderer = ({ resolution, antialias = true }: RendererOptions): Promise<Renderer> =>
  autoDetectRenderer({
    preference: 'webgl',
    background: GROUND,
    antialias,
    autoDensity: true,
    resolution: resolution ?? Math.min(2, globalThis.devicePixelRatio || 1),
  });
