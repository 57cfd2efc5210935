/*
 * Starts the servers within the test process and plays against them through a client session, so
 * that the answers, the order of messages and the state the client builds from them are tested
 * together. The client lists what it hears in order of arrival; a test notes the length of that
 * list before an act to look at what came after it. Tests begin with enter, or with a ticket from
 * the gateway where the login itself is in question. Commands sent as gm_code give a role the
 * goods, level or stage that a test needs, and switch faults on.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import WebSocket from 'ws';
import { intToLong, longToNumber } from '../src/base/longValue';
import { MAIL_DAYS, ResourceId } from '../src/core/config/constants';
import { GameEvent } from '../src/core/events';
import { FeatureId } from '../src/core/featureGates';
import { AccountConnectionLostError, accountProtocol } from '../src/net/accountProtocol';
import { ACCOUNT_SYNC_QUERIES } from '../src/net/accountRequests';
import {
  PROTOCOL,
  type ProtocolName,
  type ReplyBody,
  type RequestBody,
  type RequestName,
} from '../src/net/protocolTable';
import { seededRandom } from '../src/net/testing/fakeTime';
import { type Servers, startServers } from './index';
import { happens, held, TEST_SALT, TestClient } from './testClient';

const DAY = 86_400_000;

/**
 * Some tests replace client or servers halfway, so the clean-up has to find the current ones here.
 */
let servers: Servers;
let client: TestClient;
/** Everything that client and servers printed. */
let printed: string;

// Port 0 lets the system choose a free port, and the seed makes the dice fall alike in each run.
// The console is caught before the servers start, so their first lines are in the text too.
beforeEach(async () => {
  printed = '';
  for (const level of ['debug', 'info', 'warn', 'error', 'log'] as const)
    vi.spyOn(console, level).mockImplementation((...details) => {
      // An Error turns into an empty object as JSON, since its message and stack are not
      // enumerable; the stack keeps its words searchable.
      printed += `${details.map((one) => (one instanceof Error ? one.stack : JSON.stringify(one))).join(' ')}\n`;
    });
  servers = await startServers({ port: 0, salt: TEST_SALT, random: seededRandom(7) });
  client = new TestClient(servers);
});

// The client leaves before its servers stop, and the console comes back last, so that whatever is
// printed while stopping stays out of the test report.
afterEach(async () => {
  client.end();
  await servers.stop();
  vi.restoreAllMocks();
});

/** Into the game, with every first question answered. */
async function enter(account = 'Ilse'): Promise<void> {
  // Taken before the login, so that answers from an earlier login of the same client do not count.
  const from = client.heard.length;
  await client.login(account);
  for (const name of ACCOUNT_SYNC_QUERIES) await client.hears(name, from);
}

const command = (code: string) => client.ask('gm_code', { code });

