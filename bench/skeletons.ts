import { Spine } from '@esotericsoftware/spine-pixi-v8';
import { Container } from 'pixi.js';
import { settle } from '../src/base/settle';
import { Canvas, game, Node, Scene } from '../src/engine';
import { assets } from '../src/engine/assets/assets';
import { Skeleton, SkeletonData } from '../src/engine/spine';
import type { Result } from './shared/figures';
import { median } from './shared/figures';
import { startGame } from './shared/startGame';

const COUNT = 60;
const FRAMES = 300;
const STEP = 1 / 60;
const FIGURES = ['role/juese001', 'enemy/crypt_rat', 'enemy/skeleton_swordsman', 'enemy/gargoyle'];

const placeOf = (i: number) => ({ x: (i % 10) * 65 - 290, y: Math.floor(i / 10) * 130 - 350 });

/** Both scenes take turns in the same renderer, so that whatever disturbs one disturbs the other. */
export async function run(): Promise<Result[]> {
  const clock = await startGame();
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

  const { gl } = game.renderer as unknown as { gl: WebGL2RenderingContext };
  const settled = async () => {
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    await settle();
  };
  const times = { engine: [] as number[], bare: [] as number[] };
  for (let i = 0; i < FRAMES; i++) {
    let before = performance.now();
    clock.step(STEP);
    times.engine.push(performance.now() - before);
    await settled();
    before = performance.now();
    for (const spine of bare) spine.update(STEP);
    game.renderer.render(stage);
    times.bare.push(performance.now() - before);
    await settled();
  }
  const ours = median(times.engine.slice(50));
  const theirs = median(times.bare.slice(50));
  return [
    {
      name: '60 playing skeletons, against the bare runtime',
      value: ours / theirs,
      limit: 1.2,
      unit: 'times',
      note: `${(ours * 1000).toFixed(0)} µs against ${(theirs * 1000).toFixed(0)} µs`,
    },
  ];
}
