import { clamp } from '../../base/clamp';
import { Component, isValid, Node, type Tween, tween } from '../../engine';
import { frame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { ColorField } from './colorField';
import { coverNode } from './coverNode';

const SECONDS = 0.15;
/** A cover that stays longer shows a light, so that nobody takes the game for dead. */
const PATIENCE = 0.4;
const LIGHT = [
  ['lamp-glow', 320, 320],
  ['lantern', 62, 114],
] as const;

/** A black cover between two screens. It swallows every touch while it exists, seen or not. */
export class ScreenTransition extends Component {
  private animation: Tween<Node> | null = null;
  private settle: ((completed: boolean) => void) | null = null;
  private light: Node | null = null;
  private covered = 0;

  static create(parent: Node): ScreenTransition {
    const node = coverNode('ScreenTransition', parent);
    node.blocksTouches = true;
    node.opacity = 0;
    node.addComponent(ColorField, { fillColor: '#000000' });
    return node.addComponent(ScreenTransition);
  }

  /** False when something interrupted the fade. */
  cover(): Promise<boolean> {
    return this.fade(255);
  }

  /** The cover is gone afterwards, in any case. */
  async reveal(): Promise<boolean> {
    const completed = await this.fade(0);
    if (isValid(this.node)) this.node.destroy();
    return completed;
  }

  dispose(): void {
    this.stop();
    if (isValid(this.node)) this.node.destroy();
  }

  override update(dt: number): void {
    if (this.node.opacity < 255) return;
    this.covered += Math.min(dt, 0.1);
    if (this.covered < PATIENCE) return;
    this.light ??= this.addLight();
    this.light.opacity = 255 * clamp((this.covered - PATIENCE) / 0.3, 0, 1);
  }

  override onDestroy(): void {
    this.stop();
  }

  private addLight(): Node {
    const light = this.node.addChild(new Node('Light'));
    for (const [name, width, height] of LIGHT)
      light.addChild(new Node(name, { width, height })).addComponent(Sprite, {
        frame: frame('resources', `ui/art/${name}`),
      });
    return light;
  }

  private fade(opacity: number): Promise<boolean> {
    this.stop();
    if (!isValid(this.node)) return Promise.resolve(false);
    return new Promise((resolve) => {
      this.settle = resolve;
      this.animation = tween(this.node)
        .to(SECONDS, { opacity }, { easing: 'sineInOut' })
        .call(() => this.finish(true))
        .start();
    });
  }

  private stop(): void {
    this.animation?.stop();
    this.finish(false);
  }

  private finish(completed: boolean): void {
    const { settle } = this;
    this.animation = null;
    this.settle = null;
    settle?.(completed);
  }
}