describe('a session', () => {
  it('begins with a new role, and finds it again', async () => {
    await enter();
    const { store, toasts } = client.session;
    // Compared with the second login below: create_player appears while the account has no role
    // yet, and is skipped once player_list finds one.
    expect(client.heard.map(({ name }) => name).slice(0, 5)).toEqual([
      'user_login',
      'player_list',
      'create_player',
      'start_game',
      'guide_trigger',
    ]);
    expect(store.playerModel).toMatchObject({ lv: 1, base_hero_id: 1001 });
    const { equipment, shop, skills, talents, activities } = store;
    expect([
      equipment.ready,
      shop.purchases.ready,
      skills.ready,
      talents.ready,
      activities.signReady,
      activities.passReady,
    ]).toEqual([true, true, true, true, true, true]);
    // No toast means that nothing went wrong in the player's sight on the way in; the one mail is
    // what a new role starts with.
    expect([toasts, store.playerModel.mailList.length]).toEqual([[], 1]);

    const { id } = store.playerModel;
    // Emptied in place, so that the next slice begins with the second login.
    client.heard.length = 0;
    await enter();
    expect(client.heard.map(({ name }) => name).slice(0, 3)).toEqual([
      'user_login',
      'player_list',
      'start_game',
    ]);
    expect(store.playerModel.id).toBe(id);
  });

  it('takes itself up after a broken line, and ends where another device logs in', async () => {
    await enter();
    // The expectation is attached before the sockets close. A promise rejected with nobody
    // listening would be reported as an unhandled rejection.
    const lost = expect(accountProtocol.request('equip_info', {})).rejects.toThrow(
      AccountConnectionLostError,
    );
    // Listening starts before the line is cut, or a quick return could be missed. The request in
    // flight is lost and not repeated; new ones work after the session is ready.
    const resumed = happens(GameEvent.PlayerSessionReady);
    servers.game.closeSockets();
    await lost;
    await resumed;
    expect(await accountProtocol.request('player_info', {})).toMatchObject({ lv: 1 });

    await command('add 101 1000');
    // This draw is never confirmed. It leaves the dice that the second draw at the end of the test
    // must get past.
    await client.ask('talent_draw', { num: 1 });
    const kicked = client.hears('kick_player');
    await client.loginElsewhere('Ilse');
    await kicked;
    expect(client.session.calls).toContain('block 账号已在其他设备登录');

    // Dice that were left on the table do not keep the player from the next draw.
    client.end();
    client = new TestClient(servers);
    await enter();
    // The count of 2 shows that the abandoned draw still counts as one.
    expect(await client.ask('talent_draw', { num: 1 })).toMatchObject({ times: 2 });
  });

  it('opens only with the word of the gateway', async () => {
    const { server, login } = await client.ticket('Ilse');
    // Connects to the game server without the usual login, so that the given request is the first
    // that the socket carries.
    const tryFirst = async <N extends RequestName>(name: N, body: RequestBody<N>) => {
      await client.session.connection.authConnect(server.ws_url);
      return client.ask(name, body);
    };
    // The account id is exchanged while the rest of the login, its sign included, stays as issued.
    // The refusal shows that the sign holds for one account.
    const forgedLogin = { ...login, account_id: intToLong(10009) };
    await expect(tryFirst('player_list', {})).rejects.toThrow('请先登录');
    await expect(tryFirst('user_login', forgedLogin)).rejects.toThrow('登录凭证无效，请重新登录');

    const forged = {
      method: 'POST',
      body: JSON.stringify({ timestamp: login.timestamp, param: 'Zm9yZ2Vk' }),
    };
    expect(await (await fetch(servers.gatewayUrl, forged)).json()).toMatchObject({ ret: 1, msg: '签名错误' });
    // A browser asks this way before it posts JSON to another origin, and sends the post only if
    // the Content-Type header is allowed.
    const preflight = await fetch(servers.gatewayUrl, { method: 'OPTIONS' });
    expect(preflight.headers.get('access-control-allow-headers')).toBe('Content-Type');
  });

  it('is not for pages of other sites', async () => {
    const origin = 'https://elsewhere.example';
    const { server } = await client.ticket('Ilse');
    const answer = await fetch(servers.gatewayUrl, { method: 'POST', headers: { origin } });
    expect(answer.status).toBe(403);
    // The ws library reports a refused handshake as an error event that names the status, and once
    // rejects on an error while it waits for another event.
    await expect(once(new WebSocket(server.ws_url, { origin }), 'open')).rejects.toThrow('401');
    // The same server accepts a page from the local machine, so the refusal above is due to the
    // origin and not to the address.
    await once(new WebSocket(server.ws_url, { origin: 'http://localhost:5173' }), 'open');
  });

  it('tells no secret to any log', async () => {
    await enter();
    // The line is broken once so that the messages of a resumed session, with a token of their
    // own, are searched for as well.
    const resumed = happens(GameEvent.PlayerSessionReady);
    servers.game.closeSockets();
    await resumed;
    const { login } = await client.ticket('Ilse');
    const tokens = client.heard
      .flatMap(({ body }) => Object.entries(body ?? {}))
      .filter(([key]) => key === 'reconnect_token');
    const secrets = [TEST_SALT, login.sign, ...tokens.map(([, token]) => token as string)];
    // The four are the salt, the sign and two reconnect tokens. Fixing their number, and asking
    // for some output, keeps the search below from passing because it had nothing to look for or
    // in.
    expect([printed.length > 0, secrets.length]).toEqual([true, 4]);
    expect(secrets.filter((secret) => printed.includes(secret))).toEqual([]);
  });
});

/**
 * The body loses its exact type here so that steps of different requests fit into one list. The
 * function step checks each body against its request before that happens.
 */
