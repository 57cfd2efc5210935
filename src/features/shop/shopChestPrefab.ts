/*
 * Puts together the node tree of the chest window and gives its changing parts to `ShopChestView`.
 * The labels are left empty here, since the view receives them to work with. Nodes are added from
 * the background forward, and the view comes last because it needs all the others.
 */
import { Node } from '../../engine';
import { frame } from '../../engine/assets';
import { closeButton, helpButton, label, picture, pin, plate, richLabel } from '../../ui/kit';
import { ViewMotionStyle, ViewType } from '../../ui/views/viewTypes';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { drawButton } from './drawButton';
import { dropTable } from './dropTable';
import { ShopChestView } from './shopChestView';
import { ChestPicture, chestPicture } from './shopPictures';

export default function shopChest(): Node {
  const root = new Node('ShopChestUI', { width: 720, height: 1602 });
  // Keeps touches from reaching what lies beneath the window.
  root.blocksTouches = true;
  // Both halls are loaded with the window, so the view can change the background without loading;
  // it starts with the normal one.
  const halls = {
    normal: frame('ui', 'places/chest-hall'),
    deluxe: frame('ui', 'places/chest-hall-deluxe'),
  };
  const background = root.addChild(picture(halls.normal, { name: 'Background', width: 720, height: 1602 }));
  const display = root.addChild(new Node('Display'));
  const art = chestPicture(frame('ui', 'art/chest-large'), frame('ui', 'art/chest-large-deluxe'), 416);
  display.addChild(art).y = 133;
  const title = display.addChild(label('heading', '', { name: 'Title', size: 46 })).set({ y: -148 });
  const question = display.addChild(helpButton(undefined, 'Question')).set({ y: -148 });
  const pity = display.addChild(plate('toast', { name: 'Pity', width: 600, height: 56, y: -221 }));
  pity.addChild(richLabel('label', '', { size: 25 }));
  const drops = dropTable();
  // A child of the root rather than of the display: `place` counts from the middle of a window 720
  // wide, which is the root's.
  root.addChild(drops.node);

  // Only the buttons lie within the height of 136; the two lines below stand outside it, one above
  // the buttons and one beneath.
  const controls = pin(root, new Node('Controls', { width: 720, height: 136 }), { centerX: 0, bottom: 217 });
  const draws = [drawButton('secondary', 'Draw0'), drawButton('primary', 'Draw1')];
  // With buttons 300 wide, places at -158 and 158 leave a gap of 16 between them.
  for (const [at, { node }] of draws.entries()) controls.addChild(node).x = at === 0 ? -158 : 158;
  const look = { width: 640, height: 40, size: 24 } as const;
  const remaining = controls.addChild(label('label', '', { ...look, name: 'Remaining' })).set({ y: 103 });
  const hint = controls.addChild(label('label', '', { ...look, name: 'Hint' })).set({ y: -108 });
  // `view` is declared further down. That works because this runs at a click, after the window is
  // complete, and `param` is read only then.
  const close = closeButton(() => view.param.closeChest());
  pin(root, close, { centerX: 0, bottom: 37 });

  const layout = root.addComponent(PageLayout);
  const view = root.addComponent(ShopChestView, {
    layout,
    background,
    halls,
    display,
    chest: art.getComponent(ChestPicture)!,
    titleLabel: title,
    question,
    pity,
    drops,
    remaining,
    hint,
    draws,
    type: ViewType.POPUP,
    motionStyle: ViewMotionStyle.Detail,
  });
  return root;
}
