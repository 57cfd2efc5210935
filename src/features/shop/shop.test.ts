/*
 * Runs the shop's view model against a played session with the development server's rules, without
 * any view. Tests call what a view would call, then compare the page's state, the toasts and the
 * role on the server's side. Purchases are asynchronous, so `settled` comes between a call and its
 * checks, while refusals made on the spot are checked without waiting. Where a test changes the
 * role directly, `session.sync()` brings that change to the client before the shop is asked.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { bagHasRoom } from '../../../devserver/equipment';
import { addPiece, randomPiece } from '../../../devserver/pieces';
import { TABLES } from '../../../devserver/tables';
import { type PlayedSession, playSession } from '../../../gallery/playSession';
import { longToDecimalString } from '../../base/longValue';
import { EventTrigger, GameEvent } from '../../core/events';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { accountProtocol } from '../../net/accountProtocol';
import { sessionShell } from '../../net/sessionShell';
import { ShopViewModel } from './shopViewModel';
import { ShopGroup } from './state/shopContracts';
import { createShopDataSource } from './state/shopDataSource';

const GEMS = 102;
const [FREE_GOLD, PAID_GOLD, AD_GOLD, AD_CHEST, PAID_CHEST] = [20001, 20003, 20002, 10001, 10002];

let session: PlayedSession;
let shop: ShopViewModel;
const page = () => shop.state.value;
/**
 * Returns as soon as the page is not busy, so the call before it must already have made it busy.
 */
const settled = () => vi.waitFor(() => expect(page().busy).toBe(false));
/**
 * Searches the present page on each call, since a button found earlier would show an older state.
 */
const button = (id: number) =>
  page()
    .cards.flatMap(({ buttons }) => buttons)
    .find((one) => one.id === id)!;
/**
 * Says yes to the panel that is open now, which must exist. Its sequence ties the answer to
 * exactly this question.
 */
const sure = async () => {
  shop.answer(page().panel!.sequence, true);
  await settled();
};

beforeEach(async () => {
  silenceConsole();
  // Set before the shop reads anything, so that its first state already counts 500 diamonds.
  session = await playSession(({ goods }) => goods.resources.set(GEMS, 500));
  shop = new ShopViewModel();
  shop.initialize({ source: createShopDataSource() });
  await settled();
});
afterEach(() => {
  shop.dispose();
  session.end();
});

test('each kind of chest has one card with two ways to get it, everything else a card of its own', () => {
  const cards = page().cards.map(({ group, buttons }) => [group, buttons.length]);
  // Eleven cards in the order of the page: two chests, three of gold, six of resources.
  expect(cards).toEqual([
    [ShopGroup.Chest, 2],
    [ShopGroup.Chest, 2],
    ...Array(3).fill([ShopGroup.Coins, 1]),
    ...Array(6).fill([ShopGroup.Resources, 1]),
  ]);
  expect(page().hint).toBe('');
  // The caption is the bare amount, as the currency has a picture of its own on the button.
  expect(button(PAID_GOLD)).toMatchObject({ caption: '80', remaining: '今日剩余：99', currency: true });
});

test('what is free is bought at once, and is then sold out until midnight', async () => {
  shop.detail(FREE_GOLD);
  await settled();
  expect(page().panel).toBeNull();
  expect(session.role.shop.bought.get(FREE_GOLD)).toBe(1);
  expect(button(FREE_GOLD)).toMatchObject({ caption: '今日售罄', enabled: false });
  // The second try is refused with a toast and needs no wait.
  shop.detail(FREE_GOLD);
  expect(session.toasts).toEqual(['今日剩余次数不足']);

  // One day in milliseconds; the counts of the day start over, and the sync lets the page see it.
  session.switches.shiftClock(86_400_000);
  await session.sync();
  expect(button(FREE_GOLD)).toMatchObject({ caption: '免费', remaining: '今日剩余：1', enabled: true });
});

test('what an advertisement brought is shown: the piece of a chest, the goods, or nothing when it was broken off', async () => {
  const won: unknown[] = [];
  const undo = EventTrigger.subscribe(['OnUntoldRewards'], (rewards) =>
    won.push(rewards.map(({ base_id, num }) => [base_id, longToDecimalString(num)])),
  );
  shop.requestPurchase(AD_CHEST);
  await settled();
  shop.requestPurchase(AD_GOLD);
  await settled();
  // Only the next advertisement counts as broken off, so the two before it have already brought
  // their rewards.
  vi.spyOn(sessionShell()!, 'showRewardAd').mockResolvedValueOnce(false);
  shop.requestPurchase(AD_GOLD);
  await settled();
  undo();
  // A Map keeps the order of insertion, so the last piece is the one the chest has just added.
  const piece = [...session.role.equipment.pieces.values()].at(-1)!;
  expect(won).toEqual([[[piece.baseId, '1']], [[101, '1000']]]);
  expect(session.role.shop.guarantees.get(1)).toBe(1);
  // Three requests, two results: the broken-off advertisement leads to no purchase.
  expect(session.events.filter((event) => event === GameEvent.ShopPurchaseResult)).toHaveLength(2);
  // One chest of the ten has been opened, so nine remain until the promised piece.
  expect(page().cards[0]!.pity).toBe('再开9次必出稀有装备×1');
});

test('a chest whose advertisement was used up elsewhere is sold out, and plays none in vain', async () => {
  // Changed on the server's side, as if the advertisements had been watched on another screen.
  session.role.advertisements.watched.set(1, 2);
  await session.sync();
  expect(button(AD_CHEST)).toMatchObject({ caption: '今日售罄', remaining: '今日剩余：0', enabled: false });
  shop.requestPurchase(AD_CHEST);
  // Checked without waiting: the page never became busy, and the toast is already there.
  expect([page().busy, session.toasts]).toEqual([false, ['今日剩余次数不足']]);
});

