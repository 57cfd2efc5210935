/*
 * Builds the reward popup without its contents and hands the parts to RewardPopupView, which
 * fills, sizes and scales them. What belongs to the window hangs in Panel, which the view shrinks
 * on low screens; the light and the closing hint hang on the root and keep their scale. The
 * heights given here for the ground and the list are only a start, since the view sets them from
 * the number of items.
 */
import { Node } from '../../engine';
import { frame as frameOf } from '../../engine/assets';
import { Label } from '../../engine/ui';
import { art, dismissHint, label, panel, picture, scroller, titleBar } from '../../ui/kit';
import { ViewMotionStyle, ViewType } from '../../ui/views/viewTypes';
import { RewardPopupView, TITLE_Y } from './rewardPopupView';

export default function rewardPopup(): Node {
  const root = new Node('RewardPopup', { width: 720, height: 1602 });
  const light = root.addChild(new Node('Light', { width: 720, height: 1602 }));
  light.addChild(picture(art('rays'), { name: 'Rays', y: TITLE_Y, scale: 1.28 }));
  const frame = root.addChild(new Node('Panel', { width: 720, height: 850 }));
  // Hangs from the title, however long the list is.
  const ground = frame.addChild(
    panel('window', { name: 'Ground', width: 640, height: 300, anchorY: 1, y: TITLE_Y }),
  );
  // A finger beside a reward must not close the window.
  ground.blocksTouches = true;
  const title = frame.addChild(titleBar('', { width: 420 }));
  const obtained = frame.addChild(new Node('ObtainedTitle'));
  const chest = { name: 'Chest', width: 460, height: 364, y: 218 };
  obtained.addChild(picture(frameOf('common', 'art/reward-chest'), chest));
  obtained.addChild(titleBar({ key: 'reward_obtained_title' }, { large: true }));
  // Both titles share one place, because the view shows just one of them at a time.
  for (const bar of [title, obtained]) bar.y = TITLE_Y;
  const subtitle = frame.addChild(label('strong', '', { name: 'Subtitle', width: 560, height: 40 }));
  // 40 high around 141, the subtitle ends at 121, just above the grid, whose upper edge the view
  // puts at 110.
  subtitle.y = 141;
  const hint = frame.addChild(label('body', '', { name: 'Hint', width: 540, height: 70, wrap: true }));

  // As high as one row of cells; five columns of 108 take 540 of the width.
  const scroll = scroller('RewardScroll', 640, 108);
  frame.addChild(scroll.node);
  const closeHint = root.addChild(dismissHint({ key: 'reward_dismiss_hint' }));

  const textOf = (node: Node) => node.getComponentInChildren(Label)!;
  root.addComponent(RewardPopupView, {
    panel: frame,
    ground,
    light,
    closeHint,
    title,
    titleLabel: textOf(title),
    obtainedTitle: obtained,
    subtitle: textOf(subtitle),
    hint: textOf(hint),
    scroll,
    type: ViewType.POPUP,
    motionStyle: ViewMotionStyle.Reward,
    _isMaskClickable: true,
  });
  return root;
}
