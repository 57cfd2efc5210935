/*
 * Turns the letters of the model into row data and tells the view when to redraw. Incoming data is
 * applied to the model first, then refresh recomputes the two button states and raises the list
 * signal. Requests are passed on to the model, and their effects come back through the two handle
 * methods.
 */
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import type { s2c_player_mail_update, t_player_mail } from '../../net/schema/player';
import { MailListModel } from './state/mailListModel';
import { hasRewards, isClaimable, isDone, isRewarded, isUnread, type MailInfo } from './state/mailRules';
import { mailTime } from './state/mailTime';

export interface MailListItemData {
  readonly title: string;
  readonly startTime: string;
  readonly unread: boolean;
  readonly read: boolean;
  /** There are rewards to claim. */
  readonly haveReward: boolean;
  readonly rewarded: boolean;
  readonly onClick: () => void;
}

@BindModel(MailListModel)
export class MailListViewModel extends ViewModelBase<MailListModel> {
  /** Rises with every change; a whole new list begins at its top. */
  readonly mailListRefresh = new Observable({ version: 0, resetOffset: true });
  /**
   * Derived from the letters in refresh; the view reads them to enable its two buttons.
   */
  readonly hasRewardMailState = new Observable(false);
  readonly hasReadMailState = new Observable(false);
  /** How a tapped letter is shown. */
  openMail: (mail: t_player_mail) => void = () => {};
  /** One a letter, the same as long as the letter is: rows that did not change are not drawn again. */
  private readonly items = new WeakMap<t_player_mail, MailListItemData>();

  get hasRewardMail(): boolean {
    return this.hasRewardMailState.value;
  }

  get hasReadMail(): boolean {
    return this.hasReadMailState.value;
  }

  get mailItems(): readonly MailListItemData[] {
    return this.model.mailList.map((mail) => {
      // Keyed by the letter object, not by its id. An update that brings a new object for the same
      // id therefore gets a new item, while a letter changed in place would keep its old one.
      // Items of dropped letters can be collected.
      const item = this.items.get(mail) ?? this.itemOf(mail);
      this.items.set(mail, item);
      return item;
    });
  }

  /**
   * The cached letters fill the list first, so the window need not wait for the server.
   */
  requestInfo(): void {
    this.handleInfoUpdate(this.model.cachedInfo());
    this.model.requestInfo();
  }

  requestOneKeyReward(): Promise<void> {
    return this.model.requestReward();
  }

  requestDeleteRead(): void {
    this.model.requestDeleteRead();
  }

  /**
   * A whole list replaces the old one and scrolls to the top. False means that there was no data
   * and nothing changed.
   */
  handleInfoUpdate(info: MailInfo | undefined): boolean {
    if (!info) return false;
    this.model.applyInfo(info);
    this.refresh(true);
    return true;
  }

  /**
   * Merges changes into the list and leaves the scroll position alone.
   */
  handleMailUpdate(update: s2c_player_mail_update | undefined): boolean {
    if (!update) return false;
    this.model.applyUpdate(update);
    this.refresh(false);
    return true;
  }

  private refresh(resetOffset: boolean): void {
    const { mailList } = this.model;
    // The button states are set before the list signal, so whoever follows the list already finds
    // them up to date.
    this.hasRewardMailState.value = mailList.some(isClaimable);
    this.hasReadMailState.value = mailList.some(isDone);
    this.mailListRefresh.value = { version: this.mailListRefresh.value.version + 1, resetOffset };
  }

  /**
   * A snapshot of the letter. With rewards and status 2 it is read and haveReward is true; with
   * status 3 haveReward turns false and rewarded true.
   */
  private itemOf(mail: t_player_mail): MailListItemData {
    const unread = isUnread(mail);
    return {
      title: mail.title ?? '',
      startTime: mailTime(mail.create_timestamp),
      unread,
      read: !unread,
      haveReward: isClaimable(mail),
      rewarded: hasRewards(mail) && isRewarded(mail),
      onClick: () => this.open(mail),
    };
  }

  private open(mail: t_player_mail): void {
    // The letter opens without waiting for the answer. Its status is not changed here, so its row
    // stays unread until an update arrives.
    if (isUnread(mail)) this.model.requestRead(mail.id);
    this.openMail(mail);
  }
}
