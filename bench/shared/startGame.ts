import { game, ManualClock } from '../../src/engine';

/** Starts the game on the whole page; the clock steps its frames. */
export async function startGame(): Promise<ManualClock> {
  const parent = document.createElement('div');
  parent.style.cssText = 'position:fixed;inset:0';
  document.body.appendChild(parent);
  const clock = new ManualClock();
  await game.start({ parent, clock, resolution: 1 });
  return clock;
}
