/*
 * Drives the reward popups through game events and enqueue, with views that only record what they
 * are asked to open and count the closes. The recorded parameters carry the close function, so a
 * test plays the player by calling it. Items are read asynchronously, hence the waits before a
 * popup is expected.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { numberToLong } from '../../base/longValue';
import { settle } from '../../base/settle';
import { EventTrigger, GameEvent } from '../../core/events';
import { Observable } from '../../core/observable';
import { startTestSession, type TestSession } from '../../net/testing/testSession';
import { AccountRewardPresentation } from './accountRewards';
import type { RewardPopupParams } from './rewardPopup';

let session: TestSession;
let shown: RewardPopupParams[];
let closed: number;
let taken: Observable<boolean>;
let rewards: AccountRewardPresentation;

beforeEach(() => {
  session = startTestSession();
  shown = [];
  closed = 0;
  taken = new Observable(false);
  rewards = new AccountRewardPresentation({
    openUI: async (_key: unknown, params?: object) => {
      shown.push(params as RewardPopupParams);
      return null;
    },
    // Counts the calls and reports success every time.
    closeUI: async () => ++closed > 0,
    taken,
  });
});

afterEach(() => {
  rewards.dispose();
  session.end();
});

const coins = { base_id: 101, num: numberToLong(5), name: '金币' };

test('each popup waits until the one before was closed', async () => {
  // A purchase without goods is still shown, with a subtitle; the empty mail after it is dropped,
  // so the activity comes second.
  const purchase = { productId: 1, count: 1, chest: false, advertisement: false, rewards: [] };
  EventTrigger.dispatch(GameEvent.ShopPurchaseResult, purchase);
  EventTrigger.dispatch(GameEvent.MailRewardResult, { reward: [] });
  EventTrigger.dispatch(GameEvent.ActivityRewardResult, [coins, { base_id: 7 }]);
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  expect(shown[0]).toMatchObject({ items: [], subtitle: '购买成功', hint: '' });
  expect(await shown[0]!.close()).toBe(true);
  await vi.waitFor(() => expect(shown).toHaveLength(2));
  expect(shown[1]!.items).toMatchObject([
    { name: '金币', count: '5', quality: 1 },
    { name: '7', count: '0' },
  ]);
});

test('what is told during a battle is shown after it', async () => {
  rewards.enqueue({ subtitle: 'before', rewards: [coins] });
  // The first entry is still reading its items here and finds the views taken when it is about to
  // open, so it stays in the queue.
  taken.value = true;
  rewards.enqueue({ subtitle: 'during', rewards: [coins] });
  await settle();
  expect(shown).toEqual([]);
  // Presents the first entry again; the second follows from its close.
  taken.value = false;
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  await shown[0]!.close();
  await vi.waitFor(() => expect(shown.map(({ subtitle }) => subtitle)).toEqual(['before', 'during']));
});

test('a code without goods is a word; the end of a session takes all popups with it', async () => {
  EventTrigger.dispatch(GameEvent.RedeemCodeResult, { ret: 1, info: '', reward_list: [] });
  expect(session.toasts).toEqual(['兑换成功']);
  rewards.enqueue({ subtitle: '', rewards: [coins] });
  rewards.enqueue({ subtitle: '', rewards: [coins] });
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  EventTrigger.dispatch(GameEvent.SocketClosed);
  expect(closed).toBe(1);
  // This popup is from before the queue was cleared, so its close gives false and brings up no
  // second one.
  expect(await shown[0]!.close()).toBe(false);
  await settle();
  expect(shown).toHaveLength(1);
});
