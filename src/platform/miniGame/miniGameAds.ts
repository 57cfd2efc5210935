/*
 * Creates, shows and destroys the advertisements of a mini-game host and turns what happens into
 * result records. A show passes through find, which refuses or delivers an object, and then waits
 * either for the close event of a rewarded advertisement or for the host's show call of the other
 * kinds. What differs between hosts comes in through the manners object. Listeners live in two
 * groups, those kept as long as the advertisement and those of a single rewarded show. After
 * dispose, shows are answered with the DISPOSED record.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { failure } from '../failure';
import type { SdkAdOptions, SdkResult, SdkRewardAdResult } from '../sdkTypes';
import { HostListeners } from './hostListeners';

/**
 * One record is handed to many callers, so it is frozen against changes by one of them.
 */
export const DISPOSED = Object.freeze({ success: false, errMsg: 'SDK service disposed' });

/** An advertisement of a host. Any function but `show` may be missing. */
interface MiniGameAd {
  show(): unknown;
  load?(): unknown;
  hide?(): void;
  destroy?(): void;
}

type CreateAd = (options: object) => MiniGameAd | null | undefined;

export interface MiniGameAdHost {
  createRewardedVideoAd?: CreateAd;
  createInterstitialAd?: CreateAd;
  createBannerAd?: CreateAd;
}

type AdKind = 'rewarded' | 'interstitial' | 'banner';

interface AdTraits {
  create: keyof MiniGameAdHost;
  idMissing: TextKey;
  unsupported: TextKey;
  createFailed: TextKey;
  failed: TextKey;
}

/**
 * Lets one path serve the three kinds: find and create look up here which host function to call
 * and which text explains a failure.
 */
export const AD_TRAITS: Readonly<Record<AdKind, AdTraits>> = {
  rewarded: {
    create: 'createRewardedVideoAd',
    idMissing: 'sdk_reward_ad_id_missing',
    unsupported: 'sdk_reward_ad_unsupported',
    createFailed: 'sdk_reward_ad_create_failed',
    failed: 'sdk_reward_ad_failed',
  },
  interstitial: {
    create: 'createInterstitialAd',
    idMissing: 'sdk_interstitial_id_missing',
    unsupported: 'sdk_interstitial_unsupported',
    createFailed: 'sdk_interstitial_create_failed',
    failed: 'sdk_interstitial_failed',
  },
  banner: {
    create: 'createBannerAd',
    idMissing: 'sdk_banner_id_missing',
    unsupported: 'sdk_banner_unsupported',
    createFailed: 'sdk_banner_create_failed',
    failed: 'sdk_banner_failed',
  },
};

/** The host answered with nothing that could be shown. */
export class EmptyAdError extends Error {}

/** In what the hosts differ. */
interface AdManners {
  host(): MiniGameAdHost | undefined;
  errorText(error: unknown, fallback: TextKey): string;
  /** The answer when an advertisement could not be made; it may also throw. */
  creationFailed(kind: AdKind, error: unknown): SdkResult;
  /** Sees every new advertisement; what it registers ends with the advertisement. */
  watch?(listeners: HostListeners, kind: AdKind, adUnitId: string): void;
  debug(label: string, detail: unknown): void;
}

interface CloseRecord {
  isEnded?: boolean;
}

/**
 * The advertisements of a mini-game host. Each unit has one object that all its shows share; only banners are made
 * anew every time, and there is one at most.
 */
export class MiniGameAds {
  private readonly cached = {
    rewarded: new Map<string, MiniGameAd>(),
    interstitial: new Map<string, MiniGameAd>(),
  };
  /**
   * Holds the listeners that manners.watch registers for the life of an advertisement; destroyAd
   * ends them.
   */
  private readonly watchers = new Map<MiniGameAd, HostListeners>();
  /**
   * The finishers of rewarded shows not yet answered. Membership is the mark that a show is still
   * open.
   */
  private readonly pendingShows = new Set<(result: SdkRewardAdResult) => void>();
  private banner: MiniGameAd | null = null;
  private disposed = false;

  constructor(private readonly manners: AdManners) {}

  /** So that the host loads it before anyone asks. */
  prepareRewardAd(adUnitId: string): void {
    // Goes past find, so an error while creating reaches the caller instead of becoming a refusal.
    if (this.manners.host()?.createRewardedVideoAd) this.obtain('rewarded', adUnitId);
  }

  /** Ends when the player closes the advertisement, however long that takes. */
  async showRewardAd({ adUnitId }: SdkAdOptions): Promise<SdkRewardAdResult> {
    const { ad, refusal } = this.find('rewarded', adUnitId, (id) => this.obtain('rewarded', id));
    return ad ? this.playRewardAd(ad) : { ...refusal, rewarded: false };
  }

  /** Answers as soon as it is seen. */
  async showInterstitialAd({ adUnitId }: SdkAdOptions): Promise<SdkResult> {
    const { ad, refusal } = this.find('interstitial', adUnitId, (id) => this.obtain('interstitial', id));
    return ad
      ? this.outcome(
          'interstitial',
          showOrReload(ad, () => this.disposed),
        )
      : refusal;
  }

  async showBannerAd({ adUnitId, style = {}, extra }: SdkAdOptions): Promise<SdkResult> {
    const { ad, refusal } = this.find('banner', adUnitId, (id) => {
      // Runs only after find has checked the id and the host, so a refusal for those reasons
      // leaves the present banner on the screen. If creation then fails, the old banner is already
      // gone and none is kept.
      this.hideBannerAd();
      this.banner = this.create('banner', id, { style, ...extra });
      return this.banner;
    });
    // The async wrapper turns an exception thrown directly by show into a rejection that outcome
    // can handle.
    return ad ? this.outcome('banner', (async () => ad.show())()) : refusal;
  }

