/*
 * Prepares mailboxes on the dev server for the mail list and its letters, and adds the settings
 * and developer screens. The role functions empty the mailbox, send letters anew and set the
 * status of each afterwards; `openFirst` then clicks the top row where a letter is to be opened.
 */
import { MailRow, sendMail } from '../../devserver/mail';
import type { Role } from '../../devserver/role';
import type { MailListView } from '../../src/features/mail/mailListView';
import { accountProtocol } from '../../src/net/accountProtocol';
import type { ViewBase } from '../../src/ui/views/viewBase';
import type { States } from '../states';

const LETTERS = [
  { row: MailRow.Welcome, status: 1 },
  { row: MailRow.FirstDefeat, status: 2 },
  { row: MailRow.BagFull, status: 2 },
  { row: MailRow.Welcome, status: 3 },
  { row: MailRow.FirstDefeat, status: 3 },
];

/**
 * Each round adds the five letters once, so 40 rounds give 200.
 */
function fillMailbox(role: Role, times = 1): void {
  role.mail.clear();
  for (let time = 0; time < times; time++) {
    for (const { row, status } of LETTERS) {
      sendMail(role, row);
      // The mail map keeps the order of insertion, so the letter just sent is its last value.
      [...role.mail.values()].at(-1)!.status = status;
    }
  }
}

/** Rare things, money and a long text in one letter. */
function sendLetter(role: Role): void {
  fillMailbox(role);
  const [first, ...others] = role.mail.values();
  const reward = [
    { id: 102, num: 100 },
    { id: 101, num: 5000 },
    { id: 106, num: 200 },
    { id: 16051, num: 1 },
  ];
  const content = `勇敢的守灯人：

昨夜的墓道格外寒冷，信使没能及时送达你的签到奖励。现随信补上，请在附件中领取。

愿灯火常明，照亮你的归途。`;
  // Stored under the id it already has, the letter keeps its place in the map and its status, 1
  // from the first entry of LETTERS. Only title, content and reward change.
  role.mail.set(first!.id, { ...first!, title: '七日签到补发奖励', content, reward });
  for (const other of others) role.mail.set(other.id, other);
}

function sendOnly(role: Role, row: number, status = 1): void {
  role.mail.clear();
  sendMail(role, row);
  // The mailbox was emptied above, so the first letter can only be the one just sent.
  [...role.mail.values()][0]!.status = status;
}

const openFirst = (view: ViewBase) => {
  // Throws on an empty list, so the role must leave at least one letter.
  (view as unknown as MailListView).viewModel.mailItems[0]!.onClick();
};

export const states: States = {
  mail: { screen: 'MailListView', role: (role) => fillMailbox(role) },
  'mail-many': { screen: 'MailListView', role: (role) => fillMailbox(role, 40) },
  'mail-empty': { screen: 'MailListView', role: (role) => role.mail.clear() },
  'mail-detail': { screen: 'MailListView', shows: 'MailDesView', role: sendLetter, opened: openFirst },
  'mail-plain': {
    screen: 'MailListView',
    role: (role) => sendOnly(role, MailRow.BagFull),
    opened: openFirst,
  },
  'mail-claimed': {
    screen: 'MailListView',
    shows: 'MailDesView',
    role: (role) => sendOnly(role, MailRow.Welcome, 3),
    opened: openFirst,
  },
  settings: { screen: 'SettingView' },
  developer: {
    screen: 'GmUI',
    param: {
      isDevelop: () => true,
      request: (body: object) => accountProtocol.request('gm_code', body),
      close: async () => false,
    },
  },
};
