/*
 * Keeps one WebSocket to the game server and restores it after a loss. authConnect() opens a
 * socket, onStartGameSuccess() marks the session as worth restoring, and notifyConnectionLost()
 * takes reports from the socket, the device and blocked senders. From there beginRecovery(),
 * startAttempt() and sendReconnectRequest() run in turn, and scheduleRetry() leads back after a
 * failure, until onReconnectSuccess() or failRecover() ends the recovery. A generation number, the
 * pending promise and two timers are shared by these steps and keep attempts from running side by
 * side. Server address, player id and token must be set before a loss can be repaired.
 */
import { GameError } from '../base/gameError';
import { Generation } from '../base/generation';
import type { Long } from '../base/longValue';
import type { Undo } from '../base/undo';
import { wallTimers } from '../base/wallTimers';
import { EventTrigger, GameEvent, type ReconnectSnapshot } from '../core/events';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import {
  type ClientSocket,
  closeQuietly,
  type DeviceNetwork,
  deviceNetwork,
  SocketState,
} from './clientSocket';
import { openSocket } from './openSocket';
import { ProtobufService } from './protobufService';
import { c2s_proto_id } from './protocolTable';
import type { c2s_user_login } from './schema/login';

export const CONNECT_TIMEOUT_MS = 8000;
export const RECONNECT_RETRY_DELAY_MS = 3000;
export const RECONNECT_ACK_TIMEOUT_MS = 8000;
/**
 * Counts attempts, not retries: if ten attempts each run into the 8 s connect timeout, with nine
 * pauses of 3 s between them, the recovery gives up after about 107 s.
 */
export const MAX_AUTO_RECONNECT_ATTEMPTS = 10;

/** How a loss was noticed. All are handled alike; the reason shown comes with the report. */
export enum ReconnectTrigger {
  SocketClosed = 'SocketClosed',
  HeartbeatTimeout = 'HeartbeatTimeout',
  SendBlocked = 'SendBlocked',
  RequestTimeout = 'RequestTimeout',
  Manual = 'Manual',
}

/** The overlay that tells the player about a recovery. */
export interface ReconnectView {
  updateStatus(snapshot: ReconnectSnapshot): void;
  show(): void;
  hide(): void;
  dispose?(): void;
}

export interface ConnectionOptions {
  openSocket: (url: string) => ClientSocket;
  network: DeviceNetwork;
}

/** Before a game has started, only these may be sent. */
const LOGIN_IDS: readonly number[] = [
  c2s_proto_id.c2s_user_login,
  c2s_proto_id.c2s_player_list,
  c2s_proto_id.c2s_create_player,
  c2s_proto_id.c2s_start_game,
];

/**
 * The one connection to the game server. It decides what may be sent, and when the connection of a running
 * game is lost, it restores it by itself, or gives up and offers a new login.
 */
export class WebSocketService {
  /** The current socket. Whatever another one still says is ignored. */
  authWsnet: ClientSocket | null = null;

  /** Server and login of this session; a reconnection needs neither, the token says it all. */
  _currentServerId: number | null = null;
  _pendingLoginPayload: c2s_user_login | null = null;

  private _currentServerUrl = '';
  /** A game was started on this server: from now on a loss is worth a recovery. */
  private _sessionAuthenticated = false;
  /** The current socket carries that game. */
  private _connectionAuthenticated = false;
  private _lastPlayerId: Long | null = null;
  private _reconnectToken = '';
  private _statusText: string | null = null;
  /**
   * Attempts begun in this recovery; back to 0 on success, on a forced retry and on a reset, but
   * kept when the network returns during a recovery.
   */
  private _attempt = 0;
  private _isRecovering = false;
  /**
   * Set when the recovery has given up. canSendProtocol() then refuses every id, the login ones
   * too, until a game start, a forced retry or a reset clears it.
   */
  private _reconnectExhausted = false;
  private _reconnectPromise: Promise<boolean> | null = null;
  /** An attempt that finds another number here was overtaken and must not act on its result. */
  private readonly _recoveryGeneration = new Generation();
  private _reconnectRetryTimer: Undo | null = null;
  private _reconnectAckTimer: Undo | null = null;
  /**
   * Set only while a socket is opening; calling it closes that socket and rejects the promise of
   * its authConnect().
   */
  private _cancelPendingConnect: ((reason: string) => void) | null = null;
  private _reconnectView: ReconnectView | null = null;
  private _reconnectViewVisible = false;

