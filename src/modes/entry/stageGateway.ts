/*
 * Carries the messages of one game mode and matches answers to questions by message id, since an
 * answer bears the id of its request. A question waits in `pending`; when its time runs out it
 * moves to `timedOut`, where it still blocks its kind until a late answer or a disconnect removes
 * it. News goes to listeners as well, whether or not somebody asked. Each disconnect raises
 * `epoch`, empties both maps and rejects what was waiting. `initialize` ties this to the session's
 * events, and `gameConnection` supplies the real socket.
 */
import { GameError } from '../../base/gameError';
import { type Undo, undoAll } from '../../base/undo';
import { wallTimers } from '../../base/wallTimers';
import { EventTrigger, GameEvent } from '../../core/events';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { NetUtil } from '../../net/netUtil';
import {
  ProtoRegistry,
  protocolId,
  type ReplyBody,
  type RequestBody,
  type RequestName,
} from '../../net/protocolTable';
import type { ProtoHandler } from '../../net/protoHandlerMgr';
import { ReconnectTrigger, WebSocketService } from '../../net/webSocketService';

/** What the messages of a game mode begin with. */
export type ModeName = 'main_stage' | 'dungeon';
/**
 * Picks the request names that begin with the mode's prefix, so a dungeon's gateway does not
 * compile with a `main_stage_` request.
 */
type ModeRequest<M extends ModeName> = Extract<RequestName, `${M}_${string}`>;

type Listener<T> = (value: T) => void;

/** A game mode's way to the server. */
export interface StageGateway<M extends ModeName> {
  /** Counts the connections that ended; work that began under another number is over. */
  readonly epoch: number;
  request<N extends ModeRequest<M>>(name: N, body: RequestBody<N>): Promise<ReplyBody<N>>;
  onInfo(listener: Listener<ReplyBody<`${M}_info`>>): Undo;
  onUpdate(listener: Listener<ReplyBody<`${M}_update`>>): Undo;
  onConnection(listener: Listener<boolean>): Undo;
  /** Admissions whose request had timed out before they came. */
  onLateEnter(listener: Listener<ReplyBody<`${M}_enter`>>): Undo;
}

/**
 * The ends of a promise that was handed out. Whoever settles it must also stop the timer, or the
 * timeout would still run for a finished request.
 */
interface PendingRequest {
  readonly resolve: (reply: object) => void;
  readonly reject: (error: unknown) => void;
  readonly stopTimer: Undo;
}

/** Lets nobody hear of it: whoever waits has a handler of its own. */
const ignore = () => {};

/**
 * A set keeps a function once: registering the same one twice means one call, and either undo
 * removes it.
 */
