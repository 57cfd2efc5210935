/*
 * Measures what sixty animated skeletons cost per frame, as a ratio to plain sprites that show as
 * many pictures. The skeletons live in the running scene and move with the manual clock, while the
 * sprites stand on a stage of their own that is rendered directly. Pixel filling is switched off
 * first, so the ratio compares script work.
 */
import { Node } from '../src/engine';
import { assets } from '../src/engine/assets/assets';
import { Skeleton, SkeletonData } from '../src/engine/spine';
import { BareSprites } from './shared/bareSprites';
import { compare } from './shared/compare';
import { fillNothing } from './shared/drawing';
import type { Result } from './shared/figures';
import { newCanvas, startGame } from './shared/startGame';

const COUNT = 60;
const STEP = 1 / 60;
const FIGURES = ['role/juese001', 'enemy/crypt_rat', 'enemy/skeleton_swordsman', 'enemy/gargoyle'];

/**
 * Ten to a row: index 0 stands at (-290, -350), index 59 at (295, 300).
 */
const placeOf = (i: number) => ({ x: (i % 10) * 65 - 290, y: Math.floor(i / 10) * 130 - 350 });

export async function run(): Promise<Result[]> {
  const clock = await startGame();
  fillNothing();
  const bundle = await assets.loadBundle('battle');
  const data = await Promise.all(
    FIGURES.map((figure) => bundle.load(`spine/${figure}/skeleton`, SkeletonData)),
  );

  const canvas = newCanvas();
  const skeletons = Array.from({ length: COUNT }, (_, i) => {
    const node = canvas.addChild(new Node('Figure', { ...placeOf(i), scale: 0.26 }));
    const skeleton = node.addComponent(Skeleton);
    skeleton.skeletonData = data[i % data.length]!;
    skeleton.setAnimation(0, 'run', true);
    return skeleton;
  });
  const bare = new BareSprites();
  // The pictures are counted just once, so all skeletons need their data and animation before
  // this.
  bare.follow(skeletons);

  return [
    await compare(
      `${COUNT} playing skeletons, against as many bare sprites as they have pictures`,
      1.2,
      () => clock.step(STEP),
      () => bare.frame(),
    ),
  ];
}
