/*
 * Builds the prompt that invites the player to share: a window with a glowing chest, one line of
 * text and the share button. ShareTipView is added before the window, because the handlers for
 * closing and sharing call it. PopupLayout comes last, as it is given the window and its height.
 */
import { Node } from '../../engine';
import { art, button, icon, label, panel, picture, put, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { ShareTipView } from './shareTipView';

const WIDTH = 614;
const HEIGHT = 620;

export default function shareTip(): Node {
  const root = new Node('ShareTipView', { width: 720, height: 1602 });
  const view = root.addComponent(ShareTipView, { type: ViewType.POPUP });
  const onClose = () => view.onClickClose();
  const window = windowPanel({ width: WIDTH, height: HEIGHT, title: { key: 'share_rewards' }, onClose });
  root.addChild(window);

  // 34 on either side, since 614 - 546 leaves 68.
  const ground = put(window, panel('inner', { width: 546, height: 300 }), 34, 66);
  ground.addChild(picture(art('lamp-glow'), { name: 'Glow', width: 290, height: 290 }));
  ground.addChild(picture(icon('chest-deluxe'), { name: 'Chest', width: 210, height: 210 }));
  const words = label('strong', { key: 'share_invitation' }, { width: 546, height: 40 });
  put(window, words, 34, 396);
  const share = button('primary', {
    name: 'Share',
    text: { key: 'share_button' },
    width: 294,
    height: 100,
    size: 38,
    onClick: () => void view.onClickShare(),
  });
  // Centred, as (614 - 294) / 2 = 160; the lower edge at 568 leaves 52 of the window's height.
  put(window, share, (WIDTH - 294) / 2, 468);
  root.addComponent(PopupLayout, { panel: window, extentHeight: HEIGHT });
  return root;
}
