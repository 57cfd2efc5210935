import { clamp } from '../../base/clamp';
import { NodeView } from '../draw/nodeView';
import {
  type Affine,
  apply,
  applyInverse,
  compose,
  IDENTITY,
  multiply,
  type Point,
  type Rect,
} from './affine';

/**
 * Where a node stands, how large it is and how much of it shows through. y points upwards; the origin is the
 * anchor. Every change is written through to the one drawing container, unless that has ended with its node.
 */
export abstract class Transform {
  readonly view = new NodeView();
  // Those of the view. They outlive it, and to change them then shows nothing.
  readonly #place = this.view.position;
  readonly #stretch = this.view.scale;

  #angle = 0;
  #width = 0;
  #height = 0;
  #anchorX = 0.5;
  #anchorY = 0.5;
  #opacity = 255;

  abstract get parent(): Transform | null;

  /** The rectangle is another one now: by its size, or by its anchor alone. */
  protected abstract reshaped(bySize: boolean): void;

  get x(): number {
    return this.#place.x;
  }
  set x(value: number) {
    this.#place.x = value;
  }

  get y(): number {
    return 0 - this.#place.y;
  }
  set y(value: number) {
    this.#place.y = 0 - value;
  }

  setPosition(x: number, y: number): void {
    this.#place.set(x, 0 - y);
  }

  /** Degrees, counter-clockwise. */
  get angle(): number {
    return this.#angle;
  }
  set angle(value: number) {
    if (this.#angle === value) return;
    this.#angle = value;
    if (!this.view.destroyed) this.view.angle = -value;
  }

  get scaleX(): number {
    return this.#stretch.x;
  }
  set scaleX(value: number) {
    this.#stretch.x = value;
  }

  get scaleY(): number {
    return this.#stretch.y;
  }
  set scaleY(value: number) {
    this.#stretch.y = value;
  }

  setScale(x: number, y = x): void {
    this.#stretch.set(x, y);
  }

  get width(): number {
    return this.#width;
  }
  set width(value: number) {
    this.setSize(value, this.#height);
  }

  get height(): number {
    return this.#height;
  }
  set height(value: number) {
    this.setSize(this.#width, value);
  }

  setSize(width: number, height: number): void {
    if (this.#width === width && this.#height === height) return;
    this.#width = width;
    this.#height = height;
    this.reshaped(true);
  }

  get anchorX(): number {
    return this.#anchorX;
  }
  set anchorX(value: number) {
    this.setAnchor(value, this.#anchorY);
  }

  get anchorY(): number {
    return this.#anchorY;
  }
  set anchorY(value: number) {
    this.setAnchor(this.#anchorX, value);
  }

  setAnchor(x: number, y: number): void {
    if (this.#anchorX === x && this.#anchorY === y) return;
    this.#anchorX = x;
    this.#anchorY = y;
    this.reshaped(false);
  }

  /** 0 to 255, real numbers kept; multiplies down the subtree and never affects touches. */
  get opacity(): number {
    return this.#opacity;
  }
  set opacity(value: number) {
    if (this.#opacity === value) return;
    this.#opacity = value;
    if (!this.view.destroyed) this.view.alpha = clamp(value, 0, 255) / 255;
  }

  /** The node's own rectangle in its own space. */
  get localBox(): Rect {
    return {
      x: -this.#anchorX * this.#width,
      y: -this.#anchorY * this.#height,
      width: this.#width,
      height: this.#height,
    };
  }

  /** From this node's space to its parent's. */
  get matrix(): Affine {
    return compose(this.x, this.y, this.#angle, this.scaleX, this.scaleY);
  }

  get worldMatrix(): Affine {
    let matrix = this.matrix;
    for (let above = this.parent; above; above = above.parent) matrix = multiply(above.matrix, matrix);
    return matrix;
  }

  get worldPosition(): Point {
    return this.toWorld(0, 0);
  }

  set worldPosition(point: Point) {
    const parent = this.parent?.worldMatrix ?? IDENTITY;
    const local = applyInverse(parent, point.x, point.y);
    this.setPosition(local.x, local.y);
  }

  /** Scale along x and y with all ancestors' scales in it. */
  get worldScale(): Point {
    const m = this.worldMatrix;
    return { x: Math.hypot(m.a, m.b), y: Math.hypot(m.c, m.d) };
  }

  toWorld(x: number, y: number): Point {
    return apply(this.worldMatrix, x, y);
  }

  toLocal(x: number, y: number): Point {
    return applyInverse(this.worldMatrix, x, y);
  }

  /** The upright box around the node's own rectangle; what lies below the node is not included. */
  get worldBox(): Rect {
    const m = this.worldMatrix;
    const { x, y, width, height } = this.localBox;
    const corners = [
      apply(m, x, y),
      apply(m, x + width, y),
      apply(m, x, y + height),
      apply(m, x + width, y + height),
    ];
    const xs = corners.map((corner) => corner.x);
    const ys = corners.map((corner) => corner.y);
    const left = Math.min(...xs);
    const bottom = Math.min(...ys);
    return { x: left, y: bottom, width: Math.max(...xs) - left, height: Math.max(...ys) - bottom };
  }

  /** Whether a point of the node's own space lies in its rectangle. */
  holds(x: number, y: number): boolean {
    const left = -this.#anchorX * this.#width;
    const bottom = -this.#anchorY * this.#height;
    return x >= left && x < left + this.#width && y >= bottom && y < bottom + this.#height;
  }

  /** As `holds`, for a place in the world. */
  holdsWorld(x: number, y: number): boolean {
    const local = this.toLocal(x, y);
    return this.holds(local.x, local.y);
  }
}
