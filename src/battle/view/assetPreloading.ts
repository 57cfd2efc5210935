/*
 * Loads skeletons, the hero's equipment, effects, hit frames, popup font and drop prefab before a
 * battle, then serves them by key without waiting. `preload` must finish before the getters are
 * used. Each asset loaded from the bundle passes through `hold`, which takes a reference and
 * records it, so that `release` can return them together. Cancellation is checked around the
 * waits; whatever arrives too late is given back at once. A failed `preload` keeps what it already
 * held until `release` is called.
 */
import { BundleName } from '../../core/config/constants';
import {
  type Asset,
  type AssetType,
  assets,
  type Bundle,
  type FontAsset,
  Prefab,
  SpriteAtlas,
  type SpriteFrame,
  uploadPictures,
} from '../../engine/assets';
import { SkeletonData } from '../../engine/spine';
import type { BattleDefinition } from '../sim/definition';
import type { BattleAssetPort, CharacterAppearance } from '../sim/ports';
import './effectArt';
import { actorsOf, spineBattleEffectCandidates, spineEffectPrefabKey } from './effectKeys';
import { readBattleEffectPrefab, type SpineEffectRecord } from './effectPrefabs';
import { DROP_PREFAB } from './rewardDropItem';
import { type AppearanceAsset, loadSpineAppearanceAsset } from './spineAppearance';

const PARALLEL_LOADS = 2;
const HIT_ATLAS = 'effects/hit/shoujitexiao';
const HIT_FRAMES = 6;

/** Left to its first use, each clip would hold up a frame of the fight. */
function readClips({ rig }: SkeletonData): void {
  // Reading the property is the whole work; its value is dropped.
  for (const clip of rig.clips) void clip.timelines;
}

/** Loads what a battle shows before it begins, and gives everything back after it. */
export class SpineBattleAssetPort implements BattleAssetPort {
  private bundle: Bundle | null = null;
  private readonly skeletonDataByKey = new Map<string, SkeletonData>();
  private readonly effectAssets = new Map<string, SpineEffectRecord>();
  /** Everything that this port holds a reference on. */
  private held: Asset[] = [];
  private hitFrames: readonly SpriteFrame[] = [];
  private popupFont: FontAsset | null = null;
  private dropPrefab: Prefab | null = null;
  private appearanceAsset: AppearanceAsset | null = null;
  /**
   * Set by `release` and cleared by `preload`, so the port can be used again.
   */
  private released = false;

  constructor(
    private readonly isCancelled: () => boolean,
    private readonly sourcePopupFont: FontAsset | null,
    private readonly playerAppearance?: CharacterAppearance,
  ) {}

  /**
   * The order matters: the appearance is built from a skeleton that must already be in the map,
   * and pictures are uploaded last, when the assets have been loaded.
   */
  async preload(definition: BattleDefinition): Promise<void> {
    this.released = false;
    // Actors often share a skeleton; the set has each key loaded once.
    const skeletons = new Set(actorsOf(definition).map(({ prefabKey }) => prefabKey));
    this.bundle = await assets.loadBundle(BundleName.Battle);
    await this.loadBounded([...skeletons], (key) => this.loadSkeleton(key));
    if (this.playerAppearance) await this.loadAppearance(this.playerAppearance);
    await this.loadBounded(spineBattleEffectCandidates(definition), (key) => this.loadEffect(key));
    await this.loadHitFrames();
    this.takePopupFont();
    this.dropPrefab = await this.load(DROP_PREFAB, Prefab, 'Battle drop loading was cancelled');
    await uploadPictures();
  }

  release(): void {
    // Comes first, so that a load still under way sees the cancellation when it arrives and drops
    // its reference.
    this.released = true;
    // The appearance asset is not in `held`, so it needs its own disposal.
    this.appearanceAsset?.dispose();
    this.appearanceAsset = null;
    const { held } = this;
    // The list is emptied before the references go back; a second call finds nothing to return
    // twice.
    this.held = [];
    for (const asset of held) asset.decRef();
    this.skeletonDataByKey.clear();
    this.effectAssets.clear();
    this.hitFrames = [];
    this.popupFont = null;
    this.dropPrefab = null;
    this.bundle = null;
  }

  // ---- for the presentation ----

  getSkeletonData(key: string): SkeletonData {
    const data = this.skeletonDataByKey.get(key);
    if (!data) throw new Error(`Spine resource was not preloaded: ${key}`);
    return data;
  }

  /** The hero in its equipment; clones of the hero wear the same. */
  getPlayerSkeletonData(key: string): SkeletonData {
    // Other skeletons, and a hero without an appearance, fall through to the plain data below.
    const dressed = key === this.playerAppearance?.skeletonKey ? this.appearanceAsset?.data : null;
    return dressed ?? this.getSkeletonData(key);
  }

  /** Nothing for effects without art. */
  getSpineEffect(key: string): SpineEffectRecord | undefined {
    return this.effectAssets.get(key);
  }

  getHitFrames(): readonly SpriteFrame[] {
    return this.hitFrames;
  }

