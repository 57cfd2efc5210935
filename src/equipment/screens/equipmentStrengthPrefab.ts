/*
 * Builds the popup in which a piece is strengthened: the balance, the piece on the anvil, its
 * attributes, the chance of success, two buttons and a banner for the outcome. Clicks go straight
 * to the window parameters of `EquipmentStrengthView`, while texts, colours and visibility are
 * left to that view, which receives the nodes as its fields. Several parts share one place and
 * take turns, as the view switches them by state. Positions given to `put` count from the left and
 * upper edge of the parent.
 */
import { Node } from '../../engine';
import { itemCell } from '../../shell/items/itemCell';
import {
  art,
  button,
  colorField,
  colors,
  helpButton,
  iconPicture,
  label,
  list,
  panel,
  picture,
  pin,
  plate,
  put,
  row,
  setText,
  titleBar,
  windowPanel,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { QBButton } from '../../ui/widgets/qbButton';
import { TransientBanner } from '../../ui/widgets/transientBanner';
import { equipmentCell } from './equipmentCell';
import { EquipmentStrengthView, type StrengthAttribute } from './equipmentStrengthView';

export default function equipmentStrength(): Node {
  const root = new Node('EquipmentStrengthUI', { width: 720, height: 1602 });
  // `view` is created at the end of this function. The click handlers may name it already, because
  // they run after the window has been built.
  const close = () => view.param.closeStrength();
  const ground = root.addChild(windowPanel({ width: 668, height: 1096, title: '', onClose: close }));
  put(
    ground,
    helpButton(() => view.param.showStrengthHelp()),
    24,
    58,
  );
  const balance = put(ground, new Node('MaterialBalance', { width: 226, height: 72 }), 408, 59);
  put(balance, plate('pill', { width: 204 }), 22, 11);
  const materialIcon = put(balance, itemCell(78), -11, -3);
  const material = put(balance, label('number', '', { name: 'Amount', width: 116, height: 50 }), 58, 11);
  const add = put(balance, plate('pill-plus', { name: 'Add' }), 178, 13);
  add.addComponent(QBButton);
  add.on('click', () => view.param.openStrengthResourceShop());

  put(ground, picture(art('forge'), { width: 612, height: 300 }), 28, 140);
  put(ground, picture(art('shadow'), { width: 168, height: 22 }), 250, 344);
  const icon = equipmentCell(104, {}, 'Item');
  // The enlargement sits on a node of its own, since the view's pulse scales the icon's node and
  // resets it to 1. Here 104 becomes 156, and the pulse multiplies that.
  put(ground, new Node('Anvil', { scale: 1.5 }), 334, 278).addChild(icon.node);
  const level = put(ground, label('heading', '', { width: 400, height: 48, size: 32 }), 134, 456);
  put(ground, panel('inner', { width: 612, height: 146 }), 28, 518);
  const attributes = put(ground, list({ width: 592, height: 126, columns: 1, row: attributeRow }), 38, 528);
  const nothing = { name: 'EmptyAttributes', width: 592, height: 126, color: colors.textSoft } as const;
  // Lies exactly where the list lies; the view activates it when a piece has no attributes.
  const noAttributes = put(ground, label('body', { key: 'equipment_attributes_empty' }, nothing), 38, 528);

  const probabilityRow = put(
    ground,
    plate('panel-plate', { name: 'Probability', width: 612, height: 96 }),
    28,
    682,
  );
  const caption = { width: 300, height: 92, size: 25, align: 'left', color: colors.textSoft } as const;
  put(probabilityRow, label('body', { key: 'strength_probability_label' }, caption), 30, 0);
  const chance = { name: 'Value', width: 240, height: 92, size: 48, align: 'right' } as const;
  const probability = put(
    probabilityRow,
    label('figure', '', { ...chance, color: colors.textTitle }),
    342,
    0,
  );
  const hint = { name: 'FailureHint', width: 600, height: 38, size: 25, color: colors.bad } as const;
  const failureHint = put(ground, label('strong', '', hint), 34, 792);
  // Centred on the probability plate's height: the plate starts at 682 and is 96 high, so a label
  // 38 high belongs at about 711. The view shows either the plate or this label.
  const highest = label('strong', { key: 'strength_max_toast' }, { name: 'Highest', width: 600, height: 38 });
  put(ground, highest, 34, 712);
  const remaining = put(ground, label('caption', '', { name: 'Remaining', width: 302, height: 32 }), 28, 864);

  const actions = put(ground, new Node('Actions', { width: 612, height: 146 }), 28, 900);
  const boost = actionButton('free', 'Boost');
  const adIcon = iconPicture('ad', 44);
  // Two lines around the middle of the button: this one reaches from -4 to 56, and the price below
  // it from -58 to -2, so they do not overlap.
  const boostTitle = row({ width: 302, height: 60, y: 26, gap: 10 });
  boostTitle.addChild(adIcon);
  boostTitle.addChild(label('button', { key: 'strength_boost_label' }, { height: 60, size: 29 }));
  const boostPrice = row({ width: 302, height: 56, y: -30, gap: 12 });
  const increase = boostPrice.addChild(
    label('number', '', { height: 56, size: 34, color: colors.textBright }),
  );
  const diamondIcon = boostPrice.addChild(iconPicture('gem', 40));
  const diamondCost = boostPrice.addChild(label('number', '', { height: 56, size: 30 }));
  boost.content.addChild(boostTitle);
  boost.content.addChild(boostPrice);
  boost.node.on('click', () => view.param.boostStrength());
  // Two buttons of 302 with a gap of 8 fill the 612 of the row, so the second one starts at 310.
  put(actions, boost.node, 0, 0);

  const strengthen = actionButton('primary', 'Strengthen');
  const strengthenTitle = label('buttonLarge', { key: 'equipment_tool_strengthen' }, { height: 64 });
  strengthen.content.addChild(strengthenTitle).y = 24;
  const price = row({ name: 'Cost', width: 302, height: 52, y: -32, gap: 0 });
  const costIcon = price.addChild(itemCell(60));
  const costLabel = price.addChild(label('number', '', { name: 'Amount', height: 52, size: 30 }));
  strengthen.content.addChild(price);
  strengthen.node.on('click', () => view.param.strengthen());
  put(actions, strengthen.node, 310, 0);

  // Added after the window and stretched over the whole root, so that the outcome covers the
  // window.
  const result = resultBanner();
  pin(root, result.node, { left: 0, right: 0, top: 0, bottom: 0 });
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 1190 });
  // The keys must match the field names of the view, which declares them without defaults. The
  // parts of the result banner are spread in among them.
  const view = root.addComponent(EquipmentStrengthView, {
    title: ground.child('Title')!,
    icon,
    level,
    attributes,
    noAttributes,
    probability,
    probabilityRow,
    highest,
    failureHint,
    remaining,
    strengthenButton: strengthen.node,
    costIcon,
    costLabel,
    boostButton: boost.node,
    increase,
    adIcon,
    diamondIcon,
    diamondCost,
    material,
    materialIcon,
    ...result.parts,
    type: ViewType.POPUP,
    _isMaskClickable: true,
  });
  return root;
}

