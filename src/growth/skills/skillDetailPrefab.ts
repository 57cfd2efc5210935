/*
 * Builds the popup for one skill: icon, title, kind and cooldown at the top, the description below
 * them, then the scrolling list of levels and the upgrade button. The nodes start without a
 * skill's data and are handed to SkillDetailView, which fills them from its state. PopupLayout
 * gets the same panel and its height.
 */
import { Node } from '../../engine';
import { type Label, Sprite } from '../../engine/ui';
import { SkillIcon } from '../../shell/items/skillIcon';
import {
  button,
  iconPicture,
  label,
  panel,
  picture,
  piece,
  put,
  richLabel,
  row,
  scroller,
  tag,
  textOf,
  windowPanel,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { SkillDetailView } from './skillDetailView';

const HEIGHT = 786;

export default function skillDetail(): Node {
  const root = new Node('SkillDetailUI', { width: 720, height: 1602 });
  // `view` is assigned further down, so this may run only after the window is built. It ends in
  // the same closeDetail that the view calls for a tap on the mask.
  const onClose = () => view.param.closeDetail();
  const ground = root.addChild(windowPanel({ width: 660, height: HEIGHT, onClose }));

  const niche = put(ground, panel('inner', { name: 'Niche', width: 152, height: 152 }), 32, 36);
  niche.addChild(picture(piece('tree-glow'), { name: 'Glow', width: 180, height: 180 }));
  // Frame and icon have the measures of an active skill in the tree, whatever the kind of the
  // skill shown.
  niche.addChild(picture(piece('tree-root'), { name: 'Frame' }));
  const image = niche.addChild(new Node('Icon', { width: 68, height: 68, y: 2 }));
  const fallback = niche.addChild(label('strong', '', { name: 'Fallback', width: 80, height: 40, size: 28 }));
  const icon = niche.addComponent(SkillIcon, {
    image: image.addComponent(Sprite),
    fallback: textOf(fallback) as Label,
  });

  const title = richLabel('heading', '', { name: 'Title', color: '#ffcb8e', size: 38 });
  // Grows to the right from where it stands.
  put(ground, title, 206, 40).anchorX = 0;
  const kind = put(ground, tag('', { name: 'Kind', width: 136 }), 206, 104);
  const cooldown = put(
    ground,
    row({ name: 'Cooldown', width: 380, height: 40, gap: 6, justify: 'start' }),
    206,
    150,
  );
  cooldown.addChild(iconPicture('clock', 34));
  cooldown.addChild(richLabel('body', '', { color: '#abb9e2', size: 25 }));

  const description = put(
    ground,
    richLabel('body', '', { name: 'Description', width: 592, align: 'left' }),
    34,
    246,
  );
  // Stands in the middle between what is above and below, however many lines it has.
  description.y = 151;

  // The box leaves a margin around the scroller: 4 at each side of its 600, and 10 above and below
  // its 294.
  const well = put(ground, panel('inner', { name: 'Levels', width: 608, height: 314 }), 26, 302);
  const levels = scroller('Window', 600, 294);
  put(well, levels.node, 4, 10);

  // This text stands only until the view writes the action of the current state over it.
  const upgrade = button('primary', {
    name: 'Upgrade',
    text: { key: 'skill_upgrade' },
    width: 300,
    height: 104,
    size: 38,
  });
  // Centred in the panel: 180 + 300 + 180 = 660.
  put(ground, upgrade, 180, 646);

  // The view comes last because it needs the finished nodes.
  const view = root.addComponent(SkillDetailView, {
    type: ViewType.POPUP,
    _isMaskClickable: true,
    panel: ground,
    title,
    kind,
    cooldown,
    description,
    icon,
    levels,
    upgrade,
  });
  root.addComponent(PopupLayout, { panel: ground, extentHeight: HEIGHT });
  return root;
}
