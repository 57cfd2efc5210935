/*
 * Builds the node tree of the announcement popup in code and hands its working parts to the view
 * component as fields, so that the view need not search the tree. Title and body start out empty;
 * the view fills them in.
 */
import { Node } from '../engine';
import { ClipMask, type Label, Layout, type RichText, ScrollView } from '../engine/ui';
import { button, panel, pin, put, richLabel, textOf, titleBar } from '../ui/kit';
import { ViewType } from '../ui/views/viewTypes';
import { PopupLayout } from '../ui/widgets/popupLayout';
import { AnnouncementView } from './announcementView';

const WELL = { width: 596, height: 766 } as const;
const TEXT_WIDTH = 540;

export default function buildAnnouncementView(): Node {
  const root = new Node('Announcement', { width: 720, height: 1602 });
  const ground = root.addChild(panel('window', { width: 656, height: 980 }));
  ground.blocksTouches = true;
  const bar = pin(ground, titleBar(''), { centerX: 0, top: -42 });
  const well = put(ground, panel('inner', { name: 'Well', ...WELL }), 30, 56);
  // 16 + 734 + 16 = 766 in height and 28 + 540 + 28 = 596 in width, so the margins are equal on
  // opposite sides.
  const window = new Node('Scroll', { width: TEXT_WIDTH, height: WELL.height - 32 });
  put(well, window, 28, 16);
  window.addComponent(ClipMask);
  const content = window.addChild(new Node('Content', { width: TEXT_WIDTH }));
  // The content is given no height: the layout fits it to the text.
  content.addComponent(Layout, { kind: 'vertical', fitNode: true });
  const body = content.addChild(richLabel('body', '', { width: TEXT_WIDTH, align: 'left' }));
  const scroll = window.addComponent(ScrollView, { content });
  const confirm = button('primary', {
    name: 'Confirm',
    text: { key: 'common_confirm' },
    width: 294,
    size: 36,
  });
  // 181 + 294 + 181 = 656 centres the button.
  put(ground, confirm, 181, 844);
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 1020 });
  root.addComponent(AnnouncementView, {
    type: ViewType.POPUP,
    title: textOf(bar) as Label,
    richtxt: textOf(body) as RichText,
    scroll,
    confirm,
  });
  return root;
}
