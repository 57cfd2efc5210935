import type { t_player_mail } from '../../../net/schema/player';

export enum MailStatus {
  Unread = 1,
  Read = 2,
  Rewarded = 3,
}

/** The whole mailbox, as the server or the player's store has it. */
export interface MailInfo {
  readonly mail_list?: readonly t_player_mail[];
}

/** A letter without a status is unread. */
export const isUnread = ({ status = MailStatus.Unread }: t_player_mail): boolean =>
  status === MailStatus.Unread;
export const isRewarded = ({ status }: t_player_mail): boolean => status === MailStatus.Rewarded;
export const hasRewards = ({ reward }: t_player_mail): boolean => (reward?.length ?? 0) > 0;
export const isClaimable = (mail: t_player_mail): boolean => hasRewards(mail) && !isRewarded(mail);
/** Nothing is lost with it. */
export const isDone = (mail: t_player_mail): boolean =>
  isRewarded(mail) || (mail.status === MailStatus.Read && !hasRewards(mail));
