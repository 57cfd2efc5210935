import { EventTrigger, GameEvent } from '../../core/events';
import { BindViewModel } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import { BagCapacityPresenter } from '../../equipment/items/bagCapacityPresenter';
import { type ListNode, setAvailable, setText, showList } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { type MailListItemData, MailListViewModel } from './mailListViewModel';

/** The mailbox. */
@BindViewModel(MailListViewModel)
export class MailListView extends ViewBase<MailListViewModel> {
  mails!: ListNode<MailListItemData>;
  empty!: Node;
  claimAll!: Node;
  deleteRead!: Node;
  private claiming = false;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    const { viewModel } = this;
    const views = Context.getService(ViewService)!;
    const bag = new BagCapacityPresenter(views, () => this.close());
    viewModel.openMail = (mail) => void views.openUI(ViewKeys.MailDesView, { mail });
    this.own(() => bag.dispose());
    this.own(
      EventTrigger.subscribe([GameEvent.MailInfoUpdate], (info) => {
        viewModel.handleInfoUpdate({ mail_list: [...info.mail_list] });
      }),
    );
    this.own(
      EventTrigger.subscribe([GameEvent.MailUpdate], (update) => void viewModel.handleMailUpdate(update)),
    );
    this.follow(viewModel.mailListRefresh, ({ resetOffset }) => {
      const { mailItems } = viewModel;
      showList(this.mails, mailItems, resetOffset);
      setText(this.empty, mailItems.length === 0 ? text('mail_empty') : '');
    });
    this.follow(viewModel.hasRewardMailState, (some) => setAvailable(this.claimAll, some));
    this.follow(viewModel.hasReadMailState, (some) => setAvailable(this.deleteRead, some));
    this.claimAll.on('click', () => void this.claim(bag));
    this.deleteRead.on('click', () => {
      if (viewModel.hasReadMail) viewModel.requestDeleteRead();
    });
    viewModel.requestInfo();
  }

  private async claim(bag: BagCapacityPresenter): Promise<void> {
    if (this.claiming || !this.viewModel.hasRewardMail) return;
    this.claiming = true;
    try {
      await this.viewModel.requestOneKeyReward();
    } catch (error) {
      bag.report(error);
    } finally {
      this.claiming = false;
    }
  }
}
