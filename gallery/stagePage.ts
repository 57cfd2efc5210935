/*
 * Composes a fixed picture of the stage page from kit parts, with sample texts and numbers and no
 * game state behind it. stagePage lays down the background first, then the side buttons, and hands
 * the root to helpers that add the chests, sweep panel, header and navigation. Positions are left
 * and top offsets within the parent, on a page of 720 by 1602. Later nodes lie over earlier ones,
 * so the order of the calls matters.
 */
import { Node } from '../src/engine';
import { frame } from '../src/engine/assets';
import { ClipMask } from '../src/engine/ui';
import {
  art,
  bar,
  button,
  colorField,
  colors,
  helpButton,
  type IconName,
  iconButton,
  iconPicture,
  label,
  levelBadge,
  newBadge,
  panel,
  picture,
  piece,
  pill,
  plainButton,
  plate,
  put,
} from '../src/ui/kit';

/**
 * Satisfies kit parts that ask for a handler, as nothing on this page reacts.
 */
const nothing = () => {};

/** The stage page as the artists drew it, made of the kit, under a header and a navigation. */
export function stagePage(): Node {
  const page = new Node('Page', { width: 720, height: 1602 });
  // Shifted up by 114, the picture ends at 1488; the night field from 1470 to 1602 fills the strip
  // it leaves at the bottom.
  put(page, picture(frame('ui', 'places/stage'), { width: 720, height: 1602 }), 0, -114);
  put(page, colorField(colors.night, { width: 720, height: 132 }), 0, 1470);
  put(page, picture(art('lamp-glow'), { width: 580, height: 580, opacity: 127 }), 70, 390);
  put(page, picture(art('shadow'), { width: 330, height: 44 }), 180, 854);
  put(page, picture(art('bone-king'), { width: 386.1, height: 341.2 }), 182.8, 550.7);
  put(page, label('title', '幽暗墓道', { width: 420, height: 66, size: 58 }), 150, 154);
  put(
    page,
    label('label', '最佳通关血量：62.50%', { width: 420, height: 30, color: colors.textSoft }),
    150,
    220,
  );
  put(page, iconPicture('passed', 92, { angle: 12 }), 502, 766);
  put(page, helpButton(nothing), 476, 154);

  const entries: [IconName, string, number, number, boolean?][] = [
    ['settings', '设置', 12, 172],
    ['mail', '邮件', 12, 296, true],
    ['announcement', '公告', 12, 420],
    ['seven-day', '七日福利', 612, 172, true],
    ['battle-pass', '战令', 612, 296],
    ['ad-reward', '广告有礼', 612, 420],
  ];
  for (const [name, text, left, top, marked] of entries) {
    const entry = put(page, plainButton(name, { text }), left, top);
    // The dot is a child of the entry, so its offset holds for both columns.
    if (marked) put(entry, picture(piece('badge-dot')), 70, -3);
  }
  // The same arrow serves both directions. Only the content is mirrored, which leaves the button's
  // own node and its position alone.
  put(page, iconButton('arrow-right', { name: 'PreviousStage' }), 10, 716).child('Content')!.scaleX = -1;
  put(page, iconButton('arrow-right', { name: 'NextStage' }), 634, 716);
  addChests(page);
  put(page, startButton(), 150, 1128);
  addSweep(page);
  addHeader(page);
  addNavigation(page);
  return page;
}

function addChests(page: Node): void {
  const ground = put(page, panel('plate', { width: 656, height: 200 }), 32, 902);
  // Centred behind the middle chest: 208 + 120 and 272 + 56 both give 328, half the panel's width.
  put(ground, picture(art('lamp-glow'), { width: 240, height: 240 }), 208, -42);
  const chests: [IconName, string, string, string][] = [
    ['chest-claimed', '已领取', colors.text, ''],
    ['chest', '可领取', '#ffda76', '40%血量'],
    ['chest', '未解锁', colors.text, '80%血量'],
  ];
  for (const [place, [name, state, color, condition]] of chests.entries()) {
    // The three chests start at 58, 272 and 486.
    const left = 58 + place * 214;
    const locked = place === 2 ? '#737373' : '#ffffff';
    put(ground, iconPicture(name, 112, { height: 98, color: locked }), left, 29);
    put(ground, label('label', state, { width: 140, height: 30, color }), left - 14, 128);
    // An empty condition marks the claimed chest, which gets a tick in place of the text.
    if (condition) put(ground, label('caption', condition, { width: 160, height: 30 }), left - 24, 156);
    else put(ground, iconPicture('passed', 32), left + 40, 156);
  }
  // Belongs to the middle chest, whose icon spans 272 to 384; it moves with the panel and not with
  // the chest, so a change of spacing needs a new offset here.
  put(ground, picture(piece('badge-dot')), 366, 18);
}

