/*
 * Builds the nodes of the server popup: a panel with its title, a clipped window and in it a
 * scrolling column for the rows. The column stays empty here; the view fills it and resizes window
 * and panel.
 */
import { Node } from '../../engine';
import { ClipMask, Layout, ScrollView } from '../../engine/ui';
import { panel, pin, titleBar } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { ROW, SeletServerView, TOP } from './seletServerView';

export default function buildSeletServerView(): Node {
  const root = new Node('SeletServerView', { width: 720, height: 1602 });
  // The starting heights fit two rows: 2 * (104 + 12) - 12 = 220 for the window, and 72 + 220 + 50
  // = 342 for the panel.
  const ground = root.addChild(panel('window', { width: 540, height: 342 }));
  ground.blocksTouches = true;
  // The table of texts has no key for it, and its keys are fixed.
  pin(ground, titleBar('选择服务器'), { centerX: 0, top: -42 });
  const window = new Node('Servers', { width: ROW.width, height: 220 });
  pin(ground, window, { centerX: 0, top: TOP });
  window.addComponent(ClipMask);
  const content = window.addChild(new Node('Content', { width: ROW.width }));
  content.addComponent(Layout, { kind: 'vertical', spacing: ROW.gap, fitNode: true });
  const scroll = window.addComponent(ScrollView, { content });
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 940 });
  root.addComponent(SeletServerView, { type: ViewType.POPUP, panel: ground, scroll });
  return root;
}
