import { Component, type NodeTouch } from '../../engine';
import { Button } from '../../engine/ui';

/** Seconds until a press is a long one. */
const HOLD = 0.45;
/** A finger that went further was on its way elsewhere. */
const SLIP = 10;

/** Tells a tap on the button of its node from a long press, and both from a finger that slid away. */
export class TapOrHold extends Component {
  onTap: (() => void) | null = null;
  onHold: (() => void) | null = null;
  private pressed = false;
  private stopWaiting = () => {};

  override onLoad(): void {
    const { node } = this;
    this.own(node.on('touch-start', () => this.press()));
    this.own(node.on('touch-move', (touch) => this.follow(touch)));
    this.own(node.on('touch-end', () => this.stopWaiting()));
    this.own(node.on('touch-cancel', () => this.cancel()));
    this.own(
      node.on('click', () => {
        if (!this.pressed) return;
        this.pressed = false;
        this.onTap?.();
      }),
    );
  }

  override onDisable(): void {
    this.cancel();
  }

  /** The press under way, if there is one, will be neither. */
  cancel(): void {
    this.stopWaiting();
    if (!this.pressed) return;
    this.pressed = false;
    this.node.getComponent(Button)?.letGo();
  }

  private press(): void {
    this.stopWaiting();
    this.pressed = this.node.getComponent(Button)?.interactable === true;
    if (!this.pressed || !this.onHold) return;
    this.stopWaiting = this.scheduleOnce(() => {
      const { onHold } = this;
      this.cancel();
      onHold?.();
    }, HOLD);
  }

  private follow({ x, y, start, inside }: NodeTouch): void {
    if (Math.hypot(x - start.x, y - start.y) > SLIP || !inside) this.cancel();
  }
}
