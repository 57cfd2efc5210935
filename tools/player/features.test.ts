/*
 * Takes one player through the shop, the activities, the mail and the settings, and then over
 * midnight. The tests build on each other: the bag starts full, the diamonds are counted down to a
 * known rest, and what is bought and claimed early is what the new day has to free again at the
 * end. They therefore run in this order, each leaving its windows closed for the next. Results are
 * read from the screen and, where it matters, from the server's `role`.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { bagHasRoom } from '../../devserver/equipment';
import { MailRow, sendMail } from '../../devserver/mail';
import { addPiece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { NO_NOTICE } from '../../devserver/switches';
import { TABLES } from '../../devserver/tables';
import { ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import { type RunningGame, startGame } from './game';
import { newHero } from './hero';
import type { Player } from './player';

/**
 * The shop names its buttons after these numbers, as in "Buy20001".
 */
const [FREE_GOLD, PAID_GOLD] = [20001, 20003];
const [AD_CHEST, PAID_CHEST] = [10001, 10002];
/** Alone: other buttons have it among their words. */
const CLAIM = new RegExp(`^${text('activity_claim')}$`);
const DAY_MS = 86_400_000;
/** For a larger bag, one chest and ten more. */
const GEMS = 229;

let game: RunningGame;
let player: Player;
let role: Role;

/** All steps are those of one player in one session. */
beforeAll(async () => {
  game = await startGame();
  // Set before the player logs in; a later test expects the announcement to be empty.
  game.servers.switches.notice = NO_NOTICE;
  ({ player, role } = await newHero(game, (hero) => {
    // Leaves only the letters that the mail test sends itself.
    hero.mail.clear();
    hero.goods.resources.set(ResourceId.Diamond, GEMS);
    // A full bag makes the first chest ask for more room.
    while (bagHasRoom(hero)) addPiece(hero, randomPiece(hero.game, 1));
  }));
}, 240_000);
afterAll(() => game?.stop(), 60_000);

test('buys chests for nothing and for diamonds, as long as there are room, diamonds and a day', async () => {
  await player.tap('Shop');
  await player.tap(`Buy${AD_CHEST}`);
  await player.read(text('shop_capacity_title'));
  await player.tap(text('shop_expand'));
  await player.tap(text('shop_confirm'));
  // The enlargement costs 50: 229 becomes 179. The anchors keep the number from matching inside
  // another.
  await player.read(new RegExp(`^${GEMS - 50}$`));
  // The first tap bought nothing, so the same chest has to be tapped again.
  await player.tap(`Buy${AD_CHEST}`);
  await player.takeReward();
  await player.read('再开9次');

  await player.tap(`Buy${FREE_GOLD}`);
  await player.takeReward('×500');
  await player.read(text('shop_sold_out'));
  await player.tap(`Buy${FREE_GOLD}`);
  await player.isTold(text('shop_times_insufficient'));

  await player.tap(`Buy${PAID_CHEST}`);
  await player.tap('Draw0');
  await player.tap(text('shop_confirm'));
  await player.takeReward();
  // It said 9 after the first chest, and this draw brings it to 8.
  await player.read('再开8次');
  // The ids from before tell the ten new pieces from all the others.
  const pieces = new Set(role.equipment.pieces.keys());
  await player.tap('Draw1');
  await player.tap(text('shop_confirm'));
  await player.takeReward();
  const drawn = [...role.equipment.pieces.values()].filter(({ id }) => !pieces.has(id));
  expect(drawn).toHaveLength(10);
  // Ten at once hold at least one piece of quality 3 or more.
  expect(drawn.some(({ baseId }) => TABLES.equipment.get(baseId)!.quality >= 3)).toBe(true);

  // Full again: the player goes to sort the bag, and comes back.
  await player.tap('Draw0');
  await player.tap(text('inventory_organize'));
  await player.find('Synthesize');
  await player.tap('Shop');
  await player.tap(`Buy${PAID_GOLD}`);
  await player.isTold(text('shop_currency_insufficient', { name: '钻石' }));
  // 229 - 50 - 15 - 150 leaves 14. The refused purchase took nothing, and neither the first chest
  // nor the free gold cost diamonds.
  expect(role.goods.resources.get(ResourceId.Diamond)).toBe(GEMS - 50 - 15 - 150);
}, 600_000);

