/*
 * Checks the list and letter view models without their windows. Each test gets a new application
 * scope with its own mail store, and the protocol's `request` is replaced by a stub that resolves
 * to an empty object. Updates are passed straight to the handlers, without going through events.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { decimalStringToLong } from '../../base/longValue';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { accountProtocol } from '../../net/accountProtocol';
import type { t_player_mail } from '../../net/schema/player';
import { PlayerPrefService } from '../../player/playerPref';
import { MailDesViewModel } from './mailDesViewModel';
import { MailListViewModel } from './mailListViewModel';

const REWARD = [{ base_id: 101, num: decimalStringToLong('5') }];
/**
 * The title repeats the id so that an order can be read from titles. `more` wins over the
 * defaults, even with undefined: letter 8 ends up without a status.
 */
const mail = (id: string, more: Partial<t_player_mail> = {}): t_player_mail => ({
  id: decimalStringToLong(id),
  title: id,
  status: 1,
  create_timestamp: 100,
  ...more,
});

let store: PlayerPrefService;
beforeEach(() => {
  store = beginApplicationScope().register(new PlayerPrefService());
  vi.spyOn(accountProtocol, 'request').mockResolvedValue({} as never);
});
afterEach(() => {
  vi.restoreAllMocks();
  Context.beginSceneScope();
});

test('unread letters come first, then the latest, then the largest id', () => {
  const list = new MailListViewModel();
  const titles = () => list.mailItems.map(({ title }) => title);
  // Letter 9 goes last despite its time of 900, since status 2 is not unread. Letter 8 leads with
  // 200 against 100, and the rest tie and go by id. 9007199254740993 is 2^53 + 1, which a number
  // cannot hold exactly, so ids must stay Long.
  store.updateMailList([
    mail('7'),
    mail('9007199254740993'),
    mail('9007199254740994'),
    mail('8', { create_timestamp: 200, status: undefined }),
    mail('9', { status: 2, create_timestamp: 900, reward: REWARD }),
  ]);
  list.requestInfo();
  expect(titles()).toEqual(['8', '9007199254740994', '9007199254740993', '7', '9']);
  expect([list.hasRewardMail, list.hasReadMail]).toEqual([true, false]);
  expect(list.mailListRefresh.value.resetOffset).toBe(true);

  const untouched = list.mailItems[0];
  // One message claims 9, adds 10 and deletes 7; the new letter ties on time and sorts by its
  // small id.
  list.handleMailUpdate({
    update_list: [mail('9', { status: 3, create_timestamp: 900, reward: REWARD }), mail('10')],
    del_list: [decimalStringToLong('7')],
  });
  expect(titles()).toEqual(['8', '9007199254740994', '9007199254740993', '10', '9']);
  expect([list.hasRewardMail, list.hasReadMail]).toEqual([false, true]);
  expect(list.mailListRefresh.value.resetOffset).toBe(false);
  // A letter the update does not name keeps the very same item object.
  expect(list.mailItems[0]).toBe(untouched);
  list.dispose();
});

test('an open letter follows the mailbox, and closes when it is gone', () => {
  const letter = new MailDesViewModel();
  // The empty title and the zero time bring out the fallbacks: a stock title and an empty time.
  const given = mail('1', { title: '', content: 'a < b\r\n& c', reward: REWARD, create_timestamp: 0 });
  store.updateMailList([given]);
  // Letter 2 is refused although it is handed over, because the store does not have it.
  expect(letter.initFromParam({ mail: mail('2') })).toBe(false);
  expect(letter.initFromParam({ mail: given })).toBe(true);
  expect(letter.titleText.value).toBe('无标题邮件');
  expect(letter.contentText.value).toBe('a &lt; b<br/>&amp; c');
  expect([letter.startTimeText.value, letter.canRewardValue.value]).toEqual(['', true]);

  expect(letter.handleMailUpdate({ update_list: [mail('2')] })).toBe('none');
  expect(letter.handleMailUpdate({ update_list: [{ ...given, status: 3 }] })).toBe('refresh');
  expect(letter.canRewardValue.value).toBe(false);
  expect(letter.rewards).toEqual([{ baseId: 101, num: '5', quality: 0, lv: 0, isGet: true }]);
  expect(letter.handleMailUpdate({ del_list: [decimalStringToLong('1')] })).toBe('close');
  // The view model still holds letter 1 after 'close', so a full list without it gives the same
  // answer.
  expect(letter.handleInfoUpdate({ mail_list: [] })).toBe('close');
  letter.dispose();
});