type Step = readonly [name: RequestName, body: () => object, ...changes: ProtocolName[]];
/** A request, and what the client must have heard before its answer. */
const step = <N extends RequestName>(
  name: N,
  body: () => RequestBody<N>,
  ...changes: ProtocolName[]
): Step => [name, body, ...changes];

describe('the game server', () => {
  // The steps form one long story: later ones use pieces, dice and battles that earlier ones left
  // behind, so moving or removing a step can break those after it.
  it('answers everything that a player can ask, and tells first what has changed', async () => {
    await enter();
    // Commands are awaited one after another. Of the pieces of quality 2, one is decomposed below,
    // five are composed, and the rest are left for the one-click request.
    for (const code of [
      'add 101 100000',
      'add 102 100000',
      'add 106 100000',
      'add 202 5',
      'level 12',
      'stage 1006',
      'equip 3 2',
      ...Array.from({ length: 12 }, () => 'equip 2'),
      'mail 102 5',
    ])
      await command(code);
    const { store } = client.session;
    // Reads the store at each call, because composing and decomposing take pieces away and an id
    // noted earlier may be gone.
    const pieces = (quality: number) =>
      store.equipment.list.filter((piece) => piece.quality === quality).map((piece) => piece.id!);
    // The latest message of a name counts, so an answer given earlier in the story does not get in
    // the way.
    const answer = <N extends ProtocolName>(name: N) =>
      client.heard.findLast((message) => message.name === name)!.body as ReplyBody<N>;
    // Names the battle entered last, and the first monster of its first batch in its first wave.
    const fought = (name: 'main_stage_enter' | 'dungeon_enter') => {
      const { battle_id, wave_list } = answer(name);
      return { battle_id: battle_id!, monster_id: wave_list![0]!.batch_list![0]!.monster_list![0]!.id! };
    };
    const advertisement = { base_id: 5, type: 1 };
    const GOODS = 'resource_update';
    const STRONGER = ['player_attr_update', 'player_fight_update'] as const;

    // Bodies are functions because their values exist only once the steps before have run: a
    // battle has its id after it is entered, and a mail is read from the store as it is then. Some
    // pairs depend on order alone. A piece is put on before it is taken off, index 5 is thrown
    // again after a draw of five, and each draw is confirmed before the next. The names after a
    // body are the least that must arrive, not the whole list.
    const steps: readonly Step[] = [
      step('heartbeat', () => ({})),
      step('player_modify_name', () => ({ name: '小灯' })),
      step('player_mail_read', () => ({ id: store.playerModel.mailList[0]!.id }), 'player_mail_update'),
      step(
        'player_mail_reward',
        () => ({ id: intToLong(0) }),
        GOODS,
        'player_mail_update',
        'red_point_update',
      ),
      step('player_mail_delete', () => ({}), 'player_mail_update'),
      step('redeem_code', () => ({ code: ' lantern ' }), GOODS),
      step('privilege_info', () => ({})),
      step('skill_upgrade', () => ({ page_id: 1, skill_id: 21300 }), 'skill_update', ...STRONGER),
      step('skill_reset', () => ({ page_id: 1, stage: -1 }), 'skill_update', ...STRONGER),
      step('skill_switch', () => ({ page_id: 2 })),
      step('talent_draw', () => ({ num: 5 }), GOODS, 'player_fight_update', 'battle_pass_task_update'),
      step('talent_reroll', () => ({ index: 5 })),
      step('talent_confirm', () => ({})),
      step('talent_draw', () => ({ num: 5 }), GOODS),
      step('talent_confirm', () => ({})),
      step('talent_activate', () => ({}), GOODS),
      step('guide_step_finish', () => ({ group: 1, step: 1 })),
      step(
        'equip_wear_or_take_off',
        () => ({ id: pieces(3)[0]!, action_type: 1 }),
        'equip_list_update',
        ...STRONGER,
      ),
      step(
        'equip_wear_or_take_off',
        () => ({ id: pieces(3)[0]!, action_type: 2 }),
        'equip_list_update',
        'equip_update',
      ),
      step('equip_lock_or_unlock', () => ({ id: pieces(3)[0]!, is_locked: true })),
      step('equip_decompose', () => ({ id: pieces(2)[0]! }), GOODS, 'equip_update'),
      step('equip_compose', () => ({ id_list: pieces(2).slice(0, 5) }), 'equip_update'),
      step('equip_one_click_compose', () => ({}), 'equip_update'),
      step('equip_expand_capacity', () => ({}), GOODS),
      step('equip_strength', () => ({ id: pieces(3)[0]! }), GOODS, 'equip_update'),
      ...Array.from({ length: 5 }, () =>
        step(
          'advertisement_reward',
          () => ({ ...advertisement, equip_strength_info: { id: pieces(3)[0]! } }),
          'equip_update',
        ),
      ),
      step('equip_strength_diamond', () => ({ id: pieces(3)[0]! }), GOODS, 'equip_update'),
      step(
        'shop_buy',
        () => ({ base_id: 10002, num: 10 }),
        GOODS,
        'equip_update',
        'shop_update',
        'guarantee_update',
      ),
      step('seven_day_sign_reward', () => ({ base_id: 101 }), 'seven_day_sign_update'),
      step(
        'battle_pass_task_reward',
        () => ({ base_id: 10004 }),
        'battle_pass_progress_update',
        'battle_pass_task_update',
      ),
      step('battle_pass_base_reward', () => ({ base_id: 101 }), 'battle_pass_reward_update'),
      step('battle_pass_more_reward', () => ({ base_id: 101 }), 'battle_pass_reward_update'),
      step('main_stage_info', () => ({})),
      step('main_stage_enter', () => ({ stage_id: 1006 }), GOODS),
      step('main_stage_kill_monster', () => fought('main_stage_enter'), GOODS),
      step(
        'main_stage_settle',
        () => ({ battle_id: fought('main_stage_enter').battle_id, type: 1, max_hp: 1000, hp: 500 }),
        'main_stage_update',
        GOODS,
        'red_point_update',
      ),
      step(
        'main_stage_reward',
        () => ({ stage_id: 1006, type: 2 }),
        'main_stage_update',
        GOODS,
        'red_point_update',
      ),
      step('main_stage_sweep', () => ({}), GOODS),
      step('dungeon_info', () => ({})),
      step('dungeon_enter', () => ({ dungeon_id: 10001 }), 'dungeon_update'),
      step('dungeon_kill_monster', () => fought('dungeon_enter')),
      step(
        'dungeon_settle',
        () => ({ battle_id: fought('dungeon_enter').battle_id, type: 1 }),
        'dungeon_update',
        GOODS,
      ),
      step('dungeon_sweep', () => ({ dungeon_id: 10001 }), 'dungeon_update', GOODS),
    ];
    for (const [name, body, ...changes] of steps) {
      const from = client.heard.length;
      // The list no longer knows which body belongs to which name, hence the cast; step has
      // checked the pair.
      await client.ask(name, body() as never);
      const first = client.heard.slice(from).map((message) => message.name);
      // Cuts off the answer and what follows it. If shop_buy hears resource_update, shop_update,
      // shop_buy, the first two remain. A change told after the answer therefore fails the step,
      // while additional messages before it do no harm.
      expect(first.slice(0, first.indexOf(name)), name).toEqual(expect.arrayContaining(changes));
    }
    // Up to here the store has lived on changes since the login. Asking for everything again must
    // alter nothing; a difference means that some change was not told.
    const told = held(client.session.store);
    for (const name of ACCOUNT_SYNC_QUERIES) await client.ask(name, {});
    expect(told).toEqual(held(client.session.store));
    // What was heard counts too, because requests such as user_login are sent by the session
    // itself and are no steps.
    const asked = new Set<string>([...steps.map(([name]) => name), ...client.heard.map(({ name }) => name)]);
    const requests = Object.entries(PROTOCOL).filter(([, entry]) => entry.dir === 'both');
    // A request added to the protocol fails here until a step asks for it. The exception,
    // reconnect, needs a broken line, which this story does not have.
    expect(requests.map(([name]) => name).filter((name) => !asked.has(name))).toEqual(['reconnect']);
    // The console is muted during tests, so a complaint there would pass unseen if it were not
    // looked for.
    expect(printed).not.toContain('could not answer');
  });

  it('refuses with a reason what the rules forbid', async () => {
    await enter();
    // Turns a refusal into its message, so that five outcomes compare as one list; a request that
    // is wrongly allowed shows up as 'done'.
    const ask = <N extends RequestName>(name: N, body: RequestBody<N>) =>
      client.ask(name, body).then(
        () => 'done',
        (error: Error) => error.message,
      );
    // The entries are awaited in turn, so the requests do not overlap. The last name has nine
    // characters, one more than allowed.
    expect([
      await ask('main_stage_enter', { stage_id: 1002 }),
      await ask('skill_upgrade', { page_id: 1, skill_id: 10200 }),
      await ask('shop_buy', { base_id: 20003, num: 1 }),
      await ask('dungeon_enter', { dungeon_id: 10001 }),
      await ask('player_modify_name', { name: '一二三四五六七八九' }),
    ]).toEqual([
      '当前无法进入该关卡，请刷新后重试',
      '阶段未解锁：需玩家等级 10 级（当前 1 级）',
      '钻石不足',
      '通关骸骨长阶解锁',
      '名字需为1到8个字',
    ]);
  });

  it('goes on with the next lesson when the player lets one pass, and comes back to it later', async () => {
    await enter();
    await command('equip 3');
    // Settles the battle without finishing any step of the guide, which is how the player lets a
    // lesson pass.
    const fight = async () => {
      const { battle_id } = await client.ask('main_stage_enter', { stage_id: 1001 });
      await client.ask('main_stage_settle', { battle_id, type: 1, max_hp: 100, hp: 90 });
    };
    await fight();
    await fight();
    await enter();
    await fight();
    const offered = client.heard.filter(({ name }) => name === 'guide_trigger').map(({ body }) => body);
    // Two logins and three battles make five offers. The first session hears 1, then 2 and 3 after
    // its battles; the new session has been offered nothing yet and starts again with 1, then 2.
    expect(offered).toEqual([1, 2, 3, 1, 2].map((group) => ({ group })));
  });

  it('says together with the first battle when its stamina comes back', async () => {
    await enter();
    const { playerModel } = client.session.store;
    // A new role has full stamina, for which 0 stands. The price of the battle takes it below the
    // maximum and starts the clock.
    expect(playerModel.staminaTimestamp).toBe(0);
    await client.ask('main_stage_enter', { stage_id: 1001 });
    expect(playerModel.staminaTimestamp).toBeGreaterThan(Date.now() / 1000);
  });

  it('doubles a victory for an advertisement, right after the answer', async () => {
    await enter();
    const { battle_id } = await client.ask('main_stage_enter', { stage_id: 1001 });
    const { list } = await client.ask('main_stage_settle', { battle_id, type: 1, max_hp: 100, hp: 90 });
    // Noted after the first settlement, so that the message awaited below is the second of that
    // name.
    const from = client.heard.length;
    await client.ask('advertisement_reward', {
      base_id: 11,
      type: 1,
      main_stage_double_reward_info: { battle_id },
    });
    const extra = await client.hears('main_stage_settle', from);
    // The same list once more is what doubles the reward.
    expect(extra.body).toEqual({ list });
  });

  it('gives what each advertisement is worth, as often as it is offered', async () => {
    await enter();
    const watched = { base_id: 1, type: 1 };
    await client.ask('advertisement_reward', watched);
    await client.ask('advertisement_reward', { ...watched, shop_info: { base_id: 10001 } });
    // Two views are granted, with and without shop_info; the third on the same day is refused.
    await expect(client.ask('advertisement_reward', watched)).rejects.toThrow('今日广告次数已用完');
  });

  it('lets one die be thrown again once, and five three times', async () => {
    await enter();
    await command('add 101 100000');
    // Each draw is confirmed, so that no dice lie on the table when the next number is thrown.
    const rerolls = async (num: number) => {
      const { draw } = await client.ask('talent_draw', { num });
      await client.ask('talent_confirm', {});
      return draw!.reroll_times;
    };
    expect([await rerolls(1), await rerolls(5)]).toEqual([1, 3]);
  });

  it('settles a battle only where it was fought', async () => {
    await enter();
    const { battle_id } = await client.ask('main_stage_enter', { stage_id: 1001 });
    const elsewhere = client.ask('dungeon_settle', { battle_id, type: 1 });
    await expect(elsewhere).rejects.toThrow('这场战斗不能在此结算');
    // The refused attempt must not use up the battle: settled in the right place, it still pays.
    const { list } = await client.ask('main_stage_settle', { battle_id, type: 1, max_hp: 100, hp: 90 });
    expect(list).not.toEqual([]);
  });

  it('gives back what a battle cost that the line broke off before its first blow', async () => {
    await enter();
    // A function, because the amount is compared at three moments.
    const stamina = () => client.session.store.resourceAmount(ResourceId.Stamina);
    const before = stamina();
    await client.ask('main_stage_enter', { stage_id: 1001 });
    expect(stamina()).not.toBe(before);
    servers.game.closeSockets();
    await happens(GameEvent.PlayerSessionReady);
    // The refund may come after the session is ready, so the check is repeated until it holds or
    // time runs out. No monster was hit, which is the condition for getting the stamina back.
    await vi.waitFor(() => expect(stamina()).toBe(before));
  });

  it('tells of a new day, and clears old mail away', async () => {
    await enter();
    const { store } = client.session;
    await client.ask('advertisement_reward', { base_id: 1, type: 1 });
    const { battle_id, wave_list } = await client.ask('main_stage_enter', { stage_id: 1001 });
    // Flattens waves and batches into one list, so that two different monsters can be picked by
    // index.
    const monsters = wave_list!.flatMap(({ batch_list }) =>
      batch_list!.flatMap((batch) => batch.monster_list!),
    );
    const kill = (at: number) =>
      client.ask('main_stage_kill_monster', { battle_id, monster_id: monsters[at]!.id });
    await kill(0);
    const from = client.heard.length;
    // Midnight passes between two blows of the same battle, which itself goes on.
    servers.switches.shiftClock(DAY);
    await kill(1);
    const kills = store.activities.pass.task_list.find(({ base_id }) => base_id === 10002);
    // Two monsters fell, but the first belongs to the day before. A count of 2 would mean that the
    // task was not reset, and 0 that the reset came after the blow.
    expect(kills).toMatchObject({ progress: 1 });
    const heard = new Set(client.heard.slice(from).map(({ name }) => name));
    // These are answers to queries that nobody asked: the server sends the affected parts whole.
    // Their order is left open.
    expect([...heard]).toEqual(
      expect.arrayContaining([
        'advertisement_info',
        'equip_info',
        'main_stage_info',
        'seven_day_sign_info',
        'battle_pass_info',
      ]),
    );
    // One advertisement was watched before the clock moved, so 0 shows the reset and not a fresh
    // role.
    expect(store.playerModel.advertisement.dailyTimes).toBe(0);
    expect(store.activities.sign?.list?.map(({ status }) => status).slice(0, 3)).toEqual([2, 2, 1]);

    expect(store.playerModel.mailList).toHaveLength(1);
    // No request follows this shift; the server has to tell of the expired mail by itself.
    servers.switches.shiftClock(MAIL_DAYS * DAY);
    await client.hears('player_mail_update');
    expect(store.playerModel.mailList).toEqual([]);
  });

  it('keeps what players earned for the next start', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'accounts-'));
    const accounts = join(folder, 'players.jsonl');
    // The old servers have stopped before the new ones read the same file, so two never share it.
    // The client is new as well and brings nothing over from its old store.
    const restart = async () => {
      client.end();
      await servers.stop();
      servers = await startServers({ port: 0, salt: TEST_SALT, random: seededRandom(7), accounts });
      client = new TestClient(servers);
    };
    try {
      await restart();
      // Two players are saved, so the later login has to find the right one among them.
      await enter('Jost');
      await enter('Ilse');
      for (const code of ['add 101 5000', 'equip 3', 'stage 1004', 'clock 24']) await command(code);
      // A week in seconds, where hours are asked for.
      await expect(command('clock 604800')).rejects.toThrow('2037');
      // The battle is left open while the draw is completed, so the state to be kept includes both
      // a price paid and a gain.
      await client.ask('main_stage_enter', { stage_id: 1004 });
      await client.ask('talent_draw', { num: 1 });
      await client.ask('talent_confirm', {});
      const earned = held(client.session.store);
      const pieces = client.session.store.equipment.list.length;
      await restart();
      await enter('Ilse');
      expect(held(client.session.store)).toEqual(earned);
      await command('equip 3');
      // Ids arrive as objects for 64-bit numbers, which a set would tell apart even when equal; as
      // plain numbers, duplicates fall together.
      const ids = client.session.store.equipment.list.map(({ id }) => longToNumber(id));
      // A new piece must not take an id that was given out before the restart. With 3 saved
      // pieces, the set has 4 ids, but 3 if the new one repeats an old one.
      expect(new Set(ids).size).toBe(pieces + 1);

      // Whatever befalls a write, the last whole state stays.
      writeFileSync(`${accounts}.next`, '["role 10002",{"acc');
      await restart();
      await enter('Ilse');
      expect(client.session.store.equipment.list).toHaveLength(ids.length);
      // The same half line in the file itself stops the start with an error, instead of letting
      // everyone begin anew.
      writeFileSync(accounts, '["role 10002",{"acc');
      await expect(startServers({ port: 0, salt: TEST_SALT, accounts })).rejects.toThrow('--fresh');
    } finally {
      // Runs even if an expectation fails, so no folder is left behind.
      rmSync(folder, { recursive: true });
    }
  });
});

