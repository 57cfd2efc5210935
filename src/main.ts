import { DemoBattle } from './battle/demo/demoBattle';
import { AudioService } from './core/audioService';
import { registerApplicationServices } from './core/compose';
import { beginApplicationScope } from './core/serviceContainer';
import { Canvas, game, Node, Scene } from './engine';
import { assets, loadFonts } from './engine/assets';
import { ViewService } from './ui/viewService';
import './ui/widgets/widgetPrefabs';

await game.start({ parent: document.getElementById('game')! });
await loadFonts(await assets.loadBundle('resources'));
const scene = new Scene('game');
const canvas = scene.addChild(new Node('Canvas'));
canvas.addComponent(Canvas);
game.runScene(scene);
const services = beginApplicationScope();
registerApplicationServices(services);
const audio = services.require(AudioService);
// Browsers keep a page silent until it is touched.
const startMusic = () => audio.playBgm('BGM').catch((error) => console.warn('[Main]', error));
canvas.on('touch-start', startMusic, { capture: true, once: true });
await new DemoBattle(services.require(ViewService)).start();
