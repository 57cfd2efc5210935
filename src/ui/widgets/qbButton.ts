import { DeviceService } from '../../core/deviceService';
import { Context } from '../../core/serviceContainer';
import { Button, Sprite } from '../../engine/ui';

declare module '../../engine' {
  interface NodeEvents {
    /** Whether the button on the node is available was set. */
    available: boolean;
  }
}

export enum VibrateType {
  None = 'None',
  Short = 'Short',
  Long = 'Long',
}

/** What was last said about each button; one that was never mentioned is available. */
const availability = new WeakMap<Button, boolean>();

/**
 * The button of every screen. An unavailable one looks grey and still clicks: the screen's handler answers with
 * the reason.
 */
export class QBButton extends Button {
  vibrateType = VibrateType.None;

  static setAvailable(button: Button, available: boolean): void {
    availability.set(button, available);
    button.interactable = true;
    const sprite = button.node.getComponent(Sprite);
    if (sprite) sprite.grey = !available;
    button.node.emit('available', available);
  }

  static isAvailable(button: Button): boolean {
    return availability.get(button) !== false;
  }

  setAvailable(available: boolean): void {
    QBButton.setAvailable(this, available);
  }

  override onLoad(): void {
    this.own(this.node.on('click', () => this.#vibrate()));
  }

  #vibrate(): void {
    if (this.vibrateType === VibrateType.None) return;
    const device = Context.getService(DeviceService);
    if (this.vibrateType === VibrateType.Short) device?.vibrateShort();
    else device?.vibrateLong();
  }
}
