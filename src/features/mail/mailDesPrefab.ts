/*
 * Builds the node tree of the letter window and hands its parts to `MailDesView`. The sizes fit
 * the tallest case, a letter with rewards still to be claimed; the view changes the heights of
 * panel, paper and content once it knows the letter.
 */
import { Node } from '../../engine';
import { ClipMask, ScrollView } from '../../engine/ui';
import {
  button,
  panel as ground,
  heading,
  iconPicture,
  label,
  pin,
  put,
  scrollText,
  windowPanel,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { MailDesView } from './mailDesView';

const PANEL = { width: 672, height: 850 } as const;

export default function mailDes(): Node {
  const root = new Node('MailDes', { width: 720, height: 1602 });
  // `view` is assigned further down. That works because the arrow function reads it on a click,
  // after the tree is built.
  const panel = root.addChild(windowPanel({ ...PANEL, title: '', onClose: () => void view.close() }));
  // Stays at the upper edge, however high the window is.
  const body = pin(panel, new Node('Body', PANEL), { top: 0, centerX: 0 });
  put(body, iconPicture('clock', 30), 210, 56);
  const time = put(body, label('caption', '', { width: 300, height: 32, align: 'left' }), 250, 55);
  const paper = put(body, ground('inner', { name: 'Paper', width: 620, height: 324 }), 26, 102);
  // Leaves a margin of 12 above and below in the 324 high paper. The view keeps the same 24 when
  // it resizes both.
  const content = paper.addChild(scrollText('body', { width: 568, height: 300 }));
  const attachments = put(body, new Node('Attachments', { width: 620, height: 200 }), 26, 450);
  put(attachments, heading({ key: 'mail_attachments' }, 576), 22, 0);
  // Higher than the cells, so that the light of rare things is not cut off.
  const window = put(attachments, new Node('Rewards', { width: 560, height: 170 }), 30, 34);
  window.addComponent(ClipMask);
  const row = window.addChild(new Node('Content', { width: 560, height: 170 }));
  // Scrolls sideways only; the view widens `row` when the cells need more than 560.
  const rewards = window.addComponent(ScrollView, { content: row, horizontal: true, vertical: false });
  const claim = button('primary', {
    name: 'Claim',
    text: { key: 'common_claim' },
    width: 294,
    height: 106,
    size: 38,
  });
  // Centred: 189 plus half of 294 is 336, half the panel's width.
  put(body, claim, 189, 704);
  const view = root.addComponent(MailDesView, {
    panel,
    titleLabel: panel.child('Title')!,
    time,
    paper,
    content,
    attachments,
    rewards,
    claim,
    type: ViewType.POPUP,
  });
  // Given the tallest height, 850, although the view may make the panel lower.
  root.addComponent(PopupLayout, { panel, extentHeight: PANEL.height });
  return root;
}
