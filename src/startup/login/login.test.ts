/*
 * Tests the login from the button to the running game, with fakes for the gateway, the game
 * server, the screens and the platform's account. A login request fetches the server list, the
 * choice of a server opens the connection, and the game login follows from there. The state of a
 * pending login and of the chosen server is read through static methods, so it is shared between
 * view models. The clock stands still except in pass(), so a promise is usually kept, time is
 * passed, and only then is it awaited.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { EnvironmentService, RuntimeEnvironment } from '../../core/config/environment';
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { EventTrigger, GameEvent } from '../../core/events';
import { safeStorage } from '../../core/safeStorage';
import { ScreensPort } from '../../core/servicePorts';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { text } from '../../core/text/text';
import { ClientApiService } from '../../net/gateway/clientApiService';
import { HttpService } from '../../net/http/httpService';
import { pass, stopTime } from '../../net/testing/fakeTime';
import { startTestSession, type TestSession } from '../../net/testing/testSession';
import { SdkService } from '../../platform/sdkService';
import type { SdkPlatformAdapter } from '../../platform/sdkTypes';
import { ViewKeys } from '../../ui/views/viewKeys';
import { SessionResetCoordinator } from '../session/sessionReset';
import { StartupService } from '../startupService';
import { LoginModel } from './loginModel';
import { endByPlatform } from './loginSteps';
import { LoginViewModel } from './loginViewModel';
import { readPlatformCredentials } from './platformCredentials';
import { SeletServerModel } from './seletServerModel';
import { SeletServerViewModel } from './seletServerViewModel';

/**
 * The two servers differ in cli_state: 2 can be entered, 1 is under maintenance.
 */
const OPEN = { id: 1, name: '长明灯', ws_url: 'ws://one.test', cli_state: 2 };
const CLOSED = { id: 2, name: '旧墓园', ws_url: 'ws://two.test', cli_state: 1 };

/** Remembers what was opened and closed. */
class Screens extends ScreensPort {
  readonly calls: string[] = [];
  /**
   * Holds the parameters of opened screens only, so its indexes do not match those of calls.
   */
  readonly params: object[] = [];

  async openUI({ path }: { path: string }, param: object = {}) {
    this.calls.push(`open ${path}`);
    this.params.push(param);
    return {};
  }
  async closeUI({ path }: { path: string }) {
    this.calls.push(`close ${path}`);
    return true;
  }
  async preloadUI() {}
}

let session: TestSession;
let screens: Screens;
let servers: object[];
/**
 * Delay of the gateway's answer in ms. Read at each request, so a test can set it after the setup.
 */
let answerAfterMs: number;
let login: LoginViewModel;
let failures: string[];
let stopWatching: () => void;

beforeEach(() => {
  stopTime();
  silenceConsole();
  // Connects the shell to the real LoginModel, so that a failed game login also clears the pending
  // one.
  session = startTestSession({ clearPendingLogin: () => LoginModel.clearPendingLogin() });
  const { registry } = session;
  screens = registry.register(new Screens());
  servers = [OPEN, CLOSED];
  answerAfterMs = 0;
  registry.register(
    new HttpService({
      // Gives every request the same successful answer, whatever its address. The server list is
      // read when the request is made, so a test may replace it between two logins.
      request({ url }, resolve) {
        const data = {
          account_id: '42',
          sign: 'ticket',
          timestamp: 5,
          is_white: false,
          server_list: servers,
        };
        const answer = { statusCode: 200, data: { ret: 0, data }, header: {} };
        // This timer belongs to the stopped clock: even with a delay of 0 nothing arrives before
        // pass() is called.
        if (url) setTimeout(() => resolve(answer), answerAfterMs);
      },
    }),
  );
  const appIds = { develop: 'dev', tapTap: 'tap', douyinMiniGame: 'tt', weChatMiniGame: 'wx' };
  registry.register(new ClientApiService({ salt: 'salt', devUrl: 'http://gateway.test', appIds }));
  registry.register(
    new StartupService({ hotUpdatePackageUrl: ' HTTPS://cdn.test/pack ', hotUpdateCacheDirectory: 'cache' }),
  );
  login = new LoginViewModel();
  // The blanks around the name are part of the test data.
  login.channelUserId.value = ' mo ';
  failures = [];
  // Resets the login view model after a failure, since no login screen exists here to do it.
  stopWatching = EventTrigger.subscribe([GameEvent.LoginFailed], (reason) => {
    failures.push(reason);
    login.resetLoginState();
  });
});

