/*
 * Builds the popup that explains an item: a panel with name, cell and scrolling description, and a
 * hint near the bottom of the screen. The same nodes are handed to PopupLayout and ItemDetailView,
 * which work on them later. The heights of the panel and the scroller are start values that the
 * view replaces.
 */
import { Node } from '../../engine';
import { art, dismissHint, label, panel, picture, pin, scroller } from '../../ui/kit';
import { ViewMotionStyle, ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { itemCell } from './itemCell';
import { ItemDetailView } from './itemDetailView';

const WIDTH = 528;

export default function itemDetail(): Node {
  const root = new Node('ItemDetail', { width: 720, height: 1602 });
  const ground = root.addChild(panel('window', { width: WIDTH, height: 250 }));
  // Keeps taps on the panel from reaching the mask, where they would close the popup.
  ground.blocksTouches = true;
  const glow = pin(ground, picture(art('lamp-glow'), { name: 'Glow', width: 200, height: 200 }), { top: 20 });
  const nameLabel = pin(ground, label('heading', '', { name: 'Name', width: WIDTH - 80, height: 44 }), {
    top: 18,
  });
  const iconCell = pin(ground, itemCell(140), { top: 50 });
  const scroll = scroller('Description', WIDTH - 60, 60);
  const description = label('body', '', { width: WIDTH - 100, wrap: true, vertical: 'top' });
  pin(scroll.content!, description, { top: 0 });
  pin(ground, scroll.node, { top: 174 });
  // Puts the glow behind the name and the cell.
  glow.siblingIndex = 0;

  pin(root, dismissHint({ key: 'item_detail_dismiss_hint' }), { bottom: 86 });

  const layout = root.addComponent(PopupLayout, { panel: ground });
  const parts = {
    layout,
    panel: ground,
    nameLabel,
    iconCell,
    descriptionLabel: description,
    descriptionScroll: scroll,
  };
  root.addComponent(ItemDetailView, {
    ...parts,
    type: ViewType.POPUP,
    motionStyle: ViewMotionStyle.Detail,
    _isMaskClickable: true,
  });
  return root;
}
