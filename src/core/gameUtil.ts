import { clamp } from '../base/clamp';
import { game } from '../engine';

export const GameUtil = {
  /** Resolves at the beginning of a later frame. */
  waitAFrame: (): Promise<void> => game.nextFrame(),

  clamp,
};