  private readonly options: ConnectionOptions;
  private readonly stopListening: Undo;

  constructor(options: Partial<ConnectionOptions> = {}) {
    this.options = {
      openSocket,
      network: deviceNetwork,
      ...options,
    };
    // Both device events lead into the recovery: coming online resumes a waiting one, going
    // offline counts as a loss even if the socket has not closed yet.
    this.stopListening = this.options.network.listen(
      () => this.onDeviceOnline(),
      () => this.notifyConnectionLost(ReconnectTrigger.SocketClosed, text('reconnect_interrupted')),
    );
  }

  get networkAvailable(): boolean {
    return this.options.network.isOnline();
  }

  get lastPlayerId(): Long | null {
    return this._lastPlayerId;
  }

  get isRecovering(): boolean {
    return this._isRecovering;
  }

  isConnected(): boolean {
    return this.authWsnet?.readyState === SocketState.Open;
  }

  /** Opens a new socket in place of the current one; rejects with a reason that can be shown. */
  authConnect(url: string, onOpen?: () => void): Promise<void> {
    // An opening still under way is rejected first, so its caller gets an answer instead of
    // waiting for a socket that nobody watches.
    this._cancelPendingConnect?.('WebSocket connection superseded');
    this.closeSocket();
    this._connectionAuthenticated = false;
    if (!this.networkAvailable) return Promise.reject(new GameError(text('reconnect_disconnected')));
    return new Promise((resolve, reject) => {
      const socket = this.options.openSocket(url);
      socket.binaryType = 'arraybuffer';
      this.authWsnet = socket;
      const settle = () => {
        stopTimeout();
        // A replaced socket may close late, when a newer attempt has put its own cancel here; that
        // one must stay.
        if (this._cancelPendingConnect === cancel) this._cancelPendingConnect = null;
      };
      const cancel = (reason: string) => {
        settle();
        closeQuietly(socket);
        if (this.authWsnet === socket) this.authWsnet = null;
        reject(new GameError(reason));
      };
      const stopTimeout = wallTimers.after(CONNECT_TIMEOUT_MS, () => cancel(text('reconnect_timeout')));
      this._cancelPendingConnect = cancel;

      socket.onopen = () => {
        settle();
        resolve();
        onOpen?.();
      };
      socket.onmessage = (frame: { data: unknown }) => {
        if (this.authWsnet === socket) Context.getService(ProtobufService)?.handleMessage(frame);
      };
      socket.onerror = (event: { message?: unknown } | undefined) => {
        // Once open, a socket that fails also closes.
        if (this._cancelPendingConnect !== cancel) return;
        const message = typeof event?.message === 'string' ? event.message.trim() : '';
        cancel(message || text('reconnect_closed'));
      };
      // Covers both phases: before opening it rejects the promise, afterwards the reject has no
      // effect and only onSocketClosed() acts. A socket that was replaced fails the comparison and
      // starts no recovery.
      socket.onclose = () => {
        settle();
        if (this.authWsnet === socket) this.onSocketClosed();
        reject(new GameError(text('reconnect_closed')));
      };
    });
  }

  /**
   * Must hold an address before a game can be recovered: a missing or blank url is stored as '',
   * and canReconnect() then refuses.
   */
  setServerContext(serverId: number, url?: string | null): void {
    this._currentServerId = serverId;
    this._currentServerUrl = (url ?? '').trim();
  }

  setLoginContext(login: c2s_user_login): void {
    this._pendingLoginPayload = { ...login };
  }

  updateLastPlayerId(id: Long | null | undefined): void {
    if (id) this._lastPlayerId = id;
  }

  /** A blank token leaves the last one in force. */
  updateReconnectToken(token: string | null | undefined): void {
    this._reconnectToken = token?.trim() || this._reconnectToken;
  }

  onStartGameSuccess(): void {
    this._sessionAuthenticated = true;
    this._connectionAuthenticated = true;
    this._reconnectExhausted = false;
  }