afterEach(() => {
  stopWatching();
  login.dispose();
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Picks a server as the selection screen would. The choice is not awaited, because it may still be
 * under way after 100 ms, as in the test with a slow connection.
 */
const choose = async (id: number, url?: string) => {
  const selection = new SeletServerViewModel();
  selection.loadServerList();
  void selection.seletServer(id, url);
  await pass(100);
  return selection;
};

test('a development account logs in, chooses its server and plays', async () => {
  const submitted = login.loginRequest();
  // A second tap during the request gets the very same promise, not a second login.
  expect(login.loginRequest()).toBe(submitted);
  await pass(10);
  expect(await submitted).toBe(true);
  expect(screens.calls).toEqual([`open ${ViewKeys.SeletServerView.path}`]);
  // With a login pending and the server list open, another request is refused.
  expect(await login.loginRequest()).toBe(false);

  const selection = await choose(OPEN.id);
  expect(selection.serverList.value.map(({ name }) => name)).toEqual(['长明灯', '旧墓园']);
  expect(screens.calls.at(-1)).toBe(`close ${ViewKeys.SeletServerView.path}`);
  expect(session.server.received[0]).toMatchObject({ name: 'user_login', body: { sign: 'ticket' } });
  expect(session.events).toContain(GameEvent.PlayerSessionReady);
  // Leaving the screen of a login that went on does not end it.
  login.dispose();
  expect(LoginModel.hasPendingLogin()).toBe(true);
});

test('the second of two servers with one id is as good as the first', async () => {
  // Both entries have id 1, so only the address can tell them apart.
  servers = [OPEN, { ...OPEN, name: '暗河', ws_url: 'ws://river.test' }];
  void login.loginRequest();
  await pass(10);
  // The spy still calls through, so the connection is really attempted.
  const connect = vi.spyOn(session.connection, 'authConnect');
  const selection = await choose(OPEN.id, 'ws://river.test');
  expect(connect).toHaveBeenCalledExactlyOnceWith('ws://river.test');
  expect(selection.selectedServer?.name).toBe('暗河');
  // The shared target must name the second server too, not just the view model of the selection.
  expect(SeletServerModel.getTargetLoginServer()?.name).toBe('暗河');
});

describe('a server under maintenance', () => {
  // The choice is kept although no connection follows. The null socket shows that not even an
  // attempt was made.
  test('is chosen and explained, but not connected to', async () => {
    void login.loginRequest();
    await pass(10);
    const selection = await choose(CLOSED.id);
    expect(selection.selectedServer?.id).toBe(CLOSED.id);
    expect(SeletServerModel.getTargetLoginServer()?.id).toBe(CLOSED.id);
    const notice = { title: '公告', content: '【旧墓园】正在维护，请稍后再试。' };
    expect(screens.params.at(-1)).toEqual({ notice });
    expect(session.server.socket).toBeNull();
  });

  // Two lists without an open server: an empty one, and one with only the closed server. Each is
  // wrapped once more because test.each spreads a row into arguments.
  test.each([[[]], [[CLOSED]]])('ends the login when there is no other: %j', async (list) => {
    servers = list;
    const submitted = login.loginRequest();
    await pass(10);
    expect(await submitted).toBe(false);
    expect(screens.calls.some((call) => call === `open ${ViewKeys.AnnouncementView.path}`)).toBe(true);
    // The pending login must be gone, or the next request would be refused as a second one.
    expect(LoginModel.hasPendingLogin()).toBe(false);
    // The way on is the same button.
    servers = [OPEN];
    const again = login.loginRequest();
    await pass(10);
    expect(await again).toBe(true);
  });
});

test('a connection that fails leads back to the login screen', async () => {
  void login.loginRequest();
  await pass(10);
  // Set after the server list has arrived, so that it is the connection to the game server that
  // fails.
  session.server.refuses = true;
  await choose(OPEN.id);
  expect(failures).toHaveLength(1);
  // The wording is left open. It only has to say something.
  expect(failures[0]).not.toBe('');
  expect(screens.calls.at(-1)).toBe(`close ${ViewKeys.SeletServerView.path}`);
  expect(LoginModel.hasPendingLogin()).toBe(false);
});

test('taps while a connection is made, and after the login has ended, change nothing', async () => {
  void login.loginRequest();
  await pass(10);
  // Longer than the 100 ms that choose() lets pass, so the connection is still being made at the
  // next tap.
  session.server.latency = 500;
  const selection = await choose(OPEN.id);
  await selection.seletServer(CLOSED.id);
  expect(selection.selectedServer?.id).toBe(OPEN.id);
  // Ends the login while the connection is under way. The 2000 ms that follow give the late
  // connection time to arrive, and still no request may go out.
  login.resetLoginState();
  await pass(2000);
  expect(session.server.namesReceived()).toEqual([]);
  await selection.seletServer(CLOSED.id);
  expect(selection.selectedServer?.id).toBe(OPEN.id);
  // An end by reset is not a failure, so LoginFailed must not be dispatched.
  expect(failures).toEqual([]);
});

test('a reset ends every login on its way in silence', async () => {
  // The answer takes 1000 ms and the reset comes after 100 ms, so the gateway answers a login that
  // has already ended.
  answerAfterMs = 1000;
  const submitted = login.loginRequest();
  await pass(100);
  SessionResetCoordinator.reset('test');
  await pass(2000);
  expect(await submitted).toBe(false);
  expect(LoginModel.hasPendingLogin()).toBe(false);
  // Neither a screen nor a message may come from the late answer.
  expect([screens.calls, session.toasts]).toEqual([[], []]);
});

test('a failure is told in the words it came with', async () => {
  // A cli_state of 9 is neither of the two states above. The expected text names the entry by its
  // place in the list, 0 for the first.
  servers = [{ ...OPEN, cli_state: 9 }];
  void login.loginRequest();
  await pass(10);
  expect(session.toasts).toEqual([text('client_login_server_state', { index: 0 })]);
});

test('the reason for the last end is told once, also after the program was closed', () => {
  // Replaces the device storage by a map, so that the test can look into it and put things back.
  const stored = new Map<string, string>();
  vi.spyOn(safeStorage, 'getItem').mockImplementation((key) => stored.get(key) ?? null);
  vi.spyOn(safeStorage, 'setItem').mockImplementation((key, value) => void stored.set(key, value));
  vi.spyOn(safeStorage, 'removeItem').mockImplementation((key) => void stored.delete(key));
  LoginModel.blockNextAutoLogin('到此为止', true);
  // Copied before the notice is consumed, because that empties the map.
  const written = [...stored];
  expect(LoginModel.consumeBlockedAutoLoginNotice()).toEqual({ reason: '到此为止', exitGame: true });
  expect(LoginModel.consumeBlockedAutoLoginNotice()).toBeNull();
  // Puts the saved entries back, as a new start of the program would find them. The notice must
  // then be readable from storage alone.
  for (const [key, value] of written) stored.set(key, value);
  expect(LoginModel.consumeBlockedAutoLoginNotice()).toEqual({ reason: '到此为止', exitGame: true });
  // Reading the notice also removes it from storage, so it cannot come up at another start.
  expect(stored.size).toBe(0);
});

// Code 1100 replaces the given words with the text about the age limit and asks to leave the game.
// Code 1030 keeps the words and lets the player stay.
test.each([
  [1100, text('native_compliance_age_limit'), true],
  [1030, 'TapTap 合规认证未完成', false],
])('a platform that ends the session with code %d is heard at the next login', (code, reason, exitGame) => {
  endByPlatform('TapTap 合规认证未完成', code);
  expect(LoginModel.consumeBlockedAutoLoginNotice()).toEqual({ reason, exitGame });
});

describe('with the platform’s account', () => {
  // Registers a platform adapter and switches the login mode to the platform's account. It must
  // run before loginRequest(), as the setup above is for a development account.
  const start = (
    adapter: Omit<SdkPlatformAdapter, 'platform'>,
    platform = SdkPlatform.WeChat,
    loginProvider = '',
  ) => {
    const { registry } = session;
    registry.register(
      new EnvironmentService({ environment: RuntimeEnvironment.Develop, loginMode: 'platform' }),
    );
    registry.register(
      new SdkService({ appId: 'app', shareTitle: 'title', loginProvider, adapter: { platform, ...adapter } }),
    );
  };
  // The two shapes of proof used below: a single code, or a kid with its mac_key.
  const wechat = { success: true, platform: 'wechat', code: 'once' };
  const tapTap = { success: true, platform: 'android', kid: 'kid', mac_key: 'key', openId: 'me' };

  test('the platform’s proof opens the servers', async () => {
    const ask = vi.fn(async () => wechat);
    start({ login: ask });
    const submitted = login.loginRequest();
    await pass(10);
    expect(await submitted).toBe(true);
    // A login by the button asks the platform anew and may show its dialog.
    expect(ask).toHaveBeenCalledWith({ force: true, silent: false });
  });

  // The adapter may answer with a failure, reject, answer without a usable code, or have no login
  // at all. In each case the request resolves to false instead of rejecting, and exactly one toast
  // appears. A rejection with both message and errMsg is told by its message.
  test.each<[string, Omit<SdkPlatformAdapter, 'platform'>, string[]]>([
    ['has refused', { login: async () => ({ ...wechat, success: false, errMsg: '已取消' }) }, ['已取消']],
    [
      'rejects',
      { login: () => Promise.reject({ message: '账号已被封禁', errMsg: 'login:fail' }) },
      ['账号已被封禁'],
    ],
    [
      'proves nothing',
      { login: async () => ({ ...wechat, code: '' }) },
      [text('login_credentials_incomplete')],
    ],
    ['cannot log in', {}, [text('sdk_login_unimplemented')]],
  ])('a platform that %s ends the login in its words', async (_, adapter, toasts) => {
    start(adapter);
    const submitted = login.loginRequest();
    await pass(10);
    expect(await submitted).toBe(false);
    expect(session.toasts).toEqual(toasts);
  });

  test('a silent login that finds no account says nothing', async () => {
    start(
      { login: async () => ({ ...tapTap, success: false, isLogin: false }) },
      SdkPlatform.Android,
      'taptap',
    );
    expect(login.isTapTapLogin).toBe(true);
    // The argument true makes this a silent login, the kind not started by a tap. No toast is
    // wanted, because the player has not asked for anything.
    const submitted = login.loginRequest(true);
    await pass(10);
    expect(await submitted).toBe(false);
    expect(session.toasts).toEqual([]);
  });

  // The code comes once as a string in an answer and once as a number in a rejection, and both
  // must lead to the same dialog.
  test.each([
    ['answers', async () => ({ success: false, code: '1100' })],
    ['fails', () => Promise.reject({ success: false, code: 1100, errMsg: 'age limit' })],
  ])('an account that is too young may only leave, whether the platform %s', async (_, verifyCompliance) => {
    start({ login: async () => tapTap, verifyCompliance }, SdkPlatform.Android, 'taptap');
    void login.loginRequest();
    await pass(10);
    expect(screens.calls).toEqual([`open ${ViewKeys.CommonTipView.path}`]);
    // Leaving is the only button, so the dialog cannot be cancelled back to the login.
    expect(screens.params[0]).toMatchObject({ sureLabel: text('login_exit_game'), showCancel: false });
    // The block outlasts the dialog: a further request is refused at once.
    expect(login.isLoginBlocked).toBe(true);
    expect(await login.loginRequest()).toBe(false);
  });
});

// Each row gives the fields of a platform result and the credentials expected from it. Fields may
// stand at the top or inside raw, and macKey is turned into mac_key. A code at the top wins even
// when empty, so the code in raw is not used in its place. An incomplete pair gives null, and so
// does a web result with a plain code.
test.each<[string, object, object | null]>([
  ['WeChat', { platform: 'wechat', raw: { code: 'a' } }, { code: 'a' }],
  ['WeChat, whose empty code counts', { platform: 'wechat', code: '', raw: { code: 'a' } }, null],
  ['an anonymous Douyin player', { platform: 'web', raw: { anonymousCode: 'b' } }, { code: 'b' }],
  ['TapTap by its token', { raw: { accessToken: { kid: 'k', macKey: 'm' } } }, { kid: 'k', mac_key: 'm' }],
  ['half a TapTap token', { kid: 'k' }, null],
  ['nobody', { platform: 'web', code: 'a' }, null],
])('the credentials of %s', (_, result, info) => {
  // The row is spread last, so its platform replaces the empty one. The rows with a kid leave it
  // empty and are told apart by their fields.
  const credentials = readPlatformCredentials({ success: true, platform: '', ...result }, null);
  expect(credentials?.info ?? null).toEqual(info);
});
