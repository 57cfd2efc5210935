/*
 * Lays out the parts of the interface kit on one page of 720 by 1602, in several of their states,
 * so that they can be looked at and measured together. `kitPage` creates the page and passes it to
 * four helpers, which fill it from top to bottom: buttons and tabs, items and skills, bars and
 * labels, and a settings window. Positions are fixed numbers, so a part that grows has to be
 * checked against its neighbours.
 */
import { Node } from '../src/engine';
import {
  arcaneSlot,
  type ButtonKind,
  bar,
  button,
  checkBadge,
  choice,
  colorField,
  colors,
  heading,
  ItemFrame,
  type ItemLook,
  icon,
  iconButton,
  input,
  label,
  levelBadge,
  listRow,
  loadingBar,
  lockPicture,
  panel,
  pill,
  plate,
  put,
  type Quality,
  qualities,
  setAvailable,
  setCooldown,
  setProgress,
  setText,
  skillSlot,
  slider,
  TabBar,
  tabs,
  tag,
  windowPanel,
} from '../src/ui/kit';

/**
 * For parts that take a callback but have nothing to do on this page.
 */
const nothing = () => {};

/** Every part of the kit in its states. */
export function kitPage(): Node {
  const page = new Node('Page', { width: 720, height: 1602 });
  put(page, colorField(colors.page, { width: 720, height: 1602 }), 0, 0);
  addButtons(page);
  addItems(page);
  addBars(page);
  addWindow(page);
  return page;
}

function addButtons(page: Node): void {
  const kinds: [ButtonKind, string][] = [
    ['primary', '领取'],
    ['secondary', '删除已读'],
    ['free', '免费'],
    ['danger', '分解'],
  ];
  for (const [place, [kind, text]] of kinds.entries()) {
    // Buttons of 164 at steps of 172 leave gaps of 8; the last one starts at 536 and ends at 700.
    put(page, button(kind, { text, width: 164 }), 20 + place * 172, 20);
  }
  const small: [ButtonKind, string][] = [
    ['smallPrimary', '合成'],
    ['small', '详情'],
    ['smallFree', '免费'],
  ];
  // Starts at 20, 144 and 268; the icon button after the loop continues the same step at 392.
  for (const [place, [kind, text]] of small.entries())
    put(page, button(kind, { text }), 20 + place * 124, 126);
  put(page, iconButton('refresh'), 392, 126);
  const more = [label('number', '×5')];
  const locked = put(page, button('primary', { text: '未解锁', icon: 'ad', width: 220, more }), 480, 118);
  // Shows the unavailable look, with an icon and an additional label in the button.
  setAvailable(locked, false);

  const bar = tabs({
    width: 720,
    tabs: [
      { name: 'Equipment', text: '装备' },
      { name: 'Forge', text: '锻造' },
      { name: 'Gems', text: '宝石' },
    ],
    // The selection is set here, by the owner of the tabs. `bar` may be used inside its own
    // definition only because the callback runs later, once `tabs` has returned.
    onSelect: (name) => {
      bar.getComponent(TabBar)!.selected = name;
    },
  });
  put(page, bar, 0, 214);
}

function itemFrame(size: number, look: ItemLook): Node {
  const node = new Node('Item', { width: size, height: size });
  node.addComponent(ItemFrame).show(look);
  return node;
}

