/*
 * Keeps the sorted letters of the mailbox and sends the requests about them. The list changes only
 * through applyInfo, which replaces it, and applyUpdate, which merges into it; the requests do not
 * touch it. Every change makes a new array and sorts it again.
 */
import { type Long, longEquals, longToDecimalString, numberToLong } from '../../../base/longValue';
import { ModelBase } from '../../../core/models';
import { Context } from '../../../core/serviceContainer';
import { accountProtocol, showAccountError } from '../../../net/accountProtocol';
import type { s2c_player_mail_update, t_player_mail } from '../../../net/schema/player';
import { PlayerPrefService } from '../../../player/playerPref';
import { claimMailRewards } from './claimMailRewards';
import { isUnread, type MailInfo } from './mailRules';

/** Unread letters first, then the latest, then the largest id. */
function compare(left: t_player_mail, right: t_player_mail): number {
  const [a, b] = [longToDecimalString(left.id), longToDecimalString(right.id)];
  // Each term is 0 on a tie and hands over to the next. For ids the longer decimal string is the
  // larger number: 100 comes before 99, which comparing the text alone would reverse.
  return (
    Number(isUnread(right)) - Number(isUnread(left)) ||
    (right.create_timestamp ?? 0) - (left.create_timestamp ?? 0) ||
    b.length - a.length ||
    (b > a ? 1 : b < a ? -1 : 0)
  );
}

/** The letters that the list shows, in its order, and what can be asked for them. */
export class MailListModel extends ModelBase {
  mailList: readonly t_player_mail[] = [];

  applyInfo({ mail_list = [] }: MailInfo): void {
    // Copied first, because sort works in place and the array may be the player store's own.
    this.mailList = [...mail_list].sort(compare);
  }

  applyUpdate({ update_list = [], del_list = [] }: s2c_player_mail_update): void {
    const replaced = (mail: t_player_mail) => update_list.some(({ id }) => longEquals(id, mail.id));
    const deleted = (mail: t_player_mail) => del_list.some((id) => longEquals(id, mail.id));
    const kept = this.mailList.filter((mail) => !replaced(mail));
    // Deletion comes after the merge, so a letter named in both lists is gone.
    this.mailList = [...kept, ...update_list].filter((mail) => !deleted(mail)).sort(compare);
  }

  requestInfo(): void {
    accountProtocol.request('player_mail_info', {}).catch(showAccountError);
  }

  requestRead(id: Long | undefined): void {
    // A letter without an id cannot be named to the server, so nothing is sent.
    if (id) accountProtocol.request('player_mail_read', { id }).catch(showAccountError);
  }

  /** Those of all letters. */
  requestReward(): Promise<void> {
    // Unlike the other requests, a failure is not shown here but reaches the caller.
    return claimMailRewards(numberToLong(0));
  }

  /**
   * Names no letters: which ones go is the server's decision.
   */
  requestDeleteRead(): void {
    accountProtocol.request('player_mail_delete', {}).catch(showAccountError);
  }

  cachedInfo(): MailInfo {
    // Without the store mail_list is undefined, which applyInfo takes as an empty mailbox.
    return { mail_list: Context.getService(PlayerPrefService)?.playerModel.mailList };
  }
}
