/*
 * Builds the node tree of the detail window: two empty holders for the cards, a row of tools, and
 * a plain panel for results. The view gets these nodes as its parts and later fills, places and
 * hides them, so titles and lines start out blank here. The tools hang under the holder of the
 * piece's card and therefore move, scale and vanish with it.
 */
import { Node } from '../../engine';
import { button, label, pin, put, setAvailable, windowPanel } from '../../ui/kit';
import { ViewMotionStyle, ViewType } from '../../ui/views/viewTypes';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { CARD_WIDTH } from './equipmentCard';
import { EquipmentDetailView } from './equipmentDetailView';

export default function equipmentDetail(): Node {
  const root = new Node('EquipmentDetailUI', { width: 720, height: 1602 });
  const wornHolder = root.addChild(new Node('EquippedComparison'));
  const panelHolder = root.addChild(new Node('EquipmentPanel'));
  const tools = panelHolder.addChild(toolBar());
  const plain = root.addChild(windowPanel({ name: 'Result', width: 520, height: 340, title: '' }));
  const plainLines = put(plain, label('strong', '', { width: 440, height: 120, wrap: true }), 40, 70);
  const close = button('secondary', {
    name: 'Close',
    text: { key: 'equipment_close' },
    // The view is created further down; this works because it is read only on a click.
    onClick: () => view.param.closePanel(),
  });
  pin(plain, close, { bottom: 44, centerX: 0 });
  const layout = root.addComponent(PageLayout);
  const parts = {
    layout,
    panelHolder,
    wornHolder,
    tools,
    plain,
    plainTitle: plain.child('Title')!,
    plainLines,
  };
  const view = root.addComponent(EquipmentDetailView, {
    ...parts,
    type: ViewType.POPUP,
    motionStyle: ViewMotionStyle.Detail,
    _isMaskClickable: true,
  });
  return root;
}

/** What can be done to the piece above. */
function toolBar(): Node {
  const bar = new Node('EquipmentTools', { width: CARD_WIDTH, height: 76 });
  // The keys become node names, and the view tells the strengthening tool from the rest by its
  // name.
  const tools = {
    Strengthen: 'equipment_tool_strengthen',
    Reforge: 'equipment_tool_reforge',
    Refine: 'equipment_tool_refine',
    Inlay: 'equipment_tool_inlay',
  } as const;
  for (const [at, [name, key]] of Object.entries(tools).entries()) {
    const tool = button('small', { name, width: 80, height: 76, size: 24, text: { key } });
    // The others are still to come.
    setAvailable(tool, name === 'Strengthen');
    // Steps of 86 leave 6 between buttons 80 wide: they start at 0, 86, 172 and 258.
    put(bar, tool, at * 86, 0);
  }
  return bar;
}
