/*
 * Builds the popup for a draw, with the cards above, the tray of dice and the reroll line below
 * them, then the gain beside the draw level and the button that confirms. `prepare` loads the
 * effects, while the building itself waits for nothing. Children added later lie in front, so the
 * order of the calls matters. At the end the pieces go to the motion as `parts`, and the motion
 * goes to the view, which fills in texts and horizontal places.
 */
import { Node } from '../../../engine';
import {
  art,
  button,
  colors,
  iconPicture,
  label,
  panel,
  picture,
  plate,
  put,
  row,
  textOf,
  windowPanel,
} from '../../../ui/kit';
import { ViewType } from '../../../ui/views/viewTypes';
import { PageLayout } from '../../../ui/widgets/pageLayout';
import { talentCard } from '../talentCard';
import { loadDrawEffects } from './drawEffects';
import { talentDie } from './talentDie';
import { TalentDrawMotion } from './talentDrawMotion';
import { TalentDrawView } from './talentDrawView';

export const prepare = loadDrawEffects;

/**
 * Slots for the largest draw; the view hides those that a smaller one leaves over.
 */
const FIVE = [1, 2, 3, 4, 5];
/** Of the window with its title and the room around it. */
const EXTENT = 1060;

export default function talentDraw(): Node {
  const root = new Node('TalentDrawUI', { width: 720, height: 1602 });
  const ground = root.addChild(
    windowPanel({ width: 692, height: 1008, title: { key: 'talent_draw_title' } }),
  );
  const layout = root.addComponent(PageLayout);
  layout.onFit = ({ virtualHeight }) => {
    // Keeps 20 free above and below. A height of 1000 gives 960 / 1060, about 0.91, and leaves
    // nothing for lowering; 1300 keeps the full size and lowers the window by 100.
    const scale = Math.min(1, (virtualHeight - 40) / EXTENT);
    // Lower than the middle, as far as there is room: the page above stays in sight.
    const lower = Math.min(200, Math.max(0, virtualHeight / 2 - (EXTENT / 2) * scale - 20));
    ground.set({ scale, y: -lower });
  };

  put(ground, panel('inner', { name: 'Niche', width: 644, height: 214 }), 24, 64);
  put(ground, picture(art('lamp-glow'), { name: 'Light', width: 360, height: 360, opacity: 180 }), 166, -9);
  put(ground, picture(art('dice-tray'), { name: 'Tray', width: 644, height: 208 }), 24, 292);
  const diceGlow = ground.addChild(
    picture(art('lamp-glow'), { name: 'DiceGlow', width: 170, height: 620, angle: 90, y: 108, opacity: 110 }),
  );
  const dice = FIVE.map(talentDie);
  // The shadows go in before the first die, so that no shadow falls over a neighbouring die.
  for (const { shadow } of dice) ground.addChild(shadow).y = 69;
  for (const [index, { node }] of dice.entries()) {
    node.name = `Die${index + 1}`;
    ground.addChild(node).y = 115;
  }

  const rerolls = put(ground, row({ name: 'Rerolls', width: 600, height: 44, gap: 10 }), 46, 506);
  rerolls.addChild(iconPicture('refresh', 34));
  rerolls.addChild(label('body', { key: 'talent_reroll_hint' }, { color: colors.textSoft }));
  const remaining = rerolls.addChild(label('strong', '', { name: 'Remaining' }));

  put(ground, plate('divider', { width: 150 }), 36, 592);
  // The mirrored twin of the left divider: 506 + 150 ends 36 before the right edge of 692, just as
  // the other begins 36 after the left one.
  put(ground, plate('divider', { width: 150 }), 506, 592).scaleX = -1;
  const combination = label('heading', '', {
    name: 'Combination',
    width: 340,
    height: 60,
    size: 38,
    color: colors.textHit,
  });
  put(ground, combination, 176, 574);
  const gain = put(
    ground,
    label('hit', '', { name: 'Gain', width: 200, height: 84, size: 52, color: colors.good }),
    82,
    702,
  );
  const arrow = put(ground, iconPicture('arrow-right', 60), 290, 714);
  put(
    ground,
    picture(art('lamp-glow'), { name: 'LevelLight', width: 260, height: 260, opacity: 190 }),
    366,
    608,
  );
  const badge = put(ground, picture(art('draw-level'), { name: 'Level', width: 176, height: 176 }), 408, 646);
  const level = put(
    badge,
    label('figure', '', { width: 136, height: 66, size: 46, color: colors.textTitle }),
    20,
    61,
  );
  textOf(level)!.outlineWidth = 3;

  const confirm = button('primary', {
    name: 'Confirm',
    text: { key: 'talent_finish' },
    width: 340,
    height: 112,
    size: 38,
  });
  put(ground, confirm, 176, 862);

  // In front of everything, so that nothing hides what turns over or flies.
  const cards = FIVE.map(talentCard);
  for (const [index, { node }] of cards.entries()) {
    node.name = `Card${index + 1}`;
    ground.addChild(node).y = 333;
  }

  // The badge is not among the results: it shows the level from the beginning and counts up, while
  // the results wait for the dice.
  const parts = { panel: ground, cards, dice, badge, results: [gain, arrow, combination] };
  // Comes before the view, which is handed this component and reads its `parts` in `onCreate`.
  const motion = root.addComponent(TalentDrawMotion, { parts });
  root.addComponent(TalentDrawView, {
    type: ViewType.POPUP,
    _isMaskClickable: true,
    motion,
    diceGlow,
    gain,
    combination,
    remaining,
    confirm,
  });
  return root;
}
