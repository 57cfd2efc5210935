/*
 * Plays random actions against the server in the page while answers go missing, come late or are
 * refused, the connection drops and the clock jumps. Each seed logs in a prepared player, starts
 * 60 actions without waiting for their results, and disturbs something after each. Then the
 * disturbances stop, time runs on, and the test checks that no action or pending mark is left and
 * that a full sync changes nothing in the client's state. Time is driven by pass, so whatever
 * waits on a timer has to run beside it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addPiece, randomPiece, SLOTS } from '../devserver/pieces';
import type { Role } from '../devserver/role';
import { travelTo } from '../devserver/stageProgress';
import { held } from '../devserver/testClient';
import { silenceConsole } from '../src/core/testing/silenceConsole';
import { createEquipmentDataSource } from '../src/equipment/state/dataSource';
import { createActivityDataSource } from '../src/features/activities/state/activityDataSource';
import { createShopDataSource } from '../src/features/shop/state/shopDataSource';
import { createSkillDataSource } from '../src/growth/skills/state/skillDataSource';
import { createTalentDataSource } from '../src/growth/talents/state/talentDataSource';
import { accountProtocol } from '../src/net/accountProtocol';
import type { RequestName } from '../src/net/protocolTable';
import { sessionShell } from '../src/net/sessionShell';
import { pass, seededRandom, stopTime } from '../src/net/testing/fakeTime';
import { type PlayedSession, playSession } from './playSession';

beforeEach(() => {
  stopTime();
  silenceConsole();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** For whom everything is open, with something to spend on it. */
function veteran(role: Role): void {
  // Runs on the server's role before the login, so the client receives all of this with its first
  // sync. Each slot gets four pieces, two of quality 1 and two of quality 2.
  role.profile.level = 60;
  travelTo(role);
  for (const resource of [101, 102, 106, 999]) role.goods.resources.set(resource, 1e6);
  for (const slot of SLOTS)
    for (const quality of [1, 1, 2, 2]) addPiece(role, randomPiece(role.game, quality, slot));
}

/** Does one of all the things that change what the player has; the rules refuse many of them. */
async function startPlaying(random: () => number): Promise<() => Promise<unknown>> {
  const [equipment, shop, skills, talents] = [
    createEquipmentDataSource(),
    createShopDataSource(),
    createSkillDataSource(),
    createTalentDataSource(),
  ];
  const [signIn, battlePass] = [
    createActivityDataSource('seven-day'),
    createActivityDataSource('battle-pass'),
  ];
  const sources = [equipment, shop, skills, talents, signIn, battlePass];
  // The answers need moving time: awaiting the sources before calling pass would leave them
  // waiting on a stopped clock.
  await Promise.all([...sources.map((source) => source.prepare()), pass(500)]);
  // Needs a list with entries. With four entries, a draw of 0.6 gives floor(2.4), the third one.
  const one = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const piece = () => one(equipment.read().items).id;
  const still = () => true;
  // Reads the source at the moment of the claim, so the phase sent along is current. Tasks and
  // rewards have separate ids, hence the choice of list by action.
  const claim = (source: typeof signIn, action: Parameters<typeof signIn.execute>[0]) => {
    const { rewards, tasks, phase } = source.read();
    return source.execute(action, one<{ id: number }>(action === 'task' ? tasks : rewards).id, phase, still);
  };
  const acts = [
    () => equipment.execute({ kind: one(['wear', 'decompose', 'strengthen', 'strength-ad']), id: piece() }),
    () => equipment.execute({ kind: 'set-lock', id: piece(), locked: random() < 0.5 }),
    () => equipment.execute({ kind: 'quick-compose' }),
    () => shop.purchase(one(shop.read().products).id, 1, () => {}),
    () => claim(signIn, one(['sign', 'sign-ad'])),
    () => claim(battlePass, one(['base', 'more', 'task', 'level-ad'])),
    () => skills.execute({ kind: 'upgrade', page: 1, skill: one(skills.read().definitions).id }),
    () => skills.execute({ kind: 'switch', page: one([1, 2, 3]) }),
    () => talents.execute({ kind: 'draw', count: 1 }),
    () => talents.execute({ kind: 'confirm' }),
    () => accountProtocol.request('player_mail_reward', {}),
  ];
  return () => one(acts)();
}

const DISTURBED: readonly RequestName[] = [
  ...([
    'equip_strength',
    'equip_decompose',
    'equip_lock_or_unlock',
    'advertisement_reward',
    'shop_buy',
  ] as const),
  ...(['seven_day_sign_reward', 'battle_pass_task_reward', 'skill_upgrade', 'talent_confirm'] as const),
];

function disturb({ switches, connection }: PlayedSession, random: () => number): void {
  // One draw is cut into bands: 8% silent, 10% late, 7% refused, 5% disconnected, 2% a day
  // forward, 28% back to good behaviour. From 0.6 up nothing changes, so earlier trouble lasts
  // into later steps.
  const kind = random();
  const name = DISTURBED[Math.floor(random() * DISTURBED.length)]!;
  if (kind < 0.08) switches.misbehaviours.set(name, { silent: true });
  else if (kind < 0.18) switches.misbehaviours.set(name, { delayMs: random() * 14000 });
  else if (kind < 0.25) switches.misbehaviours.set(name, { refusal: '测试拒绝' });
  else if (kind < 0.3) connection.authWsnet?.close();
  else if (kind < 0.32) switches.shiftClock(86_400_000);
  else if (kind < 0.6) switches.behave();
}

it('whatever goes wrong, nothing stays pending and the client ends with what the server has', async () => {
  // The seed drives the choice of actions, the mishaps and the waits, so a failing run can be
  // repeated from its number.
  for (let seed = 1; seed <= 25; seed++) {
    const random = seededRandom(seed);
    const [session] = await Promise.all([playSession(veteran), pass(500)]);
    const { store, switches } = session;
    // An ad takes up to 8 seconds and fails about 15 times in 100, so other actions can start
    // while it is showing.
    sessionShell()!.showRewardAd = async () => {
      await new Promise((resolve) => setTimeout(resolve, random() * 8000));
      return random() < 0.85;
    };
    const act = await startPlaying(random);
    const open = new Set<Promise<unknown>>();
    for (let step = 0; step < 60; step++) {
      // Refusals are expected and swallowed here; what counts is that each promise settles. The
      // finally callback runs after done has been assigned, so it can remove its own entry.
      const done = act()
        .catch(() => {})
        .finally(() => open.delete(done));
      open.add(done);
      disturb(session, random);
      await pass(random() * 2500);
    }
    switches.behave();
    // Outlasts the longest delayed answer of 14 seconds and the longest ad of 8.
    await pass(60000);

    const { equipment, skills } = store;
    expect([open.size, accountProtocol.connected, accountProtocol.inventoryWritePending]).toEqual([
      0,
      true,
      false,
    ]);
    expect([equipment.lockPending, store.shop.pending, skills.pending]).toEqual([null, null, false]);
    // Taken before the sync, which would otherwise cover up any difference between client and
    // server.
    const before = held(store);
    await Promise.all([session.sync(), pass(500)]);
    expect(before).toEqual(held(store));
    session.end();
  }
});
