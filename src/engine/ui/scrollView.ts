import { clamp } from '../../base/clamp';
import { type Undo, undoAll } from '../../base/undo';
import type { Point } from '../core/affine';
import { Component } from '../core/component';
import type { Node } from '../core/node';
import type { NodeTouch, WheelTurn } from '../input/touch';
import { easings } from '../tween/easing';
import { putLeft, putTop } from './layout';

declare module '../core/node' {
  interface NodeEvents {
    /** The content of the scroll view on this node moved. */
    scrolling: void;
  }
}

/** A finger that moved this far drags the content instead of tapping what is below it. */
const DRAG_BEGINS = 12;
/** Share of its speed that the content keeps after one second. */
const GLIDE = 0.06;
const SLOWEST = 12;
/** Seconds over which a finger's speed is measured: some frames of a fast display see no movement. */
const LATELY = 0.06;
/** What lies this far outside of the window is not drawn; parts may reach beyond their own size. */
const NEAR = 240;
/** A list faster than this is stopped by a touch, which then taps nothing. */
const CAUGHT = 120;
const SPRING = 12;

type Axis = 'x' | 'y';

/**
 * Moves its content below a window. It goes on moving after the finger has left, and springs back when it was drawn
 * beyond its ends. Offsets are design units: (0, 0) shows the content's upper left corner, x grows to
 * the right, y downwards.
 */
export class ScrollView extends Component {
  /** What moves; a child of the window. */
  content: Node | null = null;
  /** The window, best with a `ClipMask`; the component's own node when none. */
  window: Node | null = null;
  horizontal = false;
  vertical = true;
  readonly #offset: Point = { x: 0, y: 0 };
  readonly #speed: Point = { x: 0, y: 0 };
  readonly #moved: Point = { x: 0, y: 0 };
  /** How far the finger drew the content in its last frames. */
  #steps: { readonly x: number; readonly y: number; readonly seconds: number }[] = [];
  /** The finger that draws the content. Others may rest on it. */
  #touch: NodeTouch | null = null;
  #glide: { from: Point; to: Point; seconds: number; time: number } | null = null;
  #undos: Undo[] = [];

