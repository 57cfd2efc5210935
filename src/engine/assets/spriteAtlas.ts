import { Asset } from './asset';
import type { SpriteFrame } from './spriteFrame';

/** Frames that belong together, such as the pictures of a short film. */
export class SpriteAtlas extends Asset {
  static readonly kind = 'atlas';

  /** In natural order of their names. */
  readonly frames: readonly SpriteFrame[];

  constructor(frames: readonly SpriteFrame[]) {
    super();
    this.frames = frames;
  }

  frame(name: string): SpriteFrame | null {
    return this.frames.find((frame) => frame.name === name) ?? null;
  }
}
