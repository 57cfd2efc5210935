/*
 * Keeps the open letter and the texts and flags derived from it. The first letter and later copies
 * from the server both end in `show`, which replaces the model's letter and then updates the
 * observables. `rewards` is worked out on each read, so it has to be read again after
 * `rewardsRefresh`. The handlers report what happened and leave closing to the view.
 */
import { escapeMarkup } from '../../base/escapeMarkup';
import { type Long, longEquals, longToDecimalString } from '../../base/longValue';
import { BindModel, ModelBase, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import type { s2c_player_mail_update, t_player_mail } from '../../net/schema/player';
import { PlayerPrefService } from '../../player/playerPref';
import { claimMailRewards } from './state/claimMailRewards';
import { isClaimable, isRewarded, type MailInfo } from './state/mailRules';
import { mailTime } from './state/mailTime';

export interface MailRewardLine {
  readonly baseId: number;
  /** Decimal text. */
  readonly num: string;
  readonly quality: number;
  readonly lv: number;
  /** Claimed already. */
  readonly isGet: boolean;
}

/** What happened to the open letter. */
export type MailChange = 'none' | 'refresh' | 'close';

export class MailDesModel extends ModelBase {
  mail: t_player_mail | null = null;

  setMail(mail: t_player_mail | null): void {
    this.mail = mail;
  }

  /** The letter as the store has it now; nothing when it is gone. */
  currentMail(mail: t_player_mail): t_player_mail | undefined {
    const store = Context.getService(PlayerPrefService);
    // Before the store has its list, a missing letter would prove nothing, so the given copy is
    // used.
    if (!store?.isMailInfoReady) return mail;
    return store.playerModel.mailList.find(({ id }) => longEquals(id, mail.id));
  }

  get canReward(): boolean {
    return this.mail !== null && isClaimable(this.mail);
  }

  async requestReward(): Promise<void> {
    // Without an id nothing is sent. The letter is not marked as claimed here; that shows when
    // `show` receives a new copy.
    if (this.mail?.id) await claimMailRewards(this.mail.id);
  }
}

@BindModel(MailDesModel)
export class MailDesViewModel extends ViewModelBase<MailDesModel> {
  readonly titleText = new Observable(text('mail_untitled'));
  /** Marked up for a rich text. */
  readonly contentText = new Observable('');
  readonly startTimeText = new Observable('');
  readonly canRewardValue = new Observable(false);
  /** Rises when the rewards may have changed. */
  readonly rewardsRefresh = new Observable({ version: 0 });

  /**
   * False means that no letter was given or that it has left the mailbox; the observables then
   * stay as they were.
   */
  initFromParam({ mail }: { readonly mail?: t_player_mail }): boolean {
    const current = mail && this.model.currentMail(mail);
    if (current) this.show(current);
    return current !== undefined;
  }

  get rewards(): readonly MailRewardLine[] {
    const { mail } = this.model;
    const isGet = mail !== null && isRewarded(mail);
    // Lines without a positive item id are dropped. Amounts become decimal text because a Long can
    // exceed what a number holds exactly.
    return (mail?.reward ?? [])
      .filter(({ base_id = 0 }) => base_id > 0)
      .map(({ base_id, num, quality = 0, lv = 0 }) => ({
        baseId: base_id!,
        num: longToDecimalString(num),
        quality,
        lv,
        isGet,
      }));
  }

  requestReward(): Promise<void> {
    return this.model.requestReward();
  }

  handleMailUpdate(update: s2c_player_mail_update | undefined): MailChange {
    const { mail } = this.model;
    if (!update || !mail) return 'none';
    // Deletion is checked first, so a letter named in both lists closes the window.
    if (update.del_list?.some((id) => longEquals(id, mail.id))) return 'close';
    // An update names just what changed, so a letter it leaves out is simply unchanged.
    return this.take(update.update_list, mail.id) ? 'refresh' : 'none';
  }

  handleInfoUpdate(info: MailInfo | undefined): MailChange {
    const { mail } = this.model;
    if (!info || !mail) return 'none';
    // This list stands for the whole mailbox, so a letter missing from it is gone. A missing list
    // counts as empty and gives 'close' too.
    return this.take(info.mail_list, mail.id) ? 'refresh' : 'close';
  }

  /** Shows the new copy, if the list has one. */
  private take(mails: readonly t_player_mail[] = [], wanted: Long | undefined): boolean {
    const copy = mails.find(({ id }) => longEquals(id, wanted));
    if (copy) this.show(copy);
    return copy !== undefined;
  }

  private show(mail: t_player_mail): void {
    // Must come first, because `canReward` below reads the model's letter.
    this.model.setMail(mail);
    this.titleText.value = mail.title || text('mail_untitled');
    // Escaping has to precede the line breaks, or the inserted tags would be escaped too. 'a <
    // b\r\n& c' becomes 'a &lt; b<br/>&amp; c'.
    this.contentText.value = escapeMarkup(mail.content ?? '').replace(/\r?\n/g, '<br/>');
    this.startTimeText.value = mailTime(mail.create_timestamp);
    this.canRewardValue.value = this.model.canReward;
    // Comes last, so that whoever redraws on it finds the new content and claim flag in place. The
    // rising number makes each value differ from the one before.
    this.rewardsRefresh.value = { version: this.rewardsRefresh.value.version + 1 };
  }
}
