/*
 * Builds the talent page: the grid of cards, the strip of advanced talents with its buttons, and
 * the controls for drawing. prepare reads the tables ahead and gives the number of talents, the
 * kind of number that talentPage takes to tell the view how many cards to expect. The nodes carry
 * no behaviour of their own here; TalentView gets them as fields, attaches the clicks and fills in
 * the texts.
 */
import { prepareTables } from '../../core/tableReader';
import { Node } from '../../engine';
import { ClipMask, ScrollView } from '../../engine/ui';
import {
  art,
  button,
  iconButton,
  iconPicture,
  label,
  panel,
  picture,
  put,
  row,
  scroller,
} from '../../ui/kit';
import { CampPageLayout } from '../camp/campLayout';
import { campNotice } from '../camp/campNotice';
import { AdvancedStrip } from './advancedStrip';
import { progressTrack } from './milestone';
import { priceButton } from './priceButton';
import { loadTalentTables } from './state/talentTables';
import { TalentView } from './talentView';

/** Gives how many talents there are. */
export const prepare = () =>
  prepareTables(async (tables) => (await loadTalentTables(tables)).definitions.length);

/**
 * A null count becomes 0 expected cards. The page still works then, because the view adds missing
 * cards when it shows the cells.
 */
export default function talentPage(talents: number | null): Node {
  const root = new Node('TalentUI', { width: 720, height: 1602 });
  const layout = root.addComponent(CampPageLayout);

  const grid = scroller('Grid', 720, 812);
  // Down to the strip, below which the cards disappear.
  layout.add(grid.node, { top: 250, bottom: 540 });

  const advanced = panel('plate', { name: 'Advanced', width: 692, height: 238 });
  const strip = advancedStrip(advanced);
  const previous = put(advanced, iconButton('arrow-right', { name: 'Previous' }), 10, 8);
  const next = put(advanced, iconButton('arrow-right', { name: 'Next' }), 606, 8);
  // Both buttons use the arrow to the right; the negative scale mirrors this one to the left.
  previous.scaleX = -1;
  const learned = put(advanced, row({ name: 'Learned', width: 150, height: 66 }), 98, 10);
  learned.addChild(iconPicture('check', 32));
  learned.addChild(label('strong', { key: 'talent_learned' }));
  // Hidden until the strip reports that learned milestones are in sight.
  learned.active = false;
  // Kept in a variable because it shares the name "Label" with the node that is looked up under
  // "Content" for the price. This one takes the words, the other the number of gems.
  const purchaseLabel = label('button', '', { name: 'Label', size: 24 });
  const purchase = put(
    advanced,
    button('small', {
      name: 'Purchase',
      width: 338,
      icon: 'gem',
      iconSize: 38,
      text: '',
      size: 26,
      more: [purchaseLabel],
    }),
    258,
    8,
  );
  layout.add(advanced, { bottom: 306 });

  // The guide finds "Controls/Single".
  const controls = new Node('Controls', { width: 720, height: 124 });
  const single = priceButton('secondary', 'Single', { key: 'talent_learn_one' });
  const five = priceButton('primary', 'Five', { key: 'talent_learn_five' });
  put(controls, single.node, 20, 10);
  put(controls, five.node, 436, 10);
  // Centred between the two buttons: (720 - 124) / 2 = 298.
  const badge = put(controls, picture(art('draw-level'), { name: 'Level', width: 124, height: 124 }), 298, 0);
  const level = put(badge, label('heading', '', { width: 96, height: 50, size: 29 }), 14, 38);
  layout.add(controls, { bottom: 170 });
  const notice = campNotice({ refresh: 'talent_refresh', pending: 'talent_pending' });
  layout.add(notice.node, { top: 480 });

  // Comes last, since it needs the finished nodes. The names "Content" and "Label" must match what
  // the button builds, or the lookup has no node to give.
  root.addComponent(TalentView, {
    expectedCards: talents ?? 0,
    grid,
    strip,
    previous,
    next,
    learned,
    purchase,
    purchaseCost: purchase.child('Content')!.child('Label')!,
    purchaseLabel,
    single,
    five,
    level,
    notice,
  });
  return root;
}

/**
 * Builds the scrolling part: a clipped viewport, the content that moves in it, and the progress
 * line. The line is a child of the content, so it scrolls along with it.
 */
function advancedStrip(parent: Node): AdvancedStrip {
  const viewport = put(parent, new Node('Viewport', { width: 660, height: 154 }), 16, 70);
  viewport.addComponent(ClipMask);
  // With the anchor on the left edge, a change of width extends the content to the right and
  // leaves its beginning in place.
  const content = viewport.addChild(new Node('Content', { width: 660, height: 154, anchorX: 0 }));
  const line = content.addChild(progressTrack(660));
  line.set({ y: -51 });
  const scroll = viewport.addComponent(ScrollView, { content, horizontal: true, vertical: false });
  return viewport.addComponent(AdvancedStrip, { scroll, line, lineFill: line.child('Fill')! });
}
