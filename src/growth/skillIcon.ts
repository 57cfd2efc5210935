import { Component } from '../engine';
import type { Label, Sprite } from '../engine/ui';
import { CommonIcon } from '../ui/commonIcon';

/** A skill's icon, or the beginning of its name as long as there is none. */
export class SkillIcon extends Component {
  image!: Sprite;
  fallback: Label | null = null;
  private readonly picture = new CommonIcon(() => this.show());

  /** `icon` is the name below "icon/skill"; an empty one shows nothing. */
  render(icon: string, name: string, learned: boolean): void {
    if (!this.isValid) return;
    if (this.fallback) this.fallback.text = [...name].slice(0, 2).join('');
    this.image.grey = !learned;
    void this.picture.want(icon && `icon/skill/${icon}`);
    this.show();
  }

  override onDestroy(): void {
    this.picture.drop();
  }

  private show(): void {
    if (!this.isValid) return;
    const { frame } = this.picture;
    this.image.frame = frame;
    if (this.fallback) this.fallback.node.active = frame === null;
  }
}
