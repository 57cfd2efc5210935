/*
 * Runs the gallery: registers its pages as prefabs, starts the game, loads bundles and fonts, and
 * shows the page that the address hash names. Each later change of the hash builds a new scene.
 */
import { Canvas, game, Node, Scene } from '../../engine';
import { assets, FontAsset, Prefab, registerPrefab, ShaderEffect } from '../../engine/assets';
import '../widgets/inkEffect';
import { kitPage } from './kitPage';
import { exhaustedPage, guidePage, loadingPage, reconnectPage } from './overlayPages';
import { ripplePage } from './ripplePage';
import { settingsPage } from './settingsPage';
import { stagePage } from './stagePage';

// Shows what the kit can do, for whoever builds a screen: gallery.html#settings and so on.
const pages = {
  kit: kitPage,
  stage: stagePage,
  settings: settingsPage,
  guide: guidePage,
  reconnect: reconnectPage,
  exhausted: exhaustedPage,
  loading: loadingPage,
};
for (const [name, build] of Object.entries(pages)) registerPrefab('gallery', name, build);
// Registered apart from the others because it needs a shader, which is loaded first and handed to
// the builder.
registerPrefab('gallery', 'ripple', ripplePage, async () =>
  (await assets.loadBundle('resources')).load('Shaders/global-click-ink', ShaderEffect),
);

async function show(): Promise<void> {
  // `#settings` gives `settings`; without a hash it is `kit`.
  const name = location.hash.slice(1) || 'kit';
  const prefab = await assets.addBundle('gallery').load(name, Prefab);
  const scene = new Scene('Gallery');
  const canvas = scene.addChild(new Node('Canvas'));
  canvas.addComponent(Canvas);
  game.runScene(scene);
  canvas.addChild(prefab.instantiate());
  // Set last, so the name appears only once the page is in the scene.
  document.body.dataset.shown = name;
}

await game.start({ parent: document.getElementById('game')! });
const bundle = await assets.loadBundle('resources');
await assets.loadBundle('ui');
await Promise.all(bundle.list('font', FontAsset).map((path) => bundle.load(path, FontAsset)));
await show();
// Added after the first page is up, so an early change of the hash cannot interrupt the start.
addEventListener('hashchange', show);
