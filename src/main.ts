import { DemoBattle } from './battle/demo/demoBattle';
import { AudioService } from './core/audioService';
import { ErrorService } from './core/errorCapture';
import { beginApplicationScope } from './core/serviceContainer';
import { LocalizationService } from './core/text/localization';
import { Canvas, game, Node, Scene } from './engine';
import { assets, loadFonts } from './engine/assets';
import { registerApplicationServices } from './startup/compose';
import { ViewService } from './ui/views/viewService';
import { GlobalClickEffect } from './ui/widgets/globalClickEffect';
import './ui/views/sharedPrefabs';

await game.start({ parent: document.getElementById('game')! });
await loadFonts(await assets.loadBundle('resources'));
const scene = new Scene('game');
const canvas = scene.addChild(new Node('Canvas'));
// What hits nothing else is a touch as well.
canvas.blocksTouches = true;
canvas.addComponent(Canvas);
game.runScene(scene);
const services = beginApplicationScope();
registerApplicationServices(services);
services.require(ErrorService).initGlobalCapture();

const audio = services.require(AudioService);
const warn = (error: unknown) => console.warn('[Main]', error);
await services.require(LocalizationService).init().catch(warn);
const ripples = canvas.addComponent(GlobalClickEffect);
ripples.initialize(canvas);
const answerTouch = (place: { readonly x: number; readonly y: number }) => {
  ripples.playAt(place);
  audio.playOneShot('button').catch(warn);
};
canvas.on('touch-start', answerTouch, { capture: true });
// Browsers keep a page silent until it is touched.
canvas.on('touch-start', () => void audio.playBgm('BGM').catch(warn), { capture: true, once: true });

await new DemoBattle(services.require(ViewService)).start();
const lantern = document.getElementById('lantern');
await lantern?.animate({ opacity: 0 }, 300).finished;
lantern?.remove();
