import { Canvas, game, ManualClock, Node, Scene } from '../../src/engine';

/** Starts the game on the whole page; the clock steps its frames. */
export async function startGame(): Promise<ManualClock> {
  const parent = document.createElement('div');
  parent.style.cssText = 'position:fixed;inset:0';
  document.body.appendChild(parent);
  const clock = new ManualClock();
  await game.start({ parent, clock, resolution: 1 });
  return clock;
}

/** The canvas of an empty scene, which takes the place of the one before. */
export function newCanvas(): Node {
  const scene = new Scene('Bench');
  const canvas = scene.addChild(new Node('Canvas'));
  canvas.addComponent(Canvas);
  game.runScene(scene);
  return canvas;
}
