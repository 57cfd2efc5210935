import { Graphics } from '../../engine/ui';

/** Fills its node with `fillColor`, whatever size the node takes. */
export class ColorField extends Graphics {
  override onLoad(): void {
    this.onResize();
  }

  override onResize(): void {
    const { x, y, width, height } = this.node.localBox;
    this.clear().rect(x, y, width, height).fill();
  }
}
