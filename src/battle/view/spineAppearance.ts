/*
 * Builds a skeleton that carries equipment textures and puts it on a figure without losing its
 * place in the animation. `apply` answers a repeated key with the promise it already has; a new
 * key makes earlier requests stale, and these stop at their next check. Loading hands over the
 * data together with the `dispose` that gives back the references taken for it. `change` then
 * swaps the data in and disposes the previous look last. The component also holds the base itself,
 * from which every look is derived.
 */
import { Generation } from '../../base/generation';
import { Component, game } from '../../engine';
import { assets, keepAtHand, Texture2D } from '../../engine/assets';
import { type Skeleton, SkeletonData } from '../../engine/spine';
import type { CharacterAppearance } from '../sim/ports';
import { type AppearanceTexture, buildSpineAppearanceData } from './appearanceData';
import { SpinePreviewShadow } from './footShadow';

/** A skeleton that wears something. Whoever asked for it disposes it. */
export interface AppearanceAsset {
  /** The base itself for a look without equipment. */
  readonly data: SkeletonData;
  dispose(): void;
}

/**
 * Keeps the hashes apart if the module is loaded anew, when the counter below starts from 0 again.
 */
const moduleLoadedAt = Date.now();
let derivations = 0;

/** Draws the equipment into a copy of the skeleton. A failure leaves nothing held. */
export async function loadSpineAppearanceAsset(
  base: SkeletonData,
  appearance: CharacterAppearance,
  isCancelled: () => boolean,
): Promise<AppearanceAsset> {
  const textures: Texture2D[] = [];
  let derived: SkeletonData | null = null;
  let disposed = false;
  const dispose = () => {
    // A second call must not lower the reference counts again.
    if (disposed) return;
    disposed = true;
    derived?.destroy();
    for (const texture of textures) texture.decRef();
    base.decRef();
  };
  // Called after each wait. The error it throws leads to the catch below, which releases whatever
  // has been taken so far.
  const check = () => {
    if (isCancelled()) throw new Error('Appearance loading cancelled');
  };

  base.addRef();
  try {
    check();
    // `derived` stays null here, so disposing this asset gives back one reference and does not
    // destroy the base.
    if (appearance.attachments.length === 0 && appearance.hiddenSlots.length === 0)
      return { data: base, dispose };
    const entries = await loadTextures(appearance, textures, check);
    await game.timeForWork();
    check();
    derived = derive(base, appearance, entries, textures);
    check();
    return { data: derived, dispose };
  } catch (error) {
    dispose();
    throw error;
  }
}

const keptLooks = new Generation();

/** Keeps the pictures of the one look at hand in which the hero will most likely be seen next. */
export async function keepLook({ attachments }: CharacterAppearance): Promise<void> {
  // A later call makes this one stale, so the newest look is the one kept even if an older one
  // finishes loading after it.
  const isNewest = keptLooks.next();
  // Attachments that share a picture fall together under one key and load it once.
  const wanted = new Map(attachments.map((one) => [`${one.bundle}/${one.texturePath}`, one]));
  const loads = [...wanted.values()].map(async ({ bundle, texturePath }) =>
    (await assets.loadBundle(bundle)).load(texturePath, Texture2D),
  );
  // A picture that fails is left out and the others are still kept; callers that do not wait for
  // this get no rejection from a failed load.
  const results = await Promise.allSettled(loads);
  const loaded = results.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []));
  if (isNewest()) keepAtHand('look', loaded);
}

/** One after the other; each picture once, held in `held`. */
async function loadTextures(
  { attachments }: CharacterAppearance,
  held: Texture2D[],
  check: () => void,
): Promise<AppearanceTexture[]> {
  const entries: AppearanceTexture[] = [];
  for (const { bundle, texturePath: path } of attachments) {
    // Attachments may share a picture. Three of them with the paths A, A and B give two entries,
    // with the pages equipment-page-0.png and equipment-page-1.png.
    if (entries.some((entry) => entry.bundle === bundle && entry.path === path)) continue;
    const home = await assets.loadBundle(bundle);
    check();
    const texture = await home.load(path, Texture2D);
    // Held before the check, so that a load cancelled at this very moment still gives the texture
    // back.
    held.push(texture.addRef());
    check();
    const { length: i } = entries;
    const { width, height } = texture;
    entries.push({
      bundle,
      path,
      page: `equipment-page-${i}.png`,
      region: `equipment-region-${i}`,
      width,
      height,
    });
  }
  return entries;
}

