/*
 * Serves the game over sockets: frames are decoded, carried out on the player's role and answered
 * with encoded frames. A connection first proves its account with user_login, then start_game or
 * reconnect ties it to a session, and only then do the other handlers run. Sessions belong to
 * accounts and outlive connections, so a player can return to the same role. Each answer first
 * lets time pass, then carries out the request, sends state changes before the reply and stores
 * the role. A tick each second does the same for time and changes when no request comes.
 */
import { longToDecimalString, longToNumber, numberToLong } from '../src/base/longValue';
import {
  type ProtocolName,
  ProtoRegistry,
  type ReplyBody,
  type RequestBody,
  type RequestName,
} from '../src/net/protocolTable';
import { PB_MESSAGE } from '../src/net/schema/common';
import { Archive } from './archive';
import { runCommand } from './commands';
import { guideIntoGame } from './guide';
import { HANDLERS, leaveBattle, MIRRORS } from './handlers';
import { createRole, passTime } from './newRole';
import { recoverStamina } from './profile';
import { ClientCopy, type Push, Refusal, refuseIf, required } from './requests';
import type { Game, Role } from './role';
import { lastingParts, restoreRole, type StoredRole } from './storedRole';
import { Switches } from './switches';
import { confirmDraw } from './talents';
import type { TicketOffice } from './tickets';

type Frame = Uint8Array<ArrayBuffer>;

/** The server's end of a connection: a real socket, or one inside a page. */
export interface ServerSocket {
  on(event: 'message', listener: (frame: Uint8Array) => void): unknown;
  on(event: 'close' | 'error', listener: () => void): unknown;
  send(frame: Frame): void;
  close(): void;
  terminate(): void;
}
type Answer = (connection: Connection, body: never) => object;

/** A timer that keeps no process alive; in a page there is none to keep. */
const runBeside = (timer: unknown) => (timer as { unref?(): void }).unref?.();

const byId = new Map(ProtoRegistry.entries.map((entry) => [entry.id, entry]));
const byName = new Map(ProtoRegistry.entries.map((entry) => [entry.name, entry]));
/**
 * Sent with the refusal's own message, for requests that the rules of the game do not allow.
 */
const REFUSED = 1;
/**
 * Sent with a general message, while the actual problem goes to the console.
 */
const BROKEN = 2;

/**
 * Kept by account in memory. Both tokens are empty until someone enters the game, and an empty
 * token never allows a reconnect.
 */
interface Session {
  readonly role: Role;
  token: string;
  /** Still good until the new one was used: its answer may have been lost. */
  previousToken: string;
}

/**
 * Fills up in stages: accountId after a valid login, session and copy together on entering the
 * game. Without a session, only the login steps are carried out.
 */
interface Connection {
  readonly socket: ServerSocket;
  accountId?: string;
  session?: Session;
  copy?: ClientCopy;
}

/**
 * The body is encoded with the reply type of the protocol entry, for pushes as well as answers.
 * Errors use an empty body and override error_code through the envelope.
 */
const encode = (name: ProtocolName, body: object, envelope: Partial<PB_MESSAGE> = {}): Frame => {
  const { id, reply } = byName.get(name)!;
  return PB_MESSAGE.encode({ cmd: id, data: reply.encode(body), error_code: 0, ...envelope });
};

/** Nothing for what no client of ours would send. */
function readRequest(frame: Uint8Array): { name: RequestName; body: object } | undefined {
  // Undecodable data, an unknown command and an entry without a request type all end in undefined,
  // and receive then cuts the connection.
  try {
    const { cmd = 0, data = new Uint8Array() } = PB_MESSAGE.decode(frame);
    const entry = byId.get(cmd);
    return entry?.request && { name: entry.name as RequestName, body: entry.request.decode(data) };
  } catch {
    return undefined;
  }
}

/** What a new day changes without a message of its own. */
const DAILY_INFOS = [
  'advertisement_info',
  'equip_info',
  'main_stage_info',
  'seven_day_sign_info',
  'battle_pass_info',
] as const;

/** The game behind its sockets. Without a lasting archive, what it knows lasts as long as it runs. */
export class GameServer {
  private readonly connections = new Set<Connection>();
  private readonly sessions = new Map<string, Session>();
  /**
   * Runs until stop clears it, so a server that is no longer needed has to be stopped.
   */
  private readonly ticking = setInterval(() => this.tick(), 1000);

  constructor(
    private readonly game: Game,
    private readonly tickets: Pick<TicketOffice, 'isValid'>,
    readonly switches = new Switches(),
    private readonly archive = new Archive(),
  ) {
    runBeside(this.ticking);
  }

