/*
 * Builds the compose popup: the altar with its preview, five material cells, the bag list, the
 * filters, the three buttons and a quality list laid over them. The parts that change are handed
 * to EquipmentComposeView at the end. Closing, help and touches on cells go to the view's
 * parameters, and a picked quality goes to the view itself. These callbacks read `view`, which is
 * assigned last, so none may run while the tree is being built.
 */
import { RedDotType } from '../../core/redDots';
import { Node } from '../../engine';
import { Button, Sprite } from '../../engine/ui';
import {
  art,
  button,
  choice,
  colors,
  helpButton,
  iconPicture,
  label,
  list,
  listFade,
  panel,
  picture,
  piece,
  plate,
  put,
  redDot,
  setText,
  textOf,
  windowPanel,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { QBButton } from '../../ui/widgets/qbButton';
import { equipmentCell } from './equipmentCell';
import {
  COMPOSE_COLUMNS,
  EquipmentComposeView,
  type QualityChoice,
  qualityColor,
} from './equipmentComposeView';
import type { EquipmentComposeCellState } from './pageState';

export default function equipmentCompose(): Node {
  const root = new Node('EquipmentComposeUI', { width: 720, height: 1602 });
  const close = () => view.param.closeCompose();
  // Shared by the material cells and the bag cells, so a tap on a piece already put in calls
  // toggleMaterial just as a tap in the bag does.
  const touches = {
    onClick: (id: string) => view.param.toggleMaterial(id),
    onLongPress: (id: string) => view.param.showItem(id),
  };
  const title = { key: 'equipment_compose_title' } as const;
  const ground = root.addChild(windowPanel({ width: 692, height: 1164, title, onClose: close }));

  put(ground, picture(art('altar'), { width: 612, height: 390 }), 40, 72);
  put(
    ground,
    helpButton(() => view.param.showComposeHelp()),
    54,
    78,
  );
  put(ground, picture(piece('item-frame-empty'), { width: 172, height: 172 }), 260, 97);
  const question = put(
    ground,
    label('cooldown', '?', { width: 160, height: 160, size: 136, color: '#d9c6ff' }),
    266,
    98,
  );
  // Centered on the same point as the empty frame, (346, 183), where the question mark also lies.
  // The view receives both parts.
  const preview = put(ground, new Node('Preview', { width: 116, height: 116 }), 288, 125);
  preview.addComponent(Sprite);
  const rule = put(ground, plate('toast', { width: 592, height: 44 }), 50, 289);
  rule.addChild(
    label('strong', { key: 'equipment_compose_rule_line' }, { width: 560, height: 44, size: 24 }),
  );
  // Cells of 104 stand 114 apart, from 66 to 626, which leaves 66 at either side of the 692 wide
  // panel. The count of five is written out here, while composeState uses COMPOSE_COUNT, so the
  // two have to agree.
  const materials = Array.from({ length: 5 }, (_, at) => {
    const cell = equipmentCell(104, touches);
    const add = cell.node.addChild(iconPicture('plus', 60, { name: 'Add' }));
    put(ground, cell.node, 66 + at * 114, 346);
    // Adds the plus icon to the cell's `node` and `show`, so the view can reach it separately.
    return { ...cell, add };
  });

  put(ground, panel('inner', { width: 652, height: 472 }), 20, 468);
  put(ground, label('caption', { key: 'equipment_compose_touch_hint' }, { width: 600, height: 44 }), 46, 476);
  const bag = put(ground, list({ width: 600, height: 408, columns: COMPOSE_COLUMNS, row: bagRow }), 46, 522);
  put(ground, listFade(640), 26, 866);
  const nothing = { width: 600, height: 44, color: colors.textSoft };
  // Lies within the area of the bag list, as the note for a bag with nothing to put in.
  const empty = put(ground, label('body', { key: 'equipment_no_material' }, nothing), 46, 688);

  // Filters and the buttons below share the columns at 20, 218 and 416. The last is 256 wide and
  // ends at 672, 20 short of the panel's edge.
  const filter = { width: 190, height: 74 };
  const any = put(ground, choice({ key: 'equipment_compose_any_slot' }, { ...filter, name: 'Any' }), 20, 950);
  const same = put(
    ground,
    choice({ key: 'equipment_compose_same_slot' }, { ...filter, name: 'Same' }),
    218,
    950,
  );
  const arrow = iconPicture('arrow-right', 34, { name: 'Open', angle: -90 });
  const quality = button('small', { name: 'Quality', width: 256, text: '', more: [arrow] });
  put(ground, quality, 416, 950);

  const action = (name: string, key: 'equipment_compose_clear' | 'equipment_quick_compose') =>
    button('secondary', { name, width: 190, height: 94, text: { key } });
  const clear = put(ground, action('Clear', 'equipment_compose_clear'), 20, 1038);
  const compose = put(ground, action('Compose', 'equipment_quick_compose'), 218, 1038);
  redDot(compose, [RedDotType.EquipmentCompose], 12);
  const fill = put(
    ground,
    button('primary', { name: 'Fill', width: 256, height: 94, size: 32, text: '' }),
    416,
    1038,
  );

  // As large as the panel and added after its other parts, so while active it covers them. It
  // starts inactive.
  const qualityList = put(ground, new Node('QualityList', { width: 692, height: 1164, active: false }), 0, 0);
  // Makes the whole cover a touch target, including the area beside the plate, with no visual
  // response.
  qualityList.addComponent(Button, { transition: 'none' });
  // Aligned with the quality button and ending at 944, just above that button's top at 950.
  put(qualityList, panel('plate', { width: 256, height: 604 }), 416, 340);
  // Inset by 12 and 14 within the plate. Its height of 576 holds eight rows of 72.
  const qualityRows = put(
    qualityList,
    list({ width: 232, height: 576, columns: 1, row: qualityRow }),
    428,
    354,
  );

  root.addComponent(PopupLayout, { panel: ground, extentHeight: 1290 });
  // Comes after the parts because it takes them as its properties, and it gives the callbacks
  // above their `view`.
  const view = root.addComponent(EquipmentComposeView, {
    materials,
    bag,
    empty,
    preview,
    question,
    filters: { any, same, quality },
    actions: { clear, compose, fill },
    qualityList,
    qualityRows,
    type: ViewType.POPUP,
    _isMaskClickable: true,
  });
  return root;

  // Declared as a function so that the list above can name it before this point. It uses
  // `touches`, which must be set before the list is made.
  function bagRow() {
    const box = new Node('Material', { width: 120, height: 120 });
    const cell = equipmentCell(106, touches);
    box.addChild(cell.node);
    // The undefined slot lets the cell use the item's own, and the two flags worked out by
    // ComposeProjection become the cell's marks.
    const show = (state: EquipmentComposeCellState) =>
      cell.show(state, undefined, { selected: state.selected, dimmed: state.disabled });
    return { node: box, show };
  }

  function qualityRow() {
    const node = new Node('Quality', { width: 232, height: 72 });
    const words = node.addChild(label('strong', '', { width: 220, height: 46 }));
    node.addComponent(QBButton);
    // The click handler is attached once and reads what `show` stored last, so a row shown again
    // for another quality chooses the one it now displays.
    let shown: QualityChoice;
    node.on('click', () => view.choose(shown));
    const show = (quality: QualityChoice) => {
      shown = quality;
      setText(words, quality.name);
      textOf(words)!.color = qualityColor(quality.id);
    };
    return { node, show };
  }
}
