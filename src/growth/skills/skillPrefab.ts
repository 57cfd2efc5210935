/*
 * Builds the skill page: a header with points and presets, the panel with the tree, the panel of
 * passives, and a notice over them. prepare runs beforehand and loads what the page needs, and its
 * result is passed to skillPage. There SkillTreeDrawing receives both scrollers and that bare
 * tree, and SkillView gets the drawing together with the header's parts, the reset button and the
 * notice.
 */
import { prepareTables } from '../../core/tableReader';
import { Node } from '../../engine';
import { ClipMask } from '../../engine/ui';
import { SKILL_PAGE_IDS } from '../../player/skillInventory';
import {
  art,
  button,
  choice,
  colors,
  heading,
  label,
  listFade,
  panel,
  picture,
  pin,
  put,
  row,
  scroller,
} from '../../ui/kit';
import { keepIcons } from '../../ui/widgets/commonIcon';
import { CampPageLayout } from '../camp/campLayout';
import { campNotice } from '../camp/campNotice';
import type { SkillSectionState } from './skillPageState';
import { skillSections } from './skillSections';
import { SkillTreeDrawing } from './skillTreeDrawing';
import { SkillView } from './skillView';
import { EMPTY_SKILLS } from './state/skillContracts';
import { loadSkillTree } from './state/skillTree';

/** Gives the tree of a player who has learned nothing. */
export async function prepare(): Promise<readonly SkillSectionState[] | null> {
  // Sections and icons load side by side, and a failure of either makes the whole call fail. Only
  // the sections are handed on.
  const [bareTree] = await Promise.all([
    prepareTables(async (tables) =>
      skillSections({ ...EMPTY_SKILLS, definitions: await loadSkillTree(tables) }, false),
    ),
    keepIcons('icon/skill'),
  ]);
  return bareTree;
}

/**
 * Leaves 14 at each side of a screen of 720; the scrollers of 680 stand 6 further in.
 */
const WIDTH = 692;

export default function skillPage(bareTree: readonly SkillSectionState[] | null): Node {
  const root = new Node('SkillUI', { width: 720, height: 1602 });
  const layout = root.addComponent(CampPageLayout);

  const header = new Node('Header', { width: 720, height: 78 });
  put(header, label('caption', { key: 'skill_points' }, { width: 140, height: 30, align: 'left' }), 28, 0);
  const figures = put(header, row({ width: 236, height: 50, gap: 10, justify: 'start' }), 28, 28);
  const points = figures.addChild(label('figure', '', { name: 'Points', color: colors.textTitle }));
  const spent = figures.addChild(label('caption', '', { name: 'Spent' }));
  // Buttons of 138 at steps of 146 leave gaps of 8: the first stands at 270, the second at 416.
  const presets = SKILL_PAGE_IDS.map((id, index) =>
    put(header, choice('', { name: `Page${id}`, width: 138 }), 270 + 146 * index, 4),
  );

  const active = panel('plate', { name: 'ActivePanel', width: WIDTH, height: 784 });
  pin(active, heading({ key: 'skill_kind_active' }, 600), { centerX: 0, top: 6 });
  const tree = scroller('Tree', 680, 716);
  // Added before the scroller so that it lies behind the skills; the fade comes after it and
  // covers the list's lower end. Ground and scroller share the same top and bottom and so stay in
  // line when the panel changes its height.
  pin(active, treeGround(), { left: 6, right: 6, top: 54, bottom: 14 });
  pin(active, tree.node, { centerX: 0, top: 54, bottom: 14 });
  pin(active, listFade(680), { centerX: 0, bottom: 10 });

  const passive = panel('plate', { name: 'PassivePanel', width: WIDTH, height: 302 });
  const passives = scroller('Passives', 680, 234);
  put(passive, passives.node, 6, 61);
  const title = label(
    'heading',
    { key: 'skill_passives' },
    { name: 'Title', width: 200, height: 50, align: 'left' },
  );
  put(passive, title, 30, 12);
  const resetPassives = button('small', {
    name: 'ResetAll',
    text: { key: 'skill_reset_all' },
    width: 144,
    size: 25,
  });
  put(passive, resetPassives, 532, 4);

  // Held at both edges, this panel takes up the change in height: 1602 - 342 - 476 = 784 on a full
  // screen. The passives keep their 302 and end 468 above the bottom, which leaves a gap of 8.
  layout.add(active, { top: 342, bottom: 476 });
  layout.add(passive, { bottom: 166 });
  layout.add(header, { top: 252 });
  const notice = campNotice({ refresh: 'skill_refresh', pending: 'skill_pending' });
  // Added after the panels, because it has to lie over them.
  layout.add(notice.node, { top: 520 });

  // Without a prepared tree the drawing simply expects no sections.
  const drawing = root.addComponent(SkillTreeDrawing, { tree, passives, expected: bareTree ?? [] });
  // Needs the finished drawing, so the order of these two lines matters.
  root.addComponent(SkillView, { points, spent, presets, resetPassives, notice, drawing });
  return root;
}

/** The relief behind the tree. It covers the ground whole, whatever the height. */
function treeGround(): Node {
  const node = new Node('ArtClip', { width: 680, height: 716 });
  // The relief keeps its proportions and may stick out on one side; the mask cuts that off.
  node.addComponent(ClipMask);
  const relief = node.addChild(picture(art('slab'), { name: 'Illustration' }));
  // The larger ratio covers both directions: a picture of 400 by 400 on 680 by 716 would be scaled
  // by 1.79, not 1.7, which would leave a strip bare.
  node.on('size-changed', () =>
    relief.setScale(Math.max(node.width / relief.width, node.height / relief.height)),
  );
  return node;
}