  canSendProtocol(id: number): boolean {
    if (!this.networkAvailable || !this.isConnected() || this._reconnectExhausted) return false;
    if (this._isRecovering) return id === c2s_proto_id.c2s_reconnect;
    return this._connectionAuthenticated || LOGIN_IDS.includes(id);
  }

  /** Always false: a message that cannot go out now is not kept. */
  handleSendBlocked(_id: number, _frame: Uint8Array): boolean {
    this.notifyConnectionLost(ReconnectTrigger.SendBlocked, text('reconnect_send_blocked'));
    return false;
  }

  /** Whether the loss was taken up; without a running game there is nothing to restore. */
  notifyConnectionLost(_trigger: ReconnectTrigger, reason: string): boolean {
    if (!this._sessionAuthenticated) return false;
    if (this._reconnectExhausted) {
      this.showView(true);
      return true;
    }
    // beginRecovery() returns false if a listener ended or replaced this recovery; the report
    // still counts as taken up.
    if (!this._isRecovering && !this.beginRecovery(reason)) return true;
    if (!this.canReconnect()) {
      this.failRecover(text('reconnect_failed'));
    } else if (this.networkAvailable) {
      // A running attempt, a pause or an awaited answer leads on by itself, so several reports of
      // one loss make a single attempt.
      const waiting = this._reconnectPromise || this._reconnectRetryTimer || this._reconnectAckTimer;
      if (!waiting) void this.reconnect(false, reason);
    } else {
      // The device tells when it is back; until then every attempt would be in vain.
      this.abandonAttempt(reason);
      this.setStatus(text('reconnect_disconnected'));
    }
    return true;
  }

  /** The server was heard during a recovery: ask it at once to take the session up again. */
  notifyConnectionAlive(reason: string): boolean {
    // With the answer timer running a request is already out, and a second one would only repeat
    // it.
    if (!this._isRecovering || !this.isConnected() || this._reconnectAckTimer) return false;
    this.setStatus(text('reconnect_authenticating', { reason }));
    return this.sendReconnectRequest();
  }

  /** One attempt; true when the server was asked to resume the session. */
  reconnect(force = false, reason: string = text('reconnect_disconnected')): Promise<boolean> {
    if (!this.canReconnect()) {
      // Reported as a loss, so that a running game without token, player or address ends in
      // failRecover() and the player sees it.
      this.notifyConnectionLost(ReconnectTrigger.Manual, reason);
      return Promise.resolve(false);
    }
    // Even a forced call joins the attempt in progress instead of opening a second socket.
    if (this._reconnectPromise) return this._reconnectPromise;
    if (!force && this._reconnectAckTimer) return Promise.resolve(true);
    if (!force && this._reconnectExhausted) return Promise.resolve(false);
    // A forced call starts over: the count returns to 0 and beginRecovery() drops the old socket
    // and timers.
    if (force) {
      this._reconnectExhausted = false;
      this._attempt = 0;
    }
    if ((force || !this._isRecovering) && !this.beginRecovery(reason, force)) return Promise.resolve(false);
    if (!this.networkAvailable) {
      this.setStatus(text('reconnect_disconnected'));
      return Promise.resolve(false);
    }
    this.stopTimer('_reconnectRetryTimer');
    this._attempt += 1;
    this.setStatus(text('reconnect_retry_attempt', { reason, attempt: this._attempt }));
    return this.startAttempt();
  }

  /**
   * Ignored outside a recovery or without an open socket, so a late answer cannot mark a dead
   * connection as usable.
   */
  onReconnectSuccess(): void {
    if (!this._isRecovering || !this.isConnected()) return;
    this.stopTimers();
    this._isRecovering = false;
    this._connectionAuthenticated = true;
    this._attempt = 0;
    this._reconnectPromise = null;
    this._reconnectExhausted = false;
    this.setStatus(text('reconnect_success'));
    this.showView(false);
  }

  /** Gives up: only a new login helps, or the network's return. */
  failRecover(reason: string): void {
    // Whoever counts on the connection has to hear of its end.
    if (!this._isRecovering && !this.beginRecovery(reason)) return;
    // Overtakes the running attempt first, so its rejection cannot plan another retry.
    this.abandonAttempt(reason);
    this._connectionAuthenticated = false;
    this._isRecovering = false;
    this._reconnectExhausted = true;
    this.setStatus(reason);
    this.showView(true);
  }

