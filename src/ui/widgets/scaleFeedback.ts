import { isValid, type Node, type Tween, tween } from '../../engine';

interface Pulse {
  readonly scaleX: number;
  readonly scaleY: number;
  readonly animation: Tween<Node>;
}

/** Pulses nodes for a press or a hint, and can put every one back to the scale it came from. */
export class ScaleFeedback {
  private readonly pulses = new Map<Node, Pulse>();

  pulse(node: Node, factor = 1.1, duration = 0.15, repeat = 1): void {
    this.reset(node);
    if (!isValid(node) || !node.activeInHierarchy) return;
    const { scaleX, scaleY } = node;
    let rounds = repeat;
    const animation = tween(node)
      .to(duration, { scaleX: scaleX * factor, scaleY: scaleY * factor }, { easing: 'sineOut' })
      .to(duration, { scaleX, scaleY }, { easing: 'sineInOut' })
      .call(() => {
        if (--rounds === 0) this.pulses.delete(node);
      })
      .repeat(repeat)
      .start();
    this.pulses.set(node, { scaleX, scaleY, animation });
  }

  reset(node?: Node): void {
    for (const one of node ? [node] : [...this.pulses.keys()]) {
      const pulse = this.pulses.get(one);
      if (!pulse) continue;
      pulse.animation.stop();
      this.pulses.delete(one);
      if (isValid(one)) one.setScale(pulse.scaleX, pulse.scaleY);
    }
  }

  /** Leaves the nodes at the scale they have reached. */
  dispose(): void {
    for (const { animation } of this.pulses.values()) animation.stop();
    this.pulses.clear();
  }
}
