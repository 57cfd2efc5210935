/*
 * Builds the popup for a new name and hands its field, tip and two buttons to the view that brings
 * them to life. The parts are placed by fixed numbers that depend on the panel's width of 620.
 */
import { Node } from '../../engine';
import { EditBox, type Label } from '../../engine/ui';
import { button, input, label, pin, put, textOf, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { MAX_PLAYER_NAME_LENGTH } from './renameModel';
import { ReNameView } from './renameView';

export default function buildReNameView(): Node {
  const root = new Node('ReName', { width: 720, height: 1602 });
  const title = { key: 'rename_title' } as const;
  // The view is only declared further down. That works because the handler runs on a later tap;
  // called during the build it would throw.
  const ground = windowPanel({ width: 620, height: 420, title, onClose: () => void view.close() });
  pin(root, ground, { centerX: 0, centerY: 15 });
  const name = input({
    name: 'Name',
    width: 548,
    height: 92,
    hint: { key: 'rename_placeholder' },
    size: 28,
    endRoom: 130,
    maxLength: MAX_PLAYER_NAME_LENGTH,
  });
  put(ground, name, 36, 70);
  const random = button('small', {
    name: 'Random',
    text: { key: 'rename_random' },
    icon: 'die-5',
    width: 136,
    height: 76,
    size: 26,
    iconSize: 36,
    gap: 6,
  });
  // Lies on the end of the field: the button spans 440 to 576, the field 36 to 584.
  put(ground, random, 440, 78);
  const tip = put(ground, label('caption', '', { name: 'Tip', width: 580, height: 40 }), 20, 180);
  const sure = button('primary', {
    name: 'Sure',
    text: { key: 'common_confirm' },
    width: 300,
    height: 104,
    size: 38,
  });
  // Centred by its numbers: 160 + 300 + 160 = 620. A change of width needs a new offset.
  put(ground, sure, 160, 266);
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 520 });
  const view = root.addComponent(ReNameView, {
    type: ViewType.POPUP,
    nickNameEditBox: name.getComponentInChildren(EditBox)!,
    tip: textOf(tip) as Label,
    btnSure: sure,
    btnRandom: random,
  });
  return root;
}
