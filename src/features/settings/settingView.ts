/*
 * Runs the settings window: binds the sliders to the volumes, locks the code controls while a code
 * is being redeemed, and answers the taps. Redeeming, pasting and joining a group wait for an
 * answer, so each checks afterwards whether the window is still there and, for the code field,
 * whether its text is still the same. Failures of the clipboard and the group are shown as toasts.
 */
import { Generation } from '../../base/generation';
import { Binder } from '../../core/binder';
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { BindViewModel } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import { NoticePort } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import { isValid, type Node } from '../../engine';
import type { EditBox, Slider } from '../../engine/ui';
import { SdkService } from '../../platform/sdkService';
import { setAvailable } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { SliderAdapter } from '../../ui/widgets/adapters';
import { SettingViewModel } from './settingViewModel';

/**
 * Looked up at each use and possibly missing, hence the optional calls below.
 */
const sdk = () => Context.getService(SdkService);
const views = () => Context.getService(ViewService);

/** Volumes, redeem codes, and the ways to announcement, name and group. */
@BindViewModel(SettingViewModel)
export class SettingView extends ViewBase<SettingViewModel> {
  music!: Slider;
  sound!: Slider;
  codeInput!: EditBox;
  redeemButton!: Node;
  pasteButton!: Node;
  btnJoinGroup!: Node;
  /** Taps on redeem or paste: what an older one reads comes too late. */
  private readonly inputs = new Generation();

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    const { viewModel } = this;
    this.own(Binder.bindTwoWay(viewModel.bgmVolume, new SliderAdapter(this.music)));
    this.own(Binder.bindTwoWay(viewModel.sfxVolume, new SliderAdapter(this.sound)));
    // The field is locked together with its buttons, so the code cannot be edited while it is on
    // its way.
    this.follow(viewModel.redeemPending, (pending) => {
      setAvailable(this.redeemButton, !pending);
      setAvailable(this.pasteButton, !pending);
      this.codeInput.enabled = !pending;
    });
    // Shown only on this one platform, and only if its SDK allows joining. The comparison fails
    // without the service, so the second call has one.
    this.btnJoinGroup.active = sdk()?.platform === SdkPlatform.DouYin && sdk()!.canJoinGroup();
  }

  async onClickExchange(): Promise<void> {
    const written = this.codeInput.text;
    // Makes any clipboard reading still under way outdated, so it cannot fill the field after this
    // tap.
    this.inputs.next();
    const redeemed = await this.viewModel.redeem(written);
    // Cleared only if the code was taken and the field still holds what was sent. A refused code
    // stays there to be corrected.
    if (redeemed && isValid(this.node) && this.codeInput.text === written) this.codeInput.text = '';
  }

  async onClickPaste(): Promise<void> {
    if (this.viewModel.redeemPending.value) {
      this.viewModel.showToast(text('setting_redeem_pending'));
      return;
    }
    // The returned check holds until the next tap on paste or redeem.
    const isNewest = this.inputs.next();
    const written = this.codeInput.text;
    const isCurrent = () => isValid(this.node) && isNewest();
    try {
      const read = await sdk()?.readClipboardText();
      // What was typed during the reading wins over the clipboard, and an older tap gives way to a
      // newer one.
      if (!isCurrent() || this.codeInput.text !== written) return;
      if (read?.success) this.codeInput.text = read.text.trim();
      else this.viewModel.showToast(read?.errMsg || text('sdk_clipboard_failed'));
    } catch {
      // A failed reading is reported only for the newest tap in an open window.
      if (isCurrent()) this.viewModel.showToast(text('sdk_clipboard_failed'));
    }
  }

  onClickAnn(): void {
    const notice = Context.getService(NoticePort)?.getStartupAnnouncement();
    void views()?.openUI(ViewKeys.AnnouncementView, { notice });
  }

  onClickChangeName(): void {
    void views()?.openUI(ViewKeys.ReNameView);
  }

  async onClickJoinGroup(): Promise<void> {
    // A rejection becomes null and a missing service gives undefined, so both take the same path
    // as an unsuccessful answer and end in the general message.
    const joined = await sdk()
      ?.joinGroup()
      .catch(() => null);
    // Success needs no message here, and a window that is gone shows none.
    if (joined?.success || !isValid(this.node)) return;
    this.viewModel.showToast(joined?.errMsg || text('setting_join_group_failed'));
  }

  onClickClose(): void {
    void this.close();
  }
}
