/*
 * Builds one node with a button and a claimed mark in the same place, of which show leaves exactly
 * one active. The click listener is attached once and calls whatever tap holds, so a click does
 * nothing before the first show and later sends the action and id of the latest one. Calling show
 * again is therefore enough to turn the node to another reward.
 */
import { Node } from '../../engine';
import { type ActivityAction, ActivityStatus } from '../../player/activityInventory';
import { button, colors, fitWidth, iconPicture, label, put, row, setAvailable, setText } from '../../ui/kit';
import type { ActivityButtonState } from './activityWindowState';

export interface ClaimButton {
  readonly node: Node;
  show(id: number, state: ActivityButtonState): void;
}

const HEIGHT = 74;

/** Claims a reward, and gives way to a tick when that is done. */
export function claimButton(
  name: 'Primary' | 'Extra',
  width: number,
  execute: (action: ActivityAction, id: number) => void,
): ClaimButton {
  const node = new Node(name, { width, height: HEIGHT });
  const ad = iconPicture('ad', 36, { name: 'Ad' });
  const words = label(name === 'Primary' ? 'buttonAccent' : 'button', '', { size: 26 });
  const kind = name === 'Primary' ? 'smallPrimary' : 'smallFree';
  const claim = node.addChild(button(kind, { width, height: HEIGHT, more: [ad, words] }));
  const done = put(node, row({ name: 'Claimed', width, height: 66 }), 0, 0);
  done.addChild(iconPicture('check', 36));
  done.addChild(label('strong', { key: 'activity_claimed' }, { color: colors.textFaint }));
  let tap = () => {};
  claim.on('click', () => tap());
  return {
    node,
    show(id, { action, title, enabled, status, advertisement }) {
      tap = () => execute(action, id);
      const claimed = status === ActivityStatus.Claimed;
      claim.active = !claimed;
      done.active = claimed;
      ad.active = advertisement;
      setText(words, title);
      // The words give up 36, and 44 more beside the advertisement picture: a width of 200 leaves
      // 164 or 120.
      fitWidth(words, width - 36 - (advertisement ? 44 : 0));
      setAvailable(claim, enabled);
    },
  };
}
