import { Container, Matrix, type Renderer, type RenderTexture } from 'pixi.js';
import type { Undo } from '../../base/undo';
import { Input } from '../input/input';
import { listenToPage } from '../input/pageInput';
import { advanceTweens } from '../tween/tween';
import { type Clock, PageClock } from './clock';
import { Emitter } from './emitter';
import { guard } from './guard';
import { lifecycle } from './lifecycle';
import { createRenderer, GROUND, type RendererOptions } from './renderer';
import { Canvas, type Scene } from './scene';
import { scheduler } from './scheduler';
import { fitScreen, type ScreenFit, screenResolution } from './screen';

export interface GameEvents {
  /** The application went to the background or came back. */
  hide: void;
  show: void;
  /** The visible area changed; the canvas of the scene has its new size already. */
  resize: ScreenFit;
  /** All updates, timers, tweens and skeletons of the frame are done; positions are final. */
  'after-update': number;
  'after-draw': void;
  'key-down': KeyboardEvent;
  'key-up': KeyboardEvent;
}

export interface GameOptions extends RendererOptions {
  /** The page element that holds the drawing. */
  parent: HTMLElement;
  clock?: Clock;
  /** Draws the game and outlives it; one that ends with the game is made unless given. */
  renderer?: Renderer;
  /** Begins the whole program again for `restart`; loads the page anew unless given. */
  reload?: () => void;
}

/** What the drawing asks of a camera. */
interface Viewer {
  readonly draws: boolean;
  readonly clearColor: string | null;
  readonly targetTexture: { readonly texture: RenderTexture } | null;
}