  get offset(): Readonly<Point> {
    return { ...this.#offset };
  }

  /** Per axis how far the content can be scrolled. */
  get maxOffset(): Readonly<Point> {
    const { content } = this;
    const window = this.#window;
    if (!content) return { x: 0, y: 0 };
    return {
      x: Math.max(0, content.width * Math.abs(content.scaleX) - window.width),
      y: Math.max(0, content.height * Math.abs(content.scaleY) - window.height),
    };
  }

  /** Ends inertia and any movement to an offset. */
  stop(): void {
    this.#glide = null;
    this.#speed.x = 0;
    this.#speed.y = 0;
  }

  /** Goes to an offset within the content, at once or in a number of seconds. */
  scrollTo(x: number, y: number, seconds = 0): void {
    this.stop();
    const to = this.#clamp({ x, y });
    if (seconds > 0) this.#glide = { from: this.offset, to, seconds, time: 0 };
    else this.#moveTo(to.x, to.y);
  }

  scrollToTop(): void {
    this.scrollTo(this.#offset.x, 0);
  }

  override onEnable(): void {
    const { node } = this;
    const window = this.#window;
    const refit = () => this.#refit();
    this.#undos = [
      node.on('touch-start', (touch) => this.#begin(touch), { capture: true }),
      node.on('touch-move', (touch) => this.#drag(touch), { capture: true }),
      node.on('touch-end', (touch) => this.#release(touch), { capture: true }),
      node.on('touch-cancel', (touch) => this.#release(touch), { capture: true }),
      node.on('wheel', (turn) => this.#turn(turn)),
      // Empty ground between the cells can be dragged as well.
      window.on('touch-start', () => {}),
      window.on('size-changed', refit),
    ];
    if (this.content) this.#undos.push(this.content.on('size-changed', refit));
    this.#refit();
  }

  override onDisable(): void {
    undoAll(this.#undos);
    this.stop();
    this.#touch = null;
  }

  override update(dt: number): void {
    if (dt <= 0) return;
    if (this.#touch) {
      this.#measure(dt);
    } else if (this.#glide) {
      this.#followGlide(dt);
    } else {
      this.#coast(dt);
    }
  }

  /** Long pages open in a moment, because only what can be seen is written and sent to graphics memory. */
  override lateUpdate(): void {
    const { content } = this;
    if (!content) return;
    const window = this.#window.localBox;
    const top = (window.y + window.height + NEAR - content.y) / content.scaleY;
    const bottom = (window.y - NEAR - content.y) / content.scaleY;
    const left = (window.x - NEAR - content.x) / content.scaleX;
    const right = (window.x + window.width + NEAR - content.x) / content.scaleX;
    for (const child of content.children) {
      const { x, y, width, height } = child.localBox;
      // Without a size of its own it may reach anywhere.
      child.view.culled =
        width > 0 &&
        height > 0 &&
        (child.y + y > top ||
          child.y + y + height < bottom ||
          child.x + x > right ||
          child.x + x + width < left);
    }
  }

  get #window(): Node {
    return this.window ?? this.node;
  }

  #begin(touch: NodeTouch): void {
    if (this.#touch) return;
    const caught = Math.hypot(this.#speed.x, this.#speed.y) > CAUGHT;
    this.stop();
    this.#moved.x = 0;
    this.#moved.y = 0;
    this.#steps = [];
    if (caught) this.#take(touch);
  }

  #take(touch: NodeTouch): void {
    this.#touch = touch;
    touch.takeOver(this.#window);
  }

  #drag(touch: NodeTouch): void {
    if (this.#touch && touch !== this.#touch) return;
    if (!this.#touch) {
      if (touch.taken) return;
      const x = Math.abs(touch.x - touch.start.x);
      const y = Math.abs(touch.y - touch.start.y);
      // A list in one direction leaves drags in the other to what is in it or around it.
      const along = (this.horizontal && x >= y && x) || (this.vertical && y >= x && y) || 0;
      if (along < DRAG_BEGINS) return;
      this.#take(touch);
    }
    const scale = this.#window.worldScale;
    const x = this.horizontal ? (touch.previous.x - touch.x) / (scale.x || 1) : 0;
    const y = this.vertical ? (touch.y - touch.previous.y) / (scale.y || 1) : 0;
    this.#moved.x += x;
    this.#moved.y += y;
    this.#moveTo(this.#pulled('x', x), this.#pulled('y', y));
  }

  #release(touch: NodeTouch): void {
    if (touch === this.#touch) this.#touch = null;
  }

  #measure(seconds: number): void {
    const steps = this.#steps;
    steps.push({ ...this.#moved, seconds });
    this.#moved.x = 0;
    this.#moved.y = 0;
    const sum = (of: Axis | 'seconds') => steps.reduce((all, step) => all + step[of], 0);
    while (sum('seconds') - steps[0]!.seconds >= LATELY) steps.shift();
    for (const axis of ['x', 'y'] as const) this.#speed[axis] = sum(axis) / sum('seconds');
  }

  #turn(turn: WheelTurn): void {
    const { x, y } = this.#offset;
    // A strip that runs sideways follows an ordinary wheel as well.
    const along = this.horizontal ? turn.x || (this.vertical ? 0 : turn.y) : 0;
    const to = this.#clamp({ x: x + along, y: this.vertical ? y + turn.y : y });
    if (this.#touch || (to.x === x && to.y === y)) return;
    turn.used = true;
    this.stop();
    this.#moveTo(to.x, to.y);
  }

  /** Beyond the ends the content follows the finger by half. */
  #pulled(axis: Axis, change: number): number {
    const most = this.maxOffset[axis];
    const next = this.#offset[axis] + change;
    if (next >= 0 && next <= most) return next;
    return this.#offset[axis] + change * 0.5;
  }

  #followGlide(dt: number): void {
    const glide = this.#glide!;
    glide.time += dt;
    const share = Math.min(1, glide.time / glide.seconds);
    const ratio = easings.cubicOut(share);
    if (share === 1) this.#glide = null;
    this.#moveTo(
      glide.from.x + (glide.to.x - glide.from.x) * ratio,
      glide.from.y + (glide.to.y - glide.from.y) * ratio,
    );
  }

  #coast(dt: number): void {
    const next = { ...this.#offset };
    const most = this.maxOffset;
    for (const axis of ['x', 'y'] as const) {
      const end = clamp(next[axis], 0, most[axis]);
      const beyond = next[axis] - end;
      if (beyond !== 0) {
        this.#speed[axis] *= Math.exp(-dt * 4 * SPRING);
        const left = beyond * Math.exp(-dt * SPRING);
        next[axis] = Math.abs(left) < 0.5 ? end : end + left;
      }
      const kept = GLIDE ** dt;
      // The way at a speed that falls all the time, however long the frame is.
      next[axis] += (this.#speed[axis] * (kept - 1)) / Math.log(GLIDE);
      this.#speed[axis] *= kept;
      if (Math.abs(this.#speed[axis]) < SLOWEST) this.#speed[axis] = 0;
    }
    this.#moveTo(next.x, next.y);
  }

  #clamp({ x, y }: Point): Point {
    const most = this.maxOffset;
    return { x: clamp(x, 0, most.x), y: clamp(y, 0, most.y) };
  }

  /** After a change of size the same part stays in sight, as far as there is still so much content. */
  #refit(): void {
    const { x, y } = this.#clamp(this.#offset);
    this.#moveTo(x, y);
    this.#place();
  }

  #moveTo(x: number, y: number): void {
    if (this.#offset.x === x && this.#offset.y === y) return;
    this.#offset.x = x;
    this.#offset.y = y;
    this.#place();
    this.node.emit('scrolling');
  }

  #place(): void {
    const { content } = this;
    if (!content?.isValid) return;
    if (this.horizontal) putLeft(this.#window, content, -this.#offset.x);
    if (this.vertical) putTop(this.#window, content, -this.#offset.y);
  }
}
