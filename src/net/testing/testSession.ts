import { decimalStringToLong } from '../../base/longValue';
import { EnvironmentService, RuntimeEnvironment } from '../../core/config/environment';
import { ErrorService } from '../../core/errorCapture';
import { EventTrigger, GameEvent } from '../../core/events';
import { LoggerService } from '../../core/logger';
import { ProgressionService } from '../../core/progression';
import { RedDotService } from '../../core/redDots';
import { beginApplicationScope } from '../../core/serviceContainer';
import { HeardToasts } from '../../core/testing/heardToasts';
import { PlayerPrefService } from '../../player/playerPref';
import { LoginProtoHandler } from '../../startup/login/gameLogin';
import type { ClientSocket, DeviceNetwork } from '../clientSocket';
import { HeartbeatService } from '../heartbeatService';
import { NetUtil } from '../netUtil';
import { ProtobufService } from '../protobufService';
import {
  dispatchProtocolMessage,
  disposeProtocolRuntime,
  initializeProtocolRuntime,
} from '../protocolRuntime';
import { c2s_proto_id } from '../protocolTable';
import type { SessionShell } from '../sessionShell';
import { type ReconnectView, WebSocketService } from '../webSocketService';
import { FakeGameServer } from './fakeGameServer';

/** Something that switches between two states and tells so. */
class Switch {
  on = true;
  private listeners: [on: () => void, off: () => void] = [() => {}, () => {}];

  listen(on: () => void, off: () => void): () => void {
    this.listeners = [on, off];
    return () => {
      this.listeners = [() => {}, () => {}];
    };
  }

  set(on: boolean): void {
    this.on = on;
    this.listeners[on ? 0 : 1]();
  }
}

/**
 * The whole client side of the protocol: real services, real frames, and a server in memory unless there are
 * real sockets to use. Tests with the server in memory run on faked timers.
 */
export function startTestSession(
  shell: Partial<SessionShell> = {},
  openSocket?: (url: string) => ClientSocket,
) {
  const registry = beginApplicationScope();
  const server = new FakeGameServer();
  const network = new Switch();
  const app = new Switch();
  const device: DeviceNetwork = { isOnline: () => network.on, listen: (on, off) => network.listen(on, off) };
  const visibility: Record<'show' | 'hide', () => void> = { show: () => {}, hide: () => {} };
  app.listen(
    () => visibility.show(),
    () => visibility.hide(),
  );

  registry.register(new LoggerService());
  registry.register(new ProtobufService());
  const connection = registry.register(
    new WebSocketService({ openSocket: openSocket ?? server.open, network: device }),
  );
  registry.register(new RedDotService());
  const toasts = registry.register(new HeardToasts());
  const store = registry.register(new PlayerPrefService());
  registry.register(
    new ProgressionService(
      { read: async () => [] },
      async () => {},
      () => {},
    ),
  );
  registry.register(
    new EnvironmentService({ environment: RuntimeEnvironment.Develop, loginMode: 'development' }),
  );
  const heartbeat = registry.register(
    new HeartbeatService({
      on(event, listener) {
        visibility[event] = listener;
        return () => {};
      },
    }),
  );
  registry.register(new ErrorService());

  const events: (GameEvent | string)[] = [];
  const log = Object.values(GameEvent).filter((event): event is GameEvent => typeof event === 'number');
  const stopLogging = log.map((event) => EventTrigger.subscribe([event], () => events.push(event)));
  const stopRouting = EventTrigger.subscribe(['OnProtoMessage'], dispatchProtocolMessage);

  const calls: string[] = [];
  const record = (call: string) => {
    calls.push(call);
  };
  initializeProtocolRuntime(
    {
      openScreen: async (name) => record(`open ${name}`),
      closeScreen: async (name) => record(`close ${name}`),
      blockNextAutoLogin: (reason) => record(`block ${reason}`),
      clearPendingLogin: () => record('clear login'),
      setUserId: (id) => record(`user ${id}`),
      isFeedLaunch: () => false,
      reportFeedSceneReady: async () => ({ success: true }),
      showRewardAd: async () => true,
      transports: [],
      ...shell,
    },
    new LoginProtoHandler(),
  );

  return {
    registry,
    server,
    connection,
    heartbeat,
    store,
    network,
    app,
    events,
    calls,
    toasts: toasts.shown,

    view(): ReconnectView & { visible: boolean; texts: string[] } {
      const view = {
        visible: false,
        texts: [] as string[],
        updateStatus: ({ statusText }: { statusText: string }) => void view.texts.push(statusText),
        show: () => {
          view.visible = true;
        },
        hide: () => {
          view.visible = false;
        },
      };
      connection.setReconnectView(view);
      return view;
    },

    /** From the gateway's ticket to the first message of the login. */
    async login(): Promise<void> {
      connection.setServerContext(1, 'ws://game.test');
      await connection.authConnect('ws://game.test');
      const ticket = {
        timestamp: 5,
        sign: 'secret-sign',
        is_white: false,
        account_id: decimalStringToLong('42'),
      };
      connection.setLoginContext(ticket);
      if (NetUtil.send(c2s_proto_id.c2s_user_login, ticket)) EventTrigger.dispatch(GameEvent.LoginStarted);
    },

    end(): void {
      disposeProtocolRuntime();
      for (const stop of [...stopLogging, stopRouting]) stop();
      beginApplicationScope();
    },
  };
}

export type TestSession = ReturnType<typeof startTestSession>;