/** The frame loop, the current scene and what belongs to the whole application. */
class Game {
  readonly events = new Emitter<GameEvents>();
  readonly input = new Input(() => this.#scene);
  /** For cameras: those that are enabled. */
  readonly cameras = new Set<Viewer>();
  /** Seconds of the last frame, as the clock gave them. */
  deltaSeconds = 0;

  /** For captures: all that is drawn, in page pixels. */
  readonly stage = new Container();
  #renderer: Renderer | null = null;
  #ownsRenderer = false;
  #resolution: number | undefined;
  #clock: Clock | null = null;
  #parent: HTMLElement | null = null;
  #scene: Scene | null = null;
  #scenes = new Map<string, () => Scene>();
  #wanted: { build: () => Scene; done?: (error?: unknown) => void } | null = null;
  readonly #nextFrame = new Set<() => void>();
  #screen = fitScreen(720, 1602);
  #endPage: Undo = () => {};
  #reload = () => {};

  async start(options: GameOptions): Promise<void> {
    if (this.#renderer) throw new Error('The game is running already.');
    this.#parent = options.parent;
    this.#reload = options.reload ?? (() => location.reload());
    this.#renderer = options.renderer ?? (await createRenderer(options));
    this.#ownsRenderer = !options.renderer;
    this.#resolution = options.renderer?.resolution ?? options.resolution;
    options.parent.appendChild(this.#renderer.canvas);
    this.fit();
    this.#endPage = listenToPage(this, this.#renderer.canvas);
    this.#clock = options.clock ?? new PageClock();
    this.#clock.run((dt) => this.#frame(dt));
  }

  /** Ends scene, drawing and loop; the game can be started again. */
  stop(): void {
    this.#clock?.stop();
    this.#clock = null;
    this.#endPage();
    this.#endScene();
    this.#wanted = null;
    this.#nextFrame.clear();
    const canvas = this.#renderer?.canvas;
    if (this.#ownsRenderer) this.#renderer?.destroy();
    canvas?.remove();
    this.#renderer = null;
    this.#parent = null;
  }

  /** Begins the program afresh; only what was stored remains. Where that fails, the game goes on as it was. */
  restart(): void {
    this.#reload();
    this.stop();
  }

  /** Ends the program for good. A page that the player opened himself cannot close itself and stays dark. */
  end(): void {
    this.stop();
    window.close();
  }

  // ---- scenes ----

  get scene(): Scene | null {
    return this.#scene;
  }

  registerScene(name: string, build: () => Scene): void {
    this.#scenes.set(name, build);
  }

  /**
   * Answers at once whether the scene can be loaded; it takes the place of the present one at the beginning of
   * the next frame. `done` hears of success after the load hooks of the new scene, or of the error.
   */
  loadScene(name: string, done?: (error?: unknown) => void): boolean {
    const build = this.#scenes.get(name);
    if (!build || this.#wanted) return false;
    this.#wanted = { build, done };
    return true;
  }

  /**
   * Ends the present scene, destroy notifications included, before any hook of the new one runs. The new scene
   * is current and its canvas fitted when they do.
   */
  runScene(scene: Scene): void {
    this.#endScene();
    this.#scene = scene;
    this.stage.addChild(scene.view);
    this.#fitCanvas();
    scene.enter();
  }

  #endScene(): void {
    const old = this.#scene;
    if (!old) return;
    this.input.cancelAll();
    old.destroy();
    lifecycle.sweep();
    this.#scene = null;
  }

  #changeScene(): void {
    const wanted = this.#wanted;
    if (!wanted) return;
    this.#wanted = null;
    try {
      this.runScene(wanted.build());
    } catch (error) {
      guard(() => wanted.done?.(error));
      return;
    }
    guard(() => wanted.done?.());
  }

  // ---- the frame ----

  #frame(dt: number): void {
    this.deltaSeconds = dt;
    this.#changeScene();
    // Each is taken out only now, so that the ones before it can still take it back.
    for (const callback of [...this.#nextFrame]) if (this.#nextFrame.delete(callback)) guard(callback);
    lifecycle.runStarts();
    lifecycle.runUpdates(dt);
    scheduler.advance(dt);
    advanceTweens(dt);
    lifecycle.runLateUpdates(dt);
    this.events.emit('after-update', dt);
    lifecycle.sweep();
    this.draw();
    this.events.emit('after-draw');
  }

  /** Draws the scene as it stands. */
  draw(): void {
    const renderer = this.#renderer;
    if (!renderer) return;
    const cameras = [...this.cameras];
    const clearColor = cameras.find((camera) => camera.clearColor)?.clearColor ?? GROUND;
    const drawing = cameras.filter((camera) => camera.draws);
    for (const target of new Set(drawing.map((camera) => camera.targetTexture))) {
      if (!target) continue;
      const transform = new Matrix().translate(0, this.#screen.height);
      renderer.render({ container: this.stage, target: target.texture, transform, clearColor });
    }
    if (drawing.length > 0 && drawing.every((camera) => camera.targetTexture)) return;
    renderer.render({ container: this.stage, clearColor });
  }

  /** Calls back at the beginning of the next frame, unless taken back. */
  onNextFrame(callback: () => void): Undo {
    const one = () => callback();
    this.#nextFrame.add(one);
    return () => this.#nextFrame.delete(one);
  }

  nextFrame(): Promise<void> {
    return new Promise((resolve) => this.onNextFrame(resolve));
  }

  /** To be awaited between pieces of work that together take longer than a frame on slow phones. */
  async timeForWork(): Promise<void> {
    if (this.#clock?.late) await new Promise<void>((resolve) => this.events.on('after-draw', resolve, true));
  }

  // ---- the screen ----

  /** The page element around the drawing, while the game runs. */
  get holder(): HTMLElement | null {
    return this.#parent;
  }

  get screen(): ScreenFit {
    return this.#screen;
  }

  /** Pixels drawn for one design unit. */
  get pixelScale(): number {
    return this.#renderer ? this.#screen.scale * this.#renderer.resolution : 1;
  }

  get renderer(): Renderer {
    if (!this.#renderer) throw new Error('The game has not been started.');
    return this.#renderer;
  }

  /** Takes the size of the page element; called by the page's own resize events as well. */
  fit(): void {
    const renderer = this.#renderer;
    if (!this.#parent || !renderer) return;
    this.#screen = fitScreen(this.#parent.clientWidth, this.#parent.clientHeight);
    const { pageWidth, pageHeight, scale } = this.#screen;
    renderer.resize(pageWidth, pageHeight, this.#resolution ?? screenResolution());
    // By itself the renderer leaves the canvas as it is when a browser zooms: there are as many pixels as before.
    const { style } = renderer.canvas as HTMLCanvasElement;
    style.width = `${pageWidth}px`;
    style.height = `${pageHeight}px`;
    this.stage.scale.set(scale);
    this.stage.position.set(0, pageHeight);
    this.#fitCanvas();
    this.events.emit('resize', this.#screen);
  }

  #fitCanvas(): void {
    const { width, height } = this.#screen;
    for (const child of this.#scene?.children ?? []) {
      if (!child.getComponent(Canvas)) continue;
      child.setPosition(width / 2, height / 2);
      child.setSize(width, height);
    }
  }
}

export type { Game };
export const game = new Game();
