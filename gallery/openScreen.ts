import type { Role } from '../devserver/role';
import type { Misbehaviour } from '../devserver/switches';
import { decimalStringToLong } from '../src/base/longValue';
import { AppConfig } from '../src/core/config/appConfig';
import { EventTrigger, GameEvent } from '../src/core/events';
import { beginApplicationScope, Context } from '../src/core/serviceContainer';
import { LocalizationService } from '../src/core/text/localization';
import { assets, loadFonts } from '../src/engine/assets';
import { initializeDungeonTransport } from '../src/modes/dungeon/state/dungeonTransport';
import { initializeMainStageTransport } from '../src/modes/stage/state/mainStageTransport';
import { ACCOUNT_SYNC_QUERIES, accountProtocol } from '../src/net/accountProtocol';
import { NetUtil } from '../src/net/netUtil';
import {
  dispatchProtocolMessage,
  disposeProtocolRuntime,
  initializeProtocolRuntime,
} from '../src/net/protocolRuntime';
import { c2s_proto_id, type RequestName } from '../src/net/protocolTable';
import type { SessionShell } from '../src/net/sessionShell';
import { WebSocketService } from '../src/net/webSocketService';
import { registerApplicationServices } from '../src/startup/compose';
import { LoginProtoHandler } from '../src/startup/login/gameLogin';
import type { ScreenName } from '../src/startup/screens';
import type { ViewBase } from '../src/ui/views/viewBase';
import { ViewKeys } from '../src/ui/views/viewKeys';
import { ViewService } from '../src/ui/views/viewService';
import { UIKey } from '../src/ui/views/viewTypes';
import { startPageServer } from './pageServer';
import { until } from './until';

export interface ScreenState {
  /** What the player owns and has done, changed on the server before the login. */
  readonly role?: (role: Role) => void;
  /** How the server answers from then on, by the name of the request. */
  readonly answers?: Partial<Record<RequestName, Misbehaviour>>;
  /** What the screen is opened with. */
  readonly param?: object;
  /** How the screen is opened when that takes more than parameters. */
  readonly open?: (views: ViewService) => Promise<ViewBase | null>;
  /** What the player does once it is open. */
  readonly opened?: (view: ViewBase) => void | Promise<void>;
  /** The screen that this leads to, when it is another one. */
  readonly shows?: ScreenName;
}

const ACCOUNT = '42';
const HERO = 1001;
const URL = 'ws://page/game';

/** What screens ask of the application around them; here nothing else is open. */
const SHELL: SessionShell = {
  openScreen: async () => null,
  closeScreen: async () => true,
  blockNextAutoLogin: () => {},
  clearPendingLogin: () => {},
  setUserId: () => {},
  isFeedLaunch: () => false,
  reportFeedSceneReady: async () => ({ success: true }),
  showRewardAd: async () => true,
  transports: [initializeMainStageTransport, initializeDungeonTransport],
};

/** A player who is logged in, with the real client on one side and the stand-in server on the other. */
export async function startSession(role?: ScreenState['role']) {
  for (const bundle of ['resources', 'common', 'ui']) await assets.loadBundle(bundle);
  await loadFonts(assets.getBundle('resources')!);
  const server = startPageServer();
  role?.(server.game.roleOf(ACCOUNT, HERO));

  const services = beginApplicationScope();
  registerApplicationServices(services, AppConfig, { openSocket: server.openSocket });
  await services.require(LocalizationService).init();
  initializeProtocolRuntime(SHELL, new LoginProtoHandler());
  const stopRouting = EventTrigger.subscribe(['OnProtoMessage'], dispatchProtocolMessage);

  const ready = new Promise<void>((resolve, reject) => {
    const stops = [
      EventTrigger.subscribe([GameEvent.PlayerSessionReady], () => end(resolve)),
      EventTrigger.subscribe([GameEvent.LoginFailed], (reason) => end(() => reject(new Error(reason)))),
    ];
    const end = (act: () => void) => {
      for (const stop of stops) stop();
      act();
    };
  });
  const connection = services.require(WebSocketService);
  connection.setServerContext(1, URL);
  await connection.authConnect(URL);
  const ticket = { timestamp: 0, sign: '', is_white: false, account_id: decimalStringToLong(ACCOUNT) };
  connection.setLoginContext(ticket);
  NetUtil.send(c2s_proto_id.c2s_user_login, ticket);
  EventTrigger.dispatch(GameEvent.LoginStarted);
  await ready;
  // Shares the requests that are under way.
  await Promise.all(ACCOUNT_SYNC_QUERIES.map((name) => accountProtocol.request(name, {})));

  return {
    services,
    server: server.game,
    end(): void {
      stopRouting();
      disposeProtocolRuntime();
      server.game.stop();
      Context.beginSceneScope();
    },
  };
}

export type PageSession = Awaited<ReturnType<typeof startSession>>;

/** Opens one screen as a player meets it, for tests and the gallery. The game runs already, with a canvas. */
export async function openScreen<V extends ViewBase = ViewBase>(
  name: ScreenName | UIKey,
  state: ScreenState = {},
): Promise<PageSession & { view: V }> {
  const session = await startSession(state.role);
  for (const [name, answer] of Object.entries(state.answers ?? {}))
    session.server.switches.misbehaviours.set(name as RequestName, answer);
  try {
    const key = name instanceof UIKey ? name : ViewKeys[name];
    const views = session.services.require(ViewService);
    const view = (await (state.open?.(views) ?? views.openUI(key, state.param))) as V | null;
    if (!view) throw new Error(`${key.path} closed itself while it was opened.`);
    await state.opened?.(view);
    const { path } = state.shows ? ViewKeys[state.shows] : {};
    await until(() => !path || views.getOpenViews().some(({ key }) => key.path === path));
    return { ...session, view };
  } catch (error) {
    session.end();
    throw error;
  }
}
