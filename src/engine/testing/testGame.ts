import type { Renderer, WebGLRenderer } from 'pixi.js';
import { expect } from 'vitest';
import { settle } from '../../base/settle';
import { ManualClock } from '../core/clock';
import { game } from '../core/game';
import { Node } from '../core/node';
import { createRenderer } from '../core/renderer';
import { Canvas, Scene } from '../core/scene';
// Subscriptions that last as long as the page are made before anything is counted: all of this is loaded now.
import '../ui';
import { captureScreen } from './captureScreen';
import { countLeaks } from './leaks';

/** One for all tests of a page: most of them take less time than it takes to make one. */
let renderer: Renderer | undefined;

const pixel = new Uint8Array(4);

/** Frames that come faster than the machine draws them would pile up: reading what was drawn waits for it. */
function awaitDrawing(): void {
  const { gl } = renderer as WebGLRenderer;
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
}

/**
 * The real game in the test's page, with frames that the test steps by hand. `end` stops it and checks that no
 * node, tween, timer or subscription stayed behind.
 */
export class TestGame {
  readonly clock = new ManualClock();
  readonly canvas: Node;
  /** Called instead of loading the page anew. */
  reload = () => {};
  #holder: HTMLElement;
  #before: Record<string, number>;
  #touch = 100;

  private constructor(holder: HTMLElement, before: Record<string, number>) {
    this.#holder = holder;
    this.#before = before;
    this.canvas = new Node('Canvas');
  }

  static async start(width = 720, height = 1602): Promise<TestGame> {
    const holder = document.createElement('div');
    holder.style.cssText = `position:fixed;left:0;top:0;width:${width}px;height:${height}px`;
    document.body.appendChild(holder);
    const test = new TestGame(holder, countLeaks());
    renderer ??= await createRenderer({ resolution: 1, antialias: false });
    await game.start({
      parent: holder,
      clock: test.clock,
      renderer,
      reload: () => test.reload(),
    });
    const scene = new Scene('Test');
    test.canvas.addComponent(Canvas);
    scene.addChild(test.canvas);
    game.runScene(scene);
    return test;
  }

  frame(dt = 1 / 60, frames = 1): void {
    this.clock.step(dt, frames);
  }

  /** Runs frames until the condition holds; promises get their turn between them. */
  async until(condition: () => boolean, frames = 600): Promise<void> {
    for (let i = 0; i < frames; i++) {
      if (condition()) return;
      this.frame();
      awaitDrawing();
      await settle();
    }
    throw new Error('The condition did not come true.');
  }

  /** Runs frames while something is under way. */
  async during<T>(work: Promise<T>): Promise<T> {
    let over = false;
    const end = () => {
      over = true;
    };
    work.then(end, end);
    while (!over) {
      this.frame();
      awaitDrawing();
      await new Promise((resolve) => setTimeout(resolve, 16));
    }
    return work;
  }

  /** The colours drawn at places of the canvas, counted from its middle. */
  colorsAt(...places: [number, number][]): number[][] {
    const context = captureScreen().getContext('2d')!;
    return places.map(([x, y]) => [...context.getImageData(360 + x, 801 - y, 1, 1).data].slice(0, 3));
  }

  resize(width: number, height: number): void {
    this.#holder.style.width = `${width}px`;
    this.#holder.style.height = `${height}px`;
    game.fit();
  }

  tap(node: Node): void {
    const { x, y, width, height } = node.localBox;
    const middle = node.toWorld(x + width / 2, y + height / 2);
    this.tapAt(middle.x, middle.y);
  }

  tapAt(x: number, y: number): void {
    const id = this.#touch++;
    game.input.start(id, x, y);
    game.input.end(id, x, y);
  }

  /** A finger from one place to another in a number of moves, a frame after each. */
  drag(from: [number, number], to: [number, number], moves = 5): void {
    const id = this.#touch++;
    game.input.start(id, ...from);
    for (let i = 1; i <= moves; i++) {
      const share = i / moves;
      game.input.move(id, from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share);
      this.frame();
    }
    game.input.end(id, ...to);
  }

  end(): void {
    game.stop();
    this.#holder.remove();
    expect(countLeaks()).toEqual(this.#before);
  }
}