describe('switches', () => {
  it('misbehaves on demand', async () => {
    // Logging in comes first, because its own queries would otherwise run into the faults set
    // below.
    await enter();
    const { misbehaviours } = servers.switches;
    misbehaviours.set('shop_info', { refusal: '商城维护中' });
    await expect(accountProtocol.request('shop_info', {})).rejects.toThrow('商城维护中');
    misbehaviours.set('talent_info', { delayMs: 60 });
    const sentAt = performance.now();
    await accountProtocol.request('talent_info', {});
    // Ten milliseconds less than the delay, as a timer may fire slightly early by this clock.
    expect(performance.now() - sentAt).toBeGreaterThan(50);
  });

  it('shows every state of the gateway, and goes back to normal', async () => {
    await enter();
    // Asks the gateway afresh and puts both things it shows side by side: the state of each server
    // and the title of the notice, undefined while there is none.
    const states = async () => {
      const { server_list } = await client.askGateway('Ilse');
      const notice = await client.gateway.requestNoticeInfo();
      return [server_list.map(({ cli_state }) => cli_state), notice?.title];
    };
    await command('servers closed');
    await command('notice');
    expect(await states()).toEqual([[1, 1], undefined]);
    await command('servers none');
    await command('notice 维护 今晚十点');
    // The first word after the command became the title.
    expect(await states()).toEqual([[], '维护']);
    await command('refuse login 账号已停用');
    await expect(client.askGateway('Ilse')).rejects.toThrow('账号已停用');
    await command('behave');
    // One command undoes the servers, the notice and the refused login together; with the login
    // still refused, states would reject.
    expect(await states()).toEqual([[2, 1], '地牢公告']);
    await expect(command('refuse something')).rejects.toThrow('没有请求 something');
  });

  it('closes features, pushes messages and refuses sockets from the command panel', async () => {
    await enter();
    const { store } = client.session;
    // Asks the server each time, so the list shows what it holds open now and not what the client
    // remembers.
    const open = () => client.ask('func_open_info', {}).then(({ open_list }) => open_list);
    // The rest of the game opens on the way.
    expect(await open()).toEqual([FeatureId.Shop]);
    await command(`close ${FeatureId.Shop}`);
    expect(await open()).toEqual([]);
    await command(`open ${FeatureId.Shop}`);
    expect(await open()).toEqual([FeatureId.Shop]);

    await command('push player_fight_update {"fight": 4321}');
    // The store keeps this value as text. It is checked right after the command's answer, so the
    // pushed message must have arrived by then.
    expect(store.playerModel.fight).toBe('4321');

    await command('sockets off');
    const { server } = await client.ticket('Ilse');
    const socket = new WebSocket(server.ws_url);
    const from = client.heard.length;
    socket.on('open', () => socket.ping());
    // An error event would make once reject, so the new socket has to be closed without one, even
    // though it pings as soon as it opens.
    await once(socket, 'close');
    // The player already in the game hears nothing of the socket that was turned away.
    expect(client.heard).toHaveLength(from);
  });
});
