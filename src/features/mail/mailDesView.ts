/*
 * Shows one letter and keeps it in step with the mailbox while the window is open. `onCreate`
 * connects the parts, and `onShow` hands the letter to the view model, whose `rewardsRefresh` then
 * leads to `render`. Mailbox events go to the view model as well, and its answer decides whether
 * the window closes.
 */
import { EventTrigger, GameEvent } from '../../core/events';
import { BindViewModel } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import type { t_player_mail } from '../../net/schema/player';
import { itemCell } from '../../shell/items/itemCell';
import { checkBadge, put, setAvailable, setText, showScrollText } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { UICommonService } from '../../ui/widgets/uiCommonService';
import { MailClaim } from './mailClaim';
import { type MailChange, MailDesViewModel } from './mailDesViewModel';

/**
 * Distance between the centres of neighbouring cells; cells of 96 leave a gap of 10.
 */
const PITCH = 106;
/**
 * Visible width of the rewards, the same as the prefab's `Rewards` node. Five cells need 530 and
 * fit, six need 636 and scroll.
 */
const ROOM = 560;
const CONTENT_HEIGHT = { withRewards: 300, alone: 440 } as const;
/** The window ends below its last part. */
const PANEL_HEIGHT = { withButton: 850, withRewards: 684, alone: 604 } as const;

/** One letter with its rewards. */
@BindViewModel(MailDesViewModel)
export class MailDesView extends ViewBase<MailDesViewModel, { readonly mail?: t_player_mail }> {
  panel!: Node;
  titleLabel!: Node;
  time!: Node;
  /** The ground of the words, which has the place of the rewards when there are none. */
  paper!: Node;
  content!: Node;
  attachments!: Node;
  rewards!: ScrollView;
  claim!: Node;

  override get MaskOpacity(): number {
    return 0.5;
  }

  protected override onCreate(): void {
    const { viewModel } = this;
    const views = Context.getService(ViewService)!;
    // On the way to the bag the letter closes first, then the list.
    const claim = new MailClaim(this, async () => {
      await this.close();
      await views.closeUI(ViewKeys.MailListView);
    });
    claim.onRunning((running) => setAvailable(this.claim, !running));
    this.own(
      EventTrigger.subscribe([GameEvent.MailInfoUpdate], (info) =>
        this.react(viewModel.handleInfoUpdate(info)),
      ),
    );
    this.own(
      EventTrigger.subscribe([GameEvent.MailUpdate], (update) =>
        this.react(viewModel.handleMailUpdate(update)),
      ),
    );
    this.claim.on('click', () => {
      if (!viewModel.canRewardValue.value) return;
      // The button is not always greyed the moment a claim starts, so a second click can still
      // arrive; it gets a toast instead of a second claim.
      if (claim.isRunning) viewModel.showToast(text('account_request_waiting'));
      else void claim.run(() => viewModel.requestReward());
    });
    this.follow(viewModel.titleText, (title) => setText(this.titleLabel, title));
    this.follow(viewModel.startTimeText, (time) => setText(this.time, time));
    this.follow(viewModel.canRewardValue, (can) => {
      this.claim.active = can;
    });
    this.follow(viewModel.rewardsRefresh, () => this.render());
  }

  protected override onShow(): void {
    if (!this.viewModel.initFromParam(this.param)) void this.close();
  }

  private react(change: MailChange): void {
    // 'refresh' needs nothing here, because the observables have already passed the new copy on.
    if (change === 'close') void this.close();
  }

  private render(): void {
    const { rewards: lines, contentText, canRewardValue } = this.viewModel;
    const parts = lines.length > 0 ? 'withRewards' : 'alone';
    // A claimable letter gets 850 for the button, one with claimed rewards 684, one without
    // rewards 604.
    this.panel.height = PANEL_HEIGHT[canRewardValue.value ? 'withButton' : parts];
    const height = CONTENT_HEIGHT[parts];
    // Taken before the height changes, so that the upper edge stays put while `y` is the centre.
    // With `top` at 150 and a content height of 300, the paper gets height 324 and y -12, and -12
    // + 162 is 150 again.
    const top = this.paper.y + this.paper.height / 2;
    this.paper.set({ height: height + 24, y: top - height / 2 - 12 });
    this.content.height = height;
    showScrollText(this.content, contentText.value);

    this.attachments.active = lines.length > 0;
    const row = this.rewards.content!;
    // Loops over a copy, since destroying a child can change `children` on the way.
    for (const old of [...row.children]) old.destroy();
    row.width = Math.max(ROOM, PITCH * lines.length);
    const icons = Context.getService(UICommonService);
    for (const [i, { baseId, num, quality, lv, isGet }] of lines.entries()) {
      const cell = row.addChild(itemCell(96, { glow: true, detailOnClick: true }));
      // Spreads the cells evenly around the centre of the row: three cells stand at -106, 0 and
      // 106.
      cell.x = PITCH * (i - (lines.length - 1) / 2);
      // Quality 0, which also stands for a missing one, is passed on as undefined.
      void icons?.setIcon(cell, baseId, 1, { quality: quality || undefined, lv, lb: `×${num}`, bg: true });
      if (isGet) put(cell, checkBadge(), 58, -8);
    }
    this.rewards.scrollToTop();
  }
}
