import { Texture as RuntimeTexture, TextureAtlas } from '@esotericsoftware/spine-pixi-v8';
import { Texture, type TextureSource } from 'pixi.js';
import type { Texture2D } from '../assets/texture2D';

/** A whole picture file as the runtime draws from it. Filters and wrapping are the file's own affair. */
export class PageTexture extends RuntimeTexture {
  static #known = new WeakMap<TextureSource, PageTexture>();
  readonly texture: Texture;

  private constructor(source: TextureSource) {
    super(source.resource);
    this.texture = new Texture({ source });
  }

  /** Skeletons on one picture file share the object, so that they are drawn in one go. */
  static of(source: TextureSource): PageTexture {
    let known = PageTexture.#known.get(source);
    if (!known) {
      known = new PageTexture(source);
      PageTexture.#known.set(source, known);
    }
    return known;
  }

  setFilters(): void {}
  setWraps(): void {}
  dispose(): void {}
}

/**
 * Reads an atlas text and gives its pages their textures by name. A texture may itself be a part of a larger
 * picture; its regions are moved there.
 */
export function readAtlas(text: string, textures: ReadonlyMap<string, Texture2D>): TextureAtlas {
  const atlas = new TextureAtlas(text);
  for (const page of atlas.pages) {
    const found = textures.get(page.name);
    if (!found) throw new Error(`the atlas page "${page.name}" has no texture`);
    const { frame, source } = found.texture;
    const scaleX = page.width / frame.width;
    const scaleY = page.height / frame.height;
    page.width = source.width * scaleX;
    page.height = source.height * scaleY;
    for (const region of page.regions) {
      const turned = region.degrees === 90;
      region.x += frame.x * scaleX;
      region.y += frame.y * scaleY;
      region.u = region.x / page.width;
      region.v = region.y / page.height;
      region.u2 = (region.x + (turned ? region.height : region.width)) / page.width;
      region.v2 = (region.y + (turned ? region.width : region.height)) / page.height;
    }
    page.setTexture(PageTexture.of(source));
  }
  return atlas;
}
