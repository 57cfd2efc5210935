import { Node } from '../../engine';
import { ClipMask, Label, ScrollView } from '../../engine/ui';
import { art, label, panel, picture, titleBar } from '../../ui/kit';
import { ViewMotionStyle, ViewType } from '../../ui/views/viewTypes';
import { RewardPopupView } from './rewardPopupView';

export default function rewardPopup(): Node {
  const root = new Node('RewardPopup', { width: 720, height: 1602 });
  const light = root.addChild(new Node('Light', { width: 720, height: 1602 }));
  light.addChild(picture(art('rays'), { name: 'Rays', y: 230 }));
  const frame = root.addChild(new Node('Panel', { width: 720, height: 850 }));
  // Hangs from the title, however long the list is.
  const ground = frame.addChild(
    panel('window', { name: 'Ground', width: 640, height: 300, anchorY: 1, y: 230 }),
  );
  const title = frame.addChild(titleBar('', { width: 420 }));
  const obtained = frame.addChild(titleBar({ key: 'reward_obtained_title' }, { large: true }));
  obtained.name = 'ObtainedTitle';
  for (const bar of [title, obtained]) bar.y = 230;
  const subtitle = frame.addChild(label('strong', '', { name: 'Subtitle', width: 560, height: 40 }));
  subtitle.y = 148;
  const hint = frame.addChild(label('body', '', { name: 'Hint', width: 540, height: 70, wrap: true }));

  const scroll = frame.addChild(new Node('RewardScroll', { width: 640, height: 108 }));
  scroll.addComponent(ClipMask);
  const content = scroll.addChild(new Node('Content', { width: 640, height: 108, anchorY: 1, y: 54 }));
  scroll.addComponent(ScrollView, { content });
  const closeHint = root.addChild(
    label('caption', { key: 'reward_dismiss_hint' }, { name: 'CloseHint', width: 500, height: 36 }),
  );

  const textOf = (node: Node) => node.getComponentInChildren(Label)!;
  const view = root.addComponent(RewardPopupView, {
    panel: frame,
    ground,
    light,
    closeHint,
    title,
    titleLabel: textOf(title),
    obtainedTitle: obtained,
    subtitle: textOf(subtitle),
    hint: textOf(hint),
    scroll: scroll.getComponent(ScrollView)!,
  });
  view.type = ViewType.POPUP;
  view.motionStyle = ViewMotionStyle.Reward;
  view._isMaskClickable = true;
  return root;
}
