/*
 * Builds the card of one piece from a finished EquipmentDetailCard. The stats and the section list
 * are built first, since their heights decide how high the card is. Header, stats, power row,
 * scrolling sections, worn label and buttons are then placed from the top or the bottom edge. Many
 * offsets repeat the sizes of other parts, so a changed height has to be carried into the sums in
 * equipmentCard and statList. Clicks leave through the `act` callbacks with an action or item id.
 */
import { clamp } from '../../base/clamp';
import { Node } from '../../engine';
import { ClipMask, ScrollView } from '../../engine/ui';
import {
  button,
  colors,
  fitWidth,
  iconPicture,
  label,
  line,
  lockPicture,
  panel,
  picture,
  piece,
  put,
  qualities,
  qualityOf,
  row,
  setAvailable,
} from '../../ui/kit';
import { QBButton } from '../../ui/widgets/qbButton';
import type { ComparisonMark } from '../state/comparison';
import type { EquipmentDetailCard, EquipmentSection, EquipmentStat } from './detailCard';
import { equipmentCell, UNMARKED } from './equipmentCell';
import type { EquipmentPanelAction, PanelActionId } from './pageState';

export const CARD_WIDTH = 338;
const LEAST_HEIGHT = 440;
const LEFT = 26;
/**
 * 338 less 26 on either side leaves 286 for the content.
 */
const INNER = CARD_WIDTH - 2 * LEFT;
/** Height of the tools below a card, with the room above them. */
export const TOOLS_HEIGHT = 94;

export interface CardOptions {
  readonly detail: EquipmentDetailCard;
  readonly actions: readonly EquipmentPanelAction[];
  readonly status: string;
  readonly canToggleLock: boolean;
  readonly mostHeight: number;
  readonly act: {
    readonly perform: (action: PanelActionId) => void;
    readonly toggleLock: (id: string) => void;
  };
}

/** Places parts below one another. */
class Column {
  constructor(
    private readonly parent: Node,
    public y: number,
  ) {}

  /**
   * The gap goes below the part and counts towards `y` even after the last one, so a height worked
   * out beforehand must include it.
   */
  add(part: Node, left = LEFT, gap = 0): Node {
    put(this.parent, part, left, this.y);
    this.y += part.height + gap;
    return part;
  }
}

/** All about one piece; as high as its words need, which scroll where there is not enough room. */
export function equipmentCard(options: CardOptions): Node {
  const { detail, actions, mostHeight } = options;
  const { item, sections, wornLabel } = detail;
  const quality = qualityOf(item.quality);
  const body = sectionList(sections);
  const stats = statList(detail);
  // 144 is the header, and 64 is the gap of 10 below the stats plus the power row of 54.
  const headHeight = 144 + stats.height + 64;
  // Room kept free at the bottom: buttons need 118, a plain margin 24, and the worn label 48 more.
  const footHeight = (actions.length > 0 ? 118 : 24) + (wornLabel ? 48 : 0);
  // One large stat gives a head of 296; with sections of 100 and buttons the card wants 296 + 100
  // + 118 + 20 = 534. If mostHeight is 500 it gets 500, and the sections scroll in the remaining
  // 66. The inner maximum keeps the upper bound from falling below the lower one when mostHeight
  // is under 440.
  const height = clamp(
    headHeight + body.height + footHeight + 20,
    LEAST_HEIGHT,
    Math.max(LEAST_HEIGHT, mostHeight),
  );

  const card = panelOf(quality, height);
  card.blocksTouches = true;
  addHeader(card, options);
  const column = new Column(card, 144);
  // The stats node is as wide as the card and indents its own rows, hence the left edge of 0.
  column.add(stats, 0, 10);
  column.add(powerRow(detail), 20);
  // Takes what head and foot leave over, which is exactly the body's height when the clamp changed
  // nothing.
  const scroll = put(card, scrolled(body, height - headHeight - footHeight - 20), LEFT, headHeight + 20);
  scroll.name = 'Sections';
  if (wornLabel) {
    const worn = label('strong', wornLabel, { width: INNER, height: 50, color: colors.textTitle });
    // With buttons the label spans from 162 to 112 above the bottom edge, just clear of the
    // buttons, whose top is at 110.
    put(card, worn, LEFT, height - (actions.length > 0 ? 162 : 68));
  }
  addActions(card, options);
  return card;
}

const panelOf = (quality: ReturnType<typeof qualityOf>, height: number) =>
  picture(piece(`detail-frame-${quality}`), { name: 'Card', width: CARD_WIDTH, height });

function addHeader(card: Node, { detail, canToggleLock, status, act }: CardOptions): void {
  const { item, title, subtitle, enhancement } = detail;
  const color = qualities[qualityOf(item.quality)];
  const cell = equipmentCell(100, {}, 'Icon');
  // The enhancement is blanked here because the title row beside the icon already shows it.
  cell.show({ item, title, count: '', enhancement: '' }, item.slot, UNMARKED);
  put(card, cell.node, 20, 20);
  const name = row({ name: 'Title', width: 196, height: 42, gap: 6, justify: 'start' });
  const words = name.addChild(label('item', title, { height: 42, color }));
  // The title is fitted to the room left in the row of 196: with an enhancement, 146 leaves 50 for
  // the gap of 6 and the enhancement itself.
  fitWidth(words, enhancement ? 146 : 194);
  name.addChild(label('item', enhancement, { height: 42 }));
  put(card, name, 130, 20);
  put(card, label('label', subtitle, { width: 150, height: 32, align: 'left', color }), 130, 64);
  put(card, label('caption', status, { name: 'Status', width: 146, height: 28, align: 'left' }), 130, 96);
  const lock = put(card, new Node('Lock', { width: 74, height: 74 }), 256, 60);
  lock.addChild(lockPicture(!item.locked)).setScale(0.76);
  lock.addComponent(QBButton);
  lock.on('click', () => act.toggleLock(item.id));
  if (!canToggleLock) lock.opacity = 140;
}

