/*
 * Loads what the equipment page needs and builds its node tree: the hero on his stage, the worn
 * slots, and a lower part with attributes, tools and bag. `prepare` has to finish first, since the
 * builder takes the loaded skeleton as its argument. The builder fills in no player data; it hands
 * its nodes to `EquipmentView`, which writes the texts, shows the cells and places the parts. Some
 * children are found again by name, so names such as `Attribute0`, `Details` or `Capacity` are
 * part of the agreement with that view.
 */
import { CHARACTER_SKELETON_KEY } from '../../battle/sim/heroAppearance';
import { keepLook, SpineAppearance } from '../../battle/view/spineAppearance';
import { BundleName } from '../../core/config/constants';
import { RedDotType } from '../../core/redDots';
import { Context } from '../../core/serviceContainer';
import { prepareTables } from '../../core/tableReader';
import { Node } from '../../engine';
import { assets, keepAtHand } from '../../engine/assets';
import { Skeleton, SkeletonData } from '../../engine/spine';
import { PlayerPrefService } from '../../player/playerPref';
import {
  art,
  button,
  colorField,
  colors,
  iconButton,
  iconPicture,
  label,
  list,
  listFade,
  panel,
  picture,
  pin,
  plate,
  put,
  redDot,
} from '../../ui/kit';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { QBButton } from '../../ui/widgets/qbButton';
import { EQUIPMENT_SLOTS } from '../state/equipmentContracts';
import { loadEquipmentTables } from '../state/equipmentTables';
import { equipmentCell } from './equipmentCell';
import { EquipmentView } from './equipmentView';

/** Gives the hero, who is drawn as in battle. */
export async function prepare(): Promise<SkeletonData> {
  // Begun here but awaited only after the skeleton has loaded, so that the two loads overlap
  // instead of adding up.
  const look = prepareTables(async (tables) => {
    const { appearance } = await loadEquipmentTables(tables);
    // Without a player service nothing counts as worn, and the look is resolved from an empty
    // list. A piece without a `base_id` goes in as 0.
    const worn = Context.getService(PlayerPrefService)?.equipment.worn ?? [];
    await keepLook(appearance.resolve(worn.map(({ base_id = 0 }) => base_id)));
  });
  const battle = await assets.loadBundle(BundleName.Battle);
  const hero = await battle.load(CHARACTER_SKELETON_KEY, SkeletonData);
  // Whoever shows him gives him back in the end.
  keepAtHand('hero', [hero]);
  await look;
  return hero;
}

export default function equipment(hero: SkeletonData): Node {
  const root = new Node('EquipmentInventoryUI', { width: 720, height: 1602 });
  const backdrop = root.addChild(new Node('Backdrop'));
  backdrop.addChild(picture(art('niche'), { width: 720, height: 640, anchorY: 0, y: -46 }));
  // Invisible at first. The view sets the opacity to 255 once the hero's look has been applied, so
  // he is not seen in the skeleton's own look before that.
  const stage = root.addChild(new Node('Stage', { width: 720, height: 455, anchorY: 0, opacity: 0 }));
  const avatar = stage.addChild(new Node('Avatar', { y: 10, scale: 0.7 }));
  const skeleton = avatar.addComponent(Skeleton, { defaultAnimation: 'idle', skeletonData: hero });
  const appearance = avatar.addComponent(SpineAppearance, { skeleton });

  const slots = EQUIPMENT_SLOTS.map((slot) => {
    const cell = equipmentCell(104, {}, slot);
    cell.node.addComponent(QBButton);
    root.addChild(cell.node);
    // The slot is bound here, so the view can show a state in a worn cell just as it does in a bag
    // cell, without knowing which slot it is.
    return { node: cell.node, show: (state: Parameters<typeof cell.show>[0]) => cell.show(state, slot) };
  });

  const lower = root.addChild(new Node('Lower', { width: 720, height: 897, anchorY: 0 }));
  pin(lower, colorField(colors.page), { left: 0, right: 0, top: 3, bottom: 0 });
  // The line reaches from 5 above the edge to 3 below it, which is where the page colour begins.
  pin(lower, colorField(colors.outline, { height: 8 }), { left: 0, right: 0, top: -5 });
  // Attributes, toolbar and bag ground get no upper edge here. The view's `fit` assigns it through
  // their alignment, depending on the room the screen leaves.
  const attributes = pin(lower, attributePlate(), { centerX: 0 });
  const toolbar = pin(lower, tools(), { centerX: 0 });
  const bagGround = pin(lower, panel('inner', { name: 'BagGround' }), { left: 24, right: 24 });
  const cells = list({
    name: 'Bag',
    width: 640,
    height: 443,
    columns: 6,
    row: () => {
      const box = new Node('BagCell', { width: 106, height: 110 });
      // `view` is assigned further down. That works because it is read when a cell is clicked, not
      // when the row is built.
      const cell = equipmentCell(100, { onClick: (id) => view.showItem(id) });
      box.addChild(cell.node);
      return { node: box, show: cell.show };
    },
  });
  // The width follows from the insets: 720 less 24 on both sides is 672, and less 16 on both sides
  // is 640, which holds six cells of 106.
  const bag = pin(bagGround, cells, { left: 16, right: 16, top: 14, bottom: 14 });
  const fade = pin(bagGround, listFade(640), { left: 16, right: 16, bottom: 14 });
  const words = { name: 'Hint', width: 600, height: 80, color: colors.textSoft } as const;
  const hint = pin(bagGround, label('body', '', words), { centerX: 0, centerY: 0 });

  const layout = root.addComponent(PageLayout);
  const parts = {
    layout,
    appearance,
    backdrop,
    stage,
    lower,
    slots,
    attributes,
    toolbar,
    bagGround,
    bag,
    fade,
    hint,
  };
  const view = root.addComponent(EquipmentView, parts);
  return root;
}

