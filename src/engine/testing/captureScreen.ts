import { Rectangle } from 'pixi.js';
import { game } from '../core/game';

/** The visible area as it stands, as a picture of the page. */
export function captureScreen(): HTMLCanvasElement {
  const { width, height } = game.screen;
  // The stage counts y upwards from the lower edge of the screen.
  return game.renderer.extract.canvas({
    target: game.stage,
    frame: new Rectangle(0, -height, width, height),
    resolution: game.pixelScale,
    clearColor: game.renderer.background.color,
  }) as HTMLCanvasElement;
}
