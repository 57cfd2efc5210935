/*
 * Passes volume changes from the sliders on to two places, the model that stores them and the
 * audio service that plays them. Codes go straight to the model.
 */
import { AudioService } from '../../core/audioService';
import { BindModel, ViewModelBase } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import { SettingModel } from './state/settingModel';

/** A volume is heard at once and stored a moment later. */
@BindModel(SettingModel)
export class SettingViewModel extends ViewModelBase<SettingModel> {
  /**
   * The model's own observables, not copies, so the model has to exist once the base constructor
   * returns.
   */
  readonly bgmVolume = this.model.bgmVolume;
  readonly sfxVolume = this.model.sfxVolume;
  readonly redeemPending = this.model.redeemPending;

  constructor() {
    super();
    const audio = Context.getService(AudioService);
    this.own(
      this.bgmVolume.on((volume) => {
        // The model rounds only what it stores: 0.456 is played as it is and saved as 0.46.
        this.model.setBgmVolume(volume);
        audio?.setBgmVolume(volume);
      }),
    );
    this.own(
      this.sfxVolume.on((volume) => {
        this.model.setSfxVolume(volume);
        audio?.setSfxVolume(volume);
      }),
    );
  }

  redeem(code: string): Promise<boolean> {
    return this.model.redeem(code);
  }
}