  canReconnect(): boolean {
    return (
      this._sessionAuthenticated &&
      this._lastPlayerId !== null &&
      this._reconnectToken !== '' &&
      this._currentServerUrl !== ''
    );
  }

  setReconnectView(view: ReconnectView): void {
    this._reconnectView = view;
    this.showView(this._reconnectViewVisible);
  }

  getStateSnapshot(): ReconnectSnapshot {
    return {
      statusText: this._statusText ?? text('reconnect_disconnected'),
      attempt: this._attempt,
      isRecovering: this._isRecovering,
      canRetry: this._reconnectExhausted,
    };
  }

  /** Forgets the session, its server and its player. */
  resetSession(reason: string = text('reconnect_reset')): void {
    // The new generation comes before the cancel: the rejected attempt then finds itself overtaken
    // and does nothing more.
    this._recoveryGeneration.next();
    this._cancelPendingConnect?.(reason);
    this.stopTimers();
    this._currentServerId = null;
    this._currentServerUrl = '';
    this._pendingLoginPayload = null;
    this._lastPlayerId = null;
    this._reconnectToken = '';
    this._sessionAuthenticated = false;
    this._connectionAuthenticated = false;
    this._isRecovering = false;
    this._reconnectExhausted = false;
    this._attempt = 0;
    this._reconnectPromise = null;
    this._statusText = null;
    this.showView(false);
    this.closeSocket();
  }

  dispose(): void {
    this.stopListening();
    this.resetSession('WebSocketService disposed');
    const view = this._reconnectView;
    this._reconnectView = null;
    view?.dispose?.();
  }

  /**
   * Clears the socket before the event, so beginRecovery() finds none and does not announce the
   * same loss twice. A close during a recovery leads to the next attempt, not to a new recovery.
   */
  private onSocketClosed(): void {
    this.authWsnet = null;
    this._connectionAuthenticated = false;
    EventTrigger.dispatch(GameEvent.SocketClosed);
    if (this._isRecovering) this.scheduleRetry();
    else this.notifyConnectionLost(ReconnectTrigger.SocketClosed, text('reconnect_closed'));
  }

  /**
   * Resumes what scheduleRetry() or notifyConnectionLost() left waiting without a timer. After
   * giving up, the retry is forced and counts from 1 again; in a running recovery the count goes
   * on.
   */
  private onDeviceOnline(): void {
    if (!this.canReconnect() || !(this._isRecovering || this._reconnectExhausted)) return;
    if (this._reconnectPromise || this._reconnectAckTimer) return;
    this.stopTimer('_reconnectRetryTimer');
    void this.reconnect(this._reconnectExhausted);
  }

  /** False when a listener of the closed socket ended the session meanwhile. */
  private beginRecovery(reason: string, connecting = false): boolean {
    const isNewest = this._recoveryGeneration.next();
    this._isRecovering = true;
    this._connectionAuthenticated = false;
    this._cancelPendingConnect?.(reason);
    // Read after the cancel, which has already dropped a socket still opening; so only a socket
    // that had opened is announced as closed.
    const hadSocket = this.authWsnet !== null;
    this.closeSocket();
    if (hadSocket) EventTrigger.dispatch(GameEvent.SocketClosed);
    // Listeners run inside dispatch and may have called resetSession() or begun another recovery;
    // going on would bring the overlay back.
    if (!isNewest()) return false;
    this.stopTimers();
    this.showView(true);
    const attempt = this._attempt;
    this.setStatus(
      connecting ? text('reconnect_connecting') : text('reconnect_retry_attempt', { reason, attempt }),
    );
    return true;
  }

  /**
   * Connects, asks for the session and, if neither a request is out nor a retry planned, plans the
   * next attempt. A failed connection resolves the promise to false instead of rejecting it, so
   * callers may drop it.
   */
  private startAttempt(): Promise<boolean> {
    const isNewest = this._recoveryGeneration.current();
    const isCurrent = () => isNewest() && this._isRecovering;
    const attempt: Promise<boolean> = this.authConnect(this._currentServerUrl)
      .then(() => isCurrent() && this.sendReconnectRequest())
      .catch((error: unknown) => {
        console.warn('[WebSocketService] 重连失败:', error);
        return false;
      })
      .then((sent) => {
        // retryLater() clears the promise, so a failed request that has already planned its retry
        // is not handled twice.
        if (this._reconnectPromise === attempt) {
          this._reconnectPromise = null;
          if (isCurrent() && !this._reconnectAckTimer) this.scheduleRetry();
        }
        return sent;
      });
    this._reconnectPromise = attempt;
    return attempt;
  }