test('signs in, climbs the battle pass, and takes what both have', async () => {
  await player.tap('Stage');
  await player.tap('SevenDay');
  await player.tap(CLAIM);
  await player.takeReward('×500');
  await player.tap(text('activity_ad_claim'));
  await player.takeReward('×20');
  // One of the seven has just been used.
  await player.read(text('activity_ad_remaining', { count: 6, total: 7 }));
  await player.tap('Close');

  await player.tap('BattlePass');
  await player.tap('daily');
  await player.tap(CLAIM);
  // The daily task brings 20 of the 100.
  await player.read('20/100');
  await player.tap('rewards');
  // Lifts the pass to level 2 at once, without the missing 80.
  await player.tap(text('activity_ad_upgrade'));
  await player.read(text('activity_level', { level: 2 }));
  await player.tap(CLAIM);
  await player.takeReward();
  await player.tap(CLAIM);
  await player.takeReward();
  // `claimed` also holds other entries, such as "reward 102", so only those of the pass are
  // counted.
  expect([...role.activities.claimed].filter((claim) => /base|more/.test(claim))).toHaveLength(2);
  await player.tap('Close');
}, 600_000);

test('reads, claims and deletes letters', async () => {
  // Two letters share a title; the tap takes the upper one. One letter is claimed alone, the other
  // two together.
  for (const row of [MailRow.Welcome, MailRow.Welcome, MailRow.FirstDefeat]) sendMail(role, row);
  await player.tap('Mail');
  const { title } = TABLES.mails.get(MailRow.Welcome)!;
  await player.tap(title);
  await player.tap('Claim');
  await player.takeReward();
  await player.tap('Close');
  await player.tap('ClaimAll');
  await player.takeReward();
  // Only one letter was opened, yet all three go: claiming counts as reading.
  await player.tap('DeleteRead');
  await player.read(text('mail_empty'));
  expect(role.mail.size).toBe(0);
  await player.tap('Close');
}, 600_000);

test('finds no notice, redeems a code, turns the music down and takes another name', async () => {
  await player.tap('Announcement');
  await player.find('Confirm');
  // Nothing stands between the title and the button.
  const { texts } = await player.look();
  expect(texts[texts.lastIndexOf(text('common_confirm')) - 1]).toBe(text('common_announcement'));
  await player.tap(text('common_confirm'));
  await player.tap('Settings');
  await player.find('Redeem');
  // The middle of the music's slider.
  await player.page.touchscreen.tap(150, 171);
  // Repeated until the setting has been stored. While nothing is stored, `JSON.parse` gives null,
  // reading the volume throws, and `waitFor` tries again.
  await vi.waitFor(async () => {
    const stored = await player.page.evaluate<string>("localStorage.getItem('qb_framework_gamePref')");
    expect(JSON.parse(stored).bgmVolume).toBeLessThan(0.9);
  }, 10_000);
  await player.write('Input', 'LANTERN');
  await player.tap('Redeem');
  await player.takeReward('×2000', '×200');
  // The same code a second time is refused.
  await player.write('Input', 'LANTERN');
  await player.tap('Redeem');
  await player.isTold('兑换码已使用');
  await player.tap('Rename');
  await player.write('Name', '提灯的人');
  await player.tap('Sure');
  // The answer closes the dialog, which has a "Close" of its own.
  await player.miss(text('rename_title'));
  await player.tap('Close');
  await player.read('提灯的人');
}, 600_000);

test('midnight brings a new day to all of them without a login', async () => {
  await player.tap('Shop');
  // Still sold out from the first test; without that, the wait below would prove nothing.
  await player.read(text('shop_sold_out'));
  game.servers.switches.shiftClock(DAY_MS);
  // No touch and no login in between: the page has to notice the new day itself.
  await player.miss(text('shop_sold_out'));
  await player.tap(`Buy${FREE_GOLD}`);
  await player.takeReward('×500');
  await player.tap('Stage');
  await player.tap('SevenDay');
  await player.tap(CLAIM);
  await player.takeReward();
  // The server has recorded the claim as well, beyond the popup that was seen.
  expect(role.activities.claimed).toContain('reward 102');
}, 600_000);
