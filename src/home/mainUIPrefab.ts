/*
 * Builds the node tree of the main screen in code and attaches `MainUIView` to its root. Some
 * nodes are handed to the view as fields; others, such as `Coins`, `ExperienceFill`, `AddCurrency`
 * and the entry of each tab, it looks up by name while it runs. The names given here are therefore
 * a contract with the view. Texts start empty or with a placeholder until the view first renders.
 */
import { RedDotType } from '../core/redDots';
import type { TextKey } from '../core/text/builtInTexts';
import { Node } from '../engine';
import { Alignment, ClipMask } from '../engine/ui';
import { MAIN_TABS, type MainTab } from '../shell/mainTabs';
import {
  art,
  bar,
  colorField,
  colors,
  type IconName,
  iconPicture,
  type LabelOptions,
  label,
  levelBadge,
  motion,
  newBadge,
  picture,
  piece,
  pill,
  pin,
  plate,
  put,
  redDot,
} from '../ui/kit';
import { keepIcons } from '../ui/widgets/commonIcon';
import { QBButton } from '../ui/widgets/qbButton';
import { QBWidget } from '../ui/widgets/qbWidget';
import { MainUIView } from './mainUIView';

/**
 * The order on screen comes from `MAIN_TABS`, not from here. The type demands a row for each tab,
 * so a new tab does not compile without one.
 */
const ENTRIES: Readonly<Record<MainTab, readonly [icon: IconName, title: TextKey, dots: RedDotType[]]>> = {
  Shop: ['nav-shop', 'stage_shop', [RedDotType.ShopFree]],
  Equipment: ['nav-equipment', 'stage_equipment', [RedDotType.EquipmentCompose]],
  Stage: ['nav-stage', 'stage_tab', [RedDotType.StageReward]],
  Camp: ['nav-camp', 'stage_camp', [RedDotType.Skill, RedDotType.Talent]],
  Challenge: ['nav-challenge', 'stage_challenge', []],
};

/** Every page and reward shows resources. */
export const prepare = () => keepIcons('icon/res');

const ALL_EDGES = { top: 0, bottom: 0, left: 0, right: 0 };

export default function mainUI(): Node {
  // The size of the design; `fitViewport` in the view later scales and aligns the root to its real
  // parent.
  const root = new Node('MainUI', { width: 720, height: 1602 });
  const background = pin(root, colorField(colors.night, { name: 'Background' }), ALL_EDGES);
  const safeArea = root.addChild(new Node('SafeArea', { width: 720, height: 1602 }));
  // The view looks this widget up by its class whenever it fits the screen, and applies the safe
  // area before it lays out the content and the bars.
  safeArea.addComponent(QBWidget, {
    ...ALL_EDGES,
    _isTopSafeAreaAdapter: true,
    _isBottomSafeAreaAdapter: true,
  });
  const contentRoot = pin(safeArea, new Node('contentRoot'), ALL_EDGES);
  const header = pin(safeArea, headerBar(), { top: 0, centerX: 0 });
  const navigation = pin(safeArea, navigationBar(), { bottom: 0, centerX: 0 });
  // The `!` hides a name that no longer matches: rename a node in `headerBar` and its field here
  // stays empty without a word from the compiler.
  root.addComponent(MainUIView, {
    safeArea,
    header,
    navigation,
    contentRoot,
    background,
    nickName: header.child('NickName')!,
    lv: header.child('Level')!,
    power: header.child('Power')!,
    staminaRecoveryLabel: header.child('StaminaRecovery')!,
  });
  root.addComponent(Alignment, ALL_EDGES);
  return root;
}

function headerBar(): Node {
  const header = plate('header-bar', { name: 'TopNode', width: 720, height: 150 });
  header.blocksTouches = true;
  put(header, picture(piece('portrait-frame'), { name: 'PortraitFrame' }), 10, 6);
  const portrait = put(header, new Node('Portrait', { width: 88, height: 87 }), 24, 20);
  portrait.addComponent(ClipMask, { radius: 18 });
  // Larger than its frame and shifted: it spans -41.8 to 88.1 across and -15.1 to 88.6 down, so it
  // covers the 88 by 87 portrait, and the mask cuts off the rest.
  put(portrait, picture(art('hero-head'), { width: 129.9, height: 103.7 }), -41.8, -15.1);
  put(header, levelBadge('1'), 33, 104);

  // `options` come last and so win over the defaults, as with the right-aligned `StaminaRecovery`.
  const line = (name: string, width: number, options: LabelOptions = {}) => ({
    name,
    width,
    height: 42,
    align: 'left' as const,
    ...options,
  });
  put(header, label('strong', '', line('NickName', 196)), 142, 6);
  put(header, iconPicture('power', 42), 345, 6);
  put(header, label('number', '', line('Power', 130, { color: colors.textTitle })), 392, 6);
  put(header, label('caption', '', line('StaminaRecovery', 178, { align: 'right' })), 530, 6);

  // Laid over the pills as children of the header, not of the pill, because the view asks the
  // header for them.
  const amount = (name: string) => label('number', '', { name, width: 92, height: 50 });
  // `onAdd` does nothing here; the view listens for `click` on this node and opens the shop at
  // Gold.
  put(header, pill('coin', { name: 'AddCurrency', width: 182, onAdd: () => {} }), 136, 41);
  put(header, amount('Coins'), 192, 52);
  put(header, pill('gem', { name: 'GemsPill', width: 140 }), 352, 51);
  put(header, amount('Gems'), 408, 52);
  put(header, pill('stamina', { name: 'StaminaPill', width: 160 }), 526, 51);
  put(header, amount('Stamina'), 590, 52);
  put(header, bar('experience', { name: 'ExperienceFill', width: 572, height: 24 }), 136, 110);
  return header;
}

function navigationBar(): Node {
  const bar = plate('nav-bar', { name: 'BottomNode', width: 720, height: 132 });
  bar.blocksTouches = true;
  // The x of glow and frame holds only until `updateNavigation` first runs and moves both to the
  // chosen entry.
  put(bar, picture(piece('nav-glow'), { name: 'SelectionGlow' }), 200, -100);
  put(bar, picture(piece('nav-selected'), { name: 'SelectedFrame' }), 284, -32);
  // Five entries of 144 fill the width of 720; the third, at place 2, begins at 288.
  for (const [place, tab] of MAIN_TABS.entries()) {
    const [icon, title, dots] = ENTRIES[tab];
    const entry = put(bar, new Node(tab, { width: 144, height: 132 }), 144 * place, 0);
    put(entry, iconPicture(icon, 68), 38, 27);
    put(entry, label('strong', { key: title }, { name: 'Title', width: 140, height: 32, size: 23 }), 2, 94);
    redDot(entry, dots, 24);
    // Switched by the view from `hasNewEquipment`, apart from the red dots of the entry.
    if (tab === 'Equipment') put(entry, newBadge(undefined, { name: 'NewBadge', width: 64 }), 72, 6);
    entry.addComponent(QBButton, { zoom: motion.press.scale, duration: motion.press.seconds });
  }
  return bar;
}