  /**
   * Skips canSendProtocol() and writes to the socket itself. A missing codec, a closed socket or a
   * throwing send ends in retryLater(); after a send, the answer must come within 8 s.
   */
  private sendReconnectRequest(): boolean {
    const player_id = this._lastPlayerId;
    const reconnect_token = this._reconnectToken;
    try {
      const codecs = Context.getService(ProtobufService);
      if (this.isConnected() && player_id && reconnect_token && codecs) {
        const frame = codecs.encodeMessage(c2s_proto_id.c2s_reconnect, { player_id, reconnect_token });
        this.authWsnet!.send(frame);
        this.setStatus(text('reconnect_restoring'));
        this.stopTimer('_reconnectAckTimer');
        this._reconnectAckTimer = wallTimers.after(RECONNECT_ACK_TIMEOUT_MS, () => {
          this._reconnectAckTimer = null;
          this.retryLater();
        });
        return true;
      }
    } catch (error) {
      console.error('[WebSocketService] 重新鉴权发送失败:', error);
    }
    this.retryLater();
    return false;
  }

  private retryLater(): void {
    if (!this._isRecovering) return;
    this._reconnectPromise = null;
    this.scheduleRetry();
  }

  private scheduleRetry(): void {
    // A close event and the rejected promise can both arrive for one failed connection; the timer
    // already set makes the second a no-op.
    if (!this._isRecovering || this._reconnectRetryTimer) return;
    this.stopTimer('_reconnectAckTimer');
    this.closeSocket();
    // No timer while offline: onDeviceOnline() takes over from here.
    if (!this.networkAvailable) {
      this.setStatus(text('reconnect_disconnected'));
      return;
    }
    // After the ninth attempt _attempt is 9 and one more follows; after the tenth it is 10 and no
    // eleventh is planned.
    if (this._attempt >= MAX_AUTO_RECONNECT_ATTEMPTS) {
      this.failRecover(text('reconnect_failed'));
      return;
    }
    this.setStatus(text('reconnect_retry_delay', { seconds: RECONNECT_RETRY_DELAY_MS / 1000 }));
    this._reconnectRetryTimer = wallTimers.after(RECONNECT_RETRY_DELAY_MS, () => {
      this._reconnectRetryTimer = null;
      this._reconnectPromise = null;
      if (this._isRecovering) void this.reconnect();
    });
  }

  /**
   * Ends whatever is under way but leaves _isRecovering and the count, so a recovery cut off by a
   * lost network can carry on later.
   */
  private abandonAttempt(reason: string): void {
    this._recoveryGeneration.next();
    this._cancelPendingConnect?.(reason);
    this.closeSocket();
    this._reconnectPromise = null;
    this.stopTimers();
  }

  /**
   * Forgets the socket before closing it, so its close event fails the comparison in onclose and
   * is not taken for a loss.
   */
  private closeSocket(): void {
    const socket = this.authWsnet;
    this.authWsnet = null;
    if (socket) closeQuietly(socket);
  }

  private stopTimers(): void {
    this.stopTimer('_reconnectRetryTimer');
    this.stopTimer('_reconnectAckTimer');
  }

  private stopTimer(timer: '_reconnectRetryTimer' | '_reconnectAckTimer'): void {
    this[timer]?.();
    this[timer] = null;
  }

  /**
   * The view and the ReconnectStateChange listeners get the same snapshot, so flags and count must
   * be set before this is called.
   */
  private setStatus(status: string): void {
    this._statusText = status;
    const snapshot = this.getStateSnapshot();
    this._reconnectView?.updateStatus(snapshot);
    EventTrigger.dispatch(GameEvent.ReconnectStateChange, snapshot);
  }

  private showView(visible: boolean): void {
    this._reconnectViewVisible = visible;
    this._reconnectView?.updateStatus(this.getStateSnapshot());
    if (visible) this._reconnectView?.show();
    else this._reconnectView?.hide();
  }
}
