import { Node } from '../../engine';
import { button, label, pin, put, windowPanel } from '../../ui/kit';
import { ViewMotionStyle, ViewType } from '../../ui/views/viewTypes';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { EquipmentDetailView } from './equipmentDetailView';

export default function equipmentDetail(): Node {
  const root = new Node('EquipmentDetailUI', { width: 720, height: 1602 });
  const cards = root.addChild(new Node('Cards'));
  const plain = root.addChild(windowPanel({ name: 'Result', width: 520, height: 340, title: '' }));
  const plainLines = put(plain, label('strong', '', { width: 440, height: 120, wrap: true }), 40, 70);
  const close = button('secondary', {
    name: 'Close',
    text: { key: 'equipment_close' },
    onClick: () => view.param.closePanel(),
  });
  pin(plain, close, { bottom: 44, centerX: 0 });
  const layout = root.addComponent(PageLayout);
  const parts = { layout, cards, plain, plainTitle: plain.child('Title')!, plainLines };
  const view = root.addComponent(EquipmentDetailView, {
    ...parts,
    type: ViewType.POPUP,
    motionStyle: ViewMotionStyle.Detail,
    _isMaskClickable: true,
  });
  return root;
}
