/*
 * Follows a player from the first load of the page to the main screen and back to the login, and
 * breaks something at each point on the way. Failures come from two sides: the switches make the
 * servers refuse, stay silent or drop connections, and Playwright takes away the network, scripts
 * or WebGL in the browser. A failure has to be set up before the step that meets it, and taken
 * back before the next step that should succeed. The tests check that the player reads fitting
 * words and, in most cases, that he can go on from there.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { NO_NOTICE } from '../../devserver/switches';
import { text } from '../../src/core/text/text';
import type { RequestName } from '../../src/net/protocolTable';
import { type RunningGame, startGame } from './game';
import { OPEN_SERVER, type Player } from './player';

const CLOSED = '旧墓园';

let game: RunningGame;
beforeAll(async () => {
  game = await startGame();
}, 120_000);
// The servers are started once for all tests, so a switch left over from a failed test would
// otherwise spoil the next one.
beforeEach(() => game.servers.switches.behave());
afterAll(() => game?.stop(), 60_000);

/** The server never answers the request; resolves when it has come. */
const forget = (request: RequestName) =>
  new Promise<void>((arrived) => {
    // A getter, because reading it is the sign that the request has come: the server asks whether
    // to stay silent, and that resolves the promise. The entry is set as soon as forget is called,
    // so calling it before enterGame is early enough.
    game.servers.switches.misbehaviours.set(request, {
      get silent() {
        arrived();
        return true;
      },
    });
  });

const onMainScreen = (player: Player) => player.read(/^守灯人/);

test('a new player reaches the main screen, and finds himself there the next time', async () => {
  const player = await game.newPlayer();
  await player.enterGame('mo');
  const name = await onMainScreen(player);
  await player.page.reload();
  await player.enterGame('mo');
  // Asks for the very words that the first visit returned, so a role with another name would not
  // pass.
  await player.read(name);

  const log = await player.readLog();
  // Shows that the log holds the login at all; an empty log would pass the check for secrets below
  // without proving anything.
  expect(log).toContain('网关登录响应');
  // Signatures and tokens are the only long numbers of this kind.
  expect(log).not.toMatch(/[0-9a-f]{8}-[0-9a-f]{4}-|[0-9a-f]{32}/);
}, 180_000);

test('whatever goes wrong at the login is told, and the player can go on', async () => {
  const { servers } = game;
  const { switches } = servers;
  // It would take the place of the words about maintenance.
  switches.notice = NO_NOTICE;
  const player = await game.newPlayer();
  await player.find('Account');

  switches.misbehaviours.set('login', { refusal: '账号已被封停' });
  await player.logIn('wrong');
  await player.isTold('账号已被封停');
  switches.behave();

  await player.page.context().setOffline(true);
  await player.tap(text('login_enter_game'));
  await player.isTold(text('common_network_error'));
  await player.page.context().setOffline(false);

  // With either list the player gets the same words. The window has to be confirmed before the
  // next round can tap the button again.
  for (const list of ['closed', 'none'] as const) {
    switches.servers = list;
    await player.tap(text('login_enter_game'));
    await player.read(text('login_server_maintenance', { server: text('login_server_current') }));
    await player.tap(text('common_confirm'));
  }
  switches.servers = 'open';
  await player.tap(text('login_enter_game'));
  await player.tap(CLOSED);
  await player.read(text('login_server_maintenance', { server: `【${CLOSED}】` }));
  await player.tap(text('common_confirm'));

  // The line breaks before the ticket is sent, or right after.
  switches.refusesSockets = true;
  await player.tap(OPEN_SERVER);
  await player.isTold(new RegExp(`${text('login_send_failed')}|${text('login_connection_closed')}`));
  switches.refusesSockets = false;

  // In the order in which a login sends them. The second entry is how the game names the step when
  // it reports a timeout.
  const steps: [RequestName, string][] = [
    ['user_login', text('login_server_step')],
    ['player_list', text('login_role_list_step')],
    ['create_player', text('login_create_role')],
    ['start_game', text('login_enter_game')],
  ];
  for (const [request, step] of steps) {
    switches.misbehaviours.set(request, { refusal: `${step}: 不行` });
    // Every attempt uses an account of its own, 4 requests times 3 failures, so that none finds a
    // role which an earlier attempt has created; with a role there would be no create_player to
    // refuse.
    await player.enterGame(`refused at ${request}`);
    await player.isTold(`${step}: 不行`);

    // Replaces the refusal, as both are stored under the same request.
    const forgotten = forget(request);
    await player.enterGame(`forgotten at ${request}`);
    await forgotten;
    await player.isTold(text('login_step_timeout', { step }));

    const cut = forget(request);
    await player.enterGame(`cut off at ${request}`);
    // The sockets may be closed only once the request is waiting for its answer. Closed earlier,
    // they would break some other step.
    await cut;
    servers.game.closeSockets();
    await player.isTold(text('login_connection_closed'));
    // The next round has to get past this request to reach its own, so it must be answered again.
    switches.behave();
  }
  // After twelve failed logins the same page, without a reload, must still let a player in.
  await player.enterGame('patient');
  await onMainScreen(player);
}, 600_000);

