/*
 * Holds the two volumes and sends redeem codes to the server. A changed volume goes into the
 * preferences in memory at once, and a timer writes them out when the changes pause; disposing
 * writes what is still due. A code passes only when no other is pending, and its result counts
 * only while the model and the session last.
 */
import { clamp } from '../../../base/clamp';
import type { Undo } from '../../../base/undo';
import { wallTimers } from '../../../base/wallTimers';
import { GamePrefService } from '../../../core/gamePref';
import { ModelBase } from '../../../core/models';
import { Observable } from '../../../core/observable';
import { sentenceOf } from '../../../core/sentenceOf';
import { Context } from '../../../core/serviceContainer';
import { text } from '../../../core/text/text';
import { accountProtocol } from '../../../net/accountProtocol';

/** After the last change: a slider that is dragged writes once. */
const SAVE_DELAY_MS = 180;

type Volume = 'bgmVolume' | 'sfxVolume';

/** The volumes of this device, and codes that the server turns into rewards. */
export class SettingModel extends ModelBase {
  readonly bgmVolume: Observable<number>;
  readonly sfxVolume: Observable<number>;
  /** A code is on its way to the server. */
  readonly redeemPending = new Observable(false);
  private readonly preferences = Context.getService(GamePrefService);
  /**
   * Set exactly while a change waits to be written, so dispose can tell whether a save is due.
   */
  private stopSaving: Undo | null = null;

  constructor() {
    super();
    // Without stored preferences both volumes start at 1, the top of the range.
    const stored = this.preferences?.gamePrefModel;
    this.bgmVolume = new Observable(stored?.bgmVolume ?? 1);
    this.sfxVolume = new Observable(stored?.sfxVolume ?? 1);
  }

  /** True when the server took the code in this session. Its rewards come as an event. */
  async redeem(code: string): Promise<boolean> {
    if (this.disposed) return false;
    const wanted = code.trim();
    // Pending is tested first, so a blank code during a running request is told to wait.
    const refusal = this.redeemPending.value
      ? 'setting_redeem_pending'
      : wanted
        ? null
        : 'setting_redeem_empty';
    if (refusal) {
      this.showToast(text(refusal));
      return false;
    }
    const isSession = accountProtocol.currentSession();
    const isCurrent = () => !this.disposed && isSession();
    // Nothing is awaited between the test above and this line, so two quick taps cannot both get
    // through.
    this.redeemPending.value = true;
    try {
      await accountProtocol.request('redeem_code', { code: wanted });
      return isCurrent();
    } catch (error) {
      if (isCurrent()) this.showToast(sentenceOf(error));
      return false;
    } finally {
      // Released even when the session has changed, otherwise no further code could be redeemed in
      // this window.
      if (!this.disposed) this.redeemPending.value = false;
    }
  }

  setBgmVolume(value: number): void {
    this.store('bgmVolume', value);
  }

  setSfxVolume(value: number): void {
    this.store('sfxVolume', value);
  }

  override dispose(): void {
    super.dispose();
    // A volume still waiting for its timer is written now instead of being lost.
    if (this.stopSaving) this.save();
  }

  private store(volume: Volume, value: number): void {
    const settings = this.preferences?.gamePrefModel;
    // Limits to the range 0 to 1 and keeps two decimals: 0.456 becomes 46 / 100 = 0.46, and -3
    // becomes 0.
    const rounded = Math.round(100 * clamp(value, 0, 1)) / 100;
    // Moves too small to change the rounded value neither write nor restart the delay: 0.456 and
    // 0.459 are both 0.46.
    if (this.disposed || !settings || settings[volume] === rounded) return;
    settings[volume] = rounded;
    // The earlier timer is dropped, so the delay counts from the latest change, and one save
    // covers both volumes.
    this.stopSaving?.();
    this.stopSaving = wallTimers.after(SAVE_DELAY_MS, () => this.save());
  }

  private save(): void {
    // Also stops the timer when dispose gets here before it, so the same change is not written
    // twice.
    this.stopSaving?.();
    this.stopSaving = null;
    this.preferences?.save();
  }
}