/** Broad and high, with a price below its words. */
function actionButton(kind: 'free' | 'primary', name: string) {
  const node = button(kind, { name, width: 302, height: 146 });
  // The button gets no text of its own. The callers add their lines to this node, with `y` counted
  // from its middle.
  const content = node.child('Content')!.addChild(new Node('Lines', { width: 302, height: 146 }));
  return { node, content };
}

/**
 * Makes a row once and returns `show`, which fills it anew for whichever attribute it is given.
 * From 120 to 135 it shows both numbers with an arrow between them. At the highest level the left
 * number is empty, the arrow is gone and the current value stands in the right column.
 */
function attributeRow() {
  const node = new Node('Attribute', { width: 592, height: 42 });
  const caption = { width: 220, height: 42, size: 25, align: 'left', color: colors.textSoft } as const;
  const name = put(node, label('body', '', caption), 20, 0);
  const value = { width: 140, height: 42, size: 27 };
  const current = put(node, label('strong', '', value), 221, 0);
  const arrow = put(node, iconPicture('arrow-right', 28), 372, 7);
  const next = put(node, label('strong', '', { ...value, color: colors.good }), 426, 0);
  return {
    node,
    show(attribute: StrengthAttribute) {
      setText(name, attribute.name);
      // A next value of `--` is still written, but no arrow points to it.
      arrow.active = !attribute.maxed && attribute.next !== '--';
      setText(current, attribute.maxed ? '' : attribute.current);
      setText(next, attribute.maxed ? attribute.current : attribute.next);
    },
  };
}

/** Success or failure, over everything else for a moment. */
function resultBanner() {
  // Inactive from the start, so that opening the window shows no outcome.
  const node = new Node('Result', { width: 720, height: 1602, active: false });
  pin(node, colorField(colors.dimResult, { name: 'Dim' }), { left: 0, right: 0, top: 0, bottom: 0 });
  const outcome = (
    name: string,
    picked: 'strength-success' | 'strength-failure',
    key: 'strength_success' | 'strength_failure',
    color?: string,
  ) => {
    // Success and failure are built at the same place in the same way. The view activates one of
    // them before it plays the banner.
    const part = pin(node, new Node(name, { width: 720, height: 1000 }), { top: 0, centerX: 0 });
    // Put in before the picture so that the rays lie behind it. They are wider than the screen,
    // and -140 keeps their centre at 360, the middle of 720.
    if (picked === 'strength-success')
      put(part, picture(art('rays'), { name: 'Glow', width: 1000, height: 1000 }), -140, -160);
    put(part, picture(art(picked), { width: 480, height: 343 }), 120, 152);
    put(part, titleBar({ key }, { large: true, width: 520, color }), 100, 514);
    return part;
  };
  const success = outcome('Success', 'strength-success', 'strength_success');
  const failure = outcome('Failure', 'strength-failure', 'strength_failure', '#ffb3a6');
  // Hangs on the banner rather than on either outcome, so one label serves both.
  const message = pin(node, label('strong', '', { name: 'Message', width: 600, height: 48, size: 30 }), {
    top: 650,
    centerX: 0,
  });
  const banner = node.addComponent(TransientBanner, { opacity: node });
  return { node, parts: { banner, success, failure, message } };
}
