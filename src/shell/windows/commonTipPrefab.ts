import { Node } from '../../engine';
import { ClipMask, ScrollView } from '../../engine/ui';
import { button, panel, pin, richLabel, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { CommonTipView } from './commonTipView';

export default function commonTip(): Node {
  const root = new Node('CommonTip', { width: 720, height: 1602 });
  const ground = root.addChild(windowPanel({ width: 640, height: 380, title: '' }));
  pin(ground, panel('inner', { width: 568 }), { top: 60, bottom: 168, centerX: 0 });
  const scroll = pin(ground, new Node('Scroll', { width: 560, height: 144 }), { top: 64, centerX: 0 });
  const content = scroll.addChild(new Node('Content', { width: 560, height: 144, anchorY: 1 }));
  const tip = pin(content, richLabel('strong', '', { name: 'Tip', width: 528 }), { centerX: 0, centerY: 0 });
  scroll.addComponent(ClipMask);
  scroll.addComponent(ScrollView, { content });
  const size = { width: 260, height: 100 };
  const cancel = button('secondary', { name: 'Cancel', ...size, size: 32, text: '' });
  const sure = button('primary', { name: 'Sure', ...size, size: 34, text: '' });
  const layout = root.addComponent(PopupLayout, { panel: ground });
  root.addComponent(CommonTipView, {
    layout,
    panel: ground,
    title: ground.child('Title')!,
    tip,
    scroll,
    cancelButton: pin(ground, cancel, { bottom: 42 }).set({ x: -138 }),
    sureButton: pin(ground, sure, { bottom: 42 }),
    type: ViewType.DIALOG,
  });
  return root;
}