  stop(): void {
    clearInterval(this.ticking);
    this.closeSockets();
  }

  accept(socket: ServerSocket): void {
    if (this.switches.refusesSockets) {
      socket.terminate();
      return;
    }
    const connection: Connection = { socket };
    this.connections.add(connection);
    socket.on('message', (data) => this.receive(connection, data));
    socket.on('close', () => this.connections.delete(connection));
    // Only cuts the socket; the entry is removed when the close event follows.
    socket.on('error', () => socket.terminate());
  }

  /** As if the line broke. */
  closeSockets(): void {
    // Goes over a copy, because a close event may remove entries from the set during the loop.
    for (const { socket } of [...this.connections]) socket.terminate();
  }

  /** The role of an account, made when there is none yet. */
  roleOf(account: string, heroId: number): Role {
    // The role is created only if neither memory nor the archive knows the account; for a known
    // one heroId has no effect.
    return (this.sessionOf(account) ?? this.begin(account, createRole(this.game, account, heroId))).role;
  }

  /** What is known of an account, from before this server's start as well. */
  private sessionOf(account: string): Session | undefined {
    // The archive is read only while the account has no session, so a stored state cannot replace
    // a role that is in play.
    const stored = this.sessions.has(account) ? undefined : this.archive.read<StoredRole>(`role ${account}`);
    return stored ? this.begin(account, restoreRole(this.game, stored)) : this.sessions.get(account);
  }

  private begin(account: string, role: Role): Session {
    const session = { role, token: '', previousToken: '' };
    this.sessions.set(account, session);
    return session;
  }

  private keep(role: Role): void {
    this.archive.keep(`role ${role.accountId}`, lastingParts(role));
  }

  /** To everybody who plays. */
  push<N extends ProtocolName>(name: N, body: ReplyBody<N>): void {
    // Connections that are still logging in get nothing.
    for (const connection of this.connections)
      if (connection.session) connection.socket.send(encode(name, body));
  }

  kick(reason: string, from = [...this.connections]): void {
    for (const { socket, session } of from) {
      if (!session) continue;
      // Clearing both tokens first keeps a kicked client from coming back through reconnect; it
      // has to start the game anew.
      session.token = '';
      session.previousToken = '';
      socket.send(encode('kick_player', {}, { err_msg: reason }));
      socket.close();
    }
  }

  private receive(connection: Connection, data: Uint8Array): void {
    const request = readRequest(data);
    if (!request) {
      connection.socket.terminate();
      return;
    }
    const { name, body } = request;
    const { silent, delayMs = 0 } = this.switches.misbehaviours.get(name) ?? {};
    const serve = () => {
      // With a delay the connection may be gone by the time this runs, and the request is then
      // dropped without being carried out.
      if (!this.connections.has(connection)) return;
      const frames = this.answer(connection, name, body);
      // A silent misbehaviour still carries out the request and changes the role; only the frames
      // are withheld.
      if (!silent) for (const frame of frames) connection.socket.send(frame);
    };
    if (delayMs > 0) runBeside(setTimeout(serve, delayMs));
    else serve();
  }

  /** What has changed, then the answer, then what follows it. */
  private answer(connection: Connection, name: RequestName, body: object): Frame[] {
    const frames: Frame[] = [];
    const push: Push = (pushed, content) => frames.push(encode(pushed, content));
    const error = (code: number, message: string) => {
      frames.push(encode(name, {}, { error_code: code, err_msg: message }));
    };
    try {
      // Time passes before the request, so a handler after midnight already works with the new
      // day, and the messages about that day come first.
      this.passTime(connection, push);
      const { refusal } = this.switches.misbehaviours.get(name) ?? {};
      // A refusal set by the switches comes before carryOut, so the handler does not touch the
      // role.
      refuseIf(refusal, refusal!);
      const reply = this.carryOut(connection, name, body);
      // Changes go out ahead of the reply, so the client already has the new state when the answer
      // arrives.
      connection.copy?.update(push);
      frames.push(encode(name, reply));
    } catch (problem) {
      if (problem instanceof Refusal) error(REFUSED, problem.message);
      else {
        console.error(`The game server could not answer "${name}":`, problem);
        error(BROKEN, '服务器内部错误');
      }
    }
    if (!connection.session) return frames;
    const { role } = connection.session;
    // Stored after errors too, since passing time may have changed the role even though the
    // request failed.
    this.keep(role);
    // Takes the messages out of the queue as it reads them, so none is sent twice. They follow the
    // answer, as the guide_trigger queued by start_game does.
    const followUps = role.followUps.splice(0);
    return [...frames, ...followUps.map((message) => encode(message.name, message.body))];
  }

