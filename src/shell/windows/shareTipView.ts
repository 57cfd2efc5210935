/*
 * Takes a picture of the game through the share service and hands over the entry it was opened
 * with. A click ends in a toast, with the window still open, when the service or the entry is
 * absent. Otherwise the outcome is logged and the window closes, after a reported failure as well.
 */
import { BindViewModel } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { isValid, type Node } from '../../engine';
import { type TapTapShareEntry, TapTapShareService } from '../../platform/tapTapShare';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewService } from '../../ui/views/viewService';
import { PresentedViewModel } from '../../ui/views/windowPresenter';

export interface ShareTipParams {
  /** What there is to tell of. */
  shareEntry?: TapTapShareEntry;
  /** What the picture should not show, besides this prompt. */
  hiddenNodes?: readonly Node[];
}

/** Invites the player to share a picture of the game. */
@BindViewModel(PresentedViewModel)
export class ShareTipView extends ViewBase<PresentedViewModel, ShareTipParams> {
  protected override onCreate(): void {}

  async onClickShare(): Promise<void> {
    const { viewModel } = this;
    const { shareEntry: entry, hiddenNodes = [] } = this.param;
    const service = Context.getService(TapTapShareService);
    if (!service) return viewModel.showToast(text('share_unavailable'));
    if (!entry) return viewModel.showToast(text('share_entry_missing'));
    const mask = Context.getService(ViewService)?.maskNode;
    // The prompt itself and the mask, if there is one, go before the nodes that the opener names,
    // so the opener need not list them.
    const own = mask ? [this.node, mask] : [this.node];
    const result = await service.shareGameWithScreenshot({ entry, hiddenNodes: [...own, ...hiddenNodes] });
    // The wait may outlast the window: once its node is gone, nothing is logged and nothing
    // closed.
    if (!isValid(this.node)) return;
    if (result.success) viewModel.logInfo('ShareTipView', '分享成功', result.imagePath);
    else viewModel.logWarn('ShareTipView', '分享失败', result.errMsg || '未知错误');
    await this.close();
  }

  onClickClose(): void {
    void this.close();
  }
}