  hideBannerAd(): void {
    const { banner } = this;
    if (!banner) return;
    this.banner = null;
    // Hiding and destroying are attempted separately, so a failed hide does not keep the banner
    // from being destroyed.
    this.attempt('banner.hide.error', () => banner.hide?.());
    this.destroyAd(banner);
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    // Open shows are answered before their objects are destroyed, so an event set off by the
    // destruction cannot change the answer. The copy is there because each finisher removes itself
    // from the set.
    for (const finish of [...this.pendingShows]) finish({ ...DISPOSED, rewarded: false });
    this.hideBannerAd();
    for (const ads of Object.values(this.cached)) {
      for (const ad of ads.values()) this.destroyAd(ad);
      ads.clear();
    }
  }

  private find(
    kind: AdKind,
    adUnitId: string | undefined,
    make: (adUnitId: string) => MiniGameAd,
  ): { ad: MiniGameAd; refusal?: undefined } | { ad?: undefined; refusal: SdkResult } {
    const { create, idMissing, unsupported } = AD_TRAITS[kind];
    if (this.disposed) return { refusal: DISPOSED };
    if (!adUnitId) return { refusal: failure(idMissing) };
    // Checked before make, so that an old host gives the unsupported text and not a creation
    // error.
    if (!this.manners.host()?.[create]) return { refusal: failure(unsupported) };
    try {
      return { ad: make(adUnitId) };
    } catch (error) {
      return { refusal: this.manners.creationFailed(kind, error) };
    }
  }

  private obtain(kind: 'rewarded' | 'interstitial', adUnitId: string): MiniGameAd {
    const known = this.cached[kind].get(adUnitId);
    if (known) return known;
    const ad = this.create(kind, adUnitId);
    // Reached only when create has not thrown, so a failed creation is not remembered and the next
    // show tries again.
    this.cached[kind].set(adUnitId, ad);
    return ad;
  }

  private create(kind: AdKind, adUnitId: string, options: object = {}): MiniGameAd {
    const { create } = AD_TRAITS[kind];
    // Options are spread last, so a field in a banner's extra wins over adUnitId or style.
    const ad = this.manners.host()?.[create]?.({ adUnitId, ...options });
    if (!ad?.show) throw new EmptyAdError(`${create} returned an empty ad object`);
    const listeners = new HostListeners(() => ad);
    this.watchers.set(ad, listeners);
    this.manners.watch?.(listeners, kind, adUnitId);
    return ad;
  }

  private playRewardAd(ad: MiniGameAd): Promise<SdkRewardAdResult> {
    return new Promise((resolve) => {
      const listeners = new HostListeners(() => ad);
      const finish = (result: SdkRewardAdResult) => {
        // Deleting succeeds once, so the first answer wins: after a close, a late error finds
        // nothing to delete and is dropped.
        if (!this.pendingShows.delete(finish)) return;
        // The object is shared by later shows of the unit; handlers left on it would pile up and
        // hear those shows too.
        listeners.dispose();
        resolve(result);
      };
      const fail = (error: unknown) => {
        const errMsg = this.manners.errorText(error, AD_TRAITS.rewarded.failed);
        finish({ success: false, rewarded: false, raw: error, errMsg });
      };
      const close = (record?: CloseRecord) => {
        // Old hosts do not say whether it was watched to the end.
        const rewarded = record?.isEnded !== false;
        const errMsg = rewarded ? undefined : text('sdk_ad_incomplete');
        finish({ success: rewarded, rewarded, raw: record, errMsg });
      };
      const play = async () => {
        // Both handlers are in place before the show starts, so an event sent during the show call
        // is heard.
        listeners.on('Close', close);
        listeners.on('Error', fail);
        await showOrReload(ad, () => !this.pendingShows.has(finish));
      };
      // Must come before play, which runs at once up to its first await. An error event in that
      // stretch would otherwise meet an unknown finisher, be dropped, and could leave the promise
      // open.
      this.pendingShows.add(finish);
      play().catch(fail);
    });
  }

  private async outcome(kind: AdKind, shown: Promise<unknown>): Promise<SdkResult> {
    try {
      await shown;
      // showOrReload also returns quietly when disposal stops it before the second show, so a
      // normal end is no proof that something was seen.
      return this.disposed ? DISPOSED : { success: true };
    } catch (error) {
      if (this.disposed) return DISPOSED;
      const errMsg = this.manners.errorText(error, AD_TRAITS[kind].failed);
      return { success: false, raw: error, errMsg };
    }
  }

  private destroyAd(ad: MiniGameAd): void {
    // The listeners go first, while the object that they must be removed from still exists.
    this.watchers.get(ad)?.dispose();
    this.watchers.delete(ad);
    this.attempt('ad.destroy.error', () => ad.destroy?.());
  }

  private attempt(label: string, action: () => void): void {
    try {
      action();
    } catch (error) {
      this.manners.debug(label, error);
    }
  }
}

/**
 * What was not ready is loaded and shown again, unless the show has been answered meanwhile: an advertisement that
 * came after its answer would play unrewarded, perhaps beside the next one.
 */
async function showOrReload(ad: MiniGameAd, isOver: () => boolean): Promise<void> {
  try {
    await ad.show();
  } catch {
    if (isOver()) return;
    // A host without load goes straight to the second show. If load rejects, that error reaches
    // the caller and no second show is tried; the error of the first show is dropped.
    await ad.load?.();
    if (isOver()) return;
    await ad.show();
  }
}
