/*
 * Builds a fresh scene for whatever name follows the # in the address. Names in the page table,
 * and the ripple grid, are loaded as prefabs and put straight on the canvas. Other names go
 * through openScreen, which logs a player in and returns a session that show keeps so it can be
 * ended before the next page.
 */
import { Canvas, game, Node, Scene } from '../src/engine';
import { assets, loadFonts, Prefab, registerPrefab, ShaderEffect } from '../src/engine/assets';
import { type ScreenName, screenNames } from '../src/startup/screens';
import { ViewState } from '../src/ui/views/viewTypes';
import '../src/ui/widgets/inkEffect';
import { kitPage } from './kitPage';
import { openScreen, type PageSession } from './openScreen';
import {
  coverPage,
  exhaustedPage,
  loadingPage,
  reconnectPage,
  startFailedPage,
  startingPage,
} from './overlayPages';
import { ripplePage } from './ripplePage';
import { STATES } from './states';

// Shows the kit and every screen by itself: gallery.html#kit, #reward, #SettingView.
const pages = {
  kit: kitPage,
  reconnect: reconnectPage,
  exhausted: exhaustedPage,
  cover: coverPage,
  loading: loadingPage,
  start: startingPage,
  'start-failed': startFailedPage,
};
for (const [name, build] of Object.entries(pages)) registerPrefab('gallery', name, build);
registerPrefab('gallery', 'ripple', ripplePage, async () =>
  (await assets.loadBundle('resources')).load('Shaders/global-click-ink', ShaderEffect),
);

let session: PageSession | null = null;

async function show(): Promise<void> {
  const name = location.hash.slice(1) || 'kit';
  // Stays unset until the last line of show, so its return marks a page that has finished opening;
  // a page that throws leaves it unset.
  delete document.body.dataset.shown;
  session?.end();
  session = null;
  const scene = new Scene('Gallery');
  const canvas = scene.addChild(new Node('Canvas'));
  canvas.addComponent(Canvas);
  game.runScene(scene);
  if (name in pages || name === 'ripple') {
    for (const bundle of ['resources', 'ui', 'common']) await assets.loadBundle(bundle);
    await loadFonts(assets.getBundle('resources')!);
    canvas.addChild((await assets.getBundle('gallery')!.load(name, Prefab)).instantiate());
  } else {
    // A name without an entry leaves the state empty and serves as the screen name itself, so it
    // has to be checked against the known screens.
    const { screen = name as ScreenName, ...state } = STATES[name] ?? {};
    if (typeof screen === 'string' && !screenNames.includes(screen))
      throw new Error(`There is nothing called "${name}".`);
    const opened = await openScreen(screen, state);
    session = opened;
    const { view } = opened;
    if (view.state !== ViewState.READY)
      await new Promise<void>((resolve) => {
        view.own(view.onStateChange((_, state) => state === ViewState.READY && resolve()));
      });
  }
  document.body.dataset.shown = name;
}

await game.start({ parent: document.getElementById('game')! });
await show();
addEventListener('hashchange', () => void show());
