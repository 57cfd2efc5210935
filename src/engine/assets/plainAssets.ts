import { Asset } from './asset';

/** A parsed JSON file. */
export class JsonAsset extends Asset {
  static readonly kind = 'json';

  constructor(readonly json: unknown) {
    super();
  }
}

/** A font that the page has loaded: labels may name its family. */
export class FontAsset extends Asset {
  static readonly kind = 'font';

  constructor(
    readonly family: string,
    readonly weight: number,
  ) {
    super();
  }
}

/** The text of a fragment shader for sprites, with the number parameters that it takes. */
export class ShaderEffect extends Asset {
  static readonly kind = 'shader';

  constructor(readonly fragment: string) {
    super();
  }
}

export interface ClipKey {
  /** Seconds from the beginning of the clip. */
  readonly time: number;
  readonly value: number;
}

/** Keys of one number of the node at `path` below the player; an empty path is the player's own node. */
export interface ClipTrack {
  readonly path: string;
  readonly property: 'x' | 'y' | 'angle' | 'scaleX' | 'scaleY' | 'opacity' | 'width' | 'height';
  readonly keys: readonly ClipKey[];
}

/** A short animation of nodes. */
export class AnimationClip extends Asset {
  static readonly kind = 'clip';

  constructor(
    readonly duration: number,
    readonly tracks: readonly ClipTrack[],
  ) {
    super();
  }
}
