/*
 * Builds the node tree of the common dialog: a window with a scrolling message area and two
 * buttons, all without words. CommonTipView gets the parts by reference, fills in the texts when
 * shown and resizes the panel. PopupLayout works on that same panel, so it is added first and
 * handed to the view.
 */
import { Node } from '../../engine';
import { button, panel, pin, richLabel, scroller, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { CommonTipView } from './commonTipView';

export default function commonTip(): Node {
  const root = new Node('CommonTip', { width: 720, height: 1602 });
  const ground = root.addChild(windowPanel({ width: 640, height: 380, title: '' }));
  // 60 and 168 add up to the 228 that CommonTipView keeps as FRAME; a change here needs one there.
  pin(ground, panel('inner', { width: 568 }), { top: 60, bottom: 168, centerX: 0 });
  const scroll = scroller('Scroll', 560, 144);
  pin(ground, scroll.node, { top: 64, centerX: 0 });
  const words = richLabel('strong', '', { name: 'Tip', width: 528 });
  const tip = pin(scroll.content!, words, { centerX: 0, centerY: 0 });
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
