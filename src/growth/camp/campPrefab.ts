/*
 * Builds the camp's nodes: the ground, a content node that fills the root, and a row of tabs over
 * it. Taps on the tabs go to CampView, which opens the chosen page inside the content node.
 */
import { RedDotType } from '../../core/redDots';
import { Node } from '../../engine';
import { pageGround } from '../../shell/pageGround';
import { pin, redDot, tabs } from '../../ui/kit';
import { CampPageLayout } from './campLayout';
import { CampView } from './campView';

/** Wider than the screen: on short screens the whole row shrinks, and its line still has to reach the edges. */
const TABS_WIDTH = 960;

export default function camp(): Node {
  const root = new Node('CampUI', { width: 720, height: 1602 });
  const layout = root.addComponent(CampPageLayout);
  pageGround(root);
  const contentRoot = pin(root, new Node('Content', { width: 720, height: 1602 }), {
    left: 0,
    right: 0,
    top: 0,
    bottom: 0,
  });
  // Centred, the row overhangs a screen of 720 by 120 on each side, so a start of 20 + 120 = 140
  // puts the first tab 20 from the screen's edge.
  const bar = tabs({
    width: TABS_WIDTH,
    start: 20 + (TABS_WIDTH - 720) / 2,
    tabs: [
      { name: 'Talent', text: { key: 'main_talent' } },
      { name: 'Skills', text: { key: 'skill_footer' } },
      { name: 'Back', text: { key: 'skill_camp_back' }, toCome: true },
      { name: 'Pet', text: { key: 'skill_camp_pet' }, toCome: true },
    ],
    // `view` is assigned only further down, so this must not run before the function has finished.
    onSelect: (tab) => view.select(tab),
  });
  redDot(bar.child('Talent')!, [RedDotType.Talent], 12);
  redDot(bar.child('Skills')!, [RedDotType.Skill], 12);
  layout.add(bar, { top: 152 });
  const view = root.addComponent(CampView, { contentRoot, tabs: bar });
  return root;
}
