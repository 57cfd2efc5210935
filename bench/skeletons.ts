import { Spine } from '@esotericsoftware/spine-pixi-v8';
import { Container } from 'pixi.js';
import { Canvas, game, Node, Scene } from '../src/engine';
import { assets } from '../src/engine/assets/assets';
import { Skeleton, SkeletonData } from '../src/engine/spine';
import { compare } from './shared/compare';
import { fillNothing } from './shared/drawing';
import type { Result } from './shared/figures';
import { startGame } from './shared/startGame';

const COUNT = 60;
const STEP = 1 / 60;
const FIGURES = ['role/juese001', 'enemy/crypt_rat', 'enemy/skeleton_swordsman', 'enemy/gargoyle'];

const placeOf = (i: number) => ({ x: (i % 10) * 65 - 290, y: Math.floor(i / 10) * 130 - 350 });

export async function run(): Promise<Result[]> {
  const clock = await startGame();
  fillNothing();
  const bundle = await assets.loadBundle('battle');
  const data = await Promise.all(
    FIGURES.map((figure) => bundle.load(`spine/${figure}/skeleton`, SkeletonData)),
  );

  const scene = new Scene('Bench');
  const canvas = scene.addChild(new Node('Canvas'));
  canvas.addComponent(Canvas);
  const stage = new Container();
  const bare: Spine[] = [];
  for (let i = 0; i < COUNT; i++) {
    const { x, y } = placeOf(i);
    const figure = data[i % data.length]!;
    const skeleton = canvas.addChild(new Node('Figure', { x, y, scale: 0.26 })).addComponent(Skeleton);
    skeleton.skeletonData = figure;
    skeleton.setAnimation(0, 'run', true);
    const spine = stage.addChild(new Spine({ skeletonData: figure.runtime, autoUpdate: false }));
    spine.position.set(x + 360, 801 - y);
    spine.scale.set(0.26);
    spine.state.setAnimation(0, 'run', true);
    bare.push(spine);
  }
  game.runScene(scene);

  return [
    await compare(
      '60 playing skeletons, against the bare runtime',
      1.2,
      () => clock.step(STEP),
      () => {
        for (const spine of bare) spine.update(STEP);
        game.renderer.render(stage);
      },
    ),
  ];
}
