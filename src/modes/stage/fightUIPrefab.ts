/*
 * Builds the node tree of the stage page and hands its parts to the view. Everything about the
 * stage itself goes into one content node that the view can scale as a whole, while the background
 * and the two button columns hang on the root. Labels start empty and red dots without queries
 * wherever the view fills them from its state. Many nodes are reached by name, so a name changed
 * here must also change in the view.
 */
import { RedDotType } from '../../core/redDots';
import type { TextKey } from '../../core/text/builtInTexts';
import { Node } from '../../engine';
import { frame } from '../../engine/assets';
import { Skeleton } from '../../engine/spine';
import { Sprite } from '../../engine/ui';
import type { MainFeature } from '../../shell/mainTabs';
import {
  art,
  button,
  colors,
  helpButton,
  type IconName,
  icon,
  iconButton,
  iconPicture,
  label,
  lockPicture,
  panel,
  picture,
  piece,
  pin,
  plainButton,
  put,
  redDot,
  row,
} from '../../ui/kit';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { QBButton } from '../../ui/widgets/qbButton';
import { FightUIView } from './fightUIView';
import { CONTENT } from './stageRanks';

/** The icon has the name of the feature. */
type Entry = readonly [
  name: string,
  feature: MainFeature & IconName,
  title: TextKey,
  dots?: readonly RedDotType[],
];

/**
 * Listed from top to bottom as they appear. An entry without dot types gets no red dot.
 */
const LEFT: readonly Entry[] = [
  ['Settings', 'settings', 'stage_settings'],
  ['Mail', 'mail', 'stage_mail', [RedDotType.Mail]],
  ['Announcement', 'announcement', 'stage_announcement'],
];
const RIGHT: readonly Entry[] = [
  ['SevenDay', 'seven-day', 'stage_seven_day', [RedDotType.SevenDaySign]],
  [
    'BattlePass',
    'battle-pass',
    'activity_pass_title',
    [
      RedDotType.BattlePass,
      RedDotType.BattlePassReward,
      RedDotType.BattlePassDailyTask,
      RedDotType.BattlePassWeeklyTask,
    ],
  ],
  ['AdReward', 'ad-reward', 'stage_ad_reward'],
];

export default function fightUI(): Node {
  const root = new Node('FightUI', { width: 720, height: 1602 });
  // Swipes begin anywhere on the page.
  root.blocksTouches = true;
  const place = picture(frame('ui', 'places/stage'), { name: 'Background', width: 720, height: 1602 });
  pin(root, place, { top: -114, centerX: 0 });
  // The room between the upper and lower bars: on a page 1602 high it is 1602 - 150 - 132 = 1320.
  const viewport = pin(root, new Node('StageViewport'), { top: 150, bottom: 132, left: 0, right: 0 });
  // Counted from its foot: short screens lose room above the boss.
  const content = pin(viewport, new Node('StageContent', { ...CONTENT, anchorY: 0 }), {
    centerX: 0,
    centerY: 0,
  });
  const boss = addBoss(content);
  const heading = label('title', '', { name: 'Heading', width: 340, height: 66, size: 58 });
  pin(content, heading, { top: 4, centerX: 0 });
  const hint = label('label', '', { name: 'HomeHint', width: 420, height: 30, color: colors.textSoft });
  pin(content, hint, { top: 70, centerX: 0 });
  pin(content, helpButton(), { top: 4, left: 530 });
  addChests(content);
  addSteps(content);
  const start = addStart(content);
  const sweep = addSweep(content);
  const unlockCondition = addLock(content);
  // Filled by both calls of functions below, so it is complete only after the right column has
  // been built.
  const features = new Map<Node, MainFeature>();
  const left = pin(root, functions('LeftFunctions', LEFT, features), { left: 12, top: 172 });
  const right = pin(root, functions('RightFunctions', RIGHT, features), { right: 12, top: 172 });
  // Has to be on the root before the view is created, which looks it up there and sets its onFit.
  root.addComponent(PageLayout);
  // The objects from addStart and addSweep use the names of the view's fields as keys, which is
  // why they can be spread in here.
  root.addComponent(FightUIView, {
    stageViewport: viewport,
    stageContent: content,
    functionColumns: [left, right],
    features,
    stageHeading: heading,
    homeHint: hint,
    unlockCondition,
    stageIsland: place.getComponent(Sprite)!,
    bossPreview: boss,
    ...start,
    ...sweep,
    chestClosedFrame: icon('chest'),
    chestClaimedFrame: icon('chest-claimed'),
  });
  return root;
}

function functions(name: string, entries: readonly Entry[], features: Map<Node, MainFeature>): Node {
  // The height follows the number of entries, 124 for each: three make 372, with the last button
  // at 248.
  const column = new Node(name, { width: 96, height: 124 * entries.length });
  for (const [at, [entry, feature, title, dots]] of entries.entries()) {
    const node = put(column, plainButton(feature, { name: entry, text: { key: title } }), 0, 124 * at);
    // The view learns from this map what a click on the node opens; the node's name plays no part
    // in that.
    features.set(node, feature);
    if (dots) redDot(node, dots, 12);
  }
  return column;
}

/**
 * Glow and boss share one axis: the glow begins at 70 and is 580 wide, so its middle is 70 + 290 =
 * 360, where the boss stands. Only the skeleton is returned; the view finds the glow and the stamp
 * by name.
 */
function addBoss(content: Node): Skeleton {
  put(
    content,
    picture(art('lamp-glow'), { name: 'IslandGlow', width: 580, height: 580, opacity: 127 }),
    70,
    240,
  );
  // Its feet.
  const boss = put(content, new Node('Boss'), 360, 726);
  put(content, iconPicture('passed', 92, { name: 'PassedStamp', angle: 12 }), 502, 616);
  return boss.addComponent(Skeleton);
}