function derive(
  base: SkeletonData,
  appearance: CharacterAppearance,
  entries: readonly AppearanceTexture[],
  textures: readonly Texture2D[],
): SkeletonData {
  const hash = `equipment-${moduleLoadedAt}-${++derivations}`;
  const { json, atlas } = buildSpineAppearanceData(base.json, base.atlasText, appearance, entries, hash);
  // Textures and names are parallel lists, the base's pages first. `loadTextures` adds one texture
  // and one entry per picture in the same order, and that order must be kept.
  const data = new SkeletonData({
    json,
    atlasText: atlas,
    textures: [...base.textures, ...textures],
    textureNames: [...base.textureNames, ...entries.map(({ page }) => page)],
    name: `${base.name}-equipment`,
  });
  try {
    // Reading `rig` here brings a failure to light before the figure's skeleton has been touched.
    void data.rig;
  } catch {
    throw new Error('Unable to build Spine appearance data');
  }
  return data;
}

/** Dresses a figure that is shown outside a battle; it goes on moving while it changes. */
export class SpineAppearance extends Component {
  skeleton!: Skeleton;

  private base: SkeletonData | null = null;
  private current: AppearanceAsset | null = null;
  private readonly looks = new Generation();
  private requestedKey: string | null = null;
  private pending: Promise<boolean> = Promise.resolve(true);
  private shadow: SpinePreviewShadow | null = null;

  override onLoad(): void {
    this.shadow = new SpinePreviewShadow(this.skeleton, 'HeroShadow');
  }

  override onEnable(): void {
    this.shadow?.sync();
  }

  override onDisable(): void {
    this.shadow?.hide();
  }

  override onDestroy(): void {
    // Makes requests still loading stale; they release their own assets, as `current` does not
    // know them yet.
    this.looks.next();
    this.requestedKey = null;
    this.shadow?.dispose();
    this.shadow = null;
    this.current?.dispose();
    this.current = null;
    this.base?.decRef();
    this.base = null;
  }

  /** Resolves true once the look is shown, false when it failed or a newer one took its place. */
  apply(appearance: CharacterAppearance): Promise<boolean> {
    if (!this.isValid || !this.skeleton.isValid) return Promise.resolve(false);
    if (appearance.key === this.requestedKey) return this.pending;
    // Taken once, at the first look. Later the skeleton carries a derived copy, and building on
    // that would pile one look's equipment on another's.
    this.base ??= this.skeleton.skeletonData?.addRef() ?? null;
    if (!this.base) return Promise.resolve(false);
    this.requestedKey = appearance.key;
    const isNewest = this.looks.next();
    const isStale = () => !isNewest() || !this.isValid || !this.skeleton.isValid;
    this.pending = this.change(this.base, appearance, isStale).catch((error) => {
      // A stale request ends quietly: `requestedKey` then belongs to a newer one and must not be
      // cleared.
      if (!isStale()) {
        // The same look may be tried again.
        this.requestedKey = null;
        console.error('[Appearance] keeping previous appearance', error);
      }
      return false;
    });
    return this.pending;
  }

  private async change(
    base: SkeletonData,
    appearance: CharacterAppearance,
    isStale: () => boolean,
  ): Promise<boolean> {
    const asset = await loadSpineAppearanceAsset(base, appearance, isStale);
    // A newer request can still slip in between the last check of the loading and this line. The
    // asset belongs to this method by now, so it has to be disposed here.
    if (isStale()) {
      asset.dispose();
      return false;
    }
    const previous = this.current;
    // The clip has to be read before the data is replaced; `resume` then starts it on whichever
    // data is in place.
    const resume = this.rememberAnimation();
    try {
      this.skeleton.skeletonData = asset.data;
      resume();
      this.current = asset;
      this.shadow?.sync();
    } catch (error) {
      // The old data goes back first and the new asset is disposed afterwards, so the skeleton is
      // not left with destroyed data.
      this.current = previous;
      this.skeleton.skeletonData = previous?.data ?? base;
      resume();
      asset.dispose();
      throw error;
    }
    void keepLook(appearance);
    // Left until now because the skeleton was using it up to the swap, and the catch above needs
    // it to go back.
    previous?.dispose();
    return true;
  }

  /** Returns what starts the present clip again at the same moment. */
  private rememberAnimation(): () => void {
    const { skeleton } = this;
    const entry = skeleton.getCurrent();
    // A clip at 0.4 goes on from 0.4 with its own loop setting; if none is playing, the default
    // animation starts at 0 and loops.
    const name = entry?.animation.name ?? skeleton.defaultAnimation;
    const loop = entry?.loop ?? true;
    const time = entry?.trackTime ?? 0;
    return () => {
      const next = name ? skeleton.setAnimation(0, name, loop) : null;
      if (next) next.trackTime = time;
    };
  }
}
