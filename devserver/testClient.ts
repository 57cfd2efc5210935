/*
 * Drives the client's own network code from tests, without screens. A login asks the gateway for a
 * ticket, opens the game server's socket and waits until the player session is ready; after that
 * `ask` sends requests and waits for their replies. Incoming messages are collected in `heard`,
 * and waiting means searching that list from a remembered position. `held` takes a snapshot of the
 * player's data for comparisons.
 */
import { once } from 'node:events';
import WebSocket from 'ws';
import { decimalStringToLong } from '../src/base/longValue';
import { createAppConfig } from '../src/core/config/appConfig';
import { SdkPlatform } from '../src/core/config/runtimePlatform';
import { EventTrigger, GameEvent } from '../src/core/events';
import type { ClientSocket } from '../src/net/clientSocket';
import { ClientApiService } from '../src/net/gateway/clientApiService';
import { HttpService } from '../src/net/http/httpService';
import type { IRequestAdapter } from '../src/net/http/httpTypes';
import { NetUtil } from '../src/net/netUtil';
import {
  c2s_proto_id,
  PROTOCOL,
  type ProtocolName,
  ProtoRegistry,
  type ReplyBody,
  type RequestBody,
  type RequestName,
} from '../src/net/protocolTable';
import { PB_MESSAGE } from '../src/net/schema/common';
import type { MessageType } from '../src/net/schema/message';
import { startTestSession } from '../src/net/testing/testSession';
import type { PlayerPrefService } from '../src/player/playerPref';
import type { Servers } from './index';

export const TEST_SALT = 'lantern-testing';

/**
 * Turns the numeric id of an incoming message into the name that `hears` looks for.
 */
const names = new Map(ProtoRegistry.entries.map(({ id, name }) => [id, name]));

/** The game's own requests, carried by what Node has. */
const fetchAdapter: IRequestAdapter = {
  // An HTTP error status still resolves with its code, but the body has to be JSON: otherwise
  // `json()` rejects and `resolve` is not called.
  async request({ url, method, data, header }, resolve) {
    const headers = header as Record<string, string>;
    const response = await fetch(url, { method, headers, body: JSON.stringify(data) });
    resolve({ statusCode: response.status, data: await response.json(), header: {} });
  },
};

interface Heard {
  readonly name: ProtocolName;
  readonly body?: object;
  readonly error: string;
}

/** The whole client below its screens, connected to the stand-in servers through real sockets. */
export class TestClient {
  /** Every message of the game server, in the order of arrival. */
  readonly heard: Heard[] = [];
  readonly session = startTestSession(
    {
      transports: [
        () => ({
          getProtoIds: () => [...names.keys()].filter((id) => id > 14000),
          onMessage: () => false,
        }),
      ],
    },
    (url) => new WebSocket(url) as unknown as ClientSocket,
  );
  /**
   * Runs for the whole life of the client, so replies are kept even when nobody waits for them
   * yet. A code above 0 marks a failure, and only then is the message kept as `error`.
   */
  private readonly stopListening = EventTrigger.subscribe(['OnProtoMessage'], (id, body, code, message) => {
    this.heard.push({
      name: names.get(id)!,
      body: body as object | undefined,
      error: code > 0 ? message : '',
    });
  });

  constructor(private readonly servers: Servers) {
    this.session.registry.register(new HttpService(fetchAdapter));
  }

  /**
   * Builds a new service at each access, so `askGateway` uses two of them and nothing may depend
   * on state kept in one.
   */
  get gateway(): ClientApiService {
    const { gateway } = createAppConfig(SdkPlatform.Web, { developmentSalt: TEST_SALT, productionSalt: '' });
    return new ClientApiService({ ...gateway, devUrl: this.servers.gatewayUrl });
  }

  /** The gateway's word for an account, and the game servers that it names. */
  askGateway(account: string) {
    return this.gateway.login(this.gateway.createDevLoginRequest(account));
  }

