import type { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import {
  colorField,
  colors,
  label,
  levelBadge,
  lockPicture,
  picture,
  piece,
  pin,
  put,
  setText,
  textOf,
} from '../../ui/kit';
import type { AdvancedTalentCell } from './talentPageState';

/** Of its piece of the line. The plate is a little narrower, so that the one after the last in sight stays hidden. */
export const TRACK_WIDTH = 156;
const PLATE = 150;

export interface Milestone {
  readonly node: Node;
  /** `progress` is how much of its piece of the line is behind the player. */
  show(cell: AdvancedTalentCell, progress: number): void;
}

/** One advanced talent on the line that leads through all of them. */
export function milestone(): Milestone {
  const node = picture(piece('milestone-locked'), { name: 'Milestone', width: PLATE, y: -11 });
  const description = label('caption', '', {
    name: 'Description',
    width: 130,
    height: 74,
    size: 20,
    wrap: true,
  });
  put(node, description, 10, 12);
  textOf(description)!.assign({ weight: 700, lineHeight: 24 });
  const track = put(node, progressTrack(TRACK_WIDTH), (PLATE - TRACK_WIDTH) / 2, 90);
  const badge = put(node, levelBadge('', { width: 88, height: 38, size: 21 }), 31, 84);
  const lock = put(node, lockPicture().set({ scale: 0.6 }), 11, 80);
  return {
    node,
    show(cell, progress) {
      const { learned } = cell;
      node.name = `Advanced_${cell.id}`;
      node.getComponent(Sprite)!.frame = piece(learned ? 'milestone' : 'milestone-locked');
      setText(description, cell.description);
      textOf(description)!.color = learned ? '#ffefbd' : '#dee0ff';
      setText(badge, cell.level);
      badge.getComponent(Sprite)!.assign({ grey: !learned, color: learned ? '#ffffff' : '#b3b3b3' });
      lock.active = !learned;
      track.child('Fill')!.width = TRACK_WIDTH * progress;
    },
  };
}

/** A stretch of the line; the child "Fill" grows from its left end. */
export function progressTrack(width: number): Node {
  const track = colorField(colors.outline, { name: 'Track', width, height: 26 });
  pin(track, colorField(colors.well, { name: 'Ground', height: 18 }), { left: 0, right: 0, centerY: 0 });
  pin(track, colorField(colors.accent, { name: 'Fill', height: 14 }), { left: 0, centerY: 0 });
  return track;
}
