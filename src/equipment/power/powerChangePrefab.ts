/*
 * Builds the banner's node tree and returns the view component on its root, not the root itself.
 * Title and figures start empty and both arrows point up; the view's `show` sets them for each
 * change.
 */
import { Node } from '../../engine';
import { colors, iconPicture, label, picture, piece, pin, row } from '../../ui/kit';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { PowerChangeView } from './powerChangeView';

export default function powerChange(): PowerChangeView {
  const root = new Node('PowerChange', { width: 720, height: 1602 });
  // The distance of 0 is only a start: `show` puts its own `top` into the alignment of this node.
  const ground = pin(root, picture(piece('banner-power-up'), { width: 500 }), { top: 0, centerX: 0 });
  const words = ground.addChild(row({ name: 'Words', width: 380, height: 50, y: 31, gap: 14 }));
  const left = words.addChild(iconPicture('up', 44));
  const title = words.addChild(label('heading', '', { name: 'Title', height: 50, size: 33 }));
  const right = words.addChild(iconPicture('up', 44));
  const figures = ground.addChild(row({ name: 'Figures', width: 420, height: 62, y: -23, gap: 12 }));
  figures.addChild(iconPicture('power', 48));
  const power = { name: 'Current', height: 62, size: 44, color: colors.textTitle };
  const current = figures.addChild(label('number', '', power));
  const delta = figures.addChild(label('number', '', { name: 'Delta', height: 62, size: 32 }));
  root.addComponent(PageLayout);
  // The view gets nodes and looks up their sprites and texts itself.
  return root.addComponent(PowerChangeView, { ground, title, arrows: [left, right], current, delta });
}
