import { type GraphicsContext, Graphics as PixiGraphics } from 'pixi.js';
import type { Node } from '../core/node';
import { type Color, inkOf } from '../draw/color';
import { Drawing } from '../draw/drawing';

/**
 * Draws shapes, y upwards from the node's origin. `fill` and `stroke` both apply to the path described so far; the
 * next shape after them begins a new path.
 */
export class Graphics extends Drawing<PixiGraphics> {
  lineWidth = 1;
  strokeColor: Color = '#000000';
  fillColor: Color = '#ffffff';
  #color: Color = '#ffffff';
  #path: ((to: GraphicsContext) => void)[] = [];
  #used = false;

  constructor(node: Node) {
    super(node, new PixiGraphics());
    // Also large shapes are drawn with everything else: by themselves they need a program of their own in graphics
    // memory, and the first screen to show one would wait for it.
    this.view.context.batchMode = 'batch';
    this.view.scale.y = -1;
  }

  /** Multiplies all colours. */
  get color(): Color {
    return this.#color;
  }
  set color(value: Color) {
    this.#color = value;
    const { color, alpha } = inkOf(value);
    this.view.tint = color;
    this.view.alpha = alpha;
  }

  clear(): this {
    if (!this.view.destroyed) this.view.clear();
    this.#path = [];
    return this;
  }

  /** `x` and `y` are the lower left corner. */
  rect(x: number, y: number, width: number, height: number): this {
    return this.#add((to) => to.rect(x, y, width, height));
  }

  roundRect(x: number, y: number, width: number, height: number, radius: number): this {
    return this.#add((to) => to.roundRect(x, y, width, height, radius));
  }

  circle(x: number, y: number, radius: number): this {
    return this.#add((to) => to.circle(x, y, radius));
  }

  moveTo(x: number, y: number): this {
    return this.#add((to) => to.moveTo(x, y));
  }

  lineTo(x: number, y: number): this {
    return this.#add((to) => to.lineTo(x, y));
  }

  close(): this {
    return this.#add((to) => to.closePath());
  }

  fill(): this {
    return this.#draw((to) => to.fill(inkOf(this.fillColor)));
  }

  stroke(): this {
    const line = { ...inkOf(this.strokeColor), width: this.lineWidth, join: 'round', cap: 'round' } as const;
    return this.#draw((to) => to.stroke(line));
  }

  override onDestroy(): void {
    super.onDestroy();
    this.view.destroy();
  }

  #add(step: (to: GraphicsContext) => void): this {
    if (this.#used) {
      this.#path = [];
      this.#used = false;
    }
    this.#path.push(step);
    return this;
  }

  #draw(finish: (to: GraphicsContext) => void): this {
    const { context, destroyed } = this.view;
    if (destroyed) return this;
    context.beginPath();
    for (const step of this.#path) step(context);
    finish(context);
    this.#used = true;
    return this;
  }
}
