/*
 * Builds the attributes popup as a node tree and hands the two parts that change, the title and
 * the list, to the view component. Rows come from attributeRow, whose `show` writes one name and
 * value into labels made once. Data thus flows from the view through the list into the rows, while
 * closing flows back through the view's parameters.
 */
import { Node } from '../../engine';
import { colors, label, line, list, listFade, panel, put, setText, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { CharacterAttributesView } from './characterAttributesView';
import type { NamedValue } from './pageState';

export default function characterAttributes(): Node {
  const root = new Node('CharacterAttributesUI', { width: 720, height: 1602 });
  // `view` is assigned further down, so this arrow may run only after the build is finished, as it
  // does on a click.
  const close = () => view.param.closeAttributes();
  const ground = root.addChild(windowPanel({ width: 640, height: 1070, title: '', onClose: close }));
  put(ground, panel('inner', { width: 584, height: 972 }), 28, 64);
  const lines = put(ground, list({ width: 556, height: 944, columns: 1, row: attributeRow }), 42, 78);
  put(ground, listFade(556), 42, 950);
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 1150 });
  const view = root.addComponent(CharacterAttributesView, {
    title: ground.child('Title')!,
    lines,
    type: ViewType.POPUP,
    _isMaskClickable: true,
  });
  return root;
}

function attributeRow() {
  const node = new Node('Attribute', { width: 556, height: 60 });
  const name = put(
    node,
    label('body', '', { width: 355, height: 60, size: 26, align: 'left', color: colors.textSoft }),
    20,
    0,
  );
  const value = put(node, label('number', '', { width: 168, height: 60, size: 27, align: 'right' }), 368, 0);
  put(node, line(556, colors.plate), 0, 57);
  return {
    node,
    show(attribute: NamedValue) {
      setText(name, attribute.name);
      setText(value, attribute.value);
    },
  };
}
