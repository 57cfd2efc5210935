import type { Mesh, MeshGeometry, Shader } from 'pixi.js';
import type { SpriteFrame } from '../assets/spriteFrame';
import type { Node } from '../core/node';
import { type Color, inkOf } from '../draw/color';
import { Drawing } from '../draw/drawing';
import type { Material } from '../draw/material';
import { Picture } from '../draw/picture';
import {
  drawFilled,
  drawSliced,
  drawTiled,
  drawWhole,
  type FillDirection,
  type Filling,
} from '../draw/pictureShape';

/** How the picture covers the node. A picture without borders is stretched as a whole even when `sliced`. */
export type SpriteKind = 'sliced' | 'simple' | 'tiled' | 'filled';

/** Shows a picture over the node's rectangle. */
export class Sprite extends Drawing {
  #frame: SpriteFrame | null = null;
  #kind: SpriteKind = 'sliced';
  #sizing: 'custom' | 'frame' = 'custom';
  #color: Color = '#ffffff';
  #grey = false;
  #material: Material | 'grey' | null = null;
  #effectView: Mesh<MeshGeometry, Shader> | null = null;
  readonly #filling: Filling = { direction: 'horizontal', start: 0, range: 1 };

  constructor(node: Node) {
    super(node, new Picture((picture) => this.#write(picture)));
  }

  get frame(): SpriteFrame | null {
    return this.#frame;
  }
  /** A node that has no size yet takes the picture's. */
  set frame(value: SpriteFrame | null) {
    if (this.#frame === value) return;
    this.#watch(false);
    this.#frame = value;
    this.#watch(true);
    this.#takeSize();
    this.#redraw();
  }

  /** `frame`: the node always has the picture's size; `custom`: the picture takes the node's. */
  get sizing(): 'custom' | 'frame' {
    return this.#sizing;
  }
  set sizing(value: 'custom' | 'frame') {
    this.#sizing = value;
    this.#takeSize();
  }

  get kind(): SpriteKind {
    return this.#kind;
  }
  set kind(value: SpriteKind) {
    this.#kind = value;
    this.#redraw();
  }

  /** Multiplies the picture's colours and opacity. */
  get color(): Color {
    return this.#color;
  }
  set color(value: Color) {
    if (this.#color === value) return;
    this.#color = value;
    this.#redraw();
  }

  /** Drawn without colours. */
  get grey(): boolean {
    return this.#grey;
  }
  set grey(value: boolean) {
    if (this.#grey === value) return;
    this.#grey = value;
    this.#redraw();
  }

  /** A shader of the sprite's own, the built-in grey one, or none. Apart from the `grey` switch. */
  get material(): Material | 'grey' | null {
    return this.#material;
  }
  set material(value: Material | 'grey' | null) {
    if (this.#material === value) return;
    this.#material = value;
    this.#dropEffect();
    if (value && value !== 'grey') this.#effectView = this.node.addVisual(value.createView());
    this.#redraw();
  }

  /** The filled part of a `filled` sprite: from `fillStart` on, `fillRange` of the whole, -1 to 1. */
  get fillRange(): number {
    return this.#filling.range;
  }
  set fillRange(value: number) {
    this.#fill('range', value);
  }

  /** 0 to 1: from the left, from below, or counter-clockwise from the right. */
  get fillStart(): number {
    return this.#filling.start;
  }
  set fillStart(value: number) {
    this.#fill('start', value);
  }

  get fillDirection(): FillDirection {
    return this.#filling.direction;
  }
  set fillDirection(value: FillDirection) {
    this.#fill('direction', value);
  }

  override onResize(): void {
    this.#redraw();
  }

  override onDestroy(): void {
    this.#watch(false);
    this.#dropEffect();
    super.onDestroy();
  }

  #fill<K extends keyof Filling>(key: K, value: Filling[K]): void {
    if (this.#filling[key] === value) return;
    this.#filling[key] = value;
    this.#redraw();
  }

  /** A picture made at run time may end while it is shown; those of bundles never do. */
  #watch(begins: boolean): void {
    const frame = this.#frame;
    if (!frame || frame.path) return;
    if (!begins) frame.texture.off('destroy', this.#redraw, this);
    else if (this.isValid) frame.texture.on('destroy', this.#redraw, this);
  }

  #takeSize(): void {
    const { node } = this;
    const frame = this.#frame;
    if (frame && (this.#sizing === 'frame' || (node.width === 0 && node.height === 0))) {
      node.setSize(frame.width, frame.height);
    }
  }

  #dropEffect(): void {
    if (!this.#effectView) return;
    this.node.removeVisual(this.#effectView);
    this.#effectView.destroy();
    this.#effectView = null;
  }

  #redraw(): void {
    this.view.redraw();
    const effect = this.#effectView;
    if (!effect) return;
    effect.visible = this.#frame?.texture.destroyed === false;
    if (!this.#frame || !effect.visible || typeof this.#material !== 'object') return;
    this.#material?.write(effect, this.#frame.texture, this.area);
    const { color, alpha } = inkOf(this.#color);
    effect.tint = color;
    effect.alpha = alpha;
  }

  #write(picture: Picture): void {
    const frame = this.#frame;
    const { area } = this;
    if (!frame || frame.texture.destroyed || this.#effectView || area.width === 0 || area.height === 0)
      return;
    picture.grey = this.#grey || this.#material === 'grey';
    const color = this.#color;
    if (this.#kind === 'filled') drawFilled(picture, frame, area, color, this.#filling);
    else if (this.#kind === 'tiled') drawTiled(picture, frame, area, color);
    else if (this.#kind === 'sliced') drawSliced(picture, frame, area, color);
    else drawWhole(picture, frame, area, color);
  }
}
