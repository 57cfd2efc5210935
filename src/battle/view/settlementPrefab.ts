import { Node } from '../../engine';
import { Prefab } from '../../engine/assets';
import { Label, ScrollView } from '../../engine/ui';
import { itemCell } from '../../shell/items/itemCell';
import {
  type ArtName,
  art,
  button,
  colorField,
  colors,
  heading,
  label,
  listFade,
  type PictureProps,
  panel,
  picture,
  pin,
  put,
  scroller,
  titleBar,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { BattleSettlementView } from './settlementView';

/** The window is drawn for the usual screen; its middle is the screen's. */
const SIZE = { width: 720, height: 1160 } as const;
/** The middle of the upper edge in drawings of the whole screen. */
const SCREEN_TOP = (1602 - SIZE.height) / 2;

export default function settlement(): Node {
  const root = new Node('BattleSettlementUI', { width: 720, height: 1602 });
  // With the mask below it, the battle's own controls are out of sight.
  pin(root, colorField(colors.dimResult, { opacity: 230 }), { left: 0, right: 0, top: 0, bottom: 0 });
  const ground = root.addChild(new Node('Panel', SIZE));
  const place = <T extends Node>(node: T, left: number, top: number) =>
    put(ground, node, left, top - SCREEN_TOP);
  const labelOf = (node: Node) => node.getComponentInChildren(Label)!;

  const victoryArtwork = place(artwork('Victory', 'victory'), 60, 122);
  const defeatArtwork = place(
    artwork('Defeat', 'defeat', { grey: true, color: '#8ea4e0', opacity: 150 }),
    60,
    122,
  );
  place(panel('window', { width: 660, height: 668 }), 30, 490);
  const title = place(titleBar('', { large: true, width: 540 }), 90, 434);
  const stage = place(label('title', '', { name: 'Stage', width: 560, height: 60 }), 80, 566);
  const rewards = place(heading({ key: 'battle_reward_heading' }, 580, { gap: 200 }), 70, 664);
  const message = place(label('body', '', { name: 'Message', width: 540, height: 120, wrap: true }), 90, 784);
  const scroll = ground.addChild(rewardScroll());
  const progress = place(figure('Progress'), 70, 1004);
  const duration = place(figure('Duration'), 368, 1004);

  const defeatAdvice = place(
    label('body', '强化装备或学习新的技能后，再来挑战吧。', { name: 'Advice', width: 640, height: 40 }),
    40,
    1176,
  );

  const size = { width: 264, height: 104 } as const;
  const more = { ...size, name: 'Advertisement', icon: 'ad', iconSize: 48, size: 30, gap: 14 } as const;
  const advertisement = place(
    button('secondary', { ...more, text: { key: 'battle_extra_rewards' } }),
    78,
    1239,
  );
  const remaining = place(label('caption', '', { name: 'Remaining', width: 264, height: 32 }), 78, 1350);
  const exit = button('primary', { ...size, name: 'Exit', text: { key: 'common_confirm' }, size: 38 });
  place(exit, 378, 1239);

  const view = root.addComponent(BattleSettlementView, {
    panel: ground,
    titleLabel: labelOf(title),
    messageLabel: labelOf(message),
    exitButton: exit,
    // As large as the cells of other lists once the window has scaled it.
    rewardItemPrefab: new Prefab(() => itemCell(104 / 1.1, { glow: true })),
    rewardScroll: scroll.getComponent(ScrollView)!,
    victoryArtwork,
    defeatArtwork,
    defeatAdvice,
    stageLabel: labelOf(stage),
    progressLabel: labelOf(progress),
    durationLabel: labelOf(duration),
    rewardHeading: labelOf(rewards),
    advertisementButton: advertisement,
    advertisementLabel: advertisement.child('Content')!,
    advertisementRemaining: labelOf(remaining),
  });
  view.type = ViewType.POPUP;
  return root;
}

/** An emblem before its light, which spans the screen from top to bottom. */
function artwork(name: string, emblem: ArtName, light: PictureProps = {}): Node {
  const node = new Node(name, { width: 600, height: 320 });
  const glow = node.addChild(new Node('Glow', { width: 720, height: 1602, y: -519 }));
  glow.addChild(picture(art('rays'), { name: 'Rays', y: 491, ...light }));
  // Its foot stays on the title, whatever room there is above.
  node.addChild(picture(art(emblem), { name: 'Emblem', anchorY: 0, y: -160 }));
  return node;
}

function rewardScroll(): Node {
  // Wider than five cells, so that the light of the outer ones is not cut off.
  const { node } = scroller('Rewards', 656, 232);
  node.addChild(listFade(608).set({ height: 48, y: 24 - 116, opacity: 170, active: false }));
  return node;
}

function figure(name: string): Node {
  const node = panel('inner', { name, width: 282, height: 92 });
  node.addChild(label('strong', '', { width: 256, height: 90, size: 25 }));
  return node;
}
