import { Asset } from '../assets/asset';
import { registerReader } from '../assets/readers';
import { Texture2D } from '../assets/texture2D';
import { readAtlas } from './atlas';
import { readPartOf } from './reading';
import type { Rig } from './rig';
import { readRig } from './rigReader';
import type { SpineJson } from './spineJson';

export interface SkeletonParts {
  readonly json: SpineJson;
  readonly atlasText: string;
  readonly textures: readonly Texture2D[];
  /** Names of the atlas pages, in the order of the textures. */
  readonly textureNames: readonly string[];
  readonly name?: string;
}

export interface AnimationInfo {
  readonly name: string;
  /** Seconds; the time of the last key. */
  readonly duration: number;
}

/** What skeletons are made of: a file's, or one put together in memory. */
export class SkeletonData extends Asset {
  static readonly kind = 'skeleton';

  /** The file as it was written, its events included. */
  readonly json: SpineJson;
  readonly atlasText: string;
  readonly textures: readonly Texture2D[];
  readonly textureNames: readonly string[];
  #rig: Rig | null = null;

  constructor({ json, atlasText, textures, textureNames, name }: SkeletonParts) {
    super(name);
    this.json = json;
    this.atlasText = atlasText;
    this.textures = textures;
    this.textureNames = textureNames;
  }

  /** Bounds of the setup pose, from the file's header. */
  get bounds(): { x: number; y: number; width: number; height: number } {
    const { x = 0, y = 0, width = 0, height = 0 } = this.json.skeleton;
    return { x, y, width, height };
  }

  /** In stored order. */
  get animations(): readonly AnimationInfo[] {
    return this.rig.clips;
  }

  findAnimation(name: string): AnimationInfo | null {
    return this.rig.clips.find((clip) => clip.name === name) ?? null;
  }

  /** Built at the first use and kept. Throws when the file cannot be read. */
  get rig(): Rig {
    this.#rig ??= this.#build();
    return this.#rig;
  }

  /** Ends data that was made in memory. The textures belong to whoever loaded them. */
  destroy(): void {
    this.#rig = null;
  }

  #build(): Rig {
    const textures = new Map(this.textureNames.map((name, i) => [name, this.textures[i]!]));
    const { json, atlasText, name } = this;
    return readPartOf(name, () => readRig(json, readAtlas(atlasText, textures), name));
  }

  protected override release(): void {
    for (const texture of this.textures) texture.decRef();
  }
}

registerReader(SkeletonData, 'skeleton', async (bundle, { file, atlas, pages }, path) => {
  const [json, atlasText, textures] = await Promise.all([
    bundle.fetch(file).then((response) => response.json() as Promise<SpineJson>),
    bundle.fetch(atlas).then((response) => response.text()),
    Promise.all(Object.values(pages).map((picture) => bundle.load(picture, Texture2D))),
  ]);
  for (const texture of textures) texture.addRef();
  return new SkeletonData({
    json,
    atlasText,
    textures,
    textureNames: Object.keys(pages),
    name: path.split('/').at(-2),
  });
});
