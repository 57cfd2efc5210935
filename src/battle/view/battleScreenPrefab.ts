/*
 * Registers the builder of the battle screen under its prefab path, together with a loader for the
 * font that the builder is handed. The builder puts together a clipped world with its map tiles,
 * then the header, the bottom bar, the warning banner and the dialog. Nodes that change later are
 * found again by name or returned by their helpers, so names and positions here are a contract
 * with the code that fills them. The two view components go on the root last, when the nodes they
 * are given exist.
 */
import { BundleName } from '../../core/config/constants';
import { Node } from '../../engine';
import { assets, type Bundle, FontAsset, frame, registerPrefab } from '../../engine/assets';
import { ClipMask, Layout } from '../../engine/ui';
import {
  arcaneSlot,
  art,
  bar,
  button,
  colorField,
  colors,
  type IconName,
  iconPicture,
  label,
  levelBadge,
  panel,
  picture,
  piece,
  plate,
  put,
  skillSlot,
  titleBar,
} from '../../ui/kit';
import { QBButton } from '../../ui/widgets/qbButton';
import { TransientBanner } from '../../ui/widgets/transientBanner';
import { BattleScreen } from './battleScreen';
import { BattleHudView } from './hudView';

const SCREEN = { width: 720, height: 1602 } as const;
const SKILL_SLOTS = 5;
const ARCANE_SLOTS = 8;

// Runs while the module is still loading. The two functions are hoisted, but `slotsOf` and
// `emptySocket` are constants further down, so the builder can only work once the module has been
// evaluated.
registerPrefab(BundleName.Battle, 'prefab/BattleScreen', buildBattleScreen, loadPopupFont);

/** The lighter weights lie under it, for the few letters that it has not. */
async function loadPopupFont(_home: Bundle): Promise<FontAsset> {
  const bundle = await assets.loadBundle(BundleName.Resources);
  // Both lighter weights are awaited first, so a failure of either rejects the whole loader before
  // the heavy one is asked for.
  await Promise.all(['font/text-500', 'font/text-700'].map((path) => bundle.load(path, FontAsset)));
  return bundle.load('font/text-900', FontAsset);
}

function buildBattleScreen(popupFont: FontAsset): Node {
  const screen = new Node('BattleScreen', SCREEN);
  screen.addChild(colorField(colors.night, { name: 'Background', ...SCREEN }));
  const world = addWorld(screen);
  const header = screen.addChild(new Node('Header', { width: SCREEN.width, y: SCREEN.height / 2 }));
  const waveMarkers = addHeader(header);
  const bottom = screen.addChild(bottomBar());
  const warning = screen.addChild(warningBanner());
  screen.addChild(modal());
  // The `!` here and in `slotsOf` hides a missing component or child from the compiler, so a
  // renamed node shows up only when the view uses it.
  screen.addComponent(BattleHudView, {
    warning: warning.getComponent(TransientBanner)!,
    skillSlots: slotsOf(bottom, 'Skill', SKILL_SLOTS),
    arcaneSlots: slotsOf(bottom, 'Arcane', ARCANE_SLOTS),
    waveMarkers,
  });
  // The spread hands over `viewport`, `worldOrigin` and `worldRoot` under the very keys that
  // `addWorld` returns.
  screen.addComponent(BattleScreen, { ...world, popupFont });
  return screen;
}

/**
 * Finds `Skill0` to `Skill4` and `Arcane0` to `Arcane7` again; `bottomBar` must give them the same
 * prefixes and counts.
 */
const slotsOf = (bottom: Node, name: string, count: number): Node[] =>
  Array.from({ length: count }, (_, i) => bottom.child(`${name}${i}`)!);

function addWorld(screen: Node) {
  const viewport = screen.addChild(new Node('viewport', { ...SCREEN, anchorY: 0 }));
  viewport.addComponent(ClipMask);
  const worldOrigin = viewport.addChild(new Node('worldOrigin'));
  const worldRoot = worldOrigin.addChild(new Node('worldRoot'));
  for (const i of [1, 2, 3]) {
    const tile = frame(BundleName.Battle, `map/tile-${i}`);
    // The tiles sit side by side around the middle: x is -720, 0 and 720.
    worldRoot.addChild(picture(tile, { name: `Crypt${i}`, ...SCREEN, x: (i - 2) * SCREEN.width }));
  }
  return { viewport, worldOrigin, worldRoot };
}

