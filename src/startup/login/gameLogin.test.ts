/*
 * Drives the login against a fake game server under a stopped clock, where time moves only through
 * pass(). Each test sets the server's answers, starts a login and then compares the requests
 * received, the events dispatched and the calls made to the session shell. The order of setup
 * matters: the clock is stopped before the session starts, and the real clock comes back last.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { decimalStringToLong, numberToLong } from '../../base/longValue';
import { DateUtil } from '../../core/dateUtil';
import { EventTrigger, GameEvent } from '../../core/events';
import { RuntimeSession } from '../../core/sessionEpoch';
import { silenceConsole } from '../../core/testing/silenceConsole';
import type { RequestName } from '../../net/protocolTable';
import { type FakeGameServer, serverFrame } from '../../net/testing/fakeGameServer';
import { pass, stopTime } from '../../net/testing/fakeTime';
import { startTestSession, type TestSession } from '../../net/testing/testSession';

let session: TestSession;
let failures: string[];
let stopWatching: () => void;

beforeEach(() => {
  stopTime();
  silenceConsole();
  session = startTestSession();
  failures = [];
  // Subscribed apart from the session, so it keeps collecting when a test replaces the session
  // with another.
  stopWatching = EventTrigger.subscribe([GameEvent.LoginFailed], (reason) => void failures.push(reason));
});

afterEach(() => {
  stopWatching();
  session.end();
  // The heartbeat test shifts the server time, which would otherwise leak into later tests.
  DateUtil.setServerTimeOffset(0);
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Reduces the event log to the three steps of a successful login, in the order they came.
 */
const milestones = () =>
  session.events.filter((event) =>
    [GameEvent.LoginSuccess, GameEvent.CreatRoleSuccess, GameEvent.PlayerSessionReady].includes(
      event as GameEvent,
    ),
  );

test('the first role of the account enters the game', async () => {
  const { server, calls } = session;
  // Two roles show that the first one is taken, not the last.
  const roles = ['77', '78'].map((id) => ({ id: decimalStringToLong(id) }));
  server.answers.player_list = () => ({ list: roles });
  server.answers.heartbeat = () => ({ timestamp_ms: numberToLong(Date.now() + 10000) });
  void session.login();
  await pass(100);
  // Only the first four names are compared, as a running game goes on sending.
  expect(server.namesReceived().slice(0, 4)).toEqual([
    'user_login',
    'player_list',
    'start_game',
    'func_open_info',
  ]);
  expect(server.received[2]!.body).toEqual({ player_id: roles[0]!.id });
  // No CreatRoleSuccess, since the account already had a role.
  expect(milestones()).toEqual([GameEvent.LoginSuccess, GameEvent.PlayerSessionReady]);
  expect(calls).toEqual(['user 77', 'open MainUI', 'close SeletServerView', 'close LoginView']);
  // A precision of -1 allows a difference of less than 5 ms.
  expect(DateUtil.now() - Date.now()).toBeCloseTo(10000, -1);
  expect(session.heartbeat.isRunning).toBe(true);

  // A repeated start_game answer must not announce the session again, so two milestones remain.
  server.push('start_game', { ret: 1 });
  await pass(100);
  expect(milestones()).toHaveLength(2);
});

test('an account without a role gets one', async () => {
  // An answer without a list counts as an account without roles.
  session.server.answers.player_list = () => ({});
  void session.login();
  await pass(100);
  // Index 2 is the third request, after user_login and player_list.
  expect(session.server.received[2]).toEqual({ name: 'create_player', body: { base_hero_id: 1001 } });
  expect(milestones()).toEqual([
    GameEvent.LoginSuccess,
    GameEvent.CreatRoleSuccess,
    GameEvent.PlayerSessionReady,
  ]);
  expect(session.connection.lastPlayerId).toEqual(decimalStringToLong('78'));
});

describe('a login that fails', () => {
  const silence = () => 'silence' as const;

  // Each row replaces some of the answers and names the expected reason. The number shown is the
  // error code, or ret when there is none: ret 2 gives 2, and a body with neither gives 0. A
  // message from the server wins over both and is trimmed.
  test.each<[string, Partial<FakeGameServer['answers']>, string]>([
    ['is told the number', { user_login: () => ({ ret: 2 }) }, '登录失败(2)，请重试'],
    ['hears the server’s own words', { user_login: () => ({ error: 3, message: ' 人数已满 ' }) }, '人数已满'],
    ['waits ten seconds for the ticket', { user_login: silence }, '登录游戏服超时，请重试'],
    ['waits ten seconds for the roles', { player_list: silence }, '获取角色列表超时，请重试'],
    [
      'needs the id of a new role',
      { player_list: () => ({}), create_player: () => ({}) },
      '创建角色失败(0)，请重试',
    ],
    ['may not enter', { start_game: () => ({}) }, '进入游戏失败(0)，请重试'],
  ])('%s', async (_, answers, reason) => {
    Object.assign(session.server.answers, answers);
    void session.login();
    // Just over the step limit of 10000 ms, so the rows with silence run out while the others have
    // long failed.
    await pass(10100);
    expect(failures).toEqual([reason]);
    expect(session.calls).toContain('clear login');
    expect(session.connection.isConnected()).toBe(false);
    expect(session.toasts).toEqual([]);
  });

  test('loses its connection', async () => {
    session.server.answers.player_list = silence;
    void session.login();
    await pass(100);
    // Dropped while the role list is awaited. The failure is expected at once, without the time
    // limit running out.
    session.server.socket!.drop();
    expect(failures).toEqual(['登录连接已断开，请重试']);
  });

  test('cannot show the main screen', async () => {
    // The screen opener is fixed when a session starts, so the one from beforeEach is ended first.
    // afterEach then ends the new one.
    session.end();
    session = startTestSession({ openScreen: () => Promise.reject(new Error('no prefab')) });
    void session.login();
    await pass(100);
    expect(failures).toEqual(['主界面加载失败，请重试']);
    expect(session.connection.isConnected()).toBe(false);
  });
});

// The same error code arrives for each step after the game has started. The handler looks at the
// code before its done flags, so even a step long finished is refused.
test.each<[RequestName, string]>([
  ['user_login', '登录失败(5)，请重试'],
  ['player_list', '角色列表加载失败(5)，请重试'],
  ['create_player', '创建角色失败(5)，请重试'],
  ['start_game', '进入游戏失败(5)，请重试'],
])('a running game whose %s the server takes back offers the login again', async (name, reason) => {
  const view = session.view();
  void session.login();
  await pass(100);
  // The empty body leaves the error code as the only source of the number in the text.
  session.server.socket!.deliver(serverFrame(name, {}, { error_code: 5 }));
  await pass(100);
  expect([view.visible, view.texts.at(-1)]).toEqual([true, reason]);
  expect(session.connection.getStateSnapshot().canRetry).toBe(true);
  expect(session.events).toContain(GameEvent.SocketClosed);
  // LoginFailed stays silent here: the connection's own view offers the new login, as the login
  // screen is already closed.
  expect([session.heartbeat.isRunning, failures]).toEqual([false, []]);
});

test('the session epoch only moves on', () => {
  const epoch = RuntimeSession.currentEpoch;
  expect(RuntimeSession.isCurrent(epoch)).toBe(true);
  expect(RuntimeSession.beginReset('test')).toBe(epoch + 1);
  // The old epoch is out of date, and the new one does not match as a string.
  expect([RuntimeSession.isCurrent(epoch), RuntimeSession.isCurrent(String(epoch + 1))]).toEqual([
    false,
    false,
  ]);
});
