/*
 * Builds the node tree of the dungeon page once and hands its changing parts to DungeonView. The
 * texts that depend on state start empty or blank here, and the view fills them. Two real cards
 * are laid into a scrolling list, followed by placeholders that stay as they are. Above the list
 * lies a notice panel with a hint and a retry button, inactive at first. Overlapping pieces, such
 * as the two start buttons, are built together, and the view switches between them.
 */
import { Node } from '../../engine';
import { itemCell } from '../../shell/items/itemCell';
import {
  type ArtName,
  art,
  button,
  colorField,
  colors,
  heading,
  iconButton,
  label,
  listFade,
  lockPicture,
  panel,
  picture,
  pin,
  plate,
  put,
  richLabel,
  row,
  scroller,
} from '../../ui/kit';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { type DungeonCard, DungeonView } from './dungeonView';

const CARD = { width: 700, height: 264 } as const;
/**
 * How many placeholder cards follow the real ones.
 */
const SOON = 3;

export default function dungeonUI(): Node {
  const root = new Node('DungeonUI', { width: 720, height: 1602 });
  root.blocksTouches = true;
  pin(root, picture(art('vault'), { name: 'Background' }), { top: 0, bottom: 0, left: 0, right: 0 });
  pin(root, colorField(colors.night, { name: 'Dusk', opacity: 128 }), {
    top: 0,
    bottom: 0,
    left: 0,
    right: 0,
  });
  // At scale 1 this height is what DungeonView.fit arrives at: 1602 less 150 above and 164 below
  // leaves 1288.
  const { node: scroll, content } = scroller('Scroll', 720, 1288);
  root.addChild(scroll);
  pin(scroll, listFade(720), { bottom: 0, centerX: 0 });
  const title = content!.addChild(heading({ key: 'dungeon_title' }, 640));
  // The order has to follow DUNGEON_TYPES, because the view pairs cards with types and states by
  // index.
  const cards = [dungeonCard('Gold', 'dungeon-gold'), dungeonCard('Mine', 'dungeon-mine')];
  const placeholders = Array.from({ length: SOON }, placeholder);
  for (const node of [...cards.map((card) => card.node), ...placeholders]) content!.addChild(node);
  // Hangs on the root and not in the list, so scrolling does not move it. The view sets its
  // height, and the hint holds to the top edge while the button holds to the bottom one.
  const notice = root.addChild(panel('window', { name: 'Notice', width: 600, active: false }));
  notice.blocksTouches = true;
  const hint = pin(notice, label('strong', '', { name: 'Hint', width: 560, height: 48 }), {
    top: 22,
    centerX: 0,
  });
  const again = button('primary', { name: 'Retry', text: { key: 'dungeon_retry' } });
  const retry = pin(notice, again, { bottom: 24, centerX: 0 });
  // DungeonView looks this component up on the same node in onCreate, so it has to be there by
  // then.
  root.addComponent(PageLayout);
  const parts = { title, cards, placeholders, scroll, content: content!, hint, retry, notice };
  root.addComponent(DungeonView, parts);
  return root;
}

function dungeonCard(name: string, shown: ArtName): DungeonCard {
  const node = plate('card-dungeon', { name, ...CARD });
  put(node, picture(art(shown), { name: 'Art', width: 676, height: 240 }), 12, 10);
  const reward = put(node, itemCell(124, { name: 'Reward' }), 68, 22);
  const shade = put(
    node,
    colorField(colors.night, { name: 'LockShade', width: 676, height: 240, opacity: 150 }),
    12,
    10,
  );
  const lock = lockPicture();
  // Centred on the reward cell: that one is 124 wide and starts at 68 and 22, which puts its
  // middle at 130 and 84.
  put(node, lock, 130 - lock.width / 2, 84 - lock.height / 2);

  const title = put(
    node,
    label('heading', '', { name: 'Title', width: 226, height: 46, align: 'left', size: 36 }),
    262,
    16,
  );
  const words = { width: 226, align: 'left', vertical: 'top' } as const;
  const description = label('caption', '', {
    ...words,
    name: 'Description',
    height: 68,
    wrap: true,
    color: colors.text,
  });
  put(node, description, 262, 66);
  // Shares its place with the description; the view hides one when it shows the other.
  const status = put(node, richLabel('strong', '', { ...words, name: 'Status', color: '#70829E' }), 262, 72);

  const previous = put(node, iconButton('arrow-right', { name: 'Previous', width: 74 }), 256, 164);
  // The same arrow picture serves both directions. Just the content is mirrored, not the button
  // node.
  previous.child('Content')!.scaleX = -1;
  // Reaches 8 under or over both arrows: the left one ends at 330 while this begins at 322, and it
  // ends at 422 while the right one begins at 414.
  const well = put(node, panel('inner', { name: 'Well', width: 100, height: 60 }), 322, 172);
  const difficulty = well.addChild(
    label('strong', '', { name: 'Difficulty', width: 96, height: 56, color: colors.textTitle }),
  );
  const next = put(node, iconButton('arrow-right', { name: 'Next', width: 74 }), 414, 164);

  const attempts = put(node, new Node('AttemptsRow', { width: 186, height: 34 }), 498, 18).addChild(
    richLabel('label', '', { name: 'Attempts', width: 186, color: colors.textBright }),
  );
  const way = { width: 186, height: 92, text: ' ' } as const;
  const challenge = put(node, button('primary', { ...way, name: 'Challenge', size: 32 }), 498, 54);
  const free = { ...way, name: 'Advertisement', icon: 'ad', iconSize: 36, gap: 6, size: 26 } as const;
  // Lies exactly on the challenge button, so the two must not be active together.
  const advertisement = put(node, button('free', free), 498, 54);

  const face = new Node('Face', { width: 186, height: 78 });
  const sweepTitle = label(
    'button',
    { key: 'dungeon_sweep' },
    { name: 'Title', width: 180, height: 40, size: 26 },
  );
  put(face, sweepTitle, 3, 3);
  // The order of the children is the reading order: icon, name, count. Without a single cost item
  // the view hides icon and count and puts the whole price into the middle label.
  const costRow = put(face, row({ name: 'Price', width: 186, height: 36, gap: -4 }), 0, 40);
  const costIcon = costRow.addChild(itemCell(44, { name: 'CostIcon' }));
  const cost = costRow.addChild(label('label', '', { name: 'Cost', size: 20 }));
  const costCount = costRow.addChild(label('label', '', { name: 'CostCount' }));
  const sweep = put(node, button('small', { name: 'Sweep', width: 186, height: 88, more: [face] }), 498, 154);

  return {
    node,
    reward,
    title,
    description,
    difficulty,
    attempts,
    previous,
    next,
    challenge,
    advertisement,
    sweep,
    sweepTitle,
    costRow,
    costIcon,
    cost,
    costCount,
    status,
    locks: [shade, lock],
  };
}

/**
 * A card without a type or a state. It is left out of DungeonCard, and the view just places and
 * scales it.
 */
function placeholder(): Node {
  const node = plate('card-dungeon-soon', { name: 'Soon', ...CARD });
  put(node, picture(art('dungeon-soon'), { name: 'Art', width: 676, height: 240, opacity: 230 }), 12, 10);
  const band = put(node, plate('toast', { name: 'Band', width: 500, height: 68 }), 100, 98);
  const words = { width: 480, height: 62, size: 34, color: colors.textSoft };
  band.addChild(label('heading', { key: 'dungeon_coming_soon' }, words));
  return node;
}
