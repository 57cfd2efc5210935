import { Generation } from '../base/generation';
import { listenTo } from '../base/listenTo';
import { game } from '../engine';
import { getGlobalMiniGameSdk } from './config/runtimePlatform';
import { GamePrefService } from './gamePref';
import { Owner } from './owner';
import { Context } from './serviceContainer';

/** What is used of a mini-game host; any of it may be missing. */
interface DeviceHost {
  setKeepScreenOn?(options: { keepScreenOn: boolean; fail: (error: unknown) => void }): void;
  vibrateShort?(options: object): void;
  vibrateLong?(options: object): void;
}

const deviceHost = () => getGlobalMiniGameSdk<DeviceHost>('wx') ?? getGlobalMiniGameSdk<DeviceHost>('tt');

/** Keeps the screen awake while the game is in front, and makes the device vibrate if the player allows it. */
export class DeviceService extends Owner {
  private lock: WakeLockSentinel | null = null;
  private requesting = false;
  private foreground = true;
  /** Ends whenever a lock that is still on its way is no longer wanted. */
  private readonly generation = new Generation();

  constructor() {
    super();
    this.own(game.events.on('show', () => this.onShow()));
    this.own(game.events.on('hide', () => this.onHide()));
    // Some browsers grant the lock only after a touch.
    if (typeof document !== 'undefined')
      this.own(listenTo(document, 'pointerdown', () => void this.requestBrowserWakeLock()));
    this.onShow();
  }

  vibrateShort(): void {
    if (this.mayVibrate()) deviceHost()?.vibrateShort?.({});
  }

  vibrateLong(): void {
    if (this.mayVibrate()) deviceHost()?.vibrateLong?.({});
  }

  setMiniGameScreenOn(on: boolean): void {
    const failed = (error: unknown) => console.warn('[DeviceService] keep screen on failed', error);
    try {
      deviceHost()?.setKeepScreenOn?.({ keepScreenOn: on, fail: failed });
    } catch (error) {
      failed(error);
    }
  }

  releaseBrowserWakeLock(): void {
    const { lock } = this;
    this.lock = null;
    lock?.release().catch(() => {});
  }

  override dispose(): void {
    if (this.disposed) return;
    super.dispose();
    this.generation.next();
    this.setMiniGameScreenOn(false);
    this.releaseBrowserWakeLock();
  }

  private mayVibrate(): boolean {
    return Context.getService(GamePrefService)?.gamePrefModel.isVibrateOn === true;
  }

  private onShow(): void {
    if (this.disposed) return;
    this.foreground = true;
    this.setMiniGameScreenOn(true);
    void this.requestBrowserWakeLock();
  }

  private onHide(): void {
    this.foreground = false;
    this.generation.next();
    this.releaseBrowserWakeLock();
  }

  private async requestBrowserWakeLock(): Promise<void> {
    if (this.disposed || !this.foreground || this.lock || this.requesting) return;
    if (typeof navigator === 'undefined' || !navigator.wakeLock || document.hidden) return;
    const isWanted = this.generation.current();
    this.requesting = true;
    try {
      const lock = await navigator.wakeLock.request('screen');
      if (isWanted()) {
        this.lock = lock;
        lock.addEventListener('release', () => this.forget(lock), { once: true });
      } else {
        await lock.release();
      }
    } catch {
      // A device that refuses goes to sleep as it always does.
    } finally {
      this.requesting = false;
    }
    if (!isWanted()) void this.requestBrowserWakeLock();
  }

  private forget(lock: WakeLockSentinel): void {
    if (this.lock === lock) this.lock = null;
  }
}