function addSteps(content: Node): void {
  const step = (name: string, shown: IconName, left: number, top: number, back: boolean) => {
    const node = put(content, iconButton(shown, { name }), left, top);
    // Only the picture inside is mirrored to point back. Turning the whole button would mirror its
    // chest sign too.
    if (back) node.child('Content')!.scaleX = -1;
    // No queries yet: the view binds those of the stages on this side each time it draws the page.
    redDot(node, [], 12, chestSign(back));
  };
  step('PreviousStage', 'arrow-right', 10, 566, true);
  step('NextStage', 'arrow-right', 634, 566, false);
  step('PreviousDifficulty', 'arrow-right-ten', 10, 658, true);
  step('NextDifficulty', 'arrow-right-ten', 634, 658, false);
}

/** Won chests wait on the stages to which the button leads. It hangs over the edge that is farther inside. */
function chestSign(back: boolean): Node {
  const chest = iconPicture('chest', 48, { height: 42, x: back ? 10 : -62, y: -2 });
  put(chest, picture(piece('badge-dot')), 28, -14);
  return chest;
}

function addChests(content: Node): void {
  put(content, panel('plate', { name: 'ChestGround', width: 656, height: 200 }), 32, 752);
  // The names must match the view's chest list. Null marks the chest whose condition is the
  // victory itself, drawn as a small stamp instead of a text.
  const chests: [string, TextKey | null][] = [
    ['Reward0', null],
    ['Reward40', 'stage_reward_40'],
    ['Reward80', 'stage_reward_80'],
  ];
  for (const [at, [name, condition]] of chests.entries()) {
    // The chests begin at 46, 260 and 474. Each is 200 wide, which leaves 14 between them and 14
    // to either edge of the plate, which runs from 32 to 688.
    const chest = put(content, new Node(name, { width: 200, height: 180 }), 46 + 214 * at, 762);
    // Centred behind the chest picture: -20 + 120 = 100 across and -52 + 120 = 68 down, the same
    // point as 44 + 56 and 19 + 49.
    put(chest, picture(art('lamp-glow'), { name: 'Glow', width: 240, height: 240 }), -20, -52);
    put(chest, iconPicture('chest', 112, { height: 98 }), 44, 19);
    put(chest, label('label', '', { name: 'ClaimState', width: 140, height: 30 }), 30, 118);
    if (condition) put(chest, label('caption', { key: condition }, { width: 160, height: 30 }), 20, 146);
    else put(chest, iconPicture('passed', 32, { name: 'Condition' }), 84, 146);
    redDot(chest, [], 36).name = 'Notification';
    // Makes the whole chest one button. It also keeps swipes from starting here, since the view
    // ignores touches that begin on a QBButton.
    chest.addComponent(QBButton, { zoom: 0.97 });
  }
}

function addStart(content: Node) {
  const title = label('buttonLarge', '', { name: 'Title', width: 400, height: 60, size: 44 });
  // The sweep's price has the same name, so a search by name could not tell the two apart; the
  // view receives both as fields.
  const stageStartCost = label('buttonAccent', '', { name: 'Cost' });
  // Title and price sit in one node, so the button carries them as a single piece of content.
  const face = new Node('Face', { width: 400, height: 116 });
  put(face, title, 0, 8);
  const cost = put(face, row({ name: 'Price', width: 400, height: 44, gap: 4 }), 0, 70);
  cost.addChild(iconPicture('stamina', 40));
  cost.addChild(stageStartCost);
  const start = button('primary', { name: 'StartBattle', width: 420, height: 132, more: [face] });
  put(content, start, 150, 978);
  return { stageStartButton: start, stageStartTitle: title, stageStartCost };
}

function addSweep(content: Node) {
  put(content, panel('plate', { name: 'SweepGround', width: 656, height: 118 }), 32, 1144);
  // Spread first into each label, so that a width given after it, such as 246, replaces the 150.
  const line = { width: 150, height: 40, align: 'left' } as const;
  put(content, label('caption', { key: 'stage_unlock_sweep' }, { ...line, name: 'SweepUnlock' }), 60, 1158);
  const stage = label('strong', '', { ...line, name: 'SweepStage', width: 246 });
  put(content, stage, 188, 1158);
  put(content, label('caption', '', { ...line, name: 'SweepRemaining', width: 300 }), 60, 1200);
  const sweepCost = label('number', '', { name: 'Cost' });
  const more = [iconPicture('stamina', 38), sweepCost];
  const text = { key: 'stage_sweep' } as const;
  put(content, button('small', { name: 'Sweep', text, width: 218, height: 82, gap: 10, more }), 450, 1162);
  return { sweepStageLabel: stage, sweepCost };
}

/** In the place of the start button. */
function addLock(content: Node): Node {
  // Spans 1000 to 1088, within the 978 to 1110 of the start button, so only one of the two may be
  // active. The view switches them together.
  const overlay = put(content, panel('plate', { name: 'LockedOverlay', width: 520, height: 88 }), 100, 1000);
  const lock = lockPicture();
  // Centred by its own height: a lock 40 high would sit at (88 - 40) / 2 = 24.
  put(overlay, lock, 20, (88 - lock.height) / 2);
  const condition = label('strong', '', {
    name: 'UnlockCondition',
    width: 400,
    height: 60,
    color: colors.textSoft,
  });
  // The label is returned, not the plate; the view finds the plate by its name.
  return put(overlay, condition, 100, 14);
}