test('a refused purchase is told in its own words; only what was not read can be read again', async () => {
  const { misbehaviours } = session.switches;
  misbehaviours.set('shop_buy', { refusal: '库存不足' });
  shop.detail(FREE_GOLD);
  await settled();
  // Reading again would not help a refused purchase, so no retry is offered; below, a refused
  // reading does offer one.
  expect([session.toasts, page().retry]).toEqual([['库存不足'], false]);
  misbehaviours.set('shop_info', { refusal: '稍后再来' });
  shop.reload();
  await settled();
  expect([session.toasts.at(-1), page().retry]).toEqual(['稍后再来', true]);
});

test('ten chests are asked about, paid for, and keep their promise', async () => {
  shop.detail(PAID_CHEST);
  // A paid chest opens its window instead of a question, with the probabilities closed at first.
  expect(page().chest).toMatchObject({ remaining: '今日剩余：99', probabilityVisible: false });
  const [one, ten] = page().chest!.draws;
  // The price grows with the count, 15 × 10 = 150, and the id names the product and the count for
  // `action`.
  expect([one!.costs[0]!.caption, ten!.costs[0]!.caption, ten!.id]).toEqual(['×15', '×150', 'buy:10002:10']);
  shop.action(ten!.id);
  expect(page().panel).toMatchObject({ title: '确认购买', description: expect.stringContaining('钻石×150') });
  // Counted before the purchase, so that the slice below holds just the new pieces.
  const before = session.role.equipment.pieces.size;
  await sure();
  const pieces = [...session.role.equipment.pieces.values()].slice(before);
  expect(pieces).toHaveLength(10);
  // The promise asks for at least one piece of quality 3 or more among the ten; the others may be
  // anything.
  expect(pieces.some(({ baseId }) => TABLES.equipment.get(baseId)!.quality >= 3)).toBe(true);
  // 500 - 150 = 350.
  expect(session.role.goods.resources.get(GEMS)).toBe(350);
  // The window stays for the next ones.
  expect(page().chest!.pity).toBe('再开10次必出稀有装备×1');
});

test('who has too few diamonds is led to where some can be had', async () => {
  // One diamond is less than the price of 80, so the purchase stops before any question.
  session.role.goods.resources.set(GEMS, 1);
  await session.sync();
  shop.requestPurchase(PAID_GOLD);
  expect(session.toasts).toEqual(['钻石不足']);
  // The sequence counts the requests to focus, of which this is the first.
  expect(page().focus).toEqual({ sequence: 1, productId: 30002 });
});

test('a full bag offers to sort it or to enlarge it', async () => {
  const { role, store } = session;
  // Pieces are added until the server's own rule says the bag is full, whatever its capacity is.
  while (bagHasRoom(role)) addPiece(role, randomPiece(role.game, 1));
  await session.sync();
  shop.requestPurchase(AD_CHEST);
  expect(page().panel!.actions.map(({ label }) => label)).toEqual(['整理装备', '扩充背包']);
  // Yes chooses the enlargement, which asks a question of its own; the second yes below confirms
  // it.
  await sure();
  expect(page().panel).toMatchObject({ kind: 'expand', description: expect.stringContaining('增加5个') });
  // The number is kept now, because the store's capacity changes with the purchase.
  const { capacity } = store.equipment;
  await sure();
  expect([store.equipment.capacity, page().panel]).toEqual([capacity + 5, null]);
});

test('the shop waits for what another screen changes, and no longer', async () => {
  // Not awaited at first, so that the page can be seen while the request is under way. The empty
  // catch keeps the refusal of this code from failing the test.
  const redeemed = accountProtocol.request('redeem_code', { code: 'none' }).catch(() => {});
  expect([page().busy, page().hint]).toEqual([true, '正在处理，请稍候…']);
  await redeemed;
  expect([page().busy, page().hint]).toEqual([false, '']);
});

describe('a question', () => {
  test('holds only for the price that was shown', () => {
    shop.detail(PAID_GOLD);
    const asked = page().panel!;
    const snapshot = shop.model.state.value;
    // Changes the price from 80 to 1 behind the open question, straight in the model and without
    // the server.
    const products = snapshot.products.map((product) => ({
      ...product,
      costs: product.costs.map((cost) => ({ ...cost, amount: 1 })),
    }));
    shop.model.state.value = { ...snapshot, products };
    // Its words have changed, so that the dialog shows them anew before it can be answered.
    shop.answer(asked.sequence, true);
    // The answer carried the old sequence, so it was not taken, and the question stands there
    // under a newer one.
    expect(page().panel!.sequence).toBeGreaterThan(asked.sequence);
    // Now the sequence fits, but the price is no longer the one that was asked about, so a toast
    // takes the place of the purchase.
    shop.answer(page().panel!.sequence, true);
    expect([session.toasts, page().panel]).toEqual([['商品或扩容信息已变化，请重新确认'], null]);
  });

  test('can only be put off while something else is under way', () => {
    shop.detail(PAID_GOLD);
    shop.model.state.value = { ...shop.model.state.value, busy: true };
    const enabled = page().panel!.actions.filter((action) => action.enabled);
    expect(enabled.map(({ label }) => label)).toEqual(['取消']);
    // Even a yes just closes the question while the shop is busy, and no toast follows.
    shop.answer(page().panel!.sequence, true);
    expect([page().panel, session.toasts]).toEqual([null, []]);
  });
});