function listen<T>(listeners: Set<T>, listener: T): Undo {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/**
 * Goes through a copy, so listeners may come and go during the round. One that is removed
 * meanwhile is still called this time.
 */
function tell<T>(listeners: Iterable<Listener<T>>, value: T): void {
  for (const listener of [...listeners]) listener(value);
}

/** How a gateway reaches the server. */
export type ModeConnection = readonly [
  send: (id: number, body: object) => boolean,
  ready: () => boolean,
  timeoutMs?: number,
  onTimeout?: () => void,
];

/**
 * Asks one question of a kind at a time. An unanswered one ends the connection, and as long as nobody knows what
 * became of a kill or a settlement, no new battle begins.
 */
export class StageTransport<M extends ModeName> implements StageGateway<M>, ProtoHandler {
  private readonly ids: Readonly<Record<'info' | 'enter' | 'kill' | 'settle' | 'update', number>>;
  /**
   * Keyed by message id, which allows one waiting request of a kind.
   */
  private readonly pending = new Map<number, PendingRequest>();
  /** Timed out and still unanswered, with those who will take a late admission. */
  private readonly timedOut = new Map<number, readonly Listener<ReplyBody<`${M}_enter`>>[]>();
  private readonly infoListeners = new Set<Listener<ReplyBody<`${M}_info`>>>();
  private readonly updateListeners = new Set<Listener<ReplyBody<`${M}_update`>>>();
  private readonly connectionListeners = new Set<Listener<boolean>>();
  private readonly lateEnterListeners = new Set<Listener<ReplyBody<`${M}_enter`>>>();
  /**
   * Filled by `initialize`, which also takes a filled list as the sign that it has run.
   */
  private readonly subscriptions: Undo[] = [];
  /**
   * The info question under way, shared by those who ask meanwhile.
   */
  private info: Promise<object> | null = null;
  /**
   * What the session's events said last; it keeps a repeated ready event from being told twice.
   */
  private connected = false;
  private disconnects = 0;

  constructor(
    private readonly mode: M,
    private readonly send: (id: number, body: object) => boolean,
    private readonly ready: () => boolean,
    private readonly timeoutMs = 10000,
    private readonly onTimeout: () => void = () => {},
  ) {
    this.ids = {
      info: protocolId(`${mode}_info`),
      enter: protocolId(`${mode}_enter`),
      kill: protocolId(`${mode}_kill_monster`),
      settle: protocolId(`${mode}_settle`),
      update: protocolId(`${mode}_update`),
    };
  }

  get epoch(): number {
    return this.disconnects;
  }

  /**
   * Info only reads, so simultaneous askers share one question, and it is sent with an empty body
   * whatever `body` holds. Other requests go to `ask` and are refused while one of their kind is
   * open.
   */
  request<N extends ModeRequest<M>>(name: N, body: RequestBody<N>): Promise<ReplyBody<N>> {
    if (protocolId(name) !== this.ids.info) return this.ask(name, body) as Promise<ReplyBody<N>>;
    if (!this.info) {
      const info = this.ask(name, {});
      this.info = info;
      const forget = () => {
        // A disconnect may have cleared the field and a new question may have filled it, so an old
        // one removes only itself.
        if (this.info === info) this.info = null;
      };
      // Given for both outcomes, so a failed info is forgotten too and this side branch leaves no
      // unhandled rejection.
      info.then(forget, forget);
    }
    return this.info as Promise<ReplyBody<N>>;
  }

  onInfo(listener: Listener<ReplyBody<`${M}_info`>>): Undo {
    return listen(this.infoListeners, listener);
  }

  onUpdate(listener: Listener<ReplyBody<`${M}_update`>>): Undo {
    return listen(this.updateListeners, listener);
  }

  onConnection(listener: Listener<boolean>): Undo {
    return listen(this.connectionListeners, listener);
  }

  onLateEnter(listener: Listener<ReplyBody<`${M}_enter`>>): Undo {
    return listen(this.lateEnterListeners, listener);
  }

  /** Follows the session from here on, until it is destroyed. */
  initialize(): this {
    if (this.subscriptions.length > 0) return this;
    this.connected = this.ready();
    const { LoginStarted, PlayerSessionReady, SessionReset, SocketClosed } = GameEvent;
    this.subscriptions.push(
      EventTrigger.subscribe([SessionReset, SocketClosed, LoginStarted], () => {
        this.connected = false;
        this.connectionChanged(false);
      }),
      EventTrigger.subscribe([PlayerSessionReady], () => {
        // Only the step from disconnected to ready is told, and only if messages can really be
        // sent.
        if (this.connected || !this.ready()) return;
        this.connected = true;
        this.connectionChanged(true);
      }),
    );
    return this;
  }

  connectionChanged(connected: boolean): void {
    // Requests are dropped and the epoch is raised first, so a listener that asks `epoch` already
    // sees the new number.
    if (!connected) this.abandonRequests();
    tell(this.connectionListeners, connected);
  }

  destroy(): void {
    // Must come before the lists are cleared, so that listeners still hear of the end and waiting
    // requests are rejected.
    this.connectionChanged(false);
    undoAll(this.subscriptions);
    this.connected = false;
    this.infoListeners.clear();
    this.updateListeners.clear();
    this.connectionListeners.clear();
    this.lateEnterListeners.clear();
  }

  getProtoIds(): readonly number[] {
    return ProtoRegistry.entries.filter(({ name }) => name.startsWith(`${this.mode}_`)).map(({ id }) => id);
  }

  /**
   * Returns true only when a waiting request received a positive error code; then its asker has
   * the error. Updates, successes and answers that nobody waits for return false.
   */
  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    const reply = body ?? {};
    // Without a ready connection an answer still settles its request, but listeners are not told
    // of it.
    const isNews = errorCode === 0 && this.ready();
    if (id === this.ids.update) {
      if (isNews) tell(this.updateListeners, reply as ReplyBody<`${M}_update`>);
      return false;
    }
    // Listeners hear the info before the asker's promise resolves.
    if (id === this.ids.info && isNews) tell(this.infoListeners, reply as ReplyBody<`${M}_info`>);
    const request = this.pending.get(id);
    const late = this.timedOut.get(id);
    // Removed before anybody is told, so a late listener or the asker can send the same kind
    // again.
    this.pending.delete(id);
    this.timedOut.delete(id);
    if (!request) {
      // A late error admits nobody and is dropped. For kinds other than an entry the list is
      // empty, and the late answer just closes the question.
      if (late && errorCode === 0) tell(late, reply as ReplyBody<`${M}_enter`>);
      return false;
    }
    request.stopTimer();
    if (errorCode === 0) request.resolve(reply);
    else request.reject(new GameError(errorMessage || text('stage_request_failed')));
    return errorCode > 0;
  }

  /** Waits for a settlement that the server sends unasked, as it does when a reward is given once more. */
  protected expectSettlement(withdrawal: () => Error): { result: Promise<object>; cancel: Undo } {
    const { settle } = this.ids;
    // An expected settlement takes the same place as a sent one, so the two exclude each other,
    // and it also blocks a new entry.
    if (!this.ready() || this.isOpen(settle)) throw new GameError(text('stage_request_waiting'));
    const result = this.wait(settle);
    // It may end while the advertisement's own answer is still awaited.
    result.catch(ignore);
    // Present for certain, because a promise runs its executor at once and `wait` fills the map
    // there.
    const request = this.pending.get(settle)!;
    const cancel = () => {
      // After an answer, a timeout or a disconnect the place may be empty or belong to another
      // request, which must not be cancelled.
      if (this.pending.get(settle) !== request) return;
      this.pending.delete(settle);
      request.stopTimer();
      request.reject(withdrawal());
    };
    return { result, cancel };
  }

  private ask(name: RequestName, body: object): Promise<object> {
    const id = protocolId(name);
    if (!this.ready()) return Promise.reject(new GameError(text('stage_network_unavailable')));
    const { enter, kill, settle } = this.ids;
    // An entry also waits for the last battle's messages. If a settlement timed out, for example,
    // `main_stage_enter` is refused until its answer arrives or the connection ends.
    if (this.isOpen(id) || (id === enter && (this.isOpen(kill) || this.isOpen(settle))))
      return Promise.reject(new GameError(text('stage_request_waiting')));
    // Registered before sending, so that even an answer that arrives during `send` finds its
    // request.
    const reply = this.wait(id);
    const request = this.pending.get(id)!;
    let failure: unknown;
    try {
      if (this.send(id, body)) return reply;
      failure = new GameError(text('stage_network_unavailable'));
    } catch (error) {
      failure = error;
    }
    // Nothing went out, so the request is withdrawn and not kept as timed out; the same question
    // may be asked again at once.
    request.stopTimer();
    // A refused message can end the whole session, which has then answered the request already.
    if (this.pending.get(id) === request) this.pending.delete(id);
    // Has no effect if a disconnect during `send` rejected the promise first.
    request.reject(failure);
    return reply;
  }

  private wait(id: number): Promise<object> {
    // Copied at the time of asking: only those who listened when the entry was requested get its
    // late admission.
    const lateListeners = id === this.ids.enter ? [...this.lateEnterListeners] : [];
    return new Promise((resolve, reject) => {
      const stopTimer = wallTimers.after(this.timeoutMs, () => {
        // The question changes maps before the asker hears of it, so it never looks closed in
        // between. `onTimeout` comes last, since it may end the connection and clear both maps.
        this.pending.delete(id);
        this.timedOut.set(id, lateListeners);
        reject(new GameError(text('stage_request_timeout')));
        this.onTimeout();
      });
      this.pending.set(id, { resolve, reject, stopTimer });
    });
  }

  /** Open is what was sent and has no answer, timed out or not. */
  private isOpen(id: number): boolean {
    return this.pending.has(id) || this.timedOut.has(id);
  }

  private abandonRequests(): void {
    this.disconnects++;
    this.info = null;
    // Copied and cleared first, so no request is open any more when the rejections are handled.
    const requests = [...this.pending.values()];
    this.pending.clear();
    this.timedOut.clear();
    for (const { stopTimer, reject } of requests) {
      stopTimer();
      reject(new GameError(text('account_connection_lost')));
    }
  }
}

/** That of the running game. */
export function gameConnection(mode: ModeName): ModeConnection {
  // Looked up at each use, so the functions below work with the service of that moment; without
  // one, `ready` is false.
  const connection = () => Context.getService(WebSocketService);
  return [
    (id: number, body: object) => NetUtil.send(id, body),
    () => connection()?.canSendProtocol(protocolId(`${mode}_info`)) ?? false,
    10000,
    () =>
      connection()?.notifyConnectionLost(ReconnectTrigger.RequestTimeout, text('network_request_timeout')),
  ];
}