  private carryOut(connection: Connection, name: RequestName, body: object): object {
    // These steps must run without a session, because they are the ones that lead to it.
    const login = this.loginSteps[name] as Answer | undefined;
    if (login) return login(connection, body as never);
    const { role } = required(connection.session, '请先进入游戏');
    const handler = HANDLERS[name as keyof typeof HANDLERS] as (role: Role, body: object) => object;
    const reply = name === 'gm_code' ? { text: runCommand(this, role, body) } : handler(role, body);
    // Who has just spent stamina is told at once when the next comes back.
    recoverStamina(role);
    return reply;
  }

  private readonly loginSteps: {
    [N in RequestName]?: (connection: Connection, body: RequestBody<N>) => ReplyBody<N>;
  } = {
    user_login: (connection, { timestamp = 0, sign = '', is_white = false, account_id }) => {
      const id = longToDecimalString(account_id);
      refuseIf(
        !this.tickets.isValid({ account_id: id, timestamp, is_white, sign }),
        '登录凭证无效，请重新登录',
      );
      // Set only once the ticket has been accepted; the later steps rely on it instead of checking
      // a ticket again.
      connection.accountId = id;
      return { ret: 1 };
    },

    player_list: (connection) => {
      const role = this.sessionOf(required(connection.accountId, '请先登录'))?.role;
      return { list: role ? [briefRecord(role)] : [] };
    },

    create_player: (connection, { base_hero_id = 0 }) => {
      const account = required(connection.accountId, '请先登录');
      return { player: briefRecord(this.roleOf(account, base_hero_id)) };
    },

    start_game: (connection, { player_id }) => {
      const session = required(this.sessionOf(required(connection.accountId, '请先登录')), '角色不存在');
      refuseIf(session.role.id !== longToNumber(player_id), '角色不存在');
      // Has to come before enter, because kicking empties the session's tokens and would wipe out
      // the new one.
      this.kick('账号已在其他设备登录', this.othersOf(session, connection));
      // Kicking clears tokens only if another connection was there, so the old one is dropped here
      // in any case.
      session.previousToken = '';
      this.enter(connection, session);
      guideIntoGame(session.role);
      return { ret: 1, reconnect_token: session.token };
    },

    reconnect: (connection, { player_id, reconnect_token = '' }) => {
      // Searches only the sessions in memory. A role restored from the archive begins with empty
      // tokens, so after a restart the player has to log in again.
      const session = required(
        [...this.sessions.values()].find(
          ({ role, token, previousToken }) =>
            role.id === longToNumber(player_id) &&
            reconnect_token !== '' &&
            [token, previousToken].includes(reconnect_token),
        ),
        '会话已失效，请重新登录',
      );
      for (const { socket } of this.othersOf(session, connection)) socket.terminate();
      // Suppose the client reconnects with A and the answer carrying B is lost. A is now the
      // previous token, so a second try with A succeeds and brings C. Once C is used it takes the
      // place of A, which then no longer works.
      session.previousToken = reconnect_token;
      connection.accountId = session.role.accountId;
      this.enter(connection, session);
      return { ret: 1, reconnect_token: session.token };
    },
  };

  private othersOf(session: Session, connection: Connection): Connection[] {
    return [...this.connections].filter((other) => other !== connection && other.session === session);
  }

  private enter(connection: Connection, session: Session): void {
    session.token = crypto.randomUUID();
    session.role.offeredGuides.clear();
    passTime(session.role);
    // The client forgets dice that it did not confirm, so they count as they lie.
    confirmDraw(session.role);
    leaveBattle(session.role);
    connection.session = session;
    // Made last, so that what the steps above changed belongs to the starting state and later
    // updates send only what differs from it.
    connection.copy = new ClientCopy(session.role, MIRRORS);
  }

  private tick(): void {
    for (const connection of this.connections) {
      const { socket, session, copy } = connection;
      if (!session) continue;
      // Sends each frame at once, as there is no answer here for it to wait for.
      const push: Push = (name, body) => socket.send(encode(name, body));
      this.passTime(connection, push);
      copy?.update(push);
      this.keep(session.role);
    }
  }

  private passTime({ session, copy }: Connection, push: Push): void {
    // Goes on only when passTime reports a new day; then the full info replies are pushed as if
    // the client had asked for them.
    if (!session || !passTime(session.role)) return;
    for (const name of DAILY_INFOS) push(name, HANDLERS[name](session.role));
    // What the player does next is compared with the new day, not with the old one.
    copy?.update(push);
  }
}

const briefRecord = ({ id, heroId, profile }: Role) => ({
  id: numberToLong(id),
  name: profile.name,
  cli_pos: 0,
  base_hero_id: heroId,
});
