import { Canvas, game, Node, Scene } from '../../engine';
import { assets, FontAsset } from '../../engine/assets';
import { kitPage } from './kitPage';
import { settingsPage } from './settingsPage';
import { stagePage } from './stagePage';

// Shows what the kit can do, for whoever builds a screen: gallery.html#kit, #stage, #settings.
const pages: Readonly<Record<string, () => Node>> = {
  kit: kitPage,
  stage: stagePage,
  settings: settingsPage,
};

async function start(): Promise<void> {
  await game.start({ parent: document.getElementById('game')! });
  const bundle = await assets.loadBundle('resources');
  await assets.loadBundle('ui');
  await Promise.all(bundle.list('font', FontAsset).map((path) => bundle.load(path, FontAsset)));
  show();
  addEventListener('hashchange', show);
}

function show(): void {
  const scene = new Scene('Gallery');
  const canvas = scene.addChild(new Node('Canvas'));
  canvas.addComponent(Canvas);
  game.runScene(scene);
  canvas.addChild((pages[location.hash.slice(1)] ?? kitPage)());
}

await start();
