import { Node } from '../../engine';
import { ClipMask, ScrollView } from '../../engine/ui';
import { closeButton, pin, plate, richLabel, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { RulesView } from './rulesView';

export default function rules(): Node {
  const root = new Node('Rules', { width: 720, height: 1602 });
  const panel = root.addChild(windowPanel({ width: 660, height: 856, title: '' }));
  const scroll = pin(panel, new Node('Scroll', { width: 600, height: 726 }), { top: 45, centerX: 0 });
  const content = scroll.addChild(new Node('Content', { width: 600, height: 726, anchorY: 1 }));
  const body = pin(content, richLabel('body', '', { width: 576, align: 'left', vertical: 'top' }), {
    top: 12,
  });
  const fade = pin(scroll, plate('fade-window', { name: 'Fade', width: 600 }), { bottom: 0, centerX: 0 });
  scroll.addComponent(ClipMask);
  scroll.addComponent(ScrollView, { content });
  pin(
    panel,
    closeButton(() => view.param.close()),
    { bottom: -38, centerX: 0 },
  );
  const layout = root.addComponent(PageLayout);
  const view = root.addComponent(RulesView, {
    layout,
    panel,
    title: panel.child('Title')!,
    body,
    scroll,
    fade,
    type: ViewType.POPUP,
    _isMaskClickable: true,
  });
  return root;
}
