import { longToNumber, numberToLong } from '../src/base/longValue';
import { MAIL_DAYS } from '../src/core/config/constants';
import type { t_player_mail } from '../src/net/schema/player';
import { bagHasRoom } from './equipment';
import { grant, holdsEquipment, sumRewards } from './goods';
import { type Handlers, type Mirror, mirror, refuseIf, required } from './requests';
import { type Role, secondsNow } from './role';
import { type Goods, TABLES } from './tables';

const MailStatus = { Unread: 1, Read: 2, Rewarded: 3 } as const;

interface Mail {
  readonly id: number;
  readonly title: string;
  readonly content: string;
  readonly reward: readonly Goods[];
  readonly sentAt: number;
  status: number;
}

export type MailState = Map<number, Mail>;

/** Rows of "base_mail". */
export const MailRow = { Welcome: 1, BagFull: 2, FirstDefeat: 3, MineOpen: 4, GoldOpen: 5 } as const;

/** Other goods take the place of the row's where they are given. */
export function sendMail(role: Role, rowId: number, reward = TABLES.mails.get(rowId)!.reward): void {
  const { title, content } = TABLES.mails.get(rowId)!;
  const id = role.game.newId();
  role.mail.set(id, { id, title, content, reward, sentAt: secondsNow(role), status: MailStatus.Unread });
}

const LIFETIME_SECONDS = MAIL_DAYS * 86400;
const endOf = ({ sentAt }: Mail) => sentAt + LIFETIME_SECONDS;

export function expireMail(role: Role): void {
  for (const mail of [...role.mail.values()]) if (endOf(mail) <= secondsNow(role)) role.mail.delete(mail.id);
}

const record = (mail: Mail): t_player_mail => ({
  id: numberToLong(mail.id),
  title: mail.title,
  content: mail.content,
  status: mail.status,
  create_timestamp: mail.sentAt,
  end_timestamp: endOf(mail),
  reward: mail.reward.map((goods) => {
    const row =
      TABLES.equipment.get(goods.id) ?? TABLES.items.get(goods.id) ?? TABLES.resources.get(goods.id)!;
    return { base_id: goods.id, num: numberToLong(goods.num), quality: row.quality, lv: 0, name: row.name };
  }),
});

const waits = ({ reward, status }: Mail) => reward.length > 0 && status !== MailStatus.Rewarded;
export const hasNewMail = ({ mail }: Role) =>
  [...mail.values()].some((one) => one.status === MailStatus.Unread || waits(one));

export const mailMirrors: readonly Mirror[] = [
  mirror(
    ({ mail }) => new Map([...mail].map(([id, one]) => [id, record(one)])),
    ({ added, updated, removed }, push) =>
      push('player_mail_update', {
        update_list: [...added, ...updated],
        del_list: removed.map((id) => numberToLong(Number(id))),
      }),
  ),
];

export const mailHandlers = {
  player_mail_info: ({ mail }) => ({ mail_list: [...mail.values()].map(record) }),

  player_mail_read(role, { id }) {
    const mail = required(role.mail.get(longToNumber(id)), '邮件不存在');
    if (mail.status === MailStatus.Unread) mail.status = MailStatus.Read;
    return { ret: 1 };
  },

  /** Without an id, everything that can be taken. */
  player_mail_reward(role, { id }) {
    const wanted = longToNumber(id);
    const mails = [...role.mail.values()].filter((one) => waits(one) && (wanted === 0 || one.id === wanted));
    refuseIf(mails.length === 0, '没有可领取的附件');
    refuseIf(mails.some(({ reward }) => holdsEquipment(reward)) && !bagHasRoom(role), '装备背包已满');
    const reward = mails.flatMap((mail) => {
      mail.status = MailStatus.Rewarded;
      return grant(role, mail.reward);
    });
    return { reward: sumRewards(reward) };
  },

  player_mail_delete({ mail }) {
    for (const one of [...mail.values()])
      if (one.status !== MailStatus.Unread && !waits(one)) mail.delete(one.id);
    return { ret: 1 };
  },
} satisfies Handlers;