/** Left edge, upper edge and width of each row of the summary. */
const SUMMARY_PLACES = [
  [24, 12, 440],
  [24, 48, 210],
  [240, 48, 210],
  [24, 84, 210],
  [240, 84, 210],
  [480, 12, 190],
] as const;

/**
 * Builds one row per entry of `SUMMARY_PLACES`, named by its index. The view writes summary entry
 * 0 into `Attribute0` and so on, so a summary with more entries than places would find no row.
 */
function attributePlate(): Node {
  const ground = plate('panel-plate', { name: 'Attributes', width: 680, height: 134 });
  for (const [at, [left, top, width]] of SUMMARY_PLACES.entries()) {
    const row = put(ground, new Node(`Attribute${at}`, { width, height: 36 }), left, top);
    const name = put(row, label('caption', '', { name: 'Name', height: 36, fit: 'text' }), 0, 0);
    const value = put(row, label('strong', '', { name: 'Value', height: 36, size: 24, fit: 'text' }), 0, 0);
    // Lays name and value side by side from the row's left edge, shrinking both alike if they are
    // too long. With a width of 210, a name of 120 and a value of 180, the scale is 0.7. The
    // name's centre is at -63, so it covers -105 to -21; the value's is at 42, so it covers -21 to
    // 105.
    const follow = () => {
      const length = name.width + value.width;
      // The numbers of strong heroes would run into the next row's, or out of the plate.
      const scale = Math.min(1, width / Math.max(1, length));
      for (const words of [name, value]) words.setScale(scale);
      name.x = (scale * name.width - width) / 2;
      value.x = name.x + (scale * length) / 2;
    };
    // Both labels are as wide as their text, and a change in either one moves the value and may
    // rescale the pair, so both are listened to.
    name.on('size-changed', follow);
    value.on('size-changed', follow);
  }
  const words = { key: 'equipment_details' } as const;
  put(ground, button('small', { name: 'Details', width: 184, text: words }), 480, 50);
  return ground;
}

function tools(): Node {
  // The view looks up `Capacity`, `Expand`, `Synthesize` and `Refresh` by name among the direct
  // children of this bar.
  const bar = new Node('Toolbar', { width: 680, height: 74 });
  put(bar, plate('pill', { width: 170 }), 40, 12);
  put(bar, iconPicture('bag', 66), -1, 3);
  const size = { name: 'Capacity', width: 136, height: 50, align: 'left' } as const;
  put(bar, label('number', '', size), 66, 12);
  put(bar, iconButton('plus', { name: 'Expand', height: 74 }), 218, 0);
  const compose = { name: 'Synthesize', width: 172, text: { key: 'equipment_synthesize' } } as const;
  redDot(put(bar, button('smallPrimary', compose), 420, 0), [RedDotType.EquipmentCompose], 12);
  put(bar, iconButton('refresh', { name: 'Refresh', height: 74 }), 604, 0);
  return bar;
}
