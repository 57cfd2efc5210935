import type kit from '../../../assets/resources/ui/kit/kit.json';
import { Node, type NodeProps } from '../../engine';
import { frame, type SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';

/** Every panel, button, frame and badge that screens are made of. */
export type PieceName = keyof (typeof kit)['pieces'];

type Slot = 'weapon' | 'helmet' | 'clothes' | 'shield' | 'necklace' | 'ring' | 'shoes';

export type IconName =
  | ('ad' | 'ad-reward' | 'announcement' | 'auto-off' | 'auto-on' | 'bag' | 'battle-pass' | 'check' | 'clock')
  | ('chest' | 'chest-claimed' | 'chest-deluxe' | 'chest-normal' | 'coin' | 'gem')
  | ('group' | 'help' | 'lock-small' | 'mail' | 'mail-read' | 'music' | 'passed' | 'pen' | 'plus')
  | ('power' | 'refresh' | 'settings' | 'seven-day' | 'sound' | 'speed' | 'stamina' | 'up' | 'down')
  | ('arrow-right' | 'arrow-right-ten')
  | `nav-${'camp' | 'challenge' | 'equipment' | 'shop' | 'stage'}`
  | `die-${1 | 2 | 3 | 4 | 5 | 6}`
  | `slot-${Slot}`
  | `talent-${number}`;

export type ArtName =
  | ('age-mark' | 'altar' | 'defeat' | 'dice-tray' | 'draw-level' | 'dungeon-gold')
  | ('dungeon-mine' | 'dungeon-soon' | 'forge' | 'hero-head' | 'lamp-glow' | 'lantern' | 'logo' | 'niche')
  | ('rays' | 'shadow' | 'slab' | 'spinner' | 'strength-failure' | 'strength-success')
  | ('vault' | 'victory');

// The "resources" bundle is there before the first screen, so that all of them can count on these.
export const piece = (name: PieceName): SpriteFrame => frame('resources', `ui/kit/${name}`);
export const icon = (name: IconName): SpriteFrame => frame('resources', `ui/icons/${name}`);
export const art = (name: ArtName): SpriteFrame => frame('resources', `ui/art/${name}`);

export interface PictureProps extends NodeProps {
  name?: string;
  /** Multiplies the picture's colours. */
  color?: string;
  grey?: boolean;
}

/** A node that shows a picture, in the picture's own size unless told otherwise; pieces stretch by their borders. */
export function picture(shown: SpriteFrame, props: PictureProps = {}): Node {
  const { name = 'Picture', color = '#ffffff', grey = false, ...rest } = props;
  const node = new Node(name, { width: shown.width, height: shown.height, ...rest });
  node.addComponent(Sprite, { frame: shown, color, grey });
  return node;
}

/** An icon as large as the square it is meant for. */
export function iconPicture(name: IconName, size: number, props: PictureProps = {}): Node {
  return picture(icon(name), { name: 'Icon', width: size, height: size, ...props });
}
