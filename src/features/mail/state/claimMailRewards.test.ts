/*
 * Checks which requests a claim sends, and in what order, for different letters, a full bag and a
 * lost connection. The item tables are faked in memory and the account protocol is spied on, so
 * each request lands in a list instead of going out. Each test fills the player's store, claims,
 * and compares that list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { decimalStringToLong } from '../../../base/longValue';
import { beginApplicationScope, Context } from '../../../core/serviceContainer';
import { TableReaderBase, TableReaderService } from '../../../core/tableReader';
import { accountProtocol } from '../../../net/accountProtocol';
import { PlayerPrefService } from '../../../player/playerPref';
import { BagCapacityError } from '../../../shell/items/bagCapacity';
import { claimMailRewards } from './claimMailRewards';

const GOLD = 101;
const SWORD = 12051;
const TABLES: Record<string, object> = {
  base_resource: { [GOLD]: { id: GOLD } },
  base_equip_1: { [SWORD]: { id: SWORD } },
};

class Tables extends TableReaderBase {
  override async read(_bundle: string, path: string): Promise<unknown> {
    // Drops the first slash of the path, so "/base_resource" finds base_resource; an unlisted path
    // reads as an empty table.
    return TABLES[path.replace('/', '')] ?? {};
  }
}

const long = (value: number | string) => decimalStringToLong(String(value));
/**
 * By default an unread letter with one piece of one item, which makes it claimable.
 */
const mail = (id: number, base_id: number, { num = 1, status = 1 } = {}) => ({
  id: long(id),
  status,
  reward: [{ base_id, num: long(num) }],
});

let store: PlayerPrefService;
let sent: string[];

beforeEach(() => {
  const services = beginApplicationScope();
  services.register(
    new TableReaderService({ TableReaderClass: Tables, bundleName: 'config', pathPrefix: '' }),
  );
  store = services.register(new PlayerPrefService());
  sent = [];
  vi.spyOn(accountProtocol, 'connected', 'get').mockReturnValue(true);
  vi.spyOn(accountProtocol, 'request').mockImplementation(async (name) => {
    sent.push(name);
    // A capacity of 0 leaves no room for any equipment, which is what the full bag test needs.
    if (name === 'equip_info') store.equipment.applyInfo({ capacity: 0 });
    return {} as never;
  });
});
afterEach(() => {
  // The spies sit on the shared accountProtocol and would otherwise reach into the next test.
  vi.restoreAllMocks();
  Context.beginSceneScope();
});

// The columns are the name, the letters in the store, the id to claim (0 for all) and the requests
// expected in order. In the last row the sword lies in letter 2 while letter 1 is claimed, so
// equip_info is not asked.
test.each([
  ['gold alone asks for no room', [mail(1, GOLD)], 0, ['player_mail_reward']],
  ['a piece that is not given neither', [mail(1, SWORD, { num: 0 })], 0, ['player_mail_reward']],
  ['what was claimed is not claimed again', [mail(1, GOLD, { status: 3 })], 0, []],
  ['another mail does not count', [mail(1, GOLD), mail(2, SWORD)], 1, ['player_mail_reward']],
])('%s', async (_case, mails, id, requests) => {
  store.updateMailList(mails);
  await claimMailRewards(long(id));
  expect(sent).toEqual(requests);
});

test('a full bag keeps the claim back', async () => {
  store.updateMailList([mail(1, GOLD), mail(2, SWORD)]);
  await expect(claimMailRewards(long(0))).rejects.toBeInstanceOf(BagCapacityError);
  // The capacity was asked for, but the claim itself never went out.
  expect(sent).toEqual(['equip_info']);
});

test('a lost connection ends it silently', async () => {
  store.updateMailList([mail(1, GOLD)]);
  // Not awaited yet: the claim has passed its first check and is reading the item tables when the
  // connection drops. The next turn of its loop sees that and ends without a request.
  const claim = claimMailRewards(long(0));
  vi.spyOn(accountProtocol, 'connected', 'get').mockReturnValue(false);
  await claim;
  expect(sent).toEqual([]);
});
