import { Component, isValid, Node, type Tween, tween } from '../../engine';
import { frame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { ColorField } from './colorField';
import { coverNode } from './coverNode';

const SECONDS = 0.15;
/** Nobody takes the game for dead while it prepares what comes next. */
const LIGHT = [
  ['lamp-glow', 320, 320],
  ['lantern', 62, 114],
] as const;

/** A black cover with a lantern between two screens. It swallows every touch while it exists, seen or not. */
export class ScreenTransition extends Component {
  private animation: Tween<Node> | null = null;
  private settle: ((completed: boolean) => void) | null = null;

  static create(parent: Node): ScreenTransition {
    const node = coverNode('ScreenTransition', parent);
    node.blocksTouches = true;
    node.opacity = 0;
    node.addComponent(ColorField, { fillColor: '#000000' });
    for (const [name, width, height] of LIGHT) {
      const light = { frame: frame('resources', `ui/art/${name}`) };
      node.addChild(new Node(name, { width, height })).addComponent(Sprite, light);
    }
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

  override onDestroy(): void {
    this.stop();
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