function addItems(page: Node): void {
  for (const quality of [1, 2, 3, 4, 5, 6, 7, 8] as Quality[]) {
    const look = { quality, icon: icon('slot-weapon'), glow: quality === 5, count: `+${quality}` };
    // Quality 1 starts at 18 and quality 8 at 627, so the last frame of 76 ends at 703, inside the
    // page.
    const left = 18 + (quality - 1) * 87;
    put(page, itemFrame(76, look), left, 330);
    // The label is 4 wider than the frame, and starting 2 further left centres it.
    put(page, label('label', '品质', { width: 80, height: 30, color: qualities[quality] }), left - 2, 412);
  }
  // Each cell shows another mark or state. Six frames of 104 at steps of 114 end at 698.
  const cells = [
    { quality: 3, icon: icon('slot-shield'), selected: true },
    { quality: 4, icon: icon('slot-ring'), isNew: true, count: '×1' },
    { quality: 4, icon: icon('slot-weapon'), tag: '已锁定', count: '+5' },
    { quality: 2, icon: icon('slot-helmet'), dimmed: true },
    { quality: 'empty', icon: icon('slot-shoes'), hint: true },
    { quality: 'goods', icon: icon('coin'), count: '×500' },
  ] as const;
  for (const [place, look] of cells.entries()) put(page, itemFrame(104, look), 24 + place * 114, 460);

  put(page, skillSlot({ icon: 'power', text: '重击' }), 20, 590);
  const charge = put(page, skillSlot({ icon: 'speed', text: '冲锋' }), 140, 590);
  setCooldown(charge, 0.34, '3');
  // The first slot is ready, with no cooldown and an empty text; the other two show a longer and a
  // nearly full one.
  const arcanes = [0, 0.55, 0.9].map((left, place) => {
    const slot = put(page, arcaneSlot({ icon: 'stamina', text: '落雷' }), 270 + place * 82, 606);
    setCooldown(slot, left, left ? '4' : '');
    return slot;
  });
  // Relies on `arcaneSlot` having a child named 'Count'.
  setText(arcanes[0]!.child('Count')!, '×2');
  put(page, checkBadge(), 530, 620);
  put(page, lockPicture(), 580, 610);
  put(page, lockPicture(true), 640, 610);
}

function addBars(page: Node): void {
  put(page, pill('coin', { width: 182, text: '126400', onAdd: nothing }), 16, 730);
  put(page, pill('gem', { width: 140, text: '1380' }), 236, 740);
  put(page, levelBadge('36'), 420, 746);
  put(page, tag('已锁定'), 500, 750);
  put(page, choice('不限部位', { width: 110, chosen: true }), 596, 730);
  // Fill and text are given separately and have to be kept in step by hand: 4210 of 5000 is about
  // 0.84.
  put(page, bar('health', { width: 330, height: 40, progress: 0.84, text: 'HP: 4210/5000' }), 20, 820);
  put(page, bar('task', { width: 330, height: 34, progress: 0.64, text: '64/100' }), 370, 823);
  setProgress(put(page, loadingBar(660), 30, 900), 0.6);
  const strip = put(page, plate('toast', { height: 60 }), 0, 960);
  strip.addChild(label('strong', '体力不足'));
}

function addWindow(page: Node): void {
  // What follows is placed relative to the window, not to the page. The window itself ends at
  // 1580.
  const window = put(
    page,
    windowPanel({ width: 704, height: 500, title: '设置', onClose: nothing }),
    8,
    1080,
  );
  // The second value puts a slider at its lowest end, and its row is also the highlighted one.
  const rows: [string, number][] = [
    ['音乐', 0.6],
    ['音效', 0],
  ];
  for (const [place, [text, progress]] of rows.entries()) {
    const row = put(
      window,
      listRow({ width: 644, height: 100, highlighted: place === 1 }),
      30,
      56 + place * 112,
    );
    put(row, label('strong', text, { width: 80, height: 92, align: 'left' }), 28, 0);
    put(row, slider({ width: 350, progress }), 122, 8);
  }
  put(window, heading('兑换码', 600), 52, 284);
  put(window, input({ width: 440, height: 76, hint: '请输入兑换码' }), 30, 340);
  // Starts 14 after the input and ends at 674, in line with the right edge of the rows above.
  put(window, button('primary', { text: '兑换', width: 190, height: 76 }), 484, 340);
  const inner = put(window, panel('inner', { width: 644, height: 50 }), 30, 426);
  inner.addChild(label('caption', '每日重置'));
}