// Each case is a name, a way to spoil the page and the words expected. A script that does not
// arrive and one that arrives but cannot be parsed are told apart.
test.each<[string, (page: Page) => Promise<unknown>, string]>([
  [
    'without WebGL',
    (page) => page.addInitScript('HTMLCanvasElement.prototype.getContext = () => null'),
    '这个浏览器无法显示游戏画面',
  ],
  ['without its script', (page) => page.route('**/code/start-*', (route) => route.abort()), '没有下载完整'],
  [
    'with a broken script',
    (page) =>
      page.route('**/code/start-*', (route) => route.fulfill({ body: '(', contentType: 'text/javascript' })),
    '游戏没能启动',
  ],
])(
  'a start %s says what helps',
  async (_, spoil, words) => {
    // The spoiling is handed to newPlayer because it must be in place before the page loads: init
    // scripts and routes have no effect on what has already been loaded.
    const { page } = await game.newPlayer(undefined, async (page) => void (await spoil(page)));
    // Looked up in the HTML, since no game is running whose screen could be read.
    await page.getByText(words).waitFor();
    await page.unrouteAll();
    await page.getByText('重新加载', { exact: true }).tap();
  },
  60_000,
);

test('a game that has lost its drawing says what helps, until it comes back', async () => {
  const player = await game.newPlayer();
  const { page } = player;
  await player.find('Account');
  // Fetched while the drawing is still alive, since a lost context hands out no extensions. The
  // same object is needed later to restore it.
  const drawing = await page.evaluateHandle<WEBGL_lose_context>(
    `document.querySelector('canvas').getContext('webgl2').getExtension('WEBGL_lose_context')`,
  );
  const words = page.getByText('画面没有恢复');
  await drawing.evaluate((context) => context.loseContext());
  await words.waitFor();
  await drawing.evaluate((context) => context.restoreContext());
  await words.waitFor({ state: 'detached' });
}, 60_000);

test('a start without a connection goes on as soon as there is one', async () => {
  const player = await game.newPlayer();
  const { page } = player;
  // The route reads this variable at each request, so a new value changes at once what fails. An
  // address with /config/index. in it matches the first two values; the last is meant to match
  // none.
  let missing = '/index.';
  await page.route(/\/assets\//, (route) =>
    route.request().url().includes(missing) ? route.abort() : route.continue(),
  );
  await page.reload();
  // There is no screen yet to tell of it: the page's own lantern burns.
  await page.waitForEvent('requestfailed');
  // Nothing is tapped here: the game must get past the first failure by itself, while the one for
  // config waits for the player to retry.
  missing = 'config/index.';
  await player.read(text('loading_bundle_error', { bundle: 'config', error: '' }));
  missing = 'nothing';
  await player.tap(text('common_retry'));
  await player.find('Account');
}, 180_000);

test('ten sessions leave nothing behind, whether the connection was lost or the player was sent away', async () => {
  const { game: server, switches } = game.servers;
  const player = await game.newPlayer();
  // One count per session. Sessions 4 to 9 are compared with 2 to 7, each with the one two before
  // it, which ended in the same way. The first two are left out, as they may still load things
  // that stay.
  const left: Record<string, number>[] = [];
  for (let session = 0; session < 10; session++) {
    await player.enterGame('wanderer');
    await onMainScreen(player);
    // By then, all that the first session fetches for the others is there as well.
    if (session === 0) await player.awaitSupplies();
    if (session % 2 === 0) {
      server.kick('今天到此为止');
      await player.read('今天到此为止');
      await player.tap(text('common_confirm'));
    } else {
      // Set before the sockets close, so that the attempt to reconnect is refused and the player
      // has to log in again.
      switches.misbehaviours.set('reconnect', { refusal: '会话已失效' });
      server.closeSockets();
      await player.read('会话已失效');
      await player.tap(text('reconnect_login'));
    }
    await player.find(text('login_enter_game'));
    left.push(await player.countLeftovers());
  }
  // The two ways back keep different things until the next login; none may add to what was there before.
  expect(left.slice(4)).toEqual(left.slice(2, -2));
}, 900_000);
