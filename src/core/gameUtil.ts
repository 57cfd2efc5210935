import { game } from '../engine';

export const GameUtil = {
  /** Resolves at the beginning of a later frame. */
  waitAFrame: (): Promise<void> => game.nextFrame(),

  clamp: (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value)),
};
