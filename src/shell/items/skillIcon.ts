import { Component } from '../../engine';
import type { Label, Sprite } from '../../engine/ui';
import { CommonIcon } from '../../ui/widgets/commonIcon';

const LEARNED = '#e2c18a';
const NOT_LEARNED = '#a6a7a1';

/** A skill's icon, or the beginning of its name as long as there is none. */
export class SkillIcon extends Component {
  image!: Sprite;
  fallback: Label | null = null;
  private readonly picture = new CommonIcon(() => this.show());

  /** `icon` is the name below "icon/skill"; an empty one shows nothing. */
  render(icon: string, name: string, learned: boolean): void {
    if (!this.isValid) return;
    this.fallback?.assign({ text: [...name].slice(0, 2).join(''), color: learned ? LEARNED : NOT_LEARNED });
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