/** Counted from the screen's upper edge. Returns the wave markers. */
function addHeader(header: Node): Node[] {
  put(header, panel('plate', { width: 540, height: 142 }), 90, 16);
  // Mode begins 24 inside the panel's left edge (114 - 90), and Waves ends 24 inside its right
  // edge (430 + 176 = 606 of 630).
  const side = { width: 140, height: 40 } as const;
  put(header, label('caption', { key: 'battle_mode' }, { ...side, name: 'Mode', align: 'left' }), 114, 28);
  put(
    header,
    label('caption', '', { ...side, name: 'Waves', width: 176, align: 'right', color: colors.text }),
    430,
    28,
  );
  put(header, label('heading', '', { name: 'Title', width: 200, height: 46, size: 38 }), 240, 26);
  put(header, bar('progress', { name: 'Progress', width: 464, height: 32 }), 124, 94);
  // The first two lie 26 left of the thirds of the progress bar, such as 124 + 464 / 3 = 278.7 for
  // the first. The last is drawn in further, 42 left of the bar's end at 588.
  return [252.7, 407.3, 546].map((left, i) =>
    put(header, picture(piece('badge-wave'), { name: `Wave${i + 1}` }), left, 84),
  );
}

/** Its origin is the screen's lower edge. */
function bottomBar(): Node {
  const bottom = new Node('Bottom', { width: SCREEN.width, height: 426, anchorY: 0, y: -SCREEN.height / 2 });
  const hint = put(bottom, new Node('Hint', { width: 540, height: 50 }), 90, 0);
  hint.addChild(plate('toast', { height: 50, scaleX: 0.75 }));
  hint.addChild(label('strong', '', { width: 500, height: 50, color: colors.textTitle }));
  for (let i = 0; i < ARCANE_SLOTS; i++) {
    const slot = put(bottom, arcaneSlot({ name: `Arcane${i}` }), 116 + 82 * i, 62);
    // From here on the counter answers to `Level` only; looking up `Count` on these slots finds
    // nothing.
    slot.child('Count')!.name = 'Level';
    slot.active = false;
  }
  // One socket more than there are skills: the first, at 6, shares its place with the automatic
  // button, the others, from 125 to 601, with the skill slots.
  for (let i = 0; i <= SKILL_SLOTS; i++) put(bottom, emptySocket(), 6 + 119 * i, 159);
  put(bottom, autoButton(), 6, 159);
  for (let i = 0; i < SKILL_SLOTS; i++) {
    const slot = put(bottom, skillSlot({ name: `Skill${i}`, text: '' }), 125 + 119 * i, 159);
    const order = slot.addChild(levelBadge('', { width: 66, height: 38, size: 21 }));
    // Upwards is positive, so the badge sits 8 below the slot's upper edge. It starts hidden, as
    // does the slot itself.
    order.set({ y: slot.height / 2 - 8, active: false });
    slot.active = false;
  }
  put(bottom, footer(), 0, 298);
  return bottom;
}

/** Keeps the row whole while there are fewer skills. */
const emptySocket = (): Node =>
  picture(piece('skill-slot'), { width: 114, height: 114, grey: true, color: '#8a93a8', opacity: 120 });

/** As round as the skills beside it. */
function autoButton(): Node {
  const node = new Node('Auto', { width: 114, height: 114 });
  const disc = node.addChild(picture(piece('skill-slot'), { name: 'Disc', width: 114, height: 114 }));
  disc.addChild(iconPicture('auto-off', 70, { name: 'Fill', y: 4 }));
  // Reaches from 93 to 123 and so hangs 9 below the disc of 114.
  put(node, label('label', '', { name: 'Name', width: 114, height: 30 }), 0, 93);
  node.addComponent(QBButton);
  return node;
}

