/*
 * Builds the window for one talent: a framed panel with a large card, a description and a status
 * line. The texts start empty and are filled by TalentDetailView, which receives the nodes as its
 * fields.
 */
import { Node } from '../../engine';
import { iconPicture, label, line, panel, put, row, textOf, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { talentCard } from './talentCard';
import { TalentDetailView } from './talentDetailView';

export default function talentDetail(): Node {
  const root = new Node('TalentDetailUI', { width: 720, height: 1602 });
  // May name view before it is declared, because the body runs only on a click, when the component
  // below has been assigned.
  const onClose = () => view.param.closeDetail();
  const ground = root.addChild(windowPanel({ width: 580, height: 548, title: '', onClose }));
  const niche = put(ground, panel('inner', { name: 'Niche', width: 508, height: 240 }), 36, 62);
  const card = talentCard();
  // Enlarges the 116 by 156 card to about 148 by 200, which fits the niche's height of 240.
  niche.addChild(card.node).setScale(1.28);

  const description = put(
    ground,
    label('body', '', { name: 'Description', width: 540, height: 92, size: 27 }),
    20,
    316,
  );
  // Two lines of 44 take 88 of the label's 92.
  textOf(description)!.lineHeight = 44;
  put(ground, line(508), 36, 424);
  const words = put(ground, row({ width: 508, height: 64, gap: 10 }), 36, 438);
  words.addChild(iconPicture('coin', 38));
  const status = words.addChild(label('strong', '', { name: 'Status' }));

  const view = root.addComponent(TalentDetailView, {
    type: ViewType.POPUP,
    _isMaskClickable: true,
    panel: ground,
    card,
    title: ground.child('Title')!,
    description,
    status,
  });
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 620 });
  return root;
}