/** Weapons and jewels show what counts in large figures. */
function statList({ kind, stats, notes }: EquipmentDetailCard): Node {
  const large = kind === 'weapon' || kind === 'accessory';
  // Has to agree with the heights of largeStat, plainStat and the notes, because the node is sized
  // before its rows exist. Two large stats and one note give 2 * 88 + 32 = 208.
  const height = stats.length * (large ? 88 : 44) + notes.length * 32;
  const list = new Node('Stats', { width: CARD_WIDTH, height });
  const column = new Column(list, 0);
  for (const stat of stats) column.add(large ? largeStat(stat) : plainStat(stat));
  for (const { text: words, color } of notes) {
    const note = { width: INNER + 12, height: 32, align: 'left', color } as const;
    column.add(label('caption', words, note), LEFT - 8);
  }
  return list;
}

function largeStat({ label: words, value, color, change }: EquipmentStat): Node {
  const box = new Node('Stat', { width: INNER, height: 88 });
  put(box, label('strong', words, { width: INNER, height: 34, align: 'left', color }), 0, 0);
  const figures = row({ width: INNER, height: 52, gap: 10, justify: 'start' });
  // A mark takes 32 and the row's gap 10, so the figure gives up 42 when there is one.
  fitWidth(figures.addChild(label('figure', value, { height: 52 })), INNER - (change ? 42 : 0));
  addMark(figures, change, 32);
  put(box, figures, 0, 34);
  return box;
}

function plainStat({ label: words, value, color, change }: EquipmentStat): Node {
  const box = row({ name: 'Stat', width: INNER, height: 44, gap: 10, justify: 'start' });
  box.addChild(label('strong', words, { height: 44, color }));
  box.addChild(label('strong', value, { height: 44, size: 30, color: colors.textTitle }));
  addMark(box, change, 28);
  return box;
}

function addMark(parent: Node, change: ComparisonMark, size: number): void {
  if (change) parent.addChild(iconPicture(change, size, { name: 'Change' }));
}

function powerRow({ fight, fightChange }: EquipmentDetailCard): Node {
  const ground = panel('inner', { name: 'Power', width: 298, height: 54 });
  const words = { key: 'equipment_detail_power' } as const;
  put(ground, label('caption', words, { width: 96, height: 52, align: 'left' }), 16, 0);
  const value = { name: 'Value', width: 140, height: 52, align: 'left', color: colors.textTitle } as const;
  put(ground, label('number', fight, value), 108, 0);
  if (fightChange) put(ground, iconPicture(fightChange, 28, { name: 'Change' }), 256, 13);
  return ground;
}

function sectionList(sections: readonly EquipmentSection[]): Node {
  // Parts are collected with their gaps first, because the node needs its total height before
  // Column can place them.
  const parts: [part: Node, gap: number][] = [];
  for (const { title, rows } of sections) {
    // Nothing has been collected before the first section, so the line separates sections and does
    // not open the list.
    if (parts.length > 0) parts.push([line(INNER, colors.raised), 10]);
    if (title) {
      const heading = { width: INNER, height: 40, align: 'left', color: colors.textTitle } as const;
      parts.push([label('strong', title, heading), 4]);
    }
    for (const { text: words, color, change } of rows) {
      // The mark is 22 wide with 8 of space before it. Narrowing the label makes long text wrap
      // before it reaches the mark.
      const size = { width: INNER - (change ? 30 : 0), wrap: true, align: 'left', color } as const;
      const effect = label('caption', words, size);
      // The label's height depends on how its words wrap, so the box is made after it and copies
      // that height.
      const box = new Node('Effect', { width: INNER, height: effect.height });
      put(box, effect, 0, 0);
      if (change) put(box, iconPicture(change, 22, { name: 'Change' }), INNER - 22, 4);
      parts.push([box, 12]);
    }
  }
  const height = parts.reduce((sum, [part, gap]) => sum + part.height + gap, 0);
  const list = new Node('Content', { width: INNER, height, anchorY: 1 });
  const column = new Column(list, 0);
  for (const [part, gap] of parts) column.add(part, 0, gap);
  return list;
}

function scrolled(content: Node, height: number): Node {
  const scroll = new Node('Scroll', { width: INNER, height });
  // The content is anchored at its top edge, which is put at the top of the scroll node, so the
  // first section is what shows at the start.
  scroll.addChild(content).y = height / 2;
  // Content shorter than the window is stretched to fill it. This comes after sectionList has
  // placed its parts.
  content.height = Math.max(content.height, height);
  scroll.addComponent(ClipMask);
  scroll.addComponent(ScrollView, { content });
  return scroll;
}

function addActions(card: Node, { actions, act }: CardOptions): void {
  for (const [at, { id, label: words, enabled }] of actions.entries()) {
    const wears = id === 'wear';
    const node = button(wears ? 'primary' : 'secondary', {
      name: `EquipmentAction${at}`,
      width: 148,
      height: 88,
      text: words,
      onClick: () => act.perform(id),
    });
    setAvailable(node, enabled);
    // A single button is centered at (338 - 148) / 2 = 95. Two stand at 16 and 174, which leaves
    // 16 at the right edge; a third would not fit.
    const left = actions.length === 1 ? (CARD_WIDTH - 148) / 2 : 16 + at * 158;
    put(card, node, left, card.height - 110);
  }
}