function footer(): Node {
  const node = plate('nav-plain', { name: 'Footer', width: SCREEN.width, height: 128 });
  // A finger beside a button must not reach the battle.
  node.blocksTouches = true;
  put(node, picture(piece('portrait-frame'), { name: 'Frame', width: 100, height: 100 }), 10, 16);
  const portrait = put(node, new Node('Portrait', { width: 75.8, height: 75 }), 22.1, 28.1);
  portrait.addComponent(ClipMask, { radius: 16 });
  // Larger than its window and shifted so that it still covers it: 112 - 36 = 76 across for 75.8,
  // and 89.4 - 13 = 76.4 down for 75.
  put(portrait, picture(art('hero-head'), { width: 112, height: 89.4 }), -36, -13);

  const health = put(node, bar('health', { name: 'Health', width: 382, height: 42 }), 116, 26);
  put(health, label('number', '', { name: 'Value', width: 362, height: 42 }), 10, -1);
  put(node, levelBadge('', { width: 60, height: 36 }), 116, 78);
  const words = { height: 38, align: 'left' } as const;
  put(node, label('strong', '', { ...words, name: 'Player', width: 140, size: 24 }), 186, 76);
  // `align` comes after the spread and so overrides the shared `left`; the text ends at 496, just
  // short of the speed button at 510.
  put(node, label('caption', '', { ...words, name: 'Power', width: 166, align: 'right' }), 330, 76);
  put(node, footerButton('Speed', 'speed', '', 116), 510, 26);
  put(node, footerButton('Settings', 'settings', { key: 'battle_settings' }, 80), 634, 26);
  return node;
}

/** An icon over a word. */
function footerButton(name: string, icon: IconName, words: Parameters<typeof label>[1], width: number): Node {
  // Made without a text of its own; its `Content` child takes the icon and the word instead.
  // Stacked they need 42 + 32 - 2 = 72 of the 88 in height.
  const node = button('small', { name, width, height: 88 });
  const caption = node.child('Content')!;
  caption.name = 'Name';
  caption.getComponent(Layout)!.assign({ kind: 'vertical', cross: 'center', spacing: -2 });
  caption.addChild(iconPicture(icon, 42));
  caption.addChild(label('label', words, { width: width - 8, height: 32 }));
  return node;
}

function warningBanner(): Node {
  const node = plate('banner-warning', {
    name: 'StrongEnemy',
    width: SCREEN.width,
    height: 120,
    active: false,
  });
  node.addChild(
    label('title', { key: 'battle_enemy_boss' }, { width: 480, height: 90, color: '#ffb3a8', size: 60 }),
  );
  // The banner gets its own node as the one whose opacity it handles.
  node.addComponent(TransientBanner, { opacity: node });
  return node;
}

/** Each of its parts shows or not; the panel closes up around the others. */
function modal(): Node {
  const node = colorField(colors.dim, { name: 'Modal', ...SCREEN, active: false });
  node.blocksTouches = true;
  const ground = node.addChild(panel('window', { width: 540, height: 560 }));
  const title = ground.addChild(titleBar('', { width: 420 }));
  const message = ground.addChild(panel('inner', { name: 'Message', width: 468, height: 128 }));
  message.addChild(label('body', '', { width: 448, height: 126, wrap: true, size: 25 }));
  const wide = { width: 440, size: 30 } as const;
  // Name, height, size and text follow the spread, so this button's 38 wins over the shared 30.
  const close = { ...wide, name: 'Close', height: 112, size: 38, text: { key: 'battle_resume' } } as const;
  ground.addChild(button('primary', close));
  const shake = ground.addChild(button('secondary', { ...wide, name: 'Shake', text: ' ' }));
  // The label goes by `Name`, as in the footer buttons, so whoever writes the shake setting must
  // look for that.
  shake.child('Content')!.name = 'Name';
  ground.addChild(button('secondary', { ...wide, name: 'Exit', text: { key: 'fight_return' } }));
  ground.addComponent(Layout, {
    cross: 'center',
    spacing: 18,
    // The title hangs over the upper edge.
    paddingStart: -title.height / 2,
    paddingEnd: 44,
    fitNode: true,
  });
  return node;
}
