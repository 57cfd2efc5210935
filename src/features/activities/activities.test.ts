/*
 * Plays sessions of the sign-in and the battle pass through the view model and checks the titles,
 * buttons, toasts and reward popups that come out. A test opens a window on a prepared session,
 * acts through execute, and waits until the window is idle before it looks again. Session and
 * window are shared variables, filled by open and torn down after the test, the window first
 * because it was built on the session. Time is moved either by ticking the window or by shifting
 * the session's clock and syncing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type PlayedSession, playSession } from '../../../gallery/playSession';
import { EventTrigger, GameEvent } from '../../core/events';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { ActivityViewModel } from './activityViewModel';
import type { ActivityKind } from './state/activityContracts';
import { createActivityDataSource } from './state/activityDataSource';

const DAY_MS = 86_400_000;

let session: PlayedSession;
let window: ActivityViewModel;
/**
 * Reads the state anew at each call, because a projection replaces the whole object and a kept one
 * would go stale.
 */
const shown = () => window.state.value!;
/**
 * retry is false while loading or while a request is busy, so true means the answer has arrived.
 * Before the first projection the read throws, and waitFor simply tries again.
 */
const settled = () => vi.waitFor(() => expect(shown().retry).toBe(true));
const popups = () => session.events.filter((event) => event === GameEvent.ActivityRewardResult).length;

/**
 * The session must exist before the window, and prepare changes its store before the window first
 * reads it.
 */
async function open(kind: ActivityKind, prepare?: Parameters<typeof playSession>[0]): Promise<void> {
  session = await playSession(prepare);
  window = new ActivityViewModel();
  window.initialize(kind, createActivityDataSource(kind));
  await settled();
}
beforeEach(silenceConsole);
afterEach(() => {
  window.dispose();
  session.end();
});

test('a day gives its reward and, for an advertisement, another one', async () => {
  await open('seven-day');
  const day = () => shown().cards[0]!;
  expect(shown()).toMatchObject({ phase: '第1轮', remaining: '今日剩余 7/7', hint: '' });
  expect([day().title, day().primary.title, day().extra.title]).toEqual(['第1天', '领取', '看广告领取']);

  window.execute('sign', day().id);
  // The first claim is still busy, so the second is refused with a toast. That is why one popup is
  // counted below and why the first toast at the end speaks of an unconfirmed request.
  expect(shown().retry).toBe(false);
  window.execute('sign', day().id);
  await settled();
  expect([day().primary.title, day().extra.enabled, popups()]).toEqual(['已领取', true, 1]);
  const won: unknown[] = [];
  // Subscribed after the plain reward has settled, so that won holds just what the advertisement
  // brings.
  const undo = EventTrigger.subscribe(['OnUntoldRewards'], (rewards) => won.push(...rewards));
  window.execute('sign-ad', day().id);
  await settled();
  undo();
  expect(won).toMatchObject([{ base_id: 102 }]);
  expect([day().extra.title, shown().remaining]).toEqual(['已领取', '今日剩余 6/7']);

  // The second day is still locked on the first day, which adds the second toast.
  const [next] = shown().cards.slice(1);
  window.execute('sign', next!.id);
  expect(session.toasts).toEqual(['上一请求尚未确认，请等待结果或重连后再试', '第2天奖励尚未解锁']);
});

test('to refresh in the middle of an advertisement takes nothing of its reward', async () => {
  await open('seven-day');
  const { id } = shown().cards[0]!;
  window.execute('sign-ad', id);
  // Reloads while the claim is still waiting for its answer; the reward must arrive and no toast
  // may appear.
  window.reload();
  await settled();
  expect([shown().cards[0]!.extra.title, session.toasts]).toEqual(['已领取', []]);
});

async function midnight(days: number): Promise<void> {
  // Shifts add up: one day and then six make seven, which lands on the first day of the second
  // round.
  session.switches.shiftClock(days * DAY_MS);
  await session.sync();
}

test('midnight brings the next day, and after seven another round, without a new login', async () => {
  await open('seven-day');
  await midnight(1);
  expect(
    shown()
      .cards.map(({ primary }) => primary.title)
      .slice(0, 3),
  ).toEqual(['领取', '领取', '未解锁']);
  await midnight(6);
  expect([shown().phase, shown().cards[0]!.title]).toEqual(['第2轮', '第1天']);
});

test('the sign-in ends with its last second', async () => {
  await open('seven-day');
  const { end_timestamp: end } = session.store.activities.sign;
  // 90061 seconds are 86400 + 3600 + 60 + 1, hence one day and 01:01:01.
  window.tick(end - 90061);
  expect(window.countdown.value).toBe('剩余 1天 01:01:01');
  // The end itself no longer counts as active, so the button is disabled at exactly this second.
  window.tick(end);
  expect([window.countdown.value, shown().cards[0]!.primary.enabled]).toEqual(['本轮活动已结束', false]);
  window.execute('sign', shown().cards[0]!.id);
  expect(session.toasts).toEqual(['本轮活动已结束']);
});

test('tasks bring experience, advertisements a level, and levels their rewards', async () => {
  await open('battle-pass', ({ activities }) => {
    // Ten short of the 100 needed, so that the experience of one task is enough for level 2.
    activities.passed.exp = 90;
  });
  expect(shown()).toMatchObject({ level: '等级：1', experience: '90/100', remaining: '今日剩余 5/5' });
  window.select('daily');
  const [done, unfinished] = shown().daily;
  expect([done!.title, done!.progress, done!.button.enabled]).toEqual(['登录游戏1次', '1/1', true]);
  expect(unfinished!.button.title).toBe('未完成');

  window.execute('task', done!.id);
  await settled();
  // A claimed task moves to the end of its list.
  expect([shown().level, shown().daily.at(-1)!.id]).toEqual(['等级：2', done!.id]);
  window.execute('level-ad');
  await settled();
  expect(shown()).toMatchObject({ level: '等级：3', totalAds: '累计观看广告：1' });

  const [first, second] = shown().cards;
  // One advertisement has been watched: enough for the first level's extra reward, one short for
  // the second's.
  expect([first!.hint, second!.hint, second!.current]).toEqual(['', '累计广告 1/2', false]);
  window.execute('more', first!.id);
  await settled();
  window.execute('more', second!.id);
  expect([popups(), session.toasts]).toEqual([1, ['累计广告 1/2']]);
});

test('another season begins from its first level, without a new login', async () => {
  await open('battle-pass', ({ activities }) => {
    // A higher level and a claimed reward make it visible that the new season clears both.
    activities.passed.level = 5;
    activities.claimed.add('base 101');
  });
  await midnight(30);
  expect(shown()).toMatchObject({ phase: '第2期', level: '等级：1', hint: '' });
  expect(shown().cards[0]!.primary.title).toBe('领取');
});

test('a new season in the middle of a claim leaves nothing locked', async () => {
  await open('battle-pass');
  const { activities } = session.store;
  activities.begin('base', shown().cards[0]!.id);
  activities.settle(false);
  // The new period arrives while a claim from before it is on record; pending has to be null at
  // once, before the sync.
  activities.updateProgress({ period: 2, lv: 1 });
  expect(activities.pending).toBeNull();
  await session.sync();
  expect(shown().cards).toHaveLength(30);
});

test('the last level has nothing above it', async () => {
  await open('battle-pass', ({ activities }) => {
    // There are 30 levels, so this is the last one.
    activities.passed.level = 30;
  });
  expect(shown()).toMatchObject({ experience: '已满级', fill: 1, upgrade: { enabled: false } });
  window.execute('level-ad');
  expect(session.toasts).toEqual(['已满级']);
});