function startButton(): Node {
  const node = button('primary', { name: 'StartBattle', width: 420, height: 132 });
  const content = node.child('Content')!;
  // The button's usual content is hidden to make room for two rows, the words above and the
  // stamina cost below. They are added to the button itself, since children of the hidden content
  // would not show.
  content.active = false;
  put(node, label('buttonLarge', '开始战斗', { width: 420, height: 66, size: 44 }), 0, 6);
  put(node, iconPicture('stamina', 40), 161, 72);
  put(node, label('buttonAccent', '×5', { width: 60, height: 40 }), 203, 72);
  return node;
}

function addSweep(page: Node): void {
  const ground = put(page, panel('plate', { width: 656, height: 118 }), 32, 1294);
  put(ground, label('caption', '[开启扫荡]', { width: 150, height: 40, align: 'left' }), 28, 14);
  put(ground, label('strong', '幽暗墓道', { width: 220, height: 40, align: 'left' }), 156, 14);
  put(ground, label('caption', '剩余次数：3', { width: 300, height: 40, align: 'left' }), 28, 56);
  // Handed to the button as extra content, so the cost is laid out together with the text instead
  // of being placed by hand.
  const more = [iconPicture('stamina', 38), label('number', '×5')];
  put(ground, button('small', { text: '扫荡', width: 218, height: 82, gap: 10, more }), 418, 18);
}

function addHeader(page: Node): void {
  put(page, plate('header-bar', { width: 720, height: 150 }), 0, 0);
  put(page, picture(piece('portrait-frame')), 10, 6);
  const portrait = put(page, new Node('Portrait', { width: 88, height: 87 }), 24, 20);
  // The head picture is larger than this 88 by 87 window and starts to the left of and above it;
  // the mask cuts off what sticks out and rounds the corners.
  portrait.addComponent(ClipMask, { radius: 18 });
  put(portrait, picture(art('hero-head'), { width: 129.9, height: 103.7 }), -41.8, -15.1);
  put(page, levelBadge('36'), 33, 104);
  put(page, label('strong', '守灯人', { width: 180, height: 42, align: 'left' }), 142, 6);
  put(page, iconPicture('power', 42), 345, 6);
  // The const assertion keeps align as the literal 'left'; without it the type would widen to
  // string.
  const power = { width: 130, height: 42, align: 'left', color: colors.textTitle } as const;
  put(page, label('number', '48210', power), 392, 6);
  put(page, label('caption', '04:32后恢复', { width: 178, height: 42, align: 'right' }), 530, 6);
  put(page, pill('coin', { width: 182, text: '126400', onAdd: nothing }), 136, 41);
  put(page, pill('gem', { width: 140, text: '1380' }), 352, 51);
  put(page, pill('stamina', { width: 160, text: '86' }), 526, 51);
  // Filled to 350 of 565, about 62%.
  put(page, bar('experience', { width: 572, height: 24, progress: 350 / 565 }), 136, 110);
}

function addNavigation(page: Node): void {
  put(page, plate('nav-bar', { width: 720, height: 132 }), 0, 1470);
  // The glow and the selected plate go in before the icons, so that they lie behind the middle
  // entry.
  put(page, picture(piece('nav-glow')), 200, 1370);
  put(page, picture(piece('nav-selected')), 284, 1438);
  const entries: [IconName, string][] = [
    ['nav-shop', '商城'],
    ['nav-equipment', '装备'],
    ['nav-stage', '关卡'],
    ['nav-camp', '营地'],
    ['nav-challenge', '挑战'],
  ];
  for (const [place, [name, text]] of entries.entries()) {
    const left = 2 + place * 144;
    const chosen = place === 2;
    const size = chosen ? 90 : 68;
    // Centres either icon size in a column 140 wide. The chosen one starts at 290 + 70 - 45 = 315
    // and the first at 2 + 70 - 34 = 38; the chosen icon also sits higher.
    put(page, iconPicture(name, size), left + 70 - size / 2, chosen ? 1451 : 1497);
    const color = chosen ? colors.textTitle : colors.textSoft;
    put(page, label('strong', text, { width: 140, height: 32, size: chosen ? 26 : 23, color }), left, 1564);
  }
  put(page, picture(piece('badge-dot')), 92, 1484);
  put(page, newBadge('新!', { width: 64 }), 218, 1476);
}
