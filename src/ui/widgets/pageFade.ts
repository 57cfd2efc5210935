import { isValid, type Node, type Tween, tween } from '../../engine';

const SECONDS = 0.12;

/** Fades a page in to the opacity it had when this was made. */
export class PageFade {
  private readonly target: number;
  private animation: Tween<Node> | null = null;

  constructor(private readonly node: Node) {
    this.target = node.opacity;
  }

  show(): void {
    this.stop();
    if (!isValid(this.node)) return;
    this.node.opacity = 0;
    this.animation = tween(this.node).to(SECONDS, { opacity: this.target }, { easing: 'sineOut' }).start();
  }

  stop(): void {
    this.animation?.stop();
    this.animation = null;
  }
}
