import { Container, Sprite } from 'pixi.js';
import { game } from '../../src/engine';
import type { Skeleton } from '../../src/engine/spine';

/** As many sprites as skeletons show pictures, each moved in every frame, drawn by the renderer alone. */
export class BareSprites {
  readonly stage = new Container<Sprite>();
  private frames = 0;

  /** Shows one for one what the skeletons show at this moment. */
  follow(skeletons: readonly Skeleton[]): void {
    const pictures = skeletons.flatMap(({ node }) =>
      node.view.pictures.flatMap((picture) => picture.settle()),
    );
    const textures = pictures.flatMap(({ texture, quads }) => new Array<typeof texture>(quads).fill(texture));
    const { children } = this.stage;
    while (children.length > textures.length) children.at(-1)!.destroy();
    textures.forEach((texture, i) => {
      const sprite = children[i] ?? this.stage.addChild(new Sprite({ scale: 0.26 }));
      sprite.texture = texture;
    });
  }

  frame(): void {
    this.frames++;
    this.stage.children.forEach((sprite, i) => {
      sprite.position.set((i * 7 + this.frames) % 720, (i * 13) % 1602);
      sprite.rotation = i + this.frames / 10;
    });
    game.renderer.render(this.stage);
  }
}