  /**
   * The gateway gives the account id as a decimal string, while the login message takes a Long.
   * The sign, timestamp and `is_white` are passed on unchanged, because the sign is made over
   * them.
   */
  async ticket(account: string) {
    const login = await this.askGateway(account);
    const { timestamp, sign, is_white } = login;
    const server = login.server_list.find(({ cli_state }) => cli_state === 2)!;
    return {
      server,
      login: { timestamp, sign, is_white, account_id: decimalStringToLong(login.account_id) },
    };
  }

  /** From an account name to a running game. */
  async login(account: string): Promise<void> {
    const { connection } = this.session;
    const { server, login } = await this.ticket(account);
    connection.setServerContext(server.id, server.ws_url);
    await connection.authConnect(server.ws_url);
    connection.setLoginContext(login);
    // Subscribed before the request goes out, so that the event cannot pass unnoticed between
    // sending and waiting.
    const ready = happens(GameEvent.PlayerSessionReady);
    if (NetUtil.send(c2s_proto_id.c2s_user_login, login)) EventTrigger.dispatch(GameEvent.LoginStarted);
    await ready;
  }

  /** The same account from another device, up to the game. */
  async loginElsewhere(account: string): Promise<void> {
    // Needs a finished `login` on this client first, because the player id below comes from its
    // store.
    const { server, login } = await this.ticket(account);
    const socket = new WebSocket(server.ws_url);
    await once(socket, 'open');
    // Encodes by hand for the second socket, because `NetUtil` sends through the connection of the
    // session. Both messages go out in order without waiting for a reply.
    const send = <N extends RequestName>(name: N, body: RequestBody<N>) => {
      const { id, request } = PROTOCOL[name];
      socket.send(PB_MESSAGE.encode({ cmd: id, data: (request as MessageType).encode(body) }));
    };
    send('user_login', login);
    send('start_game', { player_id: decimalStringToLong(this.session.store.playerModel.id) });
  }

  async ask<N extends RequestName>(name: N, body: RequestBody<N>): Promise<ReplyBody<N>> {
    // Taken before sending, so the search covers a reply however early it comes and skips older
    // ones of the same name. Two requests of one name should not overlap: both would take the
    // first reply.
    const from = this.heard.length;
    if (!NetUtil.send(c2s_proto_id[`c2s_${name}`] as number, body)) throw new Error(`"${name}" was not sent`);
    const answer = await this.hears(name, from);
    if (answer.error) throw new Error(answer.error);
    return answer.body as ReplyBody<N>;
  }

  /** The next message of this name. */
  async hears(name: ProtocolName, from = this.heard.length): Promise<Heard> {
    // Looks at what is already there before it waits, then again after each message. There is no
    // time limit here; a message that never comes leaves the caller waiting.
    for (;;) {
      const found = this.heard.slice(from).find((message) => message.name === name);
      if (found) return found;
      await happens('OnProtoMessage');
    }
  }

  end(): void {
    // Comes first, so that nothing from the shutdown is added to `heard`.
    this.stopListening();
    this.session.connection.dispose();
    this.session.end();
  }
}

export const happens = (event: GameEvent | 'OnProtoMessage'): Promise<void> =>
  new Promise((resolve) => {
    // Unsubscribes at the first event, so each promise stands for one event and leaves no listener
    // behind.
    const stop = EventTrigger.subscribe([event], () => {
      stop();
      resolve();
    });
  });

/** What the client holds of the player. */
export function held(store: PlayerPrefService) {
  const { playerModel, equipment, shop, skills, talents, activities } = store;
  // A deep copy, so a snapshot taken earlier does not change along with the store.
  return structuredClone({
    ...playerModel,
    // The server leaves out what the hero does not have.
    displayAttributes: playerModel.displayAttributes
      .filter(({ value }) => value !== '0')
      .toSorted((a, b) => a.id - b.id),
    equipment: [equipment.list, equipment.worn, equipment.size, equipment.capacity, equipment.diamondTimes],
    // A count that is gone is 0.
    shop: [shop.purchases, shop.guarantees].map(
      ({ values }) => new Map([...values].filter(([, n]) => n > 0)),
    ),
    skills: [skills.activePage, skills.pages],
    talents: [talents.times, talents.list, talents.drawLevel, talents.advancedBaseId],
    activities: [activities.sign, activities.pass],
  });
}
