/*
 * Connects the mailbox window to its view model. Server events go into the view model, which
 * signals back through observables, and the list, the empty hint and the buttons are redrawn from
 * those. Taps on the buttons go the other way, as requests. The observers are set up before the
 * first data is asked for.
 */
import { EventTrigger, GameEvent } from '../../core/events';
import { BindViewModel } from '../../core/models';
import { Context } from '../../core/serviceContainer';
import type { Node } from '../../engine';
import { type ListNode, setAvailable, showList } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { MailClaim } from './mailClaim';
import { type MailListItemData, MailListViewModel } from './mailListViewModel';

/** The mailbox. */
@BindViewModel(MailListViewModel)
export class MailListView extends ViewBase<MailListViewModel> {
  mails!: ListNode<MailListItemData>;
  empty!: Node;
  claimAll!: Node;
  deleteRead!: Node;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    const { viewModel } = this;
    const views = Context.getService(ViewService)!;
    const claim = new MailClaim(this, () => this.close());
    viewModel.openMail = (mail) => void views.openUI(ViewKeys.MailDesView, { mail });
    this.own(
      EventTrigger.subscribe([GameEvent.MailInfoUpdate], (info) => void viewModel.handleInfoUpdate(info)),
    );
    this.own(
      EventTrigger.subscribe([GameEvent.MailUpdate], (update) => void viewModel.handleMailUpdate(update)),
    );
    // The signal says only whether to scroll to the top; the rows themselves are read from the
    // view model here.
    this.follow(viewModel.mailListRefresh, ({ resetOffset }) => {
      const { mailItems } = viewModel;
      showList(this.mails, mailItems, resetOffset);
      this.empty.active = mailItems.length === 0;
    });
    // Depends on two things, rewards to claim and a claim under way, so it is run again when
    // either of them changes.
    const renderClaim = () => setAvailable(this.claimAll, viewModel.hasRewardMail && !claim.isRunning);
    this.follow(viewModel.hasRewardMailState, renderClaim);
    claim.onRunning(renderClaim);
    this.follow(viewModel.hasReadMailState, (some) => setAvailable(this.deleteRead, some));
    this.claimAll.on('click', () => {
      // Both conditions are tested again at the tap, so a second claim does not start while one
      // runs.
      if (viewModel.hasRewardMail && !claim.isRunning) void claim.run(() => viewModel.requestOneKeyReward());
    });
    this.deleteRead.on('click', () => {
      if (viewModel.hasReadMail) viewModel.requestDeleteRead();
    });
    // Comes last: it applies the cached letters at once, and the observers above have to be there
    // for them and for the server's answer.
    viewModel.requestInfo();
  }
}