  getDropPrefab(): Prefab {
    // A missing prefab throws here rather than reaching the drop display as null.
    if (!this.dropPrefab) throw new Error('Battle drop prefab was not preloaded');
    return this.dropPrefab;
  }

  getPopupFont(): FontAsset {
    if (!this.popupFont) throw new Error('Battle popup font was not preloaded');
    return this.popupFont;
  }

  // ---- loading ----

  private get cancelled(): boolean {
    // Two ways to stop: this port was released, or the owner's callback says so.
    return this.released || this.isCancelled();
  }

  private assertActive(): void {
    if (this.cancelled) throw new Error('Spine battle loading was cancelled');
  }

  /** Few loads at a time; after the first failure none begins. */
  private async loadBounded<T>(items: readonly T[], work: (item: T) => Promise<void>): Promise<void> {
    // Shared by the workers. Nothing is awaited between the check and the increment, so no item is
    // taken twice.
    let next = 0;
    let failure: { readonly error: unknown } | null = null;
    const worker = async () => {
      while (!failure && next < items.length) {
        const item = items[next++]!;
        try {
          // Checked before each item, because `release` also clears the bundle that the work is
          // about to use.
          this.assertActive();
          await work(item);
        } catch (error) {
          // Caught rather than thrown, so that the other worker can end its current item first.
          // Only the earliest error is kept.
          failure ??= { error };
        }
      }
    };
    // Three items start two workers, and whichever is free first takes the third; an empty list
    // starts none.
    await Promise.all(Array.from({ length: Math.min(PARALLEL_LOADS, items.length) }, worker));
    // The cast is for the type checker, which does not see that the workers assign `failure`.
    const first = failure as { readonly error: unknown } | null;
    if (first) throw first.error;
  }

  /** Loads an asset and holds it, unless the battle was given up meanwhile. */
  private async load<T extends Asset>(path: string, type: AssetType<T>, whenCancelled: string): Promise<T> {
    const asset = await this.bundle!.load(path, type);
    this.hold(asset, whenCancelled);
    return asset;
  }

  private hold(asset: Asset, whenCancelled: string): void {
    // The reference is taken before the check, so an asset that comes too late is let go through
    // `decRef` instead of lingering with no owner.
    asset.addRef();
    if (this.cancelled) {
      asset.decRef();
      throw new Error(whenCancelled);
    }
    this.held.push(asset);
  }

  private async loadSkeleton(key: string): Promise<void> {
    // The error is wrapped to name the key, since several skeletons may be loading.
    const data = await this.bundle!.load(key, SkeletonData).catch((error: Error) => {
      throw new Error(`Failed to load ${key}: ${error.message}`);
    });
    this.hold(data, 'Spine battle loading was cancelled');
    // Read now, so that a broken file stops the start instead of the fight.
    void data.rig;
    // The hero is shown in its equipment, with clips of their own.
    if (key !== this.playerAppearance?.skeletonKey) readClips(data);
    // Stored only after the rig was read, so a key in the map stands for a readable skeleton.
    this.skeletonDataByKey.set(key, data);
  }

  private async loadAppearance(appearance: CharacterAppearance): Promise<void> {
    const base = this.getSkeletonData(appearance.skeletonKey);
    const asset = await loadSpineAppearanceAsset(base, appearance, () => this.cancelled);
    // Cancelled while loading: `release` has no hold on this asset yet, so it must be disposed of
    // here.
    if (this.cancelled) {
      asset.dispose();
      throw new Error('Battle appearance loading cancelled');
    }
    this.appearanceAsset = asset;
    // Done for the dressed copy, because `loadSkeleton` skips the clips of the undressed hero.
    readClips(asset.data);
  }

  private async loadEffect(key: string): Promise<void> {
    const path = spineEffectPrefabKey(key);
    // The keys are only candidates. One without a prefab is no error: it is left out, and
    // `getSpineEffect` returns undefined for it.
    if (!this.bundle!.exists(path, Prefab)) return;
    this.assertActive();
    const prefab = await this.load(path, Prefab, 'Battle effect loading was cancelled');
    this.effectAssets.set(key, readBattleEffectPrefab(prefab));
  }

  private async loadHitFrames(): Promise<void> {
    this.assertActive();
    const atlas = await this.load(HIT_ATLAS, SpriteAtlas, 'Battle hit effects loading was cancelled');
    this.hitFrames = Array.from({ length: HIT_FRAMES }, (_, i) => {
      // The frames run from `shoujitexiao_00000` to `shoujitexiao_00005`; a gap stops the loading.
      const frame = atlas.frame(`shoujitexiao_0000${i}`);
      if (!frame) throw new Error(`Missing hit effect frame: ${i}`);
      return frame;
    });
  }

  private takePopupFont(): void {
    this.assertActive();
    const font = this.sourcePopupFont;
    if (!font?.isValid) throw new Error('BattleScreen popup font is missing');
    // The font comes from outside, yet the port takes its own reference, which balances the
    // `decRef` in `release`.
    this.hold(font, 'Battle popup font loading was cancelled');
    this.popupFont = font;
  }
}
