/*
 * Builds the window for a feature's rules: a long text in a scroll view, a fade over its lower end
 * and a close button at the panel's lower edge. RulesView gets the parts together with the
 * PageLayout, whose fitting it listens to.
 */
import { Node } from '../../engine';
import { closeButton, pin, plate, richLabel, scroller, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { RulesView } from './rulesView';

export default function rules(): Node {
  const root = new Node('Rules', { width: 720, height: 1602 });
  const panel = root.addChild(windowPanel({ width: 660, height: 856, title: '' }));
  // 726 is the panel's 856 less the 130 that RulesView takes off as FRAME.
  const scroll = scroller('Scroll', 600, 726);
  pin(panel, scroll.node, { top: 45, centerX: 0 });
  const body = pin(scroll.content!, richLabel('body', '', { width: 576, align: 'left', vertical: 'top' }), {
    top: 12,
  });
  // Pinned to the scroll view and not to its content, so it stays in place while the text moves.
  const fade = pin(scroll.node, plate('fade-window', { name: 'Fade', width: 600 }), {
    bottom: 0,
    centerX: 0,
  });
  // The handler reads view only when tapped, by which time the constant below is set.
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
