import { decimalStringToLong } from '../../base/longValue';
import { OtherSocket, SocketState } from '../clientSocket';
import {
  type ProtocolName,
  ProtoRegistry,
  type ReplyBody,
  type RequestBody,
  type RequestName,
} from '../protocolTable';
import { PB_MESSAGE } from '../schema/common';

type Answer<N extends ProtocolName> = ReplyBody<N> | { error: number; message?: string } | 'silence';
type Answers = { [N in RequestName]?: (body: RequestBody<N>, server: FakeGameServer) => Answer<N> };

const byId = new Map(ProtoRegistry.entries.map((entry) => [entry.id, entry]));
const byName = new Map(ProtoRegistry.entries.map((entry) => [entry.name, entry]));

/** A frame as the server would send it. */
export function serverFrame<N extends ProtocolName>(
  name: N,
  body: ReplyBody<N>,
  envelope: Partial<PB_MESSAGE> = {},
): Uint8Array<ArrayBuffer> {
  const { id, reply } = byName.get(name)!;
  return PB_MESSAGE.encode({ cmd: id, data: reply.encode(body), ...envelope });
}

/** A player with one role, and a little of everything that the first questions of a session ask for. */
const ANSWERS: Answers = {
  user_login: () => ({ ret: 1 }),
  player_list: () => ({ list: [{ id: decimalStringToLong('77') }] }),
  create_player: () => ({ player: { id: decimalStringToLong('78') } }),
  start_game: (_, server) => ({ ret: 1, reconnect_token: server.nextToken() }),
  heartbeat: () => ({}),
  reconnect: ({ reconnect_token = '' }, server) =>
    server.tokens.has(reconnect_token) ? { ret: 1, reconnect_token: server.nextToken() } : { ret: 2 },
  func_open_info: () => ({ open_list: [1, 2, 3, 4, 5, 6, 7] }),
  player_info: () => ({
    id: decimalStringToLong('77'),
    name: 'Ilse',
    lv: 9,
    fight: decimalStringToLong('1200'),
  }),
  resource_info: () => ({ list: [{ id: 101, num: decimalStringToLong('5000') }] }),
  equip_info: () => ({ list: [{ id: decimalStringToLong('5'), quality: 3 }], capacity: 100, size: 1 }),
  skill_info: () => ({ page_id: 1, page_list: [1, 2, 3].map((page_id) => ({ page_id, skill_list: [] })) }),
  seven_day_sign_info: () => ({ sign_phase: 1, list: [{ base_id: 1, status: 2, ad_status: 1 }] }),
  battle_pass_info: () => ({ period: 1, lv: 1, reward_list: [{ base_id: 1, base_status: 2 }] }),
};

/** The game server's end of the wire, in memory. What travels takes `latency` milliseconds. */
export class FakeGameServer {
  latency = 0;
  /** New sockets fail while this is set. */
  refuses = false;
  answers: Answers = { ...ANSWERS };
  readonly tokens = new Set<string>();
  readonly received: { name: RequestName; body: object }[] = [];
  socket: FakeSocket | null = null;
  private tokenCount = 0;

  readonly open = (url: string): FakeSocket => {
    this.socket = new FakeSocket(this, url);
    return this.socket;
  };

  nextToken(): string {
    const token = `token-${++this.tokenCount}`;
    this.tokens.add(token);
    return token;
  }

  namesReceived(): RequestName[] {
    return this.received.map((message) => message.name);
  }

  push<N extends ProtocolName>(name: N, body: ReplyBody<N>): void {
    this.socket?.deliver(serverFrame(name, body));
  }

  /** Takes a frame of the client and answers it on the same socket. */
  receive(frame: Uint8Array, socket: FakeSocket): void {
    const { cmd, data } = PB_MESSAGE.decode(frame);
    const { name, request } = byId.get(cmd!)! as {
      name: RequestName;
      request: { decode(data: Uint8Array): object };
    };
    const body = request.decode(data!);
    this.received.push({ name, body });
    const answer = (
      this.answers[name] as ((body: object, server: this) => Answer<RequestName>) | undefined
    )?.(body, this);
    if (answer === 'silence') return;
    if (answer && 'error' in answer) {
      socket.deliver(serverFrame(name, {}, { error_code: answer.error, err_msg: answer.message }));
    } else {
      socket.deliver(serverFrame(name, answer ?? {}));
    }
  }
}

class FakeSocket extends OtherSocket {
  /** The line is dead, and neither side knows. */
  mute = false;

  constructor(
    private readonly server: FakeGameServer,
    readonly url: string,
  ) {
    super();
    this.later(() => {
      if (this.readyState !== SocketState.Connecting || this.mute) return;
      if (server.refuses) this.drop();
      else this.opened();
    });
  }

  send(frame: Uint8Array<ArrayBuffer>): void {
    if (this.readyState !== SocketState.Open) throw new Error('The socket is not open');
    const copy = frame.slice();
    this.later(() => {
      if (this.readyState === SocketState.Open && !this.mute) this.server.receive(copy, this);
    });
  }

  deliver(frame: Uint8Array<ArrayBuffer>): void {
    this.later(() => {
      if (this.readyState === SocketState.Open && !this.mute)
        this.onmessage?.({ data: frame.buffer } as never);
    });
  }

  /** The connection ends from outside. */
  drop(): void {
    if (this.readyState !== SocketState.Closed) this.closed();
  }

  close(): void {
    this.readyState = SocketState.Closed;
  }

  private later(action: () => void): void {
    setTimeout(action, this.server.latency);
  }
}
