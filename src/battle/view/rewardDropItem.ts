import { clamp } from '../../base/clamp';
import { Generation } from '../../base/generation';
import { BundleName } from '../../core/config/constants';
import { createApplicationLogger } from '../../core/logger';
import { Component, Node } from '../../engine';
import { registerPrefab, SpriteAtlas, SpriteFrame } from '../../engine/assets';
import { type Color, Sprite } from '../../engine/ui';
import { readItemPresentation } from '../../shell/items/itemPresentation';
import { loadBundleRes } from '../../ui/widgets/resUtil';
import type { RewardItem } from '../sim/ports';

export const DROP_PREFAB = 'prefab/BattleDropItem';

const FRAMES_PER_SECOND = 30;

const logger = createApplicationLogger('BattleDropItemView');

/** A reward's icon on the glow of its quality. */
export class BattleDropItemView extends Component {
  icon!: Sprite;
  qualityEffect!: Sprite;
  /** Shown until the real one is there. */
  unknownIcon: SpriteFrame | null = null;
  /** The first is for quality 1. */
  qualityAtlases: readonly SpriteAtlas[] = [];
  qualityTints: readonly Color[] = [];

  private frames: readonly SpriteFrame[] = [];
  private frameIndex = -1;
  /** Whatever was loaded for an earlier reward comes too late. */
  private readonly rewards = new Generation();
  /**
   * Held until another takes its place: the next reward in the pool is mostly the same, and would look unknown
   * while its picture came back.
   */
  private loadedIcon: SpriteFrame | null = null;

  bind(reward: RewardItem): void {
    this.reset();
    const isNewest = this.rewards.current();
    this.icon.frame = this.unknownIcon;
    this.setQuality(reward.quality);
    this.loadIcon(reward, isNewest).catch((error) => {
      if (isNewest()) logger.warn('Drop icon unavailable.', { baseId: reward.baseId, error });
    });
  }

  /** `time` seconds after the drop began to move. */
  sample(time: number, alpha: number): void {
    if (!this.isValid) return;
    this.node.opacity = Math.round(255 * alpha);
    const count = this.frames.length;
    const index = count > 0 ? Math.floor(FRAMES_PER_SECOND * time) % count : -1;
    if (index === this.frameIndex) return;
    this.frameIndex = index;
    this.qualityEffect.frame = this.frames[index] ?? null;
  }

  reset(): void {
    this.rewards.next();
    if (this.icon.isValid) this.icon.frame = null;
    if (this.qualityEffect.isValid) this.qualityEffect.frame = null;
    this.frames = [];
    this.frameIndex = -1;
  }

  override onDestroy(): void {
    this.rewards.next();
    this.holdIcon(null);
    this.frames = [];
  }

  private async loadIcon(reward: RewardItem, isNewest: () => boolean): Promise<void> {
    const item = await readItemPresentation(reward.baseId);
    const isCurrent = () => isNewest() && this.isValid;
    if (!isCurrent()) return;
    if (!(reward.quality > 0)) this.setQuality(item?.quality ?? 1);
    const path = reward.icon || item?.icon;
    if (!path) return;
    const frame = await loadBundleRes(BundleName.Common, `${path}/spriteFrame`, SpriteFrame);
    if (!isCurrent()) return;
    this.holdIcon(frame);
    this.icon.frame = frame;
  }

  private setQuality(quality: number): void {
    const index = clamp(quality - 1, 0, this.qualityAtlases.length - 1);
    this.frames = this.qualityAtlases[index]?.frames ?? [];
    this.frameIndex = -1;
    this.qualityEffect.color = this.qualityTints[index] ?? '#ffffff';
    this.qualityEffect.enabled = this.frames.length > 0;
    this.sample(0, this.node.opacity / 255);
  }

  private holdIcon(frame: SpriteFrame | null): void {
    frame?.addRef();
    this.loadedIcon?.decRef();
    this.loadedIcon = frame;
  }
}

/** Film and tint by quality; yellow and pale blue are the white film under coloured light. */
const GLOWS: readonly (readonly [film: string, tint: Color])[] = [
  ['white', '#ffffff'],
  ['blue', '#ffffff'],
  ['white', '#f5e05a'],
  ['purple', '#ffffff'],
  ['orange', '#ffffff'],
  ['red', '#ffffff'],
  ['white', '#93e6f7'],
  ['white', '#a8f2ff'],
];

/** Small, and lying before the feet of those who fight: even several hide nobody. */
const GLOW_SIZE = 88;
const ICON_SIZE = 26;
/** The icon's middle; the film's light is drawn for a thing that lies so far below its own. */
const ICON_Y = -14;

registerPrefab(
  BundleName.Battle,
  DROP_PREFAB,
  ({ unknownIcon, atlases }: { unknownIcon: SpriteFrame; atlases: readonly SpriteAtlas[] }) => {
    const root = new Node('BattleDropItem', { width: GLOW_SIZE, height: GLOW_SIZE });
    const glow = root.addChild(new Node('QualityEffect', { width: GLOW_SIZE, height: GLOW_SIZE }));
    const icon = root.addChild(new Node('Icon', { y: ICON_Y, width: ICON_SIZE, height: ICON_SIZE }));
    root.addComponent(BattleDropItemView, {
      icon: icon.addComponent(Sprite),
      qualityEffect: glow.addComponent(Sprite),
      unknownIcon,
      qualityAtlases: atlases,
      qualityTints: GLOWS.map(([, tint]) => tint),
    });
    return root;
  },
  async (bundle) => {
    const load = ([film]: (typeof GLOWS)[number]) => bundle.load(`effects/loot/${film}`, SpriteAtlas);
    const [unknownIcon] = await Promise.all([
      loadBundleRes(BundleName.Common, 'icon/item/icon_baoxiang1', SpriteFrame),
      // Nearly everyone drops gold: it is at hand before the first of them falls. The battle goes on without it.
      loadBundleRes(BundleName.Common, 'icon/res/icon_jinbi', SpriteFrame).catch(() => null),
    ]);
    return { atlases: await Promise.all(GLOWS.map(load)), unknownIcon };
  },
);
